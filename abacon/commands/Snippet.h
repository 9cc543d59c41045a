// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QByteArray>

#include <memory>

namespace Orvanta::Abacon
{
class CopiedCells;
class Map;

// Copied cells for other processes. Records that a filter hides are left out, and the others move together.

/// The type under which cells travel between our own programs.
constexpr char snippetMimeType[] = "application/x-tabrix-snippet";

ABACONCOMMON_EXPORT QByteArray writeSnippet(const CopiedCells &cells);
/// Null if nobody can read it, or somebody stops the reading; `map`, which may be null, shows how far it is.
ABACONCOMMON_EXPORT std::shared_ptr<const CopiedCells> readSnippet(const QByteArray &snippet, Map *map);
}
