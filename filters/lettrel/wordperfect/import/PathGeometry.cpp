// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PathGeometry.h"

#include <cmath>
#include <QtMath>

namespace
{
// An inch is 25.4 mm, which makes 2540 hundredths of a millimetre.
constexpr int unitsPerInch = 2540;

class Box
{
public:
    // The edges start out inverted, at plus and minus infinity, so the first point sets all four
    // of them.
    void add(const QPointF &point)
    {
        m_left = qMin(m_left, point.x());
        m_right = qMax(m_right, point.x());
        m_top = qMin(m_top, point.y());
        m_bottom = qMax(m_bottom, point.y());
    }
    // Both corners count as points, so a null rectangle would pull 0,0 into the box.
    void add(const QRectF &rect)
    {
        add(rect.topLeft());
        add(rect.bottomRight());
    }
    QRectF rect() const
    {
        // Left is still greater than right only if no point was added. A single point gives a box
        // without size at that place.
        return m_left > m_right ? QRectF() : QRectF(QPointF(m_left, m_top), QPointF(m_right, m_bottom));
    }

private:
    double m_left = qInf(), m_right = -qInf(), m_top = qInf(), m_bottom = -qInf();
};

QPointF pointOf(const Properties &step, const char *x, const char *y)
{
    return {step.number(x), step.number(y)};
}

// A flag that is missing counts as set, unlike with Properties::flag(), where it would be false.
bool flagOf(const Properties &step, const char *name)
{
    return !step.has(name) || step.flag(name);
}

// A step tells only where its arc ends, so the caller has to hand in the point reached before it.
PathGeometry::Arc arcOf(const Properties &step, const QPointF &start)
{
    return {start, pointOf(step, "svg:x", "svg:y"), step.number("svg:rx"), step.number("svg:ry"),
            step.number("librevenge:rotate"), flagOf(step, "librevenge:large-arc"), flagOf(step, "librevenge:sweep")};
}

// fmod keeps the sign of its first argument, so a negative rest gets a full turn added: -90°
// becomes 270°.
double normalized(double angle)
{
    const double turned = std::fmod(angle, 2 * M_PI);
    return turned < 0 ? turned + 2 * M_PI : turned;
}
}

/// The ellipse is found from the two points, as the SVG standard describes it; then those of its
/// four outermost points that lie on the arc widen the box.
QRectF PathGeometry::arcBoundingBox(const Arc &arc)
{
    // Take an arc from 0,0 to 2,0 with both radii 1, not large, with sweep. The centre comes out
    // at 1,0 and the arc runs from 180° over half a turn. The outermost point at 270° lies on it
    // and adds 1,-1; the one at 90° doesn't. The box reaches from 0,-1 to 2,0.
    Box box;
    box.add(arc.start);
    box.add(arc.end);
    double rx = qAbs(arc.rx);
    double ry = qAbs(arc.ry);
    // Without a radius the arc is a straight line, and between equal points it is nothing, so the
    // two ends are enough. This also keeps the divisions below from dividing by zero.
    if (rx == 0 || ry == 0 || arc.start == arc.end)
        return box.rect();

    const double cosine = std::cos(qDegreesToRadians(arc.rotation));
    const double sine = std::sin(qDegreesToRadians(arc.rotation));
    const QPointF half = (arc.start - arc.end) / 2;
    const QPointF turned(cosine * half.x() + sine * half.y(), cosine * half.y() - sine * half.x());
    // Half the distance between the points, measured in radii. With radii of 1 and points 4 apart
    // it is 2, so both radii are doubled and just reach.
    const double reach = std::hypot(turned.x() / rx, turned.y() / ry);
    if (reach > 1) { // too small to get from one point to the other
        rx *= reach;
        ry *= reach;
    }
    // Two ellipses of this size pass through both points, and the flags choose between their
    // centres by the sign. From a reach of 1 on there is only the centre halfway, and the root
    // would be of a negative number.
    const double distance = reach >= 1 ? 0 : std::sqrt(1 / (reach * reach) - 1) * (arc.isLarge == arc.isSweep ? -1 : 1);
    const QPointF center(distance * rx * turned.y() / ry, -distance * ry * turned.x() / rx);
    const QPointF middle = (arc.start + arc.end) / 2
        + QPointF(cosine * center.x() - sine * center.y(), sine * center.x() + cosine * center.y());

    const double first = std::atan2((turned.y() - center.y()) / ry, (turned.x() - center.x()) / rx);
    const double last = std::atan2((-turned.y() - center.y()) / ry, (-turned.x() - center.x()) / rx);
    // Angles are followed upwards only, so an arc without sweep is measured from its end back to
    // its start.
    const double from = arc.isSweep ? first : last;
    const double length = normalized(arc.isSweep ? last - first : first - last);

    // The angles at which the turned ellipse has its greatest x and y. The opposite extremes lie
    // half a turn further.
    const double widest = std::atan2(-ry * sine, rx * cosine);
    const double highest = std::atan2(ry * cosine, rx * sine);
    for (double angle : {widest, widest + M_PI, highest, highest + M_PI}) {
        if (normalized(angle - from) > length)
            continue;
        const QPointF onEllipse(rx * std::cos(angle), ry * std::sin(angle));
        box.add(middle + QPointF(cosine * onEllipse.x() - sine * onEllipse.y(), sine * onEllipse.x() + cosine * onEllipse.y()));
    }
    return box.rect();
}

QRectF PathGeometry::boundingBox(const QVector<Properties> &path)
{
    Box box;
    QPointF previous;
    for (const Properties &step : path) {
        // A closing step has no point of its own. As number() gives 0 for what is missing, it
        // would otherwise stretch the box to 0,0.
        if (!step.has("svg:x") || !step.has("svg:y"))
            continue;
        const QPointF point = pointOf(step, "svg:x", "svg:y");
        const QString action = step.text("librevenge:path-action");
        box.add(point);
        if (action == "C") {
            // A Bézier curve stays within the hull of its control points, so the box surely holds
            // it, but may be larger than the curve.
            box.add(pointOf(step, "svg:x1", "svg:y1"));
            box.add(pointOf(step, "svg:x2", "svg:y2"));
        } else if (action == "A") {
            box.add(arcBoundingBox(arcOf(step, previous)));
        }
        previous = point;
    }
    return box.rect();
}

QString PathGeometry::pathData(const QVector<Properties> &path, const QPointF &corner)
{
    // The conversion to int cuts off the fraction, towards zero.
    const auto units = [](double inches) { return QString::number(int(inches * unitsPerInch)); };
    const auto pair = [&](const Properties &step, const char *x, const char *y) {
        // The corner is in inches too and goes off before scaling: 1.5,2 with a corner at 1,1
        // becomes "1270 2540".
        const QPointF point = pointOf(step, x, y) - corner;
        return units(point.x()) + ' ' + units(point.y());
    };
    QString data;
    for (const Properties &step : path) {
        const QString action = step.text("librevenge:path-action");
        if (action == "M" || action == "L") {
            data += action + pair(step, "svg:x", "svg:y");
        } else if (action == "C") {
            data += 'C' + pair(step, "svg:x1", "svg:y1") + ' ' + pair(step, "svg:x2", "svg:y2") + ' '
                + pair(step, "svg:x", "svg:y");
        } else if (action == "A") {
            // Radii are lengths and not places, so the corner isn't taken off them. The two flags
            // come out as 0 or 1.
            data += 'A' + units(step.number("svg:rx")) + ' ' + units(step.number("svg:ry")) + ' '
                + QString::number(int(step.number("librevenge:rotate"))) + ' '
                + QString::number(flagOf(step, "librevenge:large-arc")) + ' '
                + QString::number(flagOf(step, "librevenge:sweep")) + ' ' + pair(step, "svg:x", "svg:y");
        } else if (action == "Z") {
            data += " Z";
        }
    }
    return data;
}
