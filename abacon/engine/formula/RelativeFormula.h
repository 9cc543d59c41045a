// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QPoint>
#include <QString>

/// Formulas that are written for one cell and read for others: those of conditions, rules and names.
namespace Orvanta::Abacon
{
class Cell;

namespace RelativeFormula
{
/// The cell that an address such as "'My Sheet'.$A$1" names; null when there is none.
ABACONODF_EXPORT QPoint baseCell(const QString &address);

/// The formula, with "=", as it reads for `cell` when it was written, without "=", for the base cell.
ABACONODF_EXPORT QString formulaFor(const Cell &cell, const QString &formula, const QString &baseCellAddress);
}
}
