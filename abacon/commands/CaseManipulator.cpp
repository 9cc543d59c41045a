// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CaseManipulator.h"

#include <Cell.h>
#include <Sheet.h>
#include <Value.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

CaseManipulator::CaseManipulator()
{
    setText(i18nc("(qtundo-format)", "Change Case"));
}

QRect CaseManipulator::affectedCells(const QRect &range) const
{
    return range & sheet()->usedArea(true);
}

bool CaseManipulator::wantChange(Element *, int column, int row)
{
    const Cell cell(sheet(), column, row);
    return cell.value().isString() && !cell.isFormula();
}

Value CaseManipulator::newValue(Element *, int column, int row, bool *, Format::Type *)
{
    const QString text = Cell(sheet(), column, row).value().asString();
    switch (m_mode) {
    case ToUpper:
        return Value(text.toUpper());
    case ToLower:
        return Value(text.toLower());
    case FirstLetterUpper:
        break;
    }
    return Value(text.left(1).toUpper() + text.mid(1));
}
