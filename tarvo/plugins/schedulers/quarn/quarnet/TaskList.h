// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CoreAttributesList.h"

namespace Quarn
{
class Task;

class TaskList : public TypedList<Task>
{
public:
    TaskList();
    /// The scenario whose dates and ratings the sorting reads.
    void setSortScenario(int sc) { m_sortScenario = sc; }
    Task *getTask(const QString &id) const;
    static bool isSupportedSortingCriteria(int criterion);
    int compareItemsLevel(const CoreAttributes *a, const CoreAttributes *b, int level) const override;

private:
    int m_sortScenario = 0;
};
}
