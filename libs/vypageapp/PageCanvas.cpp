// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageCanvas.h"

#include "VyPADocument.h"

#include <QPainter>
#include <VyShapeManager.h>
#include <VyShapePaintingContext.h>
#include <VyToolProxy.h>
#include <VyUnit.h>
#include <VyViewConverter.h>

PageCanvas::PageCanvas(VyPADocument *document, const VyViewConverter *converter)
    : VyCanvasBase(document)
    , m_document(document)
    , m_converter(converter)
    , m_shapeManager(new VyShapeManager(this))
    , m_toolProxy(new VyToolProxy(this))
{
}

PageCanvas::~PageCanvas() = default;

VyPAPage *PageCanvas::page() const
{
    return m_page;
}

void PageCanvas::setPage(VyPAPage *page)
{
    m_page = page;
    updateShapes();
}

void PageCanvas::updateShapes()
{
    m_shapeManager->setShapes(m_page ? m_document->visibleShapes(m_page) : QList<VyShape *>());
}

void PageCanvas::gridSize(qreal *horizontal, qreal *vertical) const
{
    *horizontal = *vertical = 10;
}

bool PageCanvas::snapToGrid() const
{
    return false;
}

void PageCanvas::addCommand(VyUndoCommand *command)
{
    m_document->addCommand(command);
}

VyShapeManager *PageCanvas::shapeManager() const
{
    return m_shapeManager.get();
}

VyToolProxy *PageCanvas::toolProxy() const
{
    return m_toolProxy.get();
}

const VyViewConverter *PageCanvas::viewConverter() const
{
    return m_converter;
}

VyUnit PageCanvas::unit() const
{
    return m_document->unit();
}

void PageCanvas::updateInputMethodInfo()
{
}

void PageCanvas::paintPage(QPainter &painter)
{
    if (!m_page)
        return;
    painter.fillRect(QRectF(QPointF(), m_converter->documentToView(m_page->size())), Qt::white);
    VyShapePaintingContext context{};
    m_page->paintComponent(painter, *m_converter, context);
    m_shapeManager->paint(painter, *m_converter, false);
}
