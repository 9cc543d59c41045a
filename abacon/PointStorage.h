// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Limits.h"
#include "abaconodf_export.h"

#include <QPair>
#include <QPoint>
#include <QRect>
#include <QVector>

#include <algorithm>

namespace Orvanta::Abacon
{
class Region;

/// The rectangles of a region, in its own order.
ABACONODF_EXPORT QVector<QRect> rectanglesOf(const Region &region);

/**
 * At most one datum per cell, for data that belongs to single cells.
 *
 * A sparse matrix compressed by rows: reading a cell is a binary search in its
 * row, walking the whole sheet is a walk by index, and a cell costs its datum
 * and one int. Filling a sheet row by row, as loaders do, only appends.
 *
 * Copies share their data until one of them changes.
 *
 * Declare a datum type Q_MOVABLE_TYPE where it is one: insertions and removals
 * move all data behind them.
 */
template<typename T>
class PointStorage
{
public:
    /// Dropped entries with the cells that held them.
    using UndoPairs = QVector<QPair<QPoint, T>>;

    void clear() { *this = PointStorage(); }

    /// The largest column that holds an entry; 0 if there is none.
    int columns() const;
    /// The last row that holds an entry; 0 if there is none.
    int rows() const { return rowStarts.size(); }

    // All entries by index, row by row; an index out of range answers 0 and T().
    int count() const { return entryData.size(); }
    int col(int index) const { return entryColumns.value(index); }
    int row(int index) const;
    T data(int index) const { return entryData.value(index); }

    T lookup(int column, int row, const T &defaultValue = T()) const;
    /// Returns the datum that was there before. T() is stored like any other datum.
    T insert(int column, int row, const T &datum);
    T take(int column, int row, const T &defaultValue = T());

    // What these drop, they return.
    UndoPairs insertColumns(int position, int number = 1);
    UndoPairs removeColumns(int position, int number = 1);
    UndoPairs insertRows(int position, int number = 1);
    UndoPairs removeRows(int position, int number = 1);
    UndoPairs insertShiftRight(const QRect &rect);
    UndoPairs removeShiftLeft(const QRect &rect);
    UndoPairs insertShiftDown(const QRect &rect);
    UndoPairs removeShiftUp(const QRect &rect);

    // Walks: the datum found and where; T() and 0 if there is none.
    T firstInRow(int row, int *newColumn = nullptr) const;
    T lastInRow(int row, int *newColumn = nullptr) const;
    T nextInRow(int column, int row, int *newColumn = nullptr) const;
    T prevInRow(int column, int row, int *newColumn = nullptr) const;
    T firstInColumn(int column, int *newRow = nullptr) const;
    T lastInColumn(int column, int *newRow = nullptr) const;
    T nextInColumn(int column, int row, int *newRow = nullptr) const;
    T prevInColumn(int column, int row, int *newRow = nullptr) const;

    /// The entries inside the region. Without `keepOffset` the top left cell of its bounding rectangle becomes (1, 1).
    PointStorage subStorage(const Region &region, bool keepOffset = true) const;
    PointStorage subStorage(const QVector<QRect> &rects, bool keepOffset = true) const;

    bool operator==(const PointStorage &other) const
    {
        return entryColumns == other.entryColumns && rowStarts == other.rowStarts && entryData == other.entryData;
    }
    bool operator!=(const PointStorage &other) const { return !(*this == other); }

private:
    int start(int row) const { return row > rows() ? count() : row < 1 ? 0 : rowStarts.at(row - 1); }
    int end(int row) const { return start(row + 1); }

    /// The index of the row's first entry at or after the column; end(row) if there is none.
    int lowerBound(int column, int row) const;

    T foundInRow(int index, int row, int *newColumn) const;
    T foundInColumn(int index, int *newRow) const;

    void append(int column, int row, const T &datum);
    void dropTrailingEmptyRows();

    /// Gives every entry of the rows its new column, in ascending order; 0 drops it.
    template<typename NewColumn>
    UndoPairs moveInRows(int top, int bottom, NewColumn newColumn);
    /// Moves the entries of the columns that lie below `top` by `offset` rows.
    UndoPairs moveInColumns(const QRect &rect, int offset);

    QVector<int> entryColumns; // of every entry; ascending within a row
    QVector<int> rowStarts;    // index of the first entry of each row; the last row is never empty
    QVector<T> entryData;
};

template<typename T>
int PointStorage<T>::columns() const
{
    return entryColumns.isEmpty() ? 0 : *std::max_element(entryColumns.cbegin(), entryColumns.cend());
}

template<typename T>
int PointStorage<T>::row(int index) const
{
    return std::upper_bound(rowStarts.cbegin(), rowStarts.cend(), index) - rowStarts.cbegin();
}

template<typename T>
int PointStorage<T>::lowerBound(int column, int row) const
{
    const auto columns = entryColumns.cbegin();
    return std::lower_bound(columns + start(row), columns + end(row), column) - columns;
}

template<typename T>
T PointStorage<T>::lookup(int column, int row, const T &defaultValue) const
{
    if (row > rows())
        return defaultValue;
    const int index = lowerBound(column, row);
    return index < end(row) && entryColumns.at(index) == column ? entryData.at(index) : defaultValue;
}

template<typename T>
void PointStorage<T>::append(int column, int row, const T &datum)
{
    while (rows() < row)
        rowStarts.append(count());
    entryColumns.append(column);
    entryData.append(datum);
}

template<typename T>
T PointStorage<T>::insert(int column, int row, const T &datum)
{
    if (row > rows() || (row == rows() && entryColumns.constLast() < column)) {
        append(column, row, datum);
        return T();
    }
    const int index = lowerBound(column, row);
    if (index < end(row) && entryColumns.at(index) == column) {
        const T previous = entryData.at(index);
        entryData[index] = datum;
        return previous;
    }
    entryColumns.insert(index, column);
    entryData.insert(index, datum);
    std::for_each(rowStarts.begin() + row, rowStarts.end(), [](int &start) { ++start; });
    return T();
}

template<typename T>
T PointStorage<T>::take(int column, int row, const T &defaultValue)
{
    if (row > rows())
        return defaultValue;
    const int index = lowerBound(column, row);
    if (index == end(row) || entryColumns.at(index) != column)
        return defaultValue;
    const T datum = entryData.at(index);
    entryColumns.remove(index);
    entryData.remove(index);
    std::for_each(rowStarts.begin() + row, rowStarts.end(), [](int &start) { --start; });
    dropTrailingEmptyRows();
    return datum;
}

template<typename T>
void PointStorage<T>::dropTrailingEmptyRows()
{
    while (!rowStarts.isEmpty() && rowStarts.constLast() == count())
        rowStarts.removeLast();
}

template<typename T>
template<typename NewColumn>
typename PointStorage<T>::UndoPairs PointStorage<T>::moveInRows(int top, int bottom, NewColumn newColumn)
{
    UndoPairs dropped;
    if (top > rows())
        return dropped;
    const int from = start(top);
    int kept = from;
    int index = from;
    for (int row = top; row <= rows(); ++row) {
        const int rowEnd = end(row);
        rowStarts[row - 1] = kept;
        for (; index < rowEnd; ++index) {
            const int column = entryColumns.at(index);
            const int target = row <= bottom ? newColumn(column) : column;
            if (target == 0) {
                dropped.append({QPoint(column, row), entryData.at(index)});
                continue;
            }
            entryColumns[kept] = target;
            if (kept != index)
                entryData[kept] = std::move(entryData[index]);
            ++kept;
        }
    }
    if (!dropped.isEmpty()) {
        entryColumns.resize(kept);
        entryData.resize(kept);
        dropTrailingEmptyRows();
    }
    return dropped;
}

template<typename T>
typename PointStorage<T>::UndoPairs PointStorage<T>::insertColumns(int position, int number)
{
    return insertShiftRight(QRect(position, 1, number, lastRow));
}

template<typename T>
typename PointStorage<T>::UndoPairs PointStorage<T>::removeColumns(int position, int number)
{
    return removeShiftLeft(QRect(position, 1, number, lastRow));
}

template<typename T>
typename PointStorage<T>::UndoPairs PointStorage<T>::insertShiftRight(const QRect &rect)
{
    return moveInRows(rect.top(), rect.bottom(), [&](int column) {
        if (column < rect.left())
            return column;
        return column + rect.width() <= lastColumn ? column + rect.width() : 0;
    });
}

template<typename T>
typename PointStorage<T>::UndoPairs PointStorage<T>::removeShiftLeft(const QRect &rect)
{
    return moveInRows(rect.top(), rect.bottom(), [&](int column) {
        if (column < rect.left())
            return column;
        return column > rect.right() ? column - rect.width() : 0;
    });
}

template<typename T>
typename PointStorage<T>::UndoPairs PointStorage<T>::insertRows(int position, int number)
{
    if (position > rows())
        return UndoPairs();
    const UndoPairs dropped = removeRows(std::max(position, lastRow - number + 1), number);
    if (position <= rows())
        rowStarts.insert(position - 1, number, start(position));
    return dropped;
}

template<typename T>
typename PointStorage<T>::UndoPairs PointStorage<T>::removeRows(int position, int number)
{
    UndoPairs dropped;
    if (position > rows())
        return dropped;
    const int last = std::min(position + number - 1, rows());
    const int first = start(position);
    const int removed = end(last) - first;
    dropped.reserve(removed);
    for (int row = position; row <= last; ++row) {
        for (int index = start(row); index < end(row); ++index)
            dropped.append({QPoint(entryColumns.at(index), row), entryData.at(index)});
    }
    entryColumns.remove(first, removed);
    entryData.remove(first, removed);
    rowStarts.remove(position - 1, last - position + 1);
    std::for_each(rowStarts.begin() + position - 1, rowStarts.end(), [=](int &start) { start -= removed; });
    dropTrailingEmptyRows();
    return dropped;
}

template<typename T>
typename PointStorage<T>::UndoPairs PointStorage<T>::insertShiftDown(const QRect &rect)
{
    return moveInColumns(rect, rect.height());
}

template<typename T>
typename PointStorage<T>::UndoPairs PointStorage<T>::removeShiftUp(const QRect &rect)
{
    return moveInColumns(rect, -rect.height());
}

template<typename T>
typename PointStorage<T>::UndoPairs PointStorage<T>::moveInColumns(const QRect &rect, int offset)
{
    UndoPairs dropped;
    if (rect.top() > rows())
        return dropped;

    const auto moves = [&](int column) { return column >= rect.left() && column <= rect.right(); };
    const int firstMoved = offset > 0 ? rect.top() : rect.bottom() + 1;
    const int lastMoved = std::min(rows(), offset > 0 ? lastRow - offset : lastRow);

    for (int row = rect.top(); row <= rows(); ++row) {
        if (row >= firstMoved && row <= lastMoved)
            continue;
        for (int index = lowerBound(rect.left(), row); index < end(row) && moves(entryColumns.at(index)); ++index)
            dropped.append({QPoint(entryColumns.at(index), row), entryData.at(index)});
    }

    // Each row is put together anew from what stays in it and what comes from the row `offset` away.
    PointStorage result;
    result.entryColumns.reserve(count());
    result.entryData.reserve(count());
    const int lastTarget = std::max(rows(), lastMoved + offset);
    for (int row = 1; row <= lastTarget; ++row) {
        const int source = row - offset;
        const bool receives = row >= rect.top() && source >= firstMoved && source <= lastMoved;
        int moved = receives ? lowerBound(rect.left(), source) : 0;
        const int movedEnd = receives ? lowerBound(rect.right() + 1, source) : 0;
        const int rowEnd = end(row);
        for (int index = start(row); index < rowEnd; ++index) {
            const int column = entryColumns.at(index);
            if (row >= rect.top() && moves(column))
                continue;
            for (; moved < movedEnd && entryColumns.at(moved) < column; ++moved)
                result.append(entryColumns.at(moved), row, entryData.at(moved));
            result.append(column, row, entryData.at(index));
        }
        for (; moved < movedEnd; ++moved)
            result.append(entryColumns.at(moved), row, entryData.at(moved));
    }
    *this = std::move(result);
    return dropped;
}

template<typename T>
T PointStorage<T>::foundInRow(int index, int row, int *newColumn) const
{
    const bool found = row <= rows() && index >= start(row) && index < end(row);
    if (newColumn)
        *newColumn = found ? entryColumns.at(index) : 0;
    return found ? entryData.at(index) : T();
}

template<typename T>
T PointStorage<T>::firstInRow(int row, int *newColumn) const
{
    return foundInRow(start(row), row, newColumn);
}

template<typename T>
T PointStorage<T>::lastInRow(int row, int *newColumn) const
{
    return foundInRow(end(row) - 1, row, newColumn);
}

template<typename T>
T PointStorage<T>::nextInRow(int column, int row, int *newColumn) const
{
    return foundInRow(lowerBound(column + 1, row), row, newColumn);
}

template<typename T>
T PointStorage<T>::prevInRow(int column, int row, int *newColumn) const
{
    return foundInRow(lowerBound(column, row) - 1, row, newColumn);
}

template<typename T>
T PointStorage<T>::foundInColumn(int index, int *newRow) const
{
    const bool found = index >= 0 && index < count();
    if (newRow)
        *newRow = found ? row(index) : 0;
    return found ? entryData.at(index) : T();
}

template<typename T>
T PointStorage<T>::firstInColumn(int column, int *newRow) const
{
    return nextInColumn(column, 0, newRow);
}

template<typename T>
T PointStorage<T>::lastInColumn(int column, int *newRow) const
{
    return prevInColumn(column, rows() + 1, newRow);
}

template<typename T>
T PointStorage<T>::nextInColumn(int column, int row, int *newRow) const
{
    return foundInColumn(entryColumns.indexOf(column, start(row + 1)), newRow);
}

template<typename T>
T PointStorage<T>::prevInColumn(int column, int row, int *newRow) const
{
    const int before = start(row);
    return foundInColumn(before == 0 ? -1 : entryColumns.lastIndexOf(column, before - 1), newRow);
}

template<typename T>
PointStorage<T> PointStorage<T>::subStorage(const Region &region, bool keepOffset) const
{
    return subStorage(rectanglesOf(region), keepOffset);
}

template<typename T>
PointStorage<T> PointStorage<T>::subStorage(const QVector<QRect> &rects, bool keepOffset) const
{
    QPoint offset;
    if (!keepOffset && !rects.isEmpty()) {
        QRect bounds;
        for (const QRect &rect : rects)
            bounds |= rect;
        offset = bounds.topLeft() - QPoint(1, 1);
    }
    PointStorage result;
    for (const QRect &rect : rects) {
        const int bottom = std::min(rect.bottom(), rows());
        for (int row = rect.top(); row <= bottom; ++row) {
            const int last = lowerBound(rect.right() + 1, row);
            for (int index = lowerBound(rect.left(), row); index < last; ++index)
                result.insert(entryColumns.at(index) - offset.x(), row - offset.y(), entryData.at(index));
        }
    }
    return result;
}
}
