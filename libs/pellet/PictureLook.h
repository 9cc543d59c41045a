// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <QMarginsF>
#include <QString>

/// What a document does to a picture when it shows it. The file itself stays whole, but nobody is to see the rest.
struct PELLET_EXPORT PictureLook {
    QMarginsF cut; ///< In points of the picture's own size.
    bool isMirrored = false; ///< Left and right.
    bool isUpsideDown = false;
    bool isGrey = false;

    /// As the graphic properties "fo:clip", "style:mirror" and "draw:color-mode" say it.
    static PictureLook read(const QString &clip, const QString &mirror, const QString &colorMode);
    bool isPlain() const { return cut.isNull() && !isMirrored && !isUpsideDown && !isGrey; }
    QString key() const; ///< Equal for equal looks; empty for a plain one.
};
