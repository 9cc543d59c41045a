// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QByteArray>
#include <QString>

namespace Orvanta::Abacon
{
class Map;
class Region;

// Cells on the clipboard.

/// The type under which cells travel between our own windows.
constexpr char snippetMimeType[] = "application/x-tabrix-snippet";

/// With `keepPositions` formulas go on reading the same cells, else cells at the same distance.
ABACONCOMMON_EXPORT QByteArray saveRegionAsXml(const Region &region, bool keepPositions = false);
/// For cells that are about to be deleted here: formulas follow them to where they are pasted first.
ABACONCOMMON_EXPORT QByteArray saveCutRegionAsXml(const Region &region);
/// What is shown, with tabs and line breaks between the cells, each row up to its last content. Of very many cells nothing.
ABACONCOMMON_EXPORT QString saveRegionAsPlainText(const Region &region);

/// Whether the cut that the mark stands for was made in this workbook and nobody has pasted it yet. From now on somebody has.
bool takeCutMark(Map *map, const QString &mark);
}
