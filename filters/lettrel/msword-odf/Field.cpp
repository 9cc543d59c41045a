// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Field.h"

#include "MarkupBuffer.h"
#include "StyleSheetConverter.h"

#include <NumberFormatConverter.h>
#include <QRegularExpression>
#include <QUrl>
#include <VyGenStyles.h>
#include <VyOdf.h>

namespace
{
enum Type {
    // clang-format off
    Reference = 3, TableOfContents = 13, Title = 15, Subject = 16, LastSavedBy = 20, CreationDate = 21, SaveDate = 22, PageCount = 26,
    Date = 31, Time = 32, Page = 33, PageReference = 37, Equation = 49, MacroButton = 51, Symbol = 57, CheckBox = 71, DropDown = 83, Hyperlink = 88,
};
// clang-format on

/// Fields that ODF knows too.
struct OdfField {
    int type;
    const char *element;
    bool hasDataStyle;
};
constexpr OdfField odfFields[] = {
    {Reference, "text:bookmark-ref", false},
    {PageReference, "text:bookmark-ref", false},
    {Title, "text:title", false},
    {Subject, "text:subject", false},
    {LastSavedBy, "text:creator", false},
    {PageCount, "text:page-count", false},
    {Page, "text:page-number", false},
    {CreationDate, "text:creation-date", true},
    {SaveDate, "text:modification-date", true},
    {Date, "text:date", true},
    {Time, "text:time", true},
};

const OdfField *odfField(int type)
{
    for (const OdfField &field : odfFields) {
        if (field.type == type)
            return &field;
    }
    return nullptr;
}

QString captured(const QString &pattern, const QString &text)
{
    return QRegularExpression(pattern, QRegularExpression::CaseInsensitiveOption).match(text).captured(1);
}

/// How the field's number is to be written, as its switch names it.
QString numberFormat(const QString &instructions, const char *usual)
{
    struct Format {
        const char *name, *odf;
    };
    constexpr Format formats[] = {{"Arabic", "1"}, {"roman", "i"}, {"ROMAN", "I"}, {"alphabetic", "a"}, {"ALPHABETIC", "A"}};
    for (const Format &format : formats) {
        if (instructions.contains(QRegularExpression(QStringLiteral("\\\\\\* *%1\\b").arg(QLatin1String(format.name)))))
            return QString::fromLatin1(format.odf);
    }
    return QString::fromLatin1(usual);
}

/// What a reader would take for the structure of the address stays; what no address can hold is encoded.
QString encoded(const QString &target)
{
    return QString::fromLatin1(QUrl::toPercentEncoding(target, "/:#?&=+%,;@~!$'()*[]"));
}
}

void Field::startResult()
{
    m_isInResult = true;
    if (m_type == TableOfContents)
        m_result = Contents;
    else if (m_type == Hyperlink)
        readHyperlink();
    else if (m_type == Reference || m_type == PageReference)
        readReference();
    else if (odfField(m_type) || m_type == CheckBox || m_type == DropDown || !ruby().isEmpty())
        m_result = Element;
}

void Field::readHyperlink()
{
    m_target = VyOdf::linkFromPackage(encoded(captured(QStringLiteral("HYPERLINK\\s+\"([^\"]+)\""), m_instructions)));
    const QString anchor = captured(QStringLiteral("\\\\l\\s+\"([^\"]+)\""), m_instructions);
    if (!anchor.isEmpty() && anchor != QLatin1String("#"))
        m_target += '#' + encoded(anchor);
    m_result = m_target.isEmpty() ? Plain : Link;
}

void Field::readReference()
{
    m_target = captured(QStringLiteral("REF\\s+(\\S+)"), m_instructions);
    if (m_target.isEmpty())
        return;
    const bool isLink = m_instructions.contains(QRegularExpression(QStringLiteral("\\s\\\\h(\\s|$)")));
    if (isLink)
        m_target = '#' + encoded(m_target);
    m_result = isLink ? Link : Element;
}

QString Field::linkStart() const
{
    return QStringLiteral("<text:a xlink:type=\"simple\" xlink:href=\"%1\" text:style-name=\"%2\" text:visited-style-name=\"%2\">")
        .arg(m_target.toHtmlEscaped(), QLatin1String(linkStyle));
}

void Field::addText(const QString &text, const WordBin::P<WordBin::Word97::CHP> &properties)
{
    if (!m_properties)
        m_properties = properties;
    m_text += text;
}

QString Field::element(VyGenStyles &styles, bool inStylesDotXml) const
{
    if (const QString markup = ruby(); !markup.isEmpty())
        return markup;
    const OdfField *field = odfField(m_type);
    if (!field)
        return m_text.toHtmlEscaped();
    MarkupBuffer markup;
    VyXmlWriter &writer = *markup.writer();
    writer.startElement(field->element);
    if (m_type == Reference || m_type == PageReference) {
        writer.addAttribute("text:reference-format", m_type == Reference ? "text" : "page");
        writer.addAttribute("text:ref-name", m_target);
    } else if (m_type == Page || m_type == PageCount) {
        // Pages are numbered as their section says, their count is not.
        const QString format = numberFormat(m_instructions, m_type == Page ? "" : "1");
        if (!format.isEmpty())
            writer.addAttribute("style:num-format", format);
        if (m_type == Page)
            writer.addAttribute("text:select-page", "current");
    } else if (field->hasDataStyle) {
        QString picture = captured(QStringLiteral("\"(.*)\""), m_instructions);
        picture.replace('\'', '"'); // around plain text
        VyGenStyle style = picture.isEmpty() ? VyGenStyle(NumberFormatConverter::noNumberStyle) : NumberFormatConverter::convert(picture, &styles, VyGenStyle::DateStyle);
        style.setAutoStyleInStylesDotXml(inStylesDotXml);
        if (style.type() == VyGenStyle::DateStyle || style.type() == VyGenStyle::TimeStyle)
            writer.addAttribute("style:data-style-name", styles.insert(style, QStringLiteral("N")));
        if (m_type == CreationDate || m_type == SaveDate)
            writer.addAttribute("text:fixed", "true"); // of the Word file, not of this one
    }
    writer.addTextNode(m_text);
    writer.endElement();
    return markup.text();
}

QString Field::replacementText() const
{
    if (m_type == MacroButton)
        return captured(QStringLiteral("MACROBUTTON\\s+\\w+\\s+(.+)$"), m_instructions);
    if (m_type == CheckBox || m_type == DropDown)
        return captured(QStringLiteral("FORM(?:CHECKBOX|DROPDOWN)\\s+(.+)$"), m_instructions);
    if (m_type != Symbol)
        return QString();
    const QString code = captured(QStringLiteral("SYMBOL\\s+(\\S+)"), m_instructions);
    const bool isHexadecimal = code.startsWith(QLatin1String("0x"), Qt::CaseInsensitive);
    bool isNumber = false;
    const uint character = isHexadecimal ? code.midRef(2).toUInt(&isNumber, 16) : code.toUInt(&isNumber);
    return isNumber && character >= 0x20 && character < 0xFFFE ? QString(QChar(character)) : QStringLiteral("###");
}

QString Field::combinedCharacters() const
{
    if (m_type != Equation)
        return QString();
    static const QRegularExpression pattern(QStringLiteral("eq \\\\o\\(\\\\s\\\\up \\d+\\(([^)]*)\\),\\\\s\\\\do \\d+\\(([^)]*)\\)\\)"),
                                            QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch match = pattern.match(m_instructions);
    return match.captured(1) + match.captured(2);
}

QString Field::ruby() const
{
    if (m_type != Equation)
        return QString();
    static const QRegularExpression pattern(QStringLiteral("\\\\o\\\\a[a-z]\\(\\\\s\\\\up \\d+\\(([^)]*)\\),([^)]*)\\)"), QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch match = pattern.match(m_instructions);
    return match.hasMatch() ? QStringLiteral("<text:ruby><text:ruby-base>%1</text:ruby-base><text:ruby-text>%2</text:ruby-text></text:ruby>")
                                  .arg(match.captured(2).toHtmlEscaped(), match.captured(1).toHtmlEscaped())
                            : QString();
}
