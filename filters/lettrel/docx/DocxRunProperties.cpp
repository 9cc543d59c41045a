// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxReader.h"
#include "DocxXmlDocumentReader.h"

#include <DrawingMLTheme.h>
#include <QPen>
#include <Utils.h>
#include <VyFontFace.h>
#include <VyGenStyles.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

Status DocxXmlDocumentReader::read_rPr()
{
    using This = DocxXmlDocumentReader;
    static constexpr ElementReader readers[] = {
        {"w:rFonts", &This::read_rFonts},
        {"w:b", &This::read_b},
        {"w:bCs", &This::read_bCs},
        {"w:i", &This::read_i},
        {"w:iCs", &This::read_iCs},
        {"w:sz", &This::read_sz},
        {"w:szCs", &This::read_szCs},
        {"w:color", &This::read_color},
        {"w:lang", &This::read_lang},
        {"w:rStyle", &This::read_rStyle},
        {"w:u", &This::read_u},
        {"w:spacing", &This::read_spacing},
        {"w:vertAlign", &This::read_vertAlign},
        {"w:strike", &This::read_strike},
        {"w:dstrike", &This::read_dstrike},
        {"w:highlight", &This::read_highlight},
        {"w:caps", &This::read_caps},
        {"w:smallCaps", &This::read_smallCaps},
        {"w:w", &This::read_w},
        {"w:bdr", &This::read_bdr},
        {"w:vanish", &This::read_vanish},
        {"w:outline", &This::read_outline},
    };
    m_characterStyle.reset();
    const Status status = readElement("w:rPr", [this] {
        for (const ElementReader &reader : readers) {
            if (isElement(reader.element))
                return (this->*reader.read)();
        }
        return isElement("w:shd") ? read_shd(runShd) : VyFilter::StatusOk;
    });
    if (m_characterStyle)
        m_characterStyle->saveOdf(m_currentTextStyle);
    m_characterStyle.reset();
    const auto capitals = [this](const char *property) { return m_currentTextStyle.property(property, VyGenStyle::TextType); };
    if (capitals("fo:font-variant") == "small-caps") // see VyCharacterStyle::saveOdf
        m_currentTextStyle.removeProperty("fo:text-transform", VyGenStyle::TextType);
    else if (capitals("fo:text-transform") == "uppercase")
        m_currentTextStyle.removeProperty("fo:font-variant", VyGenStyle::TextType);
    return status;
}

/// Only a style can have switched it on; where none has, there is nothing to say.
void DocxXmlDocumentReader::switchOff(const char *property, const char *off)
{
    const bool isNamedStyle = m_currentTextStyle.type() == VyGenStyle::TextStyle; // what it descends from may still come
    if (isNamedStyle || !namedProperty(m_currentTextStyle.parentName(), property, VyGenStyle::TextType).isEmpty()
        || !namedProperty(m_currentParagraphStyle.parentName(), property, VyGenStyle::TextType).isEmpty())
        m_currentTextStyle.addProperty(property, off, VyGenStyle::TextType);
}

VyCharacterStyle &DocxXmlDocumentReader::characterStyle()
{
    if (!m_characterStyle)
        m_characterStyle = std::make_unique<VyCharacterStyle>();
    return *m_characterStyle;
}

Status DocxXmlDocumentReader::read_b()
{
    // Each kind of script has a weight of its own; this one is for all but the complex ones.
    const char *weight = readBooleanAttr("w:val", true) ? "bold" : "normal";
    m_currentTextStyle.addProperty("fo:font-weight", weight, VyGenStyle::TextType);
    m_currentTextStyle.addProperty("style:font-weight-asian", weight, VyGenStyle::TextType);
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_bCs()
{
    m_currentTextStyle.addProperty("style:font-weight-complex", readBooleanAttr("w:val", true) ? "bold" : "normal", VyGenStyle::TextType);
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_i()
{
    const char *slant = readBooleanAttr("w:val", true) ? "italic" : "normal";
    m_currentTextStyle.addProperty("fo:font-style", slant, VyGenStyle::TextType);
    m_currentTextStyle.addProperty("style:font-style-asian", slant, VyGenStyle::TextType);
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_iCs()
{
    m_currentTextStyle.addProperty("style:font-style-complex", readBooleanAttr("w:val", true) ? "italic" : "normal", VyGenStyle::TextType);
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_sz()
{
    QString size;
    if (!requireAttribute("w:val", size))
        return VyFilter::StatusWrongElement;
    bool isNumber = false;
    const uint halfPoints = size.toUInt(&isNumber);
    const bool isDropCap = m_paragraph && m_paragraph->isDropCap; // the paragraph it hangs in gives it its size
    if (isNumber && halfPoints > 0 && !isDropCap) {
        m_currentTextStyle.addPropertyPt("fo:font-size", halfPoints / 2.0, VyGenStyle::TextType);
        m_currentTextStyle.addPropertyPt("style:font-size-asian", halfPoints / 2.0, VyGenStyle::TextType);
    }
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_szCs()
{
    const uint halfPoints = value().toUInt();
    if (halfPoints > 0)
        m_currentTextStyle.addPropertyPt("style:font-size-complex", halfPoints / 2.0, VyGenStyle::TextType);
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_u()
{
    Utils::setupUnderLineStyle(value(), &characterStyle());
    const QColor color = hexColorToColor(attribute("w:color"));
    if (color.isValid())
        characterStyle().setUnderlineColor(color);
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_strike()
{
    return readStrikeVal(VyCharacterStyle::SingleLine);
}

Status DocxXmlDocumentReader::read_dstrike()
{
    return readStrikeVal(VyCharacterStyle::DoubleLine);
}

Status DocxXmlDocumentReader::readStrikeVal(VyCharacterStyle::LineType type)
{
    if (readBooleanAttr("w:val", true)) {
        characterStyle().setStrikeOutType(type);
        characterStyle().setStrikeOutStyle(VyCharacterStyle::SolidLine);
    } else {
        switchOff("style:text-line-through-style", "none");
        switchOff("style:text-line-through-type", "none");
    }
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_rStyle()
{
    // The entries of a table of contents are links that look like other text.
    if (value() != context().data.linkStyle || !m_fields.isInContents())
        m_currentTextStyle.setParentName(value());
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_color()
{
    QString text;
    if (!requireAttribute("w:val", text))
        return VyFilter::StatusWrongElement;
    const QColor color = hexColorToColor(text);
    if (text == constAuto)
        m_currentTextStyle.addProperty("style:use-window-font-color", true, VyGenStyle::TextType);
    else if (color.isValid())
        characterStyle().setForeground(color);
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_highlight()
{
    QString name;
    if (!requireAttribute("w:val", name))
        return VyFilter::StatusWrongElement;
    const QColor color = Utils::ST_HighlightColor_to_QColor(name);
    if (color.isValid())
        characterStyle().setBackground(color);
    else if (name == "none")
        switchOff("fo:background-color", "transparent");
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_lang()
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
        m_currentTextStyle.addProperty(script.language, language, VyGenStyle::TextType);
        m_currentTextStyle.addProperty(script.country, country.isEmpty() ? QStringLiteral("none") : country, VyGenStyle::TextType);
    }
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_vertAlign()
{
    const QString align = value().toLower();
    if (align == "superscript")
        characterStyle().setVerticalAlignment(QTextCharFormat::AlignSuperScript);
    else if (align == "subscript")
        characterStyle().setVerticalAlignment(QTextCharFormat::AlignSubScript);
    else if (align == "baseline")
        switchOff("style:text-position", "0% 100%");
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_rFonts()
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
    return VyFilter::StatusOk;
}

void DocxXmlDocumentReader::addFont(const char *property, const QString &name)
{
    if (name.isEmpty())
        return;
    m_mainStyles->insertFontFace(VyFontFace(name)); // a name has an effect only when it is declared
    m_currentTextStyle.addProperty(property, name, VyGenStyle::TextType);
}

Status DocxXmlDocumentReader::read_outline()
{
    if (readBooleanAttr("w:val", true))
        characterStyle().setTextOutline(QPen(Qt::SolidLine));
    else
        switchOff("style:text-outline", "false");
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_caps()
{
    if (readBooleanAttr("w:val", true))
        characterStyle().setFontCapitalization(QFont::AllUppercase);
    else
        switchOff("fo:text-transform", "none");
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_smallCaps()
{
    if (readBooleanAttr("w:val", true))
        characterStyle().setFontCapitalization(QFont::SmallCaps);
    else
        switchOff("fo:font-variant", "normal");
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_w()
{
    QString text;
    int percent = 0;
    if (!requireAttribute("w:val", text) || !toInt(text, percent, "w@val"))
        return VyFilter::StatusWrongElement;
    if (percent > 0)
        characterStyle().setTextScale(percent);
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_vanish()
{
    m_currentTextStyle.addProperty("text:display", readBooleanAttr("w:val", true) ? "none" : "true", VyGenStyle::TextType);
    return VyFilter::StatusOk;
}

/// ODF has no borders around runs; a drawing in the run gets this one.
Status DocxXmlDocumentReader::read_bdr()
{
    QString style;
    if (!requireAttribute("w:val", style))
        return VyFilter::StatusWrongElement;
    m_borders.clear();
    m_paddings.clear();
    bool hasSpace = false;
    const qreal space = attribute("w:space").toDouble(&hasSpace);
    for (const BorderSide side : {TopSide, BottomSide, LeftSide, RightSide}) {
        buildBorderEntry(side, attribute("w:sz"), attribute("w:color"), style, m_borders);
        if (hasSpace)
            m_paddings[side] = space;
    }
    return VyFilter::StatusOk;
}

void DocxXmlDocumentReader::buildBorderEntry(BorderSide side, const QString &size, const QString &color, const QString &style, Borders &borders) const
{
    const QString line = odfBorderLineStyle(style);
    if (line.isEmpty())
        return;
    QColor odfColor = color.isEmpty() ? QColor(Qt::black) : hexColorToColor(color);
    if (!odfColor.isValid()) {
        const DrawingMLColorSchemeItemBase *dark = theme().colorScheme.value("dk1");
        odfColor = dark ? dark->value() : QColor(Qt::black);
    }
    QStringList parts{Utils::ST_EighthPointMeasure_to_ODF(size), line, odfColor.name()};
    parts.removeAll(QString());
    borders[side] = parts.join(' ');
}
