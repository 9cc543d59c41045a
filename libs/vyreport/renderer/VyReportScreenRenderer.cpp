// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportScreenRenderer.h"

#include "ORODocument.h"
#include "OROPage.h"
#include "PrimitivePainter.h"

// Paints a single page of a finished report, primitive by primitive in their stored order, so
// later ones cover earlier ones. The destructor of the common base class is defined here as well.
VyReportRendererBase::~VyReportRendererBase() = default;

bool VyReportScreenRenderer::render(const VyReportRendererContext &context, ORODocument *document, int page)
{
    if (!document || !context.painter)
        return false;
    // The default page of -1 also ends here.
    if (page < 0 || page >= document->pages())
        return true; // a report without pages looks empty

    constexpr qreal textInset = 2;
    PrimitivePainter painter(context.painter, textInset);
    const OROPage &shown = *document->page(page);
    for (int i = 0; i < shown.primitives(); ++i)
        painter.paint(*shown.primitive(i));
    return true;
}
