// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScheduleItemModel.h"

#include "Cell.h"
#include "KeptTerms.h"
#include "MainSchedule.h"
#include "ProgressBarDelegate.h"
#include "Project.h"
#include "ScheduleManager.h"
#include "SchedulerPlugin.h"

namespace Mondrel
{
namespace
{
QVariant state(const ScheduleManager &manager, long)
{
    if (manager.scheduling())
        return manager.calculationResult() == ScheduleManager::Result_StopAsked ? i18n("Stopping") : i18n("Scheduling");
    if (manager.baselined())
        return i18n("Baselined");
    if (manager.calculationResult() == ScheduleManager::Result_Failed)
        return i18n("Failed");
    if (!manager.isScheduled())
        return i18n("Not scheduled");
    return hasOtherRates(manager.project(), manager.expected()->id()) ? i18n("Scheduled with other rates") : i18n("Scheduled");
}

template<auto getter, auto setter>
VyUndoCommand *setSwitch(ScheduleManager &manager, const QVariant &value, const QString &undoText, long)
{
    return new SetValueCmd(&manager, getter, setter, value.toInt() != 0, undoText);
}

template<auto getter>
QVariant switchNumber(const ScheduleManager &manager, long)
{
    return int((manager.*getter)());
}

/// What remains of work in progress is always planned from now on.
QVariant direction(const ScheduleManager &manager, long)
{
    return int(manager.backward() && !manager.recalculate());
}

QStringList directions(const ScheduleManager &) { return {i18n("Forward"), i18n("Backward")}; }
QStringList estimates(const ScheduleManager &) { return {i18n("Expected"), i18n("PERT")}; }
QStringList overbookings(const ScheduleManager &) { return {i18n("Avoid"), i18n("Allow")}; }

QStringList schedulerNames(const ScheduleManager &manager)
{
    QStringList names;
    const auto plugins = manager.project().schedulerPlugins();
    for (auto plugin = plugins.cbegin(); plugin != plugins.cend(); ++plugin)
        names << (plugin.value()->name().isEmpty() ? plugin.key() : plugin.value()->name());
    return names;
}

QVariant schedulerNumber(const ScheduleManager &manager, long)
{
    return manager.project().schedulerPlugins().keys().indexOf(manager.schedulerPluginId());
}

VyUndoCommand *setScheduler(ScheduleManager &manager, const QVariant &number, const QString &undoText, long)
{
    const QString key = manager.project().schedulerPlugins().keys().at(number.toInt());
    return new SetValueCmd(&manager, &ScheduleManager::schedulerPluginId, &ScheduleManager::setSchedulerPluginId, key, undoText);
}

/// Of all that can be chosen.
QString schedulerDescriptions(const ScheduleManager &manager)
{
    QStringList texts;
    const auto plugins = manager.project().schedulerPlugins();
    for (const SchedulerPlugin *plugin : plugins)
        texts << plugin->description();
    return texts.join(QString());
}

QStringList granularities(const ScheduleManager &manager)
{
    QStringList texts;
    const SchedulerPlugin *plugin = manager.schedulerPlugin();
    const auto lengths = plugin ? plugin->granularities() : QList<unsigned long>();
    for (unsigned long length : lengths)
        texts << Duration(qint64(length)).format(Duration::Unit_Minute, 0);
    return texts;
}

template<auto getter>
QVariant time(const ScheduleManager &manager, long)
{
    return manager.isScheduled() ? QVariant(QDateTime((manager.expected()->*getter)())) : QVariant();
}

bool canAll(const ScheduleManager &manager, int capabilities)
{
    const SchedulerPlugin *plugin = manager.schedulerPlugin();
    return !plugin || (plugin->capabilities() & capabilities) == capabilities;
}

/// What was chosen for another scheduler may mean nothing to this one.
QVariant overbooking(const ScheduleManager &manager, long)
{
    return int(manager.allowOverbooking() && canAll(manager, SchedulerPlugin::Cap_Overbooking));
}

/// Choices that the scheduler leaves no choice in can't be edited.
bool hasChoice(const ScheduleManager &manager, int column)
{
    const SchedulerPlugin *plugin = manager.schedulerPlugin();
    switch (column) {
    case ScheduleItemModel::ScheduleDirection:
        return !manager.recalculate() && canAll(manager, SchedulerPlugin::Cap_Forward | SchedulerPlugin::Cap_Backward);
    case ScheduleItemModel::ScheduleOverbooking:
        return canAll(manager, SchedulerPlugin::Cap_NoOverbooking | SchedulerPlugin::Cap_Overbooking);
    case ScheduleItemModel::ScheduleRecalculate:
        return !manager.parentManager();
    case ScheduleItemModel::ScheduleGranularity:
        return plugin && !plugin->granularities().isEmpty();
    }
    return true;
}
}

const QVector<ColumnOf<ScheduleManager>> &ScheduleItemModel::columns() const
{
    using M = ScheduleManager;
    using Kind = CellKind;
    static const QVector<ColumnOf<M>> columns{
        {ki18n("Name"), Kind::Text, get<&M::name>, set<&M::name, &M::setName>},
        {ki18n("State"), Kind::Text, state},
        {ki18n("Direction"), Kind::Choice, direction, setSwitch<&M::backward, &M::setBackward>, directions},
        {ki18n("Estimate"), Kind::Choice, switchNumber<&M::usePert>, setSwitch<&M::usePert, &M::setUsePert>, estimates},
        {ki18n("Overbooking"), Kind::Choice, overbooking, setSwitch<&M::allowOverbooking, &M::setAllowOverbooking>, overbookings},
        {ki18n("Recalculate"), Kind::Flag, get<&M::recalculate>, set<&M::recalculate, &M::setRecalculate>},
        {ki18n("Scheduler"), Kind::Choice, schedulerNumber, setScheduler, schedulerNames},
        {ki18n("Planned Start"), Kind::Time, time<&MainSchedule::startTime>},
        {ki18n("Planned Finish"), Kind::Time, time<&MainSchedule::endTime>},
        {ki18n("Scheduled"), Kind::Flag, get<&M::isScheduled>},
        {ki18n("Granularity"), Kind::Choice, get<&M::granularity>, set<&M::granularity, &M::setGranularity>, granularities},
        {ki18n("Progress"), Kind::Number, [](const M &manager, long) { return manager.scheduling() ? QVariant(manager.progress()) : QVariant(); }},
    };
    return columns;
}

QModelIndex ScheduleItemModel::index(const ScheduleManager *manager) const
{
    return indexOf(manager);
}

ScheduleManager *ScheduleItemModel::manager(const QModelIndex &index) const
{
    return static_cast<ScheduleManager *>(objectAt(index));
}

// Rows

int ScheduleItemModel::childCount(const QObject *parent) const
{
    return parent ? static_cast<const ScheduleManager *>(parent)->childCount() : project()->scheduleManagers().count();
}

QObject *ScheduleItemModel::childAt(const QObject *parent, int row) const
{
    return parent ? static_cast<const ScheduleManager *>(parent)->childAt(row) : project()->scheduleManagers().at(row);
}

QObject *ScheduleItemModel::parentOf(const QObject *object) const
{
    return static_cast<const ScheduleManager *>(object)->parentManager();
}

int ScheduleItemModel::rowOf(const QObject *object) const
{
    auto *manager = static_cast<ScheduleManager *>(const_cast<QObject *>(object));
    return manager->parentManager() ? manager->parentManager()->indexOf(manager) : project()->indexOf(manager);
}

void ScheduleItemModel::connectProject(Project &project)
{
    ObjectTreeModel::connectProject(project);
    connect(&project, &Project::scheduleManagerToBeAdded, this, [this](ScheduleManager *parent, int row) {
        beginAdd(parent, row);
    });
    connect(&project, &Project::scheduleManagerAdded, this, [this](ScheduleManager *manager) {
        endInsertRows();
        watchProgress(manager);
        Q_EMIT scheduleManagerAdded(manager);
    });
    connect(&project, &Project::scheduleManagerToBeRemoved, this, [this](ScheduleManager *manager) {
        beginRemove(manager);
    });
    connect(&project, &Project::scheduleManagerRemoved, this, [this] { endRemoveRows(); });
    connect(&project, &Project::scheduleManagerToBeMoved, this, [this](ScheduleManager *manager, ScheduleManager *parent, int row) {
        beginMove(manager, parent, row);
    });
    connect(&project, &Project::scheduleManagerMoved, this, [this](ScheduleManager *manager) {
        endMove();
        rowChanged(manager); // only those at the top recalculate by choice
    });
    connect(&project, &Project::scheduleManagerChanged, this, [this](ScheduleManager *manager) { rowChanged(manager); });
    connect(&project, &Project::projectChanged, this, [this] { allRowsChanged(ScheduleState); }); // by other rates, too
    const auto managers = project.allScheduleManagers();
    for (ScheduleManager *manager : managers)
        watchProgress(manager);
}

void ScheduleItemModel::watchProgress(ScheduleManager *manager)
{
    connect(manager, &ScheduleManager::progressChanged, this, &ScheduleItemModel::progressed, Qt::UniqueConnection);
    connect(manager, &ScheduleManager::maxProgressChanged, this, &ScheduleItemModel::progressed, Qt::UniqueConnection);
}

void ScheduleItemModel::progressed()
{
    allRowsChanged(ScheduleProgress);
}

// Cells

const QMetaEnum ScheduleItemModel::columnMap() const
{
    return QMetaEnum::fromType<Properties>();
}

QVariant ScheduleItemModel::data(const QModelIndex &index, int role) const
{
    const ScheduleManager *manager = this->manager(index);
    if (!manager)
        return QVariant();
    if (role == Role::Object)
        return manager->managerId();
    if (role == Role::Maximum && index.column() == ScheduleProgress)
        return manager->maxProgress();
    if ((role == Qt::ToolTipRole || role == Qt::WhatsThisRole) && index.column() == ScheduleScheduler)
        return schedulerDescriptions(*manager);
    return ColumnModel::data(index, role);
}

bool ScheduleItemModel::isEditable(const QModelIndex &index) const
{
    const ScheduleManager *manager = this->manager(index);
    const bool isOpen = index.column() == ScheduleName || (!manager->scheduling() && !manager->baselined() && hasChoice(*manager, index.column()));
    return isOpen && ColumnModel::isEditable(index);
}

QAbstractItemDelegate *ScheduleItemModel::createDelegate(int column, QWidget *parent) const
{
    return column == ScheduleProgress ? new ProgressBarDelegate(parent) : ColumnModel::createDelegate(column, parent);
}
}
