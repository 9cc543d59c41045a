// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyCanvasBase.h>

#include <QRect>
#include <QVariant>

#include <memory>

class QDropEvent;
class QFocusEvent;
class QInputMethodEvent;
class QKeyEvent;
class QMimeData;
class QMouseEvent;
class QObject;
class QPainter;
class QRegion;
class QTabletEvent;
class VyPointerEvent;
class VyZoomHandler;

namespace Orvanta::Abacon
{
class ColumnHeader;
class Doc;
class RowHeader;
class Selection;
class Sheet;
class SheetView;

/**
 * What shows and edits a sheet, whether it is a widget or an item in a scene.
 *
 * Three kinds of places occur. View: pixels from the canvas's top left corner. Document: points from the corner of A1,
 * which on right-to-left sheets is its right one and counts to the left. Cells: columns and rows, from 1.
 */
class ABACONCOMMON_EXPORT CanvasBase : public VyCanvasBase
{
public:
    explicit CanvasBase(Doc *doc); ///< may be null
    ~CanvasBase() override;

    Doc *doc() const;
    /// The place of the document at the canvas's corner.
    const QPointF &offset() const;
    double xOffset() const { return offset().x(); }
    double yOffset() const { return offset().y(); }
    double width() const { return size().width(); }
    double height() const { return size().height(); }

    void gridSize(qreal *horizontal, qreal *vertical) const override;
    bool snapToGrid() const override;
    void addCommand(VyUndoCommand *command) override;
    VyShapeManager *shapeManager() const override;
    void updateCanvas(const QRectF &documentRect) override;
    VyToolProxy *toolProxy() const override; ///< null once somebody has destroyed it
    const VyViewConverter *viewConverter() const override;
    QPointF viewToDocument(const QPointF &viewPoint) const override;
    QRectF documentToView(QRectF area) const;
    QPointF placeForNewShapes(const QSizeF &size) const override; ///< At the cursor's cell.
    VyUnit unit() const override;
    void updateInputMethodInfo() override;

    virtual Selection *selection() const = 0;
    virtual Sheet *activeSheet() const = 0;
    virtual ColumnHeader *columnHeader() const;
    virtual RowHeader *rowHeader() const;
    virtual SheetView *sheetView(const Sheet *sheet) const = 0;
    virtual VyZoomHandler *zoomHandler() const = 0;
    virtual bool isViewLoading() const = 0;

    virtual void update(const QRectF &viewRect) = 0;
    virtual void update() = 0;
    virtual void documentSizeChanged(const QSize &viewSize) = 0; ///< a signal
    virtual Qt::LayoutDirection layoutDirection() const = 0;
    virtual QRectF rect() const = 0;
    virtual QSizeF size() const = 0;
    virtual QPoint mapToGlobal(const QPointF &viewPoint) const = 0;
    virtual void updateMicroFocus() = 0;

    virtual void enableAutoScroll() = 0;
    virtual void disableAutoScroll() = 0;
    virtual void showContextMenu(const QPoint &globalPosition) = 0;
    /// In pixels; a negative one counts from the end.
    virtual void setVertScrollBarPos(double position) = 0;
    virtual void setHorizScrollBarPos(double position) = 0;

    void setDocumentOffset(const QPoint &viewOffset);
    void setDocumentSize(const QSizeF &size); ///< in points
    QRect visibleCells() const;

    QRect viewToCellCoordinates(const QRectF &viewRect) const; ///< as on a left-to-right sheet
    QRectF cellCoordinatesToView(const QRect &cells) const;

    // For the headers, which hand on what isn't for them
    void mousePressed(VyPointerEvent *event);
    void mouseReleased(VyPointerEvent *event);
    void mouseMoved(VyPointerEvent *event);
    void mouseDoubleClicked(VyPointerEvent *event);

protected:
    void paint(QPainter &painter, const QRegion &region);

    bool filterEvent(QObject *object, QEvent *event); ///< true: the event goes no further
    void focusIn(QFocusEvent *event);
    void keyPressed(QKeyEvent *event);
    void tabletEvent(QTabletEvent *event);
    void inputMethodEvent(QInputMethodEvent *event);
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const;

    bool dragEnter(const QMimeData *data) const;
    bool dragMove(const QMimeData *data, const QPointF &viewPoint) const;
    bool drop(const QMimeData *data, const QPointF &viewPoint);

private:
    bool isMirrored() const;
    void paintCells(QPainter &painter, const QRect &viewRect);
    void showToolTip(const QPoint &viewPoint) const;
    template<typename Handler> bool passOn(VyPointerEvent *event, Handler handler);

    struct Private;
    const std::unique_ptr<Private> d;
};
}
