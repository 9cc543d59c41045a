// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AccountItemModel.h"
#include "TreePage.h"

namespace Mondrel
{
// Edits a project's account tree through commands of the document; what its actions allow depends
// on the project, write access and current row.
class MONDRELUI_EXPORT AccountsEditor : public TreePage
{
    Q_OBJECT
public:
    AccountsEditor(VyPart *part, VyDocument *document, QWidget *parent);

protected:
    void updateActions() override;

private:
    void add(Account *parent, int index);
    void deleteCurrent();

    AccountItemModel m_accounts;
    QAction *m_add, *m_addBelow, *m_delete;
};
}
