// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PointStorage.h"
#include "RTree.h"

#include <algorithm>

namespace Orvanta::Abacon
{
inline bool isEmptyDatum(bool datum)
{
    return !datum;
}
template<typename T>
bool isEmptyDatum(const T &datum)
{
    return datum.isEmpty();
}

/// Whether one takes the other's place when several may lie on a cell.
template<typename T>
bool isSameRange(const T &a, const T &b)
{
    return a == b;
}

/**
 * Data that belong to rectangles of cells.
 *
 * An empty datum means that there is none, so writing it clears. What belongs
 * to each cell (see RectData) replaces what was there: no two rectangles overlap.
 * Areas stay whole: clearing one of its cells removes an area, and a later one
 * lies on top. Of ranges several may lie on a cell, but each datum has only one
 * place where it is.
 */
template<typename T>
class RectStorage
{
public:
    using Pair = QPair<QRectF, T>;

    explicit RectStorage(RectData kind)
        : m_kind(kind) { }

    T contains(const QPoint &cell) const
    {
        const T *datum = find(cell);
        return datum ? *datum : T();
    }
    /// Null if there is nothing at the cell; valid until something changes.
    const T *find(const QPoint &cell) const { return m_tree.topmostData(cell); }
    /// With the whole rectangle; a null one if there is nothing at the cell.
    Pair containedPair(const QPoint &cell) const { return m_tree.topmost(cell); }
    /// All that meet the region, in the order in which they were written.
    QList<Pair> intersectingPairs(const Region &region) const;
    QRect usedArea() const { return m_tree.boundingBox(); }

    // The nearest one behind the cell where there is something; 0 if there is none.
    int nextColumn(int column, int row) const { return m_tree.nextColumn(column, row); }
    int nextRow(int column, int row) const { return m_tree.nextRow(column, row); }
    /// The next row below at which a rectangle begins or has just ended; 0 if there is none.
    int nextRowEdge(int row) const { return m_tree.nextRowEdge(row); }

    /// Replaces everything. Where regions overlap, the later pair lies on top.
    void load(const QList<QPair<QRegion, T>> &data);
    void insert(const Region &region, const T &datum);
    void insert(const QRect &rect, const T &datum);
    /// Removes the datum from exactly these rectangles.
    void remove(const Region &region, const T &datum);

    /// What to write, in this order, to restore the region as it is now.
    QList<Pair> undoData(const Region &region) const;

    // Each returns what to write after the opposite operation, to restore what this one destroys.
    QList<Pair> insertColumns(int position, int number = 1) { return shift({CellShift::Insert, Qt::Horizontal, position, number}); }
    QList<Pair> removeColumns(int position, int number = 1) { return shift({CellShift::Remove, Qt::Horizontal, position, number}); }
    QList<Pair> insertRows(int position, int number = 1) { return shift({CellShift::Insert, Qt::Vertical, position, number}); }
    QList<Pair> removeRows(int position, int number = 1) { return shift({CellShift::Remove, Qt::Vertical, position, number}); }
    QList<Pair> insertShiftRight(const QRect &rect) { return shift({CellShift::Insert, Qt::Horizontal, rect}); }
    QList<Pair> removeShiftLeft(const QRect &rect) { return shift({CellShift::Remove, Qt::Horizontal, rect}); }
    QList<Pair> insertShiftDown(const QRect &rect) { return shift({CellShift::Insert, Qt::Vertical, rect}); }
    QList<Pair> removeShiftUp(const QRect &rect) { return shift({CellShift::Remove, Qt::Vertical, rect}); }

private:
    QList<Pair> shift(const CellShift &shift);
    void extendFormer(const QRect &lines, Qt::Orientation direction);

    RTree<T> m_tree;
    RectData m_kind;
};

template<typename T>
QList<typename RectStorage<T>::Pair> RectStorage<T>::intersectingPairs(const Region &region) const
{
    QList<Pair> pairs;
    for (const QRect &rect : rectanglesOf(region))
        pairs += m_tree.intersectingPairs(rect).values();
    return pairs;
}

template<typename T>
void RectStorage<T>::load(const QList<QPair<QRegion, T>> &data)
{
    QList<QPair<QRegion, T>> visible;
    QRegion covered;
    for (auto pair = data.crbegin(); pair != data.crend(); ++pair) {
        if (!isEmptyDatum(pair->second))
            visible.append({pair->first.intersects(covered) ? pair->first - covered : pair->first, pair->second}); // a difference takes much memory
        covered += pair->first;
    }
    m_tree.load(visible);
}

template<typename T>
void RectStorage<T>::insert(const Region &region, const T &datum)
{
    for (const QRect &rect : rectanglesOf(region))
        insert(rect, datum);
}

template<typename T>
void RectStorage<T>::insert(const QRect &rect, const T &datum)
{
    if (!isWhole(m_kind)) {
        m_tree.cutOut(rect);
    } else {
        const auto former = m_tree.intersectingPairs(rect);
        for (auto pair = former.begin(); pair != former.end(); ++pair) {
            const QRect area = pair->first.toRect();
            const bool replaced = m_kind == RectData::Area ? rect.contains(area) : isSameRange(pair->second, datum);
            if (replaced || isEmptyDatum(datum))
                m_tree.remove(area, pair->second, pair.key());
        }
    }
    if (!isEmptyDatum(datum))
        m_tree.insert(rect, datum);
}

template<typename T>
void RectStorage<T>::remove(const Region &region, const T &datum)
{
    for (const QRect &rect : rectanglesOf(region))
        m_tree.remove(rect, datum);
}

template<typename T>
QList<typename RectStorage<T>::Pair> RectStorage<T>::undoData(const Region &region) const
{
    QList<Pair> pairs;
    for (const QRect &rect : rectanglesOf(region)) {
        pairs.append({rect, T()});
        const auto here = m_tree.intersectingPairs(rect);
        if (m_kind != RectData::Range || here.isEmpty()) {
            pairs += here.values();
            continue;
        }
        const auto all = m_tree.intersectingPairs(usedArea()); // later ones shall lie on top again, wherever they are
        for (auto pair = all.lowerBound(here.firstKey()); pair != all.end(); ++pair)
            pairs.append(*pair);
    }
    return pairs;
}

template<typename T>
QList<typename RectStorage<T>::Pair> RectStorage<T>::shift(const CellShift &shift)
{
    // Whole rectangles come back, so that they are one again and not the pieces that the shifts leave.
    const QRect lost = shift.lost();
    QList<Pair> pairs;
    if (!m_tree.isEmpty() && !lost.isNull()) {
        if (!isWhole(m_kind))
            pairs.append({lost, T()});
        pairs += m_tree.intersectingPairs(lost).values();
    }
    m_tree.shift(shift, m_kind);
    if (m_kind == RectData::Format && !m_tree.isEmpty())
        extendFormer(shift.newLines(), shift.direction());
    return pairs;
}

/// New cells are like those before them, as their look is.
template<typename T>
void RectStorage<T>::extendFormer(const QRect &lines, Qt::Orientation direction)
{
    if (lines.isNull())
        return;
    const bool isColumns = direction == Qt::Horizontal;
    const QRect before = isColumns ? QRect(lines.left() - 1, lines.top(), 1, lines.height()) : QRect(lines.left(), lines.top() - 1, lines.width(), 1);
    for (const Pair &pair : m_tree.intersectingPairs(before).values()) {
        const QRect former = pair.first.toRect(), common = former & before;
        const QRect inserted = isColumns ? QRect(lines.left(), common.top(), lines.width(), common.height()) : QRect(common.left(), lines.top(), common.width(), lines.height());
        if (!former.contains(inserted))
            insert(inserted, pair.second);
    }
}
}
