// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace WordBin
{
struct Streams;

/**
 * Brings the streams of a file of Word 6 or Word 95 into the form of Word 97, all others stay as they are.
 *
 * Those versions kept everything in one stream, with text in code pages, and with smaller records.
 */
void modernize(Streams &streams);
}
