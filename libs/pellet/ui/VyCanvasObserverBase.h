// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

class VyCanvasBase;

/// Something that shows or changes what is on the canvas people work on, a dock widget for instance.
class PELLETUI_EXPORT VyCanvasObserverBase
{
public:
    virtual ~VyCanvasObserverBase();

    virtual void setCanvas(VyCanvasBase *canvas) = 0;
    /// On a switch of canvases it comes after `setCanvas` with the new one.
    virtual void unsetCanvas() = 0;
};
