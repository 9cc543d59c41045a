// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Cell.h"
#include "Formula.h"
#include "MovedCells.h"

#include <QHash>

#include <functional>
#include <optional>
#include <vector>

namespace Orvanta::Abacon
{
/**
 * Rewrites formulas that name cells which have gone elsewhere.
 *
 * Those of a filled column change alike: only the first one is read as text, the others are the same at
 * another distance, each with its own numbers and texts.
 */
class ABACONODF_EXPORT MovedReferences
{
public:
    /// The text of a formula, which stood in its cell, for another one.
    using Edit = std::function<QString(const Formula &formula, const Cell &place)>;

    /// Nothing may have moved: then formulas only go on to read the same cells.
    MovedReferences(const MovedCells &moved, const Edit &edit)
        : m_moved(moved), m_edit(edit) { }

    /// `isAlike`: all with this one's program change as it does.
    Formula at(const Cell &place, const Formula &formula, bool isAlike = true);

private:
    /// For each reference, how far what it names has gone.
    using Distances = std::vector<std::optional<QPoint>>;
    struct Known {
        Formula former, result;
        const Sheet *sheet; ///< of the former cell
        QPoint distance;
        Distances moved;
    };
    Distances distances(const Formula &formula) const;

    const MovedCells m_moved;
    const Edit m_edit;
    QHash<const void *, Known> m_known; ///< by program
};
}
