// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <KGanttConstraint>
#include <QPolygonF>

class QPainter;
class QPen;

namespace Mondrel
{
/**
 * A dependency between two bars of a chart.
 *
 * It leaves its bar at once for the other one's row, so that names beside bars
 * stay legible. One that is longer than a screen is high only shows at both
 * ends that it goes on: in a large plan such lines would hide the bars.
 */
class GanttArrow
{
public:
    GanttArrow(const QPointF &start, const QPointF &end, KGantt::Constraint::RelationType type);

    QRectF boundingRect() const;
    void paint(QPainter *painter, const QPen &pen) const;

private:
    QPolygonF m_line;
    bool m_isLong;
};
}
