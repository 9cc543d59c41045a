// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FormatSections.h"

#include "CalculationSettings.h"
#include "ConditionText.h"
#include "Localization.h"
#include "Style.h"
#include "StyleNumberFormat.h"
#include "Value.h"
#include "ValueFormatter.h"

#include <DatePattern.h>
#include <VyGenStyle.h>
#include <VyGenStyles.h>
#include <VyOdfStylesReader.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>

#include <QDomDocument>
#include <QMap>
#include <QRegularExpression>

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon
{
namespace
{
// clang-format off
constexpr struct { const char *element; VyGenStyle::Type type; } dataStyles[] = {
    {"number-style", VyGenStyle::NumberStyle},         {"currency-style", VyGenStyle::CurrencyStyle}, {"date-style", VyGenStyle::DateStyle},
    {"percentage-style", VyGenStyle::PercentageStyle}, {"time-style", VyGenStyle::TimeStyle},         {"text-style", VyGenStyle::TextDataStyle},
    {"boolean-style", VyGenStyle::BooleanStyle},
};
// clang-format on

template<class Visit>
void forEachPart(const VyXmlElement &style, Visit visit)
{
    for (VyXmlElement part = style.firstChildElement(); !part.isNull(); part = part.nextSiblingElement()) {
        if (!part.is(VyXmlNS::style, "map"))
            visit(part);
    }
}

int intOf(const VyXmlElement &element, const char *attribute, int otherwise)
{
    bool isNumber = false;
    const int number = element.attributeAnyNS(attribute).toInt(&isNumber);
    return isNumber ? number : otherwise;
}

bool showsDate(const VyXmlElement &style)
{
    return style.is(VyXmlNS::number, "date-style") || style.is(VyXmlNS::number, "time-style");
}

/// The decimals of the seconds in a time.
int secondDecimals(const VyXmlElement &style)
{
    return qBound(0, intOf(VyXml::namedItemNS(style, VyXmlNS::number, "seconds"), "decimal-places", 0), 3);
}

QLocale languageOf(const VyXmlElement &style)
{
    return QLocale(style.attributeNS(VyXmlNS::number, "language") + '_' + style.attributeNS(VyXmlNS::number, "country"));
}

/// Whether months, days or their halves stand there in a language that the format names.
bool hasForeignNames(const VyXmlElement &date)
{
    bool hasNames = false;
    forEachPart(date, [&](const VyXmlElement &part) {
        hasNames |= part.localName() == "day-of-week" || part.localName() == "am-pm" || part.attributeNS(VyXmlNS::number, "textual") == "true";
    });
    return hasNames && date.hasAttributeNS(VyXmlNS::number, "language");
}

/// Whether it shows what no letter of a pattern stands for.
bool exceedsPatterns(const VyXmlElement &date)
{
    bool result = false;
    forEachPart(date, [&](const VyXmlElement &part) {
        const QString &name = part.localName();
        result |= name == "quarter" || name == "week-of-year" || name == "era" || part.hasAttributeNS(VyXmlNS::number, "calendar");
    });
    return result;
}

/// The same style with the quarter and the week of this day as texts.
VyXmlDocument withTextsFor(const QDate &day, const VyXmlElement &style)
{
    static const QRegularExpression quarter("<number:quarter[^>]*/>");
    static const QRegularExpression week("<number:week-of-year[^>]*/>");
    QString markup = QString::fromUtf8(VyXml::toXml(style));
    markup.replace(quarter, QString("<number:text>Q%1</number:text>").arg((day.month() + 2) / 3));
    markup.replace(week, QString("<number:text>%1</number:text>").arg(day.weekNumber()));
    VyXmlDocument document;
    document.setContent(markup);
    return document;
}

/// One of those that people can choose.
bool hasUsualDenominator(const VyXmlElement &fraction)
{
    const QString pattern = VyOdfNumberStyles::loadOdfNumberStyle(fraction).formatStr;
    return Style::fractionType(pattern) != Format::FractionThreeDigits || pattern.endsWith("/\?\?\?");
}

/// Whether the attributes of a style say all of a format without sections.
bool isPlain(const VyXmlElement &style)
{
    if (style.hasAttributeNS(VyXmlNS::number, "language") || style.hasAttributeNS(VyXmlNS::number, "transliteration-format") || style.attributeNS(VyXmlNS::number, "automatic-order") == "true")
        return false;
    if (showsDate(style))
        return secondDecimals(style) == 0 && !exceedsPatterns(style);
    if (style.is(VyXmlNS::number, "boolean-style"))
        return false;
    if (style.hasAttributeNS(VyXmlNS::orvanta, "prefix") || style.hasAttributeNS(VyXmlNS::orvanta, "suffix"))
        return true;
    const bool isMoney = style.is(VyXmlNS::number, "currency-style");
    const bool isPercentage = style.is(VyXmlNS::number, "percentage-style");
    bool result = true;
    bool isBehindPart = false;
    bool endsWithBlank = false;
    forEachPart(style, [&](const VyXmlElement &part) {
        endsWithBlank = part.text() == " ";
        if (part.localName() == "text")
            result &= part.text().isEmpty() || (isMoney && isBehindPart && endsWithBlank) || (isPercentage && part.text() == "%");
        else if (part.localName() == "scientific-number")
            result &= intOf(part, "min-exponent-digits", 2) == 2 && intOf(part, "exponent-interval", 1) == 1;
        else if (part.localName() == "fill-character")
            result = false;
        else if (part.localName() == "fraction")
            result &= part.hasAttributeNS(VyXmlNS::number, "min-integer-digits") && part.attributeNS(VyXmlNS::number, "grouping") != "true" && hasUsualDenominator(style);
        else if (part.is(VyXmlNS::number, "number")) {
            const int decimals = intOf(part, "decimal-places", 0), shown = intOf(part, "min-decimal-places", decimals);
            result &= part.firstChildElement().isNull() && !part.hasAttributeNS(VyXmlNS::number, "display-factor")
                && !part.hasAttributeNS(VyXmlNS::number, "decimal-replacement") && intOf(part, "min-integer-digits", 1) > 0
                && (shown == decimals || (isPercentage && decimals == 2 && shown == 0));
        }
        isBehindPart = true;
    });
    return result && !endsWithBlank;
}

QColor textColor(const VyXmlElement &style)
{
    return QColor(VyXml::namedItemNS(style, VyXmlNS::style, "text-properties").attributeNS(VyXmlNS::fo, "color"));
}

/// Shows the magnitude of numbers; signs are seen to by the format as a whole.
class SectionText
{
public:
    SectionText(const VyXmlElement &style, const ValueFormatter &formatter, int fillings = 0)
        : m_style(style), m_formatter(formatter), m_fillings(fillings) { }

    QString write(const Value &value)
    {
        if (showsDate(m_style) && exceedsPatterns(m_style)) {
            const VyXmlDocument style = withTextsFor(value.asDate(m_formatter.settings()), m_style);
            return SectionText(style.documentElement(), m_formatter).date(value);
        }
        if (showsDate(m_style))
            return date(value);
        forEachPart(m_style, [&](const VyXmlElement &part) {
            const QString &name = part.localName();
            if (name == "currency-symbol")
                m_text += currencySymbol(part);
            else if (name == "text")
                m_text += part.text();
            else if (name == "fill-character")
                m_text += part.text().repeated(m_fillings);
            else if (name == "number" && !value.isString())
                m_text += number(part, value.asFloat());
            else if (name == "scientific-number" && !value.isString())
                m_text += scientific(part, value.asFloat());
            else if (name == "fraction" && !value.isString())
                m_text += fraction(value);
            else if (name == "boolean" && value.isNumber())
                m_text += plain(Value(value.asFloat() != 0), Format::Generic, -1);
            else if (name == "text-content" || name == "boolean" || name == "number" || name == "scientific-number" || name == "fraction")
                m_text += plain(value.isString() || value.isBoolean() ? value : Value(std::abs(value.asFloat())), Format::Generic, -1);
        });
        return m_text;
    }

    /// "-0" is no number.
    bool isZero() const { return m_isZero; }

private:
    QString plain(const Value &value, Format::Type type, int decimals, const QString &pattern = QString(), bool grouping = false) const
    {
        return m_formatter.formatText(value, type, decimals, FloatFormat::NegativeSigned, QString(), QString(), QString(), pattern, grouping).asString();
    }

    QString date(const Value &value) const
    {
        if (hasForeignNames(m_style)) {
            const QString pattern = VyOdfNumberStyles::loadOdfNumberStyle(m_style).formatStr;
            return ValueFormatter::byFormatString(value.asDateTime(m_formatter.settings()), pattern, languageOf(m_style));
        }
        if (m_style.attributeNS(VyXmlNS::number, "automatic-order") == "true" && !m_style.hasAttributeNS(VyXmlNS::number, "language"))
            return plain(value, Format::Date1, -1, inOwnOrder(VyOdfNumberStyles::loadOdfNumberStyle(m_style).formatStr));
        Style style;
        const VyOdfNumberStyles::NumericStyleFormat format = VyOdfNumberStyles::loadOdfNumberStyle(m_style);
        loadNumberFormat(style, format, m_style);
        const int decimals = secondDecimals(m_style);
        if (decimals == 0)
            return plain(value, style.formatType(), style.precision(), style.customFormat());

        const double scale = std::pow(10.0, decimals);
        const qint64 parts = std::llround(value.asFloat() * 86400 * scale);
        const Value rounded(double(parts) / scale / 86400);
        const int behindSeconds = format.formatStr.lastIndexOf('s') + 1;
        const auto part = [&](const QString &letters, Format::Type type) { return letters.isEmpty() ? QString() : plain(rounded, type, -1, letters); };
        const QString fraction = QString::number(std::abs(parts) % qint64(scale)).rightJustified(decimals, '0');
        return part(format.formatStr.left(behindSeconds), format.elapsed ? style.formatType() : Format::Time) + m_formatter.settings()->locale()->decimalSymbol()
            + fraction + part(format.formatStr.mid(behindSeconds), Format::Time);
    }

    /// A numeric date as the reader writes it, with as long a year as the pattern has.
    QString inOwnOrder(QString pattern) const
    {
        static const QRegularExpression date("(?<![dMy])(d{1,2}|M{1,2}|y{2,4})([^a-zA-Z])(d{1,2}|M{1,2}|y{2,4})\\2(d{1,2}|M{1,2}|y{2,4})(?![dMy])");
        static const QRegularExpression year("y+");
        const QRegularExpressionMatch found = date.match(pattern);
        if (found.hasMatch()) {
            QString own = DatePattern::fromLocaleFormat(m_formatter.settings()->locale()->dateFormatShort());
            own.replace(year, year.match(found.captured()).captured());
            pattern.replace(found.capturedStart(), found.capturedLength(), own);
        }
        return pattern;
    }

    QString fraction(const Value &value) const
    {
        const QString pattern = VyOdfNumberStyles::loadOdfNumberStyle(m_style).formatStr;
        return plain(Value(std::abs(value.asFloat())), Style::fractionType(pattern), -1, pattern);
    }

    /// With the separators of the language that the format names.
    QString translated(QString number) const
    {
        if (!m_style.hasAttributeNS(VyXmlNS::number, "language"))
            return number;
        const QLocale language = languageOf(m_style);
        const Localization *locale = m_formatter.settings()->locale();
        for (QChar &c : number) {
            if (c == locale->decimalSymbol())
                c = language.decimalPoint();
            else if (c == locale->thousandsSeparator())
                c = language.groupSeparator();
        }
        return number;
    }

    /// "12.3E+3": exponents that are multiples of the interval.
    QString withExponentsOf(int interval, double value, int decimals) const
    {
        int exponent = int(std::floor(std::log10(value) / interval)) * interval;
        const double unit = std::pow(10, -std::max(decimals, 0));
        if (std::round(value / std::pow(10, exponent) / unit) * unit >= std::pow(10, interval)) // 999.96 with one decimal
            exponent += interval;
        return plain(Value(value / std::pow(10, exponent)), Format::Number, decimals) + (exponent < 0 ? "E-" : "E+") + QString::number(std::abs(exponent));
    }

    QString scientific(const VyXmlElement &part, double value) const
    {
        const int decimals = intOf(part, "decimal-places", -1), interval = qBound(1, intOf(part, "exponent-interval", 1), 9);
        QString text = plain(Value(std::abs(value)), Format::Scientific, decimals);
        if (interval > 1 && value != 0)
            text = withExponentsOf(interval, std::abs(value), decimals);
        const int exponentAt = text.indexOf('E') + 2;
        const int digits = qBound(1, intOf(part, "min-exponent-digits", 2), 9);
        while (text.size() - exponentAt > digits && text.at(exponentAt) == '0')
            text.remove(exponentAt, 1);
        return translated(text.insert(exponentAt, QString(std::max(0, digits - (text.size() - exponentAt)), '0')));
    }

    /// None is that of the language that the format names, else the reader's.
    QString currencySymbol(const VyXmlElement &part) const
    {
        const QString symbol = part.text().isEmpty() ? VyOdfNumberStyles::loadOdfNumberStyle(m_style).currencySymbol : part.text();
        return symbol.isEmpty() ? m_formatter.settings()->locale()->currencySymbol() : symbol;
    }

    QString number(const VyXmlElement &part, double value)
    {
        const QString replacement = part.attributeNS(VyXmlNS::number, "decimal-replacement"); // "5.--"
        const int usual = replacement.isEmpty() ? intOf(part, "min-decimal-places", -1) : replacement.size();
        const int decimals = std::min(intOf(part, "decimal-places", usual), 30);
        const int integers = qBound(1, intOf(part, "min-integer-digits", 1), 30);
        const double factor = part.attributeNS(VyXmlNS::number, "display-factor", "1").toDouble();
        value = std::abs(value) * (m_style.is(VyXmlNS::number, "percentage-style") ? 100 : 1) / (factor > 0 ? factor : 1);

        const bool isGrouped = part.attributeNS(VyXmlNS::number, "grouping") == "true";
        const QString zeros = (isGrouped ? "0," : "0") + QString(integers - 1, '0');
        const QString pattern = integers > 1 ? zeros + (decimals > 0 ? '.' + QString(decimals, '0') : QString()) : QString();
        QString text = plain(Value(value), Format::Number, decimals, pattern, isGrouped);
        m_isZero = std::none_of(text.cbegin(), text.cend(), [](QChar c) { return c.isDigit() && c != '0'; });

        const QString point = m_formatter.settings()->locale()->decimalSymbol();
        int pointAt = text.indexOf(point);
        if (pointAt >= 0 && !replacement.isEmpty()) {
            if (text.endsWith(point + QString(decimals, '0')))
                text.replace(pointAt + point.size(), decimals, replacement);
        } else if (pointAt >= 0) {
            for (int optional = decimals - intOf(part, "min-decimal-places", decimals); optional > 0 && text.endsWith('0'); --optional)
                text.chop(1);
            if (text.endsWith(point))
                text.chop(point.size());
        } else {
            pointAt = text.size();
        }
        if (intOf(part, "min-integer-digits", 1) == 0 && pointAt == 1 && text.startsWith('0')) {
            text.remove(0, 1);
            pointAt = 0;
        }

        text = translated(text);
        QMultiMap<int, QString> embedded; // by their distance from the decimal point
        for (VyXmlElement sign = part.firstChildElement(); !sign.isNull(); sign = sign.nextSiblingElement())
            embedded.insert(intOf(sign, "position", 0), sign.text());
        for (auto sign = embedded.cbegin(); sign != embedded.cend(); ++sign) {
            if (sign.key() >= 0 && sign.key() <= pointAt)
                text.insert(pointAt - sign.key(), sign.value());
        }
        return text;
    }

    const VyXmlElement m_style;
    const ValueFormatter &m_formatter;
    const int m_fillings;
    QString m_text;
    bool m_isZero = false;
};

bool holds(QString condition, double number)
{
    condition.remove(' ').remove("value()");
    const Conditional::Type comparison = ConditionText::takeSign(condition);
    const double bound = condition.toDouble();
    switch (comparison) {
    case Conditional::Equal: return number == bound;
    case Conditional::NotEqual: return number != bound;
    case Conditional::Greater: return number > bound;
    case Conditional::Less: return number < bound;
    case Conditional::GreaterOrEqual: return number >= bound;
    case Conditional::LessOrEqual: return number <= bound;
    default: return false;
    }
}
}

FormatSections::FormatSections(const QString &markup)
{
    VyXmlDocument document;
    if (!document.setContent(markup))
        return;
    const VyXmlElement sections = document.documentElement();
    const VyXmlElement last = sections.firstChildElement();
    VyXmlElement applied = last.nextSiblingElement();
    for (VyXmlElement map = last.firstChildElement(); !map.isNull(); map = map.nextSiblingElement()) {
        if (!map.is(VyXmlNS::style, "map") || applied.isNull())
            continue;
        m_sections.append({map.attributeNS(VyXmlNS::style, "condition"), applied});
        applied = applied.nextSiblingElement();
    }
    if (!last.isNull())
        m_sections.append({QString(), last});
}

/// Calls `change` for each number.
template<class Change>
static QString changed(const QString &markup, Change change)
{
    QDomDocument document;
    document.setContent(markup, true);
    bool hasNumbers = false;
    for (QDomElement style = document.documentElement().firstChildElement(); !style.isNull(); style = style.nextSiblingElement()) {
        for (QDomElement part = style.firstChildElement(); !part.isNull(); part = part.nextSiblingElement()) {
            if (part.localName() != "number" && part.localName() != "scientific-number")
                continue;
            hasNumbers = true;
            change(part);
            break;
        }
    }
    return hasNumbers ? QString::fromUtf8(VyXml::toXml(document.documentElement())) : QString();
}

QString FormatSections::withDecimals(const QString &markup, int decimals)
{
    return changed(markup, [&](QDomElement &number) {
        for (const char *attribute : {"decimal-places", "min-decimal-places"})
            number.setAttributeNS(VyXmlNS::number, QString("number:") + attribute, decimals);
        number.removeAttributeNS(VyXmlNS::number, "decimal-replacement");
    });
}

QString FormatSections::withGrouping(const QString &markup, bool isGrouped)
{
    return changed(markup, [&](QDomElement &number) { number.setAttributeNS(VyXmlNS::number, "number:grouping", isGrouped ? "true" : "false"); });
}

/// Among the texts on one side of a number. False if the former words aren't there.
static bool replaceWords(const QDomElement &number, QDomElement (QDomElement::*next)(const QString &) const, const QString &former, const QString &words)
{
    for (QDomElement part = (number.*next)(QString()); !former.isEmpty() && !part.isNull(); part = (part.*next)(QString())) {
        const QString text = part.localName() == "text" ? part.text() : QString();
        if (!text.contains(former))
            continue;
        while (part.hasChildNodes())
            part.removeChild(part.firstChild());
        part.appendChild(part.ownerDocument().createTextNode(QString(text).replace(former, words)));
        return true;
    }
    return false;
}

static QDomElement textElement(QDomDocument document, const QString &text)
{
    QDomElement element = document.createElementNS(VyXmlNS::number, "number:text");
    element.appendChild(document.createTextNode(text));
    return element;
}

QString FormatSections::withPrefix(const QString &markup, const QString &former, const QString &prefix)
{
    return changed(markup, [&](QDomElement &number) {
        if (!replaceWords(number, &QDomElement::previousSiblingElement, former, prefix) && !prefix.isEmpty())
            number.parentNode().insertBefore(textElement(number.ownerDocument(), prefix + ' '), number);
    });
}

QString FormatSections::withPostfix(const QString &markup, const QString &former, const QString &postfix)
{
    return changed(markup, [&](QDomElement &number) {
        if (!replaceWords(number, &QDomElement::nextSiblingElement, former, postfix) && !postfix.isEmpty())
            number.parentNode().insertAfter(textElement(number.ownerDocument(), ' ' + postfix), number);
    });
}

QString FormatSections::markupOf(const VyOdfStylesReader &reader, const QString &dataStyle)
{
    const auto &formats = reader.dataFormats();
    const auto &[format, element] = *formats.constFind(dataStyle);
    if (format.styleMaps.isEmpty() && isPlain(element))
        return QString();

    QByteArray markup = VyXml::toXml(element);
    for (const auto &map : format.styleMaps) {
        const auto applied = formats.constFind(map.second);
        if (applied == formats.constEnd() || !applied->first.styleMaps.isEmpty())
            return QString(); // no format that anybody could show
        markup += VyXml::toXml(applied->second);
    }
    return "<sections>" + QString::fromUtf8(markup) + "</sections>";
}

bool FormatSections::isNegativeOf(const VyXmlElement &positive, const VyXmlElement &negative, bool *hasMinus)
{
    const auto partsOf = [](const VyXmlElement &style) {
        QList<QByteArray> parts;
        forEachPart(style, [&](const VyXmlElement &part) {
            if (part.namespaceURI() != VyXmlNS::style)
                parts += part.localName() == "text" ? part.text().toUtf8() : VyXml::toXml(part);
        });
        return parts;
    };
    QList<QByteArray> parts = partsOf(negative);
    *hasMinus = !parts.isEmpty() && parts.first().endsWith('-'); // maybe behind a prefix
    if (*hasMinus)
        parts.first().chop(1);
    if (!parts.isEmpty() && parts.first().isEmpty())
        parts.removeFirst();
    const QColor color = textColor(negative);
    return parts == partsOf(positive) && isPlain(positive) && !textColor(positive).isValid() && (!color.isValid() || color == QColor(Qt::red));
}

int FormatSections::sectionFor(double number) const
{
    const auto section = std::find_if(m_sections.cbegin(), m_sections.cend() - 1, [number](const Section &s) { return holds(s.condition, number); });
    return int(section - m_sections.cbegin());
}

/// Texts need a section of their own.
bool FormatSections::isFor(const Value &value) const
{
    return !m_sections.isEmpty() && (value.isNumber() || (value.isString() && m_sections.last().style.is(VyXmlNS::number, "text-style")));
}

const VyXmlElement &FormatSections::styleFor(const Value &value) const
{
    return m_sections[value.isNumber() ? sectionFor(value.asFloat()) : m_sections.size() - 1].style;
}

QString FormatSections::text(const Value &value, const ValueFormatter &formatter, int fillings) const
{
    if (value.isArray())
        return text(value.element(0, 0), formatter, fillings);
    if (value.isComplex() || !isFor(value))
        return formatter.formatText(value, Format::Generic).asString();

    SectionText section(styleFor(value), formatter, fillings);
    const QString text = section.write(value);
    const bool isNumber = !showsDate(styleFor(value)) && !styleFor(value).is(VyXmlNS::number, "boolean-style");
    if (value.isString() || value.asFloat() >= 0 || section.isZero() || !isNumber)
        return text;
    // A section for all negative numbers and no others brings their sign itself: "-5", "(5)".
    const int chosen = sectionFor(value.asFloat());
    const bool isForAllNegatives = chosen == sectionFor(-std::numeric_limits<double>::min());
    const bool isForNegatives = isForAllNegatives && chosen != sectionFor(-value.asFloat()) && chosen != sectionFor(0);
    return isForNegatives ? text : '-' + text;
}

QColor FormatSections::color(const Value &value) const
{
    return isFor(value) ? textColor(styleFor(value)) : QColor();
}

QString FormatSections::saveOdf(VyGenStyles &styles) const
{
    QString name;
    QList<QMap<QString, QString>> maps;
    for (const Section &section : m_sections) {
        const auto kind = std::find_if(std::begin(dataStyles), std::end(dataStyles), [&](const auto &k) { return section.style.localName() == k.element; });
        VyGenStyle style(kind == std::end(dataStyles) ? VyGenStyle::NumberStyle : kind->type);
        for (const char *attribute : {"language", "country", "title", "automatic-order", "format-source", "truncate-on-overflow", "transliteration-format",
                                      "transliteration-language", "transliteration-country", "transliteration-style"}) {
            if (section.style.hasAttributeNS(VyXmlNS::number, attribute))
                style.addAttribute(QByteArray("number:") + attribute, section.style.attributeNS(VyXmlNS::number, attribute));
        }
        int place = 0;
        forEachPart(section.style, [&](const VyXmlElement &part) { style.addChildElement(QString::number(++place), QString::fromUtf8(VyXml::toXml(part))); });
        if (section.condition.isEmpty()) {
            for (const auto &map : qAsConst(maps))
                style.addStyleMap(map);
        }
        name = styles.insert(style, "N");
        maps.append({{"style:condition", section.condition}, {"style:apply-style-name", name}});
    }
    return name;
}
}
