// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportRendererBase.h"

#include <QTextDocument>

/// One table in a text document; the suffix of the destination's name decides on the format.
/// Further reports of the same renderer join the ones before, each as a table of its own.
class VyReportODTRenderer : public VyReportRendererBase
{
public:
    bool render(const VyReportRendererContext &context, ORODocument *document, int page = -1) override;

private:
    QTextDocument m_text;
};
