// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QString>
#include <VyGenStyle.h>

class VyGenStyles;

/// Turns number-format codes such as "#,##0;[Red]-#,##0" into ODF data styles.
namespace NumberFormatConverter
{
/// What `convert` answers for a code that asks for no number style: "General", for one, or an unreadable one.
constexpr VyGenStyle::Type noNumberStyle = VyGenStyle::ParagraphAutoStyle;

/// How the code of the usual date begins, which readers show in the order of their country. Dates that people make up have small letters.
constexpr QLatin1String usualDate("M/D/YYYY", 8);

/**
 * The last section of the code becomes the style itself; those before it go into `styles` and are mapped to
 * by their conditions. Without `styles` only the last section is converted.
 */
VyGenStyle convert(const QString &code, VyGenStyles *styles, int startKind = noNumberStyle);

bool isDateFormat(const QString &code);

/// A colour as codes name it: "Red", "Color10".
QColor colorFromName(const QString &name);
}
