// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CellShift.h"

#include <VyRTree.h>

#include <QMultiMap>
#include <QPair>
#include <QRegion>

#include <climits>

namespace Orvanta::Abacon
{
/**
 * Data by cell rectangle, following the cells when rows, columns or blocks of
 * cells are inserted or removed.
 *
 * Every entry has a number that grows with each insertion; a later entry lies
 * on top of earlier ones. A shift may cut an entry into pieces, which then share
 * their number.
 */
template<typename T>
class RTree : public VyRTree<T, QRect>
{
public:
    using Pair = QPair<QRectF, T>;

    RTree() : VyRTree<T, QRect>(8, 4) { }

    using VyRTree<T, QRect>::load;
    /// Replaces everything. Later pairs lie on top.
    void load(const QList<QPair<QRegion, T>> &data);

    using VyRTree<T, QRect>::contains;
    /// The data that cover the whole rectangle.
    QList<T> contains(const QRect &rect) const;

    /// What meets the rectangle, by number.
    QMultiMap<int, Pair> intersectingPairs(const QRect &rect) const;
    /// The latest entry at the cell; a null rectangle if there is none.
    Pair topmost(const QPoint &cell) const;

    /// Removes everything that lies inside the rectangle.
    void removeWithin(const QRect &rect);

    // The nearest one behind the cell that an entry covers; 0 if there is none.
    int nextColumn(int column, int row) const;
    int nextRow(int column, int row) const;
    /// The nearest row below at which an entry begins or has just ended; 0 if there is none.
    int nextRowEdge(int row) const;

    /**
     * Moves the entries with their cells.
     *
     * Returns what to write back, in this order, after the opposite shift: the
     * cells that it would leave otherwise than they were, cleared with T(), and
     * then what was there. Areas and ranges come back whole, with nothing cleared.
     */
    QList<Pair> shift(const CellShift &shift, RectData data);

private:
    using typename VyRTree<T, QRect>::Entry;
    using typename VyRTree<T, QRect>::Node;
    using VyRTree<T, QRect>::m_root;
    using VyRTree<T, QRect>::m_nextNumber;
    using VyRTree<T, QRect>::search;

    QList<Pair> lostBy(const CellShift &shift, RectData data) const;
    /// Entries that fall into pieces keep the first one; the others are added to `pieces`.
    static void moveBelow(Node &node, const CellShift &shift, RectData data, std::vector<Entry> &pieces);
    static void removeWithin(Node &node, const QRect &rect);
};

template<typename T>
void RTree<T>::load(const QList<QPair<QRegion, T>> &data)
{
    std::vector<Entry> entries;
    for (const QPair<QRegion, T> &pair : data) {
        for (const QRect &rect : pair.first)
            entries.push_back({rect, m_nextNumber++, pair.second});
    }
    load(std::move(entries));
}

template<typename T>
QList<T> RTree<T>::contains(const QRect &rect) const
{
    return this->dataWhere([&](const QRect &box) { return box.contains(rect); });
}

template<typename T>
QMultiMap<int, typename RTree<T>::Pair> RTree<T>::intersectingPairs(const QRect &rect) const
{
    QMultiMap<int, Pair> pairs;
    search(m_root, [&](const QRect &box) { return box.intersects(rect); },
           [&](const Entry &entry) { pairs.insert(entry.number, {entry.box, entry.data}); });
    return pairs;
}

template<typename T>
typename RTree<T>::Pair RTree<T>::topmost(const QPoint &cell) const
{
    const Entry *latest = nullptr;
    // Asked for every cell that is shown or saved; QRect::contains() would look after unsorted edges each time.
    const int x = cell.x();
    const int y = cell.y();
    search(m_root, [=](const QRect &box) { return box.left() <= x && x <= box.right() && box.top() <= y && y <= box.bottom(); },
           [&](const Entry &entry) {
               if (!latest || latest->number < entry.number)
                   latest = &entry;
           });
    return latest ? Pair(latest->box, latest->data) : Pair(QRectF(), T());
}

template<typename T>
void RTree<T>::removeWithin(const QRect &rect)
{
    removeWithin(m_root, rect);
}

template<typename T>
void RTree<T>::removeWithin(Node &node, const QRect &rect)
{
    const auto inside = [&](const auto &slot) { return rect.contains(slot.box); };
    node.entries.erase(std::remove_if(node.entries.begin(), node.entries.end(), inside), node.entries.end());
    node.children.erase(std::remove_if(node.children.begin(), node.children.end(), inside), node.children.end());
    for (auto child = node.children.begin(); child != node.children.end();) {
        if (!child->box.intersects(rect)) {
            ++child;
            continue;
        }
        removeWithin(*child->node, rect);
        if (child->node->isEmpty()) {
            child = node.children.erase(child);
        } else {
            child->box = child->node->boundingBox();
            ++child;
        }
    }
}

template<typename T>
int RTree<T>::nextColumn(int column, int row) const
{
    int nearest = INT_MAX;
    search(m_root,
           [&](const QRect &box) { return box.top() <= row && row <= box.bottom() && box.right() > column && box.left() < nearest; },
           [&](const Entry &entry) { nearest = std::max(entry.box.left(), column + 1); });
    return nearest == INT_MAX ? 0 : nearest;
}

template<typename T>
int RTree<T>::nextRow(int column, int row) const
{
    int nearest = INT_MAX;
    search(m_root,
           [&](const QRect &box) { return box.left() <= column && column <= box.right() && box.bottom() > row && box.top() < nearest; },
           [&](const Entry &entry) { nearest = std::max(entry.box.top(), row + 1); });
    return nearest == INT_MAX ? 0 : nearest;
}

template<typename T>
int RTree<T>::nextRowEdge(int row) const
{
    int nearest = INT_MAX;
    search(m_root,
           [&](const QRect &box) { return box.bottom() >= row && box.top() < nearest && nearest > row + 1; },
           [&](const Entry &entry) { nearest = std::min(nearest, entry.box.top() > row ? entry.box.top() : entry.box.bottom() + 1); });
    return nearest == INT_MAX ? 0 : nearest;
}

template<typename T>
QList<typename RTree<T>::Pair> RTree<T>::shift(const CellShift &shift, RectData data)
{
    const QList<Pair> lost = lostBy(shift, data);
    std::vector<Entry> pieces;
    moveBelow(m_root, shift, data, pieces);
    for (Entry &piece : pieces)
        this->insertEntry(std::move(piece));
    return lost;
}

template<typename T>
QList<typename RTree<T>::Pair> RTree<T>::lostBy(const CellShift &shift, RectData data) const
{
    QRect cleared;
    QMultiMap<int, Pair> areas;
    search(m_root, [area = shift.area()](const QRect &box) { return box.intersects(area); },
           [&](const Entry &entry) {
               const QRect lost = shift.lost(entry.box, data);
               if (lost.isNull())
                   return;
               cleared |= lost;
               areas.insert(entry.number, {entry.box, entry.data});
           });
    if (isWhole(data))
        return areas.values();
    if (cleared.isNull())
        return {};
    QList<Pair> pairs = {{cleared, T()}};
    const QMultiMap<int, Pair> former = intersectingPairs(cleared);
    for (const Pair &pair : former)
        pairs.append({pair.first & QRectF(cleared), pair.second});
    return pairs;
}

template<typename T>
void RTree<T>::moveBelow(Node &node, const CellShift &shift, RectData data, std::vector<Entry> &pieces)
{
    for (auto entry = node.entries.begin(); entry != node.entries.end();) {
        const auto moved = shift.moved(entry->box, data);
        for (int i = 1; i < moved.size(); ++i)
            pieces.push_back({moved.at(i), entry->number, entry->data});
        if (moved.isEmpty()) {
            entry = node.entries.erase(entry);
        } else {
            entry->box = moved.first();
            ++entry;
        }
    }
    const QRect area = shift.area();
    for (auto child = node.children.begin(); child != node.children.end();) {
        if (child->box.intersects(area))
            moveBelow(*child->node, shift, data, pieces);
        if (child->node->isEmpty()) {
            child = node.children.erase(child);
        } else {
            child->box = child->node->boundingBox();
            ++child;
        }
    }
}
}
