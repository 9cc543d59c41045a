// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "HtmlRenderer.h"

/// Everything stands where it does on paper, section below section.
class VyReportHTMLCSSRenderer : public HtmlRenderer
{
protected:
    Page createPage(const ORODocument &document, HtmlPictures &pictures) const override;
};
