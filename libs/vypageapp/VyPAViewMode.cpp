// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPAViewMode.h"

#include "VyPACanvas.h"

#include <VyShapeManager.h>

VyPAViewMode::VyPAViewMode(VyPACanvas *canvas, QObject *parent)
    : QObject(parent)
    , m_canvas(canvas)
{
}

/// All of them, since it may lie under others.
void VyPAViewMode::addShape(VyShape *)
{
    m_canvas->updateShapes();
}

void VyPAViewMode::removeShape(VyShape *shape)
{
    m_canvas->shapeManager()->removeShape(shape);
}
