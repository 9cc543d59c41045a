// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RecordedChanges.h"

#include "Global.h"
#include "Map.h"
#include "NamedExpressions.h"
#include "Region.h"

#include <VyXmlNS.h>

#include <QDomElement>
#include <QSet>

#include <functional>
#include <optional>

namespace Orvanta::Abacon
{
namespace
{
/// The words for sheet, column and row of the first and of the last cell.
struct Words {
    const char *sheet, *column, *row, *lastSheet, *lastColumn, *lastRow;
};
constexpr Words cellWords{"table", "column", "row", "table", "column", "row"};
constexpr Words rangeWords{"start-table", "start-column", "start-row", "end-table", "end-column", "end-row"};

struct Place {
    int sheet;
    QRect cells;

    QString name() const { return QString("change %1 %2 %3 %4 %5").arg(sheet).arg(cells.left()).arg(cells.top()).arg(cells.right()).arg(cells.bottom()); }
};

int number(const QDomElement &element, const char *attribute, int missing = 0)
{
    return element.hasAttributeNS(VyXmlNS::table, attribute) ? element.attributeNS(VyXmlNS::table, attribute).toInt() : missing;
}

void setNumber(QDomElement &element, const char *attribute, int number)
{
    element.setAttributeNS(VyXmlNS::table, QString("table:") + attribute, number);
}

bool hasCells(const QDomElement &element)
{
    return element.localName() == "cell-address" || element.localName().endsWith("-range-address");
}

bool hasLines(const QDomElement &element)
{
    return element.localName() == "insertion" || element.localName() == "deletion";
}

const Words &wordsOf(const QDomElement &element)
{
    return element.hasAttributeNS(VyXmlNS::table, rangeWords.column) ? rangeWords : cellWords;
}

/// Nothing for elements that have none.
std::optional<Place> placeOf(const QDomElement &element)
{
    if (hasCells(element)) {
        const Words &words = wordsOf(element);
        const QPoint first(number(element, words.column) + 1, number(element, words.row) + 1);
        const QPoint last(number(element, words.lastColumn) + 1, number(element, words.lastRow) + 1);
        return Place{number(element, words.sheet), QRect(first, last)};
    }
    if (!hasLines(element))
        return std::nullopt;
    const QString type = element.attributeNS(VyXmlNS::table, "type");
    const int first = number(element, "position") + 1, count = number(element, "count", 1);
    if (type == "table")
        return Place{first - 1, QRect(1, 1, 1, 1)};
    return Place{number(element, "table"), type == "row" ? QRect(1, first, lastColumn, count) : QRect(first, 1, count, lastRow)};
}

void setPlace(QDomElement &element, const Place &place)
{
    const QPoint first = place.cells.topLeft() - QPoint(1, 1), last = place.cells.bottomRight() - QPoint(1, 1);
    if (hasCells(element)) {
        const Words &words = wordsOf(element);
        setNumber(element, words.sheet, place.sheet);
        setNumber(element, words.column, first.x());
        setNumber(element, words.row, first.y());
        setNumber(element, words.lastSheet, place.sheet);
        setNumber(element, words.lastColumn, last.x());
        setNumber(element, words.lastRow, last.y());
        return;
    }
    const QString type = element.attributeNS(VyXmlNS::table, "type");
    setNumber(element, "position", type == "table" ? place.sheet : (type == "row" ? first.y() : first.x()));
    if (element.hasAttributeNS(VyXmlNS::table, "table"))
        setNumber(element, "table", place.sheet);
    if (element.hasAttributeNS(VyXmlNS::table, "count"))
        setNumber(element, "count", type == "row" ? place.cells.height() : place.cells.width());
}

void visit(QDomElement element, const std::function<void(QDomElement)> &visitor)
{
    visitor(element);
    for (QDomElement child = element.firstChildElement(), next; !child.isNull(); child = next) {
        next = child.nextSiblingElement(); // it may be removed
        visit(child, visitor);
    }
}
}

void RecordedChanges::learnPlaces(const QDomElement &changes, const Map *map, NamedExpressions &addresses)
{
    visit(changes, [&](const QDomElement &element) {
        const std::optional<Place> place = placeOf(element);
        if (place && place->sheet >= 0 && place->sheet < map->count() && wholeSheet().contains(place->cells))
            addresses.insert(place->name(), Region(place->cells, map->sheet(place->sheet)).name());
    });
}

void RecordedChanges::updatePlaces(QDomElement changes, const Map *map, const NamedExpressions &addresses)
{
    QSet<QString> lost;
    for (QDomElement record = changes.firstChildElement(), next; !record.isNull(); record = next) {
        next = record.nextSiblingElement();
        bool isLost = false;
        visit(record, [&](QDomElement element) {
            const std::optional<Place> place = placeOf(element);
            if (!place || !addresses.contains(place->name()))
                return;
            const Region cells(addresses.formula(place->name()), map);
            if (cells.firstSheet())
                setPlace(element, {map->indexOf(cells.firstSheet()), cells.firstRange()});
            else
                isLost = true;
        });
        if (isLost) {
            lost.insert(record.attributeNS(VyXmlNS::table, "id"));
            changes.removeChild(record);
        }
    }
    visit(changes, [&](QDomElement element) { // others may have followed it
        if (!lost.contains(element.attributeNS(VyXmlNS::table, "id")))
            return;
        if (element.localName() == "previous")
            element.removeAttributeNS(VyXmlNS::table, "id");
        else
            element.parentNode().removeChild(element);
    });
}
}
