// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QSharedPointer>

class QString;
class QTextCharFormat;
class QTextDocument;

namespace Orvanta::Abacon
{
class Style;
}

/// Texts of cells in which words have looks of their own. Cells share them, so that whoever changes one takes a copy.
namespace Orvanta::Abacon::RichText
{
ABACONODF_EXPORT QSharedPointer<QTextDocument> copyOf(const QTextDocument &text);

/// Leaves words only what differs from the look of their cell: all else then follows the cell, whatever that is given later.
ABACONODF_EXPORT void leaveDifferences(QTextDocument &text, const QTextCharFormat &cellLook);

/// All words have what `style` says of letters in common, since it was chosen for the whole cell.
ABACONODF_EXPORT QSharedPointer<QTextDocument> inStyle(const QSharedPointer<QTextDocument> &text, const Style &style);

/// The letters that stay keep their looks, and new ones look like what they replace. Null if `words` are another text, not a corrected one.
ABACONODF_EXPORT QSharedPointer<QTextDocument> corrected(const QTextDocument &text, const QString &words);
}
