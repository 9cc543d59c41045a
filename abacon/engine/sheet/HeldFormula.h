// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Localization.h"
#include "ReferenceEdits.h"
#include "Sheet.h"

#include <QPointer>
#include <QString>

namespace Orvanta::Abacon
{
/**
 * A formula, a part of one or an address that stands in no cell, such as in a dialog that stays open.
 *
 * It follows all that formulas in cells do while people work on in other windows. It keeps the text as it was written: when they
 * undo what has moved or removed its cells, that comes back.
 */
class ABACONODF_EXPORT HeldFormula
{
public:
    HeldFormula() = default;
    /// Cells without a sheet's name lie on this one. Without a sheet it is a mere text, which stays.
    HeldFormula(const QString &text, Sheet *sheet);

    /// How it reads by now, on another sheet if there is a reader. What isn't complete yet follows, too.
    QString text(Sheet *reader = nullptr) const;

private:
    QString present(const QString &formula, Sheet *reader) const;

    QString m_text;
    QPointer<Sheet> m_sheet;
    ReferenceEdits m_followed; ///< when it was written
    Localization m_locale; ///< in which it was written
};
}
