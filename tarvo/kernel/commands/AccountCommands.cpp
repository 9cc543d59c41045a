// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AccountCommands.h"

#include "Project.h"
#include "Resource.h"
#include "SetValueCmd.h"
#include "Task.h"

#include <KLocalizedString>

namespace Mondrel
{
namespace
{
QList<Account *> withAllBelow(Account *account)
{
    QList<Account *> accounts{account};
    for (int i = 0; i < accounts.count(); ++i) {
        for (int child = 0; child < accounts.at(i)->childCount(); ++child)
            accounts << accounts.at(i)->childAt(child);
    }
    return accounts;
}

QString freeName(const QString &wanted, const QStringList &taken)
{
    const QString base = wanted.isEmpty() ? i18n("Account") : wanted;
    QString name = base;
    for (int number = 2; taken.contains(name); ++number)
        name = QStringLiteral("%1 %2").arg(base).arg(number);
    return name;
}
}

AddAccountCmd::AddAccountCmd(Project *project, Account *account, Account *parent, int index, const QString &text)
    : ObjectCmd(account, Adds, text)
    , m_project(project)
    , m_parent(parent)
    , m_index(index)
{
}

bool AddAccountCmd::insert()
{
    QStringList taken = m_project->accounts().accountNames();
    const auto accounts = withAllBelow(m_object);
    for (Account *account : accounts) {
        account->setName(freeName(account->name(), taken));
        taken << account->name();
    }
    m_project->addAccount(m_object, m_parent, m_index);
    return true;
}

bool AddAccountCmd::take()
{
    m_project->takeAccount(m_object);
    return true;
}

RemoveAccountCmd::RemoveAccountCmd(Project *project, Account *account, const QString &text)
    : ObjectCmd(account, Removes, text)
    , m_project(project)
{
}

bool RemoveAccountCmd::insert()
{
    m_project->addAccount(m_object, m_parent, m_index);
    return true;
}

bool RemoveAccountCmd::take()
{
    if (m_object->list() != &m_project->accounts())
        return false;
    m_parent = m_object->parentAccount();
    m_index = m_parent ? m_parent->indexOf(m_object) : m_project->accounts().indexOf(m_object);
    m_project->takeAccount(m_object);
    return true;
}

bool RemoveAccountCmd::isUsed()
{
    MacroCommand uses;
    collectUses(uses);
    return !uses.isEmpty();
}

void RemoveAccountCmd::collectUses(MacroCommand &uses)
{
    const auto gone = withAllBelow(m_object);
    const auto clear = [&](auto *object, auto getter, auto setter) {
        if (gone.contains((object->*getter)()))
            uses.addCommand(new SetValueCmd(object, getter, setter, nullptr));
    };

    clear(&m_project->accounts(), &Accounts::defaultAccount, &Accounts::setDefaultAccount);
    const auto resources = m_project->resourceList();
    for (Resource *resource : resources)
        clear(resource, &Resource::account, &Resource::setAccount);
    const auto nodes = m_project->allNodes();
    for (Node *node : nodes) {
        auto *task = static_cast<Task *>(node);
        clear(task, &Task::costAccount, &Task::setCostAccount);
        clear(task, &Task::startCostAccount, &Task::setStartCostAccount);
        clear(task, &Task::endCostAccount, &Task::setEndCostAccount);
    }
}
}
