// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportItemBase.h"

/// An item that can't draw at once. It renders after all others, while the event loop runs.
class VYREPORT_EXPORT VyReportASyncItemBase : public VyReportItemBase
{
    Q_OBJECT
Q_SIGNALS:
    void finishedRendering();

protected:
    using VyReportItemBase::VyReportItemBase;
};
