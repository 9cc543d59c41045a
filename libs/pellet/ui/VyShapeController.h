// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

class VyShapeBasedDocumentBase;

/// Knows where the shapes of a canvas go: the document, or the sheet that is shown.
class PELLETUI_EXPORT VyShapeController
{
public:
    explicit VyShapeController(VyShapeBasedDocumentBase *base = nullptr);

    VyShapeBasedDocumentBase *shapeControllerBase() const; ///< May be null.
    void setShapeControllerBase(VyShapeBasedDocumentBase *base);

private:
    VyShapeBasedDocumentBase *m_base;
};
