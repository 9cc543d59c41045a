// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Project.h"

#include "Account.h"
#include "Calendar.h"
#include "ConfigBase.h"
#include "DependencyGraph.h"
#include "Document.h"
#include "ProxyRelations.h"
#include "Relation.h"
#include "ResourceGroup.h"
#include "ScheduleManager.h"
#include "Task.h"

#include <KLocale>
#include <KLocalizedString>
#include <QRandomGenerator>

namespace Mondrel
{
namespace
{
// Keeps what belongs to a project, hands out ids and announces changes. Calendars and accounts
// follow one pattern: a signal beforehand, the change of list, parent and owner, a signal
// afterwards, then touch(), which raises the revision. What is taken out is not deleted, while
// what is still inside goes with clear(), which the destructor calls too. The helper here makes
// the calendar that a project with a config starts with.
Calendar *standardCalendar()
{
    CalendarDay workday(CalendarDay::Working);
    // Lengths are in milliseconds: 4 * 3600000 is four hours, so work runs from 8 to 12 and from
    // 13 to 17, eight hours a day.
    workday.setTimeIntervals({{QTime(8, 0), 4 * 3600000}, {QTime(13, 0), 4 * 3600000}});
    auto *calendar = new Calendar(i18n("Standard"));
    for (int day = 1; day <= 7; ++day)
        calendar->setWeekday(day, day <= 5 ? workday : CalendarDay(CalendarDay::NonWorking));
    return calendar;
}
}

Project::Project(ConfigBase *config)
    : m_accounts(*this)
    , m_proxies(std::make_unique<ProxyRelations>())
{
    m_inTree = true;
    setId(uniqueNodeId());
    // Without a config the project gets an id but no standard calendar and no constraint times.
    if (!config)
        return;
    setConfig(config);
    setConstraintStartTime(QDate::currentDate().startOfDay());
    setConstraintEndTime(QDate::currentDate().addYears(2).startOfDay());
    Calendar *calendar = standardCalendar();
    addCalendar(calendar);
    setDefaultCalendar(calendar);
}

Project::~Project()
{
    blockSignals(true); // nobody may look at what is half gone; destroyed() comes all the same
    clear();
}

// Empties the project but keeps its id and config. The constructor's standard calendar isn't made
// again, so there is no default calendar afterwards.
void Project::clear()
{
    // Schedules and relations look at the tasks they belong to, so they go first.
    const auto relations = allRelations();
    for (Relation *relation : relations) {
        relation->m_project = nullptr;
        delete relation;
    }
    m_predecessors.clear();
    m_successors.clear();
    dependenciesChanged();
    qDeleteAll(m_managers);
    m_managers.clear();
    m_currentScheduleId = ScheduleId::None;
    m_lastScheduleId = 0;

    m_appointments.clear();
    qDeleteAll(m_children);
    m_children.clear();
    m_nodes.clear();
    // The project is listed among its own nodes; without this its id could be handed out again.
    m_nodes.insert(id(), this);
    while (documents().count())
        delete documents().takeDocument(documents().value(0));

    qDeleteAll(m_resourceGroups);
    m_resourceGroups.clear();
    m_resources.clear();
    qDeleteAll(m_calendars);
    m_calendars.clear();
    m_defaultCalendar = nullptr;
    qDeleteAll(m_accounts.m_accounts);
    m_accounts.m_accounts.clear();
    // Pointed to one of the accounts just deleted.
    m_accounts.m_default = nullptr;
    m_name = m_leader = m_description = QString();
    m_constraintStartTime = m_constraintEndTime = DateTime();
    m_wbsDefinition = WBSDefinition();
    m_standardWorktime = StandardWorktime();
    m_currency = Currency();
    // Fetches the currency from the config's locale again, as it was reset above. Without a config
    // the reset one stays.
    setConfig(m_config);
}

void Project::ref()
{
    ++m_references;
}

void Project::deref()
{
    // The project deletes itself with the last reference, so it has to come from `new`, and a
    // caller may not use it after its own deref().
    if (--m_references == 0)
        delete this;
}

int Project::type() const
{
    return Type_Project;
}

void Project::touch()
{
    // Raised before the signal, so that a listener who asks for costs gets them added up anew.
    ++m_revision;
    Q_EMIT projectChanged();
}

// Settings

void Project::setConfig(ConfigBase *config)
{
    m_config = config;
    if (!config)
        return;
    // The currency is copied: a later change in the locale doesn't reach the project until this
    // runs again.
    const KLocale *locale = config->locale();
    m_currency = {locale->currencySymbol(), locale->monetaryDecimalPlaces(), locale->positivePrefixCurrencySymbol()};
}

const ConfigBase &Project::config() const
{
    // Shared by all projects without a config, and const, so that none can change it for the
    // others.
    static const ConfigBase defaults;
    return m_config ? *m_config : defaults;
}

KLocale *Project::locale() const
{
    return config().locale();
}

void Project::setCurrency(const Currency &currency)
{
    m_currency = currency;
    // Written back just to a locale that the config owns. Otherwise locale() is the global one,
    // and the change would reach the whole application.
    if (m_config && m_config->hasOwnLocale()) {
        KLocale *locale = m_config->locale();
        locale->setCurrencySymbol(currency.symbol);
        locale->setMonetaryDecimalPlaces(currency.digits);
        locale->setPositivePrefixCurrencySymbol(currency.prefix);
        locale->setNegativePrefixCurrencySymbol(currency.prefix);
    }
    touch();
}

// Ids

QString Project::uniqueNodeId(int seed) const
{
    return uniqueNodeId(QStringList(), seed);
}

QString Project::uniqueNodeId(const QStringList &taken, int seed) const
{
    Q_UNUSED(seed) // Ids meet those of other projects in packages and folders: only chance keeps them apart.
    constexpr char characters[] = "abcdefghijklmnopqrstuvwxyz0123456789";
    QString id;
    // Twelve characters out of 36 give about 4.7 * 10^18 ids. The loop draws again if the id is a
    // node's in this project or among those in `taken`.
    do {
        id.clear();
        // bounded(36) gives 0 to 35, which leaves out the zero that ends the array.
        for (int i = 0; i < 12; ++i)
            id += QLatin1Char(characters[QRandomGenerator::global()->bounded(36)]);
    } while (m_nodes.contains(id) || taken.contains(id));
    return id;
}

bool Project::registerNodeId(Node *node)
{
    // A new id gets a null entry here, which is filled below. Registering the same node twice is
    // fine; an id held by another node is refused and stays with that one.
    Node *&there = m_nodes[node->id()];
    if (there && there != node)
        return false;
    there = node;
    return true;
}

void Project::removeNodeId(const QString &id)
{
    m_nodes.remove(id);
}

void Project::generateUniqueIds()
{
    const auto nodes = QList<Node *>{this} + allNodes();
    QHash<QString, QString> newIds;
    // Emptied first, then filled node by node, so that each draw avoids the new ids given out
    // before it.
    m_nodes.clear();
    for (Node *node : nodes) {
        const QString formerId = node->m_id;
        node->m_id = uniqueNodeId();
        newIds.insert(formerId, node->m_id);
        registerNodeId(node);
    }
    const auto managers = allScheduleManagers();
    for (ScheduleManager *manager : managers) {
        manager->setManagerId(uniqueNodeId());
        // Log entries know nodes by id alone and have to follow the change. An id that is no
        // node's stays as it is.
        for (Schedule::Log &entry : manager->m_logs)
            entry.nodeId = newIds.value(entry.nodeId, entry.nodeId);
    }
    Q_EMIT nodeChanged(this);
    touch();
}

void Project::moveFixedDates(int days)
{
    // A time that isn't set stays unset.
    const auto moved = [days](const DateTime &time) { return time.isValid() ? DateTime(time.addDays(days)) : time; };
    const auto nodes = allNodes();
    for (Node *node : nodes) {
        node->setConstraintStartTime(moved(node->constraintStartTime()));
        node->setConstraintEndTime(moved(node->constraintEndTime()));
    }
}

void Project::forgetProgress()
{
    const auto nodes = allNodes();
    for (Node *node : nodes) {
        // Relies on allNodes() returning nothing but tasks: the cast isn't checked.
        auto *task = static_cast<Task *>(node);
        task->completion() = Completion();
        task->workPackage().setTransmissionStatus(WorkPackage::Status_None);
        task->workPackage().setTransmissionTime(DateTime());
        // A copy of the list, as packages are taken out of the log during the loop.
        const auto sent = task->workPackageLog();
        for (WorkPackage *package : sent)
            delete task->takeWorkPackageLog(package);
    }
}

// Calendars

Calendar *Project::calendar(const QString &id) const
{
    const auto all = allCalendars();
    for (Calendar *calendar : all) {
        if (calendar->id() == id)
            return calendar;
    }
    return nullptr;
}

Calendar *Project::ownCalendar(const Calendar *calendar) const
{
    // Finds the counterpart of a calendar that may belong to another project: the id is compared,
    // not the pointer.
    return calendar ? this->calendar(calendar->id()) : nullptr;
}

Account *Project::ownAccount(const Account *account) const
{
    // Accounts have no id, so the name takes its place.
    return account ? m_accounts.findAccount(account->name()) : nullptr;
}

QList<Calendar *> Project::allCalendars() const
{
    QList<Calendar *> all = m_calendars;
    for (int i = 0; i < all.count(); ++i) {
        // Children go right behind their parent and get their own turn later in the outer loop.
        // From A, D with B and C below A comes A, B, C, D; children of B then go between B and C.
        for (int child = 0; child < all.at(i)->childCount(); ++child)
            all.insert(i + 1 + child, all.at(i)->childAt(child));
    }
    return all;
}

void Project::setDefaultCalendar(Calendar *calendar)
{
    Calendar *const former = m_defaultCalendar;
    if (former == calendar)
        return;
    m_defaultCalendar = calendar;
    // Both change, as one stops being the default and the other becomes it. Either may be null.
    for (Calendar *changed : {former, calendar}) {
        if (changed)
            Q_EMIT calendarChanged(changed);
    }
    touch();
}

void Project::addCalendar(Calendar *calendar, Calendar *parent, int index)
{
    QList<Calendar *> &siblings = parent ? parent->m_children : m_calendars;
    if (index < 0)
        index = siblings.count();
    Q_EMIT calendarToBeAdded(parent, index);
    siblings.insert(index, calendar);
    calendar->m_parent = parent;
    // Comes after the insert, because the id is looked up among the project's calendars: one that
    // isn't found there under its own id gets a new one.
    setCalendarProject(calendar, this);
    calendar->hoursChanged();
    Q_EMIT calendarAdded(calendar);
    touch();
}

void Project::takeCalendar(Calendar *calendar)
{
    Q_EMIT calendarToBeRemoved(calendar);
    (calendar->m_parent ? calendar->m_parent->m_children : m_calendars).removeOne(calendar);
    calendar->m_parent = nullptr;
    setCalendarProject(calendar, nullptr);
    calendar->hoursChanged();
    Q_EMIT calendarRemoved(calendar);
    touch();
}

void Project::setCalendarProject(Calendar *calendar, Project *project)
{
    // Ids are checked on the way in, not on the way out, so a calendar that is taken out and put
    // back can keep its id.
    if (project && (calendar->m_id.isEmpty() || this->calendar(calendar->m_id) != calendar))
        calendar->m_id = uniqueNodeId();
    calendar->m_project = project;
    for (Calendar *child : qAsConst(calendar->m_children))
        setCalendarProject(child, project);
}

// Accounts

void Project::addAccount(Account *account, Account *parent, int index)
{
    QList<Account *> &siblings = parent ? parent->m_children : m_accounts.m_accounts;
    if (index < 0)
        index = siblings.count();
    Q_EMIT accountToBeAdded(parent, index);
    siblings.insert(index, account);
    account->m_parent = parent;
    // The whole branch gets the list before accountAdded(), so listeners can already ask these
    // accounts for their costs.
    setAccountList(account, &m_accounts);
    Q_EMIT accountAdded(account);
    touch();
}

void Project::takeAccount(Account *account)
{
    Q_EMIT accountToBeRemoved(account);
    (account->m_parent ? account->m_parent->m_children : m_accounts.m_accounts).removeOne(account);
    account->m_parent = nullptr;
    // From here on the branch reports no changes and has no costs, until it is added again.
    setAccountList(account, nullptr);
    Q_EMIT accountRemoved(account);
    touch();
}

void Project::setAccountList(Account *account, Accounts *list)
{
    account->m_list = list;
    for (Account *child : qAsConst(account->m_children))
        setAccountList(child, list);
}
}
