// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QByteArray>
#include <QString>

namespace Orvanta::Abacon
{
class Region;

// Cells on the clipboard. Records that a filter hides are left out, and the others move together.

/// The type under which cells travel between our own windows.
constexpr char snippetMimeType[] = "application/x-tabrix-snippet";

/// With `keepPositions` formulas go on reading the same cells, else cells at the same distance.
ABACONCOMMON_EXPORT QByteArray saveRegionAsXml(const Region &region, bool keepPositions = false);
/// For cells that a CutCommand with the same mark removes.
ABACONCOMMON_EXPORT QByteArray saveCutRegionAsXml(const Region &region, const QString &mark);
/// What is shown, with tabs and line breaks between the cells, each row up to its last content. Of very many cells nothing.
ABACONCOMMON_EXPORT QString saveRegionAsPlainText(const Region &region);
}
