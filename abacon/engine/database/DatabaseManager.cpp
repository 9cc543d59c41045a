// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DatabaseManager.h"

#include "CellStorage.h"
#include "Database.h"
#include "Filter.h"
#include "LineRun.h"
#include "Map.h"
#include "Region.h"
#include "Sheet.h"

#include <VyXml.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
/// All ranges of the workbook as they lie in its sheets now, the range of each where its cells are. They come by their
/// places: the storage knows only which was written last, and undoing writes, too.
QList<Database> databasesOf(const Map *map)
{
    QList<Database> result;
    const QList<Sheet *> sheets = map->sheetList();
    for (Sheet *sheet : sheets) {
        auto databases = sheet->cellStorage()->databases(Region(1, 1, lastColumn, lastRow));
        std::stable_sort(databases.begin(), databases.end(), [](const auto &a, const auto &b) {
            return std::pair(a.first.top(), a.first.left()) < std::pair(b.first.top(), b.first.left());
        });
        for (const auto &[rect, stored] : databases) {
            Database database = stored;
            database.setRange(Region(rect.toRect(), sheet));
            result.append(database);
        }
    }
    return result;
}

/// Some programs write less of a filter than people have chosen, or even its opposite. What the file shows tells: some records
/// may have changed since, but not most of them.
bool contradictsRows(const Database &database)
{
    const Sheet *const sheet = database.range().lastSheet();
    const int last = std::min(database.range().lastRange().bottom(), sheet->usedArea(true).bottom());
    const ClosedGaps hidden(sheet->filteredLines(Qt::Vertical, database.firstRecord(), last));
    const Filter::Judge passes = database.filter().judge(database);
    constexpr int enough = 1000; // of each kind, so that long lists open as fast as before
    int explained[] = {0, 0}, others[] = {0, 0}; // of the hidden and of the shown ones
    for (int row = database.firstRecord(); row <= last; ++row) {
        const bool isShown = !hidden.isGone(row);
        if (explained[isShown] + others[isShown] < enough)
            ++(passes(row) == isShown ? explained : others)[isShown];
    }
    const bool isTold = explained[false] + others[false] > 0 && explained[true] + others[true] > 0; // by records of both kinds
    const bool hidesMore = !database.filter().canBeRepeated(); // by colours, say, beside the conditions that we judge
    return isTold && ((others[false] > explained[false] && !hidesMore) || others[true] > explained[true]);
}
}

DatabaseManager::DatabaseManager(const Map *map)
    : m_map(map)
{
}

DatabaseManager::~DatabaseManager() = default;

QString DatabaseManager::createUniqueName() const
{
    const QList<Database> databases = databasesOf(m_map);
    QString name;
    do {
        name = "database-" + QString::number(++m_lastNumber);
    } while (std::any_of(databases.cbegin(), databases.cend(), [&](const Database &database) { return database.name() == name; }));
    return name;
}

Region DatabaseManager::namedRange(const QString &name) const
{
    const QList<Database> databases = databasesOf(m_map);
    const auto found = std::find_if(databases.cbegin(), databases.cend(),
                                    [&](const Database &database) { return database.name().compare(name, Qt::CaseInsensitive) == 0; });
    return found == databases.cend() ? Region() : found->range();
}

bool DatabaseManager::loadOdf(const VyXmlElement &body)
{
    bool isComplete = true;
    const VyXmlElement ranges = VyXml::namedItemNS(body, VyXmlNS::table, "database-ranges");
    for (VyXmlElement element = ranges.firstChildElement(); !element.isNull(); element = element.nextSiblingElement()) {
        if (!element.is(VyXmlNS::table, "database-range"))
            continue;
        Database database;
        if (!database.loadOdf(element, m_map)) {
            isComplete = false;
            continue;
        }
        const Region region = database.range();
        if (!region.isValid() || !region.lastSheet())
            continue;
        if (!database.filter().isEmpty() && database.orientation() == Qt::Vertical && contradictsRows(database)) {
            Filter filter = database.filter();
            filter.keepAsWritten(VyXml::namedItemNS(element, VyXmlNS::table, "filter"));
            database.setFilter(filter);
        }
        region.lastSheet()->cellStorage()->setDatabase(region, database);
    }
    return isComplete;
}

void DatabaseManager::saveOdf(VyXmlWriter &writer) const
{
    const QList<Database> databases = databasesOf(m_map);
    if (databases.isEmpty())
        return;
    writer.startElement("table:database-ranges");
    for (const Database &database : databases)
        database.saveOdf(writer);
    writer.endElement();
}
}
