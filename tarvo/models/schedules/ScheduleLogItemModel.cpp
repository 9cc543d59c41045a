// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScheduleLogItemModel.h"

#include "MainSchedule.h"
#include "Project.h"
#include "Resource.h"
#include "ScheduleManager.h"

#include <KLocalizedString>
#include <QIcon>

namespace Mondrel
{
namespace
{
struct SeverityText {
    KLocalizedString text;
    const char *icon;
};

const SeverityText &severity(int number)
{
    static const SeverityText severities[] = {
        {ki18n("Debug"), "tools-report-bug"},
        {ki18n("Information"), "dialog-information"},
        {ki18n("Warning"), "dialog-warning"},
        {ki18n("Error"), "dialog-error"},
    };
    return severities[qBound(0, number, 3)];
}
}

ScheduleManager *ScheduleLogItemModel::manager() const
{
    return m_shown;
}

void ScheduleLogItemModel::setManager(ScheduleManager *manager)
{
    if (manager == m_shown)
        return;
    beginResetModel();
    if (m_shown)
        m_shown->disconnect(this);
    m_shown = manager;
    m_count = manager ? manager->logs().count() : 0;
    if (manager) {
        connect(manager, &ScheduleManager::sigLogAdded, this, &ScheduleLogItemModel::addNewEntries);
        connect(manager, &ScheduleManager::logsAdded, this, &ScheduleLogItemModel::addNewEntries);
        connect(manager, &ScheduleManager::logsCleared, this, &ScheduleLogItemModel::clear);
        connect(manager, &QObject::destroyed, this, &ScheduleLogItemModel::clear);
    }
    endResetModel();
}

void ScheduleLogItemModel::resetRows()
{
    if (m_shown)
        m_shown->disconnect(this);
    m_shown = nullptr;
    m_count = 0;
}

void ScheduleLogItemModel::connectProject(Project &project)
{
    ItemModelBase::connectProject(project);
    connect(&project, &Project::scheduleManagerRemoved, this, [this] {
        if (m_shown && !m_shown->isInProject())
            setManager(nullptr);
    });
    for (auto signal : {&Project::nodeChanged, &Project::nodeAdded, &Project::nodeRemoved})
        connect(&project, signal, this, &ScheduleLogItemModel::refreshLater);
    for (auto signal : {&Project::resourceChanged, &Project::resourceAdded, &Project::resourceRemoved})
        connect(&project, signal, this, &ScheduleLogItemModel::refreshLater);
}

void ScheduleLogItemModel::refresh()
{
    if (m_count)
        Q_EMIT dataChanged(index(0, Name), index(m_count - 1, Name));
}

void ScheduleLogItemModel::addNewEntries()
{
    const int count = m_shown->logs().count();
    if (count <= m_count)
        return;
    beginInsertRows(QModelIndex(), m_count, count - 1);
    m_count = count;
    endInsertRows();
}

void ScheduleLogItemModel::clear()
{
    m_count = 0; // the entries are gone already
    beginResetModel();
    endResetModel();
}

QModelIndex ScheduleLogItemModel::index(int row, int column, const QModelIndex &parent) const
{
    return hasIndex(row, column, parent) ? createIndex(row, column) : QModelIndex();
}

int ScheduleLogItemModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : m_count;
}

const QMetaEnum ScheduleLogItemModel::columnMap() const
{
    return QMetaEnum::fromType<Properties>();
}

QVariant ScheduleLogItemModel::data(const QModelIndex &index, int role) const
{
    if (!m_shown || !index.isValid())
        return QVariant();
    const Schedule::Log entry = m_shown->logs().value(index.row());
    if (role == Role::Object)
        return entry.nodeId.isEmpty() ? entry.resourceId : entry.nodeId;
    if (role == Qt::DecorationRole && index.column() == Severity)
        return QIcon::fromTheme(QLatin1String(severity(entry.severity).icon));
    if (role != Qt::DisplayRole && role != Qt::EditRole && role != Qt::ToolTipRole)
        return QVariant();

    const Project &project = m_shown->project();
    switch (index.column()) {
    case Name:
        if (const Node *node = project.findNode(entry.nodeId))
            return node->name();
        if (const Resource *resource = project.findResource(entry.resourceId))
            return resource->name();
        return QString();
    case Phase: {
        const QString name = m_shown->expected() ? m_shown->expected()->phaseName(entry.phase) : QString();
        return name.isEmpty() && entry.phase >= 0 ? QString::number(entry.phase) : name;
    }
    case Severity:
        return role == Qt::EditRole ? QVariant(entry.severity) : severity(entry.severity).text.toString();
    }
    return entry.message;
}

QVariant ScheduleLogItemModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Vertical || (role != Qt::DisplayRole && role != Qt::ToolTipRole))
        return ItemModelBase::headerData(section, orientation, role);
    const QStringList headers{i18n("Name"), i18n("Phase"), i18n("Severity"), i18n("Message")};
    return headers.value(section);
}
}
