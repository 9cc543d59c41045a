// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyCanvasBase.h"
#include "VyCanvasResourceManager.h"
#include "VyShapeController.h"

// Holds the canvas's own managers by value, so the pointers its getters hand out last as long as
// the canvas.
struct VyCanvasBase::Private {
    explicit Private(VyShapeBasedDocumentBase *shapeControllerBase)
        : shapeController(shapeControllerBase)
    {
    }

    VyShapeController shapeController;
    VyCanvasResourceManager resourceManager;
    // Not owned; the controller writes it.
    VyCanvasController *controller = nullptr;
};
