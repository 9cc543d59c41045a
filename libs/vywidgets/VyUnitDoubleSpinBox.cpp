// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyUnitDoubleSpinBox.h"

namespace
{
constexpr double longestLength = 100000; // points; no row or column is longer

QString withoutUnit(const QString &text, const QString &suffix)
{
    return (text.endsWith(suffix) ? text.chopped(suffix.size()) : text).trimmed();
}
}

VyUnitDoubleSpinBox::VyUnitDoubleSpinBox(QWidget *parent)
    : QDoubleSpinBox(parent)
{
    constexpr int exactDecimals = 10; // of the value; `textFromValue` shows fewer
    setDecimals(exactDecimals);
    setRange(0, longestLength);
    setUnit(VyUnit());
}

void VyUnitDoubleSpinBox::setUnit(const VyUnit &unit)
{
    interpretText(); // what has been typed so far was meant in the old unit
    m_unit = unit;
    setSuffix(' ' + unit.symbol());
}

QValidator::State VyUnitDoubleSpinBox::validate(QString &text, int &) const
{
    const QString number = withoutUnit(text, suffix());
    if (number.isEmpty() || number == locale().negativeSign() || number == locale().decimalPoint())
        return QValidator::Intermediate;
    bool isNumber;
    const double points = m_unit.fromUserValue(locale().toDouble(number, &isNumber));
    if (!isNumber)
        return QValidator::Invalid;
    return points >= minimum() && points <= maximum() ? QValidator::Acceptable : QValidator::Intermediate;
}

double VyUnitDoubleSpinBox::valueFromText(const QString &text) const
{
    return m_unit.fromUserValue(locale().toDouble(withoutUnit(text, suffix())));
}

QString VyUnitDoubleSpinBox::textFromValue(double points) const
{
    const bool isLong = m_unit.type() == VyUnit::Inch || m_unit.type() == VyUnit::Decimeter;
    QLocale plain = locale();
    plain.setNumberOptions(QLocale::OmitGroupSeparator);
    return plain.toString(m_unit.toUserValue(points), 'f', isLong ? 3 : 2);
}
