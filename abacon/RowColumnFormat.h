// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Paste.h"
#include "abaconodf_export.h"

class QDomDocument;
class QDomElement;
class VyXmlElement;

namespace Orvanta::Abacon
{
class RowFormatStorage;
class Sheet;

/// What a column and a row have in common. Without a sheet it is the workbook's default.
template<typename Format>
class LineFormat
{
public:
    bool isDefault() const { return !m_sheet; }
    void setSheet(Sheet *sheet) { m_sheet = sheet; }

    bool isHidden() const { return m_hidden; }
    bool isFiltered() const { return m_filtered; }
    bool isHiddenOrFiltered() const { return m_hidden || m_filtered; }
    bool hasPageBreak() const { return m_pageBreak; } // before the column or row
    void setFiltered(bool on) { m_filtered = on; }
    void setPageBreak(bool on) { m_pageBreak = on; }

    // The neighbours in the cluster that holds the format
    Format *next() const { return m_links.next; }
    Format *previous() const { return m_links.previous; }
    void setNext(Format *format) { m_links.next = format; }
    void setPrevious(Format *format) { m_links.previous = format; }

    /// Same size and flags, wherever it stands.
    bool operator==(const LineFormat &other) const
    {
        return m_size == other.m_size && m_hidden == other.m_hidden && m_filtered == other.m_filtered
            && m_pageBreak == other.m_pageBreak;
    }
    bool operator!=(const LineFormat &other) const { return !(*this == other); }

protected:
    LineFormat() = default;
    LineFormat(const LineFormat &) = default;
    LineFormat &operator=(const LineFormat &) = default;
    ~LineFormat()
    {
        if (next())
            next()->setPrevious(previous());
        if (previous())
            previous()->setNext(next());
    }

    // A copy stands in no list, so that its end changes none.
    struct Links {
        Links() = default;
        Links(const Links &) {}
        Links &operator=(const Links &) { return *this; }
        Format *next = nullptr;
        Format *previous = nullptr;
    };

    Sheet *m_sheet = nullptr;
    Links m_links;
    double m_size = 0; // points
    int m_index = 0;
    bool m_hidden = false;
    bool m_filtered = false;
    bool m_pageBreak = false;
};

class ABACONODF_EXPORT ColumnFormat : public LineFormat<ColumnFormat>
{
public:
    int column() const { return m_index; }
    void setColumn(int column) { m_index = column; }
    double width() const { return m_size; }
    double visibleWidth() const { return isHiddenOrFiltered() ? 0 : m_size; }
    void setWidth(double width);
    void setHidden(bool on);

    QDomElement save(QDomDocument &doc, int xOffset = 0) const;
    /// False when the element is of no use. The format must already have its sheet.
    bool load(const VyXmlElement &column, int xOffset = 0, Paste::Mode mode = Paste::Everything);
};

/// A row's format outside the row format storage: a snapshot, or a template for Sheet::insertRowFormat().
class ABACONODF_EXPORT RowFormat : public LineFormat<RowFormat>
{
public:
    RowFormat() = default;
    RowFormat(const RowFormatStorage *rows, int row);

    int row() const { return m_index; }
    void setRow(int row) { m_index = row; }
    double height() const { return m_size; }
    double visibleHeight() const { return isHiddenOrFiltered() ? 0 : m_size; }
    void setHeight(double height);
    void setHidden(bool on);

    QDomElement save(QDomDocument &doc, int yOffset = 0) const;
    bool load(const VyXmlElement &row, int yOffset = 0, Paste::Mode mode = Paste::Everything);
};
}
