// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportRendererBase.h"

/// A text document whose pages look like those of the report.
class VyOdtFrameReportRenderer : public VyReportRendererBase
{
public:
    bool render(const VyReportRendererContext &context, ORODocument *document, int page = -1) override;
};
