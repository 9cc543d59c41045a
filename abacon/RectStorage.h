// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PointStorage.h"
#include "RTree.h"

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

/**
 * Data that belong to rectangles of cells.
 *
 * What is written later lies on top. An empty datum means that there is none,
 * so writing it clears. Of ranges (see RectData) several may lie on a cell, but
 * each datum has only one place where it is.
 */
template<typename T>
class RectStorage
{
public:
    using Pair = QPair<QRectF, T>;

    explicit RectStorage(RectData kind) : m_kind(kind) { }

    T contains(const QPoint &cell) const { return m_tree.topmost(cell).second; }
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
    void load(const QList<QPair<QRegion, T>> &data) { m_tree.load(data); }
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
    static void removeEmpty(QList<Pair> &pairs);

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
void RectStorage<T>::insert(const Region &region, const T &datum)
{
    for (const QRect &rect : rectanglesOf(region))
        insert(rect, datum);
}

template<typename T>
void RectStorage<T>::insert(const QRect &rect, const T &datum)
{
    if (m_kind == RectData::Range && !isEmptyDatum(datum)) {
        const auto former = m_tree.intersectingPairs(rect);
        for (auto pair = former.begin(); pair != former.end(); ++pair) {
            if (pair->second == datum)
                m_tree.remove(pair->first.toRect(), datum, pair.key());
        }
    } else {
        m_tree.removeWithin(rect); // nobody would see it again
        if (isEmptyDatum(datum) && (m_kind == RectData::Range || m_tree.intersects(rect).isEmpty()))
            return;
    }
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
    QList<Pair> all;
    for (const QRect &rect : rectanglesOf(region)) {
        QList<Pair> pairs = m_tree.intersectingPairs(rect).values();
        if (isWhole(m_kind)) {
            removeEmpty(pairs);
        } else {
            for (Pair &pair : pairs)
                pair.first &= rect;
        }
        all.append({rect, T()});
        all += pairs;
    }
    return all;
}

template<typename T>
QList<typename RectStorage<T>::Pair> RectStorage<T>::shift(const CellShift &shift)
{
    QList<Pair> lost = m_tree.shift(shift, m_kind);
    if (isWhole(m_kind))
        removeEmpty(lost);
    return lost;
}

template<typename T>
void RectStorage<T>::removeEmpty(QList<Pair> &pairs)
{
    pairs.erase(std::remove_if(pairs.begin(), pairs.end(), [](const Pair &pair) { return isEmptyDatum(pair.second); }), pairs.end());
}
}
