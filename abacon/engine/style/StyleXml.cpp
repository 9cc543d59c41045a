// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Currency.h"
#include "StyleManager.h"
#include "StyleNumberFormat.h"
#include "StyleSteps.h"
#include "SubStyle.h"
#include "Util.h"

#include <VyXmlElement.h>

#include <QBrush>
#include <QColor>
#include <QDomDocument>
#include <QFont>
#include <QPen>
#include <QVariant>

namespace Orvanta::Abacon
{
namespace
{
// The attributes and children of a "format" element, both ways

struct NumberAttribute {
    const char *name;
    Style::Key key;
    // A number outside these bounds is left out when loading, and that doesn't count as a failure:
    // an angle of 400 leaves the angle unsaid.
    int smallest, largest;
};
constexpr NumberAttribute numbers[] = {
    {"alignY", Style::VertAlignment, 0, Style::VJustified},
    {"float", Style::FloatFormatKey, 0, int(FloatFormat::NeverSigned)},
    {"floatcolor", Style::FloatColorKey, 0, Style::NegativeRed},
    {"format", Style::FormatTypeKey, 0, 400},
    {"angle", Style::Angle, -360, 360},
};

// Written as "yes" or "no", so that a flag switched off against its parent differs from one that
// isn't mentioned and is inherited.
struct Flag {
    const char *name;
    Style::Key key;
};
constexpr Flag flags[] = {
    {"multirow", Style::WrapText},
    {"verticaltext", Style::VerticalText},
    {"shrinktofit", Style::ShrinkToFit},
    {"thousands", Style::ThousandsSeparator},
    {"dontprinttext", Style::DoNotPrintText},
    {"noprotection", Style::NotProtected},
    {"hideall", Style::HideAll},
    {"hideformula", Style::HideFormula},
};

struct Text {
    const char *name;
    Style::Key key;
};
constexpr Text texts[] = {
    {"prefix", Style::Prefix},
    {"postfix", Style::Postfix},
    {"custom", Style::CustomFormat},
    {"sections", Style::Sections},
    {"kept", Style::KeptLook},
};

// Each is a child element with a "pen" inside. That keeps these pens apart from the "pen" directly
// below the format, which holds the font colour.
struct Border {
    const char *name;
    Style::Key key;
};
constexpr Border borders[] = {
    {"left-border", Style::LeftPen},
    {"top-border", Style::TopPen},
    {"right-border", Style::RightPen},
    {"bottom-border", Style::BottomPen},
    {"fall-diagonal", Style::FallDiagonalPen},
    {"up-diagonal", Style::GoUpDiagonalPen},
};

// clang-format off
constexpr Style::Key fontKeys[] = {
    Style::FontFamily, Style::FontSize, Style::FontBold, Style::FontItalic, Style::FontStrikeout, Style::FontUnderline,
};
// clang-format on
enum FontFlag {
    // These bits are stored in files, so their values must stay. They are used twice, for which
    // flags are set and for which are said at all: bold and italic together make 5.
    Bold = 1,
    Underline = 2,
    Italic = 4,
    StrikeOut = 8,
};

// Says that there is explicitly no colour, whereas a missing attribute leaves the colour to the
// parent.
constexpr char noColor[] = "none";
constexpr char waitingElement[] = "waiting-format";

const char *alignmentName(Style::StyleType type)
{
    // Cell styles and named styles use different attribute names. Saving and loading both ask
    // here, so that the two agree.
    return type == Style::Auto ? "align" : "alignX";
}

/// Reads a number if there is one; false when the text is none.
template<class Use>
bool readNumber(const VyXmlElement &element, const char *name, Use use)
{
    // A missing attribute is no failure, and `use` isn't called, so what the style had before
    // stays.
    if (!element.hasAttribute(name))
        return true;
    bool isNumber = false;
    const double number = element.attribute(name).toDouble(&isNumber);
    // The bounds keep the number within the range of an int, as many callers take one. Fractions
    // are cut off there: 2.7 arrives as 2.
    if (isNumber)
        use(qBound(-1e9, number, 1e9));
    return isNumber;
}
}

void Style::saveXML(QDomDocument &doc, QDomElement &format, const StyleManager *styleManager) const
{
    const bool isCellStyle = type() == Auto;
    // What differs from the parent is all that gets written, so that later changes to the parent
    // still reach the rest. Cell styles and named styles are compared with different views of
    // their parent.
    const Style own = changesTo(isCellStyle ? styleManager->inheritedStyle(parentName()) : styleManager->composedStyle(parentName()));
    // A cell style that adds nothing to its parent is written as "style-name" alone, and loadXML()
    // stops reading at that. With anything of its own it must be "parent", or the additions would
    // be ignored when loading.
    if (hasAttribute(NamedStyleKey))
        format.setAttribute(isCellStyle && own.isEmpty() ? "style-name" : "parent", parentName());
    const auto number = [](const SharedSubStyle &subStyle) { return QString::number(subStyle.value<int>()); };

    const QList<SharedSubStyle> subStyles = own.subStyles();
    // Keys found in one of the tables are written here. Those that need more than one attribute or
    // a special value are left to the code below.
    for (const SharedSubStyle &subStyle : subStyles) {
        const Key key = subStyle->type();
        for (const NumberAttribute &attribute : numbers) {
            if (attribute.key == key)
                format.setAttribute(attribute.name, number(subStyle));
        }
        for (const Flag &flag : flags) {
            if (flag.key == key)
                format.setAttribute(flag.name, subStyle.value<int>() ? "yes" : "no");
        }
        for (const Text &text : texts) {
            if (text.key == key)
                format.setAttribute(text.name, subStyle.value<QString>());
        }
        for (const Border &border : borders) {
            if (border.key == key) {
                QDomElement side = doc.createElement(border.name);
                side.appendChild(Util::penToXml("pen", subStyle.value<QPen>(), doc));
                format.appendChild(side);
            }
        }
    }

    if (own.hasAttribute(HorzAlignment))
        format.setAttribute(alignmentName(type()), halign());
    if (own.hasAttribute(Indentation))
        format.setAttribute("indent", indentation());
    // `own` tells whether to write, but the number is that of this style itself. The file thus
    // holds the resulting decimals, and loadXML() turns them into a step where one is needed.
    if (own.hasAttribute(Precision))
        format.setAttribute("precision", precision());
    // A change of the currency alone is enough when the money format is inherited, and so is a
    // change to the money format.
    if (formatType() == Format::Money && (own.hasAttribute(FormatTypeKey) || own.hasAttribute(CurrencyKey))) {
        format.setAttribute("type", currency().index());
        format.setAttribute("symbol", currency().code());
    }
    if (own.hasAttribute(BackgroundColor))
        format.setAttribute("bgcolor", backgroundColor().isValid() ? backgroundColor().name() : QString(noColor));
    if (own.hasAttribute(BackgroundBrush)) {
        format.setAttribute("brushcolor", backgroundBrush().color().name());
        format.setAttribute("brushstyle", backgroundBrush().style());
    }
    // A valid colour goes into a "pen" child. An invalid one can't be told by a pen and becomes an
    // attribute instead.
    if (own.hasAttribute(FontColor) && fontColor().isValid())
        format.appendChild(Util::penToXml("pen", QPen(fontColor()), doc));
    else if (own.hasAttribute(FontColor))
        format.setAttribute("textcolor", noColor);

    // The number format that waits is written by this same method into a nested element.
    if (const Style waiting = own.waitingFormat(); !waiting.isEmpty()) {
        QDomElement element = doc.createElement(waitingElement);
        waiting.saveXML(doc, element, styleManager);
        format.appendChild(element);
    }

    // Older programs know only whole fonts of cells.
    if (isCellStyle && std::any_of(std::begin(fontKeys), std::end(fontKeys), [&](Key key) { return own.hasAttribute(key); }))
        format.appendChild(Util::fontToXml("font", font(), doc));
    // Each key that leads to the "font" child above also leads to "font-family", "font-size" or
    // "font-flags-said" here. loadXML() skips the "font" child when it finds one of these, so a
    // further font key needs such an attribute too.
    if (own.hasAttribute(FontFamily))
        format.setAttribute("font-family", fontFamily());
    if (own.hasAttribute(FontSize))
        format.setAttribute("font-size", fontSize());
    const Style &saying = isCellStyle ? own : *this;
    const int said = saying.hasAttribute(FontBold) * Bold | saying.hasAttribute(FontUnderline) * Underline | saying.hasAttribute(FontItalic) * Italic
        | saying.hasAttribute(FontStrikeout) * StrikeOut;
    // Example: a cell switches bold off under an italic parent. "font-flags" becomes 4, as italic
    // is in effect, and "font-flags-said" becomes 1, so loading sets bold to off and leaves italic
    // to the parent.
    if (said) {
        format.setAttribute("font-flags", bold() * Bold | underline() * Underline | italic() * Italic | strikeOut() * StrikeOut);
        format.setAttribute("font-flags-said", said); // the others are inherited
    }
}

bool Style::loadXML(const VyXmlElement &format)
{
    // Nothing else is read in this case, in line with what saveXML() writes for a cell style that
    // equals its parent.
    if (format.hasAttribute("style-name")) {
        setParentName(format.attribute("style-name"));
        return true;
    }
    const bool isCellStyle = type() == Auto;
    if (format.hasAttribute("parent"))
        setParentName(format.attribute("parent"));
    else if (isCellStyle)
        setDefault();
    // Must come before the attributes, as the reading of "precision" below depends on
    // isWholeLook().
    setWholeLook();

    // After the first number that can't be read, `ok` keeps the later ones from being read, while
    // flags, colours and texts still are. The caller gets false and a partly filled style. An
    // alignment out of range is moved to the nearest bound, unlike the numbers of the table, which
    // are left out.
    bool ok = readNumber(format, alignmentName(type()), [this](int align) { setHAlign(HAlign(qBound(0, align, int(Justified)))); });
    for (const NumberAttribute &attribute : numbers) {
        ok = ok && readNumber(format, attribute.name, [&](int number) {
                 if (number >= attribute.smallest && number <= attribute.largest)
                     insertSubStyle(attribute.key, number);
             });
    }
    for (const Flag &flag : flags) {
        // Anything but "no" counts as set, even an empty text.
        if (format.hasAttribute(flag.name))
            insertSubStyle(flag.key, format.attribute(flag.name) != "no");
    }
    ok = ok && readNumber(format, "indent", [this](double points) { setIndentation(points); });
    ok = ok && readNumber(format, "precision", [&](int decimals) {
             decimals = decimals < -1 ? 0 : decimals; // -11 stood for 0 in older files
             // The file holds the resulting decimals. A whole look takes them as they are, while
             // other styles need the step that leads to them.
             setPrecision(isWholeLook() ? decimals : PrecisionStep::to(decimals));
         });
    if (format.hasAttribute("type") || format.hasAttribute("symbol")) {
        constexpr int unknown = 1;
        const int index = format.attribute("type").toInt();
        // A missing or unreadable "type" gives 0, and then the symbol decides, as it does for the
        // unknown currency. Higher numbers take precedence over the symbol.
        setCurrency(index > unknown ? Currency(index) : Currency(format.attribute("symbol")));
    }

    if (format.hasAttribute("bgcolor")) {
        const QString color = format.attribute("bgcolor");
        // A colour name that Qt doesn't know is ignored, whereas "none" sets an invalid colour on
        // purpose.
        if (color == noColor || QColor::isValidColor(color))
            setBackgroundColor(color == noColor ? QColor() : QColor(color));
    }
    // Starts from the present brush, so that a file with only a colour or only a style keeps the
    // other half.
    QBrush brush = backgroundBrush();
    if (QColor::isValidColor(format.attribute("brushcolor")))
        brush.setColor(QColor(format.attribute("brushcolor")));
    // The bound excludes the gradient and texture styles of Qt, which need more than a number to
    // be painted.
    ok = ok && readNumber(format, "brushstyle", [&](int style) { brush.setStyle(Qt::BrushStyle(qBound(0, style, int(Qt::DiagCrossPattern)))); });
    if (format.hasAttribute("brushcolor") || format.hasAttribute("brushstyle"))
        setBackgroundBrush(brush);

    const VyXmlElement fontElement = format.firstChildElement("font");
    const bool hasParts = format.hasAttribute("font-family") || format.hasAttribute("font-size") || format.hasAttribute("font-flags-said");
    // A whole font is taken only where none of the separate parts is given, since it would also
    // set what the cell merely inherits.
    if (isCellStyle && !hasParts && !fontElement.isNull()) {
        setFont(Util::fontFromXml(fontElement));
    } else {
        if (format.hasAttribute("font-family"))
            setFontFamily(format.attribute("font-family"));
        ok = ok && readNumber(format, "font-size", [this](double points) { setFontSize(qBound(1.0, points, 1000.0)); });
        // Without "font-flags-said" all four flags count as said. It has to be read before
        // "font-flags", because the lambda there takes a copy of `said`.
        int said = Bold | Underline | Italic | StrikeOut;
        ok = ok && readNumber(format, "font-flags-said", [&said](int flags) { said = flags; });
        ok = ok && readNumber(format, "font-flags", [this, said](int set) {
                 if (said & Bold)
                     setFontBold(set & Bold);
                 if (said & Underline)
                     setFontUnderline(set & Underline);
                 if (said & Italic)
                     setFontItalic(set & Italic);
                 if (said & StrikeOut)
                     setFontStrikeOut(set & StrikeOut);
             });
    }
    const VyXmlElement pen = format.firstChildElement("pen");
    if (!pen.isNull())
        setFontColor(Util::penFromXml(pen).color());
    else if (format.attribute("textcolor") == noColor)
        setFontColor(QColor());

    for (const Border &border : borders) {
        const VyXmlElement side = format.firstChildElement(border.name).firstChildElement("pen");
        if (!side.isNull())
            insertSubStyle(border.key, Util::penFromXml(side));
    }
    for (const Text &text : texts) { // last: another number format or font takes sections and what is kept away
        if (format.hasAttribute(text.name))
            insertSubStyle(text.key, format.attribute(text.name));
    }
    const VyXmlElement waiting = format.firstChildElement(waitingElement);
    // The nested element is read by this same method, so this condition ends the recursion after
    // one level.
    if (!waiting.isNull() && format.localName() != waitingElement) { // none waits for another
        Style chosen;
        ok = ok && chosen.loadXML(waiting);
        // Only the number format is taken over, whatever else the nested element may say.
        setWaitingFormat(numberFormat(chosen));
    }
    return ok;
}

void CustomStyle::save(QDomDocument &doc, QDomElement &parent, const StyleManager *styleManager) const
{
    // A style without a name is not written, as nothing could refer to it.
    if (name().isEmpty())
        return;

    QDomElement style = doc.createElement("style");
    style.setAttribute("type", type());
    if (!parentName().isNull())
        style.setAttribute("parent", parentName());
    style.setAttribute("name", name());
    QDomElement format = doc.createElement("format");
    saveXML(doc, format, styleManager);
    style.appendChild(format);
    parent.appendChild(style);
}

bool CustomStyle::loadXML(const VyXmlElement &style, const QString &name)
{
    setName(name);
    // The format element may name a parent as well. It is read later and then takes precedence.
    if (style.hasAttribute("parent"))
        setParentName(style.attribute("parent"));

    bool isNumber = false;
    const int type = style.attribute("type").toInt(&isNumber);
    // Has to be set before Style::loadXML(), which chooses the alignment attribute and the
    // starting look by type(). A number outside the range becomes BuiltIn.
    setType(type >= BuiltIn && type <= Tentative ? StyleType(type) : BuiltIn);
    // By now the name, the parent and a type of BuiltIn are set, but the format stays unread.
    if (!isNumber)
        return false;

    const VyXmlElement format = style.firstChildElement("format");
    // A style without a format element is valid and just adds nothing to its parent.
    return format.isNull() || Style::loadXML(format);
}
}
