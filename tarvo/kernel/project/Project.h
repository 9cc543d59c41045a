// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Accounts.h"
#include "MainSchedule.h"
#include "Node.h"
#include "StandardWorktime.h"
#include "WBSDefinition.h"

#include <QHash>
#include <QSet>

#include <atomic>
#include <functional>
#include <memory>

class KLocale;
class QDomElement;
class VyXmlElement;
class VyXmlWriter;

namespace Mondrel
{
class Appointment;
class Calendar;
class ConfigBase;
class DependencyGraph;
class ProxyRelations;
class ResourceGroup;
class ScheduleManager;
class SchedulerPlugin;
class Task;
class XMLLoaderObject;

/// How amounts of money look in this project.
struct Currency {
    QString symbol;
    int digits = 2;
    bool prefix = true;
};

/**
 * A plan: tasks, people, calendars, accounts and its schedules. It owns them all.
 *
 * Whatever is in the project tells it of its changes; each signal of a change
 * comes once, when the change is whole, and is followed by projectChanged().
 */
class MONDRELKERNEL_EXPORT Project : public Node
{
    Q_OBJECT
public:
    explicit Project(ConfigBase *config = nullptr); ///< With one reference. With settings it starts with a standard calendar.
    void ref();
    void deref(); ///< The last one deletes the project.
    ~Project() override;

    int type() const override;

    void setConfig(ConfigBase *config);
    const ConfigBase &config() const;
    KLocale *locale() const;
    Currency currency() const { return m_currency; }
    void setCurrency(const Currency &currency); ///< Also in the locale, if the settings have one of their own.

    /// Replaces all that is there. One signal comes, at the end.
    bool load(const VyXmlElement &project, XMLLoaderObject &context);
    void save(QDomElement &parent, long schedule = ScheduleId::Any) const; ///< With the results of that schedule only, or of all.
    void save(VyXmlWriter &writer, long schedule = ScheduleId::Any) const;
    void saveWorkPackageXML(QDomElement &parent, const Node *node, long id) const;

    // Ids
    QString uniqueNodeId(int seed = 1) const;
    QString uniqueNodeId(const QStringList &taken, int seed = 1) const;
    bool registerNodeId(Node *node); ///< False if another node has its id.
    void removeNodeId(const QString &id);
    void generateUniqueIds(); ///< For the project, its nodes and managers.
    void moveFixedDates(int days); ///< Of its tasks, when they get into a plan of another time.
    void forgetProgress(); ///< For what begins anew as a copy of a plan that was under way: also the packages that were sent.
    QHash<QString, Node *> nodeDict() const { return m_nodes; }

    // Tasks
    QList<Node *> allNodes() const; ///< Depth first, without the project.
    Node *findNode(const QString &id) const { return m_nodes.value(id); }
    Task *createTask() const;
    Task *createTask(const Task &original) const; ///< Which may be of any project.
    bool canIndentTask(const Node *node) const;
    bool canUnindentTask(const Node *node) const;
    bool canMoveTaskUp(const Node *node) const;
    bool canMoveTaskDown(const Node *node) const;
    void addTask(Node *task, Node *parent, int index = -1); ///< With all below it. Index -1 is the end, here and everywhere.
    void takeTask(Node *task); ///< The caller owns it; its relations must be gone.
    void moveTask(Node *task, Node *newParent, int index); ///< The index it has afterwards.

    // Relations
    bool canLink(const Node *predecessor, const Node *successor) const;
    QList<Node *> findLoop() const; ///< The tasks of one loop of dependencies, or nothing.
    QList<Relation *> allRelations() const;
    void addRelation(Relation *relation); ///< One that was taken out returns to its place.
    void takeRelation(Relation *relation); ///< The caller owns it.

    // What all tasks share
    WBSDefinition &wbsDefinition() { return m_wbsDefinition; }
    const WBSDefinition &wbsDefinition() const { return m_wbsDefinition; }
    StandardWorktime *standardWorktime() const { return &m_standardWorktime; }
    Accounts &accounts() { return m_accounts; }
    const Accounts &accounts() const { return m_accounts; }
    void addAccount(Account *account, Account *parent = nullptr, int index = -1);
    void takeAccount(Account *account); ///< With those below it.

    // Calendars
    int calendarCount() const { return m_calendars.count(); }
    Calendar *calendarAt(int index) const { return m_calendars.value(index); }
    int indexOf(const Calendar *calendar) const { return m_calendars.indexOf(const_cast<Calendar *>(calendar)); }
    Calendar *calendar(const QString &id) const;
    QList<Calendar *> allCalendars() const; ///< Depth first.
    Calendar *defaultCalendar() const { return m_defaultCalendar; }
    void setDefaultCalendar(Calendar *calendar);
    void addCalendar(Calendar *calendar, Calendar *parent = nullptr, int index = -1);
    void takeCalendar(Calendar *calendar); ///< With those below it.

    // People and material
    int resourceGroupCount() const { return m_resourceGroups.count(); }
    ResourceGroup *resourceGroupAt(int index) const { return m_resourceGroups.value(index); }
    int indexOf(const ResourceGroup *group) const { return m_resourceGroups.indexOf(const_cast<ResourceGroup *>(group)); }
    using Node::indexOf;
    ResourceGroup *findResourceGroup(const QString &id) const;
    QList<Resource *> resourceList() const;
    Resource *createResource(const Resource &original) const; ///< With its id. The original may be of any project.
    Resource *findResource(const QString &id) const { return m_resources.value(id); }
    bool isNameOfSeveral(const QString &name) const; ///< Of resources.
    QString mailAddress(const QString &person) const; ///< "Ann <ann@example.org>" for the name of a resource; else as it is.
    bool renameResource(Resource *resource, const QString &id); ///< For Resource::setId(): false if another has that id.
    QMap<QString, QString> externalProjects() const; ///< Id and name of those that have booked our people.
    void addResourceGroup(ResourceGroup *group, int index = -1);
    void takeResourceGroup(ResourceGroup *group); ///< With its resources.
    void addResource(ResourceGroup *group, Resource *resource, int index = -1);
    void takeResource(Resource *resource);

    // Schedules
    QList<ScheduleManager *> scheduleManagers() const { return m_managers; } ///< At the top level.
    QList<ScheduleManager *> allScheduleManagers() const; ///< Depth first.
    int indexOf(const ScheduleManager *manager) const { return m_managers.indexOf(const_cast<ScheduleManager *>(manager)); }
    ScheduleManager *scheduleManager(const QString &managerId) const;
    ScheduleManager *scheduleManager(long scheduleId) const;
    ScheduleManager *createScheduleManager(); ///< "Plan", "Plan 2" …; not yet in the project.
    void addScheduleManager(ScheduleManager *manager, ScheduleManager *parent = nullptr, int index = -1);
    void takeScheduleManager(ScheduleManager *manager); ///< With those below it.
    void moveScheduleManager(ScheduleManager *manager, ScheduleManager *newParent, int index); ///< The index it has afterwards.
    long newScheduleId(); ///< Never given twice.
    long lastScheduleId() const { return m_lastScheduleId; }
    bool isBaselined(long id = ScheduleId::Any) const;

    QList<Schedule *> schedules() const override;
    Schedule *schedule(long id) const override;
    void addSchedule(Schedule *schedule) override;
    Schedule *takeSchedule(Schedule *schedule) override; ///< It still belongs to its manager.
    MainSchedule *currentSchedule() const override;
    MainSchedule *newestSchedule() const; ///< Of those with a result.
    long currentScheduleId() const { return m_currentScheduleId; }
    void setCurrentSchedule(long id);
    void expectedChanged(MainSchedule *former, MainSchedule *schedule); ///< One went out of use, one came; either may be null.

    void setSchedulerPlugins(const QMap<QString, SchedulerPlugin *> &plugins) { m_schedulerPlugins = plugins; }
    QMap<QString, SchedulerPlugin *> schedulerPlugins() const { return m_schedulerPlugins; }

    // Calculation, in the order of its steps
    void calculate(ScheduleManager &manager);
    bool stopCalculation() const { return m_stopCalculation; }
    void setStopCalculation(bool stop) { m_stopCalculation = stop; }
    void initiateCalculation(MainSchedule *schedule);
    void initiateCalculationLists(MainSchedule *schedule);
    void calcCriticalPathList(MainSchedule *schedule, const Duration &least = Duration(60000));
    void finishCalculation(ScheduleManager *manager);

    using Node::changed;
    void changed(ScheduleManager *manager);
    void touch(); ///< After each signal of a change: forgets sums and emits projectChanged().
    quint64 revision() const { return m_revision; } ///< Another one after each change.

    /// Where the resource works in that schedule.
    QVector<Appointment *> appointments(const QString &resourceId, long scheduleId) const;
    void bookingsChanged() { m_appointments.clear(); }

Q_SIGNALS:
    void projectChanged();
    void projectToBeReplaced(); ///< By what load() reads.
    void projectReplaced();
    void nodeChanged(Node *node);
    void nodeToBeAdded(Node *parent, int index);
    void nodeAdded(Node *node);
    void nodeToBeRemoved(Node *node);
    void nodeRemoved(Node *node);
    void nodeToBeMoved(Node *node, Node *newParent, int index);
    void nodeMoved(Node *node);

    void documentAdded(Node *node, Document *document, int index);
    void documentRemoved(Node *node, Document *document, int index);
    void documentChanged(Node *node, Document *document, int index);

    void relationAdded(Relation *relation);
    void relationRemoved(Relation *relation);
    void relationChanged(Relation *relation);

    void resourceGroupToBeAdded(ResourceGroup *parent, int row); ///< The parent is null.
    void resourceGroupAdded(ResourceGroup *group);
    void resourceGroupToBeRemoved(ResourceGroup *group);
    void resourceGroupRemoved(ResourceGroup *group);
    void resourceGroupChanged(ResourceGroup *group);

    void resourceToBeAdded(ResourceGroup *parent, int row);
    void resourceAdded(Resource *resource);
    void resourceToBeRemoved(Resource *resource);
    void resourceRemoved(Resource *resource);
    void resourceChanged(Resource *resource);

    void calendarToBeAdded(Calendar *parent, int row);
    void calendarAdded(Calendar *calendar);
    void calendarToBeRemoved(Calendar *calendar);
    void calendarRemoved(Calendar *calendar);
    void calendarChanged(Calendar *calendar);

    void accountToBeAdded(Account *parent, int row);
    void accountAdded(Account *account);
    void accountToBeRemoved(Account *account);
    void accountRemoved(Account *account);
    void accountChanged(Account *account);

    void scheduleManagerToBeAdded(ScheduleManager *parent, int row);
    void scheduleManagerAdded(ScheduleManager *manager);
    void scheduleManagerToBeRemoved(ScheduleManager *manager);
    void scheduleManagerRemoved(ScheduleManager *manager);
    void scheduleManagerToBeMoved(ScheduleManager *manager, ScheduleManager *newParent, int index);
    void scheduleManagerMoved(ScheduleManager *manager);
    void scheduleManagerChanged(ScheduleManager *manager);

    void scheduleAdded(const MainSchedule *schedule); ///< Came into use.
    void scheduleRemoved(const MainSchedule *schedule);
    void scheduleChanged(MainSchedule *schedule);
    void projectCalculated(ScheduleManager *manager);
    void sigCalculationStarted(Project *project, ScheduleManager *manager);
    void sigCalculationFinished(Project *project, ScheduleManager *manager);
    void maxProgress(int steps);
    void sigProgress(int step);

private:
    friend class Node;
    friend class ProjectReader;
    friend class Relation;
    void clear();
    void dependenciesChanged();
    // Those like them in this project, or null
    Calendar *ownCalendar(const Calendar *calendar) const;
    Account *ownAccount(const Account *account) const;
    void setCalendarProject(Calendar *calendar, Project *project);
    void setAccountList(Account *account, Accounts *list);
    void registerResource(Resource *resource);
    long firstScheduledId() const;
    void setInTree(Node *node, bool inTree); ///< With all below it: their ids and schedules count, or no longer.

    int m_references = 1;
    quint64 m_revision = 1;
    ConfigBase *m_config = nullptr;
    Currency m_currency;

    QHash<QString, Node *> m_nodes;
    WBSDefinition m_wbsDefinition;
    mutable StandardWorktime m_standardWorktime;
    Accounts m_accounts;
    QList<Calendar *> m_calendars;
    Calendar *m_defaultCalendar = nullptr;
    QList<ResourceGroup *> m_resourceGroups;
    QHash<QString, Resource *> m_resources;
    mutable struct {
        quint64 revision = 0;
        QSet<QString> names;
    } m_namesOfSeveral; ///< Long lists ask for each cell.

    QList<ScheduleManager *> m_managers;
    long m_currentScheduleId = ScheduleId::None;
    long m_lastScheduleId = 0;
    QMap<QString, SchedulerPlugin *> m_schedulerPlugins;
    std::atomic<bool> m_stopCalculation{false};

    std::unique_ptr<ProxyRelations> m_proxies;
    mutable std::unique_ptr<DependencyGraph> m_dependencies; ///< Made on demand.
    /// By schedule and resource; made on demand from the schedules of all tasks.
    mutable QHash<long, QHash<QString, QVector<Appointment *>>> m_appointments;
};
}
