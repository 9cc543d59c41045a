// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

/**
 * Lets the heap take its memory in large pages; to be called before it has grown.
 *
 * A workbook of a million cells consists of millions of small pieces. To fetch their pages one by one
 * from the system costs a sixth of the time of the whole conversion.
 */
void useLargePages();
