// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MovedCells.h"

#include "Cell.h"
#include "Region.h"

#include <algorithm>

using namespace Orvanta::Abacon;

MovedCells::MovedCells(Sheet *from, Sheet *to, const QVector<Part> &parts)
    : m_from(from)
    , m_to(to)
    , m_parts(parts)
{
    const auto isAbove = [](const Part &a, const Part &b) { return a.cells.top() < b.cells.top(); };
    std::stable_sort(m_parts.begin(), m_parts.end(), isAbove);
    int reached = 0;
    for (const Part &part : qAsConst(m_parts)) {
        reached = std::max(reached, part.cells.bottom());
        m_reached.append(reached);
    }
}

static QVector<MovedCells::Part> together(const Region &cells, const QPoint &destination)
{
    QVector<MovedCells::Part> parts;
    for (const QRect &range : cells.rects())
        parts.append({range, destination - cells.boundingRect().topLeft()});
    return parts;
}

MovedCells::MovedCells(const Region &cells, const Cell &destination)
    : MovedCells(cells.firstSheet(), destination.sheet(), together(cells, destination.cellPosition()))
{
}

QRect MovedCells::bounds() const
{
    QRect bounds;
    for (const Part &part : m_parts)
        bounds |= part.cells;
    return bounds;
}

QVector<MovedCells::Part> MovedCells::partsIn(const QRect &area) const
{
    QVector<Part> parts;
    const auto below = std::upper_bound(m_parts.begin(), m_parts.end(), area.bottom(), [](int row, const Part &part) { return row < part.cells.top(); });
    for (int i = int(below - m_parts.begin()) - 1; i >= 0 && m_reached.at(i) >= area.top(); --i) {
        if (m_parts.at(i).cells.intersects(area))
            parts.append(m_parts.at(i));
    }
    return parts;
}

std::optional<QPoint> MovedCells::distanceOf(const QRect &range) const
{
    const QRect cells = Region::normalized(range); // formulas may name the last corner first
    const auto below = std::upper_bound(m_parts.begin(), m_parts.end(), cells.top(), [](int row, const Part &part) { return row < part.cells.top(); });
    for (int i = int(below - m_parts.begin()) - 1; i >= 0 && m_reached.at(i) >= cells.bottom(); --i) {
        if (m_parts.at(i).cells.contains(cells))
            return m_parts.at(i).distance;
    }
    return {};
}

MovedCells MovedCells::reversed() const
{
    QVector<Part> parts = m_parts;
    for (Part &part : parts) {
        part.cells.translate(part.distance);
        part.distance = -part.distance;
    }
    return MovedCells(m_to, m_from, parts);
}
