// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>
#include <QStringList>
#include <QVector>

/// The ranges that a chart shows, as ODF addresses, before its kind makes series of them.
struct ChartSource {
    struct Line {
        QString values, name;
    };
    QString categories; ///< Or the places along the x axis.
    QVector<Line> lines;
};
