// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ThemeColor.h"

#include "DrawingMLColorScheme.h"
#include "Units.h"
#include "Utils.h"

#include <cmath>
#include <QXmlStreamReader>

namespace REVAZIV
{
namespace
{
// Turns a DrawingML colour element into a base colour, or the name of one, plus an ordered list of
// changes, and works out the final colour later. Reading needs no theme: `read` keeps the name,
// `renamed` points it at another theme entry, and `resolve` looks it up and then applies the
// changes one after the other. The helpers return an invalid colour for text they can't read, and
// `resolve` hands such a colour back unchanged. Shares are fractions of one throughout.
QColor fromHex(const QStringRef &text)
{
    bool ok = false;
    const QRgb value = text.toUInt(&ok, 16);
    return ok && text.size() == 6 ? QColor(value) : QColor();
}

// Text that is no number, or a missing attribute, gives 0, because the success flag is dropped
// here.
qreal share(const QStringRef &text)
{
    bool ok = false;
    return Utils::ST_Percentage_withOoxmlcommonFix_to_double(text.toString(), ok);
}
}

bool ThemeColor::isColorElement(const QStringRef &localName)
{
    return localName == "srgbClr" || localName == "schemeClr" || localName == "sysClr" || localName == "prstClr" || localName == "scrgbClr"
        || localName == "hslClr";
}

namespace
{
/// The names of the presets are those of SVG, some of them shortened: "dkBlue", "ltGray", "medPurple".
QColor presetColor(QString name)
{
    // A short prefix counts only when a capital follows, so "dkBlue" becomes "darkBlue" while a
    // name that merely begins with the same letters stays whole.
    for (const auto &[brief, whole] : {std::pair("dk", "dark"), std::pair("lt", "light"), std::pair("med", "medium")}) {
        const int length = int(qstrlen(brief));
        if (name.startsWith(QLatin1String(brief)) && name.size() > length && name[length].isUpper())
            name.replace(0, length, QLatin1String(whole));
    }
    // QColor would also read "#rrggbb", which is no preset name, so that form is turned away.
    return !name.startsWith('#') && QColor::isValidColor(name) ? QColor(name) : QColor();
}

QColor fromHsl(const QXmlStreamAttributes &attributes)
{
    // The hue comes in 60000ths of a degree and QColor wants a share of the full circle: 10800000
    // is 180 degrees and becomes 0.5.
    const double hue = attributes.value("hue").toDouble() / degree / 360;
    return QColor::fromHslF(qBound(0.0, hue, 1.0), qBound(0.0, share(attributes.value("sat")), 1.0),
                            qBound(0.0, share(attributes.value("lum")), 1.0));
}
}

ThemeColor ThemeColor::read(QXmlStreamReader &reader, const QMap<QString, QString> &colorMap)
{
    ThemeColor color;
    const QStringRef kind = reader.name();
    // Name and attributes describe the element the reader stands on, so they are taken before the
    // loop below moves on to the children.
    const QXmlStreamAttributes attributes = reader.attributes();
    if (kind == "schemeClr") {
        color.m_name = attributes.value("val").toString();
        // A name that the map doesn't list stands for itself.
        color.m_scheme = colorMap.value(color.m_name, color.m_name);
    } else if (kind == "sysClr") {
        color.m_color = fromHex(attributes.value("lastClr"));
        // Without a usable last colour, "window" becomes white and every other system colour
        // black.
        if (!color.m_color.isValid())
            color.m_color = attributes.value("val") == "window" ? Qt::white : Qt::black;
    } else if (kind == "prstClr") {
        color.m_color = presetColor(attributes.value("val").toString());
    } else if (kind == "hslClr") {
        color.m_color = fromHsl(attributes);
    } else if (kind == "scrgbClr") {
        color.m_color = QColor::fromRgbF(qBound(0.0, share(attributes.value("r")), 1.0), qBound(0.0, share(attributes.value("g")), 1.0),
                                         qBound(0.0, share(attributes.value("b")), 1.0));
    } else {
        color.m_color = fromHex(attributes.value("val"));
    }
    // Each child is one change, kept in document order. Skipping to its end lets the loop stop
    // exactly at the end of the colour element.
    while (reader.readNextStartElement()) {
        color.m_changes.append({reader.name().toString(), share(reader.attributes().value("val"))});
        reader.skipCurrentElement();
    }
    return color;
}

// Decodes each sRGB channel to linear light, mixes there and encodes the result again. `share` is
// the part of `color`, so 1 returns it and 0 returns `other`; the alpha is that of `color`.
QColor mixedLight(const QColor &color, qreal share, const QColor &other)
{
    const auto light = [](qreal value) { return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4); };
    const auto value = [](qreal light) { return light <= 0.0031308 ? light * 12.92 : 1.055 * std::pow(light, 1 / 2.4) - 0.055; };
    const qreal part = qBound(0.0, share, 1.0);
    const auto channel = [&](qreal (QColor::*get)() const) {
        return qBound(0.0, value(light((color.*get)()) * part + light((other.*get)()) * (1 - part)), 1.0);
    };
    return QColor::fromRgbF(channel(&QColor::redF), channel(&QColor::greenF), channel(&QColor::blueF), color.alphaF());
}

namespace
{
/// Mixes the numbers of two colours, as older programs do.
QColor mixedNumbers(const QColor &color, qreal share, const QColor &other)
{
    // A quarter of white over black gives 64 of 255 here, where `mixedLight` gives 137.
    const qreal part = qBound(0.0, share, 1.0);
    const auto channel = [&](qreal (QColor::*get)() const) { return (color.*get)() * part + (other.*get)() * (1 - part); };
    return QColor::fromRgbF(channel(&QColor::redF), channel(&QColor::greenF), channel(&QColor::blueF), color.alphaF());
}

/// Diagrams go round the wheel of colours from one shape to the next.
QColor shifted(const QColor &color, qreal degrees, qreal saturation)
{
    // Greys report a hue of -1 and are treated as hue 0. `fmod` keeps the sign, so a negative
    // result needs one more turn: 0.1 less a quarter turn is -0.15, which becomes 0.85.
    const qreal hue = std::fmod(qMax(0.0, color.hslHueF()) + degrees / 360, 1);
    return QColor::fromHslF(hue < 0 ? hue + 1 : hue, qBound(0.0, color.hslSaturationF() + saturation, 1.0), color.lightnessF(), color.alphaF());
}
}

ThemeColor ThemeColor::renamed(const QMap<QString, QString> &colorMap) const
{
    ThemeColor color = *this;
    // Starts from the name as the document wrote it, not from the earlier lookup, so renaming
    // twice doesn't chain two maps.
    color.m_scheme = colorMap.value(m_name, m_name);
    return color;
}

QColor ThemeColor::resolve(const DrawingMLColorScheme &scheme, const QColor &placeholder) const
{
    QColor color = m_color;
    if (isPlaceholder())
        color = placeholder;
    else if (!m_scheme.isEmpty()) {
        const DrawingMLColorSchemeItemBase *item = scheme.value(m_scheme);
        color = item ? item->value() : QColor();
    }
    // An unknown theme name or an absent placeholder ends here, before any change can turn the
    // invalid colour into a real one.
    if (!color.isValid())
        return color;
    // "gamma" switches the tints and shades after it to plain number mixing, until "invGamma"
    // switches back.
    auto mixed = mixedLight;
    // Every change works on the result of the one before, so the order matters; names not listed
    // are passed over. `read` divided "hueOff" by 100000 like a percentage, which is undone here:
    // 5400000 was stored as 54 and becomes 90 degrees.
    for (const Change &change : m_changes) {
        if (change.name == "gamma" || change.name == "invGamma")
            mixed = change.name == "gamma" ? mixedNumbers : mixedLight;
        else if (change.name == "tint")
            color = mixed(color, change.value, Qt::white);
        else if (change.name == "shade")
            color = mixed(color, change.value, Qt::black);
        else if (change.name == "satMod")
            Utils::modifyColor(color, 0, 0, change.value);
        else if (change.name == "lumMod")
            color = Utils::colorForLuminance(color, {change.value, true}, {});
        else if (change.name == "lumOff")
            color = Utils::colorForLuminance(color, {}, {change.value, true});
        else if (change.name == "hueOff")
            color = shifted(color, change.value * 100000 / degree, 0);
        else if (change.name == "satOff")
            color = shifted(color, 0, change.value);
        else if (change.name == "alpha")
            color.setAlphaF(qBound(0.0, change.value, 1.0));
    }
    return color;
}
}
