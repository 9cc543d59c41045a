// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeController.h"

VyShapeController::VyShapeController(VyShapeBasedDocumentBase *base)
    : m_base(base)
{
}

VyShapeBasedDocumentBase *VyShapeController::shapeControllerBase() const
{
    return m_base;
}

void VyShapeController::setShapeControllerBase(VyShapeBasedDocumentBase *base)
{
    m_base = base;
}
