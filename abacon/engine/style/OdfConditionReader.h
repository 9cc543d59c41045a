// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Validity.h"

namespace Orvanta::Abacon
{
class Localization;

/**
 * A condition in the words of ODF, "of:cell-content-is-whole-number() and cell-content()>=5", taken apart.
 *
 * Conditional styles and validity rules share these words. What they compare with stands as it was written:
 * constants, references or expressions.
 */
struct OdfCondition {
    QString formulaPrefix; ///< "of:" and the like
    Validity::Restriction restriction = Validity::None;
    Conditional::Type comparison = Conditional::None;
    QStringList operands;

    /// Without comparison and restriction if nothing is understood.
    static OdfCondition read(const QString &text);
    QString text() const;

    bool isRange() const { return comparison == Conditional::Between || comparison == Conditional::NotBetween; }
    /// An operand, or an expression made of them, as the engine reads it; without "=".
    QString formula(const QString &expression, const Localization *locale) const;
};
}
