// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

class QDomElement;

namespace Orvanta::Abacon
{
class Map;
class NamedExpressions;

/**
 * What a file has recorded of earlier changes. Nobody here shows it, but whoever rejects a change elsewhere writes into its cells.
 *
 * The records count sheets, columns and rows from 0. Meanwhile the places are addresses, which follow the cells.
 */
namespace RecordedChanges
{
void learnPlaces(const QDomElement &changes, const Map *map, NamedExpressions &addresses);
/// Records whose cells are gone are dropped.
void updatePlaces(QDomElement changes, const Map *map, const NamedExpressions &addresses);
}
}
