// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdtFrameReportRenderer.h"

#include "ConversionOutput.h"
#include "VyOdtFramesReportDocument.h"

// Saves the whole report, whatever the page number, as a text document of frames and publishes the
// output only once saving has succeeded.
bool VyOdtFrameReportRenderer::render(const VyReportRendererContext &context, ORODocument *document, int)
{
    if (!document)
        return false;
    ConversionOutput output(context.destinationUrl.toLocalFile());
    return output.isUsable() && VyOdtFramesReportDocument(*document).saveDocument(output.file()) == QFile::NoError && output.publish();
}
