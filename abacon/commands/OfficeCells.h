// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>

class QMimeData;

namespace Orvanta::Abacon
{
// Cells that another office program has copied: it hands over a whole spreadsheet file that holds only them.

bool hasOfficeCells(const QMimeData *data);
/// As our own windows copy them, with their looks; empty when they can't be read.
QByteArray readOfficeCells(const QMimeData *data);
}
