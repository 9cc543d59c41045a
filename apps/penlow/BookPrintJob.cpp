// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookPrintJob.h"

#include "PageTabs.h"

#include <QAbstractTextDocumentLayout>
#include <QPainter>
#include <QPrinter>
#include <QTextDocument>
#include <QTextFrame>
#include <QWidget>

namespace
{
// Prints a private copy of a text, page by page. Asking for the last page or preparing one first
// lays the copy out for the current paper, in screen pixels. Only the painter is scaled to the
// printer, so lines break alike at any resolution.
constexpr double margin = 2 / 2.54; // inches
}

BookPrintJob::BookPrintJob(QTextDocument *text, QWidget *browser)
    : VyPrintingDialog(browser)
    , m_text(text->clone(text))
    , m_pixelsPerInch(browser->logicalDpiY())
{
    // The text brings its own margins, so coordinates must start at the corner of the paper.
    printer().setFullPage(true);
}

BookPrintJob::~BookPrintJob()
{
    delete m_text;
}

int BookPrintJob::firstPage() const
{
    return 1;
}

int BookPrintJob::lastPage() const
{
    layOut();
    return m_text->pageCount();
}

/// As on the screen, for the paper that the printer has now.
void BookPrintJob::layOut() const
{
    const QSizeF paper = const_cast<BookPrintJob *>(this)->printer().pageLayout().fullRect(QPageLayout::Inch).size() * m_pixelsPerInch;
    // The page size doubles as the mark that the copy already fits this paper.
    if (m_text->pageSize() == paper)
        return;
    QTextFrameFormat format = m_text->rootFrame()->frameFormat();
    format.setMargin(margin * m_pixelsPerInch);
    m_text->rootFrame()->setFrameFormat(format);
    m_text->setPageSize(paper);
    PageTabs::moveEdge(*m_text, paper.width() - 2 * margin * m_pixelsPerInch);
}

QRectF BookPrintJob::preparePrintPage(int page)
{
    layOut();
    const double scale = printer().resolution() / m_pixelsPerInch;
    const QSizeF paper = m_text->pageSize();
    painter().scale(scale, scale);
    // Page 3 of pages 1000 pixels high begins at 2000, so the painter moves up by 2000. Scaling
    // comes first, so that this counts in layout pixels.
    painter().translate(0, -(page - 1) * paper.height());
    return {QPointF(0, (page - 1) * paper.height()), paper};
}

void BookPrintJob::printPage(int page, QPainter &painter)
{
    QAbstractTextDocumentLayout::PaintContext context;
    context.clip = QRectF(QPointF(0, (page - 1) * m_text->pageSize().height()), m_text->pageSize());
    context.palette.setColor(QPalette::Text, Qt::black); // whatever the screen likes
    painter.setClipRect(context.clip);
    m_text->documentLayout()->draw(&painter, context);
}
