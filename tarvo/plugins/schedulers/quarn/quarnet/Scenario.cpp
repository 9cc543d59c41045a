// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Scenario.h"

#include "Project.h"

namespace Quarn
{
// Registers scenarios with their project and signs them off again, copies a parent's settings
// once, so that later changes to the parent don't reach the child, and sorts lists by tree, id and
// sequence.
Scenario::Scenario(Project *project, const QString &id, const QString &name, Scenario *parent)
    : CoreAttributes(project, id, name, parent)
{
    project->addScenario(this);
    if (parent)
        m_settings = parent->m_settings;
}

Scenario::~Scenario()
{
    getProject()->deleteScenario(this);
}

ScenarioList::ScenarioList()
{
    setSorting(TreeMode, 0);
    setSorting(IdUp, 1);
    setSorting(SequenceUp, 2);
}

int ScenarioList::compareItemsLevel(const CoreAttributes *a, const CoreAttributes *b, int level) const
{
    if (level >= 0 && level < maxSortingLevel && getSorting(level) == TreeMode)
        return compareTreeMode(a, b, level);
    return CoreAttributesList::compareItemsLevel(a, b, level);
}
}
