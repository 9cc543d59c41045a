// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CoreAttributes.h"

#include <QDebug>

namespace Quarn
{
// Keeps objects in a tree and numbers them within it. An object joins its parent's children when
// it is made; when deleted it first deletes its own children and then takes itself out, which is
// what brings the destructor's loop to an end. Full names and ancestor tests climb the parent
// pointers, while setHierarchNo() goes down through the children.
CoreAttributes::CoreAttributes(Project *project, const QString &id, const QString &name, CoreAttributes *parent,
                               const QString &definitionFile, uint definitionLine)
    : m_project(project)
    , m_id(id)
    , m_name(name)
    , m_parent(parent)
    , m_definitionFile(definitionFile)
    , m_definitionLine(definitionLine)
{
    if (parent)
        parent->m_children.append(this);
}

CoreAttributes::~CoreAttributes()
{
    while (!m_children.isEmpty())
        delete m_children.first(); // which takes itself out
    if (m_parent)
        m_parent->m_children.removeOne(this);
}

QString CoreAttributes::getFullName() const
{
    return joined([](const CoreAttributes *object) { return object->m_name; });
}

bool CoreAttributes::isDescendantOf(const CoreAttributes *object) const
{
    return object && object->isParentOf(this);
}

bool CoreAttributes::isParentOf(const CoreAttributes *object) const
{
    if (!object)
        return false;
    for (object = object->m_parent; object; object = object->m_parent) {
        if (object == this)
            return true;
    }
    return false;
}

void CoreAttributes::setHierarchNo(uint number)
{
    m_hierarchNo = number;
    uint child = 0;
    for (CoreAttributes *object : qAsConst(m_children))
        object->setHierarchNo(++child);
}

void CoreAttributes::setHierarchIndex(uint number)
{
    // Below a root, the number passed in only says that one is wanted: the object gets one more
    // than the highest among its siblings. With siblings at 1 and 2 it becomes 3, so old numbers
    // must be set to 0 first, as CoreAttributesList::createIndex() does.
    if (number > 0 && m_parent) {
        number = 0;
        for (const CoreAttributes *sibling : qAsConst(m_parent->m_children))
            number = qMax(number, sibling->m_hierarchIndex);
        ++number;
    }
    m_hierarchIndex = number;
}

QDebug operator<<(QDebug debug, const CoreAttributes &object)
{
    static constexpr const char *kinds[] = {"CoreAttribute[", "Task[", "Resource[", "Account[", "Shift[", "Scenario["};
    QDebugStateSaver saver(debug);
    return debug.nospace() << kinds[object.getType()] << object.getName() << ']';
}

QDebug operator<<(QDebug debug, const CoreAttributes *object)
{
    return object ? debug << *object : debug << static_cast<const void *>(object);
}
}
