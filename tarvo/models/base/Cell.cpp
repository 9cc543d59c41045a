// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"

#include "Calendar.h"
#include "DateTime.h"
#include "DateTimeCalendarDelegate.h"
#include "DurationSpinBoxDelegate.h"
#include "EnumDelegate.h"
#include "ItemModelBase.h"
#include "MoneyDelegate.h"
#include "NumberDelegate.h"
#include "Project.h"

#include <QLocale>
#include <QTextDocumentFragment>

#include <cmath>

namespace Mondrel
{
namespace
{
/// Half a cent counts as a whole one, though a sum of binary numbers may lie a hair below it.
QString roundedText(double value, int digits)
{
    const double cents = std::pow(10, digits);
    // With two digits, 1.005 times 100 comes out as 100.49999999999999; the added millionth lifts
    // it over the half, so it rounds to 101 and shows as 1.01. copysign() pushes negative values
    // away from zero in the same way.
    return QLocale().toString(std::round(value * cents + std::copysign(1e-6, value)) / cents, 'f', digits);
}

QString moneyText(double amount, const Project *project)
{
    const Currency currency = project ? project->currency() : Currency();
    const QString number = roundedText(amount, currency.digits);
    // Leaves before a space is joined to the number with nothing beside it.
    if (currency.symbol.isEmpty())
        return number;
    return currency.prefix ? currency.symbol + QLatin1Char(' ') + number : number + QLatin1Char(' ') + currency.symbol;
}

QString amountText(const QVariantList &amount)
{
    // Only a pair as built by amount() has a text.
    if (amount.count() != 2)
        return QString();
    const int unit = amount.at(1).toInt();
    return Duration(amount.at(0).toDouble(), unit).format(unit);
}

QStringList flagTexts()
{
    // The order matters: cellText() uses the bool as a position, so false must come first.
    return {i18n("No"), i18n("Yes")};
}

QString cellText(CellKind kind, const QVariant &value, const QStringList &choices, const Project *project)
{
    switch (kind) {
    case CellKind::Text:
    case CellKind::TextChoice:
        return value.toString();
    case CellKind::Html:
        // Trimming before the cut keeps leading blank lines from being taken for the first line.
        return QTextDocumentFragment::fromHtml(value.toString()).toPlainText().trimmed().section(QLatin1Char('\n'), 0, 0);
    case CellKind::Number:
        return QLocale().toString(value.toDouble(), 'g', QLocale::FloatingPointShortest);
    case CellKind::Ratio:
        return roundedText(value.toDouble(), 2);
    case CellKind::Money:
        return moneyText(value.toDouble(), project);
    case CellKind::Time:
        return QLocale().toString(value.toDateTime(), QLocale::ShortFormat);
    case CellKind::Amount:
        return amountText(value.toList());
    case CellKind::Flag:
        return flagTexts().at(value.toBool());
    case CellKind::Choice:
        // value() gives an empty text for a number outside the choices, where at() would fail.
        return choices.value(value.toInt());
    }
    return QString();
}

bool isNumeric(CellKind kind)
{
    return kind == CellKind::Number || kind == CellKind::Ratio || kind == CellKind::Money || kind == CellKind::Amount;
}
}

QVariant cellData(CellKind kind, const QVariant &value, const QStringList &choices, const Project *project, int role)
{
    switch (role) {
    case Qt::DisplayRole:
    case Qt::ToolTipRole:
        // Only a missing value is blank: a number 0 still shows as "0" and false as "No".
        return value.isValid() ? cellText(kind, value, choices, project) : QString();
    case Qt::EditRole:
        // Editors get the value itself and not its text: the list for an Amount, the position for
        // a Choice.
        return value;
    case Qt::TextAlignmentRole:
        return isNumeric(kind) ? QVariant(int(Qt::AlignRight | Qt::AlignVCenter)) : QVariant();
    case Role::EnumList:
        // A flag brings its own two texts, so its column needs no choices function.
        return kind == CellKind::Flag ? flagTexts() : (choices.isEmpty() ? QVariant() : choices);
    }
    return QVariant();
}

// Brings input into the form that the column's getter returns, because ColumnOf::setData()
// compares the two to see whether anything changed. An invalid result ends the edit there, without
// a command.
QVariant cellValue(CellKind kind, const QVariant &entered, const QStringList &choices)
{
    switch (kind) {
    case CellKind::Text:
    case CellKind::Html:
        return entered.toString();
    case CellKind::Number:
    case CellKind::Ratio:
    case CellKind::Money: {
        bool isNumber = false;
        const double number = entered.toDouble(&isNumber);
        return isNumber ? QVariant(number) : QVariant();
    }
    case CellKind::Time: {
        const QDateTime time = entered.type() == QVariant::String ? DateTime::fromString(entered.toString()) : entered.toDateTime();
        // An empty entry clears the time: the result is a valid QVariant holding an invalid
        // QDateTime. Text that can't be read gives an invalid QVariant instead, so the old time
        // stays.
        return time.isValid() || entered.toString().isEmpty() ? QVariant(time) : QVariant();
    }
    case CellKind::Amount: {
        const QVariantList list = entered.toList();
        bool isNumber = false, isUnit = false;
        // value() returns an invalid variant for a missing entry, so a list that is too short
        // fails the conversion instead of being read past its end.
        const double number = list.value(0).toDouble(&isNumber);
        const int unit = list.value(1).toInt(&isUnit);
        // A list of three entries is refused too, even if its first two can be read.
        isUnit = isUnit && list.count() == 2 && unit >= Duration::Unit_Year && unit <= Duration::Unit_Millisecond;
        return isNumber && isUnit ? amount(number, unit) : QVariant();
    }
    case CellKind::Flag:
        return entered.toBool();
    case CellKind::Choice:
    case CellKind::TextChoice: {
        bool isNumber = false;
        int number = entered.toInt(&isNumber);
        // Texts go before positions: with the choices None, 5 and 7, entering 5 gives position 1,
        // while entering 2 matches no text and so means position 2. An empty entry means position
        // 0; an unknown text gives -1 and is refused below.
        if (choices.contains(entered.toString()) || !isNumber)
            number = entered.toString().isEmpty() ? 0 : choices.indexOf(entered.toString());
        if (number < 0 || number >= choices.count())
            return QVariant();
        if (kind == CellKind::Choice)
            return number;
        return number ? choices.at(number) : QString();
    }
    }
    return QVariant();
}

QAbstractItemDelegate *createCellDelegate(CellKind kind, QWidget *parent)
{
    switch (kind) {
    case CellKind::Choice:
    case CellKind::TextChoice:
    case CellKind::Flag:
        return new EnumDelegate(parent);
    case CellKind::Time:
        return new DateTimeCalendarDelegate(parent);
    case CellKind::Amount:
        return new DurationSpinBoxDelegate(parent);
    case CellKind::Money:
        return new MoneyDelegate(parent);
    case CellKind::Number:
    case CellKind::Ratio:
        return new NumberDelegate(parent);
    default:
        // Text and Html end here, so callers must expect null.
        return nullptr;
    }
}

QVariant amount(double number, int unit)
{
    return QVariantList{number, unit};
}

QStringList withNone(const QStringList &choices)
{
    // Moves the given choices up by one: position 0 is none, and the first real choice is 1.
    return QStringList(i18n("None")) + choices;
}

QStringList calendarChoices(const Project *project)
{
    QStringList names, choices;
    // Without a project the list is empty, which leaves "None" as the only choice.
    const auto calendars = project ? project->allCalendars() : QList<Calendar *>();
    for (const Calendar *calendar : calendars) {
        // Counted among the plain names, so three calendars named Week become Week, Week (2) and
        // Week (3). Counted among the choices, the third would find just one Week and become Week
        // (2) again.
        const int namesakes = names.count(calendar->name());
        choices << (namesakes ? QStringLiteral("%1 (%2)").arg(calendar->name()).arg(namesakes + 1) : calendar->name());
        names << calendar->name();
    }
    return withNone(choices);
}

QString undoTextFor(const KLocalizedString &header)
{
    return i18nc("(qtundo-format)", "Modify %1", header.toString());
}
}
