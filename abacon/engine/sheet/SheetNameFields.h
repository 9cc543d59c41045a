// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QSharedPointer>

class QTextDocument;

namespace Orvanta::Abacon
{
class Sheet;

/// Texts in cells that repeat the name of their sheet.
namespace SheetNameFields
{
/// The same text, or a copy that has the sheet's present name.
QSharedPointer<QTextDocument> updated(const QSharedPointer<QTextDocument> &text, const Sheet *sheet);
/// Writes the present name into all cells that repeat it.
void update(Sheet *sheet);
}
}
