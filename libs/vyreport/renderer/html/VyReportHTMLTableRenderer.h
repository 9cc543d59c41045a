// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "HtmlRenderer.h"

/// One table, with a row for each section.
class VyReportHTMLTableRenderer : public HtmlRenderer
{
protected:
    Page createPage(const ORODocument &document, HtmlPictures &pictures) const override;
};
