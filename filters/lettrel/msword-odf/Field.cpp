// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Field.h"

#include "StyleSheetConverter.h"

#include <MarkupBuffer.h>
#include <VyOdf.h>

namespace
{
/// The keyword of a type. All versions number alike, but not all write keywords in English.
QString kindOf(int type)
{
    struct Kind {
        int type;
        const char *keyword;
    };
    // clang-format off
    static constexpr Kind kinds[] = {
        {3, "REF"},       {13, "TOC"},      {15, "TITLE"},       {16, "SUBJECT"}, {17, "AUTHOR"},        {20, "LASTSAVEDBY"},   {21, "CREATEDATE"}, {22, "SAVEDATE"},
        {23, "PRINTDATE"}, {26, "NUMPAGES"}, {27, "NUMWORDS"},    {29, "FILENAME"}, {31, "DATE"},          {32, "TIME"},          {33, "PAGE"},       {37, "PAGEREF"},
        {49, "EQ"},       {50, "GOTOBUTTON"}, {51, "MACROBUTTON"}, {57, "SYMBOL"},  {71, "FORMCHECKBOX"}, {83, "FORMDROPDOWN"}, {88, "HYPERLINK"},
    };
    // clang-format on
    for (const Kind &kind : kinds) {
        if (kind.type == type)
            return QString::fromLatin1(kind.keyword);
    }
    // A type that isn't in the table still gets a distinct kind, its number in digits, so that 5
    // gives "5". Only 0 gives an empty one.
    return type == 0 ? QString() : QString::number(type);
}
}

void Field::startResult()
{
    m_isInResult = true;
    // The exchange empties m_text, which from here on collects the result.
    m_instruction = FieldInstruction(std::exchange(m_text, QString()), kindOf(m_type));
    const QString &kind = m_instruction.kind();
    if (kind == "TOC") {
        m_result = Contents;
    } else if (kind == "HYPERLINK") {
        m_target = VyOdf::linkFromPackage(m_instruction.link());
        // Without a usable target the result stays in the text, just not as a link.
        m_result = m_target.isEmpty() ? Plain : Link;
    } else if (kind.endsWith("REF") && m_instruction.has('h')) {
        m_target = '#' + encodedUrl(m_instruction.argument());
        m_result = Link;
    } else if (m_instruction.hasElement()) {
        // A reference that names nothing can't become an element, so its last result is kept as
        // text.
        m_result = kind.endsWith("REF") && m_instruction.argument().isEmpty() ? Plain : Element;
    }
}

QString Field::linkStart() const
{
    // Both values go in with one call. With two calls, the "%2" in a target's "%20" would be taken
    // for the second place.
    return QStringLiteral("<text:a xlink:type=\"simple\" xlink:href=\"%1\" text:style-name=\"%2\" text:visited-style-name=\"%2\">")
        .arg(m_target.toHtmlEscaped(), QLatin1String(linkStyle));
}

void Field::addText(const QString &text, const WordBin::P<WordBin::Word97::CHP> &properties)
{
    // Later runs add their text but don't change the properties.
    if (!m_properties)
        m_properties = properties;
    m_text += text;
}

QString Field::markup(VyGenStyles &styles, bool inStylesDotXml) const
{
    MarkupBuffer markup;
    // Links and contents leave the buffer empty, and so does plain text that has shown something.
    if (m_result == Element)
        m_instruction.write(*markup.writer(), m_text, styles, inStylesDotXml);
    else if (m_result == Plain && !m_isFilled)
        m_instruction.writeReplacement(*markup.writer(), styles, inStylesDotXml);
    return markup.text();
}
