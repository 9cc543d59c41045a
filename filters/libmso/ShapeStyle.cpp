// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShapeStyle.h"

#include "LittleEndian.h"
#include "ShapeType.h"

using namespace MSO;

// Resolves shape properties by asking the shape, then its master, then the drawing group, and
// leaves the default to the caller when none answers. findAll() collects the entries in that
// order; find() takes the first, while the flag methods examine each in turn. Text comes from the
// shape alone, and arrays from the master only when there is no shape.
quint16 ShapeStyle::shapeType() const
{
    return m_shape ? m_shape->shapeProp.rh.recInstance : quint16(ShapeType::NoShape);
}

bool ShapeStyle::fFilled() const
{
    using namespace ShapeType;
    const quint16 type = shapeType();
    const bool open = type == Arc || type == Line || isConnector(type) || type == PictureFrame || type == HostControl
        || (type >= LeftBracket && type <= RightBrace) || type == BracketPair || type == BracePair;
    // The shape type sets only the fallback: a flag given by any source can still fill an arc or
    // leave a rectangle empty.
    return flag(&FillStyleBooleanProperties::fFilled, &FillStyleBooleanProperties::fUsefFilled, !open);
}

bool ShapeStyle::fLine() const
{
    constexpr bool withDefaults = false;
    const bool isPicture = shapeType() == ShapeType::PictureFrame || shapeType() == ShapeType::HostControl;
    // Here the drawing group isn't asked, so without a flag in shape or master the type decides.
    return flag(&LineStyleBooleanProperties::fLine, &LineStyleBooleanProperties::fUsefLine, !isPicture, withDefaults);
}

bool ShapeStyle::fAutoTextMargin() const
{
    const auto has = [this](PropertyId margin) { return m_shape && findEntry(*m_shape, margin); };
    const bool ownMargins = has(DxTextLeft::id) || has(DyTextTop::id) || has(DxTextRight::id) || has(DyTextBottom::id);
    // One margin of the shape's own is enough to leave out the drawing group; a flag in the master
    // still counts.
    return flag(&TextBooleanProperties::fAutoTextMargin, &TextBooleanProperties::fUsefAutoTextMargin, false, !ownMargins);
}

QString ShapeStyle::text(quint32 property) const
{
    const QByteArray text = m_shape ? findComplexData(*m_shape, property) : QByteArray();
    QString result;
    // Ends at the first zero unit or when fewer than two bytes remain, so a missing terminator
    // does no harm.
    for (int i = 0; i + 1 < text.size() && Brantel::readU16(text.constData() + i); i += 2)
        result += QChar(Brantel::readU16(text.constData() + i));
    return result;
}

const char *ShapeStyle::find(PropertyId id) const
{
    for (const char *entry : findAll(id, true)) {
        if (entry)
            return entry;
    }
    return nullptr;
}

ShapeStyle::Entries ShapeStyle::findAll(PropertyId id, bool withDefaults) const
{
    return {m_shape ? findEntry(*m_shape, id) : nullptr, m_master ? findEntry(*m_master, id) : nullptr,
            m_drawingGroup && withDefaults ? findEntry(*m_drawingGroup, id) : nullptr};
}

IMsoArray ShapeStyle::array(quint16 property) const
{
    constexpr int headerSize = 6;
    // A shape that lacks the array doesn't fall back to its master.
    const OfficeArtSpContainer *source = m_shape ? m_shape : m_master;
    const QByteArray bytes = source ? findComplexData(*source, property) : QByteArray();
    if (bytes.size() < headerSize)
        return IMsoArray();
    return {Brantel::readU16(bytes.constData()), Brantel::readU16(bytes.constData() + 2),
            Brantel::readU16(bytes.constData() + 4), bytes.mid(headerSize)};
}

FixedPoint ShapeStyle::fixedPoint(qint16 number)
{
    FixedPoint result;
    result.integral = number;
    return result;
}

OfficeArtCOLORREF ShapeStyle::color(quint8 level, bool system, bool allFlags)
{
    OfficeArtCOLORREF result;
    result.red = result.green = result.blue = level;
    result.fSystemRGB = system;
    result.fPaletteIndex = result.fPaletteRGB = result.fSchemeIndex = result.fSysIndex = allFlags;
    return result;
}
