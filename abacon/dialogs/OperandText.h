// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

/// What people type as an operand of a condition or a rule: a constant or, after "=", a formula.
namespace Orvanta::Abacon
{
class Cell;
class Selection;
class Value;

namespace OperandText
{
/// For which of the marked cells a formula is typed; for the others it moves along.
Cell firstCell(const Selection &selection);
bool isFormula(const QString &text);
/// Tells the user if the text begins as a formula but is none.
bool isSound(const QString &text, const Cell &cell);
/// The formula without "="; of a constant what stands for it beside another formula.
QString expression(const QString &text, const Value &constant, const Cell &cell);
}
}
