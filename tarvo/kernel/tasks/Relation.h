// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Duration.h"

namespace Mondrel
{
class Node;
class Project;

/// The successor waits for the predecessor. In the project from Project::addRelation() on.
class MONDRELKERNEL_EXPORT Relation
{
public:
    enum Type {
        FinishStart = 0,
        FinishFinish = 1,
        StartStart = 2,
    };

    Relation(Node *parent, Node *child, int type = FinishStart, const Duration &lag = Duration());
    ~Relation();
    Relation(const Relation &) = delete;
    Relation &operator=(const Relation &) = delete;

    Node *parent() const { return m_parent; } ///< The predecessor.
    Node *child() const { return m_child; } ///< The successor.
    int type() const { return m_type; }
    void setType(int type);
    Duration lag() const { return m_lag; } ///< Elapsed time, also negative.
    void setLag(const Duration &lag);

    QString typeToString(bool translated = false) const;
    static QStringList typeList(bool translated = false);

private:
    friend class Project;
    void changed();

    Node *m_parent, *m_child;
    int m_type;
    Duration m_lag;
    Project *m_project = nullptr; ///< Null while it is out of the project.
    int m_parentPlace = -1, m_childPlace = -1; ///< Where it stood in the lists of both, so that it returns there.
};
}
