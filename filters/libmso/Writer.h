// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QRectF>
#include <QString>
#include <QVector>

class VyGenStyles;
class VyXmlWriter;

/// Where a shape lies on its page: it is mirrored within its frame, then turned with it, clockwise by degrees.
struct Placement {
    QRectF frame;
    double rotation = 0;
    bool flipH = false, flipV = false;
};

/**
 * Where drawings are written to, and how their coordinates become lengths of the client.
 *
 * For the shapes of a group an import takes a copy that mappedInto() makes.
 */
class Writer
{
public:
    Writer(VyXmlWriter &xml, VyGenStyles &styles, bool toStylesXml);

    double scaledWidth(double width) const { return xScale * width; }
    double scaledHeight(double height) const { return yScale * height; }
    double scaledX(double x) const { return xScale * x + xOffset; }
    double scaledY(double y) const { return yScale * y + yOffset; }
    QRectF scaled(const QRectF &rect) const;

    /// A writer for the shapes of a group: `inner` are the group's own coordinates, `outer` its place in these.
    /// The place is the anchor as stored, before the group's turn.
    Writer mappedInto(const QRectF &outer, const QRectF &inner, double rotation = 0, bool flipH = false,
                      bool flipV = false) const;
    /// Says how the group with this frame is turned, for an import that maps coordinates by itself.
    void turnGroup(const QRectF &frame, double rotation, bool flipH, bool flipV);

    /// The shape with this anchor, rotation and flips, as stored, after all that the groups around it do to it.
    Placement place(const QRectF &anchor, double rotation, bool flipH, bool flipV) const;

    double xOffset = 0, yOffset = 0;
    double xScale = 1, yScale = 1;
    VyXmlWriter *xmlOut;
    VyGenStyles *stylesOut;
    bool toStylesXml; ///< Automatic styles belong into styles.xml, as in headers and master pages.

private:
    QVector<Placement> m_groups; // outermost first
};

/// Shapes turned to about a quarter have their anchors stored lying: the same centre, width and height exchanged.
QRectF rotatedFrameRect(double rotation, const QRectF &anchor);
/// Whole degrees from 0 to 359.
quint16 rotationDegrees(double rotation);

QString formatNumber(double number); ///< At most six decimals, without zeros at the end.
QString formatMillimetres(double length);
QString formatPt(double length);
QString formatPercent(double percent);
