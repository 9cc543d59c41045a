// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SubStyle.h"

#include <QObject>
#include <QPair>
#include <QRectF>
#include <QRegion>

#include <memory>

namespace Orvanta::Abacon
{
class Map;
class OdfSavingContext;
class Region;

/**
 * The cell styles of a sheet.
 *
 * Kept are pairs of a rectangle and a sub-style, the later above the earlier;
 * the style of a cell is composed from all that lie over it. Applying a style
 * only adds pairs, those that no longer show are removed one by one later on.
 */
class ABACONODF_EXPORT StyleStorage : public QObject
{
    Q_OBJECT

public:
    /// Former pairs; inserting them again in this order restores what was.
    using UndoData = QList<QPair<QRectF, SharedSubStyle>>;

    explicit StyleStorage(Map *map);
    StyleStorage(const StyleStorage &other);
    ~StyleStorage() override;

    Style contains(const QPoint &cell) const; ///< the composed style of a cell
    Style contains(const QRect &rect) const; ///< what lies over the whole rectangle
    Style intersects(const QRect &rect) const;

    QRect usedArea() const; ///< without whole columns and rows
    int firstColumnIndexInRow(int row) const;
    int nextColumnIndexInRow(int column, int row) const;
    int nextColumnStyleIndex(int column) const; ///< the next column with a style of its own, 0 when there is none
    int nextRowStyleIndex(int row) const;

    void insert(const QRect &rect, const SharedSubStyle &subStyle, bool markRegionChanged);
    void insert(const Region &region, const Style &style);
    void load(const QList<QPair<QRegion, Style>> &styles); ///< put into place on first use

    UndoData undoData(const Region &region) const;
    UndoData insertRows(int position, int number = 1);
    UndoData insertColumns(int position, int number = 1);
    UndoData removeRows(int position, int number = 1);
    UndoData removeColumns(int position, int number = 1);
    UndoData insertShiftRight(const QRect &rect);
    UndoData insertShiftDown(const QRect &rect);
    UndoData removeShiftLeft(const QRect &rect);
    UndoData removeShiftUp(const QRect &rect);

    /// Fills the context's default styles of columns and rows; the counts grow to cover them.
    void saveOdfCreateDefaultStyles(int &maxCols, int &maxRows, OdfSavingContext &tableContext) const;

    void invalidateCache();

protected Q_SLOTS:
    void garbageCollection();

private:
    class Private;
    std::unique_ptr<Private> d;
};
}
