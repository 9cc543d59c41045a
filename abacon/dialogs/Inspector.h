// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <KPageDialog>

namespace Orvanta::Abacon
{
class Cell;

/// For debugging: what a cell, its style and its sheet hold, and which cells read it.
class ABACONCOMMON_EXPORT Inspector : public KPageDialog
{
    Q_OBJECT
public:
    explicit Inspector(const Cell &cell);
};
}
