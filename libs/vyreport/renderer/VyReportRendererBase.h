// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QUrl>

class ORODocument;
class QPainter;
class QPrinter;

/// Where a report goes. Each renderer says what it needs of this.
struct VyReportRendererContext {
    QUrl destinationUrl;
    QPainter *painter = nullptr;
    QPrinter *printer = nullptr;
};

/// Turns a rendered report into something that people can see, or keep.
class VYREPORT_EXPORT VyReportRendererBase
{
public:
    virtual ~VyReportRendererBase();

    /// The page counts from 0, and only for those that show a single one.
    virtual bool render(const VyReportRendererContext &context, ORODocument *document, int page = -1) = 0;
};
