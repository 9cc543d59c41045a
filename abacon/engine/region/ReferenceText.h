// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QString>
#include <QStringList>

#include <optional>

namespace Orvanta::Abacon
{
/// One corner of a reference: "$A$1", or only a column ("$C") or a row ("5").
struct ABACONODF_EXPORT CellLabel {
    int column = 0; ///< 0: all of them
    int row = 0;
    bool columnFixed = false;
    bool rowFixed = false;

    /// Nothing if the text is something else. What it names may lie beyond the sheet: "Sales2010" has the form of a cell.
    static std::optional<CellLabel> parse(QStringView text);

    bool isOnSheet() const;
    bool isCell() const { return column && row && isOnSheet(); }
    QString text() const;
};

/// The names of sheets in references stand in quotes, which are doubled within them: "'It''s'!A1".
namespace ReferenceText
{
/// Of the quotes that open at `start`; the end of the text if they stay open.
int closingQuote(const QString &text, int start);
/// The first `sign` outside quotes; -1 if there is none. An apostrophe within a word opens no quotes.
int indexOf(const QString &text, QChar sign, int from = 0);
QStringList split(const QString &text, QChar separator);
QString withoutQuotes(const QString &name);
}
}
