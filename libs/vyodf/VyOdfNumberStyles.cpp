// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfNumberStyles.h"

#include "DatePattern.h"
#include "VyGenStyle.h"
#include "VyGenStyles.h"
#include "VyXmlElement.h"
#include "VyXmlNS.h"
#include "VyXmlWriter.h"

#include <QBuffer>
#include <QLocale>

#include <algorithm>

namespace
{
using Format = VyOdfNumberStyles::NumericStyleFormat;

/// Nobody shows more digits than this; a file may ask for any number.
constexpr int mostDigits = 30;

int digits(const VyXmlElement &element, const char *attribute, int defaultValue)
{
    bool ok = false;
    const int count = element.attributeNS(VyXmlNS::number, attribute).toInt(&ok);
    return ok ? qBound(0, count, mostDigits) : defaultValue;
}

// Patterns of numbers: "0", "0.00", "00000", "0.00E+00"; "#,##" in front of them groups thousands.

struct NumberPattern {
    bool grouping = false;
    int integerDigits = 0;
    int decimals = -1; // none given: as many as the number has
    int exponentDigits = 0;

    static NumberPattern fromString(const QString &pattern);
    static NumberPattern fromElement(const VyXmlElement &element);
    QString toString() const;
    void write(VyXmlWriter &writer, bool isAnyPercentage = false) const;

    /// Percentages without a number of decimals show up to this many. Programs that find none in the file show no number at all.
    static constexpr int decimalsOfPercentages = 2;
    bool isOfAnyPercentage(const VyXmlElement &element) const { return decimals == decimalsOfPercentages && element.attributeAnyNS("min-decimal-places") == "0"; }
};

NumberPattern NumberPattern::fromString(const QString &pattern)
{
    NumberPattern result;
    const int exponent = pattern.indexOf('E');
    const QString mantissa = pattern.left(exponent);
    const int point = mantissa.indexOf('.');
    const QString integers = mantissa.left(point);
    result.grouping = integers.contains(',');
    result.integerDigits = std::max(1, integers.count('0'));
    if (point >= 0)
        result.decimals = mantissa.mid(point).count('0') + mantissa.mid(point).count('#');
    if (exponent >= 0)
        result.exponentDigits = std::max(1, pattern.mid(exponent).count('0'));
    return result;
}

NumberPattern NumberPattern::fromElement(const VyXmlElement &element)
{
    NumberPattern result;
    result.grouping = element.attributeNS(VyXmlNS::number, "grouping") == "true";
    result.integerDigits = std::max(1, digits(element, "min-integer-digits", 1));
    result.decimals = digits(element, "decimal-places", digits(element, "min-decimal-places", -1));
    if (element.localName() == "scientific-number")
        result.exponentDigits = std::max(1, digits(element, "min-exponent-digits", 2));
    return result;
}

QString NumberPattern::toString() const
{
    QString pattern(integerDigits, '0');
    if (decimals >= 0)
        pattern += '.' + QString(decimals, '0');
    if (exponentDigits > 0)
        pattern += "E+" + QString(exponentDigits, '0');
    return pattern;
}

void NumberPattern::write(VyXmlWriter &writer, bool isAnyPercentage) const
{
    writer.startElement(exponentDigits > 0 ? "number:scientific-number" : "number:number");
    if (decimals >= 0)
        writer.addAttribute("number:decimal-places", decimals);
    if (isAnyPercentage) {
        writer.addAttribute("number:decimal-places", decimalsOfPercentages);
        writer.addAttribute("loext:min-decimal-places", 0);
    }
    writer.addAttribute("number:min-integer-digits", integerDigits);
    if (exponentDigits > 0)
        writer.addAttribute("number:min-exponent-digits", exponentDigits);
    if (grouping)
        writer.addAttribute("number:grouping", true);
    writer.endElement();
}

// Patterns of fractions: "# ?/4" has a fixed denominator, "# ??/??" one of two digits.

QString fractionPattern(const VyXmlElement &element)
{
    const int integerDigits = digits(element, "min-integer-digits", -1);
    const QString integers = integerDigits < 0 ? "" : (integerDigits == 0 ? "# " : "0 ");
    const QString numerator(std::max(1, digits(element, "min-numerator-digits", 1)), '?');
    bool isFixed = false;
    const int denominator = element.attributeNS(VyXmlNS::number, "denominator-value").toInt(&isFixed);
    const QString unknown(std::max(1, digits(element, "min-denominator-digits", 1)), '?');
    return integers + numerator + '/' + (isFixed && denominator > 0 ? QString::number(denominator) : unknown);
}

void writeFraction(const QString &pattern, VyXmlWriter &writer)
{
    const int slash = pattern.indexOf('/');
    const QString left = pattern.left(slash);
    const QString denominator = slash < 0 ? QString("?") : pattern.mid(slash + 1);
    writer.startElement("number:fraction");
    if (left.contains('#') || left.contains('0'))
        writer.addAttribute("number:min-integer-digits", left.contains('0') ? 1 : 0);
    writer.addAttribute("number:min-numerator-digits", std::max(1, left.count('?')));
    writer.addAttribute("number:min-denominator-digits", std::max(1, denominator.size()));
    if (denominator.toInt() > 0)
        writer.addAttribute("number:denominator-value", denominator.toInt());
    writer.endElement();
}

// Texts around a number. It is shown with one blank between itself and its prefix or suffix.

void takeBlankOff(Format &format)
{
    if (format.prefix.endsWith(' '))
        format.prefix.chop(1);
    if (format.suffix.startsWith(' '))
        format.suffix.remove(0, 1);
}

void takePercentSignOff(Format &format)
{
    QString &side = format.suffix.contains('%') ? format.suffix : format.prefix;
    const int sign = side.indexOf('%');
    if (sign >= 0)
        side.remove(sign, 1);
}

constexpr QChar currencySign = 0xA4;

void readNumber(const VyXmlElement &dataStyle, Format &format)
{
    bool isBehind = false;
    QString between; // the currency symbol and the number
    for (VyXmlElement part = dataStyle.firstChildElement(); !part.isNull(); part = part.nextSiblingElement()) {
        if (part.namespaceURI() != VyXmlNS::number)
            continue;
        const QString &name = part.localName();
        if (name == "text") {
            (isBehind ? format.suffix : format.prefix) += part.text();
            between = part.text();
        } else if (name == "currency-symbol") {
            format.currencySymbol = part.text();
            const QString languageOfAll = dataStyle.attributeNS(VyXmlNS::number, "language");
            if (format.currencySymbol.isEmpty() && !languageOfAll.isEmpty())
                format.currencySymbol = QLocale(languageOfAll + '_' + dataStyle.attributeNS(VyXmlNS::number, "country")).currencySymbol();
            const QString language = part.attributeNS(VyXmlNS::number, "language");
            if (!language.isEmpty())
                format.currencyLanguage = language + '-' + part.attributeNS(VyXmlNS::number, "country");
            format.symbolPlace = isBehind ? (between.isEmpty() ? "0" : "0 ") + QString(currencySign) : QString(currencySign);
            between.clear();
        } else if (name == "number" || name == "scientific-number") {
            NumberPattern pattern = NumberPattern::fromElement(part);
            if (format.type == VyOdfNumberStyles::Percentage && pattern.isOfAnyPercentage(part))
                pattern.decimals = -1;
            format.formatStr = pattern.toString();
            format.precision = pattern.decimals;
            format.thousandsSep = pattern.grouping;
            if (pattern.exponentDigits > 0)
                format.type = VyOdfNumberStyles::Scientific;
            if (!format.symbolPlace.isEmpty())
                format.symbolPlace += between.isEmpty() ? "0" : " 0";
            between.clear();
            isBehind = true;
        } else if (name == "fraction") {
            format.formatStr = fractionPattern(part);
            format.type = VyOdfNumberStyles::Fraction;
            isBehind = true;
        } else if (name == "boolean" || name == "text-content") {
            isBehind = true;
        }
    }
    if (format.type == VyOdfNumberStyles::Percentage)
        takePercentSignOff(format);
    for (const auto &[condition, style] : qAsConst(format.styleMaps)) {
        // What is left to this style are the negative numbers, and they show their own sign.
        if (QString(condition).remove(' ') == "value()>=0" && format.prefix.startsWith('-'))
            format.prefix.remove(0, 1);
    }
    takeBlankOff(format);
}

/// The parts of a data style, with texts between them.
class DataStyleWriter
{
public:
    DataStyleWriter(const QString &prefix, const QString &suffix)
        : m_prefix(prefix)
        , m_suffix(suffix)
        , m_writer(&m_buffer)
    {
        if (!prefix.isEmpty())
            addText(prefix.endsWith('-') || prefix.endsWith('+') ? prefix : prefix + ' ');
    }

    /// Neighbouring texts become one: the document format allows no two in a row.
    void addText(const QString &text) { m_text += text; }
    VyXmlWriter &beginPart()
    {
        if (!m_text.isEmpty()) {
            m_writer.startElement("number:text");
            m_writer.addTextNode(m_text);
            m_writer.endElement();
            m_text.clear();
        }
        return m_writer;
    }

    QString insertInto(VyGenStyles &styles, VyGenStyle style)
    {
        if (!m_suffix.isEmpty())
            addText(' ' + m_suffix);
        beginPart();
        style.addChildElement("number", QString::fromUtf8(m_buffer.data()));
        if (!m_prefix.isEmpty())
            style.addAttribute("orvanta:prefix", m_prefix);
        if (!m_suffix.isEmpty())
            style.addAttribute("orvanta:suffix", m_suffix);
        return styles.insert(style, "N");
    }

private:
    const QString m_prefix;
    const QString m_suffix;
    QString m_text;
    QBuffer m_buffer;
    VyXmlWriter m_writer;
};

QString saveDate(VyGenStyles &styles, VyGenStyle style, const QString &pattern, bool localeFormat, const QString &prefix, const QString &suffix)
{
    DataStyleWriter writer(prefix, suffix);
    const QString letters = localeFormat ? DatePattern::fromLocaleFormat(pattern) : pattern;
    for (const DatePattern::Part &part : DatePattern::split(letters)) {
        if (part.isText())
            writer.addText(part.text);
        else
            part.write(writer.beginPart());
    }
    return writer.insertInto(styles, style);
}
}

Format VyOdfNumberStyles::loadOdfNumberStyle(const VyXmlElement &dataStyle)
{
    static constexpr struct {
        const char *element;
        Format type;
        // clang-format off
    } types[] = {
        {"number-style", Number}, {"currency-style", Currency}, {"percentage-style", Percentage}, {"date-style", Date},
        {"time-style", Time},     {"boolean-style", Boolean},   {"text-style", Text},
    };
    // clang-format on
    NumericStyleFormat format;
    for (const auto &entry : types) {
        if (dataStyle.is(VyXmlNS::number, entry.element))
            format.type = entry.type;
    }
    for (VyXmlElement map = dataStyle.firstChildElement(); !map.isNull(); map = map.nextSiblingElement()) {
        if (map.is(VyXmlNS::style, "map"))
            format.styleMaps << qMakePair(map.attributeNS(VyXmlNS::style, "condition"), map.attributeNS(VyXmlNS::style, "apply-style-name"));
    }

    const QString prefix = dataStyle.attributeNS(VyXmlNS::orvanta, "prefix");
    const QString suffix = dataStyle.attributeNS(VyXmlNS::orvanta, "suffix");
    if (format.type == Date || format.type == Time) {
        format.elapsed = dataStyle.attributeNS(VyXmlNS::number, "truncate-on-overflow") == "false";
        format.formatStr = DatePattern::fromStyle(dataStyle, prefix, suffix, format.elapsed);
    } else {
        readNumber(dataStyle, format);
    }
    // Only the suite's own styles say where a text ends and a prefix begins.
    if (!prefix.isNull() || !suffix.isNull()) {
        format.prefix = prefix;
        format.suffix = suffix;
    }
    return format;
}

QString VyOdfNumberStyles::saveOdfNumberStyle(VyGenStyles &styles, const QString &pattern, const QString &prefix, const QString &suffix, bool thousandsSep)
{
    DataStyleWriter writer(prefix, suffix);
    NumberPattern number = NumberPattern::fromString(pattern);
    number.grouping = number.grouping || thousandsSep;
    if (!pattern.isEmpty()) // else a format that shows its text in place of the number
        number.write(writer.beginPart());
    return writer.insertInto(styles, VyGenStyle(number.exponentDigits > 0 ? VyGenStyle::ScientificStyle : VyGenStyle::NumberStyle));
}

QString VyOdfNumberStyles::saveOdfScientificStyle(VyGenStyles &styles, const QString &pattern, const QString &prefix, const QString &suffix, bool thousandsSep)
{
    return saveOdfNumberStyle(styles, pattern.contains('E') ? pattern : QString(pattern + "E+00"), prefix, suffix, thousandsSep);
}

QString VyOdfNumberStyles::saveOdfCurrencyStyle(VyGenStyles &styles, const QString &pattern, const QString &symbol, const QString &prefix, const QString &suffix)
{
    return saveOdfCurrencyStyleOf(QString(), styles, pattern, symbol, prefix, suffix);
}

QString VyOdfNumberStyles::saveOdfCurrencyStyleOf(const QString &language, VyGenStyles &styles, const QString &pattern, const QString &symbol,
                                                  const QString &prefix, const QString &suffix)
{
    DataStyleWriter writer(prefix, suffix);
    const auto writeSymbol = [&] {
        VyXmlWriter &part = writer.beginPart();
        part.startElement("number:currency-symbol");
        if (!language.isEmpty()) {
            part.addAttribute("number:language", language.section('-', 0, 0));
            part.addAttribute("number:country", language.section('-', 1));
        }
        part.addTextNode(symbol);
        part.endElement();
    };
    const bool isPlaced = pattern.contains(currencySign);
    const bool isInFront = isPlaced ? pattern.startsWith(currencySign) : QLocale().toCurrencyString(1.0, "$").startsWith('$');
    const bool hasBlank = isPlaced ? pattern.contains(' ') : !isInFront || (!symbol.isEmpty() && symbol.back().isLetter());
    if (!symbol.isEmpty() && isInFront) {
        writeSymbol();
        if (hasBlank)
            writer.addText(" ");
    }
    NumberPattern::fromString(pattern).write(writer.beginPart());
    if (!symbol.isEmpty() && !isInFront) {
        if (hasBlank)
            writer.addText(" ");
        writeSymbol();
    }
    return writer.insertInto(styles, VyGenStyle(VyGenStyle::CurrencyStyle));
}

QString VyOdfNumberStyles::saveOdfPercentageStyle(VyGenStyles &styles, const QString &pattern, const QString &prefix, const QString &suffix)
{
    DataStyleWriter writer(prefix, suffix);
    const NumberPattern number = NumberPattern::fromString(pattern);
    number.write(writer.beginPart(), number.decimals < 0);
    writer.addText("%");
    return writer.insertInto(styles, VyGenStyle(VyGenStyle::PercentageStyle));
}

QString VyOdfNumberStyles::saveOdfDateStyle(VyGenStyles &styles, const QString &pattern, bool localeFormat, const QString &prefix, const QString &suffix)
{
    return saveDate(styles, VyGenStyle(VyGenStyle::DateStyle), pattern, localeFormat, prefix, suffix);
}

QString VyOdfNumberStyles::saveOdfTimeStyle(VyGenStyles &styles, const QString &pattern, bool localeFormat, const QString &prefix, const QString &suffix)
{
    if (DatePattern::isElapsed(pattern))
        return saveOdfDurationStyle(styles, pattern, prefix, suffix);
    return saveDate(styles, VyGenStyle(VyGenStyle::TimeStyle), pattern, localeFormat, prefix, suffix);
}

QString VyOdfNumberStyles::saveOdfDurationStyle(VyGenStyles &styles, const QString &pattern, const QString &prefix, const QString &suffix)
{
    VyGenStyle style(VyGenStyle::TimeStyle);
    style.addAttribute("number:truncate-on-overflow", false);
    return saveDate(styles, style, pattern, false, prefix, suffix);
}

QString VyOdfNumberStyles::saveOdfFractionStyle(VyGenStyles &styles, const QString &pattern, const QString &prefix, const QString &suffix)
{
    DataStyleWriter writer(prefix, suffix);
    writeFraction(pattern, writer.beginPart());
    return writer.insertInto(styles, VyGenStyle(VyGenStyle::FractionStyle));
}
