// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ItemModelBase.h"

#include "MainSchedule.h"
#include "Project.h"
#include "ScheduleManager.h"

namespace Mondrel
{
// Holds what the item models share: the project, the chosen schedule manager, the conditions for
// editing and the way commands leave the model. setProject() resets the model and calls
// connectProject(), which subclasses extend with their own signals; later signals lead to
// scheduleChanged() or to letting go of the project. Edits aren't carried out here: execute()
// emits the command, and a receiver has to run it.
ItemModelBase::ItemModelBase(QObject *parent)
    : QAbstractItemModel(parent)
{
    m_refreshTimer.setSingleShot(true);
    connect(&m_refreshTimer, &QTimer::timeout, this, [this] { refresh(); });
}

ItemModelBase::~ItemModelBase() = default;

ScheduleManager *ItemModelBase::scheduleManager() const
{
    return m_manager;
}

long ItemModelBase::id() const
{
    return shownSchedule(m_manager);
}

const QMetaEnum ItemModelBase::columnMap() const
{
    // Has no keys, so columnCount() is 0 unless a subclass overrides this.
    return QMetaEnum();
}

QAbstractItemDelegate *ItemModelBase::createDelegate(int column, QWidget *parent) const
{
    Q_UNUSED(column)
    Q_UNUSED(parent)
    return nullptr;
}

int ItemModelBase::columnCount(const QModelIndex &) const
{
    return columnMap().keyCount();
}

Qt::ItemFlags ItemModelBase::flags(const QModelIndex &index) const
{
    Qt::ItemFlags flags = QAbstractItemModel::flags(index);
    // isEditable() is asked last, so from here it gets only valid indexes.
    if (index.isValid() && m_readWrite && !isColumnReadOnly(index.column()) && isEditable(index))
        flags |= Qt::ItemIsEditable;
    return flags;
}

bool ItemModelBase::isEditable(const QModelIndex &) const
{
    return true;
}

void ItemModelBase::setReadOnly(int column, bool readOnly)
{
    if (readOnly)
        m_readOnlyColumns.insert(column);
    else
        m_readOnlyColumns.remove(column);
}

void ItemModelBase::setReadWrite(bool readWrite)
{
    m_readWrite = readWrite;
}

bool ItemModelBase::execute(VyUndoCommand *command)
{
    if (command)
        Q_EMIT executeCommand(command);
    // True means that a command was sent, not what came of it. The pointer is only tested for null
    // here, as the receiver may have deleted the command by now.
    return command;
}

// What is shown

void ItemModelBase::setProject(Project *project)
{
    if (project == m_project)
        return;
    beginResetModel();
    // Otherwise the old project would go on driving this model, and a return to it would connect
    // its signals twice.
    if (m_project)
        m_project->disconnect(this);
    m_project = project;
    m_manager = nullptr;
    if (project) {
        // Gives followCurrentSchedule() a value of this project to compare with, before its
        // signals are connected.
        m_currentSchedule = project->currentScheduleId();
        connectProject(*project);
    }
    resetRows();
    endResetModel();
}

void ItemModelBase::connectProject(Project &project)
{
    connect(&project, &QObject::destroyed, this, &ItemModelBase::projectDestroyed);
    connect(&project, &Project::projectToBeReplaced, this, &ItemModelBase::leaveWhileReplaced);
    connect(&project, &Project::scheduleManagerRemoved, this, &ItemModelBase::dropRemovedManager);
    connect(&project, &Project::scheduleAdded, this, &ItemModelBase::scheduleChanged);
    connect(&project, &Project::scheduleRemoved, this, &ItemModelBase::scheduleChanged);
    connect(&project, &Project::projectChanged, this, &ItemModelBase::followCurrentSchedule);
}

void ItemModelBase::projectDestroyed()
{
    // Nothing of the project may be asked any more, not even while the reset is announced.
    m_project = nullptr;
    m_manager = nullptr;
    beginResetModel();
    resetRows();
    endResetModel();
}

void ItemModelBase::leaveWhileReplaced()
{
    // Kept because setProject(nullptr) clears m_project. That call also cuts all connections to
    // this model, so the one that waits for the new content must be made after it.
    Project *const project = m_project;
    setProject(nullptr);
    connect(project, &Project::projectReplaced, this, [this, project] {
        // Ends the wait, which setProject() can't do while m_project is null; otherwise this would
        // run again at every later replacement.
        project->disconnect(this);
        setProject(project);
    });
}

void ItemModelBase::setScheduleManager(ScheduleManager *manager)
{
    if (manager == m_manager)
        return;
    m_manager = manager;
    scheduleChanged();
}

void ItemModelBase::dropRemovedManager()
{
    // The signal doesn't say here which manager was removed, so the chosen one is asked whether it
    // is still in the project.
    if (m_manager && !m_manager->isInProject())
        setScheduleManager(nullptr);
}

void ItemModelBase::followCurrentSchedule()
{
    // projectChanged also comes for changes that leave the schedule alone; the comparison filters
    // those out.
    const long current = m_project->currentScheduleId();
    if (current == m_currentSchedule)
        return;
    // Remembered even while a manager is chosen, but announced only without one. When the manager
    // is later dropped, setScheduleManager() does the announcing.
    m_currentSchedule = current;
    if (!m_manager)
        scheduleChanged();
}
}
