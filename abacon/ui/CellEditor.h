// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CellEditorBase.h"

#include <Cell.h>
#include <KTextEdit>

#include <QPointer>
#include <QTimer>

namespace Orvanta::Abacon
{
class CellToolBase;
class FunctionCompletion;
class Selection;

/**
 * The field that opens over a cell.
 *
 * While its text is a formula, the selection is the references in it, and cells picked on the sheets go into the text.
 */
class ABACONCOMMON_EXPORT CellEditor : public KTextEdit, public CellEditorBase
{
    Q_OBJECT

public:
    CellEditor(CellToolBase *cellTool, QWidget *parent);
    ~CellEditor() override;

    const Cell &cell() const { return m_cell; }
    void setCell(const Cell &cell) { m_cell = cell; }
    /// The tool has finished with it: from now on it leaves the selection alone.
    void release();

    QWidget *widget() override { return this; }
    void selectionChanged() override;
    bool takesReference() const override;
    void setEditorFont(const QFont &font, bool updateSize, const VyViewConverter *converter) override;
    void setText(const QString &text, int cursorPosition) override;
    QString toPlainText() const override { return KTextEdit::toPlainText(); }
    void setCursorPosition(int position) override;
    int cursorPosition() const override;
    void cut() override { KTextEdit::cut(); }
    void copy() override { KTextEdit::copy(); }
    void paste() override { KTextEdit::paste(); }
    void setActiveSubRegion(int index) override;
    /// Makes it as large as its text, within its parent.
    void fitSize();

public Q_SLOTS:
    void setText(const QString &text) { setText(text, -1); }
    void permuteFixation(); ///< other dollar signs in the reference at the text cursor
    void triggerFunctionAutoComplete(); ///< offers the functions whose names begin with what stands before the text cursor

Q_SIGNALS:
    void textChanged(const QString &text);

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;

private:
    void slotTextChanged();
    void slotCursorPositionChanged();
    void rebuildSelection();
    void updateActiveSubRegion();
    void functionAutoComplete(const QString &name);
    void replace(int start, int length, const QString &text);

    CellToolBase *const m_cellTool;
    QPointer<Selection> m_selection;
    Cell m_cell;
    bool m_isLocked = false; ///< the selection changes because the text has changed, or the other way round
    int m_pickedStart = 0; ///< what picked cells replace
    int m_pickedLength = 0;
    bool m_captureAllArrowKeys = false;
    FunctionCompletion *const m_completion;
    QTimer m_completionTimer;
};
}
