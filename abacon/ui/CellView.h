// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QFlags>
#include <QSharedDataPointer>
#include <QString>

class QPainter;
class QPoint;
class QPointF;
class QRect;
class QRectF;

namespace Orvanta::Abacon
{
class Cell;
class SheetView;
class Style;

/**
 * One cell as it is shown: its style, its text laid out, and how many empty neighbours that text covers.
 *
 * Everything is worked out when the view is made, in points and whatever the zoom, and never changes. Copies share it.
 * Places are those of the cell's top left corner; on right-to-left sheets a cell grows to the left of it.
 */
class ABACONCOMMON_EXPORT CellView
{
public:
    enum Border {
        LeftBorder = 1,
        RightBorder = 2,
        TopBorder = 4,
        BottomBorder = 8,
    };
    Q_DECLARE_FLAGS(Borders, Border)

    explicit CellView(SheetView *sheetView); ///< an empty cell without any style of its own
    CellView(SheetView *sheetView, int column, int row);
    CellView(const CellView &other);
    virtual ~CellView();
    CellView &operator=(const CellView &other);

    Style style() const;
    double cellWidth() const; ///< with merged cells and those that the text covers
    double cellHeight() const;
    double textWidth() const;
    double textHeight() const;
    QRectF textRect() const; ///< within the cell
    bool dimensionFits() const; ///< all of the text is seen

    /// The room that a cell wants for all that it shows, hidden or not; nothing where it asks for none.
    static QSizeF wantedSize(SheetView *sheetView, const Cell &cell);
    static double wantedHeight(SheetView *sheetView, const Cell &cell);
    /// Whether the cell shows a single line in this style. Its height then depends on the looks of it and of the cells above and below.
    static bool isOneLine(const Cell &cell, const Style &style);

    /// The link under a point of the cell; empty if there is none.
    QString testAnchor(SheetView *sheetView, const Cell &cell, double x, double y) const;
    /// Whether the point lies on the button of a filter; both in pixels of the view.
    bool hitTestFilterButton(const Cell &cell, const QRect &cellRect, const QPoint &point) const;

    // What lies outside of `clip` is left out. `painted` are the cells that are being painted.
    void paintCellBackground(QPainter &painter, const QRectF &clip, const QPointF &place) const;
    void paintDefaultBorders(QPainter &painter, const QRectF &clip, const QRectF &paintRect, const QPointF &place, const QRect &painted,
                             const Cell &cell, SheetView *sheetView) const;
    void paintCellBorders(const QRectF &paintRect, QPainter &painter, const QRectF &clip, const QPointF &place, const QRect &painted,
                          const Cell &cell, SheetView *sheetView) const;
    virtual void paintCellContents(const QRectF &paintRect, QPainter &painter, const QRectF &clip, const QPointF &place, const Cell &cell,
                                   SheetView *sheetView) const;

private:
    friend class SheetView;
    friend class CellLayout;
    class Private;
    class Painting;
    static Private unplaced(const Cell &cell);
    void paintFrame(QPainter &painter, const QPointF &place, const QRectF &paintRect, const QRect &painted, const Cell &cell, SheetView *sheetView) const;

    QSharedDataPointer<Private> d;
};
Q_DECLARE_OPERATORS_FOR_FLAGS(CellView::Borders)
}
