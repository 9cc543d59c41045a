// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

class QDomDocument;
class QDomElement;
class VyXmlElement;

namespace Orvanta::Abacon
{
class RowFormatStorage;
class Sheet;
struct LineElement;

/// What a column and a row have in common. Without a sheet it is the workbook's default.
class ABACONODF_EXPORT LineFormat
{
public:
    bool isDefault() const { return !m_sheet; }
    void setSheet(Sheet *sheet) { m_sheet = sheet; }

    bool isHidden() const { return m_hidden; }
    bool isFiltered() const { return m_filtered; }
    bool isHiddenOrFiltered() const { return m_hidden || m_filtered; }
    bool hasPageBreak() const { return m_pageBreak; } // before the column or row
    void setPageBreak(bool on) { m_pageBreak = on; }

protected:
    LineFormat() = default;

    bool isEqual(const LineFormat &other) const
    {
        return m_size == other.m_size && m_hidden == other.m_hidden && m_filtered == other.m_filtered
            && m_pageBreak == other.m_pageBreak;
    }
    double visibleSize() const { return isHiddenOrFiltered() ? 0 : m_size; }

    QDomElement save(QDomDocument &doc, const LineElement &names, int offset) const;
    bool load(const VyXmlElement &element, const LineElement &names, int offset);

    Sheet *m_sheet = nullptr;
    double m_size = 0; // points
    int m_index = 0;
    bool m_hidden = false;
    bool m_filtered = false;
    bool m_pageBreak = false;
};

/// A column of a sheet. Changes of one that stands in the sheet's cluster change the size of the document.
class ABACONODF_EXPORT ColumnFormat : public LineFormat
{
public:
    int column() const { return m_index; }
    void setColumn(int column) { m_index = column; }
    ColumnFormat *next() const; // the next column of the sheet that has a format of its own

    double width() const { return m_size; }
    double visibleWidth() const { return visibleSize(); }
    void setWidth(double width);
    void setHidden(bool on);
    void setFiltered(bool on);

    /// Same size and flags, wherever it stands.
    bool operator==(const ColumnFormat &other) const { return isEqual(other); }
    bool operator!=(const ColumnFormat &other) const { return !isEqual(other); }

    QDomElement save(QDomDocument &doc, int xOffset = 0) const;
    /// False when the element is of no use. The format must already have its sheet.
    bool load(const VyXmlElement &column, int xOffset = 0);

private:
    void visibleWidthChanged(double before);
};

/// A row outside the row format storage: a snapshot, or a template for Sheet::insertRowFormat().
class ABACONODF_EXPORT RowFormat : public LineFormat
{
public:
    RowFormat() = default;
    RowFormat(const RowFormatStorage *rows, int row);

    int row() const { return m_index; }
    void setRow(int row) { m_index = row; }

    double height() const { return m_size; }
    double visibleHeight() const { return visibleSize(); }
    void setHeight(double height) { m_size = height; }
    void setHidden(bool on) { m_hidden = on; }
    void setFiltered(bool on) { m_filtered = on; }

    bool operator==(const RowFormat &other) const { return isEqual(other); }
    bool operator!=(const RowFormat &other) const { return !isEqual(other); }

    QDomElement save(QDomDocument &doc, int yOffset = 0) const;
    bool load(const VyXmlElement &row, int yOffset = 0);
};
}
