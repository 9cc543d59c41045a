// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPACanvasItem.h"

#include "VyPADocument.h"
#include "VyPAPage.h"
#include "VyPAViewMode.h"

#include <VyShapeManager.h>
#include <VyToolProxy.h>

VyPACanvasItem::VyPACanvasItem(VyPADocument *document)
    : PageCanvas(document, &m_points)
{
    setPage(document->pages().value(0));
    if (page())
        resize(page()->size());
    new VyPAViewMode(this, document, this);
    connect(document, &VyPADocument::replaceActivePage, this, [this](VyPAPage *old, VyPAPage *newPage) {
        if (old == page())
            setPage(newPage);
    });
}

VyPACanvasItem::~VyPACanvasItem() = default;

void VyPACanvasItem::setCursor(const QCursor &cursor)
{
    QGraphicsWidget::setCursor(cursor);
}

void VyPACanvasItem::updateCanvas(const QRectF &documentRect)
{
    update(documentRect);
}

const QWidget *VyPACanvasItem::canvasWidget() const
{
    return nullptr;
}

QWidget *VyPACanvasItem::canvasWidget()
{
    return nullptr;
}

const QGraphicsItem *VyPACanvasItem::canvasItem() const
{
    return this;
}

QGraphicsItem *VyPACanvasItem::canvasItem()
{
    return this;
}

void VyPACanvasItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    paintPage(*painter);
}
