// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QLineF>
#include <QPainterPath>
#include <QTransform>

class MarkupStyle;
class QDomElement;

/// Tells how long something is: a line beside the measured edge, and two guides that lead to it.
class DimensionLine
{
public:
    static bool isOne(const QDomElement &drawing);
    DimensionLine(const QDomElement &drawing, const MarkupStyle &styles);

    QPainterPath line() const;
    QPainterPath guides() const;
    qreal length() const { return m_line.length(); }
    /// Leads to where the text stands: along the line from 0, upright for the reader, ending above 0 or beginning there.
    QTransform textPlace() const;
    bool isTextAbove() const { return m_isTextAbove; }

private:
    QLineF m_line;
    QLineF m_guides[2];
    bool m_isTextAbove;
};
