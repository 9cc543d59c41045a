// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportPrintRenderer.h"

#include "ORODocument.h"
#include "OROPage.h"
#include "PrimitivePainter.h"
#include "VyDpi.h"

#include <QPainter>
#include <QPrinter>

#include <algorithm>

namespace
{
// Has to run before the painter begins, since a printer takes its resolution and layout only until
// then.
void prepare(QPrinter &printer, const ORODocument &document)
{
    const ReportPageOptions options = document.pageOptions();
    // For example, 1056 by 816 pixels at 96 dots per inch are 11 by 8.5 inches. As that is
    // landscape, the paper is given upright as 8.5 by 11, and turned by the orientation.
    const QSizeF inches(options.widthPx() / VyDpi::self()->dpiX(), options.heightPx() / VyDpi::self()->dpiY());
    // The size is that of the page as it lies.
    const QPageSize paper(options.isPortrait() ? inches : inches.transposed(), QPageSize::Inch, QString(), QPageSize::FuzzyMatch);
    printer.setCreator("VyReport Print Renderer");
    printer.setDocName(document.title());
    // Counts positions from the corner of the paper, not from that of the printable area.
    printer.setFullPage(true);
    printer.setPageSize(paper);
    printer.setPageOrientation(options.isPortrait() ? QPageLayout::Portrait : QPageLayout::Landscape);
    printer.setResolution(VyDpi::self()->dpiX()); // pages are measured in pixels of the screen
}

/// In the order in which they leave the printer.
QVector<int> pagesFor(const QPrinter &printer, int pageCount)
{
    // Without a range, both ends are 0 and all pages are printed. Pages 2 to 9 of a report with 4
    // give the indexes 1, 2 and 3.
    const int first = qMax(1, printer.fromPage());
    const int last = printer.toPage() > 0 ? qMin(printer.toPage(), pageCount) : pageCount;
    QVector<int> pages;
    for (int page = first; page <= last; ++page)
        pages << page - 1;
    if (printer.pageOrder() == QPrinter::LastPageFirst)
        std::reverse(pages.begin(), pages.end());
    const QVector<int> once = pages;
    // A printer that can't make copies itself gets the whole sequence repeated: 0 1 0 1 for two
    // copies of two pages.
    const int copies = printer.supportsMultipleCopies() ? 1 : printer.copyCount();
    for (int copy = 1; copy < copies; ++copy)
        pages += once;
    return pages;
}
}

bool VyReportPrintRenderer::render(const VyReportRendererContext &context, ORODocument *document, int)
{
    if (!document || !context.printer || !context.painter)
        return false;
    // A painter that is already active belongs to a job of the caller, who has set up the printer
    // and will end it.
    const bool startsPainter = !context.painter->isActive();
    if (startsPainter) {
        prepare(*context.printer, *document);
        if (!context.painter->begin(context.printer))
            return false;
    }

    PrimitivePainter painter(context.painter);
    bool isFirst = true;
    for (const int index : pagesFor(*context.printer, document->pages())) {
        // The painter already stands on a fresh page at the start, so a new one is needed only
        // between pages.
        if (!std::exchange(isFirst, false))
            context.printer->newPage();
        const OROPage &page = *document->page(index);
        for (int i = 0; i < page.primitives(); ++i)
            painter.paint(*page.primitive(i));
    }
    if (startsPainter)
        context.painter->end();
    return true;
}
