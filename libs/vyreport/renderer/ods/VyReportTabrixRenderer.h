// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportRendererBase.h"

/// A sheet with a row for each section.
class VyReportTabrixRenderer : public VyReportRendererBase
{
public:
    bool render(const VyReportRendererContext &context, ORODocument *document, int page = -1) override;
};
