// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportRendererBase.h"

class VYREPORT_EXPORT VyReportRendererFactory
{
public:
    /// "screen", "print", "ods", "htmltable", "htmlcss", "odttable", "odt" or "odtframes", in any case of letters. Null for any
    /// other key; else it is the caller's.
    VyReportRendererBase *createInstance(const QString &key) const;
};
