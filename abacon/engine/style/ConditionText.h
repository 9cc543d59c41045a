// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Condition.h"
#include "abaconodf_export.h"

#include <QStringList>

#include <optional>

/// How files write the conditions of conditional styles and of validity rules.
namespace Orvanta::Abacon::ConditionText
{
/// Numbers and dates as bare digits, texts in quotes: what no locale can change.
ABACONODF_EXPORT QString constant(const Value &value);
/// Nothing when the text is no constant, but a reference or an expression.
std::optional<Value> readConstant(const QString &text);

QString quoted(const QString &text);

/// "<=" and the like; empty for what is no plain comparison.
QString sign(Conditional::Type comparison);
/// Takes a leading sign off `text`; None when there is none.
Conditional::Type takeSign(QString &text);

/// Splits outside quotes, references and parentheses.
ABACONODF_EXPORT QStringList arguments(const QString &text, QChar separator);
}
