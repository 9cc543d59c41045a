// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Number.h"

#include <QString>

#include <optional>

namespace Orvanta::Abacon::Functions
{
/// Converts between units of the same kind, such as "km" and "mi"; nothing if there is no such way.
std::optional<Number> convertUnit(Number number, const QString &from, const QString &to);
}
