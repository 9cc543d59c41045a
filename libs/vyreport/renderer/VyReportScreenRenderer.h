// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportRendererBase.h"

/// Paints one page with the painter of the context.
class VyReportScreenRenderer : public VyReportRendererBase
{
public:
    bool render(const VyReportRendererContext &context, ORODocument *document, int page = -1) override;
};
