// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AbstractDataManipulator.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Formula.h>
#include <Map.h>
#include <OdfValue.h>
#include <Sheet.h>
#include <Style.h>
#include <UserInputStorage.h>
#include <Value.h>
#include <ValueConverter.h>

#include <QTextDocument>

using namespace Orvanta::Abacon;

AbstractDataManipulator::AbstractDataManipulator(VyUndoCommand *parent)
    : AbstractRegionCommand(parent)
{
    setCheckLock(true);
}

bool AbstractDataManipulator::wantChange(Element *, int, int)
{
    return true;
}

void AbstractDataManipulator::enter(Cell &cell, const QString &text)
{
    cell.parseUserInput(text, false);
}

void AbstractDataManipulator::write(Cell &cell, const Value &value)
{
    const Map *const map = cell.sheet()->map();
    const bool isPlainNumber = (value.isInteger() || value.isFloat()) && (value.format() == Value::Format::None || value.format() == Value::Format::Number);
    cell.setValue(value);
    if (isPlainNumber) { // its text needn't be stored
        cell.setFormula(Formula::empty());
        cell.sheet()->cellStorage()->setUserInput(cell.column(), cell.row(), UserInputStorage::sameAsValue());
        cell.setRichText({});
    } else if (value.isString()) {
        cell.setUserInput(OdfValue::inputFor(value.asString(), map->parser()));
    } else {
        cell.setUserInput(map->converter()->asString(value).asString());
    }
}

bool AbstractDataManipulator::process(Element *element)
{
    const QRect range = element->rect();
    const QRect cells = affectedCells(range);
    for (int row = cells.top(); row <= cells.bottom(); ++row) {
        for (int column = cells.left(); column <= cells.right(); ++column) {
            if (!wantChange(element, column, row))
                continue;
            const Cell master = Cell(sheet(), column, row).masterCell();
            Cell cell = master;
            if (master.cellPosition() != QPoint(column, row) && range.contains(master.cellPosition()))
                continue;
            bool parse = false;
            Format::Type formatType = anyFormat;
            const Value value = newValue(element, column, row, &parse, &formatType);
            if (formatType != anyFormat) {
                Style style;
                style.setFormatType(formatType);
                cell.setStyle(style);
            }
            if (parse)
                enter(cell, value.asString());
            else
                write(cell, value);
        }
    }
    return true;
}
