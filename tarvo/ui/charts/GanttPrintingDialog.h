// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PrintingDialog.h"

#include <QPersistentModelIndex>

namespace Mondrel
{
class DateTimeGrid;
class GanttRowsModel;
class GanttViewBase;

/**
 * Prints a chart on as many sheets as it takes: side by side by time, and below each other where there are many rows.
 *
 * Each sheet has the names of its rows and its own time scale.
 */
class MONDRELUI_EXPORT GanttPrintingDialog : public PrintingDialog
{
    Q_OBJECT
public:
    GanttPrintingDialog(ViewBase *view, const GanttViewBase &chart);
    ~GanttPrintingDialog() override;

    int lastPage() const override;

protected:
    void printPage(int page, QPainter &painter) override;

private:
    /// All lengths in the pixels of the chart on screen, but for the scale.
    struct Sheets {
        double scale; ///< Printer's pixels for one of the chart's.
        int rows, columns; ///< Rows on a sheet; sheets side by side.
        double width, height; ///< Of the bars' part of a sheet.
        QVector<QPoint> printed; ///< Their columns and rows of sheets; those without a bar are left out.
    };
    const Sheets &sheets() const; ///< For the paper that is chosen now.
    Sheets layOut() const; ///< Also gives the days a width that fills the sheets.
    QVector<QPoint> withBars(const Sheets &sheets) const;
    void printTimes(QPainter &painter, double left, double width) const;
    void printNames(QPainter &painter, int firstRow, int lastRow) const;
    void printBars(QPainter &painter, int firstRow, int lastRow) const;
    void printArrows(QPainter &painter, int firstRow, int lastRow) const;
    QRectF barRect(int row) const;

    const GanttViewBase &m_chart;
    std::unique_ptr<GanttRowsModel> m_rows;
    std::unique_ptr<DateTimeGrid> m_grid;
    QHash<QPersistentModelIndex, int> m_places;
    double m_rowHeight, m_headerHeight;
    QDateTime m_start, m_end; ///< Of the first and the last bar.
    mutable QSizeF m_paper;
    mutable Sheets m_sheets;
};
}
