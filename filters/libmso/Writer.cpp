// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Writer.h"

#include <QTransform>
#include <algorithm>

// Turns the coordinates of shapes in nested groups into frames on the page, and numbers into the
// text of lengths. A new writer changes nothing: scale 1, offset 0, no groups. For each group,
// mappedInto() makes a copy with its own scale, offset and list of turned groups, so the writer
// outside stays fit for the group's siblings. place() then applies these turns to a shape. The
// copies share the XML writer and the styles, which must outlive them all.
Writer::Writer(VyXmlWriter &xml, VyGenStyles &styles, bool toStylesXml)
    : xmlOut(&xml)
    , stylesOut(&styles)
    , toStylesXml(toStylesXml)
{
}

QRectF Writer::scaled(const QRectF &rect) const
{
    return QRectF(scaledX(rect.x()), scaledY(rect.y()), scaledWidth(rect.width()), scaledHeight(rect.height()));
}

/// The format turns a shape before it mirrors it: what is mirrored once turns the other way.
static double visibleRotation(double rotation, bool flipH, bool flipV)
{
    return flipH != flipV ? -rotation : rotation;
}

Writer Writer::mappedInto(const QRectF &outer, const QRectF &inner, double rotation, bool flipH, bool flipV) const
{
    const QRectF frame = scaled(rotatedFrameRect(rotation, outer));
    Writer result(*this);
    // A group without width or height keeps the scale from outside, as there is nothing to divide
    // by.
    if (inner.width() != 0)
        result.xScale = frame.width() / inner.width();
    if (inner.height() != 0)
        result.yScale = frame.height() / inner.height();
    // Makes the inner corner fall on the frame's corner. With a frame at 10, 100 wide, and inner
    // coordinates from 1000, 2000 wide, the scale is 0.05 and the offset -40, so 1000 becomes 10
    // and 3000 becomes 110.
    result.xOffset = frame.x() - inner.x() * result.xScale;
    result.yOffset = frame.y() - inner.y() * result.yScale;
    result.turnGroup(frame, rotation, flipH, flipV);
    return result;
}

void Writer::turnGroup(const QRectF &frame, double rotation, bool flipH, bool flipV)
{
    if (rotation != 0 || flipH || flipV)
        m_groups.append({frame, visibleRotation(rotation, flipH, flipV), flipH, flipV});
}

Placement Writer::place(const QRectF &anchor, double rotation, bool flipH, bool flipV) const
{
    Placement result{scaled(rotatedFrameRect(rotation, anchor)), visibleRotation(rotation, flipH, flipV), flipH, flipV};
    // From the innermost group outwards, since each turn acts on what the groups inside it have
    // already moved.
    for (auto group = m_groups.crbegin(); group != m_groups.crend(); ++group) {
        const QPointF groupCenter = group->frame.center();
        QPointF center = result.frame.center() - groupCenter;
        center = QPointF(group->flipH ? -center.x() : center.x(), group->flipV ? -center.y() : center.y());
        // Only the centre moves; the frame keeps its size, and the turn itself goes into
        // `rotation`. In a group centred at 50, 50 and turned by 90, a shape centred at 70, 50
        // moves to 50, 70.
        result.frame.moveCenter(groupCenter + QTransform().rotate(group->rotation).map(center));

        // Mirroring once reverses the shape's turn, so this must happen before the group's own
        // rotation is added.
        if (group->flipH != group->flipV)
            result.rotation = -result.rotation;
        result.rotation += group->rotation;
        result.flipH ^= group->flipH;
        result.flipV ^= group->flipV;
    }
    return result;
}

QRectF rotatedFrameRect(double rotation, const QRectF &anchor)
{
    // From 45 to 134 and from 225 to 314 degrees the sides are exchanged: an anchor at 0, 0 of 40
    // by 20 becomes 20 by 40 at 10, -10.
    const int degrees = rotationDegrees(rotation);
    if ((degrees < 45 || degrees >= 135) && (degrees < 225 || degrees >= 315))
        return anchor;
    QRectF frame(0, 0, anchor.height(), anchor.width());
    frame.moveCenter(anchor.center());
    return frame;
}

quint16 rotationDegrees(double rotation)
{
    // The fraction is dropped, and % keeps the sign: -90 stays -90 and becomes 270 below.
    const int degrees = qint16(qint64(rotation)) % 360;
    return quint16(degrees < 0 ? degrees + 360 : degrees);
}

QString formatNumber(double number)
{
    QString text = QString::number(number, 'f', 6);
    const auto isZero = [](QChar c) { return c == QLatin1Char('0'); };
    // Six decimals are always there, so the zeros of a whole number are never reached: 100.000000
    // shrinks to "100." and then to 100.
    text.chop(int(std::find_if_not(text.crbegin(), text.crend(), isZero) - text.crbegin()));
    if (text.endsWith(QLatin1Char('.')))
        text.chop(1);
    return text;
}

QString formatMillimetres(double length)
{
    return formatNumber(length) + QLatin1String("mm");
}

QString formatPt(double length)
{
    return formatNumber(length) + QLatin1String("pt");
}

QString formatPercent(double percent)
{
    return formatNumber(percent) + QLatin1Char('%');
}
