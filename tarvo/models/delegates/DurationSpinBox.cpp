// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DurationSpinBox.h"

#include "Duration.h"
#include "StandardWorktime.h"

#include <QLineEdit>
#include <QRegularExpression>

namespace Mondrel
{
namespace
{
// A spin box for a number with a unit, such as "3.00d", where both can be typed. All text goes
// through read(), which splits it, finds the unit and converts the number into the allowed units;
// validating and the value both rest on its result. The unit lives in m_unit beside the box's
// number, and textFromValue joins the two again. Units are numbered from the year up to the
// millisecond, so a greater unit number means a shorter time.
QString unitSuffix(int unit)
{
    // A formatted zero without its zero digits leaves the bare suffix.
    return Duration().format(unit, 0).remove(QLocale().zeroDigit());
}

/// By its suffix, or the beginning of its name here or in English, also with a plural's ending. -1 for none.
int unitCalled(const QString &word)
{
    for (int unit = Duration::Unit_Year; unit <= Duration::Unit_Millisecond; ++unit) {
        if (word == unitSuffix(unit))
            return unit;
    }
    // The word must not be empty, as an empty one would fit the first name; read() sees to that.
    for (const QStringList &names : {Duration::unitList(true), Duration::unitList(false)}) {
        for (int unit = 0; unit < names.count(); ++unit) {
            if (names.at(unit).startsWith(word, Qt::CaseInsensitive) || word.startsWith(names.at(unit), Qt::CaseInsensitive))
                return unit;
        }
    }
    return -1;
}
}

DurationSpinBox::DurationSpinBox(QWidget *parent)
    : QDoubleSpinBox(parent)
    , m_unit(Duration::Unit_Hour)
    , m_minimumUnit(Duration::Unit_Millisecond)
    , m_maximumUnit(Duration::Unit_Year)
    , m_scales(StandardWorktime().scales())
{
    setRange(0, 1e9);
    // Before the text is made anew from the number, the box must know the unit that was typed.
    connect(lineEdit(), &QLineEdit::textEdited, this, [this](const QString &text) {
        const Typed typed = read(text);
        if (typed.state != QValidator::Acceptable || typed.unit == m_unit)
            return;
        m_unit = typed.unit;
        Q_EMIT unitChanged(m_unit);
    });
}

void DurationSpinBox::setUnit(int unit)
{
    if (unit == m_unit || unit < Duration::Unit_Year || unit > Duration::Unit_Millisecond)
        return;
    // Must come before the text is made, which takes its suffix from m_unit.
    m_unit = unit;
    lineEdit()->setText(textFromValue(value()));
    Q_EMIT unitChanged(unit);
}

void DurationSpinBox::setMinimumUnit(int unit)
{
    m_minimumUnit = unit;
}

void DurationSpinBox::setMaximumUnit(int unit)
{
    m_maximumUnit = unit;
}

double DurationSpinBox::factor(int largeUnit, int smallUnit) const
{
    double factor = 1;
    // Multiplies the steps between the two units. Scales are counted from the end of the list, the
    // last one leading to milliseconds; a short list lacks the longest units, and those steps
    // count as 1.
    for (int unit = largeUnit; unit < smallUnit; ++unit)
        factor *= m_scales.value(m_scales.count() - Duration::Unit_Millisecond + unit, 1);
    return factor;
}

DurationSpinBox::Typed DurationSpinBox::read(const QString &text) const
{
    static const QRegularExpression parts(QStringLiteral("^\\s*([^\\s\\p{L}]*)\\s*(\\p{L}*)\\s*$"));
    const QRegularExpressionMatch match = parts.match(text);
    const QString number = match.captured(1);
    Typed typed;
    if (!match.hasMatch())
        return typed;
    // The beginning of an entry has to be let through, or no minus could be typed.
    if (number.isEmpty() || number == locale().negativeSign()) {
        typed.state = QValidator::Intermediate;
        return typed;
    }

    bool isNumber = false;
    typed.number = locale().toDouble(number, &isNumber);
    if (!isNumber)
        typed.number = number.toDouble(&isNumber);
    typed.unit = match.captured(2).isEmpty() ? m_unit : unitCalled(match.captured(2));
    if (!isNumber || typed.unit < 0)
        return typed;

    // With hours as the shortest unit, 30 minutes become 30 / 60 = 0.5 hours. This comes before
    // the check of the range, which holds for the converted number.
    if (typed.unit > m_minimumUnit) {
        typed.number /= factor(m_minimumUnit, typed.unit);
        typed.unit = m_minimumUnit;
    } else if (typed.unit < m_maximumUnit) {
        typed.number *= factor(typed.unit, m_maximumUnit);
        typed.unit = m_maximumUnit;
    }
    const bool inRange = typed.number >= minimum() && typed.number <= maximum();
    // Not refused outright: with a minimum of 10, the 1 of 12 must be typed first.
    typed.state = inRange ? QValidator::Acceptable : QValidator::Intermediate;
    return typed;
}

QVariant DurationSpinBox::amountFromText(const QString &text) const
{
    const Typed typed = read(text);
    return typed.state == QValidator::Acceptable ? QVariantList{typed.number, typed.unit} : QVariant();
}

QString DurationSpinBox::textFromValue(double value) const
{
    return QDoubleSpinBox::textFromValue(value) + unitSuffix(m_unit);
}

double DurationSpinBox::valueFromText(const QString &text) const
{
    return read(text).number;
}

QValidator::State DurationSpinBox::validate(QString &text, int &) const
{
    return read(text).state;
}
}
