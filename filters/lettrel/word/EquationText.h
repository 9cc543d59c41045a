// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

/// What an EQ field shows: `\o(\s\up 11(reading),base)`, `\f(1,2)`.
struct EquationText {
    explicit EquationText(const QString &instruction);

    QString text; ///< In one line: "1/2".
    QString base, reading; ///< Characters with small ones above that tell how to read them; empty for all else.
    QString combined; ///< Two short texts, one above the other in the space of one line; empty for all else.
};
