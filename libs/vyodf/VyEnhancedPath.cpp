// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyEnhancedPath.h"

#include "Dom.h"
#include "EnhancedFormula.h"

#include <QPainterPath>
#include <QRegularExpression>
#include <QtMath>

namespace
{
constexpr const char *laterNamespace = "http://openoffice.org/2010/draw"; // of what the standard has no words for

/// How far the handles of a curve stand out that looks like a quarter of a circle.
constexpr qreal quarterArc = 0.5522847498;

struct Command {
    char letter;
    int parameters; // the command repeats as long as there are more
};
// clang-format off
constexpr Command commands[] = {
    {'M', 2}, {'L', 2}, {'C', 6}, {'Q', 4}, {'X', 2}, {'Y', 2}, {'T', 6}, {'U', 6},
    {'A', 8}, {'B', 8}, {'W', 8}, {'V', 8}, {'G', 4}, {'Z', 0}, {'N', 0}, {'F', 0}, {'S', 0},
};
// clang-format on

const Command *findCommand(const QString &token)
{
    for (const Command &command : commands) {
        if (token == QLatin1Char(command.letter))
            return &command;
    }
    return nullptr;
}

/// Draws in the units of the view box.
class Pen
{
public:
    /// `round` counts how often the same command has been repeated.
    void draw(char letter, const QVector<qreal> &p, int round)
    {
        switch (letter) {
        case 'M':
            if (round == 0)
                path.moveTo(p[0], p[1]);
            else
                path.lineTo(p[0], p[1]);
            break;
        case 'L':
            path.lineTo(p[0], p[1]);
            break;
        case 'C':
            path.cubicTo(p[0], p[1], p[2], p[3], p[4], p[5]);
            break;
        case 'Q':
            path.quadTo(p[0], p[1], p[2], p[3]);
            break;
        case 'X':
        case 'Y': // repeated quarters alternate between the axes
            quarter({p[0], p[1]}, (letter == 'X') == (round % 2 == 0));
            break;
        case 'T':
        case 'U':
            if (letter == 'U')
                path.arcMoveTo(ellipse(p), -p[4]);
            path.arcTo(ellipse(p), -p[4], -sweep(p[4], p[5]));
            break;
        case 'G':
            fromHere(p[0], p[1], p[2], p[3]);
            break;
        case 'A':
        case 'B':
        case 'W':
        case 'V':
            betweenRays(p, letter == 'B' || letter == 'V', letter == 'W' || letter == 'V');
            break;
        case 'Z':
            path.closeSubpath();
            break;
        case 'F':
            m_part.isFilled = false;
            break;
        case 'S':
            m_part.isStroked = false;
            break;
        case 'N':
            endPart();
            break;
        }
    }

    QVector<VyEnhancedPath::Part> parts()
    {
        endPart();
        return m_parts;
    }

private:
    void endPart()
    {
        if (!path.isEmpty())
            m_parts.append(m_part);
        m_part = VyEnhancedPath::Part();
    }

    static QRectF ellipse(const QVector<qreal> &p) { return {p[0] - p[2], p[1] - p[3], 2 * p[2], 2 * p[3]}; }

    static qreal sweep(qreal start, qreal end)
    {
        const qreal angle = std::fmod(end - start, 360);
        return angle <= 0 ? angle + 360 : angle;
    }

    void quarter(const QPointF &end, bool startsAlongX)
    {
        const QPointF start = path.currentPosition();
        const QPointF corner = startsAlongX ? QPointF(end.x(), start.y()) : QPointF(start.x(), end.y());
        path.cubicTo(start + (corner - start) * quarterArc, end + (corner - end) * quarterArc, end);
    }

    /// An arc that begins at the current point, which lies on the ellipse at `start` degrees.
    void fromHere(qreal radiusX, qreal radiusY, qreal start, qreal turn)
    {
        const QPointF here = path.currentPosition();
        const QPointF centre = here - QPointF(radiusX * qCos(qDegreesToRadians(start)), radiusY * qSin(qDegreesToRadians(start)));
        path.arcTo(QRectF(centre.x() - radiusX, centre.y() - radiusY, 2 * radiusX, 2 * radiusY), -start, -turn);
    }

    /// An arc of the ellipse in a rectangle, between the rays through two points.
    void betweenRays(const QVector<qreal> &p, bool movesThere, bool isClockwise)
    {
        const QRectF box = QRectF(QPointF(p[0], p[1]), QPointF(p[2], p[3])).normalized();
        if (box.isEmpty())
            return;
        const auto angle = [&](qreal x, qreal y) {
            return qRadiansToDegrees(qAtan2((box.center().y() - y) / box.height(), (x - box.center().x()) / box.width()));
        };
        const qreal start = angle(p[4], p[5]);
        const qreal end = angle(p[6], p[7]);
        if (movesThere || path.isEmpty()) // there is no line yet that could lead there
            path.arcMoveTo(box, start);
        path.arcTo(box, start, isClockwise ? -sweep(end, start) : sweep(start, end));
    }

    QVector<VyEnhancedPath::Part> m_parts;
    VyEnhancedPath::Part m_part; // that is being drawn
    QPainterPath &path = m_part.path;
};

QRegularExpressionMatchIterator tokens(const QString &text)
{
    static const QRegularExpression token("\\?\\w+|\\$\\d+|[a-z]+|[A-Z]|[-+]?(\\d+\\.?\\d*|\\.\\d+)([eE][-+]?\\d+)?");
    return token.globalMatch(text);
}

QVector<VyEnhancedPath::Part> drawCommands(const QString &text, EnhancedFormula &formula)
{
    Pen pen;
    const Command *command = nullptr;
    QVector<qreal> parameters;
    int round = 0;
    auto matches = tokens(text);
    while (matches.hasNext()) {
        const QString next = matches.next().captured();
        if (next.front().isUpper()) {
            command = findCommand(next);
            parameters.clear();
            round = 0;
            if (command && command->parameters == 0)
                pen.draw(command->letter, parameters, round);
            continue;
        }
        if (!command || command->parameters == 0)
            continue;
        parameters.append(formula.value(next));
        if (parameters.size() == command->parameters) {
            pen.draw(command->letter, parameters, round++);
            parameters.clear();
        }
    }
    return pen.parts();
}

/**
 * Shapes like rectangles with round corners keep their corners when they are wider or higher than their view box:
 * both axes have the scale of the shorter one, and what lies beyond a point moves out to the side. Formulas that
 * count from the far edges do so themselves: they put a symbol in the middle.
 */
class Stretch
{
public:
    Stretch(const QDomElement &geometry, const QRectF &box, const QSizeF &size)
        : m_box(box)
    {
        const qreal aspect = size.width() / size.height() * box.height() / box.width();
        const char *name = aspect > 1 ? "draw:path-stretchpoint-x" : "draw:path-stretchpoint-y";
        if (!qIsFinite(aspect) || aspect <= 0 || Dom::attribute(geometry, name).isEmpty())
            return;
        m_point = Dom::attribute(geometry, name).toDouble();
        if (aspect > 1)
            m_wider = box.width() * (aspect - 1);
        else
            m_higher = box.height() * (1 / aspect - 1);
    }

    QRectF box() const { return m_box.adjusted(0, 0, m_wider, m_higher); }
    QSizeF growth() const { return {m_wider, m_higher}; }

    /// `counted` is where the same point lies when its formulas know the growth.
    QPointF moved(const QPointF &p, const QPointF &counted) const
    {
        return {qFuzzyCompare(1 + p.x(), 1 + counted.x()) && p.x() > m_point ? p.x() + m_wider : counted.x(),
                qFuzzyCompare(1 + p.y(), 1 + counted.y()) && p.y() > m_point ? p.y() + m_higher : counted.y()};
    }
    QPainterPath moved(QPainterPath path, const QPainterPath &counted) const
    {
        const bool isSameCourse = path.elementCount() == counted.elementCount();
        QPointF start, newStart; // of the next line or curve
        for (int i = 0; i < path.elementCount(); ++i) {
            const bool isCurve = path.elementAt(i).isCurveTo();
            const int last = isCurve ? i + 2 : i;
            const QPointF end = path.elementAt(last), newEnd = moved(end, isSameCourse ? QPointF(counted.elementAt(last)) : end);
            if (isCurve) {
                setPosition(path, i, beside(path.elementAt(i), start, end, newStart, newEnd));
                setPosition(path, i + 1, beside(path.elementAt(i + 1), end, start, newEnd, newStart));
            }
            setPosition(path, last, newEnd);
            start = end;
            newStart = newEnd;
            i = last;
        }
        return path;
    }

private:
    static void setPosition(QPainterPath &path, int element, const QPointF &point) { path.setElementPositionAt(element, point.x(), point.y()); }

    /// Where the handle of a curve comes to lie: it is no place of its own, but goes with the curve's ends, the nearer one above all.
    static QPointF beside(const QPointF &handle, const QPointF &near, const QPointF &far, const QPointF &newNear, const QPointF &newFar)
    {
        const auto along = [](qreal handle, qreal near, qreal far, qreal newNear, qreal newFar) {
            const qreal share = qFuzzyCompare(1 + near, 1 + far) ? 0 : (handle - near) / (far - near);
            return share > 0 && share <= 1 ? newNear + share * (newFar - newNear) : newNear + handle - near;
        };
        return {along(handle.x(), near.x(), far.x(), newNear.x(), newFar.x()), along(handle.y(), near.y(), far.y(), newNear.y(), newFar.y())};
    }

    QRectF m_box;
    qreal m_point = 0, m_wider = 0, m_higher = 0;
};

QTransform fromViewBox(const QDomElement &geometry, const QRectF &box, const QSizeF &size)
{
    const bool isMirrored = Dom::attribute(geometry, "draw:mirror-horizontal") == "true";
    const bool isUpsideDown = Dom::attribute(geometry, "draw:mirror-vertical") == "true";
    return QTransform::fromTranslate(-box.center().x(), -box.center().y())
        * QTransform::fromScale((isMirrored ? -1 : 1) * size.width() / box.width(), (isUpsideDown ? -1 : 1) * size.height() / box.height())
        * QTransform::fromTranslate(size.width() / 2, size.height() / 2);
}
}

QPainterPath VyEnhancedPath::path(const QDomElement &geometry, const QSizeF &size)
{
    QPainterPath whole;
    const auto parts = VyEnhancedPath::parts(geometry, size);
    for (const Part &part : parts)
        whole.addPath(part.path);
    return whole;
}

QVector<VyEnhancedPath::Part> VyEnhancedPath::parts(const QDomElement &geometry, const QSizeF &size)
{
    EnhancedFormula formula(geometry, size);
    const QRectF box = formula.viewBox();
    if (box.isEmpty())
        return {};

    // Where a path needs commands that came later, the standard attribute tells only a part of it.
    const QString later = geometry.attributeNS(laterNamespace, "enhanced-path");
    const QString commands = later.isEmpty() ? Dom::attribute(geometry, "draw:enhanced-path") : later;
    QVector<Part> parts = drawCommands(commands, formula);
    if (parts.isEmpty()) {
        parts.append(Part());
        parts.last().path.addRect(box);
    }
    // Or its points have a scale of their own.
    const QStringList scale = geometry.attributeNS(laterNamespace, "sub-view-size").split(' ');
    const QSizeF own(scale.value(0).toDouble(), scale.value(1).toDouble());
    const Stretch stretch(geometry, own.isEmpty() ? box : QRectF(QPointF(), own), size);
    const QTransform transform = fromViewBox(geometry, stretch.box(), size);
    EnhancedFormula grown(geometry, size, stretch.growth());
    const QVector<Part> counted = stretch.growth().isNull() ? parts : drawCommands(commands, grown);
    for (int i = 0; i < parts.size(); ++i)
        parts[i].path = transform.map(stretch.moved(parts[i].path, counted.value(i).path));
    return parts;
}

QRectF VyEnhancedPath::textArea(const QDomElement &geometry, const QSizeF &size)
{
    const auto areaBy = [&](EnhancedFormula formula) {
        QVector<qreal> sides;
        auto matches = tokens(Dom::attribute(geometry, "draw:text-areas"));
        while (matches.hasNext() && sides.size() < 4) // a second area is for vertical text
            sides.append(formula.value(matches.next().captured()));
        return sides.size() < 4 ? formula.viewBox() : QRectF(QPointF(sides[0], sides[1]), QPointF(sides[2], sides[3]));
    };
    const EnhancedFormula formula(geometry, size);
    const QRectF box = formula.viewBox(), area = areaBy(formula);
    if (box.isEmpty() || area.isEmpty())
        return QRectF(QPointF(), size);
    const Stretch stretch(geometry, box, size);
    const QRectF counted = areaBy(EnhancedFormula(geometry, size, stretch.growth()));
    return fromViewBox(geometry, stretch.box(), size)
        .mapRect(QRectF(stretch.moved(area.topLeft(), counted.topLeft()), stretch.moved(area.bottomRight(), counted.bottomRight())));
}
