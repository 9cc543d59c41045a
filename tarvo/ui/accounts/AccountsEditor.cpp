// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AccountsEditor.h"

#include "AccountCommands.h"
#include "Project.h"

#include <KLocalizedString>
#include <QAction>
#include <VyAsk.h>
#include <VyDocument.h>

namespace Mondrel
{
// Adds and deletes accounts in a tree, handing both changes to the document as commands. The
// constructor creates the three actions before it calls updateActions, which uses their pointers;
// the actions then work on the current row.
AccountsEditor::AccountsEditor(VyPart *part, VyDocument *document, QWidget *parent)
    : TreePage(part, document, parent)
{
    showTree(&m_accounts, {AccountModel::Name, AccountModel::Description});
    m_add = addViewAction(i18n("Add Account"), QStringLiteral("view-bank-add"), [this] {
        // The new account becomes the next sibling of the current one: with row 2 current, the
        // index is 3. With no current row it gets no parent and -1.
        const Account *before = m_accounts.account(currentRow());
        add(before ? before->parentAccount() : nullptr, before ? currentRow().row() + 1 : -1);
    });
    m_addBelow = addViewAction(i18n("Add Subaccount"), QStringLiteral("view-bank-add"), [this] { add(m_accounts.account(currentRow()), -1); });
    m_delete = addViewAction(i18n("Delete"), QStringLiteral("view-bank-delete"), [this] { deleteCurrent(); });
    updateActions();
}

void AccountsEditor::updateActions()
{
    const bool canWrite = project() && isReadWrite();
    m_add->setEnabled(canWrite);
    m_addBelow->setEnabled(canWrite && currentRow().isValid());
    m_delete->setEnabled(canWrite && currentRow().isValid());
}

void AccountsEditor::add(Account *parent, int index)
{
    auto *account = new Account;
    document()->addCommand(new AddAccountCmd(project(), account, parent, index, i18nc("(qtundo-format)", "Add account")));
    // This has to follow the command, as the model can only find an account that has been added.
    edit(m_accounts.index(account));
}

void AccountsEditor::deleteCurrent()
{
    // Relies on updateActions, which disables the action while no row is current.
    Account *const account = m_accounts.account(currentRow());
    // Held by a unique_ptr so that cancelling frees the command unused; release() later passes it
    // to the document.
    auto command = std::make_unique<RemoveAccountCmd>(project(), account, i18nc("(qtundo-format)", "Delete account"));
    if (command->isUsed()) {
        VyAsk::Question question{VyAsk::ContinueCancel};
        question.text = i18n("The account '%1' is in use. What is booked on it will have no account.", account->name());
        question.parent = this;
        if (VyAsk::ask(question).button != VyAsk::Continue)
            return;
    }
    document()->addCommand(command.release());
}
}
