// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include "Limits.h"
#include "NumberCode.h"
#include "Rounding.h"
#include "ValueParser.h"

#include <QUrl>
#include <QRegularExpression>
#include <QTextCodec>

#include <cmath>
#include <functional>

namespace Orvanta::Abacon::Functions
{
// Parts of a text

/// Where a text goes on after so many characters. Some, such as "😀", take two places in a QString.
static int placeAfter(const QString &text, int characters, int from = 0)
{
    int place = from;
    for (; characters > 0 && place < text.length(); --characters)
        place += text.at(place).isHighSurrogate() && place + 1 < text.length() && text.at(place + 1).isLowSurrogate() ? 2 : 1;
    return place;
}

static int charactersBefore(const QString &text, int place)
{
    int characters = 0;
    for (int next = 0; next < place; next = placeAfter(text, 1, next))
        ++characters;
    return characters;
}

static int length(QString text)
{
    return charactersBefore(text, text.length());
}

static Value left(const Call &call, QString text, std::optional<int> count)
{
    const int characters = count.value_or(call.isLeftOut(1) ? 0 : 1);
    return characters < 0 ? Value::errorVALUE() : Value(text.left(placeAfter(text, characters)));
}

static Value right(const Call &call, QString text, std::optional<int> count)
{
    const int characters = count.value_or(call.isLeftOut(1) ? 0 : 1);
    return characters < 0 ? Value::errorVALUE() : Value(text.mid(placeAfter(text, length(text) - characters)));
}

static Value middle(QString text, int start, int count)
{
    if (start < 1 || count < 0)
        return Value::errorVALUE();
    const int first = placeAfter(text, start - 1);
    return Value(text.mid(first, placeAfter(text, count, first) - first));
}

// Searching and replacing

static Value find(QString wanted, QString text, std::optional<int> start)
{
    const int from = start.value_or(1);
    const int found = from < 1 || from > length(text) + 1 ? -1 : text.indexOf(wanted, placeAfter(text, from - 1));
    return found < 0 ? Value::errorVALUE() : Value(charactersBefore(text, found) + 1);
}

/// Unlike FIND without regard to case, and with the workbook's wildcards.
static Value search(const Call &call, QString wanted, QString text, std::optional<int> start)
{
    const int from = start.value_or(1);
    if (from < 1 || from > length(text) + 1)
        return Value::errorVALUE();
    const QString pattern = call.calc->searchExpression(wanted);
    const QRegularExpression expression(pattern, QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption);
    for (auto matches = expression.globalMatch(text, placeAfter(text, from - 1)); matches.hasNext();) {
        const QRegularExpressionMatch match = matches.next();
        if (match.capturedLength() > 0 || wanted.isEmpty()) // "x*" may stand for nothing, which isn't what is looked for
            return Value(charactersBefore(text, match.capturedStart()) + 1);
    }
    return Value::errorVALUE();
}

static Value replace(QString text, int start, int count, QString with)
{
    if (start < 1 || count < 0)
        return Value::errorVALUE();
    const int first = placeAfter(text, start - 1);
    return Value(text.replace(first, placeAfter(text, count, first) - first, with));
}

static Value substitute(QString text, QString old, QString with, std::optional<int> which)
{
    if (which && *which < 1)
        return Value::errorVALUE();
    if (old.isEmpty())
        return Value(text);
    if (!which) {
        const qint64 length = text.length() + qint64(text.count(old)) * (with.length() - old.length());
        return length > longestText ? Value::errorVALUE() : Value(text.replace(old, with));
    }
    int found = -1;
    for (int i = 0; i < *which; ++i) {
        found = text.indexOf(old, found < 0 ? 0 : found + old.length());
        if (found < 0)
            return Value(text);
    }
    return Value(text.replace(found, old.length(), with));
}

static bool isExactly(QString a, QString b)
{
    return a == b;
}

// Changed texts

/// Of several separators each stands in its turn.
static Value join(const Call &call, Range separators, bool withoutEmpty, QVector<Range> ranges)
{
    QStringList between;
    for (unsigned i = 0; i < separators.value.count(); ++i) {
        const Value separator = separators.value.element(i);
        if (separator.isError())
            return separator;
        between.append(call.converter().toPlainText(separator));
    }
    const bool skipsBlanks = withoutEmpty || between.join(QString()).isEmpty(); // a whole sheet has billions
    QString result;
    int joined = 0;
    for (const Range &range : ranges) {
        const quint64 columns = range.value.columns();
        const quint64 count = skipsBlanks ? range.value.count() : columns * range.value.rows();
        for (quint64 i = 0; i < count; ++i) {
            const Value value = skipsBlanks ? range.value.element(unsigned(i)) : range.value.element(unsigned(i % columns), unsigned(i / columns));
            if (value.isError())
                return value;
            const QString text = call.converter().toPlainText(value);
            if (withoutEmpty && text.isEmpty())
                continue;
            if (joined > 0 && !between.isEmpty())
                result += between.at((joined - 1) % between.count());
            ++joined;
            result += text;
            if (result.length() > longestText)
                return Value::errorVALUE();
        }
    }
    return Value(result);
}

static Value repeat(QString text, int count)
{
    return count < 0 || qint64(text.length()) * count > longestText ? Value::errorVALUE() : Value(text.repeated(count));
}

static Value concatenate(const Call &call, QVector<Range> ranges)
{
    return join(call, Range(), true, ranges);
}

static QString encodedUrl(QString text)
{
    return QString::fromLatin1(QUrl::toPercentEncoding(text));
}

/// What stands in place of a match: "$1" is its first group, "$0" all of it, and "\$" a dollar sign.
static QString replacementOf(const QRegularExpressionMatch &match, const QString &with)
{
    QString text;
    for (int i = 0; i < with.length(); ++i) {
        if (with.at(i) == '\\') {
            text += with.mid(++i, 1);
            continue;
        }
        const int group = with.at(i) == '$' && i + 1 < with.length() ? with.at(i + 1).digitValue() : -1;
        const bool isGroup = group >= 0 && group <= match.regularExpression().captureCount();
        text += isGroup ? match.captured(group) : QString(with.at(i));
        i += isGroup;
    }
    return text;
}

/**
 * The text that fits a regular expression, or `text` with something else in its place.
 *
 * `which` is the number of the one that counts, or "g" for all.
 */
static Value regularExpression(QString text, QString pattern, std::optional<QString> with, std::optional<QString> which)
{
    const QRegularExpression expression(pattern, QRegularExpression::UseUnicodePropertiesOption);
    if (!expression.isValid())
        return Value::errorVALUE();
    const bool countsAll = with && which && which->contains('g');
    int wanted = which && !which->contains('g') ? which->toInt() : 1;
    if (wanted < 1)
        return Value(text);
    QString changed;
    int end = 0; // of what is in it
    for (auto matches = expression.globalMatch(text); matches.hasNext();) {
        const QRegularExpressionMatch match = matches.next();
        if (!countsAll && wanted-- != 1)
            continue;
        if (!with)
            return Value(match.captured());
        changed += text.midRef(end, match.capturedStart() - end) + replacementOf(match, *with);
        end = match.capturedEnd();
    }
    return with ? Value(QString(changed + text.midRef(end))) : Value::errorNA();
}

/// Only blanks: other white space is part of the text.
static QString trim(QString text)
{
    return text.split(' ', Qt::SkipEmptyParts).join(' ');
}

static QString clean(QString text)
{
    QString result;
    for (QChar c : text) {
        if (c.category() != QChar::Other_Control)
            result += c;
    }
    return result;
}

static QString upper(QString text)
{
    return text.toUpper();
}

static QString lower(QString text)
{
    return text.toLower();
}

static QString proper(QString text)
{
    bool isInside = false;
    for (QChar &c : text) {
        c = isInside ? c.toLower() : c.toUpper();
        isInside = c.isLetter();
    }
    return text;
}

// The half and full width forms of letters and signs in East Asian texts.

static QString halfWidth(QString text)
{
    static const QString katakana = QStringLiteral("。「」、・ヲァィゥェォャュョッーアイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワン");
    constexpr int firstHalf = 0xff61; // of the same characters in this order
    constexpr int voiceless = 0x309a;
    QString result;
    for (QChar c : qAsConst(text)) {
        if (c.unicode() >= 0xff01 && c.unicode() <= 0xff5e) {
            result += QChar(c.unicode() - 0xfee0);
            continue;
        }
        const QString letter = c.script() == QChar::Script_Katakana ? QString(c).normalized(QString::NormalizationForm_D) : QString(c);
        const int place = katakana.indexOf(letter.front());
        if (place < 0) {
            result += c.unicode() == 0x3000 ? QChar(' ') : c;
            continue;
        }
        result += QChar(firstHalf + place);
        if (letter.length() > 1) // "ガ" becomes two
            result += QChar(letter.back().unicode() == voiceless ? 0xff9f : 0xff9e);
    }
    return result;
}

static QString fullWidth(QString text)
{
    static const QRegularExpression halfKatakana("[\\x{ff61}-\\x{ff9d}][\\x{ff9e}\\x{ff9f}]?");
    for (QRegularExpressionMatch match = halfKatakana.match(text); match.hasMatch(); match = halfKatakana.match(text, match.capturedStart() + 1))
        text.replace(match.capturedStart(), match.capturedLength(), match.captured().normalized(QString::NormalizationForm_KC));
    for (QChar &c : text) {
        if (c.unicode() >= 0x21 && c.unicode() <= 0x7e)
            c = QChar(c.unicode() + 0xfee0);
        else if (c == ' ')
            c = QChar(0x3000);
    }
    return text;
}

// Characters

/// By the code page that spreadsheets have always used for CHAR and CODE.
static const QTextCodec *westernCodec()
{
    return QTextCodec::codecForName("windows-1252");
}

static Value character(int code)
{
    if (code < 1 || code > 255)
        return Value::errorVALUE();
    const char byte = char(code);
    return Value(westernCodec()->toUnicode(&byte, 1));
}

static Value code(QString text)
{
    if (text.isEmpty())
        return Value::errorVALUE();
    return Value(int(uchar(westernCodec()->fromUnicode(text.left(1)).at(0))));
}

static Value unicodeCharacter(int code)
{
    if (code < 1 || code > 0x10ffff)
        return Value::errorVALUE();
    const uint character = uint(code);
    return Value(QString::fromUcs4(&character, 1));
}

static Value unicodeCode(QString text)
{
    return text.isEmpty() ? Value::errorVALUE() : Value(int(text.toUcs4().first()));
}

// Numbers and texts

static Value toNumber(const Call &call, Value value)
{
    bool ok = true;
    const Value number = call.converter().asNumeric(value, &ok);
    if (!ok)
        return Value::errorVALUE();
    return Value(number.asFloat());
}

static Value numberValue(const Call &call, QString text, std::optional<QString> symbol, std::optional<QString> separator)
{
    const QString decimalSymbol = symbol.value_or(call.settings()->locale()->decimalSymbol());
    if (decimalSymbol.length() != 1)
        return Value::errorVALUE();
    if (!symbol)
        separator = call.settings()->locale()->thousandsSeparator();
    if (separator && !separator->isEmpty())
        text.remove(*separator);
    text = text.simplified().remove(' ').replace(decimalSymbol, ".");
    const int percents = text.count('%');
    bool ok = false;
    const Number number = text.remove('%').toDouble(&ok);
    return ok && std::isfinite(number) ? Value(number / std::pow(100.0, percents)) : Value::errorVALUE();
}

static Value onlyText(Value value)
{
    return value.isString() ? value : Value(QString());
}

static QString grouped(const Call &call, Number number, int decimals, bool withSeparators)
{
    const Localization &locale = *call.settings()->locale();
    QString text = locale.formatNumber(roundDecimals(number, decimals, ::round) + 0.0, qBound(0, decimals, 30));
    return withSeparators ? text : text.remove(locale.thousandsSeparator());
}

static QString fixed(const Call &call, Number number, std::optional<int> decimals, std::optional<bool> withoutSeparators)
{
    return grouped(call, number, decimals.value_or(2), !withoutSeparators.value_or(false));
}

static QString money(const Call &call, Number number, std::optional<int> decimals)
{
    const Localization &locale = *call.settings()->locale();
    const int places = decimals.value_or(locale.monetaryDecimalPlaces());
    const Number rounded = roundDecimals(number, places, ::round) + 0.0;
    const QString amount = locale.formatMoney(std::abs(rounded), QString(), qBound(0, places, 30)).trimmed();
    const QString text = locale.positivePrefixCurrencySymbol() ? locale.currencySymbol() + amount : amount + ' ' + locale.currencySymbol();
    return rounded < 0.0 ? '-' + text : text;
}

static QString dollars(Number number, std::optional<int> decimals)
{
    const int places = decimals.value_or(2);
    const QString text = QLocale(QLocale::English, QLocale::UnitedStates).toString(std::abs(roundDecimals(number, places, ::round)), 'f', qBound(0, places, 30));
    return number < 0.0 ? "($" + text + ')' : '$' + text;
}

static Value text(const Call &call, Value value, QString format)
{
    return NumberCode(format, call.settings()).text(value, call.converter());
}

static Value bahtText(Number amount)
{
    static const char *const digits[] = {"ศูนย์", "หนึ่ง", "สอง", "สาม", "สี่", "ห้า", "หก", "เจ็ด", "แปด", "เก้า"};
    static const char *const places[] = {"", "สิบ", "ร้อย", "พัน", "หมื่น", "แสน"};
    if (std::abs(amount) >= 1e15)
        return Value::errorVALUE();

    const std::function<QString(qint64)> spelled = [&](qint64 number) {
        QString text;
        if (number >= 1000000)
            text = spelled(number / 1000000) + QString::fromUtf8("ล้าน");
        const QString rest = QString::number(number % 1000000);
        for (int i = 0; i < rest.length(); ++i) {
            const int digit = rest.at(i).digitValue();
            const int place = rest.length() - 1 - i;
            if (digit == 0)
                continue;
            if (place == 1 && digit <= 2)
                text += QString::fromUtf8(digit == 2 ? "ยี่" : "");
            else if (place == 0 && digit == 1 && number > 9)
                text += QString::fromUtf8("เอ็ด");
            else
                text += QString::fromUtf8(digits[digit]);
            text += QString::fromUtf8(places[place]);
        }
        return text;
    };
    const qint64 satang = std::llround(std::abs(amount) * 100.0);
    QString text = amount < 0.0 ? QString::fromUtf8("ลบ") : QString();
    if (satang >= 100)
        text += spelled(satang / 100) + QString::fromUtf8("บาท");
    else if (satang == 0)
        text += QString::fromUtf8(digits[0]) + QString::fromUtf8("บาท");
    text += satang % 100 == 0 ? QString::fromUtf8("ถ้วน") : spelled(satang % 100) + QString::fromUtf8("สตางค์");
    return Value(text);
}

Table textFunctions()
{
    return {
        entry<halfWidth>("ASC"),
        entry<bahtText>("BAHTTEXT", "COM.MICROSOFT.BAHTTEXT"),
        entry<character>("CHAR"),
        entry<clean>("CLEAN"),
        entry<code>("CODE"),
        entry<concatenate>("CONCAT", "COM.MICROSOFT.CONCAT"),
        entry<concatenate>("CONCATENATE"),
        entry<money>("DOLLAR"),
        entry<encodedUrl>("ENCODEURL", "COM.MICROSOFT.ENCODEURL"),
        entry<isExactly>("EXACT"),
        entry<find>("FIND"),
        entry<find>("FINDB"),
        entry<fixed>("FIXED"),
        entry<fullWidth>("JIS"),
        entry<left>("LEFT"),
        entry<left>("LEFTB"),
        entry<length>("LEN"),
        entry<length>("LENB"),
        entry<lower>("LOWER"),
        entry<middle>("MID"),
        entry<middle>("MIDB"),
        entry<numberValue>("NUMBERVALUE"),
        entry<proper>("PROPER"),
        entry<regularExpression>("REGEX", "ORG.LIBREOFFICE.REGEX"),
        entry<replace>("REPLACE"),
        entry<replace>("REPLACEB"),
        entry<repeat>("REPT"),
        entry<right>("RIGHT"),
        entry<right>("RIGHTB"),
        entry<search>("SEARCH"),
        entry<search>("SEARCHB"),
        entry<substitute>("SUBSTITUTE"),
        entry<onlyText>("T"),
        entry<text>("TEXT"),
        entry<join>("TEXTJOIN", "COM.MICROSOFT.TEXTJOIN"),
        entry<trim>("TRIM"),
        entry<unicodeCharacter>("UNICHAR"),
        entry<unicodeCode>("UNICODE"),
        entry<upper>("UPPER"),
        entry<dollars>("USDOLLAR", "COM.MICROSOFT.USDOLLAR"),
        entry<toNumber>("VALUE"),
    };
}
}
