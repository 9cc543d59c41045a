// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CoreAttributes.h"
#include "CoreAttributesList.h"
#include "Project.h"
#include "Scenario.h"
#include "Task.h"
#include "TaskList.h"

#include <QVarLengthArray>

namespace Quarn
{
// Answers questions about an object's place in its tree, manages its flags and custom attributes,
// and tells which sort criteria each kind of list accepts. Whatever concerns the tree follows
// m_parent upwards until it is null, so a root has level 0 and its grandchild level 2. The lists
// for scenarios and tasks accept criteria of their own and leave the rest to CoreAttributesList.
int CoreAttributes::treeLevel() const
{
    int level = 0;
    for (const CoreAttributes *object = m_parent; object; object = object->m_parent)
        ++level;
    return level;
}

QString CoreAttributes::getFullId() const
{
    return joined([](const CoreAttributes *object) { return object->m_id; });
}

QString CoreAttributes::getHierarchNo() const
{
    return joined([](const CoreAttributes *object) { return QString::number(object->m_hierarchNo); });
}

QString CoreAttributes::getHierarchIndex() const
{
    return joined([](const CoreAttributes *object) { return QString::number(object->m_hierarchIndex); });
}

// Climbs to the root of this object's tree, then asks whether the other one is that root or lies
// below it. Null has no ancestor in common with anything.
bool CoreAttributes::hasSameAncestor(const CoreAttributes *object) const
{
    if (!object)
        return false;
    const CoreAttributes *root = this;
    while (root->m_parent)
        root = root->m_parent;
    return object == root || root->isParentOf(object);
}

// A flag that is already there isn't added again, so inheriting it from a parent leaves no
// duplicate.
void CoreAttributes::addFlag(const QString &flag)
{
    if (!hasFlag(flag))
        m_flags.append(flag);
}

void CoreAttributes::addCustomAttribute(const QString &id, std::shared_ptr<CustomAttribute> attribute)
{
    m_customAttributes.insert(id, std::move(attribute));
}

// Takes over only attributes that the parent has and whose definition is marked as inherited. A
// root has nothing to take over.
void CoreAttributes::inheritCustomAttributes(const CustomAttributeDefinitions &definitions)
{
    if (!m_parent)
        return;
    for (auto definition = definitions.begin(); definition != definitions.end(); ++definition) {
        const CustomAttribute *inherited = m_parent->getCustomAttribute(definition.key());
        // The child gets a clone, not the parent's own object.
        if (definition->inherit && inherited)
            addCustomAttribute(definition.key(), inherited->clone());
    }
}

// The range comparison depends on the order of the enumerators, so a criterion inserted between
// these two becomes supported here as well.
bool CoreAttributesList::isSupportedSortingCriteria(int criterion)
{
    return criterion >= SequenceUp && criterion <= IndexDown && criterion != IdDown;
}

QStringList CoreAttributesList::getSortCriteria()
{
    // Static, so that the text is split on the first call only.
    static const QStringList names = QStringLiteral(
                                         "SequenceUp SequenceDown TreeMode NameUp NameDown FullNameUp FullNameDown IdUp IdDown IndexUp IndexDown "
                                         "StatusUp StatusDown CompletedUp CompletedDown PrioUp PrioDown ResponsibleUp ResponsibleDown "
                                         "MinEffortUp MinEffortDown MaxEffortUp MaxEffortDown RateUp RateDown "
                                         "StartUp StartDown EndUp EndDown CriticalnessUp CriticalnessDown PathCriticalnessUp PathCriticalnessDown")
                                         .split(QLatin1Char(' '));
    return names;
}

int CoreAttributesList::maxDepth() const
{
    int depth = 0;
    // Levels count from 0 and depth from 1: a list of roots has depth 1, an empty one 0.
    for (const CoreAttributes *object : *this)
        depth = qMax(depth, object->treeLevel() + 1);
    return depth;
}

bool ScenarioList::isSupportedSortingCriteria(int criterion)
{
    return criterion == TreeMode || CoreAttributesList::isSupportedSortingCriteria(criterion);
}

Task *TaskList::getTask(const QString &id) const
{
    return find(id);
}

bool TaskList::isSupportedSortingCriteria(int criterion)
{
    // The comparisons with task criteria look at the low 16 bits only.
    const int code = criterion & 0xffff;
    return code == TreeMode || (code >= StatusUp && code <= ResponsibleDown)
        || (code >= StartUp && code <= PathCriticalnessDown)
        || CoreAttributesList::isSupportedSortingCriteria(criterion);
}
}
