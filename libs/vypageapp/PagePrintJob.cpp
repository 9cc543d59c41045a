// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PagePrintJob.h"

#include "VyPADocument.h"
#include "VyPAPage.h"

#include <QPainter>
#include <QPrinter>
#include <VyShapePaintingContext.h>
#include <VyViewConverter.h>

PagePrintJob::PagePrintJob(VyPADocument *document, VyShapeManager *shapes, QWidget *parent)
    : VyPrintingDialog(parent)
    , m_document(document)
{
    setShapeManager(shapes);
    printer().setFullPage(true);
}

int PagePrintJob::firstPage() const
{
    return 1;
}

int PagePrintJob::lastPage() const
{
    return m_document->pages().size();
}

void PagePrintJob::preparePaper(int page)
{
    const QSizeF size = m_document->pages().at(page - 1)->size();
    const bool isWide = size.width() > size.height();
    printer().setPageSize(QPageSize(isWide ? size.transposed() : size, QPageSize::Point, QString(), QPageSize::FuzzyMatch));
    printer().setPageOrientation(isWide ? QPageLayout::Landscape : QPageLayout::Portrait);
}

QRectF PagePrintJob::preparePrintPage(int page)
{
    return {QPointF(), m_document->pages().at(page - 1)->size()};
}

void PagePrintJob::printPage(int page, QPainter &painter)
{
    const qreal scale = printer().resolution() / 72.0;
    VyShapePaintingContext context{true};
    m_document->pages().at(page - 1)->paintComponent(painter, VyViewConverter(scale, scale), context);
}

QList<VyShape *> PagePrintJob::pageShapes(int page)
{
    return m_document->visibleShapes(m_document->pages().at(page - 1), true);
}
