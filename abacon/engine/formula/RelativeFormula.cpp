// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RelativeFormula.h"

#include "Cell.h"
#include "Formula.h"
#include "FormulaReference.h"
#include "Value.h"

#include <algorithm>

using namespace Orvanta::Abacon;

QPoint RelativeFormula::baseCell(const QString &address)
{
    const int sheetEnd = std::max(address.lastIndexOf('.'), address.lastIndexOf('!'));
    const std::optional<CellLabel> label = CellLabel::parse(QStringView(address).mid(sheetEnd + 1));
    return label && label->isCell() ? QPoint(label->column, label->row) : QPoint();
}

QString RelativeFormula::formulaFor(const Cell &cell, const QString &formula, const QString &baseCellAddress)
{
    const QPoint base = baseCell(baseCellAddress);
    const QPoint offset = cell.cellPosition() - base;
    Formula original(cell.sheet(), cell);
    original.setExpression('=' + formula);
    if (base.isNull() || offset.isNull())
        return original.expression();
    return original.withReferences([&offset](const Token &token) {
        FormulaReference reference(token);
        if (!reference.isValid())
            return QString();
        return reference.moveBy(offset) ? reference.text() : Value::errorDEPEND().errorMessage();
    });
}
