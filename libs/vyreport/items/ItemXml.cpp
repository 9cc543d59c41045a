// SPDX-License-Identifier: LGPL-2.0-or-later

// How all items stand in a definition. What reads and what writes share the tables.
#include "TextLook.h"
#include "VyReportDesignerItemBase.h"
#include "VyReportItemBase.h"

#include <QDomElement>
#include <QFontInfo>

namespace
{
// Reads and writes what report items have in common in a definition: place and size, text style
// and line style. Each parse function has a counterpart that builds the XML, and the names of pen
// styles, weights and capitals come from tables used in both directions, so a new entry serves
// both. The parse functions for styles return false for a wrong tag, and the one for text also for
// a number it cannot read; the style may be partly filled by then.
struct LineStyleName {
    Qt::PenStyle style;
    const char *name;
};
constexpr LineStyleName lineStyles[] = {
    {Qt::SolidLine, "solid"},
    {Qt::NoPen, "nopen"},
    {Qt::DashLine, "dash"},
    {Qt::DotLine, "dot"},
    {Qt::DashDotLine, "dashdot"},
    {Qt::DashDotDotLine, "dashdotdot"},
};

/// All other weights w stand as 8 w + 100.
struct Weight {
    // On the font's scale up to 99, not the hundreds used in the attribute.
    int weight;
    const char *name;
};
// Reading takes the first match, so "600" gives DemiBold - 1, while both weights are written as
// "600". The names cannot collide with written numbers: 200 and 600 would need a w of 12.5 and
// 62.5, and 900 one of 100, above the heaviest.
constexpr Weight weights[] = {
    {QFont::Normal, "normal"},
    {QFont::Light, "200"},
    {QFont::DemiBold - 1, "600"},
    {QFont::DemiBold, "600"},
    {QFont::Bold, "bold"},
    {QFont::Black, "900"},
};
constexpr int heaviestWeight = 99;

// An absent attribute and "none" are off; any other type, such as "single", is on.
bool isOn(const QString &lineType)
{
    return !lineType.isEmpty() && lineType != "none";
}

bool readWeight(const QString &text, QFont &font)
{
    for (const Weight &weight : weights) {
        if (text == weight.name) {
            font.setWeight(weight.weight);
            return true;
        }
    }
    bool isNumber = true;
    // Reverses the formula: "500" gives (500 - 100) / 8 = 50. Empty text gives -1, which keeps the
    // font's weight and still counts as read. For a text that is no number, isNumber turns false.
    const int weight = text.isEmpty() ? -1 : (text.toInt(&isNumber) - 100) / 8;
    if (isNumber && weight >= 0)
        font.setWeight(qMin(weight, heaviestWeight));
    return isNumber;
}

// Named weights go first; a weight of 57 becomes 556, which readWeight() turns back into 57.
QString weightName(int weight)
{
    for (const Weight &known : weights) {
        if (known.weight == weight)
            return known.name;
    }
    return QString::number(8 * weight + 100);
}

// "110%" sets a spacing of 110 percent, "1.5" an absolute one of 1.5. Empty text succeeds and
// leaves the font alone; other text fails and leaves it alone too.
bool readLetterSpacing(QString text, QFont &font)
{
    if (text.isEmpty())
        return true;
    const bool isPercentage = text.endsWith('%');
    if (isPercentage)
        text.chop(1);
    bool isNumber;
    const double spacing = text.toDouble(&isNumber);
    if (isNumber)
        font.setLetterSpacing(isPercentage ? QFont::PercentageSpacing : QFont::AbsoluteSpacing, spacing);
    return isNumber;
}

/// Empty for the usual one.
QString letterSpacingText(const QFont &font)
{
    const double spacing = font.letterSpacing();
    const bool isPercentage = font.letterSpacingType() == QFont::PercentageSpacing;
    // 100 is the usual spacing only as a percentage; an absolute 100 is written.
    if (spacing == 0 || (isPercentage && spacing == 100))
        return {};
    QString text = QString::number(spacing, 'f', 2);
    // Whole numbers lose their decimals, "110.00" becoming "110", while "1.50" stays.
    if (text.endsWith(".00"))
        text.chop(3);
    return isPercentage ? text + '%' : text;
}

bool readFont(const QDomElement &element, QFont &font)
{
    // Starts afresh, so that nothing of an earlier font remains where an attribute is absent.
    font = QFont();
    for (const TextLook::Capitals &known : TextLook::capitals) {
        if (element.attribute(QString("fo:") + known.name) == known.value) {
            font.setCapitalization(known.capitalization);
            break;
        }
    }
    // The result is kept for the end, so that an unreadable weight does not stop the reading of
    // the rest.
    const bool hasWeight = readWeight(element.attribute("fo:font-weight", "normal"), font);
    font.setItalic(element.attribute("fo:font-style") == "italic");
    font.setFixedPitch(element.attribute("style:font-pitch") == "fixed");
    font.setFamily(element.attribute("fo:font-family"));
    // An absent attribute turns kerning off, though a new QFont has it on. This is why writeFont()
    // writes it in both cases.
    font.setKerning(element.attribute("style:letter-kerning") == "true");
    font.setUnderline(isOn(element.attribute("style:text-underline-type")));
    font.setStrikeOut(isOn(element.attribute("style:text-line-through-type")));
    bool hasSize;
    // An absent or unreadable size gives 0: the font keeps its default size and the function
    // returns false.
    const int size = element.attribute("fo:font-size").toUInt(&hasSize);
    if (size > 0)
        font.setPointSize(size);
    // The spacing stands first in the condition because the later operands could otherwise keep it
    // from being read.
    return readLetterSpacing(element.attribute("fo:letter-spacing"), font) && hasWeight && hasSize;
}

void writeFont(QDomElement &element, const QFont &font)
{
    for (const TextLook::Capitals &known : TextLook::capitals) {
        if (font.capitalization() == known.capitalization)
            element.setAttribute(QString("fo:") + known.name, known.value);
    }
    // May be left out because readFont() takes an absent weight as "normal".
    if (font.weight() != QFont::Normal)
        element.setAttribute("fo:font-weight", weightName(font.weight()));
    if (font.italic())
        element.setAttribute("fo:font-style", "italic");
    if (font.fixedPitch())
        element.setAttribute("style:font-pitch", "fixed");
    if (!font.family().isEmpty())
        element.setAttribute("fo:font-family", font.family());
    element.setAttribute("style:letter-kerning", font.kerning() ? "true" : "false");
    if (font.underline())
        element.setAttribute("style:text-underline-type", "single");
    if (font.strikeOut())
        element.setAttribute("style:text-line-through-type", "single");
    // A font whose size was set in pixels has a point size of -1. QFontInfo then gives the points
    // of the font really used.
    const bool isInPixels = font.pointSize() < 0;
    element.setAttribute("fo:font-size", isInPixels ? QFontInfo(font).pointSize() : font.pointSize());
    const QString spacing = letterSpacingText(font);
    if (!spacing.isEmpty())
        element.setAttribute("fo:letter-spacing", spacing);
}

/// An absent opacity is a full one.
bool readOpacity(const QString &text, int &opacity)
{
    opacity = 100;
    if (text.isEmpty())
        return true;
    bool isNumber = false;
    // Only a percentage is accepted: "50%" gives 50, while "50" gives 0 and false.
    opacity = text.endsWith('%') ? text.chopped(1).toInt(&isNumber) : 0;
    return isNumber;
}
}

bool VyReportItemBase::parseReportRect(const QDomElement &element, ZpPos *position, ZpSize *size)
{
    // Each absent length counts as 1cm, about 28.3 points.
    const auto length = [&](const char *name) { return VyUnit::parseValue(element.attribute(name, "1cm")); };
    position->setPointPos({length("svg:x"), length("svg:y")});
    size->setPointSize({length("svg:width"), length("svg:height")});
    return true;
}

bool VyReportItemBase::parseReportTextStyleData(const QDomElement &element, ZpTextStyleData &style)
{
    if (element.tagName() != "report:text-style")
        return false;
    style.backgroundColor = QColor(element.attribute("fo:background-color", "#ffffff"));
    style.foregroundColor = QColor(element.attribute("fo:foreground-color", "#000000"));
    // An unreadable opacity ends the reading here, and the font stays as it was.
    return readOpacity(element.attribute("fo:background-opacity"), style.backgroundOpacity) && readFont(element, style.font);
}

bool VyReportItemBase::parseReportLineStyleData(const QDomElement &element, ZpLineStyleData &style)
{
    if (element.tagName() != "report:line-style")
        return false;
    style.lineColor = QColor(element.attribute("report:line-color", "#ffffff"));
    // Text that is no number gives a weight of 0, and so an invisible line.
    style.weight = element.attribute("report:line-weight", "0").toInt();
    const QString name = element.attribute("report:line-style", "nopen");
    // An absent name means no line, but an unknown one leaves the style that the caller passed in.
    for (const LineStyleName &known : lineStyles) {
        if (name == known.name)
            style.style = known.style;
    }
    return true;
}

void VyReportDesignerItemBase::setPointAttribute(QDomElement &element, const QString &name, qreal points)
{
    // Fixed notation avoids exponents, and the 15 decimals keep the loss small when the length is
    // read back.
    element.setAttribute(name, QString::number(points, 'f', 15) + "pt");
}

void VyReportDesignerItemBase::buildXMLRect(QDomDocument &, QDomElement &element, const ZpPos *position, const ZpSize *size)
{
    // Takes the stored points, so the definition does not depend on the unit that the user has
    // chosen.
    setPointAttribute(element, "svg:x", position->toPoint().x());
    setPointAttribute(element, "svg:y", position->toPoint().y());
    setPointAttribute(element, "svg:width", size->toPoint().width());
    setPointAttribute(element, "svg:height", size->toPoint().height());
}

void VyReportDesignerItemBase::buildXMLTextStyle(QDomDocument &document, QDomElement &element, const ZpTextStyleData &style)
{
    QDomElement styleElement = document.createElement("report:text-style");
    // name() gives #rrggbb without alpha; the opacity has an attribute of its own.
    styleElement.setAttribute("fo:background-color", style.backgroundColor.name());
    styleElement.setAttribute("fo:foreground-color", style.foregroundColor.name());
    styleElement.setAttribute("fo:background-opacity", QString::number(style.backgroundOpacity) + '%');
    writeFont(styleElement, style.font);
    element.appendChild(styleElement);
}

void VyReportDesignerItemBase::buildXMLLineStyle(QDomDocument &document, QDomElement &element, const ZpLineStyleData &style)
{
    // Stays for a pen style that the table does not have, such as Qt::CustomDashLine.
    const char *name = "solid";
    for (const LineStyleName &known : lineStyles) {
        if (style.style == known.style)
            name = known.name;
    }
    QDomElement styleElement = document.createElement("report:line-style");
    styleElement.setAttribute("report:line-color", style.lineColor.name());
    styleElement.setAttribute("report:line-weight", style.weight);
    styleElement.setAttribute("report:line-style", name);
    element.appendChild(styleElement);
}
