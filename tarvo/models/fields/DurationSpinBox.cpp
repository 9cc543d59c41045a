// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DurationSpinBox.h"

#include "Duration.h"
#include "StandardWorktime.h"
#include "TypedText.h"

#include <KLocalizedString>
#include <QLineEdit>
#include <QRegularExpression>

namespace Mondrel
{
namespace
{
// Lets an amount be typed with its unit and keeps the two apart: the number as the value of the
// spin box, the unit in m_unit. read() splits a text into both and converts them to an allowed
// unit; validate(), valueFromText() and amountFromText() build on it. Since valueFromText()
// returns just the number, the handler of textEdited has to store the unit first. Units are
// numbered from the largest to the smallest, so a greater number means a smaller unit.
QString unitSuffix(int unit)
{
    return Duration().format(unit, 0).remove(QLocale().zeroDigit());
}

/// By its suffix, or the beginning of its name here or in English, also with a plural's ending. -1 for none.
int unitCalled(const QString &word)
{
    for (int unit = Duration::Unit_Year; unit <= Duration::Unit_Millisecond; ++unit) {
        if (word == unitSuffix(unit))
            return unit;
    }
    // An empty word would fit the first name, so read() doesn't pass one. If several names fit,
    // the first in the list wins.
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
    : NumberField(parent)
    , m_unit(Duration::Unit_Hour)
    , m_usualUnit(m_unit)
    , m_minimumUnit(Duration::Unit_Millisecond)
    , m_maximumUnit(Duration::Unit_Year)
    , m_scales(StandardWorktime().scales())
{
    // Before the text is made anew from the number, the box must know the unit that was typed.
    connect(lineEdit(), &QLineEdit::textEdited, this, [this](const QString &text) {
        const Typed typed = read(text);
        if (typed.state != QValidator::Acceptable || typed.unit == m_unit)
            return;
        // m_usualUnit stays behind until editing is finished: where hours were shown, "3d"
        // switches to days, and "3", with the d deleted, means hours again.
        m_unit = typed.unit;
        Q_EMIT unitChanged(m_unit);
    });
    connect(this, &QAbstractSpinBox::editingFinished, this, [this] { m_usualUnit = m_unit; });
}

void DurationSpinBox::setUnit(int unit)
{
    if (unit == m_unit || unit < Duration::Unit_Year || unit > Duration::Unit_Millisecond)
        return;
    m_unit = m_usualUnit = unit;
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
    // The list is counted from its end, where the factor from seconds to milliseconds stands. If
    // it is too short to reach the large units, their factors are 1.
    for (int unit = largeUnit; unit < smallUnit; ++unit)
        factor *= m_scales.value(m_scales.count() - Duration::Unit_Millisecond + unit, 1);
    return factor;
}

DurationSpinBox::Typed DurationSpinBox::read(const QString &text) const
{
    static const QRegularExpression parts(QStringLiteral("^\\s*([^\\s\\p{L}]*)\\s*(\\p{L}*)\\s*$"));
    const QRegularExpressionMatch match = parts.match(text);
    const std::optional<double> number = typedNumber(match.captured(1), locale());
    const QString unit = match.captured(2);
    Typed typed;
    typed.unit = unit.isEmpty() ? m_usualUnit : unitCalled(unit);
    // The -1 of an unknown unit must not get further, or it would pass for a unit larger than the
    // largest.
    if (!number || typed.unit < 0)
        return typed;

    typed.number = *number;
    // Smaller than allowed: with hours as the minimum and 60 minutes in an hour, "90 minutes"
    // becomes 90 / 60 = 1.5 hours.
    if (typed.unit > m_minimumUnit) {
        typed.number /= factor(m_minimumUnit, typed.unit);
        typed.unit = m_minimumUnit;
    } else if (typed.unit < m_maximumUnit) {
        typed.number *= factor(typed.unit, m_maximumUnit);
        typed.unit = m_maximumUnit;
    }
    // The limits apply to the converted number, not to the typed one.
    if (isInRange(typed.number))
        typed.state = QValidator::Acceptable;
    return typed;
}

QVariant DurationSpinBox::amountFromText(const QString &text) const
{
    const Typed typed = read(text);
    return typed.state == QValidator::Acceptable ? QVariantList{typed.number, typed.unit} : QVariant();
}

QString DurationSpinBox::hint() const
{
    return i18n("An amount of time such as %1, %2 or 3 weeks", locale().toString(1.5) + unitSuffix(Duration::Unit_Day), textFromValue(8));
}

QString DurationSpinBox::textFromValue(double value) const
{
    return NumberField::textFromValue(value) + unitSuffix(m_unit);
}

double DurationSpinBox::valueFromText(const QString &text) const
{
    const Typed typed = read(text);
    return typed.state == QValidator::Acceptable ? typed.number : value();
}

QValidator::State DurationSpinBox::validate(QString &text, int &) const
{
    return read(text).state;
}
}
