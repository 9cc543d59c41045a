// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

#include <QVector>

class QListWidget;

namespace Orvanta::Abacon
{
/// Lists the hidden columns, or rows, of the sheet, and shows those that are chosen.
class ABACONCOMMON_EXPORT ShowColRow : public Dialog
{
    Q_OBJECT
public:
    enum Kind {
        Columns,
        Rows,
    };

    ShowColRow(QWidget *parent, Selection *selection, Kind kind);

public Q_SLOTS:
    void slotOk();

private:
    QVector<int> hiddenColumns() const;
    QVector<int> hiddenRows() const;

    Selection *const m_selection;
    const Kind m_kind;
    QVector<int> m_hidden; // in the order of the list
    QListWidget *m_list;
};
}
