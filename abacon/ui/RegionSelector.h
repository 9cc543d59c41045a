// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <HeldFormula.h>

#include <QPointer>
#include <QWidget>

class KTextEdit;
class QDialog;
class QToolButton;

namespace Orvanta::Abacon
{
class Selection;
class Sheet;

/**
 * A field of a dialog for a cell or a range, which can be picked on the sheet.
 *
 * Its button makes the dialog as small as the field, so that the cells behind it can be seen. The one that had the focus
 * last follows the selection. One without a selection is a plain field.
 */
class ABACONCOMMON_EXPORT RegionSelector : public QWidget
{
    Q_OBJECT

public:
    enum SelectionMode {
        SingleCell = 0,
        MultipleCells = 1,
    };

    explicit RegionSelector(QWidget *parent = nullptr);
    ~RegionSelector() override;

    void setSelection(Selection *selection);
    void setDialog(QDialog *dialog); ///< the one to make small
    void setSelectionMode(SelectionMode mode);
    KTextEdit *textEdit() const;

protected Q_SLOTS:
    void switchDisplayMode(bool isSmall);
    void choiceChanged();
    void followCells();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void startPicking();
    void shrink();
    void restore();
    Sheet *home() const;

    QPointer<Selection> m_selection;
    QPointer<QDialog> m_dialog;
    QPointer<QWidget> m_smallWindow; // has the field and the button meanwhile
    KTextEdit *const m_field;
    QToolButton *const m_button;
    SelectionMode m_mode = SingleCell;
    bool m_hasPicked = false;
    HeldFormula m_written; ///< what stands in the field
};
}
