// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <memory>
#include <QRectF>

class QCursor;
class QGraphicsItem;
class QWidget;
class VyCanvasController;
class VyCanvasResourceManager;
class VyShapeBasedDocumentBase;
class VyShapeContainer;
class VyShapeController;
class VyShapeManager;
class VyToolProxy;
class VyUndoCommand;
class VyUnit;
class VyViewConverter;

/// What tools work on: a widget or graphics item that shows a document with shapes.
class PELLETUI_EXPORT VyCanvasBase
{
public:
    explicit VyCanvasBase(VyShapeBasedDocumentBase *shapeControllerBase); ///< May be null.
    virtual ~VyCanvasBase();
    VyCanvasBase(const VyCanvasBase &) = delete;
    VyCanvasBase &operator=(const VyCanvasBase &) = delete;

    virtual void gridSize(qreal *horizontal, qreal *vertical) const = 0;
    virtual bool snapToGrid() const = 0;
    virtual void setCursor(const QCursor &cursor) = 0;
    virtual void addCommand(VyUndoCommand *command) = 0; ///< Runs it and owns it from then on.
    virtual VyShapeManager *shapeManager() const = 0;
    virtual void updateCanvas(const QRectF &documentRect) = 0;
    virtual VyToolProxy *toolProxy() const = 0;
    virtual const VyViewConverter *viewConverter() const = 0;
    /// The point of the document that is shown at this point of the canvas.
    virtual QPointF viewToDocument(const QPointF &viewPoint) const;
    QRectF shownArea() const; ///< The part of the document that people see.
    /// Where new shapes go. Null: the document knows.
    virtual VyShapeContainer *page() const;
    /// The top left corner of a new shape: it comes to the middle of what people see.
    virtual QPointF placeForNewShapes(const QSizeF &size) const;
    virtual const QWidget *canvasWidget() const = 0; ///< May be null.
    virtual QWidget *canvasWidget() = 0;
    virtual const QGraphicsItem *canvasItem() const; ///< Null here.
    virtual QGraphicsItem *canvasItem();
    virtual VyUnit unit() const = 0;
    virtual void updateInputMethodInfo() = 0;

    VyCanvasController *canvasController() const; ///< May be null.
    VyShapeController *shapeController() const;
    VyCanvasResourceManager *resourceManager() const;

private:
    friend class VyCanvasController;
    struct Private;
    std::unique_ptr<Private> d;
};
