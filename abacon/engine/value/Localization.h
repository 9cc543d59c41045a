// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QLocale>
#include <QString>

class QDomDocument;
class QDomElement;
class QTime;
class VyXmlElement;

namespace Orvanta::Abacon
{
/**
 * The signs, separators and formats under which a workbook's numbers and dates are read and shown.
 *
 * A new one has the user's own settings. Formats of dates and times have a letter behind a percent sign
 * for each part: %Y 2014, %y 14, %B March, %b Mar, %m 03, %n 3, %A Tuesday, %a Tue, %d 04, %e 4;
 * %H 08, %k 8, %I 08 and %l 8 of half a day, %p its half, %M minutes, %S seconds.
 */
class ABACONODF_EXPORT Localization
{
public:
    /// Where the sign of an amount of money stands; the numbers are those of stored workbooks.
    enum SignPosition {
        ParensAround = 0,
        BeforeQuantity = 1,
        AfterQuantity = 2,
        BeforeMoney = 3,
        AfterMoney = 4,
    };

    Localization();
    /// The habits of a country.
    explicit Localization(const QLocale &country);

    /// Goes back to the user's own settings.
    void defaultSystemConfig();

    const QString &decimalSymbol() const { return m_decimalSymbol; }
    void setDecimalSymbol(const QString &symbol) { m_decimalSymbol = symbol; }
    const QString &thousandsSeparator() const { return m_thousandsSeparator; }
    void setThousandsSeparator(const QString &separator) { m_thousandsSeparator = separator; }
    bool writesNumbersLike(const Localization &other) const { return m_decimalSymbol == other.m_decimalSymbol && m_thousandsSeparator == other.m_thousandsSeparator; }
    const QString &positiveSign() const { return m_positiveSign; }
    const QString &negativeSign() const { return m_negativeSign; }

    const QString &currencySymbol() const { return m_currencySymbol; }
    void setCurrencySymbol(const QString &symbol) { m_currencySymbol = symbol; }
    const QString &monetaryDecimalSymbol() const { return m_monetaryDecimalSymbol; }
    void setMonetaryDecimalSymbol(const QString &symbol) { m_monetaryDecimalSymbol = symbol; }
    const QString &monetaryThousandsSeparator() const { return m_monetaryThousandsSeparator; }
    void setMonetaryThousandsSeparator(const QString &separator) { m_monetaryThousandsSeparator = separator; }
    int monetaryDecimalPlaces() const { return m_monetaryDecimalPlaces; }
    void setMonetaryDecimalPlaces(int places) { m_monetaryDecimalPlaces = places; }
    bool positivePrefixCurrencySymbol() const { return m_positivePrefixCurrencySymbol; }
    void setPositivePrefixCurrencySymbol(bool prefix) { m_positivePrefixCurrencySymbol = prefix; }
    bool negativePrefixCurrencySymbol() const { return m_negativePrefixCurrencySymbol; }
    void setNegativePrefixCurrencySymbol(bool prefix) { m_negativePrefixCurrencySymbol = prefix; }

    const QString &dateFormat() const { return m_dateFormat; }
    const QString &dateFormatShort() const { return m_dateFormatShort; }
    void setDateFormatShort(const QString &format) { m_dateFormatShort = format; }
    /// Whether anybody has said how dates are written here.
    bool hasHabits() const { return m_hasHabits; }
    const QString &timeFormat() const { return m_timeFormat; }
    /// Hours and minutes as people write them: "14.30" in Finland. Times are shown with colons, which everybody understands.
    const QString &writtenTimeFormat() const { return m_writtenTimeFormat; }
    bool hasTwelveHours() const { return m_timeFormat.contains("%p"); }
    void setTimeFormat(const QString &format) { m_timeFormat = format; }

    QString formatNumber(double number, int decimals) const;
    /// A number written with a point and without separators; it keeps its digits.
    QString formatNumber(const QString &number) const;
    QString formatMoney(double amount, const QString &currencySymbol, int decimals) const;
    QString formatTime(const QTime &time, bool withSeconds) const;

    /// Typographic blanks, apostrophes and minus signs as they are typed; numbers from elsewhere have them.
    static QString typeable(QString text);
    /// The code of a currency where it has no symbol, as in Switzerland.
    static QString currencySymbolOf(const QLocale &country);

    static QString dateText(const QDate &date, const QString &format, const QLocale &names = QLocale::system());

    void load(const VyXmlElement &element);
    QDomElement save(QDomDocument &doc) const;

private:
    struct TextSetting;
    static const TextSetting textSettings[];

    QString m_decimalSymbol = ".";
    QString m_thousandsSeparator = ",";
    QString m_positiveSign;
    QString m_negativeSign = "-";
    QString m_currencySymbol = "$";
    QString m_monetaryDecimalSymbol = ".";
    QString m_monetaryThousandsSeparator = ",";
    int m_monetaryDecimalPlaces = 2;
    bool m_positivePrefixCurrencySymbol = true;
    bool m_negativePrefixCurrencySymbol = true;
    SignPosition m_positiveMonetarySignPosition = BeforeQuantity;
    SignPosition m_negativeMonetarySignPosition = BeforeQuantity;
    QString m_dateFormat = "%A %d %B %Y";
    QString m_dateFormatShort = "%Y-%m-%d";
    QString m_timeFormat = "%H:%M:%S";
    QString m_writtenTimeFormat = "%H:%M";
    bool m_weekStartsMonday = true;
    bool m_hasHabits = false;
};
}
