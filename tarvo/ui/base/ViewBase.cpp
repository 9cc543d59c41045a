// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ViewBase.h"

#include "DockWidget.h"
#include "ItemModelBase.h"
#include "PrintingDialog.h"
#include "Project.h"
#include "ScheduleManager.h"
#include "TreeViewBase.h"

#include <KLocalizedString>
#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <VyDocument.h>
#include <VyUndoCommand.h>

namespace Mondrel
{
// Holds what the planner's views share: the project, the schedule, write access, page layout and
// actions. Changes of project or schedule go through modelsChanged, which does nothing until
// showEvent has run once; that first showing calls updateModels, where derived views fill their
// models. Selection queries and edit slots have defaults that derived views override.
ViewBase::ViewBase(VyPart *part, VyDocument *document, QWidget *parent)
    : VyView(part, document, parent)
{
}

ViewBase::~ViewBase()
{
    // Done here because QObject deletes the children only after this destructor, when the view's
    // own members are already gone.
    const auto parts = findChildren<QObject *>();
    for (QObject *part : parts)
        part->disconnect(this); // they are laid out once more while they go, and tell of it
}

// What is shown

void ViewBase::setProject(Project *project)
{
    if (project == m_project)
        return;
    m_project = project;
    // A schedule chosen for the former project must not outlive the change. Clearing the member
    // directly, not through setScheduleManager, keeps it to one update.
    m_manager = nullptr;
    modelsChanged();
}

void ViewBase::draw(Project &project)
{
    setProject(&project);
}

Project *ViewBase::project() const
{
    return m_project;
}

ScheduleManager *ViewBase::scheduleManager() const
{
    return m_manager;
}

void ViewBase::setScheduleManager(ScheduleManager *manager)
{
    if (manager == m_manager)
        return;
    m_manager = manager;
    modelsChanged();
}

void ViewBase::modelsChanged()
{
    // Setting a project and then a schedule on a hidden new view thus costs one update, at its
    // first showing, instead of two.
    if (m_hasBeenShown)
        updateModels();
}

void ViewBase::showEvent(QShowEvent *event)
{
    if (!m_hasBeenShown) {
        // Set before the update, so that a change made during it is not dropped by modelsChanged.
        m_hasBeenShown = true;
        updateModels();
    }
    VyView::showEvent(event);
}

void ViewBase::updateModels()
{
}

void ViewBase::slotRefreshView()
{
    modelsChanged();
}

QList<Node *> ViewBase::selectedNodes() const
{
    return {};
}

Node *ViewBase::currentNode() const
{
    const QList<Node *> nodes = selectedNodes();
    // Null for two or more selected nodes as well as for none, so callers never act on an
    // arbitrary one.
    return nodes.count() == 1 ? nodes.first() : nullptr;
}

Resource *ViewBase::currentResource() const
{
    return nullptr;
}

ResourceGroup *ViewBase::currentResourceGroup() const
{
    return nullptr;
}

Calendar *ViewBase::currentCalendar() const
{
    return nullptr;
}

Relation *ViewBase::currentRelation() const
{
    return nullptr;
}

// The window around it

void ViewBase::updateReadWrite(bool readWrite)
{
    // Only stores the flag, which starts as false; a view whose actions depend on it has to
    // refresh them itself.
    m_readWrite = readWrite;
}

void ViewBase::setGuiActive(bool active)
{
    Q_EMIT guiActivated(this, active);
}

void ViewBase::slotEditCut()
{
}

/// The selected rows of the list that has the focus.
void ViewBase::slotEditCopy()
{
    const auto *tree = qobject_cast<const TreeViewBase *>(focusWidget());
    const QString text = tree ? tree->selectedText() : QString();
    // With nothing selected, or the focus outside a tree, the clipboard keeps what it had.
    if (!text.isEmpty())
        QApplication::clipboard()->setText(text);
}

void ViewBase::slotEditPaste()
{
}

VyPrintJob *ViewBase::createPrintJob()
{
    return new PrintingDialog(this);
}

bool ViewBase::loadContext(const VyXmlElement &)
{
    return true;
}

void ViewBase::saveContext(QDomElement &) const
{
}

// For derived views

void ViewBase::setWidePaper()
{
    // Call this once: a second call would swap the sides back but leave the orientation at
    // Landscape.
    std::swap(m_pageLayout.width, m_pageLayout.height);
    m_pageLayout.orientation = VyPageFormat::Landscape;
}

void ViewBase::useModel(ItemModelBase *model)
{
    // A view without a document leaves the signal unconnected, and the model's commands then go
    // nowhere from here.
    if (document())
        connect(model, &ItemModelBase::executeCommand, document(), &VyDocument::addCommand);
}

QAction *ViewBase::addViewAction(const QString &text, const QString &icon, const std::function<void()> &run)
{
    // The view is the parent and so the owner; the action lists merely keep the pointer.
    auto *action = new QAction(QIcon::fromTheme(icon), text, this);
    connect(action, &QAction::triggered, this, run);
    addAction(QStringLiteral("view_actions"), action);
    return action;
}

QAction *ViewBase::addConfigureAction(const std::function<void()> &run)
{
    auto *action = new QAction(QIcon::fromTheme(QStringLiteral("configure")), i18n("Configure View..."), this);
    connect(action, &QAction::triggered, this, run);
    addViewlistAction(action);
    return action;
}
}
