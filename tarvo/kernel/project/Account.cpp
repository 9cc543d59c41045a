// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Account.h"

#include "Project.h"
#include "ProjectFields.h"
#include "assign.h"

namespace Mondrel
{
// Holds the data of one account and its place in the tree, and passes questions about costs on to
// the Accounts list it belongs to. Setters report a change to the project through changed().
// Without a list, changes go unannounced and costs are empty.
Account::Account(const QString &name)
    : m_name(name)
{
}

Account::Account(const Account *other)
    : m_formerPeople(other->m_formerPeople)
{
    copyFields(ProjectFields::account(), *other, *this);
}

Account::~Account()
{
    qDeleteAll(m_children);
}

void Account::changed()
{
    if (!m_list)
        return;
    Q_EMIT m_list->project().accountChanged(this);
    // Raises the revision, by which Accounts knows that its kept sums are out of date.
    m_list->project().touch();
}

void Account::setName(const QString &name)
{
    if (assign(m_name, name))
        changed();
}

void Account::setDescription(const QString &description)
{
    if (assign(m_description, description))
        changed();
}

void Account::setFormerPeople(const QStringList &people)
{
    if (assign(m_formerPeople, people))
        changed();
}

EffortCostMap Account::plannedCost(long id) const
{
    return m_list ? m_list->plannedCost(*this, QDate(), QDate(), id) : EffortCostMap();
}

EffortCostMap Account::actualCost(long id) const
{
    return m_list ? m_list->actualCost(*this, QDate(), QDate(), id) : EffortCostMap();
}
}
