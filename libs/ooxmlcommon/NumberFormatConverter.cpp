// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NumberFormatConverter.h"

#include <NumberFormatTokens.h>

#include <MarkupBuffer.h>
#include <optional>
#include <utility>
#include <Utils.h>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>

namespace
{
using Token = NumberFormatToken;

/// How a run of digit marks is to be read.
struct Digits {
    // integer, decimals and exponent count zeros; numerator and denominator count question marks
    // before and after the slash. fixedDenominator is a number written out, 16 in "# ?/16", and is
    // capped at 100000 with each digit so that a long one can't overflow.
    int integer = 0, decimals = 0, exponent = 0, numerator = 0, denominator = 0, fixedDenominator = 0;
    int optionalDecimals = 0; ///< shown when they are no zeros
    // "0.0,," gives 2.
    int thousands = 0; ///< how often the number is divided by 1000
    int places = 0; ///< before the point: "##0.0E+0" has exponents of 3, 6, 9 …
    bool grouping = false, point = false, fraction = false, scientific = false;
    bool whole = false; ///< has a place of its own before the fraction: "1 7/9", not "16/9"

    // Goes from left to right, since a point, an E or a slash changes what the marks after it
    // mean.
    explicit Digits(const QString &run)
    {
        // The first branch that fits takes the mark, so their order counts. "0.0##" ends with one
        // decimal and two optional ones; in "0.#0" the last zero turns the optional one before it
        // into a fixed one, which makes two decimals.
        for (int i = 0; i < run.size(); ++i) {
            const QChar c = run[i];
            // Stops at the point or the E: "##0.0E+0" has 3.
            if (!point && !scientific && (c == '#' || c == '0'))
                ++places;
            if (!fraction && (c == '#' || c == '0'))
                whole = true;
            // In "#,##0," the first comma groups the digits, while the last one divides by 1000.
            if (c == ',' && endsDigits(run, i))
                ++thousands;
            else if (c == ',')
                grouping = true;
            else if (point && !scientific && (c == '#' || c == '?'))
                ++optionalDecimals;
            else if (c == '.')
                point = true;
            else if (c == 'E' || c == 'e')
                scientific = true;
            else if (c == '/')
                fraction = true;
            else if (c == '?')
                ++(fraction ? denominator : numerator);
            else if (c == '0' && scientific)
                ++exponent;
            else if (c == '0' && point && !fraction)
                decimals += std::exchange(optionalDecimals, 0) + 1; // those before it are shown, too
            else if (c == '0' && !fraction)
                ++integer;
            else if (c.isDigit())
                fixedDenominator = qMin(fixedDenominator * 10 + c.digitValue(), 100000);
        }
    }

private:
    /// Whether nothing but further commas stands between this one and the point or the end.
    static bool endsDigits(const QString &run, int comma)
    {
        // Steps over the whole group of commas, so that each of the two in "0,,.0" counts.
        while (comma < run.size() && run[comma] == ',')
            ++comma;
        return comma == run.size() || run[comma] == '.';
    }
};

/// Writes the elements of one section and finds out what kind of style they make.
class SectionWriter
{
public:
    /// False when the code mixes what can't stand together, a date with a percentage for example.
    bool write(const NumberFormatSection &section);
    void writeMap(const QString &condition, const QString &styleName);
    VyGenStyle style();

    void makeNumberStyle();

private:
    using Kind = VyGenStyle::Type;
    // The kind until a token settles it. convert() returns the same value when there is no style
    // to make.
    static constexpr Kind undecided = NumberFormatConverter::noNumberStyle;

    bool become(Kind kind, std::initializer_list<Kind> from);
    bool writeToken(const NumberFormatSection &section, int &index);
    bool writeDigits(const NumberFormatSection &section, int &index);
    void writeNumber(const Digits &digits, const QVector<QPair<int, QString>> &embedded);
    bool writeDatePart(const NumberFormatSection &section, int &index);
    void writeCurrency(const Token &token);
    void writeElement(const char *name, bool isLong);
    void flush();

    MarkupBuffer m_markup;
    // Refers into m_markup, which therefore has to be declared, and so constructed, before it.
    VyXmlWriter &m_writer = *m_markup.writer();
    Kind m_kind = undecided;
    QString m_text; // literal text waits for its neighbours: only one text may stand between two elements
    bool m_hasText = false, m_hasNumber = false, m_elapsed = false, m_hasNames = false; // of months, days or their halves
    // 0 when the section names no language; of several the last one counts.
    quint32 m_language = 0;
};

/// The colour has to come before everything else.
bool SectionWriter::write(const NumberFormatSection &section)
{
    // Takes the first colour that is known, wherever it stands in the section; unknown names are
    // passed over.
    for (const Token &token : section) {
        const QColor color = token.type == Token::Color ? NumberFormatConverter::colorFromName(token.text) : QColor();
        if (color.isValid()) {
            m_writer.startElement("style:text-properties");
            m_writer.addAttribute("fo:color", color.name());
            m_writer.endElement();
            break;
        }
    }
    // writeToken moves the index on when it takes the tokens that follow as well, as numbers with
    // embedded text and seconds with decimals do.
    for (int i = 0; i < section.size(); ++i) {
        if (!writeToken(section, i)) {
            m_kind = undecided;
            return false;
        }
    }
    if (section.isEmpty()) { // shows nothing, while a style without any element shows the number
        m_writer.startElement("number:text");
        m_writer.endElement();
        m_hasText = true;
    }
    // Writes the text that stands at the end. This has to come before the check below, since
    // flush() is what sets m_hasText: a section of nothing but literal text becomes a text style
    // only that way.
    flush();
    if (m_kind == undecided && m_hasText)
        m_kind = VyGenStyle::TextDataStyle;
    return true;
}

// Settles the kind, or refuses when the present one can't turn into it. `from` lists the kinds
// that may be replaced; an undecided one always may. For "0%" the digits make a number style,
// which the percent sign turns into a percentage style. A refusal leaves the kind as it was and
// makes write() give up the whole section.
bool SectionWriter::become(Kind kind, std::initializer_list<Kind> from)
{
    if (m_kind != undecided && m_kind != kind && std::find(from.begin(), from.end(), m_kind) == from.end())
        return false;
    m_kind = kind;
    return true;
}

bool SectionWriter::writeToken(const NumberFormatSection &section, int &index)
{
    const Token &token = section[index];
    switch (token.type) {
    case Token::Literal:
        // Only collected here, so that neighbouring texts and percent signs end up in one element.
        m_text += token.text;
        return true;
    // Nothing to do here: write() has dealt with the colour already, and conditionOf() reads the
    // condition.
    case Token::Color:
    case Token::Condition:
        return true;
    case Token::Language:
        m_language = token.languageId;
        return true;
    // Doesn't settle a kind, so a section with this and plain text becomes a text style at the end
    // of write().
    case Token::TextContent:
        flush();
        m_writer.startElement("number:text-content");
        m_writer.endElement();
        m_hasText = true;
        return true;
    case Token::Fill:
        // Nothing else may part two texts, so they stay together behind it.
        if (index + 1 == section.size() || section[index + 1].type != Token::Literal)
            flush();
        m_writer.startElement("loext:fill-character");
        m_writer.addTextNode(token.text);
        m_writer.endElement();
        return true;
    // The sign itself is plain text; the kind of the style is what makes it a percentage. After a
    // currency this fails.
    case Token::Percent:
        m_text += '%';
        return become(VyGenStyle::PercentageStyle, {VyGenStyle::NumberStyle});
    case Token::General:
        if (!become(VyGenStyle::NumberStyle, {VyGenStyle::CurrencyStyle}))
            return false;
        flush();
        // Unlike writeNumber, this gives no decimal places and so leaves their number open.
        m_writer.startElement("number:number");
        m_writer.addAttribute("number:min-integer-digits", 1);
        m_writer.endElement();
        m_hasNumber = true;
        return true;
    case Token::Currency:
        writeCurrency(token);
        return become(VyGenStyle::CurrencyStyle, {VyGenStyle::NumberStyle});
    case Token::Digits:
        return writeDigits(section, index);
    // What remains are the parts of dates and times.
    default:
        return writeDatePart(section, index);
    }
}

bool SectionWriter::writeDigits(const NumberFormatSection &section, int &index)
{
    const QString &run = section[index].text;
    // Of a run "0.0" within a date just the point stays, and it joins the waiting text.
    if (m_kind == VyGenStyle::DateStyle || m_kind == VyGenStyle::TimeStyle) {
        // Commas and points separate the parts of a date; digits mean nothing there.
        m_text += QString(run).remove(QRegularExpression(QStringLiteral("[^.,/ ]")));
        return true;
    }
    // One number is enough for a style; further runs are dropped without making the code fail.
    if (m_hasNumber)
        return true;

    // Text between digits, as in phone numbers, belongs into the number.
    QString digitsOnly = run;
    // For the runs "000" and "0000" with "-" between them this holds 3 and "-".
    QVector<QPair<int, QString>> embedded; // digits before the text
    // A text is taken in only between two runs, and only while no point, exponent or slash has
    // come, because its position is counted in places before the point.
    while (index + 2 < section.size() && section[index + 1].type == Token::Literal
           && section[index + 2].type == Token::Digits && !digitsOnly.contains(QRegularExpression(QStringLiteral("[.Ee/]")))) {
        embedded.append({digitsOnly.count('0') + digitsOnly.count('#'), section[index + 1].text});
        digitsOnly += section[index + 2].text;
        // Leaves the index at the last run taken, from where the loop in write() goes on.
        index += 2;
    }

    // Reads the joined run, so whether a comma groups or divides is decided by all digits around
    // it.
    const Digits digits(digitsOnly);
    // The empty list means that nothing else may have been settled before: a fraction can't also
    // be a currency or a percentage. The same holds for the exponent below.
    if (digits.fraction && (digits.point || !become(VyGenStyle::FractionStyle, {})))
        return false;
    if (digits.scientific && !become(VyGenStyle::ScientificStyle, {}))
        return false;
    // Keeps a percentage or currency that an earlier token has settled.
    if (m_kind == undecided)
        m_kind = VyGenStyle::NumberStyle;
    // Text before the number has to be written before its element, or it would show up behind it.
    flush();
    writeNumber(digits, embedded);
    return true;
}

void SectionWriter::writeNumber(const Digits &digits, const QVector<QPair<int, QString>> &embedded)
{
    if (digits.fraction) {
        m_writer.startElement("number:fraction");
        if (digits.whole)
            m_writer.addAttribute("number:min-integer-digits", digits.integer);
        if (digits.grouping)
            m_writer.addAttribute("number:grouping", "true");
        m_writer.addAttribute("number:min-numerator-digits", digits.numerator);
        if (digits.fixedDenominator > 0)
            m_writer.addAttribute("number:denominator-value", digits.fixedDenominator);
        else
            m_writer.addAttribute("number:min-denominator-digits", digits.denominator);
    } else {
        m_writer.startElement(digits.exponent > 0 ? "number:scientific-number" : "number:number");
        // The most decimals that may be shown; the extension below gives the fewest. "0.0##" has 3
        // and 1.
        m_writer.addAttribute("number:decimal-places", digits.decimals + digits.optionalDecimals);
        if (digits.optionalDecimals > 0)
            m_writer.addAttribute("loext:min-decimal-places", digits.decimals);
        // Two commas give a factor of 1000000.
        if (digits.thousands > 0 && digits.exponent == 0)
            m_writer.addAttribute("number:display-factor", "1" + QString("000").repeated(digits.thousands));
        m_writer.addAttribute("number:min-integer-digits", digits.integer);
        if (digits.exponent > 0)
            m_writer.addAttribute("number:min-exponent-digits", digits.exponent);
        if (digits.exponent > 0 && digits.places > 1)
            m_writer.addAttribute("number:exponent-interval", digits.places);
        if (digits.grouping)
            m_writer.addAttribute("number:grouping", "true");
        for (const auto &text : embedded) {
            m_writer.startElement("number:embedded-text");
            // Counted from the right, while `embedded` counts from the left: with 7 places and 3
            // digits before the text the position is 4.
            m_writer.addAttribute("number:position", digits.places - text.first);
            m_writer.addTextNode(text.second);
            m_writer.endElement();
        }
    }
    m_writer.endElement();
    m_hasNumber = true;
}

bool SectionWriter::writeDatePart(const NumberFormatSection &section, int &index)
{
    const Token &token = section[index];
    const bool isDate = token.type == Token::Year || token.type == Token::Month || token.type == Token::Day;
    // A date part may turn a time into a date with time. A part of a time fits into a date as it
    // is; otherwise it needs a kind that is undecided or a time already. Digits before either make
    // it fail.
    if (isDate ? !become(VyGenStyle::DateStyle, {VyGenStyle::TimeStyle})
               : m_kind != VyGenStyle::DateStyle && !become(VyGenStyle::TimeStyle, {}))
        return false;
    m_elapsed = m_elapsed || token.elapsed;
    // Three or more marks for a month or day stand for its name, and names depend on a language.
    // style() writes the language only for them.
    m_hasNames |= token.type == Token::AmPm || (isDate && token.type != Token::Year && token.count > 2);
    flush();
    switch (token.type) {
    case Token::AmPm:
        writeElement("number:am-pm", false);
        break;
    case Token::Year:
        writeElement("number:year", token.count > 2);
        break;
    case Token::Day:
        // One and two marks give the day as a number, three and four the weekday; the even counts
        // are the long forms.
        writeElement(token.count > 2 ? "number:day-of-week" : "number:day", token.count % 2 == 0);
        break;
    case Token::Hour:
        writeElement("number:hours", token.count > 1);
        break;
    case Token::Minute:
        writeElement("number:minutes", token.count > 1);
        break;
    case Token::Month:
        m_writer.startElement("number:month");
        // Two marks give the number with two digits, four the full name. Three give the short
        // name, which needs no style attribute.
        if (token.count == 2 || token.count == 4)
            m_writer.addAttribute("number:style", "long");
        if (token.count == 5)
            m_writer.addAttribute("orvanta:number-length", "extra-short");
        if (token.count > 2)
            m_writer.addAttribute("number:textual", "true");
        m_writer.endElement();
        break;
    default: { // seconds, perhaps with decimals
        m_writer.startElement("number:seconds");
        if (token.count > 1)
            m_writer.addAttribute("number:style", "long");
        // Takes the digits behind the seconds along, ".00" as two decimals. Left to writeDigits,
        // just their point would remain, as text.
        if (index + 1 < section.size() && section[index + 1].type == Token::Digits
            && section[index + 1].text.startsWith(QLatin1String(".0")))
            m_writer.addAttribute("number:decimal-places", section[++index].text.count('0'));
        m_writer.endElement();
    }
    }
    return true;
}

void SectionWriter::writeCurrency(const Token &token)
{
    flush();
    m_writer.startElement("number:currency-symbol");
    // An unknown id gives the C locale, whose name has one part; language and country are left out
    // then.
    const QStringList names = REVAZIV::Utils::localeForLangId(token.languageId).name().split('_');
    if (names.size() == 2) {
        m_writer.addAttribute("number:language", names[0]);
        m_writer.addAttribute("number:country", names[1]);
    }
    m_writer.addTextNode(token.text);
    m_writer.endElement();
}

void SectionWriter::writeElement(const char *name, bool isLong)
{
    m_writer.startElement(name);
    if (isLong)
        m_writer.addAttribute("number:style", "long");
    m_writer.endElement();
}

// Has to be called before an element starts, so that the text collected so far stands in front of
// it. Without any text it writes nothing and leaves m_hasText alone.
void SectionWriter::flush()
{
    if (m_text.isEmpty())
        return;
    m_writer.startElement("number:text");
    m_writer.addTextNode(m_text);
    m_writer.endElement();
    m_text.clear();
    m_hasText = true;
}

/// What other sections refer to, or what refers to them, has to be a style for numbers.
void SectionWriter::makeNumberStyle()
{
    // Dates, percentages and other settled kinds stay as they are.
    if (m_kind == undecided || m_kind == VyGenStyle::TextDataStyle)
        m_kind = VyGenStyle::NumberStyle;
}

// convert() calls this after write(), so the maps stand behind the elements that the section
// itself shows.
void SectionWriter::writeMap(const QString &condition, const QString &styleName)
{
    m_writer.startElement("style:map");
    m_writer.addAttribute("style:condition", condition);
    m_writer.addAttribute("style:apply-style-name", styleName);
    m_writer.endElement();
}

VyGenStyle SectionWriter::style()
{
    VyGenStyle style(m_kind);
    if (const QString markup = m_markup.text(); !markup.isEmpty())
        style.addChildElement(QStringLiteral("number"), markup);
    // Lets elapsed hours go on beyond a day, 30:00 instead of 6:00. Within a date the mark has no
    // effect.
    if (m_elapsed && m_kind == VyGenStyle::TimeStyle)
        style.addAttribute("number:truncate-on-overflow", "false");
    const QStringList language = REVAZIV::Utils::localeForLangId(m_language).name().split('_');
    if (m_hasNames && m_language && language.size() == 2) {
        style.addAttribute("number:language", language[0]);
        style.addAttribute("number:country", language[1]);
    }
    return style;
}

bool isTextSection(const NumberFormatSection &section)
{
    // A single such token is enough, whatever else the section has.
    return std::any_of(section.begin(), section.end(), [](const Token &t) { return t.type == Token::TextContent; });
}

bool isGeneral(const QVector<NumberFormatSection> &sections)
{
    const auto saysNothing = [](const Token &t) { return t.type == Token::General || t.type == Token::Language; };
    // True for a lone section without tokens, too, since nothing in it says otherwise.
    return sections.size() == 1 && std::all_of(sections[0].begin(), sections[0].end(), saysNothing);
}

/// Which numbers a section is for, out of so many that are for numbers.
QString conditionOf(const NumberFormatSection &section, int index, int count)
{
    // A condition written in the code goes before the usual ones: "<>5" becomes "value()!=5".
    for (const Token &token : section) {
        if (token.type == Token::Condition)
            return "value()" + QString(token.text).replace("<>", "!=");
    }
    // The usual meaning of sections by their order. The entry for zero is reached only when a
    // section for texts follows the three for numbers; otherwise the last section has no condition
    // and takes what is left.
    constexpr const char *two[] = {"value()>=0", "value()<0"}, *three[] = {"value()>0", "value()<0", "value()=0"};
    return QString::fromLatin1(count == 2 ? two[index] : three[index]);
}
}

/// The usual date as the reader's system writes it, with all digits of the year. Some programs change its order only then.
static QString inOwnOrder(const QString &code)
{
    const QLocale reader;
    // The C locale has no order of its own to offer, and codes that begin otherwise are left
    // alone.
    if (reader.language() == QLocale::C || !code.startsWith(NumberFormatConverter::usualDate))
        return code;
    static const QRegularExpression year(QStringLiteral("y+"));
    // Qt puts literal text in single quotes, format codes in double ones. "dd.MM.yy" becomes
    // "dd.MM.yyyy", and what follows the usual date in the code is kept.
    return reader.dateFormat(QLocale::ShortFormat).replace('\'', '"').replace(year, QStringLiteral("yyyy")) + code.midRef(NumberFormatConverter::usualDate.size());
}

VyGenStyle NumberFormatConverter::convert(const QString &code, VyGenStyles *styles, int startKind)
{
    Q_UNUSED(startKind) // the code alone decides
    constexpr int mostSections = 4;
    QVector<NumberFormatSection> sections = numberFormatSections(inOwnOrder(code));
    while (sections.size() > mostSections)
        sections.removeLast();
    // Numbers never meet the section for texts.
    if (sections.size() > 1 && isTextSection(sections.last()))
        sections.removeLast();
    // Programs show numbers whose style is empty, unless a condition led to it. So the style itself is for texts then.
    const bool isForTexts = sections.size() > 1 && sections.last().isEmpty();
    // "0;" becomes a section for numbers from 0 up, an empty one for negative numbers and one that
    // shows texts as they are.
    if (isForTexts && sections.size() < mostSections)
        sections.append({Token{Token::TextContent, QString()}});
    const int numberSections = sections.size() - isForTexts;
    // Without a code, or with a general one, there is nothing to format.
    if (code.isEmpty() || isGeneral(sections))
        return VyGenStyle(noNumberStyle);

    // The last section comes first because its style is the one returned, and the maps to the
    // others are added to it.
    SectionWriter last;
    if (!last.write(sections.last()))
        return VyGenStyle(noNumberStyle);
    // Without `styles` there is nowhere to put the other sections, so only the last one is
    // converted.
    for (int i = 0; styles && i < sections.size() - 1; ++i) {
        SectionWriter section;
        if (!section.write(sections[i]))
            return VyGenStyle(noNumberStyle);
        // A section with just a text is still for numbers here, as a condition on a value leads to
        // it.
        section.makeNumberStyle();
        VyGenStyle style = section.style();
        // Only a map refers to this style, so it is marked to be kept even if it seems unused.
        style.addAttribute("style:volatile", "true");
        if (!isForTexts)
            last.makeNumberStyle();
        last.writeMap(conditionOf(sections[i], i, numberSections), styles->insert(style, QStringLiteral("N")));
    }
    VyGenStyle style = last.style();
    // Looks at the code as it was given, since the one from inOwnOrder() may begin differently.
    if (code.startsWith(usualDate))
        style.addAttribute("number:automatic-order", "true");
    return style;
}

// Goes by the tokens of all sections; one year, month or day is enough. A code with nothing but
// times is no date.
bool NumberFormatConverter::isDateFormat(const QString &code)
{
    for (const NumberFormatSection &section : numberFormatSections(code)) {
        for (const Token &token : section) {
            if (token.type == Token::Year || token.type == Token::Month || token.type == Token::Day)
                return true;
        }
    }
    return false;
}

QColor NumberFormatConverter::colorFromName(const QString &name)
{
    // Numbered colours start at index 8 of the palette: "Color 3" gives 3 + 7 = 10.
    if (name.startsWith(QLatin1String("color"), Qt::CaseInsensitive))
        return REVAZIV::Utils::defaultIndexedColor(name.mid(5).trimmed().toInt() + 7);
    if (name.compare(QLatin1String("green"), Qt::CaseInsensitive) == 0)
        return Qt::green; // brighter than that of web pages
    // An invalid colour tells write() to go on looking.
    return QColor::isValidColor(name) ? QColor(name) : QColor();
}
