// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QStringList>

class VyGenStyle;
class VyOdfStylesReader;
class VyXmlElement;

/**
 * What a file says of the look of cells beyond what is shown and edited here.
 *
 * A style keeps it as text, a line for each property of ODF: "fo:padding 2pt".
 */
namespace Orvanta::Abacon::KeptLook
{
/// The style element sets `font` for all scripts here; lines tell where the file has another one, or none.
QString load(const VyXmlElement &style, const VyOdfStylesReader &reader, const QString &font);
void write(const QString &look, bool mayUnderline, VyGenStyle &target);

/// What the look says of a property: "bottom" of "style:rotation-align".
QString value(const QString &look, const QString &property);
/// Whether another script has the same font as ours, or size …, though what is inherited gives it its own.
bool followsOurs(const QString &look, const char *fontProperty);
/// Without what gives other scripts this font.
QString withoutFont(const QString &look, const QString &font);
QString merged(const QString &inherited, const QString &own);
/// `fontProperties` are those that the style itself sets: "font-size".
QString changesTo(const QString &inherited, const QString &own, const QStringList &fontProperties);
QString withoutBorder(const QString &look, const QString &side);

/// "style:rotation-align" of a turned text whose file names no edge: frames lean as if it were the lower one.
constexpr char unsaidEdge[] = "unsaid";
/// "style:font-size-asian" of a style that sets one size for all scripts.
constexpr char asOurs[] = "=";

constexpr const char *sides[] = {"left", "right", "top", "bottom"};

/// A font family without the quotes that files put around it.
QString unquoted(const QString &family);
}
