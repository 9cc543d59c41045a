// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "LayoutDialog.h"

#include <QSet>
#include <QWidget>

class QAbstractSpinBox;

namespace Orvanta::Abacon
{
/**
 * A page of the cell format dialog.
 *
 * It shows one look, but the cells may have several. So it never asks whether a control differs from what it showed
 * at first: it writes what the user has operated, and leaves all else alone.
 */
class FormatPage : public QWidget
{
    Q_OBJECT
public:
    explicit FormatPage(CellFormatDialog *dialog)
        : QWidget(dialog), m_dialog(dialog) { }

    virtual void writeTo(Style &changes) const = 0;

protected:
    const CellFormatDialog &dialog() const { return *m_dialog; }
    const Style &look() const { return m_dialog->look(); }

    void touch(Style::Key key) { m_touched.insert(key); }
    bool isTouched(Style::Key key) const { return m_touched.contains(key); }
    /// Also typing what the box already shows counts.
    void touchBy(QAbstractSpinBox *box, Style::Key key);

private:
    CellFormatDialog *const m_dialog;
    QSet<Style::Key> m_touched;
};
}
