// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Ole2
{
class Storage;
}

namespace Brantel
{
class Workbook;

/// Title, author and dates of the document, as far as the file tells.
void readSummaryInfo(Ole2::Storage &storage, Workbook &workbook);
}
