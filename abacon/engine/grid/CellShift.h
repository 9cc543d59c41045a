// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QRect>
#include <QVarLengthArray>

namespace Orvanta::Abacon
{
/// What a stored rectangle is to its cells, and so how it follows when cells come or go.
enum class RectData {
    Format, ///< belongs to each cell; inserted cells take it from the cell before them
    Note, ///< belongs to each cell; inserted cells have none, but for those of whole columns or rows
    Area, ///< is one thing, like a merged area: it stretches and shrinks, but never falls into pieces
    Range, ///< as an area, and several may lie on the same cells, like named ones
};
constexpr bool isWhole(RectData data)
{
    return data == RectData::Area || data == RectData::Range;
}

/// What is left of a rectangle.
using Pieces = QVarLengthArray<QRect, 4>;

/**
 * Cells that are inserted or removed, while those beside or below them move.
 *
 * Tells for any rectangle what becomes of it. Rectangles that run from one edge
 * of the sheet to the other do so afterwards, too.
 */
class ABACONODF_EXPORT CellShift
{
public:
    enum Type {
        Insert,
        Remove,
    };

    /// Whole rows (`Qt::Vertical`: the rows below move) or columns. A position outside the sheet moves nothing.
    CellShift(Type type, Qt::Orientation direction, int position, int number);
    /// The cells of a rectangle. Those beside it (`Qt::Horizontal`) or below it move.
    CellShift(Type type, Qt::Orientation direction, const QRect &cells);

    /// Whatever doesn't meet this area stays as it is.
    QRect area() const;

    /// What becomes of the rectangle: nothing, or one or several pieces.
    Pieces moved(const QRect &rect, RectData data) const;

    /// The cells whose data the shift destroys: removed ones, or those pushed off the sheet.
    QRect lost() const;
    /// Whole lines that come; null if there are none.
    QRect newLines() const { return m_type == Insert && m_wholeLines ? turned(m_cells) : QRect(); }
    Qt::Orientation direction() const { return m_direction; }

private:
    struct Span {
        int first;
        int last;
    };
    Span moved(Span span, RectData data) const;
    /// Columns and rows change places if the shift is vertical, so that everything else is said once, for horizontal ones.
    QRect turned(const QRect &rect) const;

    Type m_type;
    Qt::Orientation m_direction;
    int m_end; // the last column
    QRect m_cells;
    bool m_wholeLines;
};
}
