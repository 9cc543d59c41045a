// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QRectF>
#include <QVector>
#include <VyGenStyle.h>

class QStringRef;
class QXmlStreamAttributes;
class VyGenStyles;

namespace REVAZIV
{
/**
 * A filling that fades from colour to colour, as Office describes it.
 *
 * Those of ODF have two colours. Of more, the first and the last stay; newer readers find all in an extension.
 */
class Gradient
{
public:
    enum Way { Linear,
               Round,
               Rectangular };
    struct Stop {
        double position; ///< Percent.
        QColor color;
    };

    bool isNull() const { return m_stops.isEmpty(); }
    void addStop(double position, const QColor &color);
    void setWay(Way way) { m_way = way; }
    /// Degrees, clockwise; 0 goes from left to right.
    void setAngle(double angle) { m_angle = angle; }
    /// Where a gradient of another way than a linear one starts, in shares of the box.
    void setMiddle(const QPointF &middle) { m_middle = middle; }
    /// From a:lin, a:path or a:fillToRect; passes over others.
    void readDirection(const QStringRef &element, const QXmlStreamAttributes &attributes);

    /// For what can't fade, such as text.
    QColor colorAtMiddle() const;
    VyGenStyle style() const;
    /// Fills the target with it, and lets through as much as its colours do.
    void fill(VyGenStyle &target, VyGenStyles &styles, VyGenStyle::PropertyType type = VyGenStyle::DefaultType) const;

private:
    struct Odf;
    static QColor colorBetween(const Stop &start, const Stop &end, double position);
    std::pair<int, int> changingPart() const;
    Odf toOdf() const;
    static void describe(const Odf &odf, VyGenStyle &style);

    QVector<Stop> m_stops; // by their positions
    Way m_way = Linear;
    double m_angle = 90;
    QPointF m_middle{0.5, 0.5};
};
}
