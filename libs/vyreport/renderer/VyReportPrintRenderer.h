// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportRendererBase.h"

/// Sends a report to the printer of the context, with its painter.
class VyReportPrintRenderer : public VyReportRendererBase
{
public:
    bool render(const VyReportRendererContext &context, ORODocument *document, int page = -1) override;
};
