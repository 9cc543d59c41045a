// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TreePage.h"

#include "ItemModelBase.h"
#include "ItemViewSettupDialog.h"
#include "Project.h"
#include "ScheduleManager.h"
#include "SplitItemViewSettupDialog.h"
#include "TreePrintingDialog.h"

#include <KLocalizedString>
#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QDomElement>
#include <QVBoxLayout>
#include <VyXmlElement.h>

namespace Mondrel
{
TreePage::TreePage(VyPart *part, VyDocument *document, QWidget *parent)
    : ViewBase(part, document, parent)
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    addConfigureAction([this] { configure(); });
    m_actionsTimer.setSingleShot(true);
    m_actionsTimer.setInterval(0);
    connect(&m_actionsTimer, &QTimer::timeout, this, [this] { updateActions(); });
    m_fitTimer.setSingleShot(true);
    m_fitTimer.setInterval(0);
    connect(&m_fitTimer, &QTimer::timeout, this, &TreePage::fitColumns);
}

void TreePage::setModel(ItemModelBase *model)
{
    m_model = model;
    useModel(model);
    // What can be done with a row depends on its values and where it stands.
    const auto later = QOverload<>::of(&QTimer::start);
    connect(m_tree->selectionModel(), &QItemSelectionModel::selectionChanged, &m_actionsTimer, later);
    connect(model, &QAbstractItemModel::rowsInserted, &m_actionsTimer, later);
    connect(model, &QAbstractItemModel::rowsRemoved, &m_actionsTimer, later);
    connect(model, &QAbstractItemModel::rowsMoved, &m_actionsTimer, later);
    connect(model, &QAbstractItemModel::dataChanged, &m_actionsTimer, later);
    connect(model, &QAbstractItemModel::modelReset, &m_actionsTimer, later);
    connect(model, &QAbstractItemModel::rowsInserted, this, [this](const QModelIndex &parent, int first, int last) {
        if (parent.isValid() && first == 0 && last == m_model->rowCount(parent) - 1)
            m_tree->expand(parent); // else nobody sees its first child
        else if (!parent.isValid() && last - first + 1 == m_model->rowCount())
            m_fitTimer.start(); // before that there was nothing to fit
    });
    const auto addForAll = [this](const QString &text, void (QTreeView::*change)()) {
        auto *action = new QAction(text, this);
        connect(action, &QAction::triggered, this, [this, change] {
            (m_tree->*change)();
            if (m_double)
                (m_double->slaveView()->*change)();
            fitColumns();
        });
        addAction(QStringLiteral("view_branches"), action);
    };
    addForAll(i18n("Expand All"), &QTreeView::expandAll); // what is closed isn't printed
    addForAll(i18n("Collapse All"), &QTreeView::collapseAll);
    // Never after an edit: the next cell would move away from below the mouse.
    connect(m_tree, &QTreeView::expanded, &m_fitTimer, later);
    connect(model, &QAbstractItemModel::modelReset, &m_fitTimer, later);
}

void TreePage::showTree(ItemModelBase *model, const QList<int> &columns)
{
    m_tree = new TreeViewBase(this);
    m_tree->setFrameShape(QFrame::NoFrame);
    m_tree->setModel(model);
    m_tree->createItemDelegates(model);
    m_tree->setDefaultColumns(columns);
    layout()->addWidget(m_tree);
    setFocusProxy(m_tree);
    setModel(model);
    connect(m_tree, &TreeViewBase::columnsDragged, this, &ViewBase::optionsModified);
    connect(m_tree, &TreeViewBase::contextMenuRequested, this, [this](const QModelIndex &index, const QPoint &position) {
        if (!popupMenuFor(index).isEmpty())
            Q_EMIT requestPopupMenu(popupMenuFor(index), position);
    });
}

void TreePage::showDoubleTree(ItemModelBase *model, const QList<int> &left, const QList<int> &right)
{
    setWidePaper();
    m_double = new DoubleTreeViewBase(this);
    m_tree = m_double->masterView();
    m_double->setModel(model);
    m_double->createItemDelegates(model);
    m_double->masterView()->setDefaultColumns(left);
    m_double->slaveView()->setDefaultColumns(right);
    layout()->addWidget(m_double);
    setFocusProxy(m_tree);
    setModel(model);
    addViewlistAction(m_double->actionSplitView());
    connect(m_double->actionSplitView(), &QAction::triggered, this, &ViewBase::optionsModified);
    connect(m_double, &DoubleTreeViewBase::columnsDragged, this, &ViewBase::optionsModified);
    connect(m_double, &DoubleTreeViewBase::contextMenuRequested, this, [this](const QModelIndex &index, const QPoint &position) {
        if (!popupMenuFor(index).isEmpty())
            Q_EMIT requestPopupMenu(popupMenuFor(index), position);
    });
}

void TreePage::updateModels()
{
    const bool isNew = m_model->project() != project();
    m_model->setProject(project());
    m_model->setScheduleManager(scheduleManager());
    if (isNew) {
        m_tree->expandToDepth(0);
        if (project())
            connect(project(), &Project::scheduleAdded, &m_fitTimer, QOverload<>::of(&QTimer::start)); // its dates are longer than nothing
    }
    fitColumns();
    updateActions();
}

void TreePage::fitColumns()
{
    m_tree->fitColumns();
    if (m_double)
        m_double->slaveView()->fitColumns();
}

void TreePage::updateReadWrite(bool readWrite)
{
    ViewBase::updateReadWrite(readWrite);
    m_model->setReadWrite(readWrite);
    m_double ? m_double->setReadWrite(readWrite) : m_tree->setReadWrite(readWrite);
    updateActions();
}

QString TreePage::popupMenuFor(const QModelIndex &) const
{
    return QString();
}

QModelIndex TreePage::currentRow() const
{
    const QModelIndexList rows = selectedRows();
    return rows.count() == 1 ? rows.first() : QModelIndex();
}

void TreePage::select(const QModelIndex &index)
{
    m_tree->selectionModel()->setCurrentIndex(index, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    m_tree->scrollTo(index);
}

void TreePage::edit(const QModelIndex &index)
{
    select(index);
    m_tree->setFocus();
    m_tree->edit(index);
}

void TreePage::configure()
{
    KDialog *dialog = m_double ? static_cast<KDialog *>(new SplitItemViewSettupDialog(this, m_double, this)) : new ItemViewSettupDialog(this, m_tree, false, this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->show();
}

VyPrintJob *TreePage::createPrintJob()
{
    if (m_double)
        return new TreePrintingDialog(this, {m_double->masterView(), m_double->slaveView()});
    return new TreePrintingDialog(this, {m_tree});
}

bool TreePage::loadContext(const VyXmlElement &settings)
{
    return m_double ? m_double->loadContext(m_model->columnMap(), settings) : m_tree->loadContext(m_model->columnMap(), settings);
}

void TreePage::saveContext(QDomElement &settings) const
{
    m_double ? m_double->saveContext(m_model->columnMap(), settings) : m_tree->saveContext(m_model->columnMap(), settings);
}

void TreePage::slotEditCopy()
{
    const QString text = m_double ? m_double->selectedText() : m_tree->selectedText();
    if (!text.isEmpty())
        QApplication::clipboard()->setText(text);
}
}
