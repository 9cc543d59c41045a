// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportRendererBase.h"

class HtmlPictures;

/// Writes a page of HTML with its pictures to the destination, which may be far away.
class HtmlRenderer : public VyReportRendererBase
{
public:
    bool render(const VyReportRendererContext &context, ORODocument *document, int page = -1) override;

protected:
    /// What stands in the head besides the usual, and in the body.
    struct Page {
        QString style;
        QString body;
    };
    virtual Page createPage(const ORODocument &document, HtmlPictures &pictures) const = 0;

    /// With lines where the text has them.
    static QString escaped(const QStringList &lines);
};
