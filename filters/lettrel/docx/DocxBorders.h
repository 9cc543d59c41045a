// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QMap>
#include <QString>

class VyGenStyle;

/// The lines around a paragraph, a page or the drawings of a run.
struct DocxBorders {
    enum Side {
        Top,
        Left,
        Bottom,
        Right,
    };
    struct SideNames {
        Side side;
        const char *element, *margin, *padding, *border;
    };
    static constexpr SideNames sides[] = {
        {Top, "w:top", "fo:margin-top", "fo:padding-top", "fo:border-top"},
        {Left, "w:left", "fo:margin-left", "fo:padding-left", "fo:border-left"},
        {Bottom, "w:bottom", "fo:margin-bottom", "fo:padding-bottom", "fo:border-bottom"},
        {Right, "w:right", "fo:margin-right", "fo:padding-right", "fo:border-right"},
    };

    QMap<Side, QString> lines; ///< As ODF writes them.
    QMap<Side, qreal> paddings; ///< Points.

    void applyTo(VyGenStyle &style) const;
};
