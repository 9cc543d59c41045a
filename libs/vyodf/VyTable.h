// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyCell.h"
#include "VyColumn.h"
#include "VyGenStyle.h"
#include "VyRow.h"
#include "VyTblStyle.h"
#include "vyodf_export.h"

#include <map>
#include <QString>

/**
 * A table that is built up and then written into a document.
 *
 * Only what was touched is kept: a file may name its column 16000 and nothing else.
 */
class VYODF_EXPORT VyTable
{
public:
    explicit VyTable(const QString &name = QString());
    ~VyTable();
    VyTable(const VyTable &) = delete;
    VyTable &operator=(const VyTable &) = delete;

    void setName(const QString &name) { m_name = name; }

    // The highest index touched + 1.
    int rowCount() const { return m_rowCount; }
    int columnCount() const { return m_columnCount; }

    // Made on demand; they belong to the table and stay where they are. Null for a negative index.
    VyRow *rowAt(int row);
    VyColumn *columnAt(int column);
    VyCell *cellAt(int row, int column);

    /// The first rows, which appear again on every page that the table reaches.
    void setHeaderRowCount(int count) { m_headerRowCount = count; }

    QSharedPointer<VyTblStyle> tableStyle() const { return m_style; }
    void setTableStyle(const QSharedPointer<VyTblStyle> &style) { m_style = style; }

    /// The look of the empty paragraph in cells that nobody touched.
    void setGapParagraph(const VyGenStyle &style) { m_gapParagraph = style; }

    void saveOdf(VyXmlWriter &writer, VyGenStyles &styles);

private:
    struct CellWriter;

    qreal width() const;
    void saveColumns(VyXmlWriter &writer, VyGenStyles &styles) const;
    void saveRows(VyXmlWriter &writer, VyGenStyles &styles) const;

    QString m_name;
    QSharedPointer<VyTblStyle> m_style;
    VyGenStyle m_gapParagraph;
    std::map<int, VyRow> m_rows;
    std::map<int, VyColumn> m_columns;
    std::map<int, std::map<int, VyCell>> m_cells; // by row, then column
    int m_rowCount = 0;
    int m_columnCount = 0;
    int m_headerRowCount = 0;
};
