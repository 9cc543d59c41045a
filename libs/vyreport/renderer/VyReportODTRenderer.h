// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportRendererBase.h"

/// One table in a text document; the suffix of the destination's name decides on the format.
class VyReportODTRenderer : public VyReportRendererBase
{
public:
    bool render(const VyReportRendererContext &context, ORODocument *document, int page = -1) override;
};
