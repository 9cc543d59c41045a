// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPair>
#include <QRegion>
#include <QSharedPointer>
#include <Workbook.h>

class QTextDocument;
class StyleConverter;
struct HeadingText;

namespace Orvanta::Abacon
{
class CellStorage;
class Conditions;
class Sheet;
class Style;
class Value;
}

/// Fills one sheet of the engine. All sheets and named areas exist by then.
class SheetConverter
{
public:
    SheetConverter(const Brantel::Workbook &workbook, Brantel::Sheet &source, Orvanta::Abacon::Sheet &target, StyleConverter &styles);

    void convert();

private:
    void convertView();
    void convertPlace();
    void convertSource();
    void convertColumns();
    void convertRows();
    void convertStyles();
    void addBordersOfMergedCells(QList<QPair<QRegion, Orvanta::Abacon::Style>> &styles) const;
    int formatAt(const QPoint &cell) const;
    /// The first cell from this one on.
    std::vector<Brantel::Cell>::const_iterator cellFrom(const QPoint &cell) const;

    void convertMergedCells();
    void mergeCenteredCells();
    void convertCells();
    void convertCell(const Brantel::Cell &cell);
    Orvanta::Abacon::Value convertValue(const Brantel::Cell &cell) const;
    QString inputFor(const Orvanta::Abacon::Value &value, int column, int row) const;
    void convertText(const Brantel::Cell &cell);
    QSharedPointer<QTextDocument> richText(const Brantel::Cell &cell, bool isLink = false) const;
    void convertCellExtras();
    void convertNotes();
    void convertLinks();
    QString linkTarget(const QString &location) const;
    QString engineFormula(const QString &formula) const;

    // In SheetRules.cpp
    void convertConditions();
    Orvanta::Abacon::Conditions convertRules(const Brantel::ConditionalFormat &format);
    void convertFilter();
    void convertValidations();

    // In SheetPage.cpp
    void convertPage();
    void convertHeaderAndFooter(const HeadingText &header, const HeadingText &footer);
    double makeRoom(const char *element, const char *gapSide, const HeadingText &text, double cellMargin, double textMargin);

    const Brantel::Workbook &m_workbook;
    Brantel::Sheet &m_source;
    Orvanta::Abacon::Sheet &m_target;
    Orvanta::Abacon::CellStorage &m_storage;
    StyleConverter &m_styles;
    int m_lastRow = -1; ///< Of all that the sheet holds, counted from 0.
    QHash<int, QRegion> m_cellsOfFormat; ///< In the engine's numbers.
};

/// Columns and rows count from 0 in the file and from 1 in the engine.
inline QRect engineRect(const QRect &cells)
{
    return cells.translated(1, 1);
}
