// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"

class QFont;

class VYMAIN_EXPORT VyGlobal
{
public:
    /// The font of documents that name none; always with a size in points.
    static QFont defaultFont();
};
