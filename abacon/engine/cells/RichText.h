// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QSharedPointer>

class QString;
class QTextDocument;

/// Texts of cells in which words have looks of their own. Cells share them, so that whoever changes one takes a copy.
namespace Orvanta::Abacon::RichText
{
ABACONODF_EXPORT QSharedPointer<QTextDocument> copyOf(const QTextDocument &text);

/// The letters that stay keep their looks, and new ones look like what they replace. Null if `words` are another text, not a corrected one.
ABACONODF_EXPORT QSharedPointer<QTextDocument> corrected(const QTextDocument &text, const QString &words);
}
