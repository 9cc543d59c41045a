// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CoreAttributesList.h"

#include "CoreAttributes.h"

#include <QDebug>
#include <QVarLengthArray>

#include <algorithm>

namespace Quarn
{
// Sorts and numbers lists of pointers to objects. compareItems() asks compareItemsLevel() for one
// criterion after the other until one tells two objects apart, and both sort() and inSort() place
// by that answer. Tree order compares ancestors from the roots down and turns to the later levels
// for siblings. createIndex() gives sequence numbers in the order the objects stand in, or sorts
// them and numbers the order shown; the first has to come before any sorting that rests on
// sequence numbers.
CoreAttributesList::CoreAttributesList(const CoreAttributesList &other)
    : QList<CoreAttributes *>(other)
{
    std::copy(std::begin(other.m_sorting), std::end(other.m_sorting), m_sorting);
}

CoreAttributesList::~CoreAttributesList()
{
    if (m_autoDelete)
        qDeleteAll(*this);
}

void CoreAttributesList::setSorting(int criterion, int level)
{
    if (level < 0 || level >= maxSortingLevel)
        qFatal("CoreAttributesList::setSorting: level out of range: %d", level);
    m_sorting[level] = criterion;
}

int CoreAttributesList::getSorting(int level) const
{
    return level >= 0 && level < maxSortingLevel ? m_sorting[level] : 0;
}

int CoreAttributesList::compareItems(const CoreAttributes *a, const CoreAttributes *b) const
{
    for (int level = 0; level < maxSortingLevel; ++level) {
        if (const int order = compareItemsLevel(a, b, level))
            return order;
    }
    return 0;
}

int CoreAttributesList::compareItemsLevel(const CoreAttributes *a, const CoreAttributes *b, int level) const
{
    if (level < 0 || level >= maxSortingLevel)
        return -1;
    switch (m_sorting[level]) {
    case SequenceUp:
        return compareValues(a->getSequenceNo(), b->getSequenceNo());
    case SequenceDown:
        return compareValues(b->getSequenceNo(), a->getSequenceNo());
    case TreeMode:
        if (level == 0)
            return compareInTreeOrder(a, b);
        return a->getSequenceNo() < b->getSequenceNo() ? -1 : 1;
    case NameUp:
        return QString::compare(a->getName(), b->getName());
    case NameDown:
        return QString::compare(b->getName(), a->getName());
    case FullNameUp: // these two run the other way round
        return QString::compare(b->getFullName(), a->getFullName());
    case FullNameDown:
        return QString::compare(a->getFullName(), b->getFullName());
    case IdUp:
        return QString::compare(a->getId(), b->getId());
    case IdDown:
        return QString::compare(b->getId(), a->getId());
    case IndexUp:
    case IndexDown:
        return compareValues(b->getIndex(), a->getIndex());
    default:
        qFatal("CoreAttributesList:compareItemsLevel: Please implement sorting for mode (%d/%d) in sub class!",
               m_sorting[level], level);
    }
    return 0;
}

int CoreAttributesList::compareTreeMode(const CoreAttributes *a, const CoreAttributes *b, int level) const
{
    return level == 0 ? compareInTreeOrder(a, b) : compareValues(a->getSequenceNo(), b->getSequenceNo());
}

int CoreAttributesList::compareInTreeOrder(const CoreAttributes *a, const CoreAttributes *b) const
{
    if (a == b)
        return 0;
    QVarLengthArray<const CoreAttributes *, 16> ancestorsOfA, ancestorsOfB; // from the object up to its root
    for (const CoreAttributes *object = a; object; object = object->getParent())
        ancestorsOfA.append(object);
    for (const CoreAttributes *object = b; object; object = object->getParent())
        ancestorsOfB.append(object);

    const int depth = qMin(ancestorsOfA.size(), ancestorsOfB.size());
    for (int i = 1; i <= depth; ++i) {
        // Counts from the far end, where the roots are, so i = 1 compares the roots and each step
        // goes one generation down. Shared ancestors are passed over until the two paths part.
        const CoreAttributes *x = ancestorsOfA[ancestorsOfA.size() - i];
        const CoreAttributes *y = ancestorsOfB[ancestorsOfB.size() - i];
        if (x == y)
            continue;
        // Level 0 is left out because it may hold TreeMode, and compareItemsLevel() would then
        // call this method again with the same pair, without end.
        for (int level = 1; level < maxSortingLevel; ++level) {
            if (const int order = compareItemsLevel(x, y, level))
                return order;
        }
        if (const int order = compareValues(x->getSequenceNo(), y->getSequenceNo()))
            return order;
    }
    // Reached, for one, when one path is the beginning of the other. The shorter one wins then: a
    // root (1) against its child (2) gives -1, and the parent stands first.
    return compareValues(ancestorsOfA.size(), ancestorsOfB.size());
}

int CoreAttributesList::inSort(CoreAttributes *object)
{
    int position = 0;
    // Going on at 0 puts the object behind its equals. The list must already be sorted by the same
    // criteria, since the search stops at the first element that belongs behind the object.
    while (position < size() && compareItems(object, at(position)) >= 0)
        ++position;
    insert(position, object);
    return position;
}

void CoreAttributesList::sort()
{
    std::stable_sort(QList<CoreAttributes *>::begin(), QList<CoreAttributes *>::end(),
                     [this](const CoreAttributes *a, const CoreAttributes *b) { return compareItems(a, b) < 0; });
}

void CoreAttributesList::createIndex(bool initial)
{
    if (!initial)
        sort();
    uint number = 0;
    for (CoreAttributes *object : qAsConst(*this)) {
        ++number;
        if (initial) {
            object->setSequenceNo(number);
        } else {
            object->setIndex(int(number));
            // All old numbers are cleared before the loop below gives new ones, because
            // setHierarchIndex() adds one to the highest number among the siblings and would
            // otherwise count on from the last run.
            object->setHierarchIndex(0);
        }
    }
    uint root = 1;
    for (CoreAttributes *object : qAsConst(*this)) {
        // For a root A with children A1 and A2, followed by a root B, this gives 1, 1, 2 and 2:
        // roots take the counter, children the next number among their siblings.
        if (!initial)
            object->setHierarchIndex(root);
        else if (object->isRoot())
            object->setHierarchNo(root);
        if (object->isRoot())
            ++root;
    }
}

int CoreAttributesList::getIndex(const QString &id) const
{
    for (const CoreAttributes *object : *this) {
        if (object->getId() == id)
            return object->getIndex();
    }
    return -1;
}

void CoreAttributesList::deleteContents()
{
    // Roots take what is below them along, and each object takes itself out of its project's list.
    const QList<CoreAttributes *> objects = *this;
    // The roots are picked before anything is deleted, as isRoot() on a child that went with its
    // parent would read freed memory.
    QList<CoreAttributes *> roots;
    for (CoreAttributes *object : objects) {
        if (object->isRoot())
            roots.append(object);
    }
    qDeleteAll(roots);
    clear();
}

QDebug operator<<(QDebug debug, const CoreAttributesList &list)
{
    QDebugStateSaver saver(debug);
    QStringList criteria;
    for (int level = 0; level < CoreAttributesList::maxSortingLevel; ++level)
        criteria.append(CoreAttributesList::getSortCriteria().value(list.getSorting(level)));
    debug.nospace() << "CoreAttributeList{sort: " << criteria.join(QLatin1Char('|')) << " (";
    for (int i = 0; i < list.size(); ++i)
        debug << (i ? "," : "") << *list.at(i);
    return debug << ")}";
}
}
