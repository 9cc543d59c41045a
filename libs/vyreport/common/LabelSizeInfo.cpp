// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LabelSizeInfo.h"

namespace
{
// Keeps a fixed table of label sheets, which `find` searches by exact name and `labelNames` lists
// in the table's order.
const QVector<LabelSizeInfo> &labels()
{
    // Built once, on first use. In the first row, two columns of 400 beginning at 25 end at 825,
    // within the 850 of a Letter page.
    static const QVector<LabelSizeInfo> known{
        // columns, rows; width, height; first label; gaps
        {"Avery 5263", "Letter", 2, 5, 400, 200, 25, 50, 0, 0},
        {"Avery 5264", "Letter", 2, 3, 400, 333, 25, 75, 0, 0},
        {"Avery 8460", "Letter", 3, 10, 262, 100, 32, 50, 0, 0},
        {"CILS ALP1-9200-1", "Letter", 3, 7, 200, 100, 62, 62, 81, 50},
    };
    return known;
}
}

LabelSizeInfo::LabelSizeInfo(const QString &name, const QString &paper, int columns, int rows, int width, int height, int startX,
                             int startY, int xGap, int yGap)
    : m_name(name)
    , m_paper(paper)
    , m_columns(columns)
    , m_rows(rows)
    , m_width(width)
    , m_height(height)
    , m_startX(startX)
    , m_startY(startY)
    , m_xGap(xGap)
    , m_yGap(yGap)
{
}

LabelSizeInfo LabelSizeInfo::find(const QString &name)
{
    for (const LabelSizeInfo &label : labels()) {
        if (label.name() == name)
            return label;
    }
    // Rows and columns are 0 here, so `isNull` must be asked before dividing by them.
    return {};
}

QStringList LabelSizeInfo::labelNames()
{
    QStringList names;
    for (const LabelSizeInfo &label : labels())
        names << label.name();
    return names;
}
