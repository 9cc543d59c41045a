// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FieldInstruction.h"

#include "EquationText.h"

#include <algorithm>
#include <NumberFormatConverter.h>
#include <QRegularExpression>
#include <QTextCodec>
#include <QUrl>
#include <SymbolFonts.h>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>

namespace
{
/// Fields that ODF knows too.
struct OdfField {
    const char *kind, *element;
    // The order matters: write() looks for a date picture in everything from Date on.
    enum {
        Plain,
        Fixed, ///< It is the Word file's, not that of whoever reads the new one.
        Date, ///< It follows a picture.
        FixedDate,
    } value
        = Plain;
};
constexpr OdfField odfFields[] = {
    {"AUTHOR", "text:author-name", OdfField::Fixed},
    {"CREATEDATE", "text:creation-date", OdfField::FixedDate},
    {"DATE", "text:date", OdfField::Date},
    {"EDITIME", "text:modification-time", OdfField::Date},
    {"FILENAME", "text:file-name"},
    {"LASTSAVEDBY", "text:creator", OdfField::Fixed},
    {"NUMPAGES", "text:page-count"},
    {"NUMWORDS", "text:word-count"},
    {"PAGE", "text:page-number"},
    {"PAGEREF", "text:bookmark-ref"},
    {"PRINTDATE", "text:print-date", OdfField::FixedDate},
    {"REF", "text:bookmark-ref"},
    {"SAVEDATE", "text:modification-date", OdfField::FixedDate},
    {"SUBJECT", "text:subject"},
    {"TIME", "text:time", OdfField::Date},
    {"TITLE", "text:title"},
};

// Compares exactly, so the kind must be in capitals. Gives null for fields that have no
// counterpart.
const OdfField *odfField(const QString &kind)
{
    const auto found = std::find_if(std::begin(odfFields), std::end(odfFields), [&](const OdfField &field) { return kind == QLatin1String(field.kind); });
    return found == std::end(odfFields) ? nullptr : found;
}

/// The switches that a word belongs to. Those for numbers, dates and looks are the same in all fields.
bool takesValue(const QString &kind, QChar letter)
{
    struct Letters {
        const char *kind, *letters;
    };
    // Switches not listed here stand alone, and a word behind them is an argument: in `REF \h
    // mark` the word "mark" is not the value of `\h`.
    static constexpr Letters known[] = {{"HYPERLINK", "lot"}, {"REF", "d"}, {"SYMBOL", "fs"}, {"TOC", "abcdflopst"}};
    if (QLatin1String("@*#").contains(letter))
        return true;
    return std::any_of(std::begin(known), std::end(known), [&](const Letters &each) { return kind == each.kind && QLatin1String(each.letters).contains(letter); });
}

/// What a reference shows of its bookmark.
const char *referenceFormat(const FieldInstruction &field, const QString &text)
{
    static const QRegularExpression isLetters("^[A-Za-z]+$");
    if (field.kind() == "PAGEREF")
        return text.contains(isLetters) ? "template" : "page"; // the first is the number as its page has it, such as "iv"
    // A number takes precedence over the direction when a field has switches for both.
    if (field.has('r') || field.has('n') || field.has('w'))
        return "number";
    return field.has('p') ? "direction" : "text";
}

void writeText(VyXmlWriter &writer, const char *element, const QString &text)
{
    writer.startElement(element);
    writer.addTextNode(text);
    writer.endElement();
}

// The flag must be set before the insertion, because the style is stored with it. The name that
// insert() returns is what the span refers to.
void writeSpan(VyXmlWriter &writer, const QString &text, VyGenStyle &style, VyGenStyles &styles, bool inStylesDotXml)
{
    style.setAutoStyleInStylesDotXml(inStylesDotXml);
    writer.startElement("text:span");
    writer.addAttribute("text:style-name", styles.insert(style, QStringLiteral("T")));
    writer.addTextSpan(text);
    writer.endElement();
}
}

// An empty `kind` is taken from the first word of the text. One that is given stays, whatever the
// text says.
FieldInstruction::FieldInstruction(const QString &text, const QString &kind)
    : m_text(text)
    , m_kind(kind)
{
    read();
}

/// Words in quotes are one word, and never a switch.
void FieldInstruction::read()
{
    // Straight and typographic quotes count alike, and any of them may close what another has
    // opened.
    const auto isQuote = [](QChar c) { return c == '"' || c == QChar(0x201C) || c == QChar(0x201D); };
    bool isFirst = true, awaitsValue = false;
    for (int at = 0; at < m_text.size();) {
        if (m_text[at].isSpace()) {
            ++at;
            continue;
        }
        // A switch is the backslash and one character, so its value may follow without a space.
        // This holds at the start of a word only; a backslash further inside belongs to the word.
        if (m_text[at] == '\\' && at + 1 < m_text.size()) {
            const QChar letter = m_text[at + 1].toLower();
            m_switches.append({letter, QString()});
            // Overwrites what an earlier switch was waiting for: if another switch follows at
            // once, the earlier one keeps an empty value. The lookup needs the kind, which the
            // first word has set by then.
            awaitsValue = takesValue(m_kind, letter);
            at += 2;
            continue;
        }
        QString word;
        // In quotes, spaces belong to the word and a backslash protects a quote or another
        // backslash: "C:\\dir" in quotes is read as C:\dir. An empty pair of quotes still makes a
        // word, so that the arguments behind it keep their places.
        for (bool isQuoted = false; at < m_text.size() && (isQuoted || !m_text[at].isSpace()); ++at) {
            const bool isEscape = isQuoted && m_text[at] == '\\' && at + 1 < m_text.size() && (m_text[at + 1] == '"' || m_text[at + 1] == '\\');
            if (isEscape)
                word += m_text[++at];
            else if (isQuote(m_text[at]))
                isQuoted = !isQuoted;
            else
                word += m_text[at];
        }
        // For a given kind "REF" the text may be just "mark1 \h". Its first word differs from the
        // kind and so is kept as the argument. With other kinds the first word is dropped.
        const bool isKeyword = std::exchange(isFirst, false) && (m_kind != "REF" || word.toUpper() == m_kind); // which may be left out
        if (isKeyword)
            m_kind = m_kind.isEmpty() ? word.toUpper() : m_kind;
        else if (std::exchange(awaitsValue, false))
            m_switches.last().value = word;
        else
            m_arguments << word;
    }
}

// Letters were stored in lower case, so `letter` must be lower case too.
bool FieldInstruction::has(char letter) const
{
    return std::any_of(m_switches.begin(), m_switches.end(), [letter](const Switch &each) { return each.letter == letter; });
}

// The first switch with this letter counts. The result is empty both for a missing switch and for
// one without a value; has() tells them apart.
QString FieldInstruction::valueOf(char letter) const
{
    const auto found = std::find_if(m_switches.begin(), m_switches.end(), [letter](const Switch &each) { return each.letter == letter; });
    return found == m_switches.end() ? QString() : found->value;
}

// Works on the text itself, not on the words that were read, so quotes and switches remain. For
// "MACROBUTTON Name Click here", behind(1) skips the keyword and one word and gives "Click here".
QString FieldInstruction::behind(int words) const
{
    return m_text.simplified().section(' ', words + 1);
}

// HYPERLINK "page.html" \l "part" gives "page.html#part"; without an address just "#part" remains,
// a place in this document. An empty result means that the field is no link.
QString FieldInstruction::link() const
{
    if (m_kind == "GOTOBUTTON")
        return '#' + encodedUrl(argument());
    if (m_kind != "HYPERLINK")
        return QString();
    const QString place = valueOf('l');
    return encodedUrl(argument()) + (place.isEmpty() || place == "#" ? QString() : '#' + encodedUrl(place));
}

// Null means that write() can't be used for this field, which is then a matter for replacement().
const char *FieldInstruction::element() const
{
    const OdfField *const field = odfField(m_kind);
    return field ? field->element : nullptr;
}

// Only for fields whose element() is not null, as the lookup isn't checked here. All attributes
// have to come before the text, which ends the start tag.
void FieldInstruction::write(VyXmlWriter &writer, const QString &text, VyGenStyles &styles, bool inStylesDotXml) const
{
    const OdfField &field = *odfField(m_kind);
    writer.startElement(field.element);
    if (m_kind == "REF" || m_kind == "PAGEREF") {
        writer.addAttribute("text:reference-format", referenceFormat(*this, text.trimmed()));
        writer.addAttribute("text:ref-name", argument());
    } else if (m_kind == "PAGE" || m_kind == "NUMPAGES") {
        // Pages are numbered as their section says, their count is not.
        const QString format = numberFormat();
        if (!format.isEmpty() || m_kind == "NUMPAGES")
            writer.addAttribute("style:num-format", format.isEmpty() ? QStringLiteral("1") : format);
        if (m_kind == "PAGE")
            writer.addAttribute("text:select-page", "current");
    } else if (m_kind == "FILENAME") {
        writer.addAttribute("text:display", has('p') ? "full" : "name-and-extension");
    }
    if (const QString picture = field.value < OdfField::Date ? QString() : datePicture(); !picture.isEmpty()) {
        VyGenStyle style = NumberFormatConverter::convert(picture, &styles, VyGenStyle::DateStyle);
        style.setAutoStyleInStylesDotXml(inStylesDotXml);
        // What the picture becomes is up to the converter. A style that is neither for dates nor
        // for times isn't referred to.
        if (style.type() == VyGenStyle::DateStyle || style.type() == VyGenStyle::TimeStyle)
            writer.addAttribute("style:data-style-name", styles.insert(style, QStringLiteral("N")));
    }
    if (field.value == OdfField::Fixed || field.value == OdfField::FixedDate)
        writer.addAttribute("text:fixed", "true");
    writer.addTextNode(text);
    writer.endElement();
}

/// How the field's number is to be written, as a switch names it.
QString FieldInstruction::numberFormat() const
{
    struct Format {
        const char *name, *odf;
    };
    constexpr Format formats[] = {{"Arabic", "1"}, {"roman", "i"}, {"ROMAN", "I"}, {"alphabetic", "a"}, {"ALPHABETIC", "A"}};
    // Goes through all switches instead of asking valueOf(), since `\*` may occur repeatedly: in
    // `PAGE \* MERGEFORMAT \* roman` the second one counts. Case matters, as it separates "i" from
    // "I".
    for (const Switch &each : m_switches) {
        for (const Format &format : formats) {
            if (each.letter == '*' && each.value == QLatin1String(format.name))
                return QString::fromLatin1(format.odf);
        }
    }
    return QString();
}

/// Some programs write the letters of their own language: "jj/MM/aa", "TT.MM.JJJJ".
QString FieldInstruction::datePicture() const
{
    constexpr struct {
        char own, common;
    } letters[] = {{'j', 'd'}, {'T', 'd'}, {'J', 'y'}, {'a', 'y'}};
    static const QRegularExpression halfOfDay("am/pm", QRegularExpression::CaseInsensitiveOption);
    QString picture = valueOf('@');
    // Decided before the loop changes the letters. A "d" or "y" shows that the common letters are
    // in use already, and the "a" of "am/pm" must not turn into a year.
    const bool isForeign = !picture.contains('d') && !picture.contains('y') && !picture.contains(halfOfDay);
    bool isText = false;
    for (QChar &c : picture) {
        // Flips at each apostrophe, so letters in plain text stay as they are.
        isText = isText != (c == '\'');
        if (c == '\'')
            c = '"'; // around plain text
        // "TT.MM.JJJJ" becomes "dd.MM.yyyy". No replacement is itself a letter to be replaced, so
        // going on through the list does no harm.
        for (const auto &letter : letters) {
            if (isForeign && !isText && c == letter.own)
                c = letter.common;
        }
    }
    return picture;
}

// The text for fields without an ODF element. For buttons, the word behind the keyword is a target
// and not shown. Kinds not named here give an empty string.
QString FieldInstruction::replacement() const
{
    if (m_kind == "MACROBUTTON" || m_kind == "GOTOBUTTON")
        return behind(1);
    if (m_kind == "FORMCHECKBOX" || m_kind == "FORMDROPDOWN")
        return behind(0);
    if (m_kind == "SYMBOL")
        return sign().text;
    return m_kind == "EQ" ? EquationText(m_text).text : QString();
}

void FieldInstruction::writeReplacement(VyXmlWriter &writer, VyGenStyles &styles, bool inStylesDotXml) const
{
    VyGenStyle style(VyGenStyle::TextAutoStyle, "text");
    if (m_kind == "SYMBOL") {
        const Sign sign = this->sign();
        // The font is set for all three groups of scripts, because it depends on the character
        // which of them a reader applies.
        for (const char *font : {"style:font-name", "style:font-name-asian", "style:font-name-complex"}) {
            if (!sign.font.isEmpty())
                style.addProperty(font, sign.font);
        }
        // Without a font no style is needed, and the sign is written as plain text at the end.
        if (!sign.font.isEmpty())
            return writeSpan(writer, sign.text, style, styles, inStylesDotXml);
    } else if (m_kind == "EQ") {
        const EquationText equation(m_text);
        // Two combined texts or a reading need markup of their own; all other equations go on to
        // the plain line at the end.
        if (!equation.combined.isEmpty()) {
            style.addProperty("style:text-combine", "letters");
            return writeSpan(writer, equation.combined, style, styles, inStylesDotXml);
        }
        if (!equation.reading.isEmpty()) {
            writer.startElement("text:ruby");
            writeText(writer, "text:ruby-base", equation.base);
            writeText(writer, "text:ruby-text", equation.reading);
            writer.endElement();
            return;
        }
    }
    writer.addTextSpan(replacement());
}

/// `SYMBOL 74 \f "Wingdings"`, the code also as "0x4A". Without `\u` it is a place in the font or in Windows' code page.
FieldInstruction::Sign FieldInstruction::sign() const
{
    constexpr uint codePageEnd = 0x100, firstPlace = 0xF000;
    const QString code = argument(), font = valueOf('f');
    const bool isHexadecimal = code.startsWith(QLatin1String("0x"), Qt::CaseInsensitive);
    bool isNumber = false;
    const uint number = isHexadecimal ? code.midRef(2).toUInt(&isNumber, 16) : code.toUInt(&isNumber);
    // Control characters are not allowed in XML, and a QChar holds no more than 16 bits. Such
    // codes, and those that are no number, show a mark in place of the sign.
    if (!isNumber || number < 0x20 || number >= 0xFFFE)
        return {QStringLiteral("###"), QString()};
    if (number >= codePageEnd || has('u'))
        return {QChar(number), font};
    // When an ordinary character looks the same, it is used without the font, so the text stays
    // readable where the font is missing.
    if (const QChar known = lookAlike(QChar(number), font); !known.isNull())
        return {known, QString()};
    const bool isPlace = font.startsWith("Symbol") || font.startsWith("Wingdings") || font.startsWith("Webdings");
    // Symbol fonts keep their signs in the private area: code 74 becomes 0xF000 + 0x4A = 0xF04A.
    // For other fonts the code is a byte of the code page, where 0x80 is the euro sign.
    return {isPlace ? QChar(firstPlace + number) : QTextCodec::codecForName("windows-1252")->toUnicode(QByteArray(1, char(number))).at(0), font};
}

// toEncoded() gives nothing for an address that QUrl can't parse. Such an address is encoded
// character by character, except for those that structure a URL. The percent sign is among the
// exceptions, so that "%20" isn't encoded twice.
QString encodedUrl(const QString &address)
{
    const QByteArray encoded = QUrl(address).toEncoded();
    return QString::fromLatin1(encoded.isEmpty() ? QUrl::toPercentEncoding(address, "/:?#@&=+,;%") : encoded);
}
