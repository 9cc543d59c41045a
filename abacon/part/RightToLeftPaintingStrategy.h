// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyShapeManagerPaintingStrategy.h>

class VyCanvasBase;

namespace Orvanta::Abacon
{
/// Puts the shapes of a right-to-left sheet over their cells, which are counted from the canvas's right edge.
class RightToLeftPaintingStrategy : public VyShapeManagerPaintingStrategy
{
public:
    RightToLeftPaintingStrategy(VyShapeManager *manager, VyCanvasBase *canvas);

    void paint(VyShape *shape, QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) override;

private:
    VyCanvasBase *const m_canvas;
};
}
