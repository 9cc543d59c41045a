// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QColor>
#include <QMap>
#include <QPair>
#include <QSharedPointer>
#include <VyBorder.h>
#include <VyGenStyle.h>
#include <VyTblStyle.h>

class VyCellStyle;

namespace REVAZIV
{
class DrawingFill;
class DrawingLine;

/// The line beside a cell. `placeholder` is the colour that one of the theme takes.
VyBorder::BorderData cellBorder(const DrawingLine &line, const QColor &placeholder = QColor());

/// What one part of a table style, a row or a cell says; only the properties in `setProperties` count.
class TableStyleProperties
{
public:
    enum Target {
        Table = 0,
        Row,
        Column,
        Cell,
    };
    enum Property {
        BottomBorder = 0x1,
        InsideHBorder = 0x2,
        InsideVBorder = 0x4,
        LeftBorder = 0x8,
        RightBorder = 0x10,
        Tl2brBorder = 0x20,
        TopBorder = 0x40,
        Tr2blBorder = 0x80,
        BackgroundColor = 0x100,
        TopMargin = 0x200,
        RightMargin = 0x400,
        BottomMargin = 0x800,
        LeftMargin = 0x1000,
        VerticalAlign = 0x2000,
        GlyphOrientation = 0x4000,
        BackgroundOpacity = 0x8000,
        WritingMode = 0x10000
    };

    /// Also with no colour at all; one that is invalid changes nothing.
    void setBackground(const QColor &color);
    void fill(const DrawingFill &fill);

    int target = Table;
    int setProperties = 0;
    VyBorder::BorderData bottom, insideH, insideV, left, right, tl2br, top, tr2bl;
    QColor backgroundColor;
    qreal topMargin = 0, rightMargin = 0, bottomMargin = 0, leftMargin = 0;
    qreal backgroundOpacity = 100; ///< Percent.
    QString verticalAlign, writingMode;
    bool glyphOrientation = false;
    VyGenStyle paragraphStyle{VyGenStyle::ParagraphAutoStyle, "paragraph"}, textStyle{VyGenStyle::TextAutoStyle, "text"};
};

/// A named table style: properties for the whole table and for its special rows, columns and corners.
class DrawingTableStyle
{
public:
    enum Type {
        FirstRow = 1,
        FirstCol,
        LastCol,
        LastRow,
        NeCell,
        NwCell,
        SeCell,
        SwCell,
        Band1Horizontal,
        Band2Horizontal,
        Band1Vertical,
        Band2Vertical,
        WholeTbl
    };

    DrawingTableStyle();

    TableStyleProperties *properties(Type type) const { return m_properties.value(type).data(); }
    void addProperties(Type type, TableStyleProperties *owned);

    QSharedPointer<VyTblStyle> tableFormat;

private:
    QMap<int, QSharedPointer<TableStyleProperties>> m_properties;
};

/// What single rows and cells of one table say. Copies share the records.
class LocalTableStyles
{
public:
    void setLocalStyle(TableStyleProperties *owned, int row, int column); ///< Column -1: the whole row.
    TableStyleProperties *localStyle(int row, int column) const { return m_styles.value({row, column}).data(); }

private:
    QMap<QPair<int, int>, QSharedPointer<TableStyleProperties>> m_styles;
};

class DrawingTableStyleConverterProperties
{
public:
    enum Role {
        FirstRow = 0x1,
        FirstCol = 0x2,
        LastCol = 0x4,
        LastRow = 0x8,
        NeCell = 0x10,
        NwCell = 0x20,
        SeCell = 0x40,
        SwCell = 0x80,
        RowBanded = 0x100,
        ColumnBanded = 0x200
    };
    Q_DECLARE_FLAGS(Roles, Role)

    void setRowCount(int count) { rowCount = count; }
    void setColumnCount(int count) { columnCount = count; }
    void setRoles(Roles newRoles) { roles = newRoles; }
    void setLocalStyles(const LocalTableStyles &styles) { localStyles = styles; }
    void setLocalDefaulCelltStyle(TableStyleProperties *properties) { localDefault = properties; } ///< Not owned.

    int rowCount = 0, columnCount = 0;
    Roles roles;
    LocalTableStyles localStyles;
    TableStyleProperties *localDefault = nullptr;
};

/// Lays everything that concerns a cell over each other, the more special over the more general.
class DrawingTableStyleConverter
{
public:
    /// The style may be null.
    DrawingTableStyleConverter(const DrawingTableStyleConverterProperties &properties, DrawingTableStyle *style);

    QSharedPointer<VyCellStyle> style(int row, int column, const QPair<int, int> &rowAndColumnSpan) const;

private:
    /// The rows and columns that one set of properties is for: inside borders run between its cells.
    struct Area {
        const TableStyleProperties *properties;
        int firstRow, lastRow, firstColumn, lastColumn;
    };
    QVector<Area> areasOf(int row, int column) const;

    DrawingTableStyleConverterProperties m_table;
    DrawingTableStyle *m_style;
};
}
Q_DECLARE_OPERATORS_FOR_FLAGS(REVAZIV::DrawingTableStyleConverterProperties::Roles)
