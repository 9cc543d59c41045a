// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ListDialog.h"

#include "CustomLists.h"

#include <VyAsk.h>

#include <KLocalizedString>

#include <QGridLayout>
#include <QLabel>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>

using namespace Orvanta::Abacon;

ListDialog::ListDialog(QWidget *parent)
    : Dialog(parent)
{
    setObjectName("ListDialog");
    setCaption(i18n("Custom Lists"));
    m_lists = new QListWidget;
    m_lists->setObjectName("list");
    m_entries = new QPlainTextEdit;
    m_entries->setObjectName("entry");
    m_entries->setTabChangesFocus(true);
    m_entries->setEnabled(false);

    auto *const page = new QWidget;
    auto *const grid = new QGridLayout(page);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->addWidget(new QLabel(i18n("List:")), 0, 0);
    grid->addWidget(new QLabel(i18n("Entry:")), 0, 1);
    int row = 1;
    const auto button = [&](const char *name, const QString &text, bool isEnabled, void (ListDialog::*slot)()) {
        auto *const result = new QPushButton(text);
        result->setObjectName(name);
        result->setEnabled(isEnabled);
        result->setAutoDefault(false);
        connect(result, &QPushButton::clicked, this, slot);
        grid->addWidget(result, row++, 2);
        return result;
    };
    m_add = button("add", i18n("Add"), false, &ListDialog::slotAdd);
    m_cancel = button("cancel", i18n("Cancel"), false, &ListDialog::slotCancel);
    m_new = button("new", i18n("New"), true, &ListDialog::slotNew);
    m_remove = button("remove", i18n("Remove"), false, &ListDialog::slotRemove);
    m_modify = button("modify", i18n("Modify"), false, &ListDialog::slotModify);
    m_copy = button("copy", i18n("Copy"), true, &ListDialog::slotCopy);
    grid->addWidget(m_lists, 1, 0, row, 1);
    grid->addWidget(m_entries, 1, 1, row, 1);
    grid->setRowStretch(row, 1);
    setMainWidget(page);
    resize(QSize(600, 250).expandedTo(sizeHint()));

    const QList<QStringList> lists = CustomLists::builtIn() + CustomLists::load();
    for (const QStringList &list : lists)
        addList(list);
    connect(m_lists, &QListWidget::currentRowChanged, this, &ListDialog::slotCurrentRowChanged);
    connect(m_lists, &QListWidget::itemDoubleClicked, this, &ListDialog::slotDoubleClicked);
    connect(this, &KDialog::okClicked, this, &ListDialog::slotOk);
    m_lists->setCurrentIndex({}); // or it would choose one when it gets the keyboard
    m_lists->setFocus();
}

void ListDialog::addList(const QStringList &entries)
{
    m_lists->addItem(QString());
    setList(m_lists->count() - 1, entries);
}

void ListDialog::setList(int row, const QStringList &entries)
{
    m_lists->item(row)->setText(entries.join(", "));
    m_lists->item(row)->setData(Qt::UserRole, entries);
}

bool ListDialog::isOwnList(int row) const
{
    return row >= CustomLists::builtIn().size();
}

QStringList ListDialog::typedEntries() const
{
    return m_entries->toPlainText().split('\n', Qt::SkipEmptyParts);
}

void ListDialog::closeEditor()
{
    m_entries->clear();
    m_entries->setEnabled(false);
    m_modify->setEnabled(false);
}

void ListDialog::slotCurrentRowChanged(int row)
{
    m_remove->setEnabled(isOwnList(row));
    m_copy->setEnabled(row >= 0);
    closeEditor();
}

void ListDialog::setWritingNew(bool on)
{
    for (QPushButton *const button : {m_add, m_cancel})
        button->setEnabled(on);
    m_new->setEnabled(!on);
    m_lists->setEnabled(!on);
}

void ListDialog::slotNew()
{
    closeEditor();
    setWritingNew(true);
    m_remove->setEnabled(false);
    m_copy->setEnabled(false);
    m_entries->setEnabled(true);
    m_entries->setFocus();
}

void ListDialog::slotAdd()
{
    const QStringList entries = typedEntries();
    if (!entries.isEmpty())
        addList(entries);
    setWritingNew(false);
    slotCurrentRowChanged(m_lists->currentRow());
    m_isChanged = true;
}

void ListDialog::slotCancel()
{
    m_entries->clear();
    slotAdd();
}

void ListDialog::slotDoubleClicked()
{
    if (!isOwnList(m_lists->currentRow()))
        return;
    m_entries->setPlainText(m_lists->currentItem()->data(Qt::UserRole).toStringList().join('\n'));
    m_entries->setEnabled(true);
    m_entries->setFocus();
    m_modify->setEnabled(true);
}

void ListDialog::slotModify()
{
    if (isOwnList(m_lists->currentRow()) && !m_entries->toPlainText().isEmpty()) {
        setList(m_lists->currentRow(), typedEntries());
        m_isChanged = true;
    }
    closeEditor();
}

void ListDialog::slotRemove()
{
    if (!isOwnList(m_lists->currentRow()))
        return;
    VyAsk::Question question{VyAsk::ContinueCancel, i18n("Do you really want to remove this list?"), i18n("Remove List"), i18n("Delete")};
    question.parent = this;
    question.dangerous = true;
    if (VyAsk::ask(question).button == VyAsk::Cancel)
        return;
    delete m_lists->takeItem(m_lists->currentRow());
    slotCurrentRowChanged(m_lists->currentRow());
    m_isChanged = true;
}

void ListDialog::slotCopy()
{
    if (m_lists->currentItem())
        addList(m_lists->currentItem()->data(Qt::UserRole).toStringList());
}

void ListDialog::slotOk()
{
    if (!m_entries->toPlainText().isEmpty()) {
        VyAsk::Question question{VyAsk::YesNo, i18n("Entry area is not empty.\nDo you want to continue?")};
        question.parent = this;
        question.dangerous = true;
        if (VyAsk::ask(question).button != VyAsk::Yes)
            return;
    }
    if (m_isChanged) {
        QList<QStringList> lists;
        for (int row = CustomLists::builtIn().size(); row < m_lists->count(); ++row)
            lists.append(m_lists->item(row)->data(Qt::UserRole).toStringList());
        CustomLists::save(lists);
    }
    accept();
}
