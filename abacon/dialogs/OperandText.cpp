// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OperandText.h"

#include "Selection.h"

#include <CalculationSettings.h>
#include <Cell.h>
#include <ConditionText.h>
#include <Formula.h>
#include <Localization.h>
#include <Map.h>
#include <Sheet.h>

#include <VyAsk.h>

#include <KLocalizedString>

namespace Orvanta::Abacon
{
Cell OperandText::firstCell(const Selection &selection)
{
    const Region marked = selection.marked();
    return Cell(marked.firstSheet(), Region::normalized(marked.lastRange()).topLeft());
}

bool OperandText::isFormula(const QString &text)
{
    return text.startsWith('=');
}

bool OperandText::isSound(const QString &text, const Cell &cell)
{
    if (!isFormula(text))
        return true;
    Formula formula(cell.sheet(), cell);
    formula.setExpression(text);
    if (!formula.isValid())
        VyAsk::tell(VyAsk::Sorry, i18n("\"%1\" is not a valid formula.", text));
    return formula.isValid();
}

QString OperandText::expression(const QString &text, const Value &constant, const Cell &cell)
{
    if (isFormula(text))
        return text.mid(1);
    const QString operand = ConditionText::constant(constant);
    return constant.isString() ? operand : QString(operand).replace('.', cell.sheet()->map()->calculationSettings()->locale()->decimalSymbol());
}
}
