// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vywidgets_export.h"

class QComboBox;

/// The click that brings the focus to an editable box selects its text: what is typed next replaces it, as in an address field.
VYWIDGETS_EXPORT void selectAllOnClick(QComboBox *box);
