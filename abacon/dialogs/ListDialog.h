// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

#include <QStringList>

class QListWidget;
class QPlainTextEdit;
class QPushButton;

namespace Orvanta::Abacon
{
/// The series of texts by which cells are filled and sorted. Names of months and days are there to stay.
class ABACONCOMMON_EXPORT ListDialog : public Dialog
{
    Q_OBJECT
public:
    explicit ListDialog(QWidget *parent);

public Q_SLOTS:
    void slotOk();
    void slotCurrentRowChanged(int row);
    void slotDoubleClicked();
    void slotNew();
    void slotAdd();
    void slotCancel();
    void slotModify();
    void slotRemove();
    void slotCopy();

private:
    void addList(const QStringList &entries);
    void setList(int row, const QStringList &entries);
    bool isOwnList(int row) const;
    QStringList typedEntries() const;
    void setWritingNew(bool on);
    void closeEditor();

    bool m_isChanged = false;
    QListWidget *m_lists;
    QPlainTextEdit *m_entries;
    QPushButton *m_add;
    QPushButton *m_cancel;
    QPushButton *m_new;
    QPushButton *m_remove;
    QPushButton *m_modify;
    QPushButton *m_copy;
};
}
