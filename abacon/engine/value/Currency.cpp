// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Currency.h"

#include "CurrencyTable.h"
#include "Localization.h"

#include <KLocalizedString>

#include <QHash>
#include <QLocale>

namespace Orvanta::Abacon
{
/// The code inside the bracketed form of a number format, in which a plain symbol may stand among other text.
static QString codeFromBracketed(const QString &text)
{
    // These signs count wherever they stand, so "12,50 €" gives "€". The dollar has to wait until
    // after the bracket, because "[$EUR]" contains one too.
    for (const char *symbol : {"€", "£", "¥"}) {
        if (text.contains(QString::fromUtf8(symbol)))
            return QString::fromUtf8(symbol);
    }
    if (text.startsWith("[$")) {
        const int end = text.indexOf(']');
        return end < 0 ? text : text.mid(2, end - 2);
    }
    return text.contains('$') ? QStringLiteral("$") : text;
}

static int indexOf(const QString &code)
{
    static const QHash<QString, int> indices = [] { // results ask for it by the thousand
        QHash<QString, int> indices;
        // Going backwards lets the lowest index overwrite later entries with the same code.
        for (int index = currencyCount() - 1; index >= 0; --index)
            indices[QString::fromUtf8(currencyEntry(index).code)] = index; // the first one counts
        return indices;
    }();
    return indices.value(code, unknownCurrency);
}

// An index outside the table becomes 0. m_index is declared before m_code, which reads it here.
Currency::Currency(int index)
    : m_index(index >= 0 && index < currencyCount() ? index : 0)
    , m_code(QString::fromUtf8(currencyEntry(m_index).code))
{
}

Currency::Currency(const QString &code, Format format)
    : m_code(format == Bracketed ? codeFromBracketed(code) : code)
{
    // Needs m_code to be set. The text stays even when the table doesn't know it, for symbol() and
    // comparisons.
    m_index = indexOf(m_code);
}

Currency Currency::ofIsoCode(const QString &code)
{
    // "EUR" leads to the entry of "€" this way, not to the one listed under its code.
    static const QHash<QString, QString> symbols{{"USD", "$"}, {"EUR", "€"}, {"GBP", "£"}, {"JPY", "¥"}};
    return Currency(symbols.value(code, code));
}

Currency Currency::of(Value::Format money)
{
    // Undoes valueFormat(), which adds the index to OtherMoney. A format below OtherMoney gives a
    // negative index and thus entry 0.
    return Currency(int(money) - int(Value::Format::OtherMoney));
}

/// "kr" and "$" are different money in each country.
QString Currency::isoCode() const
{
    if (m_language.isEmpty())
        return m_code;
    const QLocale country(m_language);
    // "kr" with nb-NO becomes NOK; with en-US, whose symbol differs, it stays "kr".
    return Localization::currencySymbolOf(country) == Localization::typeable(m_code) ? country.currencySymbol(QLocale::CurrencyIsoCode) : m_code;
}

Value::Format Currency::valueFormat(const Localization &locale) const
{
    const QString code = isoCode();
    // Read once per process: a later change of the system's locale has no effect here.
    static const QString symbolOfUser = Localization::currencySymbolOf(QLocale::system()), codeOfUser = QLocale::system().currencySymbol(QLocale::CurrencyIsoCode);
    const bool isForUser = symbolOfUser == locale.currencySymbol();
    if (m_code.isEmpty() || code == locale.currencySymbol() || (isForUser && code == codeOfUser))
        return Value::Format::Money;
    const Currency bySymbol = ofIsoCode(code); // euros are the same in all countries, and by any name
    const bool isOwnSymbol = bySymbol.m_code == locale.currencySymbol();
    // Only for the user's own symbol is the code behind it known. For another locale the same
    // symbol has to be enough.
    if (isOwnSymbol && !isForUser)
        return Value::Format::Money;
    // For a user in Canada "USD" has the symbol of the workbook but is foreign, so it keeps the
    // entry of its code.
    const int index = isOwnSymbol ? indexOf(code) : bySymbol.m_index; // in Canada "$" isn't USD
    return index == unknownCurrency ? Value::Format::Number : Value::Format(int(Value::Format::OtherMoney) + index);
}

bool Currency::operator==(const Currency &other) const
{
    // Unknown currencies share index 1, so only their texts tell them apart.
    return m_index == other.m_index && m_code == other.m_code && m_language == other.m_language;
}

bool Currency::operator!=(const Currency &other) const
{
    return !(*this == other);
}

QString Currency::code(Format format) const
{
    // "EUR" becomes "[$EUR]", while a single sign such as "€" goes without brackets.
    return format == Bracketed && m_code.length() != 1 ? "[$" + m_code + ']' : m_code;
}

QString Currency::country() const
{
    return QString::fromUtf8(currencyEntry(m_index).country);
}

QString Currency::name() const
{
    return QString::fromUtf8(currencyEntry(m_index).name);
}

QString Currency::symbol() const
{
    return m_index == unknownCurrency ? m_code : QString::fromUtf8(currencyEntry(m_index).symbol);
}

int Currency::index() const
{
    return m_index;
}

QString Currency::chooseString(int type, bool &ok)
{
    if (type < 0 || type >= currencyCount()) {
        ok = false;
        return QString();
    }
    const CurrencyEntry &entry = currencyEntry(type);
    // Entry 3 reads "Dollar (Australia)", entry 29 starts with the country: "Afghanistan (Afghani
    // (old))".
    const bool bySymbol = type < firstCurrencyCode;
    const char *first = bySymbol ? entry.name : entry.country;
    const char *second = bySymbol ? entry.country : entry.name;
    const QString text = *first ? i18n(first) : QString();
    return *second ? text + " (" + i18n(second) + ')' : text;
}
}
