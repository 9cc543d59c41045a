// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"

#include "CellStorage.h"
#include "Comment.h"
#include "Condition.h"
#include "Formula.h"
#include "InputText.h"
#include "Map.h"
#include "Rounding.h"
#include "Sheet.h"
#include "Style.h"
#include "Validity.h"
#include "Value.h"
#include "ValueParser.h"

#include <cmath>

using namespace Orvanta::Abacon;

void Cell::copyFormat(const Cell &source)
{
    Value value = this->value();
    value.setFormat(source.value().format());
    setValue(value);
    if (!style().isDefault() || !source.style().isDefault())
        setStyle(source.style());
    if (!conditions().isEmpty() || !source.conditions().isEmpty())
        setConditions(source.conditions());
}

void Cell::copyContent(const Cell &source)
{
    setFormula(source.isFormula() ? source.formula().copiedTo(*this) : Formula::empty());
    m_sheet->cellStorage()->setUserInput(m_column, m_row, source.isFormula() ? QString() : source.userInput());
    setValue(source.value());
}

void Cell::copyAll(const Cell &source)
{
    copyFormat(source);
    copyContent(source);
    if (!comment().isEmpty() || !source.comment().isEmpty())
        m_sheet->cellStorage()->setComment(Region(cellPosition(), m_sheet), source.sheet()->cellStorage()->framedComment(source.column(), source.row()));
    if (!validity().isEmpty() || !source.validity().isEmpty())
        setValidity(source.validity());
}

bool Cell::compareData(const Cell &other) const
{
    return value() == other.value() && formula() == other.formula() && link() == other.link()
        && mergedXCells() == other.mergedXCells() && mergedYCells() == other.mergedYCells() && style() == other.style()
        && comment() == other.comment() && conditions() == other.conditions() && validity() == other.validity();
}

static Number calculated(Number old, Number pasted, Paste::Operation op)
{
    switch (op) {
    case Paste::Addition:
        return sumOf(old, pasted);
    case Paste::Subtraction:
        return sumOf(old, -pasted);
    case Paste::Multiplication:
        return old * pasted;
    case Paste::Division:
        return old / pasted;
    default:
        return pasted;
    }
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
    if (isDate(pasted) && op != Paste::Addition) // what is left of a date is a number of days
        return isDate(old) || old.isEmpty() ? Value::Format::Number : old.format();
    const bool isPlain = old.format() == Value::Format::None || old.format() == Value::Format::Number;
    return old.isEmpty() || (isPlain && isDate(pasted)) ? pasted.format() : old.format();
}

bool Cell::canCombine(const Value &old, const Value &pasted)
{
    return (old.isEmpty() || isNumber(old)) && isNumber(pasted);
}

Value Cell::combined(const Value &old, const Value &pasted, Paste::Operation op)
{
    const Number number = calculated(old.isEmpty() ? Number(0) : old.asFloat(), pasted.asFloat(), op);
    if (!std::isfinite(number)) // a division by 0 stands in the cell as a formula, which shows the error
        return Value();
    constexpr double largestWhole = 1e15;
    const bool isWhole = number == std::floor(number) && std::fabs(number) < largestWhole;
    Value result = isWhole ? Value(qint64(number)) : Value(number);
    const Value::Format format = combinedFormat(old, pasted, op);
    result.setFormat(format == Value::Format::Date && !isWhole ? Value::Format::DateTime : format);
    return result;
}

QString Cell::pasteOperation(const QString &newText, const QString &oldText, Paste::Operation op) const
{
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
        const char *const operators[] = {"", "+", "*", "-", "/"};
        const auto operand = [map](const QString &text, Value value) {
            value.setFormat(Value::Format::Number); // "$5" and "5%" are no formulas
            return '(' + (text.startsWith('=') ? text.mid(1) : inputText(value, map->calculationSettings())) + ')';
        };
        return '=' + operand(oldText, old) + operators[op] + operand(newText, pasted);
    }
    return oldText.isEmpty() ? newText : oldText; // nobody can calculate with a text
}
