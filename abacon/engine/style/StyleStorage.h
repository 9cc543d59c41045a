// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "LineRun.h"
#include "SubStyle.h"

#include <QPair>
#include <QRectF>
#include <QVector>

#include <functional>
#include <memory>

class QRegion;

namespace Orvanta::Abacon
{
class Map;
class Region;

/**
 * The cell styles of a sheet.
 *
 * Every combination of sub-styles that occurs is kept once, with the style
 * composed from it. Columns hold runs of rows with the same combination, and
 * neighbouring columns with the same runs are one: a lookup is two binary
 * searches, whatever the number of styled cells.
 */
class ABACONODF_EXPORT StyleStorage
{
public:
    /// How cells looked, as look() tells it: each rectangle, and behind it the parts of it that don't have the default look.
    using UndoData = QVector<QPair<QRect, int>>;

    explicit StyleStorage(const Map *map);
    StyleStorage(const StyleStorage &other);
    ~StyleStorage();
    StyleStorage &operator=(const StyleStorage &) = delete;

    Style contains(const QPoint &cell) const; ///< the composed style of a cell
    /// Cells with the same number look the same, as long as nothing changes. Several threads may ask.
    int look(int column, int row) const;
    Style contains(const QRect &rect) const; ///< what all cells of the rectangle have in common

    /// Parts of the rectangle whose look is such, each once.
    QVector<QRect> cellsLike(const QRect &rect, const std::function<bool(const Style &)> &isSuch) const;

    // Styled are cells that look otherwise than the styles of their whole row or column say.
    QRect usedArea() const;
    int firstColumnIndexInRow(int row) const; ///< the first styled column, 0 when there is none
    int nextColumnIndexInRow(int column, int row) const;
    int lastColumnLike(int column) const; ///< from this one on the columns look the same in all rows
    Style columnStyle(int column) const; ///< of a whole column
    Style rowStyle(int row) const; ///< what a whole row has besides the styles of its columns
    int nextColumnStyleIndex(int column) const; ///< the next column with a style of its own, 0 when there is none
    int nextRowStyleIndex(int row) const;
    int nextRowEdge(int row) const; ///< the next row below that differs from the one above it, `lastRow` + 1 when there is none

    void insert(const QRect &rect, const SharedSubStyle &subStyle);
    void insert(const Region &region, const Style &style);
    /// Lays one of the styles over each cell, the one whose number `which` tells for its column and row; none for −1.
    void insert(const QRect &rect, const QVector<Style> &styles, const std::function<int(int column, int row)> &which);
    /// Replaces everything. Where regions overlap, the later pair lies on top.
    void load(const QList<QPair<QRegion, Style>> &styles);

    UndoData undoData(const Region &region) const;
    void restore(const UndoData &former);
    /// The parts of the rectangle that look alike, with what their cells themselves say of it: without what comes from named styles.
    QVector<QPair<QRect, Style>> looks(const QRect &rect) const;
    /// Gives cells of the rectangle these looks, where parts of it have one, and the default one to all others.
    void replace(const QRect &rect, const QVector<QPair<QRect, Style>> &looks);

    // New cells look like those before them. What goes comes back as undo data.
    UndoData insertRows(int position, int number = 1);
    UndoData insertColumns(int position, int number = 1);
    UndoData removeRows(int position, int number = 1);
    UndoData removeColumns(int position, int number = 1);
    // Many at once, of all columns or some, in ascending order: they lie there before they go, and after they have come.
    UndoData insertRows(const QVector<LineRun> &rows, const LineRun &columns);
    UndoData removeRows(const QVector<LineRun> &rows, const LineRun &columns);
    UndoData insertShiftRight(const QRect &rect);
    UndoData insertShiftDown(const QRect &rect);
    UndoData removeShiftLeft(const QRect &rect);
    UndoData removeShiftUp(const QRect &rect);

    void replaceNamedStyle(const QString &name, const QString &other);
    /// Names of styles mean those of this workbook from now on.
    void setMap(const Map *map);
    /// To be called when named styles change.
    void invalidateCache();

private:
    class Private;
    std::unique_ptr<Private> d;
};
}
