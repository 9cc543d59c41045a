// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Account.h"
#include "ProgressReport.h"
#include "SampleProject.h"

#include <random>

namespace Mondrel
{
/// Fills a project with tasks of every kind. The same seed gives the same plan.
class RandomPlan
{
public:
    /// With contradictions, dates may leave too little time and break dependencies.
    explicit RandomPlan(quint32 seed, bool contradictions = false)
        : m_contradictions(contradictions)
        , m_random(seed)
    {
    }

    /// Phases of twenty tasks, one to four days each, for as many people as there are; a task waits for up to two before it.
    static void fill(SampleProject &plan, int tasks, int people)
    {
        RandomPlan random(1);
        plan.project.setConstraintEndTime(SampleProject::monday.addYears(4).startOfDay());
        QVector<Resource *> workers;
        for (int i = 0; i < people; ++i)
            workers << plan.addResource(QStringLiteral("Person %1").arg(i));
        QVector<Task *> former;
        Task *phase = nullptr;
        for (int i = 0; i < tasks; ++i) {
            if (i % 20 == 0)
                phase = plan.addTask(QStringLiteral("Phase %1").arg(i / 20 + 1), 8);
            Task *task = plan.addTask(QStringLiteral("Task %1").arg(i + 1), 8 * random.number(1, 4), workers.at(random.number(0, people - 1)), phase);
            for (int links = random.number(0, 2); links > 0 && !former.isEmpty(); --links) {
                Task *before = former.at(qMax(0, former.count() - random.number(1, 3 * people)));
                if (plan.project.findNode(before->id()) && !random.isLinked(before, task))
                    plan.link(before, task);
            }
            former << task;
        }
    }

    /// Something of everything: constraints, lags, part-time people, holidays, time zones, summary tasks with relations.
    void fillWithAll(SampleProject &plan, bool backward)
    {
        plan.project.setConstraintEndTime(SampleProject::monday.addDays(1600).startOfDay());
        makeCalendars(plan);
        QVector<Resource *> people;
        for (int i = number(1, 5); i > 0; --i)
            people << makePerson(plan, i);
        QVector<Task *> tasks;
        for (int i = number(3, 40); i > 0; --i)
            tasks << makeTask(plan, people, tasks, backward);
        for (int i = number(0, tasks.count() * 3 / 2); i > 0; --i) {
            Task *before = tasks.at(number(0, tasks.count() - 1));
            Task *after = tasks.at(number(0, tasks.count() - 1));
            // Fixed dates ascend, so relations have to.
            if (last(before, tasks) < first(after, tasks) && plan.project.canLink(before, after))
                plan.link(before, after, chance(70) ? Relation::FinishStart : number(0, 2), chance(70) ? 0 : number(-16, 72) / 4.0);
        }
    }

    /// Does what is planned up to a moment: all of the tasks that end before, half of those that go on.
    void work(SampleProject &plan, const DateTime &until)
    {
        const auto nodes = plan.project.allNodes();
        for (Node *node : nodes) {
            auto *task = static_cast<Task *>(node);
            if (task->numChildren() || task->startTime() >= until)
                continue;
            ProgressReport report(task->completion(), PlannedWork(*task));
            report.start(task->startTime());
            if (task->endTime() <= until)
                report.finish(task->endTime());
            else
                report.setPercent(until.date(), 50);
        }
    }

    /// What everybody costs and whose account pays, machines, material and a team.
    void addCosts(SampleProject &plan)
    {
        QVector<Account *> accounts;
        for (int i = number(1, 4); i > 0; --i) {
            Account *const parent = accounts.isEmpty() || chance(50) ? nullptr : accounts.last();
            accounts << new Account(QStringLiteral("Account %1").arg(i));
            plan.project.addAccount(accounts.last(), parent);
        }
        plan.project.accounts().setDefaultAccount(accounts.first());
        const auto account = [&]() -> Account * { return chance(50) ? accounts.at(number(0, accounts.count() - 1)) : nullptr; };
        QVector<Resource *> things;
        for (int i = 1; i <= 3; ++i) {
            things << plan.addResource(QStringLiteral("Thing %1").arg(i), 100 * number(1, 3));
            things.last()->setType(i == 3 ? Resource::Type_Team : Resource::Type_Material);
        }
        const QList<Resource *> people = plan.project.resourceList();
        things.last()->setTeamMemberIds({people.first()->id(), people.at(people.count() - 4)->id()});
        for (Resource *resource : people) {
            resource->setNormalRate(number(0, 90));
            resource->setAccount(account());
        }
        const auto nodes = plan.project.allNodes();
        for (Node *node : nodes) {
            auto *task = static_cast<Task *>(node);
            task->setCostAccount(account());
            task->setStartCostAccount(account());
            task->setEndCostAccount(account());
            task->setStartCost(chance(30) ? number(1, 500) : 0);
            task->setEndCost(chance(30) ? number(1, 500) : 0);
            if (chance(30) && !task->resourceRequests(false).isEmpty())
                task->addRequest(new ResourceRequest(things.at(number(0, 1)), 100));
        }
    }

    int number(int least, int most) { return std::uniform_int_distribution<int>(least, most)(m_random); }
    bool chance(int percent) { return number(1, 100) <= percent; }

    static bool isLinked(const Node *before, const Node *after)
    {
        const auto relations = after->dependParentNodes();
        return std::any_of(relations.cbegin(), relations.cend(), [before](const Relation *relation) { return relation->parent() == before; });
    }

private:
    /// Places in the list of the first and the last task that a task consists of.
    static int first(const Node *node, const QVector<Task *> &tasks)
    {
        int place = tasks.indexOf(static_cast<Task *>(const_cast<Node *>(node)));
        const auto children = node->childNodes();
        for (const Node *child : children)
            place = qMin(place, first(child, tasks));
        return place;
    }
    static int last(const Node *node, const QVector<Task *> &tasks)
    {
        int place = tasks.indexOf(static_cast<Task *>(const_cast<Node *>(node)));
        const auto children = node->childNodes();
        for (const Node *child : children)
            place = qMax(place, last(child, tasks));
        return place;
    }

    void makeCalendars(SampleProject &plan)
    {
        Calendar *week = plan.project.defaultCalendar();
        for (int holiday = number(0, 4); holiday > 0; --holiday)
            week->setDay(CalendarDay(SampleProject::monday.addDays(number(0, 40)), CalendarDay::NonWorking));
        auto *mornings = new Calendar(QStringLiteral("Mornings"));
        CalendarDay morning(CalendarDay::Working);
        morning.setTimeIntervals({{QTime(7, 30), 4 * 3600000}});
        for (int day = 1; day <= 4; ++day)
            mornings->setWeekday(day, morning);
        plan.project.addCalendar(mornings, week);
        auto *abroad = new Calendar(QStringLiteral("Abroad"));
        SampleProject::setOfficeHours(*abroad);
        abroad->setTimeZone(QTimeZone("America/New_York"));
        plan.project.addCalendar(abroad);
    }

    Resource *makePerson(SampleProject &plan, int number)
    {
        constexpr int units[] = {50, 100, 100, 100, 200, 300};
        Resource *person = plan.addResource(QStringLiteral("Person %1").arg(number), units[this->number(0, 5)]);
        if (chance(40))
            person->setCalendar(plan.project.allCalendars().at(this->number(0, 2)));
        if (chance(20))
            person->setAvailableFrom(DateTime(SampleProject::monday.addDays(this->number(0, 10)), QTime(9, 0)));
        if (chance(20)) {
            ExternalBooking booking{QStringLiteral("Elsewhere"), {}};
            booking.intervals.add({DateTime(SampleProject::monday.addDays(2), QTime(8, 0)), DateTime(SampleProject::monday.addDays(5), QTime(17, 0)),
                                   double(person->units())});
            person->setExternalBooking(QStringLiteral("elsewhere"), booking);
        }
        return person;
    }

    Task *makeTask(SampleProject &plan, const QVector<Resource *> &people, const QVector<Task *> &others, bool backward)
    {
        Node *parent = &plan.project;
        if (!others.isEmpty() && chance(40))
            parent = others.at(number(0, others.count() - 1));
        Task *task = plan.addTask(QStringLiteral("Task %1").arg(others.count() + 1), chance(10) ? 0 : number(1, 40), nullptr, parent);
        if (chance(20))
            task->estimate()->setType(Estimate::Type_Duration);
        if (chance(50))
            task->estimate()->setCalendar(plan.project.defaultCalendar());
        for (int requests = chance(80) ? 1 : 2; requests > 0; --requests) {
            Resource *person = people.at(number(0, people.count() - 1));
            if (task->requestedResources().contains(person))
                continue;
            auto *request = new ResourceRequest(person, chance(80) ? 100 : 50);
            Resource *required = people.at(number(0, people.count() - 1));
            if (chance(10) && required != person)
                request->setRequiredResources({required});
            task->addRequest(request);
        }
        if (chance(30))
            constrain(task, backward);
        return task;
    }

    /// Without contradictions, fixed dates lie so far apart that all work between them has room.
    void constrain(Task *task, bool backward)
    {
        const int constraint = number(Node::AsLateAsPossible, Node::FixedInterval);
        const bool isFixed = constraint == Node::MustStartOn || constraint == Node::MustFinishOn || constraint == Node::FixedInterval;
        if (isFixed && !m_contradictions && m_fixedDay > 1200)
            return;
        int day = number(0, 60) + (backward && constraint == Node::FinishNotLater ? 1500 : 0);
        if (isFixed) {
            day = m_contradictions ? number(0, 120) : m_fixedDay;
            m_fixedDay += 250;
        }
        task->setConstraint(constraint);
        const DateTime start(SampleProject::monday.addDays(day), QTime(number(7, 16), 15 * number(0, 3)));
        task->setConstraintStartTime(start);
        task->setConstraintEndTime(start + Duration(number(1, 60), Duration::Unit_Hour));
    }

    const bool m_contradictions;
    std::mt19937 m_random;
    int m_fixedDay = 200;
};
}
