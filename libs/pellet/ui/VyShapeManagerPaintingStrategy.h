// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

class QPainter;
class QRectF;
class VyShape;
class VyShapeManager;
struct VyShapePaintingContext;
class VyViewConverter;

/// Where a canvas shows its shapes: here, where they stand in the document.
class PELLETUI_EXPORT VyShapeManagerPaintingStrategy
{
public:
    explicit VyShapeManagerPaintingStrategy(VyShapeManager *manager);
    virtual ~VyShapeManagerPaintingStrategy();

    virtual void paint(VyShape *shape, QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context);
    /// Moves the rectangle, of the document, to where the canvas shows it.
    virtual void adapt(VyShape *shape, QRectF &rect);

    VyShapeManager *shapeManager() const;

private:
    VyShapeManager *m_manager;
};
