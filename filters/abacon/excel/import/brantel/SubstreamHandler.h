// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Brantel
{
struct Record;

/// Takes the records of one substream: of the workbook's globals, of a sheet or of a chart.
class SubstreamHandler
{
public:
    virtual ~SubstreamHandler() = default;
    virtual void handleRecord(const Record &record) = 0;
};
}
