// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ExternalEditor.h"

#include "CellEditorBase.h"
#include "CellToolBase.h"
#include "FormulaEditorHighlighter.h"

#include <KLocalizedString>

#include <QAction>
#include <QFontDatabase>
#include <QKeyEvent>
#include <QScrollBar>
#include <QSignalBlocker>
#include <QTextDocument>

using namespace Orvanta::Abacon;

ExternalEditor::ExternalEditor(QWidget *parent)
    : KTextEdit(parent)
    , m_apply(new QAction(QIcon::fromTheme("dialog-ok"), i18n("Apply"), this))
    , m_cancel(new QAction(QIcon::fromTheme("dialog-cancel"), i18n("Cancel"), this))
{
    setAcceptRichText(false);
    setCheckSpellingEnabled(false);
    setFont(QFontDatabase::systemFont(QFontDatabase::GeneralFont));
    document()->setDocumentMargin(1);
    setMinimumHeight(fontMetrics().lineSpacing() + 2 * frameWidth() + 2);
    connect(this, &QTextEdit::textChanged, this, &ExternalEditor::slotTextChanged);
    connect(this, &QTextEdit::cursorPositionChanged, this, &ExternalEditor::slotCursorPositionChanged);

    m_apply->setToolTip(i18n("Apply changes"));
    m_apply->setEnabled(false);
    connect(m_apply, &QAction::triggered, this, &ExternalEditor::applyChanges);
    m_cancel->setToolTip(i18n("Discard changes"));
    m_cancel->setEnabled(false);
    connect(m_cancel, &QAction::triggered, this, &ExternalEditor::discardChanges);
}

ExternalEditor::~ExternalEditor() = default;

void ExternalEditor::setCellTool(CellToolBase *tool)
{
    if (tool && tool == m_cellTool)
        return;
    // Keys that belong to the cells, but reach only the widget that has the focus.
    const char *const keys[] = {"permuteFixation", "editCell"};
    if (m_cellTool) {
        for (const char *name : keys)
            removeAction(m_cellTool->action(name));
        m_cellTool->setExternalEditor(nullptr);
    }
    delete m_highlighter;
    m_cellTool = tool;
    if (!tool) {
        setText(QString());
        m_apply->setEnabled(false);
        m_cancel->setEnabled(false);
        return;
    }
    for (const char *name : keys)
        addAction(tool->action(name));
    m_highlighter = new FormulaEditorHighlighter(this, tool->cellSelection());
    tool->setExternalEditor(this);
}

void ExternalEditor::applyChanges()
{
    if (m_cellTool)
        m_cellTool->deleteEditor(true);
}

void ExternalEditor::discardChanges()
{
    if (m_cellTool)
        m_cellTool->discardInput();
}

void ExternalEditor::setText(const QString &text)
{
    if (text == toPlainText())
        return;
    const QSignalBlocker blocker(this);
    setPlainText(text);
    const CellEditorBase *const field = m_cellTool ? m_cellTool->editor() : nullptr;
    QTextCursor cursor = textCursor();
    cursor.setPosition(field ? qBound(0, field->cursorPosition(), text.size()) : text.size());
    setTextCursor(cursor);
    if (!field)
        verticalScrollBar()->setValue(0); // long texts are read from their beginning
}

void ExternalEditor::slotTextChanged()
{
    if (CellEditorBase *const field = m_cellTool ? m_cellTool->editor() : nullptr)
        field->setText(toPlainText(), textCursor().position());
}

/// Picked cells go where the text cursor is.
void ExternalEditor::slotCursorPositionChanged()
{
    CellEditorBase *const field = m_cellTool ? m_cellTool->editor() : nullptr;
    if (field && hasFocus() && field->toPlainText() == toPlainText())
        field->setCursorPosition(textCursor().position());
}

void ExternalEditor::keyPressEvent(QKeyEvent *event)
{
    if (!m_cellTool || !m_cellTool->createEditor(false, false))
        return;
    const int key = event->key();
    const bool isReturn = (key == Qt::Key_Return || key == Qt::Key_Enter) && !(event->modifiers() & Qt::ShiftModifier);
    if (isReturn || key == Qt::Key_Escape || key == Qt::Key_Tab || key == Qt::Key_Backtab) {
        m_cellTool->keyPressEvent(event);
        event->accept();
        return;
    }
    KTextEdit::keyPressEvent(event);
}

void ExternalEditor::focusInEvent(QFocusEvent *event)
{
    if (m_cellTool && event->reason() != Qt::OtherFocusReason) {
        m_cellTool->setLastEditorWithFocus(CellToolBase::FormulaBarEditor);
        m_cellTool->createEditor(false, false);
    }
    KTextEdit::focusInEvent(event);
}
