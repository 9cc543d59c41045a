// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Brantel
{
struct PageSetup;
struct Record;

/// Takes what the record says about printing; others change nothing.
void readPageRecord(const Record &record, PageSetup &page);
}
