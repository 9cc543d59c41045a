// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SvgPath.h"

#include <QRegularExpression>
#include <QtMath>
#include <QVector>

namespace
{
struct Command {
    char letter;
    // How many numbers complete the command once; further numbers start it again.
    int parameters;
};
// clang-format off
constexpr Command commands[] = {
    {'M', 2}, {'L', 2}, {'H', 1}, {'V', 1}, {'C', 6}, {'S', 4}, {'Q', 4}, {'T', 2}, {'A', 7}, {'Z', 0},
};
// clang-format on

const Command *findCommand(QChar letter)
{
    // Both cases share a row. The caller keeps the case, as small letters mean relative points.
    for (const Command &command : commands) {
        if (letter.toUpper() == QLatin1Char(command.letter))
            return &command;
    }
    return nullptr;
}

// Adds one command at a time to the path and remembers the last letter and handle, which smooth
// curves go on from.
class Pen
{
public:
    QPainterPath path;

    // Takes the capital letter and expects as many numbers as the table lists for it.
    void draw(char letter, bool isRelative, const QVector<qreal> &p)
    {
        // Fixed before anything is drawn: all points of a relative command count from where it
        // began, not from each other.
        const QPointF here = path.currentPosition();
        const QPointF origin = isRelative ? here : QPointF();
        const auto point = [&](int at) { return origin + QPointF(p[at], p[at + 1]); };
        QPointF handle = here;
        switch (letter) {
        case 'M':
            path.moveTo(point(0));
            break;
        case 'L':
            path.lineTo(point(0));
            break;
        case 'H':
            // The other coordinate comes from the current position, as the origin is zero for
            // absolute commands.
            path.lineTo(origin.x() + p[0], here.y());
            break;
        case 'V':
            path.lineTo(here.x(), origin.y() + p[0]);
            break;
        case 'C':
            handle = point(2);
            path.cubicTo(point(0), handle, point(4));
            break;
        case 'S':
            handle = point(0);
            path.cubicTo(mirroredHandle("CS"), handle, point(2));
            break;
        case 'Q':
            handle = point(0);
            path.quadTo(handle, point(2));
            break;
        case 'T':
            // The mirrored handle is kept, so that a row of T commands each mirrors the one
            // before.
            handle = mirroredHandle("QT");
            path.quadTo(handle, point(0));
            break;
        case 'A':
            // Only the end can be relative; radii, angle and flags are not points.
            arcTo(QSizeF(qAbs(p[0]), qAbs(p[1])), p[2], p[3] != 0, p[4] != 0, point(5));
            break;
        default:
            path.closeSubpath();
        }
        m_last = letter;
        m_handle = handle;
    }

private:
    /// Smooth curves go on in the direction of the one before.
    QPointF mirroredHandle(const char *curves) const
    {
        const QPointF here = path.currentPosition();
        // With the last handle at (10, 0) and the pen at (20, 10), the new one is (30, 20). After
        // any other command there is nothing to mirror, and the pen's own position serves.
        return strchr(curves, m_last) ? 2 * here - m_handle : here;
    }

    void arcTo(QSizeF radii, qreal angle, bool isLarge, bool isClockwise, const QPointF &end)
    {
        if (radii.isEmpty()) {
            path.lineTo(end);
            return;
        }
        // In the ellipse's own directions, half way between the two ends.
        const QPointF start = path.currentPosition();
        const QTransform upright = QTransform().rotate(-angle);
        const QPointF half = upright.map((start - end) / 2);
        // Half the distance between the ends, measured in radii. Above 1 the ellipse can't span
        // them and grows: radii of 5 with ends 20 apart reach 2, so they become 10.
        const qreal reach = std::hypot(half.x() / radii.width(), half.y() / radii.height());
        // Both ends are the same point, so there is no arc, nor anything to divide by below.
        if (reach == 0)
            return;
        if (reach > 1)
            radii *= reach;

        // Scaled to a circle of radius 1 around an unknown centre, the arc runs from (x, y) to
        // (-x, -y).
        const qreal x = half.x() / radii.width();
        const qreal y = half.y() / radii.height();
        // For x = 0.6, y = 0 this is 4/3 in size, which puts the centre 0.8 from the middle, on
        // one side or the other by the flags. qMax keeps rounding from giving the root a negative
        // number.
        const qreal away = qSqrt(qMax(qreal(0), 1 / (x * x + y * y) - 1)) * (isLarge == isClockwise ? -1 : 1);
        const QPointF centre(away * y, -away * x); // on a circle of radius 1
        const qreal from = qRadiansToDegrees(qAtan2(y - centre.y(), x - centre.x()));
        qreal sweep = qRadiansToDegrees(qAtan2(-y - centre.y(), -x - centre.x())) - from;
        // From 170 to -170 degrees is -340; clockwise, that becomes 20.
        if (isClockwise && sweep < 0)
            sweep += 360;
        else if (!isClockwise && sweep > 0)
            sweep -= 360;

        const QRectF circle(centre - QPointF(1, 1), QSizeF(2, 2));
        QPainterPath arc;
        // QPainterPath counts angles the other way round, hence the minus signs.
        arc.arcMoveTo(circle, -from);
        arc.arcTo(circle, -from, -sweep);
        const QPointF middle = (start + end) / 2;
        // Qt applies the left factor first: scale, then turn, then move.
        path.connectPath((QTransform::fromScale(radii.width(), radii.height()) * QTransform().rotate(angle)
                          * QTransform::fromTranslate(middle.x(), middle.y()))
                             .map(arc));
    }

    // Stands for no curve, so a smooth curve at the start has nothing to mirror.
    char m_last = 'Z';
    QPointF m_handle;
};
}

QPainterPath SvgPath::fromCommands(const QString &text)
{
    // Numbers needn't be separated: "10-5" gives 10 and -5, "1.5.5" gives 1.5 and .5.
    static const QRegularExpression token("[A-Za-z]|[-+]?(\\d+\\.?\\d*|\\.\\d+)([eE][-+]?\\d+)?");
    Pen pen;
    const Command *command = nullptr;
    char letter = 0;
    bool isRelative = false;
    QVector<qreal> parameters;
    auto matches = token.globalMatch(text);
    while (matches.hasNext()) {
        const QString next = matches.next().captured();
        if (next.front().isLetter()) {
            command = findCommand(next.front());
            letter = command ? command->letter : 0;
            isRelative = next.front().isLower();
            parameters.clear();
            // No number will follow to set this one off, so it is drawn at once.
            if (command && command->parameters == 0)
                pen.draw(letter, false, {});
            continue;
        }
        // Skips numbers before the first command, after Z and after an unknown letter.
        if (!command || command->parameters == 0)
            continue;
        parameters.append(next.toDouble());
        if (parameters.size() < command->parameters)
            continue;
        // Drawn as soon as the set is full; an incomplete set at the end is dropped.
        pen.draw(letter, isRelative, parameters);
        parameters.clear();
        if (letter == 'M')
            letter = 'L'; // more points are lines
    }
    return pen.path;
}

QPainterPath SvgPath::fromPoints(const QString &points, bool isClosed)
{
    static const QRegularExpression separator("[\\s,]+");
    const QStringList numbers = points.split(separator, Qt::SkipEmptyParts);
    QPolygonF polygon;
    // A last number without a partner is left out.
    for (int i = 0; i + 1 < numbers.size(); i += 2)
        polygon.append({numbers[i].toDouble(), numbers[i + 1].toDouble()});
    QPainterPath path;
    path.addPolygon(polygon);
    if (isClosed)
        path.closeSubpath();
    return path;
}
