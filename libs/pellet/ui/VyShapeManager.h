// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <memory>
#include <QObject>
#include <VyShapeObserver.h>

class QPainter;
class VyCanvasBase;
class VySelection;
class VyShapeManagerPaintingStrategy;
struct VyShapePaintingContext;
class VyViewConverter;

/// The shapes that a canvas shows, and which of them are selected.
class PELLETUI_EXPORT VyShapeManager : public QObject, public VyShapeObserver
{
    Q_OBJECT
public:
    enum Repaint {
        PaintShapeOnAdd = 0,
        AddWithoutRepaint = 1,
    };

    explicit VyShapeManager(VyCanvasBase *canvas);
    ~VyShapeManager() override;

    /// The shapes of a page itself, the undermost first, never those inside them.
    QList<VyShape *> shapes() const;
    void setShapes(const QList<VyShape *> &shapes, Repaint repaint = PaintShapeOnAdd);
    void addShape(VyShape *shape, Repaint repaint = PaintShapeOnAdd);
    void removeShape(VyShape *shape);

    void paint(QPainter &painter, const VyViewConverter &converter, bool forPrint, const QColor &paper = Qt::white);
    void paintShape(VyShape *shape, QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context);

    /// Those that touch the rectangle, the undermost first. Shapes without any extent are hidden.
    QList<VyShape *> shapesAt(const QRectF &rect, bool omitHidden = true) const;
    VySelection *selection() const;
    void setPaintingStrategy(VyShapeManagerPaintingStrategy *strategy); ///< Owned; the old one is deleted.

    void shapeUpdated(const VyShape *shape) override;
    void shapeDying(VyShape *shape) override;

Q_SIGNALS:
    void selectionChanged();

private:
    struct Private;
    std::unique_ptr<Private> d;
};
