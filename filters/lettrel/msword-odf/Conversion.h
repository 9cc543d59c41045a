// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>
#include <Word97.h>

/// Word's numbers as the values of ODF attributes. Unknown numbers become the most common value.
namespace Conversion
{
/// A name that an ODF document may use for a style.
QString escapeStyleName(QString name);

/// "#RRGGBB".
QString colorText(quint32 color);
/// One of the sixteen colours that Word counts.
QString color(int number, int defaultColor = -1, bool defaultWhite = false);

/// Black or white, whatever can be read on the background.
QString contrastingColor(const QString &background);
/// The colour in which text of automatic colour appears on a shading.
QString automaticFontColor(const WordBin::Word97::SHD &shading, const QString &background, const QString &fontColor = QString());
/// Empty when the shading leaves the background as it is.
QString shadingColor(const WordBin::Word97::SHD &shading, const QString &background, const QString &fontColor = QString());

QString setBorderAttributes(const WordBin::Word97::BRC &border);
/// The three widths of a double line; empty for others.
QString borderLineWidths(const WordBin::Word97::BRC &border);
/// The suite's own name for a line that ODF can't express; empty for others.
QString borderOrvantaAttributes(const WordBin::Word97::BRC &border);

/// When a change or comment was made; empty for a time that was never noted.
QString timeText(quint32 stored);

/// What fills the space up to a tab stop; empty for nothing.
const char *tabLeader(int tlc);

QString noteNumber(int number, int nfc); ///< What the text shows for it.
const char *footnotePosition(int fpc);
const char *noteRestartScope(int rnc);

const char *horizontalPosition(int dxaAbs);
const char *horizontalRelation(int pcHorz); ///< Empty when the file doesn't tell.
const char *verticalPosition(int dyaAbs);
const char *verticalRelation(int pcVert); ///< Likewise.

constexpr double twipsToPoints(int twips) { return twips / 20.0; }
}
