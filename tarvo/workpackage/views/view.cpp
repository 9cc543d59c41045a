// SPDX-License-Identifier: LGPL-2.0-or-later
#include "view.h"

#include "Document.h"
#include "MacroCommand.h"
#include "NodeDialogs.h"
#include "PackageCommands.h"
#include "PackageSettingsDialog.h"
#include "Project.h"
#include "TarvoWorkSettings.h"
#include "Task.h"
#include "TaskCompletionDialog.h"
#include "TaskWPGanttView.h"
#include "TaskWorkPackageView.h"
#include "UndoText.h"
#include "part.h"
#include "workpackage.h"

#include <Desktop.h>
#include <KActionCollection>
#include <KLocalizedString>
#include <KXMLGUIFactory>
#include <QAction>
#include <QApplication>
#include <QDir>
#include <QFileInfo>
#include <QMenu>
#include <QPointer>
#include <QTemporaryFile>
#include <VyAsk.h>

namespace MondrelWork
{
// Stacks the list and the Gantt view of the tasks and carries out the user's actions on what the
// visible one has as current or selected. Both views report selection changes and menu requests
// here, upon which actions are enabled to match or a menu of the XML GUI is shown. Changes to
// packages are passed to the part. In construction the views come first, in the order of List and
// Gantt, then the actions, since slotCurrentChanged() enables them. The index is restored before
// currentChanged is connected, so that slot is called once by hand.
View::View(Part *part, QWidget *parent, KActionCollection *actions)
    : QStackedWidget(parent)
    , m_part(part)
{
    addView(new TaskWorkPackageView(part, this));
    addView(new TaskWPGanttView(part, this));
    createActions(actions);
    updateReadWrite(part->isReadWrite());
    loadContext();
    slotCurrentChanged(currentIndex());
    connect(this, &QStackedWidget::currentChanged, this, &View::slotCurrentChanged);
    slotSelectionChanged();
}

View::~View()
{
    saveContext();
}

void View::addView(AbstractView *view)
{
    addWidget(view);
    connect(view, &AbstractView::requestPopupMenu, this, &View::slotPopupMenu);
    connect(view, &AbstractView::selectionChanged, this, &View::slotSelectionChanged);
    view->loadContext();
}

void View::createActions(KActionCollection *actions)
{
    // Creates an action, ties it to a method of this class and registers it by name. The XML GUI
    // finds actions by that name, so a renamed one drops out of the menus that mention it.
    const auto add = [&](const char *name, const QString &text, const char *icon, void (View::*run)()) {
        auto *action = new QAction(QIcon::fromTheme(QLatin1String(icon)), text, this);
        connect(action, &QAction::triggered, this, run);
        return actions->addAction(QLatin1String(name), action);
    };
    m_removeSelected = add("package_remove_selected", i18n("Remove Packages"), "edit-delete", &View::slotRemoveSelectedPackages);
    m_removeCurrent = add("package_remove_current", i18n("Remove Package"), "edit-delete", &View::slotRemoveCurrentPackage);
    m_viewList = actions->addAction(QStringLiteral("view_list"), this, [this] { setCurrentIndex(List); });
    m_viewList->setIcon(QIcon::fromTheme(QStringLiteral("view-list-tree")));
    m_viewList->setText(i18n("List"));
    m_viewList->setToolTip(i18nc("@info:tooltip", "Select task list"));
    m_viewGantt = actions->addAction(QStringLiteral("view_gantt"), this, [this] { setCurrentIndex(Gantt); });
    m_viewGantt->setIcon(QIcon::fromTheme(QStringLiteral("view-time-schedule")));
    m_viewGantt->setText(i18n("Gantt"));
    m_viewGantt->setToolTip(i18nc("@info:tooltip", "Select timeline"));
    add("edit_document", i18n("Edit..."), "document-edit", &View::slotEditDocument);
    add("view_document", i18nc("@verb", "View..."), "document-preview", &View::slotViewDocument);
    add("remove_document", Mondrel::UndoText::removeDocument(), "list-remove", &View::slotRemoveDocument);
    m_packageActions << add("edit_sendpackage", i18n("Send Package..."), "mail-send", &View::slotSendPackage)
                     << add("edit_packagesettings", i18n("Package Settings..."), "document-properties", &View::slotPackageSettings)
                     << add("task_progress", i18n("Edit Progress..."), "document-edit", &View::slotTaskCompletion);
    add("task_description", i18n("View Description..."), "", &View::slotTaskDescription);
}

// ---- What is shown

AbstractView *View::currentView() const
{
    return qobject_cast<AbstractView *>(currentWidget());
}

Mondrel::Node *View::currentNode() const
{
    return currentView() ? currentView()->currentNode() : nullptr;
}

Mondrel::Document *View::currentDocument() const
{
    return currentView() ? currentView()->currentDocument() : nullptr;
}

WorkPackage *View::currentPackage() const
{
    const Mondrel::Document *document = currentDocument();
    // On a document row currentNode() is null, so the package is found through the document, on a
    // task row through the node.
    return document ? m_part->findWorkPackage(document) : m_part->findWorkPackage(currentNode());
}

void View::slotCurrentChanged(int index)
{
    m_viewList->setEnabled(index != List);
    m_viewGantt->setEnabled(index != Gantt);
    // Both views have a focus proxy, so the keyboard goes on to their tree.
    currentWidget()->setFocus();
    slotSelectionChanged();
    saveContext();
}

void View::slotSelectionChanged()
{
    // Removal needs a selected task, while the package actions are enabled on a document row too,
    // since currentPackage() finds the package there.
    const bool any = currentView() && !currentView()->selectedNodes().isEmpty();
    m_removeSelected->setEnabled(any);
    m_removeCurrent->setEnabled(any);
    for (QAction *action : qAsConst(m_packageActions))
        action->setEnabled(currentPackage());
}

void View::loadContext()
{
    // An index without a view, such as -1, is ignored by the stack, which then stays where it is.
    setCurrentIndex(TarvoWorkSettings::currentView());
}

void View::saveContext()
{
    TarvoWorkSettings::setCurrentView(currentIndex());
    TarvoWorkSettings::self()->save();
}

void View::updateReadWrite(bool readWrite)
{
    for (int i = 0; i < count(); ++i)
        static_cast<AbstractView *>(widget(i))->updateReadWrite(readWrite);
}

void View::finishEditing()
{
    // Qt's item delegates commit an open editor when it loses focus. Focus outside this widget is
    // left alone.
    QWidget *focus = QApplication::focusWidget();
    if (focus && isAncestorOf(focus))
        focus->clearFocus();
}

void View::slotPopupMenu(const QString &name, const QPoint &position)
{
    auto *menu = m_part->factory() ? qobject_cast<QMenu *>(m_part->factory()->container(name, m_part)) : nullptr;
    if (!menu)
        return;
    const QList<QAction *> own = currentView()->contextActionList();
    QList<QAction *> added;
    if (!own.isEmpty()) {
        // The menu belongs to the factory and is used again, so the view's own actions are added
        // just for this call and taken out below; otherwise those of one view would linger when
        // the other is shown. The separator must come first in the list, as its deletion below
        // relies on that.
        added.append(menu->addSeparator());
        menu->addActions(own);
        added.append(own);
    }
    menu->exec(position);
    for (QAction *action : qAsConst(added))
        menu->removeAction(action);
    // addSeparator() made a new action for this call; the others belong to the view and must live
    // on.
    if (!added.isEmpty())
        delete added.first();
}

// ---- Tasks

void View::slotTaskCompletion()
{
    WorkPackage *package = currentPackage();
    if (!package)
        return;
    const auto run = [this](auto *dialog) {
        // exec() runs a nested event loop, in which the dialog can be destroyed along with its
        // parent. The guard is then null: no command is built, and deleting null does nothing.
        const QPointer<QDialog> guard(dialog);
        if (dialog->exec() == QDialog::Accepted && guard)
            m_part->addCommand(dialog->buildCommand());
        delete guard;
    };
    if (package->node()->type() == Mondrel::Node::Type_Milestone)
        run(new Mondrel::MilestoneProgressDialog(*package->task(), this));
    else
        run(new TaskCompletionDialog(*package, this));
}

void View::slotTaskDescription()
{
    // Document rows, and nodes that are no Task, give null and open nothing.
    auto *task = qobject_cast<Mondrel::Task *>(currentNode());
    if (!task)
        return;
    const QPointer<QDialog> dialog = new Mondrel::TaskDescriptionDialog(*task, true, this);
    dialog->exec();
    delete dialog;
}

void View::slotPackageSettings()
{
    WorkPackage *package = currentPackage();
    if (!package)
        return;
    const QPointer<PackageSettingsDialog> dialog = new PackageSettingsDialog(package, this);
    if (dialog->exec() == QDialog::Accepted && dialog)
        m_part->addCommand(dialog->buildCommand());
    delete dialog;
}

/// Undo brings packages back only until the program is closed.
bool View::mayRemove(const QList<Mondrel::Node *> &nodes)
{
    // Collects the names of packages with unsent work. If two of three packages have news, the
    // question names those two, but Continue lets all three go. With none, the answer is yes
    // without asking.
    QStringList names;
    for (const Mondrel::Node *node : nodes) {
        const WorkPackage *package = m_part->findWorkPackage(node);
        if (package && package->hasNews())
            names << node->name();
    }
    if (names.isEmpty())
        return true;
    VyAsk::Question question{VyAsk::ContinueCancel};
    question.text = i18n("What was done in these packages was not sent yet: %1. Remove them all the same?", names.join(QStringLiteral(", ")));
    question.okText = i18n("Remove");
    question.dangerous = true;
    question.parent = this;
    return VyAsk::ask(question).button == VyAsk::Continue;
}

void View::slotRemoveCurrentPackage()
{
    Mondrel::Node *node = currentNode();
    if (node && mayRemove({node}))
        m_part->removeWorkPackage(node);
}

void View::slotRemoveSelectedPackages()
{
    const QList<Mondrel::Node *> nodes = currentView() ? currentView()->selectedNodes() : QList<Mondrel::Node *>();
    if (!nodes.isEmpty() && mayRemove(nodes))
        m_part->removeWorkPackages(nodes);
}

void View::slotSendPackage()
{
    // Comes first, so that a value still being typed gets into the saved package.
    finishEditing();
    WorkPackage *package = currentPackage();
    if (!package) {
        VyAsk::tell(VyAsk::Error, i18n("No work package is selected"));
        return;
    }
    // From roof.v2.tarvowork this makes a name like roof.v2-Ab3dE9.tarvowork in the temporary
    // directory: completeBaseName() cuts only the last suffix, and Qt replaces the six X to make
    // the name unique.
    QTemporaryFile file(QDir::tempPath() + QLatin1Char('/') + QFileInfo(package->filePath()).completeBaseName() + QStringLiteral("-XXXXXX.tarvowork"));
    file.setAutoRemove(false); // the mail program reads it later
    if (!file.open()) {
        VyAsk::tell(VyAsk::Error, i18n("Could not open temporary file. Sending is aborted."));
        return;
    }
    // open() has created the file and settled its name; from here on it is used by name only.
    file.close();
    if (!package->saveForSending(file.fileName())) {
        // With automatic removal off, a failed save has to clear up here. It returns before the
        // package is remembered as sent.
        file.remove();
        return;
    }
    package->rememberSent();
    package->saveToProjects(*m_part);
    Desktop::mail({package->project()->leader(), i18n("Work Package: %1", package->node()->name()), package->project()->name(), {file.fileName()}});
}

// ---- Attached documents

void View::slotEditDocument()
{
    const Mondrel::Document *document = currentDocument();
    if (!document)
        return;
    // Only products go to the editor; slotViewDocument() passes on documents of any type.
    if (document->type() == Mondrel::Document::Type_Product)
        m_part->editWorkpackageDocument(document);
    else
        VyAsk::tell(VyAsk::Error, i18n("This file is not editable"));
}

void View::slotViewDocument()
{
    if (const Mondrel::Document *document = currentDocument())
        m_part->viewWorkpackageDocument(document);
}

void View::slotRemoveDocument()
{
    if (Mondrel::Document *document = currentDocument())
        m_part->removeDocument(document);
}
}
