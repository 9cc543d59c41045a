// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GanttArrow.h"

#include <QLineF>
#include <QPainter>

namespace Mondrel
{
namespace
{
// Works out and draws the line of a dependency. The constructor turns both ends and the relation
// into a polyline that runs from start to end; boundingRect() and paint() just read it. A tall
// arrow keeps its full line, but paint() draws only a hook at each end, and the head is added in
// both cases.
constexpr double gap = 3; // between a bar and the line beside it
constexpr double headLength = 5;
constexpr double halfRow = 9;
constexpr double longest = 1200;
constexpr double hookLength = 7;
}

GanttArrow::GanttArrow(const QPointF &start, const QPointF &end, KGantt::Constraint::RelationType type)
    : m_isLong(qAbs(end.y() - start.y()) > longest)
{
    const bool fromStart = type == KGantt::Constraint::StartStart;
    const bool toFinish = type == KGantt::Constraint::FinishFinish;
    double leave = start.x() + (fromStart ? -gap : gap);
    double arrive = end.x() + (toFinish ? gap + headLength : -gap - headLength);
    // Equal sides share one vertical line outside both bars. Other relations go straight down if
    // there is room: from x = 100 to 150, leave is 103 and arrive 142, so arrive becomes 103. To x
    // = 105, arrive is 97 and the line has to turn back. A long one keeps its own arrive, so that
    // its second hook stands beside the target.
    if (fromStart)
        leave = arrive = qMin(leave, arrive);
    else if (toFinish)
        leave = arrive = qMax(leave, arrive);
    else if (leave <= arrive && !m_isLong)
        arrive = leave;

    m_line << start << QPointF(leave, start.y());
    if (leave != arrive) { // back, between two rows
        const double down = end.y() - start.y();
        // Turns 9 before the target's middle, on the side it comes from, or halfway if the ends
        // are less than 18 apart. Going down 30 it turns 9 above the end, going up 30 it turns 9
        // below.
        const double between = end.y() - std::copysign(qMin(halfRow, qAbs(down) / 2), down);
        m_line << QPointF(leave, between) << QPointF(arrive, between);
    }
    m_line << QPointF(arrive, end.y()) << end;
}

QRectF GanttArrow::boundingRect() const
{
    // Room for the head, which reaches 3 above and below the line, and for the pen.
    return m_line.boundingRect().adjusted(-headLength, -headLength, headLength, headLength);
}

void GanttArrow::paint(QPainter *painter, const QPen &pen) const
{
    painter->save();
    painter->setPen(pen);
    const int last = m_line.count() - 1;
    if (m_isLong) {
        // Draws from the tip to the corner and 7 further towards the next point. A long line has
        // at least four points, so the three indices exist from either end.
        const auto hook = [this, painter](int tip, int corner, int next) {
            QLineF on(m_line.at(corner), m_line.at(next));
            on.setLength(hookLength);
            const QPointF points[] = {m_line.at(tip), on.p1(), on.p2()};
            painter->drawPolyline(points, 3);
        };
        hook(0, 1, 2);
        hook(last, last - 1, last - 2);
    } else {
        painter->drawPolyline(m_line);
    }
    const QPointF tip = m_line.last();
    // The last piece is level, so the head points left or right, away from the corner before it.
    const double back = m_line.at(last - 1).x() < tip.x() ? -headLength : headLength;
    painter->setPen(Qt::NoPen);
    painter->setBrush(pen.color());
    painter->setRenderHint(QPainter::Antialiasing);
    const QPointF head[] = {tip, tip + QPointF(back, -headLength * 0.6), tip + QPointF(back, headLength * 0.6)};
    painter->drawPolygon(head, 3);
    painter->restore();
}
}
