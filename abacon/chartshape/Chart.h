// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ChartStyle.h"
#include "abaconcharts_export.h"

#include <optional>
#include <QHash>
#include <QRectF>
#include <QStringList>
#include <QVariant>
#include <QVector>

struct ChartText {
    QString text;
    ChartStyle style;
    std::optional<QPointF> place; ///< Its top left corner, where the file gives one.
};

struct ChartAxis {
    QString dimension; ///< "x", "y" or "z".
    QString name; ///< By which series choose it.
    bool isSecondary = false;
    ChartStyle style;
    ChartText title;
    std::optional<ChartStyle> majorGrid, minorGrid;
};

struct ChartSeries {
    QString chartClass; ///< "bar", "line", …
    bool isSecondary = false;
    ChartStyle style;
    QHash<int, ChartStyle> points; ///< Those with a look of their own.
    QString valuesRange, nameRange;
    QStringList domainRanges; ///< Of places along the x axis; before them, for bubbles, those along the y axis.

    QString name; ///< Typed, or that of its cells.
    QVector<double> values; ///< Not a number where there is none.
    QVector<QVector<double>> domains;

    QPen outline(int point) const; ///< Of its bar or slice.
    static double number(const QVariant &cell); ///< Days for dates, as in cells; not a number for texts.
};

/// The kinds that we can paint, in the order in which people are offered them.
struct ABACONCHARTS_EXPORT ChartKind {
    const char *word; ///< In documents, behind "chart:".
    QString name;
    const char *icon;
    bool isDrawnInLines;

    static const QVector<ChartKind> &all();
    static const ChartKind *find(const QString &word); ///< Null for others.
};

/// A chart as its document describes it, with the data that it shows. Lengths are points.
struct Chart {
    QString chartClass;
    QSizeF size;
    ChartStyle style, plotStyle, wallStyle, legendStyle;
    ChartText title, subtitle, footer;
    QString legendPosition; ///< Null: there is none.
    std::optional<QPointF> legendPlace;
    QRectF plotArea; ///< With the labels of the axes; null if it isn't told.
    QRectF innerArea; ///< Between the axes; null if it isn't told.
    QVector<ChartAxis> axes;
    QVector<ChartSeries> series;
    QString categoriesRange;
    QStringList categories;

    bool showsHiddenCells() const { return plotStyle.chart("include-hidden-cells") != "false"; }
    bool isBetween() const; ///< Whether categories stand between the marks of their axis, as bars need.
    const ChartAxis *axis(const QString &dimension, bool isSecondary = false) const;
    static QColor color(int series); ///< Of a series or a slice that names none.
};
