// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Localization.h"

#include <VyXmlElement.h>

#include <QDate>
#include <QDomDocument>
#include <QLocale>
#include <QRegularExpression>

namespace Orvanta::Abacon
{
/// A short date format with KLocale's directives. Years get all their digits, since nobody can tell 1912 from 2012 by two.
static QString shortDateFormat(const QLocale &locale)
{
    QString format = locale.dateFormat(QLocale::ShortFormat);
    format.remove(QRegularExpression("['\\x{200F}]")); // quotes around text, and marks of direction that nobody types
    format.replace(QRegularExpression("y+"), "%Y");
    format.replace(QRegularExpression("dd"), "%d").replace(QRegularExpression("(?<!%)d"), "%e");
    format.replace(QRegularExpression("MM"), "%m").replace(QRegularExpression("M"), "%n");
    return format;
}

static KLocale userLocale()
{
    KLocale locale{QString()};
    // KLocale's own country data says little about numbers and dates, and it heeds none of LC_NUMERIC, LC_TIME and LC_MONETARY.
    const QLocale system = QLocale::system();
    if (system.language() == QLocale::C)
        return locale;

    const QString decimalSymbol = system.decimalPoint();
    const QString groupSeparator = Localization::typeable(system.groupSeparator());
    locale.setDecimalSymbol(decimalSymbol);
    locale.setMonetaryDecimalSymbol(decimalSymbol);
    locale.setThousandsSeparator(groupSeparator);
    locale.setMonetaryThousandsSeparator(groupSeparator);
    locale.setCurrencySymbol(system.currencySymbol());
    locale.setNegativeSign("-");
    locale.setDateFormatShort(shortDateFormat(system));
    const bool halfDays = system.timeFormat(QLocale::ShortFormat).contains("AP", Qt::CaseInsensitive);
    locale.setTimeFormat(halfDays ? "%I:%M:%S %p" : "%H:%M:%S");
    return locale;
}

static const KLocale &sharedUserLocale()
{
    static const KLocale locale = userLocale();
    return locale;
}

Localization::Localization()
    : KLocale(sharedUserLocale())
{
}

void Localization::defaultSystemConfig()
{
    *this = Localization();
}

QString Localization::typeable(QString text)
{
    for (QChar &c : text) {
        if (c.isSpace())
            c = ' ';
        else if (c == QChar(0x2019))
            c = '\'';
    }
    return text;
}

static QString datePart(const QDate &date, QChar directive, const QLocale &names)
{
    const auto twoDigits = [](int number) { return QStringLiteral("%1").arg(number, 2, 10, QLatin1Char('0')); };
    switch (directive.unicode()) {
    case 'Y':
        return QString::number(date.year());
    case 'y':
        return QString::number(date.year()).right(2);
    case 'B':
        return names.monthName(date.month(), QLocale::LongFormat);
    case 'b':
        return names.monthName(date.month(), QLocale::ShortFormat);
    case 'm':
        return twoDigits(date.month());
    case 'n':
        return QString::number(date.month());
    case 'A':
        return names.dayName(date.dayOfWeek(), QLocale::LongFormat);
    case 'a':
        return names.dayName(date.dayOfWeek(), QLocale::ShortFormat);
    case 'd':
        return twoDigits(date.day());
    case 'e':
        return QString::number(date.day());
    default:
        return directive;
    }
}

QString Localization::dateText(const QDate &date, const QString &format, const QLocale &names)
{
    if (!date.isValid())
        return QString();
    QString text;
    for (int i = 0; i < format.length(); ++i) {
        if (format.at(i) == '%' && i + 1 < format.length())
            text += datePart(date, format.at(++i), names);
        else
            text += format.at(i);
    }
    return text;
}

struct TextSetting {
    const char *attribute;
    QString (KLocale::*get)() const;
    void (KLocale::*set)(const QString &);
    const char *whenEmpty; // null: may be empty
};
static const TextSetting textSettings[] = {
    {"decimalSymbol", &KLocale::decimalSymbol, &KLocale::setDecimalSymbol, "."},
    {"thousandsSeparator", &KLocale::thousandsSeparator, &KLocale::setThousandsSeparator, nullptr},
    {"currencySymbol", &KLocale::currencySymbol, &KLocale::setCurrencySymbol, nullptr},
    {"monetaryDecimalSymbol", &KLocale::monetaryDecimalSymbol, &KLocale::setMonetaryDecimalSymbol, "."},
    {"monetaryThousandsSeparator", &KLocale::monetaryThousandsSeparator, &KLocale::setMonetaryThousandsSeparator, nullptr},
    {"positiveSign", &KLocale::positiveSign, &KLocale::setPositiveSign, nullptr},
    {"negativeSign", &KLocale::negativeSign, &KLocale::setNegativeSign, "-"},
    {"timeFormat", &KLocale::timeFormat, &KLocale::setTimeFormat, "%H:%M:%S"},
    {"dateFormat", &KLocale::dateFormat, &KLocale::setDateFormat, "%Y-%m-%d"},
    {"dateFormatShort", &KLocale::dateFormatShort, &KLocale::setDateFormatShort, "%Y-%m-%d"},
};

struct FlagSetting {
    const char *attribute;
    bool (KLocale::*get)() const;
    void (KLocale::*set)(bool);
};
static const FlagSetting flagSettings[] = {
    {"positivePrefixCurrencySymbol", &KLocale::positivePrefixCurrencySymbol, &KLocale::setPositivePrefixCurrencySymbol},
    {"negativePrefixCurrencySymbol", &KLocale::negativePrefixCurrencySymbol, &KLocale::setNegativePrefixCurrencySymbol},
};

struct SignSetting {
    const char *attribute;
    KLocale::SignPosition (KLocale::*get)() const;
    void (KLocale::*set)(KLocale::SignPosition);
};
static const SignSetting signSettings[] = {
    {"positiveMonetarySignPosition", &KLocale::positiveMonetarySignPosition, &KLocale::setPositiveMonetarySignPosition},
    {"negativeMonetarySignPosition", &KLocale::negativeMonetarySignPosition, &KLocale::setNegativeMonetarySignPosition},
};

static QString flagText(bool flag)
{
    return flag ? QStringLiteral("True") : QStringLiteral("False");
}

void Localization::load(const VyXmlElement &element)
{
    if (element.hasAttribute("weekStartsMonday") && element.attribute("weekStartsMonday") != "False")
        setWeekStartDay(Qt::Monday);
    if (element.hasAttribute("fracDigits"))
        setMonetaryDecimalPlaces(element.attribute("fracDigits").toInt());

    for (const TextSetting &setting : textSettings) {
        if (!element.hasAttribute(setting.attribute))
            continue;
        const QString text = element.attribute(setting.attribute);
        (this->*setting.set)(text.isEmpty() && setting.whenEmpty ? setting.whenEmpty : text);
    }
    for (const FlagSetting &setting : flagSettings) {
        if (element.hasAttribute(setting.attribute))
            (this->*setting.set)(element.attribute(setting.attribute) == "True");
    }
    for (const SignSetting &setting : signSettings) {
        if (element.hasAttribute(setting.attribute))
            (this->*setting.set)(SignPosition(element.attribute(setting.attribute).toInt()));
    }
}

QDomElement Localization::save(QDomDocument &doc) const
{
    QDomElement element = doc.createElement("locale");
    element.setAttribute("weekStartsMonday", flagText(weekStartDay() == Qt::Monday));
    element.setAttribute("fracDigits", monetaryDecimalPlaces());
    for (const TextSetting &setting : textSettings)
        element.setAttribute(setting.attribute, (this->*setting.get)());
    for (const FlagSetting &setting : flagSettings)
        element.setAttribute(setting.attribute, flagText((this->*setting.get)()));
    for (const SignSetting &setting : signSettings)
        element.setAttribute(setting.attribute, int((this->*setting.get)()));
    return element;
}
}
