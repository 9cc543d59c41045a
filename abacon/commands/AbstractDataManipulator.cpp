// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AbstractDataManipulator.h"

#include <Cell.h>
#include <CellContents.h>
#include <CellStorage.h>
#include <Formula.h>
#include <Map.h>
#include <OdfValue.h>
#include <RichText.h>
#include <Sheet.h>
#include <Style.h>
#include <Value.h>
#include <ValueConverter.h>

#include <QTextDocument>

using namespace Orvanta::Abacon;

AbstractDataManipulator::AbstractDataManipulator(VyUndoCommand *parent)
    : AbstractRegionCommand(parent)
{
    setCheckLock(true);
}

bool AbstractDataManipulator::wantChange(const Element &, int, int)
{
    return true;
}

void AbstractDataManipulator::enter(Cell &cell, const QString &text)
{
    cell.parseUserInput(text, false);
    leadNowhere(cell);
}

void AbstractDataManipulator::leadNowhere(Cell &cell) const
{
    if (!m_isCorrecting && !cell.link().isEmpty())
        cell.setLink(QString());
}

/// Not what is read as if typed.
void AbstractDataManipulator::replace(Cell &cell, const Value &value) const
{
    const QSharedPointer<QTextDocument> former = cell.richText();
    write(cell, value);
    if (m_isCorrecting && former && value.isString())
        cell.setRichText(RichText::corrected(*former, value.asString()));
    leadNowhere(cell);
}

bool AbstractDataManipulator::isPlainNumber(const Value &value)
{
    return (value.isInteger() || value.isFloat()) && (value.format() == Value::Format::None || value.format() == Value::Format::Number);
}

QString AbstractDataManipulator::inputFor(const Value &value, const Map *map)
{
    if (isPlainNumber(value))
        return UserInputStorage::sameAsValue();
    return value.isString() ? OdfValue::inputFor(value.asString(), map->parser()) : map->converter()->asString(value).asString();
}

void AbstractDataManipulator::write(Cell &cell, const Value &value)
{
    const QString input = inputFor(value, cell.sheet()->map());
    cell.setValue(value);
    if (input == UserInputStorage::sameAsValue()) {
        cell.setFormula(Formula::empty());
        cell.sheet()->cellStorage()->setUserInput(cell.column(), cell.row(), input);
        cell.setRichText({});
    } else {
        cell.setUserInput(input);
    }
}

void AbstractDataManipulator::write(Cell &cell, const Formula &formula)
{
    if (formula.lacksOtherDocument() && formula != cell.formula())
        cell.setValue(formula.eval()); // or the former result would stay
    cell.setFormula(formula);
    cell.sheet()->cellStorage()->setUserInput(cell.column(), cell.row(), QString());
    cell.setRichText({});
}

void AbstractDataManipulator::setFormatType(Cell &cell, Format::Type type)
{
    if (type == anyFormat)
        return;
    Style style;
    style.setFormatType(type);
    cell.setStyle(style);
}

bool AbstractDataManipulator::process(const Element &element)
{
    const QRect range = element.rect();
    CellStorage *const cells = sheet()->cellStorage();
    if (isIndependent() && cells->hasPlainContent(range))
        return processAtOnce(element);
    const bool isAlone = isSingular() && !hasManyContents();
    const bool mayDissolve = hasManyContents() && !sheet()->isProtected();
    for (int row = range.top(); row <= range.bottom(); ++row) {
        if (!sheet()->map()->mayGoOn(row - range.top(), range.height()))
            return false;
        for (int column = range.left(); column <= range.right(); ++column) {
            if (!wantChange(element, column, row))
                continue;
            const Cell place(sheet(), column, row);
            Cell cell = isAlone ? place.masterCell() : place;
            const bool isCovered = cell.isPartOfMerged();
            if ((isCovered && !mayDissolve) || (cell != place && cell.isLocked()))
                continue;
            bool parse = false;
            Format::Type formatType = anyFormat;
            const Value value = newValue(element, column, row, &parse, &formatType);
            if (isCovered && (value.isEmpty() || (parse && value.asString().isEmpty())))
                continue;
            if (isCovered)
                cells->dissolveMerged(QRect(column, row, 1, 1));
            setFormatType(cell, formatType);
            if (parse)
                enter(cell, value.asString());
            else
                replace(cell, value);
        }
    }
    return sheet()->map()->mayGoOn(range.height(), range.height());
}

/// Writing cell by cell costs more than all else.
bool AbstractDataManipulator::processAtOnce(const Element &element)
{
    const QRect cells = element.rect();
    CellStorage *const storage = sheet()->cellStorage();
    CellContents contents;
    for (int row = cells.top(); row <= cells.bottom(); ++row) {
        sheet()->map()->mayGoOn(row - cells.top(), cells.height());
        for (int column = cells.left(); column <= cells.right(); ++column) {
            Value value;
            QString input;
            if (wantChange(element, column, row)) {
                Cell cell(sheet(), column, row);
                bool parse = false;
                Format::Type formatType = anyFormat;
                value = newValue(element, column, row, &parse, &formatType);
                setFormatType(cell, formatType);
                input = inputFor(value, sheet()->map());
            } else {
                value = storage->value(column, row);
                input = storage->contents().inputs.lookup(column, row);
                if (storage->formulaStorage()->contains(column, row))
                    contents.formulas.insert(column, row, storage->formulaStorage()->lookup(column, row));
            }
            if (!value.isEmpty())
                contents.values.insert(column, row, value);
            if (!input.isEmpty())
                contents.inputs.insert(column, row, input);
        }
    }
    storage->replaceContents(cells, std::move(contents));
    return true;
}
