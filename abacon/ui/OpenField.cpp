// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OpenField.h"

#include "CarryOut.h"
#include "DataManipulator.h"
#include "FormulaText.h"
#include "Selection.h"

#include <Map.h>
#include <RichText.h>
#include <Sheet.h>
#include <Style.h>
#include <StyleNumberFormat.h>
#include <Value.h>

#include <VyAsk.h>

#include <KLocalizedString>

#include <QRegularExpression>
#include <QTextDocument>

using namespace Orvanta::Abacon;

bool Orvanta::Abacon::isProtected(const Cell &cell)
{
    return cell.sheet()->isProtected() && !cell.effectiveStyle().notProtected();
}

/// In cells with such a format or content, people mean percents and fractions without saying so.
static QString completed(const QString &text, const Cell &cell)
{
    static const QRegularExpression number("^[+-]?[0-9.,]+$");
    static const QRegularExpression fraction("^[0-9]+/[0-9]+$");
    const Format::Type type = formatForInput(cell.style()).formatType();
    if (Format::isFraction(type) && fraction.match(text.trimmed()).hasMatch())
        return "0 " + text.trimmed();
    if (!number.match(text.trimmed()).hasMatch())
        return text;
    if (cell.typedValue(text).format() != Value::Format::Number) // "31.12.26" is a date
        return text;
    const bool isOverPercent = type == Format::Generic && cell.value().isNumber() && cell.value().format() == Value::Format::Percent;
    return type == Format::Percentage || isOverPercent ? text + '%' : text;
}

/// Whether it is the former text, and not another one.
static bool isCorrection(const QString &former, const QString &text)
{
    QTextDocument words;
    words.setPlainText(former);
    return !former.isEmpty() && RichText::corrected(words, text);
}

bool TypedText::enter(const Region &array) const
{
    Sheet *const sheet = cell.sheet();
    QString entered = completed(text, cell);
    entered += QString(FormulaText(entered, sheet).openBrackets(), ')');

    auto group = std::make_unique<VyUndoCommand>(i18nc("(qtundo-format)", "Change Value"));
    auto *const command = new DataManipulator(group.get());
    command->setSheet(sheet);
    command->setValue(Value(entered));
    command->setParsing(true);
    command->setTesting(true);
    command->setCorrecting(unchanged && isCorrection(*unchanged, entered));
    command->setExpandMatrix(!array.isEmpty());
    command->add(array.isEmpty() ? Region(cell.cellPosition(), sheet) : array);
    const std::shared_ptr<const bool> result = command->result();
    const bool isCarriedOut = carryOut(std::move(group), sheet->map());
    if (isCarriedOut && cell.value().isString() && !cell.isFormula() && !entered.isEmpty() && !entered.at(0).isDigit())
        sheet->map()->addStringCompletion(entered);
    return *result;
}

void OpenField::open(CellEditor *editor, bool clear)
{
    m_editor = editor;
    m_unchanged = clear ? QString() : editor->cell().editText();
    if (!clear)
        return;
    connect(editor, &CellEditor::textChanged, this, [this](const QString &text) {
        if (!text.isEmpty())
            m_unchanged.reset();
    });
}

CellEditor *OpenField::close()
{
    CellEditor *const editor = m_editor;
    editor->disconnect(this);
    editor->release();
    m_editor = nullptr;
    m_left.reset();
    return editor;
}

TypedText OpenField::typed() const
{
    return {m_editor->cell(), m_editor->toPlainText(), m_unchanged};
}

static HeldFormula held(const QString &text, const Cell &cell)
{
    return HeldFormula(text, text.startsWith('=') ? cell.sheet() : nullptr);
}

void OpenField::leaveWindow(bool enters)
{
    const TypedText typed = this->typed();
    const bool isEntered = enters && typed.isChange();
    if (m_left && m_left->shown == typed.text && !isEntered) {
        m_left->isBeforeUndo = !enters;
        return;
    }
    const Cell cell = typed.cell;
    const HeldFormula former = m_left ? m_left->former : held(cell.editText(), cell);
    if (isEntered) {
        VyAsk::unattended([&] {
            if (typed.enter()) // a refused one just waits
                m_unchanged = typed.text;
        });
    }
    const QString beforeCursor = typed.text.left(m_editor->cursorPosition());
    m_left = Left{cell, cell.sheet()->map()->referenceEdits(), held(typed.text, cell), held(beforeCursor, cell), held(cell.userInput(), cell), former, typed.text, !enters};
}

/// Whether it is still there and seen, so that people can type into it.
static bool takesInput(const Cell &cell)
{
    return cell.column() > 0 && !cell.sheet()->isHidden() && isSeen(cell) && !cell.isPartOfMerged() && !isProtected(cell);
}

bool OpenField::follow()
{
    if (!m_editor || !m_left || m_left->shown != m_editor->toPlainText())
        return true;
    Sheet *const sheet = m_left->cell.sheet();
    const Cell cell(sheet, sheet->map()->referenceEdits().since(m_left->followed).presentPlace(m_left->cell.cellPosition(), sheet));
    const bool isHalfFormula = cell.isFormula() && !cell.formula().isValid(); // which follows no cells that are cut and pasted
    const bool isOther = cell.userInput() != m_left->held.text();
    const bool isUndone = std::exchange(m_left->isBeforeUndo, false) && isOther;
    if (!takesInput(cell) || (isOther && !isHalfFormula && !isUndone)) {
        m_left.reset();
        return false;
    }
    const bool isEntered = m_unchanged == m_left->shown;
    m_left->shown = m_left->text.text();
    if (isUndone) {
        m_unchanged = cell.editText();
        m_left->held = held(cell.userInput(), cell);
        m_left->former = held(cell.editText(), cell);
    } else if (isEntered) {
        m_unchanged = m_left->shown;
    }
    m_editor->setCell(cell);
    m_editor->setText(m_left->shown, m_left->textBeforeCursor.text().size());
    return true;
}

std::optional<TypedText> OpenField::replaced() const
{
    if (!m_editor || !m_left)
        return std::nullopt;
    const Cell cell = m_editor->cell();
    const QString former = m_left->former.text();
    if (cell.userInput() != m_left->held.text() || cell.editText() == former)
        return std::nullopt;
    return TypedText{cell, former, m_unchanged};
}
