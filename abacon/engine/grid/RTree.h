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

    RTree()
        : VyRTree<T, QRect>(8, 4) { }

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
    /// Its data only; null if there is none.
    const T *topmostData(const QPoint &cell) const;

    /// Leaves nothing on the cells of the rectangle: entries lose that part.
    void cutOut(const QRect &rect);

    // The nearest one behind the cell that an entry covers; 0 if there is none.
    int nextColumn(int column, int row) const;
    int nextRow(int column, int row) const;
    /// The nearest row below at which an entry begins or has just ended; 0 if there is none.
    int nextRowEdge(int row) const;

    /// Moves the entries with their cells.
    void shift(const CellShift &shift, RectData data);

private:
    using typename VyRTree<T, QRect>::Entry;
    using typename VyRTree<T, QRect>::Node;
    using VyRTree<T, QRect>::m_root;
    using VyRTree<T, QRect>::m_nextNumber;
    using VyRTree<T, QRect>::search;

    const Entry *topmostEntry(const QPoint &cell) const;

    /// Replaces the box of every entry that meets the area by `piecesOf(box)`.
    template<typename PiecesOf>
    void reshape(const QRect &area, const PiecesOf &piecesOf);
    /// Entries keep their first piece; the others are added to `more`.
    template<typename PiecesOf>
    static void reshape(Node &node, const QRect &area, const PiecesOf &piecesOf, std::vector<Entry> &more);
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
    // clang-format off
    search(m_root, [&](const QRect &box) { return box.intersects(rect); },
           [&](const Entry &entry) { pairs.insert(entry.number, {entry.box, entry.data}); });
    // clang-format on
    return pairs;
}

template<typename T>
auto RTree<T>::topmostEntry(const QPoint &cell) const -> const Entry *
{
    const Entry *latest = nullptr;
    // Asked for every cell that is shown or saved; QRect::contains() would look after unsorted edges each time.
    const int x = cell.x();
    const int y = cell.y();
    // clang-format off
    search(m_root, [=](const QRect &box) { return box.left() <= x && x <= box.right() && box.top() <= y && y <= box.bottom(); },
           [&](const Entry &entry) {
               if (!latest || latest->number < entry.number)
                   latest = &entry;
           });
    // clang-format on
    return latest;
}

template<typename T>
typename RTree<T>::Pair RTree<T>::topmost(const QPoint &cell) const
{
    const Entry *entry = topmostEntry(cell);
    return entry ? Pair(entry->box, entry->data) : Pair(QRectF(), T());
}

template<typename T>
const T *RTree<T>::topmostData(const QPoint &cell) const
{
    const Entry *entry = topmostEntry(cell);
    return entry ? &entry->data : nullptr;
}

template<typename T>
void RTree<T>::cutOut(const QRect &rect)
{
    reshape(rect, [&](const QRect &box) {
        Pieces pieces;
        const auto add = [&](int left, int top, int right, int bottom) {
            if (left <= right && top <= bottom)
                pieces.append(QRect(QPoint(left, top), QPoint(right, bottom)));
        };
        const QRect hole = box & rect;
        add(box.left(), box.top(), box.right(), hole.top() - 1);
        add(box.left(), hole.top(), hole.left() - 1, hole.bottom());
        add(hole.right() + 1, hole.top(), box.right(), hole.bottom());
        add(box.left(), hole.bottom() + 1, box.right(), box.bottom());
        return pieces;
    });
}

template<typename T>
int RTree<T>::nextColumn(int column, int row) const
{
    int nearest = INT_MAX;
    // clang-format off
    search(m_root,
           [&](const QRect &box) { return box.top() <= row && row <= box.bottom() && box.right() > column && box.left() < nearest; },
           [&](const Entry &entry) { nearest = std::max(entry.box.left(), column + 1); });
    // clang-format on
    return nearest == INT_MAX ? 0 : nearest;
}

template<typename T>
int RTree<T>::nextRow(int column, int row) const
{
    int nearest = INT_MAX;
    // clang-format off
    search(m_root,
           [&](const QRect &box) { return box.left() <= column && column <= box.right() && box.bottom() > row && box.top() < nearest; },
           [&](const Entry &entry) { nearest = std::max(entry.box.top(), row + 1); });
    // clang-format on
    return nearest == INT_MAX ? 0 : nearest;
}

template<typename T>
int RTree<T>::nextRowEdge(int row) const
{
    int nearest = INT_MAX;
    // clang-format off
    search(m_root,
           [&](const QRect &box) { return box.bottom() >= row && box.top() < nearest && nearest > row + 1; },
           [&](const Entry &entry) { nearest = std::min(nearest, entry.box.top() > row ? entry.box.top() : entry.box.bottom() + 1); });
    // clang-format on
    return nearest == INT_MAX ? 0 : nearest;
}

template<typename T>
void RTree<T>::shift(const CellShift &shift, RectData data)
{
    reshape(shift.area(), [&](const QRect &box) { return shift.moved(box, data); });
}

template<typename T>
template<typename PiecesOf>
void RTree<T>::reshape(const QRect &area, const PiecesOf &piecesOf)
{
    std::vector<Entry> more;
    reshape(m_root, area, piecesOf, more);
    for (Entry &piece : more)
        this->insertEntry(std::move(piece));
}

template<typename T>
template<typename PiecesOf>
void RTree<T>::reshape(Node &node, const QRect &area, const PiecesOf &piecesOf, std::vector<Entry> &more)
{
    for (auto entry = node.entries.begin(); entry != node.entries.end();) {
        const Pieces pieces = entry->box.intersects(area) ? piecesOf(entry->box) : Pieces{entry->box};
        for (int i = 1; i < pieces.size(); ++i)
            more.push_back({pieces.at(i), entry->number, entry->data});
        if (pieces.isEmpty()) {
            entry = node.entries.erase(entry);
        } else {
            entry->box = pieces.first();
            ++entry;
        }
    }
    for (auto child = node.children.begin(); child != node.children.end();) {
        if (!child->box.intersects(area)) {
            ++child;
            continue;
        }
        reshape(*child->node, area, piecesOf, more);
        if (child->node->isEmpty()) {
            child = node.children.erase(child);
        } else {
            child->box = child->node->boundingBox();
            ++child;
        }
    }
}
}
