// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CoreAttributes.h"

#include <QDebug>

namespace Quarn
{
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

int CoreAttributes::treeLevel() const
{
    int level = 0;
    for (const CoreAttributes *object = m_parent; object; object = object->m_parent)
        ++level;
    return level;
}

template<class Part> QString CoreAttributes::joined(Part part) const
{
    QString text = part(this);
    for (const CoreAttributes *object = m_parent; object; object = object->m_parent)
        text = part(object) + QLatin1Char('.') + text;
    return text;
}

QString CoreAttributes::getFullId() const
{
    return joined([](const CoreAttributes *object) { return object->m_id; });
}

QString CoreAttributes::getFullName() const
{
    return joined([](const CoreAttributes *object) { return object->m_name; });
}

QString CoreAttributes::getHierarchNo() const
{
    return joined([](const CoreAttributes *object) { return QString::number(object->m_hierarchNo); });
}

QString CoreAttributes::getHierarchIndex() const
{
    return joined([](const CoreAttributes *object) { return QString::number(object->m_hierarchIndex); });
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

bool CoreAttributes::hasSameAncestor(const CoreAttributes *object) const
{
    if (!object)
        return false;
    const CoreAttributes *root = this;
    while (root->m_parent)
        root = root->m_parent;
    return object == root || root->isParentOf(object);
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
    if (number > 0 && m_parent) {
        number = 0;
        for (const CoreAttributes *sibling : qAsConst(m_parent->m_children))
            number = qMax(number, sibling->m_hierarchIndex);
        ++number;
    }
    m_hierarchIndex = number;
}

void CoreAttributes::addFlag(const QString &flag)
{
    if (!hasFlag(flag))
        m_flags.append(flag);
}

void CoreAttributes::addCustomAttribute(const QString &id, std::shared_ptr<CustomAttribute> attribute)
{
    m_customAttributes.insert(id, std::move(attribute));
}

void CoreAttributes::inheritCustomAttributes(const CustomAttributeDefinitions &definitions)
{
    if (!m_parent)
        return;
    for (auto definition = definitions.begin(); definition != definitions.end(); ++definition) {
        const CustomAttribute *inherited = m_parent->getCustomAttribute(definition.key());
        if (definition->inherit && inherited)
            addCustomAttribute(definition.key(), inherited->clone());
    }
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
