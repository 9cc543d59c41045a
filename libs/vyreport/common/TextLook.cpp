// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TextLook.h"

#include "OROPrimitives.h"
#include "ScreenConverter.h"
#include "VyGenStyle.h"

#include <QFontInfo>
#include <QFontMetricsF>
#include <QRegularExpression>
#include <QVector>

namespace
{
// One property under the name that CSS and ODF share, without the prefix `fo:`, which only the
// functions for ODF add.
struct Property {
    const char *name;
    QString value; ///< Empty for what is as usual.
    bool isOfFont = false; ///< ODF has it once for each group of scripts.
};

QString points(qreal value)
{
    return QString::number(value) + "pt";
}

QString weight(const QFont &font)
{
    // In hundreds, as readers know it; 50 is normal and 75 bold.
    if (font.weight() == QFont::Normal)
        return "normal";
    // A weight of 63 gives 600 and 87 gives 900; the lower bound turns 0 into 100.
    return font.weight() == QFont::Bold ? "bold" : QString::number(qBound(1, qRound(font.weight() / 10.0), 9) * 100);
}

/// Files know no percentage of each letter's width: that of an average one.
QString letterSpacing(const QFont &font)
{
    // A spacing that was never set is 0 percent, not 100, and must not be taken for letters moved
    // together by their whole width. At 110 percent and an average width of 8 pixels, the result
    // is 0.8 pixels, or 0.6pt at 96 dpi; 100 percent gives an empty string.
    qreal pixels = font.letterSpacing();
    if (font.letterSpacingType() == QFont::PercentageSpacing && pixels != 0)
        pixels = (pixels / 100 - 1) * QFontMetricsF(font).averageCharWidth();
    return pixels == 0 ? QString() : points(screenConverter().viewToDocumentX(pixels));
}

// ---- What CSS and ODF call alike

/// How the text stands in its box.
QVector<Property> paragraphProperties(const OROTextBox &box)
{
    return {
        {"text-align", box.flags() & Qt::AlignHCenter ? "center" : (box.flags() & Qt::AlignRight ? "right" : "left")},
    };
}

QVector<Property> letterProperties(const ZpTextStyleData &look)
{
    QVector<Property> properties{
        {"font-weight", weight(look.font), true},
        {"font-style", look.font.italic() ? "italic" : "normal", true},
        {"font-size", points(look.font.pointSizeF()), true},
        {"letter-spacing", letterSpacing(look.font)},
        {"color", look.foregroundColor.name()},
    };
    // A capitalization that is not in the table adds nothing.
    for (const TextLook::Capitals &known : TextLook::capitals) {
        if (look.font.capitalization() == known.capitalization)
            properties << Property{known.name, known.value};
    }
    return properties;
}
}

QString TextLook::css(const OROTextBox &box)
{
    // The family name is put between single quotes, so a quote in it would end it early. Letters
    // of all scripts, digits, underscores, spaces and hyphens stay: "Foo's Font" becomes "Foos
    // Font".
    static const QRegularExpression notInNames("[^\\w -]", QRegularExpression::UseUnicodePropertiesOption);
    const ZpTextStyleData look = box.textStyle();
    QString css;
    const auto add = [&css](const char *name, const QString &value) {
        if (!value.isEmpty())
            css += QString("%1: %2; ").arg(name, value);
    };
    for (const Property &property : paragraphProperties(box))
        add(property.name, property.value);
    add("font-family", QString("'%1', sans-serif").arg(look.font.family().remove(notInNames)));
    for (const Property &property : letterProperties(look))
        add(property.name, property.value);
    // Both lines go into one value, as a second `text-decoration` would replace the first; with
    // neither, the value is empty and `add` leaves it out.
    const QString underline = look.font.underline() ? "underline " : "";
    add("text-decoration", (underline + (look.font.strikeOut() ? "line-through" : "")).trimmed());
    return css;
}

void TextLook::addToParagraph(VyGenStyle &style, const OROTextBox &box)
{
    for (const Property &property : paragraphProperties(box)) {
        if (!property.value.isEmpty())
            style.addProperty(QByteArray("fo:") + property.name, property.value, VyGenStyle::ParagraphType);
    }
}

void TextLook::addToLetters(VyGenStyle &style, const ZpTextStyleData &look)
{
    style.addFontProperty("font-family", look.font.family());
    for (const Property &property : letterProperties(look)) {
        // Needs no test for an empty value, since weight, style and size always have one.
        if (property.isOfFont)
            style.addFontProperty(property.name, property.value);
        else if (!property.value.isEmpty())
            style.addProperty(QByteArray("fo:") + property.name, property.value);
    }
    // Here each line has a property of its own, unlike in CSS.
    if (look.font.underline())
        style.addProperty("style:text-underline-style", "solid");
    if (look.font.strikeOut())
        style.addProperty("style:text-line-through-style", "solid");
}
