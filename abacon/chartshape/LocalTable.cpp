// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LocalTable.h"

#include <Region.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>

using Orvanta::Abacon::Region;

namespace
{
// Reads the table inside a chart document and answers addresses with its cells. The constructor
// walks the rows once and fills m_columns, by column and then row, and m_copies, which maps a
// source range to the cell where its copy starts. cells() then resolves an address through the
// table's own name or through m_copies. Rows and columns count from 1, and repeat counts are held
// between 1 and the last row, so a count always moves on.
int repeated(const VyXmlElement &element, const char *attribute)
{
    return qBound(1, element.attributeNS(VyXmlNS::table, attribute).toInt(), int(Orvanta::Abacon::lastRow));
}
}

LocalTable::LocalTable(const VyXmlDocument &content)
{
    const VyXmlElement body = VyXml::namedItemNS(content.documentElement(), VyXmlNS::office, "body");
    const VyXmlElement chart = VyXml::namedItemNS(VyXml::namedItemNS(body, VyXmlNS::office, "chart"), VyXmlNS::chart, "chart");
    const VyXmlElement table = VyXml::namedItemNS(chart, VyXmlNS::table, "table");
    m_name = table.attributeNS(VyXmlNS::table, "name");
    int row = 1;
    readRows(table, row);
}

// The row number is passed by reference, so that it runs on through nested header and body groups.
void LocalTable::readRows(const VyXmlElement &parent, int &row)
{
    for (VyXmlElement child = parent.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::table, "table-header-rows") || child.is(VyXmlNS::table, "table-rows"))
            readRows(child, row);
        if (!child.is(VyXmlNS::table, "table-row") || row > Orvanta::Abacon::lastRow)
            continue;
        readRow(child, row);
        m_lastRow = row;
        // A row 3 repeated 4 times is stored at 3 only, and the next one is row 7.
        row += repeated(child, "number-rows-repeated");
    }
}

void LocalTable::readRow(const VyXmlElement &element, int row)
{
    int column = 1;
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        const QString text = VyXml::namedItemNS(child, VyXmlNS::text, "p").text();
        const QString number = child.attributeNS(VyXmlNS::office, "value");
        // Empty cells are not stored but still move the column on. Without a number, the text
        // serves as the value.
        if (!text.isEmpty() || !number.isEmpty())
            m_columns[column].insert(row, {number.isEmpty() ? QVariant(text) : QVariant(number.toDouble()), text});
        const QString copied = VyXml::namedItemNS(VyXml::namedItemNS(child, VyXmlNS::draw, "g"), VyXmlNS::svg, "desc").text();
        // The description names the range that was copied here. cells() puts its address through
        // loadOdf() as well, so that both spellings agree.
        if (!copied.isEmpty())
            m_copies.insert(Region::loadOdf(copied), QPoint(column, row));
        column += repeated(child, "number-columns-repeated");
        if (column > Orvanta::Abacon::lastColumn)
            return;
    }
}

QVector<QVariant> LocalTable::cells(const QString &address, Qt::ItemDataRole role) const
{
    QRect range;
    const QString plain = QString(address).remove('\'');
    if (!m_name.isEmpty() && plain.startsWith(m_name + '.')) {
        // Taking out the name turns "local-table.$B$2:.$B$5" into ".$B$2:.$B$5".
        range = Region(Region::loadOdf(QString(plain).remove(m_name))).firstRange();
    } else {
        const QPoint start = m_copies.value(Region::loadOdf(address));
        // No stored cell is at (0, 0), so a null point means an unknown address, and the range
        // stays empty.
        if (!start.isNull())
            range = QRect(start, QPoint(start.x(), start.y() == 1 ? 1 : m_lastRow)); // names stand in the first row
    }
    // Whole-column addresses are cut to what was read, and a table without cells gives no range at
    // all.
    range &= QRect(QPoint(1, 1), QPoint(m_columns.isEmpty() ? 0 : m_columns.lastKey(), m_lastRow));

    QVector<QVariant> cells;
    for (int row = range.top(); row <= range.bottom(); ++row) {
        for (int column = range.left(); column <= range.right(); ++column) {
            // Gaps yield an empty entry, which keeps later cells in their places.
            const Cell cell = m_columns.value(column).value(row);
            cells.append(role == Qt::DisplayRole ? QVariant(cell.text) : cell.value);
        }
    }
    return cells;
}
