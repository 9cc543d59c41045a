// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CoreAttributesList.h"

#include <QMap>
#include <QStringList>

#include <memory>

class QDebug;

namespace Quarn
{
class Project;

/// A value that a user added to an object.
class CustomAttribute
{
public:
    virtual ~CustomAttribute() = default;
    virtual int getType() const = 0;
    virtual std::shared_ptr<CustomAttribute> clone() const = 0;
};

struct CustomAttributeDefinition {
    QString name;
    bool inherit = false;
};
using CustomAttributeDefinitions = QMap<QString, CustomAttributeDefinition>;

/// What tasks, resources, shifts and scenarios have in common: a name, and a place in a tree of their kind.
class CoreAttributes
{
public:
    enum CAType {
        CA_Undefined = 0,
        CA_Task = 1,
        CA_Resource = 2,
        CA_Account = 3,
        CA_Shift = 4,
        CA_Scenario = 5
    };

    CoreAttributes(Project *project, const QString &id, const QString &name, CoreAttributes *parent = nullptr,
                   const QString &definitionFile = QString(), uint definitionLine = 0);
    /// Deletes what is below it, too.
    virtual ~CoreAttributes();
    CoreAttributes(const CoreAttributes &) = delete;
    CoreAttributes &operator=(const CoreAttributes &) = delete;

    virtual CAType getType() const { return CA_Undefined; }

    Project *getProject() const { return m_project; }
    QString getId() const { return m_id; }
    QString getName() const { return m_name; }
    void setName(const QString &name) { m_name = name; }
    QString getDefinitionFile() const { return m_definitionFile; }
    uint getDefinitionLine() const { return m_definitionLine; }

    // Place in the tree; "full" texts run from the root to the object, joined with dots
    CoreAttributes *getParent() const { return m_parent; }
    const CoreAttributesList &getSubList() const { return m_children; }
    bool isRoot() const { return !m_parent; }
    bool isLeaf() const { return m_children.isEmpty(); }
    bool hasSubs() const { return !m_children.isEmpty(); }
    int treeLevel() const;
    QString getFullId() const;
    QString getFullName() const;
    bool isDescendantOf(const CoreAttributes *object) const;
    /// Whether it counts where this object is asked for; null asks for all.
    bool isPartOf(const CoreAttributes *object) const { return !object || object == this || isDescendantOf(object); }
    bool isParentOf(const CoreAttributes *object) const;
    bool hasSameAncestor(const CoreAttributes *object) const;

    // Numbers that the lists give (CoreAttributesList::createIndex)
    uint getSequenceNo() const { return m_sequenceNo; }
    void setSequenceNo(uint number) { m_sequenceNo = number; }
    int getIndex() const { return m_index; }
    void setIndex(int index) { m_index = index; }
    QString getHierarchLevel() const { return QString::number(treeLevel()); }
    QString getHierarchNo() const;
    void setHierarchNo(uint number);
    QString getHierarchIndex() const;
    void setHierarchIndex(uint number);

    void addFlag(const QString &flag);
    void clearFlag(const QString &flag) { m_flags.removeOne(flag); }
    void purgeFlags() { m_flags.clear(); }
    bool hasFlag(const QString &flag) const { return m_flags.contains(flag); }
    QStringList getFlagList() const { return m_flags; }

    void addCustomAttribute(const QString &id, std::shared_ptr<CustomAttribute> attribute);
    CustomAttribute *getCustomAttribute(const QString &id) const { return m_customAttributes.value(id).get(); }
    /// Copies those of the parent that are defined to be inherited.
    void inheritCustomAttributes(const CustomAttributeDefinitions &definitions);

private:
    template<class Part> QString joined(Part part) const;

    Project *m_project;
    QString m_id;
    QString m_name;
    CoreAttributes *m_parent;
    QString m_definitionFile;
    uint m_definitionLine;
    uint m_sequenceNo = 0;
    uint m_hierarchNo = 0;
    int m_index = -1;
    uint m_hierarchIndex = 0;
    CoreAttributesList m_children;
    QStringList m_flags;
    QMap<QString, std::shared_ptr<CustomAttribute>> m_customAttributes;
};

template<class Part> QString CoreAttributes::joined(Part part) const
{
    QString text = part(this);
    for (const CoreAttributes *object = m_parent; object; object = object->m_parent)
        text = part(object) + QLatin1Char('.') + text;
    return text;
}

QDebug operator<<(QDebug debug, const CoreAttributes &object);
QDebug operator<<(QDebug debug, const CoreAttributes *object);
}
