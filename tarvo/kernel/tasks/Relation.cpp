// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Relation.h"

#include "Choice.h"
#include "Project.h"
#include "assign.h"

namespace Mondrel
{
namespace
{
const Choice (&relationTypes())[3]
{
    static const Choice types[] = {
        {"FinishStart", ki18n("Finish-Start")},
        {"FinishFinish", ki18n("Finish-Finish")},
        {"StartStart", ki18n("Start-Start")},
    };
    return types;
}
}

Relation::Relation(Node *parent, Node *child, int type, const Duration &lag)
    : m_parent(parent)
    , m_child(child)
    , m_type(type)
    , m_lag(lag)
{
}

Relation::~Relation()
{
    if (m_project)
        m_project->takeRelation(this);
}

void Relation::changed()
{
    if (!m_project)
        return;
    m_project->dependenciesChanged();
    Q_EMIT m_project->relationChanged(this);
    m_project->touch();
}

void Relation::setType(int type)
{
    if (type >= FinishStart && type <= StartStart && assign(m_type, type))
        changed();
}

void Relation::setLag(const Duration &lag)
{
    if (assign(m_lag, lag))
        changed();
}

QString Relation::typeToString(bool translated) const
{
    return choiceToString(relationTypes(), m_type, translated);
}

QStringList Relation::typeList(bool translated)
{
    return choiceList(relationTypes(), translated);
}
}
