// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QColor>
#include <QObject>
#include <QPoint>
#include <QRect>
#include <QSharedPointer>

#include <memory>

class QFont;
class QPainter;
class QPalette;
class QTextDocument;
class VyViewConverter;

namespace Orvanta::Abacon
{
class CanvasBase;
class CellView;
class Region;
class Sheet;
struct CellFont;

/**
 * A sheet as one view, canvas or print job sees it.
 *
 * It keeps the cells that were painted last, laid out, and notes which of them the text of a neighbour covers; it knows
 * how far the user has come, which is how far there is to scroll, and what a search has found. The sheet is its parent.
 */
class ABACONCOMMON_EXPORT SheetView : public QObject
{
    Q_OBJECT

public:
    explicit SheetView(const Sheet *sheet);
    ~SheetView() override;

    const Sheet *sheet() const;
    /// Without one, a point is a pixel.
    void setViewConverter(const VyViewConverter *converter);
    const VyViewConverter *viewConverter() const;

    /// Headings of filtered lists leave room for the buttons unless these are off.
    void setFilterButtons(bool areShown);
    bool hasFilterButtons() const;

    /// White paper stays white in dark windows.
    void setOnPaper(bool isOnPaper);
    QPalette palette() const; ///< Of empty cells, and what is written in them.

    /// The cells that paintCells() paints unless told otherwise. So many, and as many again, are kept laid out.
    void setPaintCellRange(const QRect &cells);
    /// The cells with the visible ones beside them, whose lines reach into them.
    QRect withNeighbours(const QRect &cells) const;
    /// Valid until the next cell is asked for; a copy stays.
    const CellView &cellView(int column, int row);
    const CellView &cellView(const QPoint &cell) { return cellView(cell.x(), cell.y()); }

    // Cells covered by the text of a neighbour, which is the top left one of its block
    QPoint obscuringCell(const QPoint &cell) const; ///< the cell itself if nothing covers it
    QSize obscuredRange(const QPoint &cell) const; ///< how many more columns and rows its text covers
    QRect obscuredArea(const QPoint &cell) const; ///< the whole block
    QRectF slantedText(const QPoint &cell) const; ///< its place on the sheet if it leaves its cell, else null
    bool isObscured(const QPoint &cell) const;
    bool obscuresCells(const QPoint &cell) const;
    QSize totalObscuredRange() const; ///< the last column and row of all blocks

    virtual void invalidate();
    void invalidateRegion(const Region &region);

    // What a search has found; everything else is dimmed
    void setHighlighted(const QPoint &cell, bool isHighlighted);
    bool isHighlighted(const QPoint &cell) const;
    bool hasHighlightedCells() const;
    void clearHighlightedCells();
    void setActiveHighlight(const QPoint &cell); ///< the match at hand; null: none
    QPoint activeHighlight() const;
    void setHighlightColor(const QColor &color);
    void setHighlightMaskColor(const QColor &color);
    void setActiveHighlightColor(const QColor &color);

    /**
     * Paints in points of the sheet, with `topLeft` as the place of the first of the cells; on right-to-left sheets
     * column A ends at the right edge of `paintRect`.
     */
    virtual void paintCells(QPainter &painter, const QRectF &paintRect, const QPointF &topLeft, CanvasBase *canvas = nullptr, const QRect &cells = QRect());

public Q_SLOTS:
    /// The user has come to this cell: the sheet reaches some cells further.
    void updateAccessedCellRange(const QPoint &cell = QPoint());

Q_SIGNALS:
    void visibleSizeChanged(const QSizeF &size); ///< in points
    void obscuredRangeChanged(const QSize &range);
    void slantedTextFound(const QRectF &place); ///< one that leaves its cell, and may miss where cells have been painted before

protected:
    QRect paintCellRange() const;
    const CellView &defaultCellView() const;
    virtual CellView *createDefaultCellView();
    virtual CellView *createCellView(int column, int row);
    virtual void invalidateRange(const QRect &cells);

private:
    friend class CellView;
    friend class CellLayout;
    /// Fonts in points, each made once.
    const CellFont &font(const QFont &font);
    QSharedPointer<QTextDocument> layOutRichText(const QTextDocument &text) const;
    void noteCoveredCells(const QPoint &cell, const CellView &view);
    void noteSlantedText(const QPoint &cell, const CellView &view);
    void setColor(QColor *target, const QColor &color);

    class Painting;
    struct Private;
    const std::unique_ptr<Private> d;
};
}
