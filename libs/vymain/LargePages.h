// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"

/**
 * Lets the heap take its memory in large pages, and keep it; to be called before it has grown.
 *
 * A workbook of a million cells consists of millions of small pieces. To fetch their pages one by one
 * from the system takes half of the time in which a window opens it.
 */
VYMAIN_EXPORT void useLargePages();

/// Gives the system back what nothing in the heap uses.
VYMAIN_EXPORT void returnFreeMemory();
