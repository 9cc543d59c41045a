// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Account.h"
#include "ObjectCmd.h"

namespace Mondrel
{
class Project;

/// An empty or taken name becomes one of its own: files know accounts by their names.
class MONDRELKERNEL_EXPORT AddAccountCmd : public ObjectCmd<Account>
{
public:
    AddAccountCmd(Project *project, Account *account, Account *parent, int index, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    Project *m_project;
    Account *m_parent;
    int m_index;
};

/// With those below it. What was booked on them has no account then.
class MONDRELKERNEL_EXPORT RemoveAccountCmd : public ObjectCmd<Account>
{
public:
    RemoveAccountCmd(Project *project, Account *account, const QString &text = QString());

    bool isUsed(); ///< Whether anything is booked on the account, or on one below it.

protected:
    bool insert() override;
    bool take() override;
    void collectUses(MacroCommand &uses) override;

private:
    Project *m_project;
    Account *m_parent = nullptr;
    int m_index = -1;
};
}
