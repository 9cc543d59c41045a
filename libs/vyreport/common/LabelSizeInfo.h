// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QStringList>

/// A sheet of labels as it can be bought. All lengths are hundredths of an inch.
class VYREPORT_EXPORT LabelSizeInfo
{
public:
    /// Null, as `find` answers for an unknown name.
    LabelSizeInfo() = default;
    LabelSizeInfo(const QString &name, const QString &paper, int columns, int rows, int width, int height, int startX, int startY,
                  int xGap, int yGap);

    static LabelSizeInfo find(const QString &name);
    static QStringList labelNames();

    bool isNull() const { return m_name.isEmpty(); }
    QString name() const { return m_name; }
    /// The name of a page format.
    QString paper() const { return m_paper; }
    int columns() const { return m_columns; }
    int rows() const { return m_rows; }
    int width() const { return m_width; }
    int height() const { return m_height; }
    /// Where the first label begins.
    int startX() const { return m_startX; }
    int startY() const { return m_startY; }
    /// Between two labels.
    int xGap() const { return m_xGap; }
    int yGap() const { return m_yGap; }

private:
    QString m_name;
    QString m_paper;
    int m_columns = 0;
    int m_rows = 0;
    int m_width = 0;
    int m_height = 0;
    int m_startX = 0;
    int m_startY = 0;
    int m_xGap = 0;
    int m_yGap = 0;
};
