// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>
#include <QVector>

namespace Charting
{
class DataTable;
}

/// Names, categories or values of a chart, as the file has them beside the formula they come from.
struct ChartData {
    struct Point {
        int index; ///< From 0; empty cells are left out.
        QString value;
    };
    QVector<Point> points;
    int count = 0; ///< With the empty cells.
    bool isNumeric = false;
    QString format; ///< Number-format code.

    QString firstValue() const { return points.isEmpty() ? QString() : points.first().value; }
    /// Of a category: dates, times and percentages as people read them, everything else as it is.
    QString text(const Point &point) const;

    /// Puts the points below the head of a column and gives their range, empty without points.
    QString writeDataTable(Charting::DataTable &table, int column) const;
};

QString columnNumberToName(int column); ///< 1 is "A", 27 is "AA".
