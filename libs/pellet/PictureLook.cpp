// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PictureLook.h"

#include <QRegularExpression>
#include <VyUnit.h>

// Reads three graphic properties into one value that can be compared by its key. A clip that is no
// "rect(...)" with exactly four sides leaves the cut at zero, and unknown words in the others
// leave their flags off.
PictureLook PictureLook::read(const QString &clip, const QString &mirror, const QString &colorMode)
{
    PictureLook look;
    static const QRegularExpression rect("^rect\\(([^)]*)\\)$");
    static const QRegularExpression gap("[\\s,]+");
    const QStringList sides = rect.match(clip.trimmed()).captured(1).split(gap, Qt::SkipEmptyParts);
    // "rect(1pt 2pt 3pt 4pt)" becomes left 4, top 1, right 2, bottom 3, the order that QMarginsF
    // takes.
    if (sides.size() == 4) // from the top around, as in style sheets
        look.cut = QMarginsF(VyUnit::parseValue(sides[3]), VyUnit::parseValue(sides[0]), VyUnit::parseValue(sides[1]), VyUnit::parseValue(sides[2]));
    const QStringList directions = mirror.split(' ', Qt::SkipEmptyParts);
    look.isMirrored = directions.contains("horizontal");
    look.isUpsideDown = directions.contains("vertical");
    look.isGrey = colorMode == "greyscale";
    return look;
}

QString PictureLook::key() const
{
    if (isPlain())
        return QString();
    // That cut, mirrored left and right only, gives "4 1 2 3 100".
    return QString("%1 %2 %3 %4 %5%6%7").arg(cut.left()).arg(cut.top()).arg(cut.right()).arg(cut.bottom()).arg(isMirrored).arg(isUpsideDown).arg(isGrey);
}
