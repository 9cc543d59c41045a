// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Values.def"

#include "Cells.def"
#include "Charts.def"
#include "Drawings.def"
#include "Formats.def"
#include "Globals.def"
#include "Sheets.def"
