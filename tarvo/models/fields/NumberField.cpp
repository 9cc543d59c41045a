// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NumberField.h"

#include "TypedText.h"

#include <KLocalizedString>
#include <QKeyEvent>
#include <QLineEdit>

#include <cmath>

namespace Mondrel
{
namespace
{
// Reads the text as a whole and shows the number with no more decimals than it needs. validate()
// answers nothing worse than Intermediate, so no key is refused and a half-typed number can stand.
// The base class would replace such a text on Enter, on loss of the keyboard and on hiding; at
// those moments the event handlers go round it while hasAcceptableInput() is false.
constexpr int usualDecimals = 2;
constexpr int mostDecimals = 9; // a minute is 0.016666667 hours
// A double keeps 15 decimal digits; further ones would show the error of rounding.
constexpr int exactDigits = 15;
}

NumberField::NumberField(QWidget *parent)
    : NumberField(0, 1e9, mostDecimals, parent)
{
}

NumberField::NumberField(double minimum, double maximum, int decimals, QWidget *parent)
    : QDoubleSpinBox(parent)
{
    // The decimals come first, because setRange() rounds both limits to them.
    setDecimals(decimals);
    setRange(minimum, maximum);
    connect(lineEdit(), &QLineEdit::textEdited, this, [this] { m_isTyped = true; });
}

void NumberField::fitIntoCell()
{
    setFrame(false);
    setAutoFillBackground(true); // or the cell shines through
}

QString NumberField::hint() const
{
    const QString least = textFromValue(minimum()), most = textFromValue(maximum());
    return decimals() ? i18n("A number from %1 to %2", least, most) : i18n("A whole number from %1 to %2", least, most);
}

bool NumberField::isInRange(double number) const
{
    return number >= minimum() && number <= maximum();
}

QString NumberField::textFromValue(double value) const
{
    const int before = 1 + int(std::log10(std::max(1.0, std::abs(value))));
    // 1234.5 has 4 digits before the point, so up to 11 decimals would be exact and decimals() may
    // cut that to 9. The loop then drops zeros from the end down to the usual two: "1234.50",
    // while 0.125 keeps three.
    int shown = qBound(0, exactDigits - before, decimals());
    const QString digits = QString::number(value, 'f', shown);
    for (int place = digits.size() - 1; shown > std::min(usualDecimals, decimals()) && digits.at(place) == QLatin1Char('0'); --place)
        --shown;
    QLocale numbers = locale();
    if (!isGroupSeparatorShown())
        numbers.setNumberOptions(numbers.numberOptions() | QLocale::OmitGroupSeparator);
    return numbers.toString(value, 'f', shown);
}

std::optional<double> NumberField::numberIn(QString text) const
{
    for (const QString &sign : {prefix().trimmed(), suffix().trimmed()}) {
        if (!sign.isEmpty())
            text.remove(sign);
    }
    return typedNumber(text, locale());
}

double NumberField::valueFromText(const QString &text) const
{
    return numberIn(text).value_or(value());
}

QValidator::State NumberField::validate(QString &text, int &) const
{
    const std::optional<double> number = numberIn(text);
    const bool isWhole = number && *number == std::floor(*number);
    return number && isInRange(*number) && (isWhole || decimals()) ? QValidator::Acceptable : QValidator::Intermediate;
}

// The base class would put the former number in the place of what it can't read.

void NumberField::keyPressEvent(QKeyEvent *event)
{
    const bool isLast = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!isLast || hasAcceptableInput())
        return QDoubleSpinBox::keyPressEvent(event);
    markUnreadable(*this, hint());
    event->ignore();
}

void NumberField::focusOutEvent(QFocusEvent *event)
{
    if (hasAcceptableInput())
        return QDoubleSpinBox::focusOutEvent(event);
    markUnreadable(*this, hint());
    // With the handler of the spin box left out, the line edit has to be told here that the
    // keyboard is gone. editingFinished isn't emitted on this way either.
    lineEdit()->event(event);
    QWidget::focusOutEvent(event);
}

void NumberField::hideEvent(QHideEvent *event)
{
    hasAcceptableInput() ? QDoubleSpinBox::hideEvent(event) : QWidget::hideEvent(event);
}
}
