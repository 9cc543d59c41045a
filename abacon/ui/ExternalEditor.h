// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <KTextEdit>

#include <QPointer>

class QAction;

namespace Orvanta::Abacon
{
class CellToolBase;
class FormulaEditorHighlighter;

/**
 * The field of the formula bar: what the cursor's cell holds, or what is being typed there.
 *
 * All typing goes through the field over the cell, which opens with the first key. The two tell each other their text.
 */
class ABACONCOMMON_EXPORT ExternalEditor : public KTextEdit
{
    Q_OBJECT

public:
    explicit ExternalEditor(QWidget *parent = nullptr);
    ~ExternalEditor() override;

    /// Whose cells it shows from now on, perhaps nobody's. The tool learns of it.
    void setCellTool(CellToolBase *tool);
    QAction *applyAction() const { return m_apply; }
    QAction *cancelAction() const { return m_cancel; }
    // One line, unless somebody makes room for more.
    QSize sizeHint() const override { return minimumSizeHint(); }
    QSize minimumSizeHint() const override { return {KTextEdit::minimumSizeHint().width(), minimumHeight()}; }

public Q_SLOTS:
    void applyChanges();
    void discardChanges();
    void setText(const QString &text);

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;

private:
    void slotTextChanged();
    void slotCursorPositionChanged();

    QPointer<CellToolBase> m_cellTool;
    QPointer<FormulaEditorHighlighter> m_highlighter;
    QAction *const m_apply;
    QAction *const m_cancel;
};
}
