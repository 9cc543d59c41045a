// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QRect>
#include <QStringList>
#include <QVector>

#include <functional>
#include <vector>

namespace Orvanta::Abacon
{
class Map;
class Sheet;
class Value;

/**
 * In which order the rows, or the columns, of a range stand by some keys.
 *
 * Numbers come before texts, then truths and errors; downwards it is the other way round. Empty cells come last in both.
 */
class LineOrder
{
public:
    struct Key {
        int index; ///< counts columns (rows) from the first one of the range
        Qt::SortOrder order;
        Qt::CaseSensitivity caseSensitivity;
    };
    QVector<Key> keys;
    bool sortsRows = true; ///< else columns
    /// These texts, in small letters, come in the order of the list, whatever a key says.
    QStringList list;

    /// The lines of the range; those that are equal keep their order.
    QVector<int> lines(const Sheet *sheet, const QRect &range) const;

private:
    struct Place;
    using Places = std::vector<Place>;
    void sort(const Sheet *sheet, const QRect &range, int key, Places::iterator begin, Places::iterator end) const;
    void findPlaces(const std::function<Value(int line)> &valueIn, Map *map, const Key &key, Places::iterator begin, Places::iterator end) const;
    std::vector<int> placesOf(const QStringList &texts, Map *map, const Key &key) const;
};
}
