// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingFill.h"

#include <QXmlStreamReader>
#include <VyGenStyles.h>

namespace REVAZIV
{
// Reads a fill element into a kind and a list of unresolved theme colours, and later turns these
// into real colours and styles. read() chooses the kind and leaves the reader at the end of the
// element. Colours are resolved against the stored scheme only when color(), gradient(),
// hatching() or writeStyles() is called, because the placeholder isn't known before then. For the
// same reason renamed() can still change the names.
bool DrawingFill::isFillElement(const QStringRef &localName)
{
    return localName == "noFill" || localName == "solidFill" || localName == "gradFill" || localName == "pattFill";
}

DrawingFill DrawingFill::read(QXmlStreamReader &reader, const DrawingMLColorScheme &scheme, const QMap<QString, QString> &colorMap)
{
    DrawingFill fill;
    fill.m_scheme = scheme;
    if (reader.name() == "solidFill") {
        fill.m_kind = Solid;
        fill.readColors(reader, colorMap);
    } else if (reader.name() == "gradFill") {
        fill.m_kind = Fading;
        fill.readGradient(reader, colorMap);
    } else if (reader.name() == "pattFill") {
        fill.m_kind = Patterned;
        fill.m_pattern = reader.attributes().value("prst").toString();
        // Both places exist from here on, even if the file leaves out an element or its colour;
        // hatching() indexes them without a check.
        fill.m_colors.resize(2);
        while (reader.readNextStartElement()) {
            // 1 for the background, 0 for any other child, which is taken for the lines.
            const int place = reader.name() == "bgClr";
            // A filling of its own gathers the colours of this child, so that they don't mix with
            // those of the pattern. Its empty scheme doesn't matter, as nothing is resolved here.
            DrawingFill ofPart;
            ofPart.readColors(reader, colorMap);
            if (!ofPart.m_colors.isEmpty())
                fill.m_colors[place] = ofPart.m_colors.last();
        }
    } else {
        fill.m_kind = reader.name() == "noFill" ? None : Unknown;
        // Even an element that says nothing more has to be read to its end, as callers go on from
        // there.
        reader.skipCurrentElement();
    }
    return fill;
}

void DrawingFill::readColors(QXmlStreamReader &reader, const QMap<QString, QString> &colorMap, double position)
{
    // Ends at the end of the element that the reader stood on. What isn't a colour is skipped with
    // all its children.
    while (reader.readNextStartElement()) {
        if (ThemeColor::isColorElement(reader.name()))
            m_colors.append({position, ThemeColor::read(reader, colorMap)});
        else
            reader.skipCurrentElement();
    }
}

void DrawingFill::readGradient(QXmlStreamReader &reader, const QMap<QString, QString> &colorMap)
{
    while (reader.readNextStartElement()) {
        // Asked for each child; names that tell no direction change nothing. It has to come before
        // the branches, which move the reader on and lose the attributes.
        m_direction.readDirection(reader.name(), reader.attributes());
        if (reader.name() == "gsLst") {
            while (reader.readNextStartElement()) {
                // Thousandths of a percent: 50000 becomes 50.
                const double position = reader.attributes().value("pos").toDouble() / 1000;
                readColors(reader, colorMap, position);
            }
        } else if (reader.name() == "path") {
            // The middle of a path gradient is told by a child of this element, so it takes one
            // more level.
            while (reader.readNextStartElement()) {
                m_direction.readDirection(reader.name(), reader.attributes());
                reader.skipCurrentElement();
            }
        } else {
            reader.skipCurrentElement();
        }
    }
}

DrawingFill DrawingFill::renamed(const QMap<QString, QString> &colorMap) const
{
    DrawingFill fill = *this;
    for (Color &color : fill.m_colors)
        color.color = color.color.renamed(colorMap);
    return fill;
}

QColor DrawingFill::color(const QColor &placeholder) const
{
    if (m_kind == Solid)
        return m_colors.isEmpty() ? QColor() : m_colors.last().color.resolve(m_scheme, placeholder);
    // For no filling and for unknown ones, gradient() returns a null gradient, whose colour at the
    // middle is invalid.
    return m_kind == Patterned ? hatching(placeholder).mixedColor() : gradient(placeholder).colorAtMiddle();
}

Gradient DrawingFill::gradient(const QColor &placeholder) const
{
    if (m_kind != Fading)
        return Gradient();
    // The copy has the direction but no stops yet, so each call can add them anew for its own
    // placeholder. Stops whose colour can't be resolved are left out.
    Gradient gradient = m_direction;
    for (const Color &stop : m_colors) {
        if (const QColor color = stop.color.resolve(m_scheme, placeholder); color.isValid())
            gradient.addStop(stop.position, color);
    }
    return gradient;
}

Hatching DrawingFill::hatching(const QColor &placeholder) const
{
    if (m_kind != Patterned)
        return Hatching();
    return Hatching(m_pattern, m_colors[0].color.resolve(m_scheme, placeholder), m_colors[1].color.resolve(m_scheme, placeholder));
}

void DrawingFill::writeStyles(VyGenStyles &styles, VyGenStyle *target, const QColor &placeholder)
{
    // No filling is written out, so that it overrides one that the style would inherit. An unknown
    // kind falls through to the last branch, where its invalid colour writes nothing.
    if (m_kind == None) {
        target->addProperty("draw:fill", "none");
    } else if (m_kind == Fading) {
        gradient(placeholder).fill(*target, styles);
    } else if (m_kind == Patterned) {
        hatching(placeholder).fill(*target, styles);
    } else if (const QColor plain = color(placeholder); plain.isValid()) {
        target->addProperty("draw:fill", "solid");
        target->addProperty("draw:fill-color", plain.name());
        // An alpha of 128 gives 50%.
        if (plain.alpha() < 255)
            target->addProperty("draw:opacity", QString::number(qRound(plain.alphaF() * 100)) + '%');
    }
}

VyGenStyle pictureFilling(const QString &path)
{
    VyGenStyle picture(VyGenStyle::FillImageStyle);
    picture.addAttribute("xlink:href", path);
    picture.addAttribute("xlink:type", "simple");
    picture.addAttribute("xlink:show", "embed");
    picture.addAttribute("xlink:actuate", "onLoad");
    return picture;
}
}
