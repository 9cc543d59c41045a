// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CellText.h"
#include "CellView.h"

#include <Cell.h>
#include <Style.h>

#include <QPainter>
#include <QPen>
#include <QPolygonF>
#include <QTextDocument>

#include <algorithm>

namespace Orvanta::Abacon
{
inline double penWidth(const QPen &pen)
{
    return pen.style() == Qt::NoPen ? 0 : pen.widthF();
}

inline bool isPrinting(const QPainter &painter)
{
    return painter.device()->devType() == QInternal::Printer;
}

/// What a cell looks like, in points from its own top left corner.
class CellView::Private : public QSharedData
{
public:
    static constexpr double largestButton = 14;

    Style style;
    double width = 0; ///< with the neighbours that the text covers
    double height = 0;
    double rightToLeftShift = 0; ///< by how much the cell reaches to the left of its own column
    QRectF frame; ///< without those neighbours
    double upperShift = 0; ///< by how much the edges of a frame that leans with its text are moved
    double lowerShift = 0;
    bool hidden = false;
    bool merged = false; ///< covered by a merged cell
    bool hasFilterButton = false;
    bool isFiltered = false; ///< by what people have chosen there
    enum AtButton { Beside,
                    Above,
                    Behind } textAtButton
        = Beside;
    bool isMirrored = false; ///< on a right-to-left sheet
    bool showsFormula = false;
    bool isWrapped = false;
    bool fitsWidth = true;
    bool fitsHeight = true;
    int obscuredColumns = 0; ///< empty cells that the text covers
    int obscuredRows = 0;

    QString displayText;
    CellText text;
    QSharedPointer<QTextDocument> richText; ///< in place of `text`
    double angle = 0; ///< clockwise, above -180 up to 180
    QSizeF textSize{0, 0}; ///< of the block as it stands, turned
    QPointF textPlace;
    Qt::Alignment alignment = Qt::AlignLeft;

    void lean();
    bool readText(const Cell &cell, const SheetView *sheetView); ///< whether there is anything to lay out
    QRectF room() const; ///< within borders and indentation, and clear of the button of a filter
    double buttonSize() const { return hasFilterButton ? std::min({largestButton, frame.width(), frame.height()}) : 0; }
    /// The button of a filter lies in the corner where the cell's last line ends.
    QRectF buttonRect() const;
    bool isSlanted() const { return angle != 0; }
    bool isLeaning() const { return upperShift != lowerShift; }
    /// From the upper left corner to the right.
    QPolygonF outline(const QPointF &place) const
    {
        const QRectF rect = frame.translated(place);
        const QPointF upper(upperShift, 0), lower(lowerShift, 0);
        return QPolygonF({rect.topLeft() + upper, rect.topRight() + upper, rect.bottomRight() + lower, rect.bottomLeft() + lower});
    }
    bool isFramed() const
    {
        const QPen pens[] = {style.leftBorderPen(), style.rightBorderPen(), style.topBorderPen(), style.bottomBorderPen(), style.fallDiagonalPen(), style.goUpDiagonalPen()};
        return std::any_of(std::begin(pens), std::end(pens), [](const QPen &pen) { return pen.style() != Qt::NoPen; });
    }
};
}
