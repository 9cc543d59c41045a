// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <LineDash.h>
#include <QString>

/// What the texts in the attributes of VML mean. Text that is no number counts as 0.
namespace REVAZIV::Vml
{
constexpr int heightOfText = 503316480; ///< What lies behind the text has this much taken off its height.

QString withLeadingZero(const QString &number); ///< ".5" is 0.5.
QString lineWidth(const QString &width); ///< With its unit; the file may leave out that of EMU.
double points(const QString &length);
QString inPoints(double value); ///< With the unit.
bool isLength(const QString &length); ///< Neither empty nor "auto" nor a share of something else.
double percentOf(const QString &fraction); ///< ".5" and "32768f" are 50.
double degrees(const QString &angle); ///< "90" and "5898240fd" are 90.
inline bool isFalse(const QString &flag) { return flag == "f" || flag == "false"; }

/// Of a line: "shortDash", "1 1".
LineDash dash(const QString &style);

/// A path in the words of ODF; the equations it needs are appended to `equations`.
QString enhancedPath(const QString &path, QString &equations);
/// An operand of a formula in the words of ODF: a number, "#1" (an adjust value), "@1" (another formula) or a name.
QString operand(const QString &word);
/// The formula of a v:f in the words of ODF, empty for one that nobody knows.
QString formula(const QString &equation);
QString equation(const QString &name, const QString &formula); ///< As markup.
}
