// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellShift.h"

#include "Limits.h"

#include <algorithm>

namespace Orvanta::Abacon
{
CellShift::CellShift(Type type, Qt::Orientation direction, int position, int number)
    : CellShift(type, direction, direction == Qt::Horizontal ? QRect(position, 1, number, lastRow) : QRect(1, position, lastColumn, number))
{
}

CellShift::CellShift(Type type, Qt::Orientation direction, const QRect &cells)
    : m_type(type)
    , m_direction(direction)
    , m_end(direction == Qt::Horizontal ? lastColumn : lastRow)
    , m_cells(turned(cells.normalized()))
    , m_wholeLines(m_cells.top() == 1 && m_cells.bottom() == (direction == Qt::Horizontal ? lastRow : lastColumn))
{
    if (m_cells.left() < 1 || m_cells.left() > m_end)
        m_cells = QRect();
}

QRect CellShift::turned(const QRect &rect) const
{
    return m_direction == Qt::Horizontal ? rect : QRect(rect.y(), rect.x(), rect.height(), rect.width());
}

QRect CellShift::area() const
{
    return m_cells.isNull() ? QRect() : turned(QRect(QPoint(m_cells.left() - 1, m_cells.top()), QPoint(m_end, m_cells.bottom())));
}

CellShift::Span CellShift::moved(Span span, RectData data) const
{
    const int position = m_cells.left();
    const int number = m_cells.width();
    if (span.first == 1 && span.last == m_end)
        return span;
    if (m_type == Remove) {
        return {span.first < position ? span.first : std::max(span.first - number, position),
                span.last < position ? span.last : std::max(span.last - number, position - 1)};
    }
    // New lines are alike only where the cells on both sides are, new cells always take after those before them.
    const bool follows = data == RectData::Format && !m_wholeLines && span.last == position - 1;
    return {span.first < position ? span.first : span.first + number,
            span.last < position && !follows ? span.last : std::min(span.last + number, m_end)};
}

Pieces CellShift::moved(const QRect &rect, RectData data) const
{
    const QRect all = turned(rect);
    const int top = std::max(all.top(), m_cells.top());
    const int bottom = std::min(all.bottom(), m_cells.bottom());
    const Span before = {all.left(), all.right()};
    const Span after = moved(before, data);
    const bool unchanged = after.first == before.first && after.last == before.last;
    const bool inRows = top == all.top() && bottom == all.bottom();
    if (top > bottom || unchanged || (isWhole(data) && !inRows))
        return {rect};

    Pieces pieces;
    const auto add = [&](int left, int top, int right, int bottom) {
        if (left <= right && top <= bottom)
            pieces.append(turned(QRect(QPoint(left, top), QPoint(right, bottom))));
    };
    const int gap = m_cells.left();
    if (m_type == Insert && data == RectData::Note && before.first < gap && gap <= before.last) {
        add(before.first, top, gap - 1, bottom);
        add(gap + m_cells.width(), top, after.last, bottom);
    } else {
        add(after.first, top, after.last, bottom);
    }
    add(all.left(), all.top(), all.right(), top - 1);
    add(all.left(), bottom + 1, all.right(), all.bottom());
    return pieces;
}

QRect CellShift::lost() const
{
    if (m_cells.isNull() || m_type == Remove)
        return turned(m_cells);
    const int first = std::max(m_cells.left(), m_end - m_cells.width() + 1);
    return turned(QRect(QPoint(first, m_cells.top()), QPoint(m_end, m_cells.bottom())));
}
}
