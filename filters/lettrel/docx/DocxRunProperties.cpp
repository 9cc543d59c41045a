// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxReader.h"
#include "DocxWords.h"
#include "DocxXmlDocumentReader.h"

#include <DrawingMLTheme.h>
#include <Utils.h>
#include <VyCharacterStyle.h>
#include <VyFontFace.h>
#include <VyGenStyles.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

namespace
{
constexpr auto ofText = VyGenStyle::TextType;

/// What an element switches on and off. Some say that they are off only where a style has switched them on.
struct Switch {
    const char *element, *property, *on, *off;
    bool isOffUnsaid = false;
};
// Each kind of script has a weight, a slant and a size of its own; only the complex ones have elements of theirs.
constexpr Switch switches[] = {
    {"w:b", "fo:font-weight", "bold", "normal"},
    {"w:b", "style:font-weight-asian", "bold", "normal"},
    {"w:bCs", "style:font-weight-complex", "bold", "normal"},
    {"w:i", "fo:font-style", "italic", "normal"},
    {"w:i", "style:font-style-asian", "italic", "normal"},
    {"w:iCs", "style:font-style-complex", "italic", "normal"},
    {"w:strike", "style:text-line-through-style", "solid", "none", true},
    {"w:strike", "style:text-line-through-type", "single", "none", true},
    {"w:dstrike", "style:text-line-through-style", "solid", "none", true},
    {"w:dstrike", "style:text-line-through-type", "double", "none", true},
    {"w:outline", "style:text-outline", "true", "false", true},
    {"w:caps", "fo:text-transform", "uppercase", "none", true},
    {"w:smallCaps", "fo:font-variant", "small-caps", "normal", true},
    {"w:vanish", "text:display", "none", "true"},
};
}

Status DocxXmlDocumentReader::read_rPr()
{
    using This = DocxXmlDocumentReader;
    static constexpr ElementReader readers[] = {
        {"w:rFonts", &This::read_rFonts},
        {"w:sz", &This::readSize},
        {"w:szCs", &This::readComplexSize},
        {"w:color", &This::readTextColor},
        {"w:lang", &This::read_lang},
        {"w:rStyle", &This::read_rStyle},
        {"w:u", &This::readUnderline},
        {"w:spacing", &This::read_spacing},
        {"w:vertAlign", &This::read_vertAlign},
        {"w:highlight", &This::readHighlight},
        {"w:shd", &This::readTextShade},
        {"w:w", &This::readTextScale},
        {"w:bdr", &This::read_bdr},
    };
    const Status status = readElement("w:rPr", [this] {
        for (const Switch &each : switches) {
            if (!isElement(each.element))
                continue;
            if (readBooleanAttr("w:val", true))
                m_currentTextStyle.addProperty(each.property, each.on, ofText);
            else if (!each.isOffUnsaid || (m_currentTextStyle.property(each.property, ofText).isEmpty() && isInherited(each.property)))
                m_currentTextStyle.addProperty(each.property, each.off, ofText);
        }
        return readBy(readers);
    });
    // Some readers have one place for both kinds of capitals: what is off would switch off the other.
    if (m_currentTextStyle.property("fo:font-variant", ofText) == "small-caps")
        m_currentTextStyle.removeProperty("fo:text-transform", ofText);
    else if (m_currentTextStyle.property("fo:text-transform", ofText) == "uppercase")
        m_currentTextStyle.removeProperty("fo:font-variant", ofText);
    return status;
}

bool DocxXmlDocumentReader::isInherited(const char *property) const
{
    const bool isNamedStyle = m_currentTextStyle.type() == VyGenStyle::TextStyle; // what it descends from may still come
    return isNamedStyle || !namedProperty(m_currentTextStyle.parentName(), property, ofText).isEmpty()
        || !namedProperty(m_currentParagraphStyle.parentName(), property, ofText).isEmpty();
}

void DocxXmlDocumentReader::readSize()
{
    const uint halfPoints = value().toUInt();
    const bool isDropCap = m_text.paragraph && m_text.paragraph->isDropCap; // the paragraph it hangs in gives it its size
    if (halfPoints == 0 || isDropCap)
        return;
    m_currentTextStyle.addPropertyPt("fo:font-size", halfPoints / 2.0, ofText);
    m_currentTextStyle.addPropertyPt("style:font-size-asian", halfPoints / 2.0, ofText);
}

void DocxXmlDocumentReader::readComplexSize()
{
    const uint halfPoints = value().toUInt();
    if (halfPoints > 0)
        m_currentTextStyle.addPropertyPt("style:font-size-complex", halfPoints / 2.0, ofText);
}

void DocxXmlDocumentReader::readUnderline()
{
    VyCharacterStyle line;
    Utils::setupUnderLineStyle(value(), &line);
    const QColor color = hexColorToColor(attribute("w:color"));
    if (color.isValid())
        line.setUnderlineColor(color);
    line.saveOdf(m_currentTextStyle);
}

void DocxXmlDocumentReader::read_rStyle()
{
    // The entries of a table of contents are links that look like other text.
    if (value() != context().data.linkStyle || !m_text.fields.isInContents())
        m_currentTextStyle.setParentName(value());
}

void DocxXmlDocumentReader::readTextColor()
{
    const QColor color = hexColorToColor(value());
    if (value() == constAuto)
        m_currentTextStyle.addProperty("style:use-window-font-color", true, ofText);
    else if (color.isValid())
        m_currentTextStyle.addProperty("fo:color", color.name(), ofText);
}

void DocxXmlDocumentReader::readHighlight()
{
    const QColor color = Utils::ST_HighlightColor_to_QColor(value());
    if (color.isValid())
        m_currentTextStyle.addProperty("fo:background-color", color.name(), ofText);
    else if (value() == "none" && isInherited("fo:background-color"))
        m_currentTextStyle.addProperty("fo:background-color", "transparent", ofText);
}

void DocxXmlDocumentReader::readTextShade()
{
    const QColor shade = readShade();
    const QString marked = m_currentTextStyle.property("fo:background-color", ofText); // what is marked by hand stays so
    if (shade.isValid() && (marked.isEmpty() || marked == "transparent"))
        m_currentTextStyle.addProperty("fo:background-color", shade.name(), ofText);
}

void DocxXmlDocumentReader::read_lang()
{
    struct Script {
        const char *attribute, *language, *country;
    };
    static constexpr Script scripts[] = {
        {"w:val", "fo:language", "fo:country"},
        {"w:eastAsia", "style:language-asian", "style:country-asian"},
        {"w:bidi", "style:language-complex", "style:country-complex"},
    };
    for (const Script &script : scripts) {
        QString language, country;
        const QString code = attribute(script.attribute);
        if (code.isEmpty() || !Utils::ST_Lang_to_languageAndCountry(code, language, country))
            continue;
        m_currentTextStyle.addProperty(script.language, language, ofText);
        m_currentTextStyle.addProperty(script.country, country.isEmpty() ? QStringLiteral("none") : country, ofText);
    }
}

void DocxXmlDocumentReader::read_vertAlign()
{
    static constexpr DocxWord positions[] = {{"superscript", "super 58%"}, {"subscript", "sub 58%"}, {"baseline", "0% 100%"}};
    const QString align = value().toLower();
    const char *const position = meaningOf(align, positions);
    if (position && (align != "baseline" || isInherited("style:text-position")))
        m_currentTextStyle.addProperty("style:text-position", position, ofText);
}

void DocxXmlDocumentReader::read_rFonts()
{
    const auto addEither = [this](const char *property, const char *own, const char *ofTheme, QString DrawingMLFonts::*typeface, const char *language) {
        const QString name = attribute(own), themeName = attribute(ofTheme);
        if (!name.isEmpty() || themeName.isEmpty())
            return addFont(property, name);
        const DrawingMLFonts &fonts = themeName.startsWith("major") ? theme().fontScheme.major : theme().fontScheme.minor;
        const QString font = fonts.*typeface;
        addFont(property, font.isEmpty() && language ? fonts.forLanguage(context().filter->documentSettingValue(language).toString()) : font);
    };
    addEither("style:font-name", "w:ascii", "w:asciiTheme", &DrawingMLFonts::latin, nullptr);
    addEither("style:font-name-complex", "w:cs", "w:cstheme", &DrawingMLFonts::complex, "themeFontLang:bidi");
    addEither("style:font-name-asian", "w:eastAsia", "w:eastAsiaTheme", &DrawingMLFonts::asian, "themeFontLang:eastAsia");
}

void DocxXmlDocumentReader::addFont(const char *property, const QString &name)
{
    if (name.isEmpty())
        return;
    m_mainStyles->insertFontFace(VyFontFace(name)); // a name has an effect only when it is declared
    m_currentTextStyle.addProperty(property, name, ofText);
}

void DocxXmlDocumentReader::readTextScale()
{
    const int percent = value().remove('%').toInt();
    if (percent > 0)
        m_currentTextStyle.addProperty("style:text-scale", QString::number(percent) + '%', ofText);
}

/// ODF has no borders around runs; a drawing in the run gets this one.
void DocxXmlDocumentReader::read_bdr()
{
    m_text.borders = DocxBorders();
    for (const DocxBorders::SideNames &names : DocxBorders::sides)
        readBorder(names.side, m_text.borders);
}

QString DocxXmlDocumentReader::borderLine() const
{
    static constexpr DocxWord styles[] = {{"", nullptr}, {"nil", nullptr}, {"none", nullptr}, {"thick", "solid thick"}, {"dashed", "dashed"}, {"dotted", "dotted"}, {"double", "double"}, {nullptr, "solid"}};
    const char *const line = meaningOf(value(), styles);
    if (!line)
        return QString();
    QColor color = attribute("w:color").isEmpty() ? QColor(Qt::black) : hexColorToColor(attribute("w:color"));
    if (!color.isValid()) {
        const DrawingMLColorSchemeItemBase *dark = theme().colorScheme.value("dk1");
        color = dark ? dark->value() : QColor(Qt::black);
    }
    constexpr int partsOfDouble = 3; // two lines and the space between them
    const QString width = value() == "double" ? QString::number(partsOfDouble * attribute("w:sz").toInt()) : attribute("w:sz");
    QStringList parts{Utils::ST_EighthPointMeasure_to_ODF(width), line, color.name()};
    parts.removeAll(QString());
    return parts.join(' ');
}

void DocxXmlDocumentReader::readBorder(DocxBorders::Side side, DocxBorders &borders)
{
    const QString line = borderLine();
    if (!line.isEmpty())
        borders.lines[side] = line;
    bool hasSpace = false;
    const qreal space = attribute("w:space").toDouble(&hasSpace);
    if (hasSpace)
        borders.paddings[side] = space;
}
