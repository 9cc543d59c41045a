// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PasteOperations.h"

#include "Cell.h"
#include "InputText.h"
#include "Map.h"
#include "Rounding.h"
#include "Sheet.h"
#include "Value.h"
#include "ValueParser.h"

#include <algorithm>
#include <cmath>

using namespace Orvanta::Abacon;

// Combines pasted content with what a cell holds, either as a finished value or as a formula. The
// table gives each operation its calculation and its sign: the calculation serves two numbers, the
// sign joins the operands of a formula. Cell::pasteOperation() works on input texts, parses them
// and tries canCombine() and combined() first. An empty result from there leads on to the formula,
// and if a text is involved, the old content stays unless there was none.
const QVector<PasteOperation> &Orvanta::Abacon::pasteOperations()
{
    static const QVector<PasteOperation> operations{
        {Paste::Overwrite, "overwrite", ki18n("Overwrite"), "", [](Number, Number pasted) { return pasted; }},
        {Paste::Addition, "addition", ki18n("Addition"), "+", sumOf},
        {Paste::Subtraction, "subtraction", ki18n("Subtraction"), "-", [](Number old, Number pasted) { return sumOf(old, -pasted); }},
        {Paste::Multiplication, "multiplication", ki18n("Multiplication"), "*", [](Number old, Number pasted) { return old * pasted; }},
        {Paste::Division, "division", ki18n("Division"), "/", [](Number old, Number pasted) { return old / pasted; }},
    };
    return operations;
}

static const PasteOperation &operationOf(Paste::Operation operation)
{
    const QVector<PasteOperation> &all = pasteOperations();
    // The operation must be in the table, as the end of the list isn't checked for.
    return *std::find_if(all.begin(), all.end(), [operation](const PasteOperation &each) { return each.operation == operation; });
}

static bool isNumber(const Value &value)
{
    return value.isInteger() || value.isFloat();
}

static bool isDate(const Value &value)
{
    return value.format() == Value::Format::Date || value.format() == Value::Format::DateTime;
}

static Value::Format combinedFormat(const Value &old, const Value &pasted, Paste::Operation op)
{
    // A date minus a date gives a plain number of days, while an old value in another format, such
    // as money, keeps that format.
    if (isDate(pasted) && op != Paste::Addition) // what is left of a date is a number of days
        return isDate(old) || old.isEmpty() ? Value::Format::Number : old.format();
    const bool isPlain = old.format() == Value::Format::None || old.format() == Value::Format::Number;
    // A date added to a plain number makes a date, so 3 plus a date is shown as one.
    return old.isEmpty() || (isPlain && isDate(pasted)) ? pasted.format() : old.format();
}

bool Cell::canCombine(const Value &old, const Value &pasted)
{
    return (old.isEmpty() || isNumber(old)) && isNumber(pasted);
}

Value Cell::combined(const Value &old, const Value &pasted, Paste::Operation op)
{
    const Number number = operationOf(op).calculate(old.isEmpty() ? Number(0) : old.asFloat(), pasted.asFloat());
    if (!std::isfinite(number)) // a division by 0 stands in the cell as a formula, which shows the error
        return Value();
    // Below this bound a whole result fits into qint64 and becomes an integer; larger ones stay
    // floating-point numbers.
    constexpr double largestWhole = 1e15;
    const bool isWhole = number == std::floor(number) && std::fabs(number) < largestWhole;
    Value result = isWhole ? Value(qint64(number)) : Value(number);
    const Value::Format format = combinedFormat(old, pasted, op);
    // A date plus 0.5 has a time of day, which the format for dates alone would hide.
    result.setFormat(format == Value::Format::Date && !isWhole ? Value::Format::DateTime : format);
    return result;
}

QString Cell::pasteOperation(const QString &newText, const QString &oldText, Paste::Operation op) const
{
    // Adding to an empty cell keeps the new text as it is, so "=A1" doesn't become "=(0)+(A1)".
    // The other operations take the empty cell for 0 below.
    if (op == Paste::Overwrite || (oldText.isEmpty() && op == Paste::Addition))
        return newText;

    const Map *const map = m_sheet->map();
    const bool newIsFormula = newText.startsWith('=');
    const bool oldIsFormula = oldText.startsWith('=');
    const Value pasted = newIsFormula ? Value() : map->parser()->parse(newText);
    const Value old = oldIsFormula ? Value() : (oldText.isEmpty() ? Value(0) : map->parser()->parse(oldText));
    const Value result = !oldIsFormula && canCombine(old, pasted) ? combined(old, pasted, op) : Value();
    if (!result.isEmpty())
        return inputText(result, map->calculationSettings());
    if ((newIsFormula || isNumber(pasted)) && (oldIsFormula || isNumber(old))) {
        const auto operand = [map](const QString &text, Value value) {
            value.setFormat(Value::Format::Number); // "$5" and "5%" are no formulas
            return '(' + (text.startsWith('=') ? text.mid(1) : inputText(value, map->calculationSettings())) + ')';
        };
        // The brackets keep each operand whole: "=1+2" multiplied by 3 becomes "=(1+2)*(3)".
        // Overwrite, whose sign is empty, has returned before this.
        return '=' + operand(oldText, old) + operationOf(op).sign + operand(newText, pasted);
    }
    return oldText.isEmpty() ? newText : oldText; // nobody can calculate with a text
}
