// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyUnitDoubleSpinBox.h"

namespace
{
// Keeps the value of a spin box in points and converts it where it meets text. The base class
// calls validate(), valueFromText() and textFromValue() for that, and setUnit() changes the unit
// that they share.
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
    // Comes after the new unit is stored, as it also writes the text anew through textFromValue().
    setSuffix(' ' + unit.symbol());
}

QValidator::State VyUnitDoubleSpinBox::validate(QString &text, int &) const
{
    const QString number = withoutUnit(text, suffix());
    if (number.isEmpty() || number == QLocale().negativeSign() || number == QLocale().decimalPoint())
        return QValidator::Intermediate;
    bool isNumber;
    const double points = m_unit.fromUserValue(QLocale().toDouble(number, &isNumber));
    if (!isNumber)
        return QValidator::Invalid;
    // A number out of range may be on its way into it: with a minimum of 60, "5" begins "595".
    return points >= minimum() && points <= maximum() ? QValidator::Acceptable : QValidator::Intermediate;
}

double VyUnitDoubleSpinBox::valueFromText(const QString &text) const
{
    const QString number = withoutUnit(text, suffix());
    // 33.3333 points are shown as 11.76 mm, which would be read back as 33.3354.
    const bool isUntouched = number == textFromValue(value()); // and means more than its digits
    return isUntouched ? value() : m_unit.fromUserValue(QLocale().toDouble(number));
}

QString VyUnitDoubleSpinBox::textFromValue(double points) const
{
    return lengthText(points, m_unit);
}

QString VyUnitDoubleSpinBox::lengthText(double points, const VyUnit &unit)
{
    const bool isLong = unit.type() == VyUnit::Inch || unit.type() == VyUnit::Decimeter;
    QLocale plain;
    plain.setNumberOptions(QLocale::OmitGroupSeparator);
    return plain.toString(unit.toUserValue(points), 'f', isLong ? 3 : 2);
}
