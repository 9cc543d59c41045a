// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPAViewMode.h"

#include "PageCanvas.h"
#include "VyPADocument.h"

#include <VyShapeManager.h>

VyPAViewMode::VyPAViewMode(PageCanvas *canvas, VyPADocument *document, QObject *parent)
    : QObject(parent)
    , m_canvas(canvas)
{
    connect(document, &VyPADocument::shapeAdded, this, &VyPAViewMode::addShape);
    connect(document, &VyPADocument::shapeRemoved, this, &VyPAViewMode::removeShape);
}

void VyPAViewMode::addShape(VyShape *shape)
{
    const VyPAPage *page = m_canvas->page();
    if (page && page->shapeCount() > 0 && page->shapes().last() == shape) {
        m_canvas->shapeManager()->addShape(shape);
        return;
    }
    if (m_isUpdatePending)
        return;
    // One that lies under others gives all of them new places. Undo may bring back thousands at once.
    m_isUpdatePending = true;
    QMetaObject::invokeMethod(this, [this] {
        m_isUpdatePending = false;
        m_canvas->updateShapes(); }, Qt::QueuedConnection);
}

void VyPAViewMode::removeShape(VyShape *shape)
{
    m_canvas->shapeManager()->removeShape(shape);
}
