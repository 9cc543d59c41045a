// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LineOrder.h"

#include <CellStorage.h>
#include <Map.h>
#include <Sheet.h>
#include <TextOrder.h>
#include <Value.h>
#include <ValueConverter.h>

#include <QHash>

#include <algorithm>

namespace Orvanta::Abacon
{
constexpr int stepsBetweenQuestions = 1000;

/// Where a line stands by one key.
struct LineOrder::Place {
    enum Kind {
        Number,
        Text,
        Truth,
        Error,
        Empty,
    };
    bool operator<(const Place &other) const { return kind != other.kind ? kind < other.kind : number < other.number; }

    int line;
    int kind;
    double number; ///< of a text, its place among all
};

QVector<int> LineOrder::lines(const Sheet *sheet, const QRect &range) const
{
    Places places;
    for (int line = sortsRows ? range.top() : range.left(), last = sortsRows ? range.bottom() : range.right(); line <= last; ++line)
        places.push_back({line, Place::Empty, 0});
    sort(sheet, range, 0, places.begin(), places.end());
    QVector<int> lines;
    lines.reserve(int(places.size()));
    for (const Place &place : places)
        lines.append(place.line);
    return lines;
}

/// Those that are equal by this key are sorted by the next one.
void LineOrder::sort(const Sheet *sheet, const QRect &range, int key, Places::iterator begin, Places::iterator end) const
{
    if (key == keys.size() || end - begin < 2)
        return;
    const int index = keys.at(key).index;
    const auto valueIn = [&](int line) {
        return sortsRows ? sheet->cellStorage()->value(range.left() + index, line) : sheet->cellStorage()->value(line, range.top() + index);
    };
    findPlaces(valueIn, sheet->map(), keys.at(key), begin, end);
    std::stable_sort(begin, end);
    for (auto first = begin; first != end && key + 1 < keys.size();) {
        const auto next = std::find_if(first, end, [&](const Place &place) { return *first < place; });
        sort(sheet, range, key + 1, first, next);
        first = next;
    }
}

void LineOrder::findPlaces(const std::function<Value(int)> &valueIn, Map *map, const Key &key, Places::iterator begin, Places::iterator end) const
{
    const ValueConverter &converter = *map->converter();
    const bool isUpwards = key.order == Qt::AscendingOrder;
    QHash<QString, int> known;
    QStringList texts;
    const auto numberOf = [&](const QString &text) {
        const auto found = known.constFind(text);
        if (found != known.constEnd())
            return *found;
        texts.append(text);
        return *known.insert(text, texts.size() - 1);
    };
    for (auto place = begin; place != end; ++place) {
        if (place->line % stepsBetweenQuestions == 0)
            map->mayGoOn();
        const Value value = valueIn(place->line);
        if (value.isEmpty()) {
            *place = {place->line, Place::Empty, 0};
            continue;
        }
        const bool isNumber = value.isInteger() || value.isFloat();
        const bool isListed = !list.isEmpty() && list.contains(converter.toString(value).toLower());
        if (value.isError())
            *place = {place->line, Place::Error, 0};
        else if (isNumber && !isListed)
            *place = {place->line, Place::Number, isUpwards ? value.asFloat() : -value.asFloat()};
        else if (value.isBoolean() && !isListed)
            *place = {place->line, Place::Truth, double(value.asBoolean() == isUpwards)};
        else
            *place = {place->line, Place::Text, double(numberOf(converter.toString(value)))};
        if (!isUpwards)
            place->kind = Place::Error - place->kind;
    }
    const std::vector<int> places = placesOf(texts, map, key);
    const int kindOfTexts = isUpwards ? Place::Text : Place::Error - Place::Text;
    for (auto place = begin; place != end; ++place) {
        if (place->kind == kindOfTexts)
            place->number = places[std::size_t(place->number)];
    }
}

/// To compare texts as people read them takes long, so each is compared with the others once: afterwards their places tell.
std::vector<int> LineOrder::placesOf(const QStringList &texts, Map *map, const Key &key) const
{
    int compared = 0;
    const auto isBefore = [&](int a, int b) {
        if (++compared % stepsBetweenQuestions == 0)
            map->mayGoOn();
        const int order = compareTexts(texts.at(a), texts.at(b), key.caseSensitivity);
        return key.order == Qt::AscendingOrder ? order < 0 : order > 0;
    };
    std::vector<int> others;
    std::vector<QPair<int, int>> listed; // by their places in the list
    for (int i = 0; i < texts.size(); ++i) {
        const int place = list.isEmpty() ? -1 : list.indexOf(texts.at(i).toLower());
        if (place < 0)
            others.push_back(i);
        else
            listed.push_back({place, i});
    }
    std::sort(others.begin(), others.end(), isBefore);
    std::sort(listed.begin(), listed.end());

    std::vector<int> places(std::size_t(texts.size()));
    int place = 0;
    auto next = listed.cbegin();
    const auto placeListed = [&] {
        ++place;
        for (const int same = next->first; next != listed.cend() && next->first == same; ++next)
            places[std::size_t(next->second)] = place;
    };
    for (std::size_t i = 0; i < others.size(); ++i) {
        while (next != listed.cend() && !isBefore(others[i], next->second))
            placeListed();
        place += i == 0 || isBefore(others[i - 1], others[i]);
        places[std::size_t(others[i])] = place;
    }
    while (next != listed.cend())
        placeListed();
    return places;
}
}
