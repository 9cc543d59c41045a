// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCharacterStyle.h"

#include "OdfWords.h"
#include "StyleChain.h"

#include <QBrush>
#include <iterator>
#include <QPen>
#include <VyGenStyle.h>
#include <VyOdfStylesReader.h>
#include <VyUnit.h>
#include <VyXmlElement.h>
#include <VyXmlNS.h>

namespace
{
/// What Qt's own properties cannot say, kept beside them in the same format.
enum Property {
    // Keys inside a QTextFormat, so they must not clash with other user properties set on the same
    // format. KeptProperties lies 0x108 above UserProperty and its 19 rows reach 0x11A, still
    // below 0x180 where the other scripts begin. A new enumerator belongs before KeptProperties,
    // since the numbers right after it are taken by rows.
    UnderlineTypeProperty = QTextFormat::UserProperty + 0x100,
    UnderlineStyleProperty,
    UnderlineWeightProperty,
    UnderlineWidthProperty,
    UnderlineModeProperty,
    StrikeOutTypeProperty,
    StrikeOutStyleProperty,
    PositionProperty, // how high and how small, "33% 58%"
    KeptProperties, // one for each row of keptAttributes
    OtherScriptProperties = QTextFormat::UserProperty + 0x180 // one for each row of otherScripts
};

/// What a file says of texts in other scripts; empty where it says something of Western ones only.
constexpr struct {
    // The attribute itself, then its Western counterpart, whose presence without this one makes
    // loadTextProperties() store an empty marker. A row's index is also its offset from
    // OtherScriptProperties, so the table and the keys go together.
    const char *name, *western;
    // Clearing this Qt property through VyCharacterStyle::clearProperty() clears the row too.
    QTextFormat::Property shown;
} otherScripts[] = {
    {"style:font-family-asian", "fo:font-family", QTextFormat::FontFamily},
    {"style:font-family-complex", "fo:font-family", QTextFormat::FontFamily},
    {"style:font-size-asian", "fo:font-size", QTextFormat::FontPointSize},
    {"style:font-size-complex", "fo:font-size", QTextFormat::FontPointSize},
    {"style:font-weight-asian", "fo:font-weight", QTextFormat::FontWeight},
    {"style:font-weight-complex", "fo:font-weight", QTextFormat::FontWeight},
    {"style:font-style-asian", "fo:font-style", QTextFormat::FontItalic},
    {"style:font-style-complex", "fo:font-style", QTextFormat::FontItalic},
};

/// Text properties that Qt does not show, but that must not be lost.
constexpr const char *keptAttributes[] = {
    "fo:country",
    "fo:hyphenate",
    "fo:language",
    "fo:letter-spacing",
    "fo:text-shadow",
    "style:country-asian",
    "style:country-complex",
    "style:font-relief",
    "style:language-asian",
    "style:language-complex",
    "style:letter-kerning",
    "style:text-emphasize",
    "style:text-overline-color",
    "style:text-overline-mode",
    "style:text-overline-style",
    "style:text-overline-type",
    "style:text-overline-width",
    "style:use-window-font-color",
    "text:display",
};

constexpr OdfWord lineTypes[] = {
    {"none", VyCharacterStyle::NoLineType},
    {"single", VyCharacterStyle::SingleLine},
    {"double", VyCharacterStyle::DoubleLine},
};
constexpr OdfWord lineStyles[] = {
    {"none", VyCharacterStyle::NoLineStyle},
    {"solid", VyCharacterStyle::SolidLine},
    {"dash", VyCharacterStyle::DashLine},
    {"dotted", VyCharacterStyle::DottedLine},
    {"dot-dash", VyCharacterStyle::DotDashLine},
    {"dot-dot-dash", VyCharacterStyle::DotDotDashLine},
    {"long-dash", VyCharacterStyle::LongDashLine},
    {"wave", VyCharacterStyle::WaveLine},
};
constexpr OdfWord lineWeights[] = {
    {"auto", VyCharacterStyle::AutoWeight},
    {"normal", VyCharacterStyle::NormalWeight},
    {"bold", VyCharacterStyle::BoldWeight},
    {"thin", VyCharacterStyle::ThinWeight},
    {"medium", VyCharacterStyle::MediumWeight},
    {"thick", VyCharacterStyle::ThickWeight},
};
constexpr OdfWord lineModes[] = {
    {"continuous", VyCharacterStyle::ContinuousLine},
    {"skip-white-space", VyCharacterStyle::SkipWhiteSpaceLine},
};
// clang-format off
constexpr OdfWord fontWeights[] = {
    {"normal", QFont::Normal},  {"bold", QFont::Bold},      {"100", QFont::Thin},   {"200", QFont::ExtraLight},
    {"300", QFont::Light},      {"500", QFont::Medium},     {"600", QFont::DemiBold}, {"800", QFont::ExtraBold},
    {"900", QFont::Black},      {"400", QFont::Normal},     {"700", QFont::Bold},
};
// clang-format on
constexpr OdfWord genericFamilies[] = {
    {"roman", QFont::Serif},
    {"swiss", QFont::SansSerif},
    {"modern", QFont::TypeWriter},
    {"decorative", QFont::Decorative},
    {"script", QFont::Cursive},
    {"system", QFont::System},
    {"modern", QFont::Monospace},
};
// Small capitals are absent because OpenDocument says them in fo:font-variant; loading and saving
// treat them apart.
constexpr OdfWord textTransforms[] = {
    {"none", QFont::MixedCase},
    {"uppercase", QFont::AllUppercase},
    {"lowercase", QFont::AllLowercase},
    {"capitalize", QFont::Capitalize},
};

/// What of a line style Qt can draw.
QTextCharFormat::UnderlineStyle drawnAs(int style)
{
    // clang-format off
    constexpr QTextCharFormat::UnderlineStyle drawn[] = {
        QTextCharFormat::NoUnderline,   QTextCharFormat::SingleUnderline, QTextCharFormat::DashUnderline,
        QTextCharFormat::DotLine,       QTextCharFormat::DashDotLine,     QTextCharFormat::DashDotDotLine,
        QTextCharFormat::DashUnderline, QTextCharFormat::WaveUnderline,
    };
    // clang-format on
    return drawn[qBound(0, style, 7)];
}

// Inverse of drawnAs() as far as there is one. The lowest style wins where two are drawn alike:
// DashUnderline gives DashLine (2), not LongDashLine (6). What the table lacks, such as
// SpellCheckUnderline, becomes a solid line.
int styleDrawnAs(QTextCharFormat::UnderlineStyle drawn)
{
    for (int style = 0; style <= VyCharacterStyle::WaveLine; ++style) {
        if (drawnAs(style) == drawn)
            return style;
    }
    return VyCharacterStyle::SolidLine;
}

/// Lines are drawn as soon as either their type or their style says so.
int effectiveStyle(const QTextCharFormat &format, int typeProperty, int styleProperty)
{
    // A type of "none" beats any style. Otherwise a style that was set decides, even if it is
    // "none", and a type standing alone means a solid line: "double" without a style gives
    // SolidLine. With neither set, intProperty() yields 0, which is NoLineStyle.
    const bool hasType = format.hasProperty(typeProperty);
    if (hasType && format.intProperty(typeProperty) == VyCharacterStyle::NoLineType)
        return VyCharacterStyle::NoLineStyle;
    return format.hasProperty(styleProperty) || !hasType ? format.intProperty(styleProperty) : VyCharacterStyle::SolidLine;
}

QString colorName(const QBrush &brush)
{
    // A brush without a pattern still has a colour, black by default, so its name would turn "no
    // background" into a black one.
    return brush.style() == Qt::NoBrush ? QString("transparent") : brush.color().name();
}

/// "super 58%" and its kin: a word or the height above the line, then the size.
QTextCharFormat::VerticalAlignment alignmentFromPosition(const QString &position)
{
    // "33% 58%" has the height 33 and is superscript, "-33% 58%" is subscript, "0% 100%" is
    // normal.
    const QString height = position.section(' ', 0, 0);
    const double percent = QString(height).remove('%').toDouble();
    if (height == "super" || percent > 0)
        return QTextCharFormat::AlignSuperScript;
    return height == "sub" || percent < 0 ? QTextCharFormat::AlignSubScript : QTextCharFormat::AlignNormal;
}

QString withoutQuotes(QString family)
{
    // Only the first family of a list is kept: "'Liberation Sans', Arial" becomes Liberation Sans.
    // The size check keeps a lone quote character from being cut.
    family = family.section(',', 0, 0).trimmed();
    return family.size() > 1 && (family.startsWith('\'') || family.startsWith('"')) ? family.mid(1, family.size() - 2)
                                                                                    : family;
}

/// "fo:font-size", "style:font-weight-asian" …, and "fo:font-family" also where the style names a declared font.
QString fontProperty(const VyXmlElement &properties, const VyOdfStylesReader &reader, const char *name)
{
    const QString value = attributeCalled(properties, name);
    // Without its prefix, "style:font-family-asian" becomes "font-family-asian", which also serves
    // below to build the name of the attribute that refers to a declared font.
    QString declared = QString(name).section(':', 1);
    if (!declared.startsWith("font-family"))
        return value;
    // A family given directly goes before a declared font.
    if (!value.isEmpty())
        return withoutQuotes(value);
    // "font-family-asian" turns into "font-name-asian", so each script looks up its own declared
    // font.
    const QString font = properties.attributeNS(VyXmlNS::style, declared.replace("family", "name"));
    const VyXmlElement *face = font.isEmpty() ? nullptr : reader.findStyle(font);
    // The reader may know another kind of style by that name, hence the check for font-face. A
    // declaration without svg:font-family stands for a family called like the font itself. The
    // null string at the end tells callers that nothing was said.
    return face && face->localName() == "font-face" ? withoutQuotes(face->attributeNS(VyXmlNS::svg, "font-family", font)) : QString();
}
}

VyCharacterStyle::VyCharacterStyle(QObject *parent)
    : QObject(parent)
{
}

VyCharacterStyle::~VyCharacterStyle() = default;

QString VyCharacterStyle::name() const
{
    return m_name;
}

void VyCharacterStyle::setName(const QString &name)
{
    m_name = name;
}

// ---- Font

void VyCharacterStyle::setFontFamily(const QString &family)
{
    m_format.clearProperty(QTextFormat::FontFamilies); // would win
    m_format.setFontFamily(family);
}

void VyCharacterStyle::setFontPointSize(qreal size)
{
    m_format.setFontPointSize(size);
}

void VyCharacterStyle::setFontWeight(int weight)
{
    m_format.setFontWeight(weight);
}

void VyCharacterStyle::setFontItalic(bool italic)
{
    m_format.setFontItalic(italic);
}

void VyCharacterStyle::setFontFixedPitch(bool fixedPitch)
{
    m_format.setFontFixedPitch(fixedPitch);
}

void VyCharacterStyle::setFontStyleHint(QFont::StyleHint hint)
{
    m_format.setFontStyleHint(hint);
}

void VyCharacterStyle::setFontCapitalization(QFont::Capitalization capitalization)
{
    m_format.setFontCapitalization(capitalization);
}

void VyCharacterStyle::setTextScale(int percent)
{
    // Qt's stretch is a percentage as well, so 100 leaves the width of the letters alone.
    m_format.setFontStretch(percent);
}

// ---- Lines

void VyCharacterStyle::setUnderlineType(LineType type)
{
    // Has to be stored first, since underlineStyle() on the next line reads type and style
    // together. A double line without a style is drawn as a single underline; that it is double
    // survives only in this property.
    m_format.setProperty(UnderlineTypeProperty, type);
    m_format.setUnderlineStyle(drawnAs(underlineStyle()));
}

void VyCharacterStyle::setUnderlineStyle(LineStyle style)
{
    // Stored before it is drawn, as for the type. A long dash looks like a dash in Qt, and a style
    // set while the type is NoLineType stays invisible.
    m_format.setProperty(UnderlineStyleProperty, style);
    m_format.setUnderlineStyle(drawnAs(underlineStyle()));
}

VyCharacterStyle::LineStyle VyCharacterStyle::underlineStyle() const
{
    return LineStyle(effectiveStyle(m_format, UnderlineTypeProperty, UnderlineStyleProperty));
}

void VyCharacterStyle::setUnderlineWidth(LineWeight weight, qreal width)
{
    m_format.setProperty(UnderlineWeightProperty, weight);
    // A width of 0, the default, removes an earlier one. Otherwise the old length would win over
    // the new weight in saveOdf().
    if (width > 0)
        m_format.setProperty(UnderlineWidthProperty, width);
    else
        m_format.clearProperty(UnderlineWidthProperty);
}

void VyCharacterStyle::setUnderlineMode(LineMode mode)
{
    m_format.setProperty(UnderlineModeProperty, mode);
}

void VyCharacterStyle::setUnderlineColor(const QColor &color)
{
    m_format.setUnderlineColor(color);
}

void VyCharacterStyle::setStrikeOutType(LineType type)
{
    m_format.setProperty(StrikeOutTypeProperty, type);
    // Qt knows strike-out only as on or off, so the kind of line lives in our own properties
    // alone.
    m_format.setFontStrikeOut(effectiveStyle(m_format, StrikeOutTypeProperty, StrikeOutStyleProperty) != NoLineStyle);
}

void VyCharacterStyle::setStrikeOutStyle(LineStyle style)
{
    m_format.setProperty(StrikeOutStyleProperty, style);
    m_format.setFontStrikeOut(effectiveStyle(m_format, StrikeOutTypeProperty, StrikeOutStyleProperty) != NoLineStyle);
}

// ---- Colours and position

void VyCharacterStyle::setForeground(const QBrush &brush)
{
    m_format.setForeground(brush);
}

void VyCharacterStyle::setBackground(const QBrush &brush)
{
    m_format.setBackground(brush);
}

QBrush VyCharacterStyle::background() const
{
    return m_format.background();
}

void VyCharacterStyle::setTextOutline(const QPen &pen)
{
    m_format.setTextOutline(pen);
}

void VyCharacterStyle::setVerticalAlignment(QTextCharFormat::VerticalAlignment alignment)
{
    m_format.setVerticalAlignment(alignment);
}

// ---- Formats

void VyCharacterStyle::copyProperties(const QTextCharFormat &format)
{
    m_format = format;
    // Values that are copied in count as set on purpose. With the old defaults still here,
    // removeHardCodedDefaults() could drop those that happen to be equal.
    m_builtIn = QTextCharFormat();

    // Whoever changed only what Qt draws has the last word over what stands beside it.
    if (format.hasProperty(QTextFormat::TextUnderlineStyle) || format.hasProperty(QTextFormat::FontUnderline)) {
        // A format may carry only the plain FontUnderline flag. Its underline style then reads
        // NoUnderline although it is underlined, so it counts as a single underline.
        const auto drawn = format.fontUnderline() && format.underlineStyle() == QTextCharFormat::NoUnderline
            ? QTextCharFormat::SingleUnderline
            : format.underlineStyle();
        const bool isKnown = m_format.hasProperty(UnderlineTypeProperty) || m_format.hasProperty(UnderlineStyleProperty);
        // Our finer properties stay as long as they lead to the same drawing: LongDashLine is kept
        // beside DashUnderline. If nothing was known, even an explicit NoUnderline is recorded, so
        // that saveOdf() can write "none".
        if (!isKnown || drawnAs(underlineStyle()) != drawn) {
            // The type has to go, because a leftover NoLineType would overrule the style set next.
            m_format.clearProperty(UnderlineTypeProperty);
            m_format.setProperty(UnderlineStyleProperty, styleDrawnAs(drawn));
        }
    }
    if (format.hasProperty(QTextFormat::FontStrikeOut)) {
        const bool isKnown = m_format.hasProperty(StrikeOutTypeProperty) || m_format.hasProperty(StrikeOutStyleProperty);
        const int line = effectiveStyle(m_format, StrikeOutTypeProperty, StrikeOutStyleProperty);
        // Only on and off are compared, so a double or dotted strike-out survives while Qt's flag
        // agrees with it.
        if (!isKnown || (line != NoLineStyle) != format.fontStrikeOut()) {
            m_format.clearProperty(StrikeOutTypeProperty);
            m_format.setProperty(StrikeOutStyleProperty, format.fontStrikeOut() ? SolidLine : NoLineStyle);
        }
    }
}

void VyCharacterStyle::applyStyle(QTextCharFormat &format) const
{
    // A list of families left in the target would win over the single family merged below.
    if (m_format.hasProperty(QTextFormat::FontFamily) && !m_format.hasProperty(QTextFormat::FontFamilies))
        format.clearProperty(QTextFormat::FontFamilies);
    QTextCharFormat changes = m_format;
    for (int i = 0; i < int(std::size(otherScripts)); ++i) {
        const int property = OtherScriptProperties + i;
        // An empty entry only marks that a file spoke of Western text alone. It must not wipe out
        // what the target already knows of the other script, so it is taken out of the copy; where
        // the target has nothing, the marker is merged along.
        if (m_format.stringProperty(property).isEmpty() && format.hasProperty(property))
            changes.clearProperty(property);
    }
    format.merge(changes);
}

void VyCharacterStyle::clearProperty(QTextCharFormat &format, QTextFormat::Property property)
{
    format.clearProperty(property);
    for (int i = 0; i < int(std::size(otherScripts)); ++i) {
        // For FontPointSize this clears the Asian and the complex size, rows 2 and 3. Left behind,
        // they would still be saved after the size itself is gone.
        if (otherScripts[i].shown == property)
            format.clearProperty(OtherScriptProperties + i);
    }
}

void VyCharacterStyle::setBuiltInDefaults(const QTextCharFormat &format)
{
    m_format = format;
    // The same values a second time, as the yardstick by which removeHardCodedDefaults() sees what
    // has changed.
    m_builtIn = format;
}

void VyCharacterStyle::removeHardCodedDefaults()
{
    const QMap<int, QVariant> builtIn = m_builtIn.properties();
    for (auto property = builtIn.cbegin(); property != builtIn.cend(); ++property) {
        // Only the value is compared. With a built-in size of 12, a size of 14 stays, while 12 is
        // dropped even if somebody set it again. Properties cleared in the meantime read as
        // invalid and do not match.
        if (m_format.property(property.key()) == property.value())
            m_format.clearProperty(property.key());
    }
    // From here on nothing counts as built in, so a second call changes nothing.
    m_builtIn = QTextCharFormat();
}

// ---- OpenDocument

void VyCharacterStyle::loadOdf(const VyXmlElement &style, VyOdfStylesReader &reader)
{
    // The display name is what users see; the internal name steps in where it is missing. With
    // neither, the present name stays.
    const QString name = style.attributeNS(VyXmlNS::style, "display-name", style.attributeNS(VyXmlNS::style, "name"));
    if (!name.isEmpty())
        setName(name);
    const auto chain = styleChain(style, reader);
    // Each element is laid over the result of those before it, so the last one that says something
    // wins, and a relative font size counts from what the earlier ones left. Nothing is reset
    // beforehand: properties set before loading remain unless the chain sets them.
    for (const VyXmlElement &ancestorOrSelf : chain) {
        const VyXmlElement properties = VyXml::namedItemNS(ancestorOrSelf, VyXmlNS::style, "text-properties");
        if (!properties.isNull())
            loadTextProperties(properties, reader);
    }
}

void VyCharacterStyle::loadTextProperties(const VyXmlElement &properties, const VyOdfStylesReader &reader)
{
    const auto fo = [&](const char *name) { return properties.attributeNS(VyXmlNS::fo, name); };
    const auto style = [&](const char *name) { return properties.attributeNS(VyXmlNS::style, name); };
    // Words that are not in the table are passed over, so the value from an earlier element of the
    // chain stays.
    const auto ifWord = [](const auto &table, const QString &word, const auto &set) {
        if (const OdfWord *known = findWord(table, word))
            set(known->value);
    };

    const QString family = fontProperty(properties, reader, "fo:font-family");
    if (!family.isEmpty())
        setFontFamily(family);
    for (int i = 0; i < int(std::size(otherScripts)); ++i) {
        const QString other = fontProperty(properties, reader, otherScripts[i].name);
        // Three cases: a value for this script is stored; a Western value alone leaves an empty
        // marker, unless an earlier element already gave something for this script; with neither,
        // nothing happens. For "fo:font-size" alone, both size rows get the marker.
        if (!other.isEmpty())
            m_format.setProperty(OtherScriptProperties + i, other);
        else if (!m_format.hasProperty(OtherScriptProperties + i) && !fontProperty(properties, reader, otherScripts[i].western).isEmpty())
            m_format.setProperty(OtherScriptProperties + i, QString(""));
    }
    // A percentage is taken from the size loaded so far: 12 points and "150%" give 12 * 150 / 100
    // = 18. Lengths that are not positive are ignored.
    const QString size = fo("font-size");
    if (size.endsWith('%') && m_format.hasProperty(QTextFormat::FontPointSize))
        setFontPointSize(m_format.fontPointSize() * size.chopped(1).toDouble() / 100);
    else if (VyUnit::parseValue(size) > 0)
        setFontPointSize(VyUnit::parseValue(size));
    ifWord(fontWeights, fo("font-weight"), [this](int weight) { setFontWeight(weight); });
    // Everything but "normal" counts as italic, "oblique" included, and is later saved as
    // "italic".
    if (!fo("font-style").isEmpty())
        setFontItalic(fo("font-style") != "normal");
    if (!style("font-pitch").isEmpty())
        setFontFixedPitch(style("font-pitch") == "fixed");
    ifWord(genericFamilies, style("font-family-generic"), [this](int hint) { setFontStyleHint(QFont::StyleHint(hint)); });
    ifWord(textTransforms, fo("text-transform"),
           [this](int transform) { setFontCapitalization(QFont::Capitalization(transform)); });
    // Comes after text-transform because Qt has a single property for both: with "uppercase" and
    // "small-caps" together, small capitals win.
    if (fo("font-variant") == "small-caps")
        setFontCapitalization(QFont::SmallCaps);
    // Only percentages are understood: "150%" becomes a stretch of 150.
    if (style("text-scale").endsWith('%'))
        setTextScale(style("text-scale").chopped(1).toInt());

    ifWord(lineTypes, style("text-underline-type"), [this](int type) { setUnderlineType(LineType(type)); });
    ifWord(lineStyles, style("text-underline-style"), [this](int line) { setUnderlineStyle(LineStyle(line)); });
    // Either a word or a length. "thick" sets the weight and drops an inherited length, while
    // "2pt" sets the width 2 with AutoWeight.
    const QString width = style("text-underline-width");
    if (const OdfWord *weight = findWord(lineWeights, width))
        setUnderlineWidth(LineWeight(weight->value));
    else if (VyUnit::parseValue(width) > 0)
        setUnderlineWidth(AutoWeight, VyUnit::parseValue(width));
    ifWord(lineModes, style("text-underline-mode"), [this](int mode) { setUnderlineMode(LineMode(mode)); });
    // "font-color" is no colour to QColor and therefore invalid, as is a missing attribute; both
    // leave the underline colour as it was.
    const QColor underlineColor(style("text-underline-color"));
    if (underlineColor.isValid())
        setUnderlineColor(underlineColor);
    ifWord(lineTypes, style("text-line-through-type"), [this](int type) { setStrikeOutType(LineType(type)); });
    ifWord(lineStyles, style("text-line-through-style"), [this](int line) { setStrikeOutStyle(LineStyle(line)); });

    const QColor foreground(fo("color"));
    if (foreground.isValid())
        setForeground(foreground);
    // Asked first because QColor takes "transparent" as a valid colour, whose name() would be
    // saved as "#000000". The empty brush is stored as a property, so it can also override an
    // inherited background.
    if (fo("background-color") == "transparent")
        setBackground(Qt::NoBrush);
    else if (QColor(fo("background-color")).isValid())
        setBackground(QColor(fo("background-color")));
    // Switching off is stored as well, as a pen that draws nothing, so that it overrides an
    // outline from elsewhere and is saved as "false".
    if (!style("text-outline").isEmpty())
        setTextOutline(style("text-outline") == "true" ? QPen(Qt::SolidLine) : QPen(Qt::NoPen));
    if (!style("text-position").isEmpty()) {
        setVerticalAlignment(alignmentFromPosition(style("text-position")));
        // Qt keeps only above, below or normal. The full text lets saveOdf() write "33% 58%"
        // again, as long as the alignment still matches.
        m_format.setProperty(PositionProperty, style("text-position"));
    }

    loadKeptAttributes(m_format, KeptProperties, keptAttributes, properties);
}

void VyCharacterStyle::saveOdf(VyGenStyle &style) const
{
    // A null string means there is nothing to write, whereas an empty one is passed on.
    const auto add = [&](const char *name, const QString &value) {
        if (!value.isNull())
            style.addProperty(name, value, VyGenStyle::TextType);
    };
    const auto addWord = [&](const char *name, const auto &table, int property) {
        if (m_format.hasProperty(property))
            add(name, wordFor(table, m_format.intProperty(property)));
    };

    // Only the first family is written; a list goes before the single FontFamily, as it does in
    // Qt.
    const QStringList families = m_format.fontFamilies().toStringList();
    if (!families.isEmpty() || m_format.hasProperty(QTextFormat::FontFamily))
        style.addFontProperty("font-family", families.isEmpty() ? m_format.fontFamily() : families.first());
    // An unset size reads as 0 and is left out by the same test.
    if (m_format.fontPointSize() > 0)
        style.addFontProperty("font-size", QString::number(m_format.fontPointSize()) + "pt");
    if (m_format.hasProperty(QTextFormat::FontWeight))
        style.addFontProperty("font-weight", nearestWord(fontWeights, m_format.fontWeight()));
    if (m_format.hasProperty(QTextFormat::FontItalic))
        style.addFontProperty("font-style", m_format.fontItalic() ? "italic" : "normal");
    for (int i = 0; i < int(std::size(otherScripts)); ++i) {
        if (!m_format.hasProperty(OtherScriptProperties + i))
            continue;
        // Has to follow the font properties above, so that what is known of this script replaces
        // whatever stands under the name by then. An empty marker only removes it: the file did
        // not mention the script, and neither does the saved style.
        style.removeProperty(otherScripts[i].name, VyGenStyle::TextType);
        if (!m_format.stringProperty(OtherScriptProperties + i).isEmpty())
            add(otherScripts[i].name, m_format.stringProperty(OtherScriptProperties + i));
    }
    if (m_format.hasProperty(QTextFormat::FontFixedPitch))
        add("style:font-pitch", m_format.fontFixedPitch() ? "fixed" : "variable");
    addWord("style:font-family-generic", genericFamilies, QTextFormat::FontStyleHint);
    if (m_format.hasProperty(QTextFormat::FontCapitalization)) {
        // Some readers have one place for both: what is off would switch off the other.
        const auto capitals = m_format.fontCapitalization();
        // Small capitals write only the variant, uppercase and its like only the transform, and
        // MixedCase writes both as off, since it has to cancel either one.
        if (capitals == QFont::SmallCaps || capitals == QFont::MixedCase)
            add("fo:font-variant", capitals == QFont::SmallCaps ? "small-caps" : "normal");
        if (capitals != QFont::SmallCaps)
            add("fo:text-transform", wordFor(textTransforms, capitals));
    }
    if (m_format.fontStretch() > 0 && m_format.hasProperty(QTextFormat::FontStretch))
        add("style:text-scale", QString::number(m_format.fontStretch()) + '%');

    const auto saveLine = [&](const char *typeName, int typeProperty, const char *styleName, int styleProperty) {
        if (!m_format.hasProperty(typeProperty) && !m_format.hasProperty(styleProperty))
            return;
        // Type and style are written as a pair that agrees, whichever was set. DoubleLine alone
        // gives "double" and "solid", WaveLine alone "single" and "wave", and a line switched off
        // by either one gives "none" for both.
        const int line = effectiveStyle(m_format, typeProperty, styleProperty);
        const int type = m_format.hasProperty(typeProperty) ? m_format.intProperty(typeProperty) : SingleLine;
        add(typeName, wordFor(lineTypes, line == NoLineStyle ? NoLineType : type));
        add(styleName, wordFor(lineStyles, line));
    };
    saveLine("style:text-underline-type", UnderlineTypeProperty, "style:text-underline-style", UnderlineStyleProperty);
    saveLine("style:text-line-through-type", StrikeOutTypeProperty, "style:text-line-through-style", StrikeOutStyleProperty);
    // Alone, these would switch off an underline that comes from elsewhere.
    if (m_format.hasProperty(UnderlineTypeProperty) || m_format.hasProperty(UnderlineStyleProperty)) {
        // An exact width goes before the weight, which is only AutoWeight when the width came from
        // a file.
        if (m_format.hasProperty(UnderlineWidthProperty))
            style.addPropertyPt("style:text-underline-width", m_format.doubleProperty(UnderlineWidthProperty), VyGenStyle::TextType);
        else
            addWord("style:text-underline-width", lineWeights, UnderlineWeightProperty);
        addWord("style:text-underline-mode", lineModes, UnderlineModeProperty);
        if (m_format.underlineColor().isValid())
            add("style:text-underline-color", m_format.underlineColor().name());
    }

    if (m_format.hasProperty(QTextFormat::ForegroundBrush))
        add("fo:color", m_format.foreground().color().name());
    if (m_format.hasProperty(QTextFormat::BackgroundBrush))
        add("fo:background-color", colorName(m_format.background()));
    if (m_format.hasProperty(QTextFormat::TextOutline))
        add("style:text-outline", m_format.textOutline().style() == Qt::NoPen ? "false" : "true");
    if (m_format.hasProperty(QTextFormat::TextVerticalAlignment)) {
        // The stored text is used only if it still means the present alignment. After "33% 58%"
        // and a later change to subscript, "sub 58%" is written; alignments other than super- and
        // subscript become "0% 100%".
        const auto alignment = m_format.verticalAlignment();
        QString position = m_format.stringProperty(PositionProperty);
        if (position.isEmpty() || alignmentFromPosition(position) != alignment) { // changed since
            position = alignment == QTextCharFormat::AlignSuperScript ? "super 58%"
                : alignment == QTextCharFormat::AlignSubScript        ? "sub 58%"
                                                                      : "0% 100%";
        }
        add("style:text-position", position);
    }
    saveKeptAttributes(m_format, KeptProperties, keptAttributes, style, VyGenStyle::TextType);
}
