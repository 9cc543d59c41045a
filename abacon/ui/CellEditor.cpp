// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellEditor.h"

#include "CellToolBase.h"
#include "FormulaEditorHighlighter.h"
#include "FormulaText.h"
#include "FunctionCompletion.h"
#include "Selection.h"

#include <ApplicationSettings.h>
#include <Cell.h>
#include <FunctionRepository.h>
#include <Map.h>
#include <Sheet.h>
#include <Style.h>

#include <VyViewConverter.h>

#include <QKeyEvent>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QTextDocument>

#include <cmath>

using namespace Orvanta::Abacon;

// Edits a cell's text in place and, while that text is a formula, keeps it and the selection in
// step. Typing leads through slotTextChanged() to rebuildSelection(), which makes the references
// in the text the selection. Picking cells leads to selectionChanged(), which writes their name
// over the span given by m_pickedStart and m_pickedLength. updateActiveSubRegion() sets that span
// from the text cursor. Each direction would set off the other, so m_isLocked is held while one is
// at work.
CellEditorBase::~CellEditorBase() = default;

// The edited cell is taken from the cursor once, now. Picking references later moves the
// selection, but not m_cell.
CellEditor::CellEditor(CellToolBase *cellTool, QWidget *parent)
    : KTextEdit(parent)
    , m_cellTool(cellTool)
    , m_selection(cellTool->cellSelection())
    , m_cell(m_selection->cursorCell())
    , m_completion(new FunctionCompletion(this))
{
    // Without scroll bars, frame and margin the widget is just its text, which is what fitSize()
    // measures.
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setFrameStyle(QFrame::NoFrame);
    setLineWidth(0);
    setAcceptRichText(false);
    setCheckSpellingEnabled(false);
    document()->setDocumentMargin(0);
    new FormulaEditorHighlighter(this, m_selection);

    // Read once, so a change of the setting counts from the next editor on.
    m_captureAllArrowKeys = m_cell.sheet()->map()->settings()->captureAllArrowKeys();
    setWordWrapMode(m_cell.style().wrapText() ? QTextOption::WordWrap : QTextOption::NoWrap);
    connect(this, &QTextEdit::textChanged, this, &CellEditor::slotTextChanged);
    connect(this, &QTextEdit::cursorPositionChanged, this, &CellEditor::slotCursorPositionChanged);
    m_completionTimer.setSingleShot(true);
    m_completionTimer.setInterval(2000); // somebody who knows the name has typed it by then
    connect(&m_completionTimer, &QTimer::timeout, this, [this] {
        if (hasFocus()) // or the list would take the keyboard away from another window
            triggerFunctionAutoComplete();
    });
    connect(m_completion, &FunctionCompletion::selectedCompletion, this, &CellEditor::functionAutoComplete);
}

CellEditor::~CellEditor() = default;

void CellEditor::release()
{
    // The methods that work with the selection test this pointer first. From here on a change of
    // text only fits the size and sends the signal.
    m_selection = nullptr;
    m_completionTimer.stop();
}

void CellEditor::setEditorFont(const QFont &font, bool updateSize, const VyViewConverter *converter)
{
    QFont shown(font.family());
    // Points are scaled to the zoom: where the view shows 2 pixels per point, 10 points become 20
    // pixels. Qt refuses a pixel size of 0, hence the lower bound of 1.
    shown.setPixelSize(std::max(1, int(std::lround(converter->documentToViewY(font.pointSizeF())))));
    setFont(shown);
    if (updateSize)
        fitSize();
}

void CellEditor::fitSize()
{
    const QFontMetricsF metrics(font());
    constexpr int longest = 10000; // fills any screen
    const QSizeF text = metrics.size(0, toPlainText().left(longest));
    const QWidget *const canvas = parentWidget();
    const bool isRightToLeft = m_cell.sheet() && m_cell.sheet()->layoutDirection() == Qt::RightToLeft; // it grows to the left
    // QRect::right() is x + width - 1, which explains each + 1 below. With x 100 and width 50 it
    // is 149; grown to width 80, the field starts at 149 + 1 - 80 = 70 and still ends at 149.
    const int right = geometry().right();
    const int room = isRightToLeft ? right + 1 : (canvas ? canvas->width() - x() : QWIDGETSIZE_MAX);
    // An average character is added so that the text cursor has room behind the text. The minimum
    // width is applied last and wins even where there is less room.
    const int width = std::max(minimumWidth(), std::min(int(std::ceil(text.width() + metrics.averageCharWidth())), room));
    const int height = wordWrapMode() == QTextOption::NoWrap ? int(std::ceil(text.height())) : int(std::ceil(document()->size().height()));
    setGeometry(isRightToLeft ? right + 1 - width : x(), y(), width, std::max(height, minimumHeight()));
}

void CellEditor::setText(const QString &text, int position)
{
    // The same text again moves no text cursor and sends no signal, so two fields that pass their
    // text to each other come to rest.
    if (text == toPlainText())
        return;
    {
        const QScopedValueRollback<bool> lock(m_isLocked, true); // who hears of the text asks for the text cursor, too
        setPlainText(text);
        if (position >= 0)
            setCursorPosition(std::min(position, text.size()));
    }
    // Under the lock the slot stopped after fitting the size. Now that the text cursor is in
    // place, this call sends the signal and reads the references.
    slotTextChanged();
}

void CellEditor::setCursorPosition(int position)
{
    QTextCursor cursor = textCursor();
    // QTextCursor doesn't accept a position outside the document, so it is brought into range
    // first.
    cursor.setPosition(qBound(0, position, toPlainText().size()));
    setTextCursor(cursor);
}

int CellEditor::cursorPosition() const
{
    return textCursor().position();
}

void CellEditor::keyPressEvent(QKeyEvent *event)
{
    switch (event->key()) {
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
    case Qt::Key_Escape:
        event->ignore(); // the tool's
        return;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        // Shift+Enter goes on to KTextEdit as a line break; Enter alone is left to the parent.
        if (!(event->modifiers() & Qt::ShiftModifier)) {
            event->ignore();
            return;
        }
        break;
    case Qt::Key_Left:
    case Qt::Key_Right:
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        // An ignored key goes to the parent widget, so by default the arrows don't move the text
        // cursor here.
        if (!m_captureAllArrowKeys) {
            event->ignore();
            return;
        }
        break;
    default:
        break;
    }
    KTextEdit::keyPressEvent(event);
    event->accept(); // a key like Shift alone would go on to the canvas, whose tool sends it back here
}

void CellEditor::focusInEvent(QFocusEvent *event)
{
    // A plain setFocus() in the code gives OtherFocusReason. Only when the focus comes in another
    // way, as by a click, is this remembered as the editor last used.
    if (m_selection && event->reason() != Qt::OtherFocusReason)
        m_cellTool->setLastEditorWithFocus(CellToolBase::InCellEditor);
    KTextEdit::focusInEvent(event);
}

// Formulas

static FormulaText formulaIn(const CellEditor &editor, const Selection &selection)
{
    // A reference without a sheet name belongs to the sheet of the formula, while the active sheet
    // may be another one on which cells are being picked.
    return FormulaText(editor.toPlainText(), selection.originSheet() ? selection.originSheet() : selection.activeSheet());
}

void CellEditor::slotTextChanged()
{
    fitSize();
    // The size had to be fitted before this, since text changed under the lock needs its room,
    // too.
    if (m_isLocked)
        return;
    emit textChanged(toPlainText());
    if (!m_selection)
        return;
    if (toPlainText().startsWith('=')) {
        m_selection->startReferenceSelection();
        rebuildSelection();
        // Each change restarts the timer, so the list waits for a pause in typing. Text set from
        // elsewhere, without the focus here, doesn't bring it up.
        if (hasFocus())
            m_completionTimer.start();
    } else {
        const QScopedValueRollback<bool> lock(m_isLocked, true); // nothing is picked for it any more
        m_selection->endReferenceSelection();
    }
}

/// Each distinct reference becomes an element.
void CellEditor::rebuildSelection()
{
    // Otherwise the changes made to the selection below would come back through selectionChanged()
    // and be written into the text.
    const QScopedValueRollback<bool> lock(m_isLocked, true);
    const FormulaText formula = formulaIn(*this, *m_selection);
    m_selection->update();
    m_selection->clear();
    int count = 0;
    for (const FormulaText::Reference &reference : formula.references()) {
        // A repeated reference has the place of its first occurrence. In =A1+B2+A1 the places are
        // 0, 1 and 0; at the third, count is 2, and 0 < 2 skips it.
        if (reference.place < count)
            continue;
        m_selection->initialize(reference.region.firstRange(), reference.region.firstSheet());
        // After the first reference this is (1, 0), an empty stretch behind the element just
        // added, where the next one goes.
        m_selection->setActiveSubRegion(++count, 0);
    }
    updateActiveSubRegion();
}

void CellEditor::slotCursorPositionChanged()
{
    if (m_selection && !m_isLocked && m_selection->referenceSelection())
        updateActiveSubRegion();
}

/// What is picked next replaces the references at the text cursor.
void CellEditor::updateActiveSubRegion()
{
    const FormulaText formula = formulaIn(*this, *m_selection);
    const auto [first, count] = formula.groupAt(cursorPosition());
    const QVector<FormulaText::Reference> &references = formula.references();
    if (count == 0) {
        // Nothing is replaced, so the picked cells are inserted at the text cursor, but never
        // before the equals sign at position 0.
        m_pickedStart = std::max(cursorPosition(), 1);
        m_pickedLength = 0;
        // The new element goes behind that of the reference before the text cursor: if that one
        // has place 0, this is 1.
        const int place = first == 0 ? 0 : references.at(first - 1).place + 1;
        m_selection->setActiveSubRegion(place, 0, place);
        return;
    }
    m_pickedStart = references.at(first).start;
    // The separators between the references belong to the span. If A1 and B2 in =SUM(A1;B2) form
    // the group, it starts at 5 and ends at 10, so its length is 5.
    m_pickedLength = references.at(first + count - 1).end() - m_pickedStart;
    m_selection->setActiveSubRegion(references.at(first).place, count, references.at(first).place);
}

void CellEditor::replace(int start, int length, const QString &text)
{
    const QScopedValueRollback<bool> lock(m_isLocked, true);
    QTextCursor cursor = textCursor();
    cursor.setPosition(start);
    cursor.setPosition(start + length, QTextCursor::KeepAnchor);
    // Replacing the selected text keeps the undo history, which setPlainText() would clear.
    cursor.insertText(text);
    setTextCursor(cursor);
}

void CellEditor::selectionChanged()
{
    if (!m_selection || m_isLocked || m_selection->references().isEmpty())
        return;
    const QString name = m_selection->activeSubRegionName();
    replace(m_pickedStart, m_pickedLength, name);
    // While a drag goes on, the next call must replace what this one wrote: after A1 has become
    // A1:B3, the length is 5 instead of 2.
    m_pickedLength = name.size();
    // Sent here because the slot, locked during replace(), didn't send it.
    emit textChanged(toPlainText());
    // The picked cells have taken the place of a reference that stands elsewhere in the formula, too.
    const FormulaText formula = formulaIn(*this, *m_selection);
    // If B2 in =A1+B2 is replaced by A1, the text has one distinct reference, but the selection
    // still has two elements.
    if (formula.distinctCount() != std::distance(m_selection->references().begin(), m_selection->references().end()))
        rebuildSelection();
}

bool CellEditor::takesReference() const
{
    return m_selection && formulaIn(*this, *m_selection).takesReference(cursorPosition());
}

void CellEditor::setActiveSubRegion(int index)
{
    if (!m_selection)
        return;
    const FormulaText formula = formulaIn(*this, *m_selection);
    for (const FormulaText::Reference &reference : formula.references()) {
        if (reference.place == index) {
            // Moving the text cursor calls slotCursorPositionChanged(), which makes the reference
            // the active one. An unknown index leaves everything as it is.
            setCursorPosition(reference.end());
            return;
        }
    }
}

void CellEditor::permuteFixation()
{
    if (!m_selection || !m_selection->referenceSelection())
        return;
    const FormulaText formula = formulaIn(*this, *m_selection);
    const FormulaText::Reference *found = nullptr;
    for (const FormulaText::Reference &reference : formula.references()) {
        // The last reference that begins before the text cursor wins. In =A1+B2 they begin at 1
        // and 4, so position 4 still means A1 and position 5 means B2.
        if (reference.start < cursorPosition())
            found = &reference;
    }
    const QString text = found ? FormulaText::permuted(toPlainText().mid(found->start, found->length)) : QString();
    if (text.isNull())
        return;
    replace(found->start, found->length, text);
    // The dollar signs change the length of the reference, so the span for picked cells has to be
    // found anew.
    updateActiveSubRegion();
    emit textChanged(toPlainText());
}

// Names of functions

void CellEditor::triggerFunctionAutoComplete()
{
    const QString typed = FormulaText::nameAtEnd(toPlainText().left(cursorPosition()));
    if (typed.isEmpty())
        return;
    // Escaped, so that a dot in a name stands for itself and not for any character.
    QStringList choices = FunctionRepository::self()->functionNames().filter(QRegularExpression('^' + QRegularExpression::escape(typed), QRegularExpression::CaseInsensitiveOption));
    choices.sort();
    // A name that is already complete and the only match needs no list.
    if (choices.size() != 1 || choices.first().compare(typed, Qt::CaseInsensitive) != 0)
        m_completion->showCompletion(choices);
}

void CellEditor::functionAutoComplete(const QString &name)
{
    const QString typed = FormulaText::nameAtEnd(toPlainText().left(cursorPosition()));
    if (name.isEmpty() || typed.isEmpty())
        return;
    QTextCursor cursor = textCursor();
    cursor.movePosition(QTextCursor::Left, QTextCursor::KeepAnchor, typed.size());
    // This runs without the lock, so the change is handled like typing.
    cursor.insertText(name);
}
