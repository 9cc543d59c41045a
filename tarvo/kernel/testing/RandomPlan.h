// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SampleProject.h"

#include <random>

namespace Mondrel
{
/// Fills a project with tasks of every kind. The same seed gives the same plan.
class RandomPlan
{
public:
    explicit RandomPlan(quint32 seed)
        : m_random(seed)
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

    int number(int least, int most) { return std::uniform_int_distribution<int>(least, most)(m_random); }
    bool chance(int percent) { return number(1, 100) <= percent; }

    static bool isLinked(const Node *before, const Node *after)
    {
        const auto relations = after->dependParentNodes();
        return std::any_of(relations.cbegin(), relations.cend(), [before](const Relation *relation) { return relation->parent() == before; });
    }

private:
    std::mt19937 m_random;
};
}
