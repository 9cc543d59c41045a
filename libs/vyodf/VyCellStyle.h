// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyBorder.h"
#include "VyGenStyle.h"
#include "VyStyle.h"

#include <optional>
#include <QColor>
#include <QSharedPointer>

/// Frame, background and text of table cells.
class VYODF_EXPORT VyCellStyle : public VyStyle
{
public:
    enum Side {
        Left,
        Right,
        Top,
        Bottom,
        TopLeftToBottomRight,
        BottomLeftToTopRight,
    };

    static QSharedPointer<VyCellStyle> create();

    void setBorder(Side side, const VyBorder::BorderData &border) { m_borders[side] = border; }
    void setPadding(Side side, qreal points);
    void setBackgroundColor(const QColor &color) { m_background = color; }
    void setBackgroundOpacity(qreal opacity) { m_opacity = opacity; }
    void setVerticalAlign(const QString &odfValue) { m_verticalAlign = odfValue; }
    void setWritingMode(const QString &odfValue) { m_writingMode = odfValue; } ///< Lines that run up or down.
    /// Letters stay upright and stand below each other.
    void setGlyphOrientation(bool on) { m_glyphOrientation = on; }
    void setTextStyle(const VyGenStyle &style) { m_textStyle = style; }
    void setParagraphStyle(const VyGenStyle &style) { m_paragraphStyle = style; }
    /// Programs for presentations look for what a cell looks like in other places than those for text.
    void setOnSlide(bool on) { m_onSlide = on; }
    void setPicture(const QString &fillImage) { m_picture = fillImage; } ///< By its name. Only cells on slides can be filled with one.

protected:
    VyCellStyle();
    VyGenStyle toGenStyle() const override;
    QString baseName() const override;

private:
    void addSlideProperties(VyGenStyle &style) const;

    std::optional<VyBorder::BorderData> m_borders[6];
    std::optional<qreal> m_padding[4];
    QColor m_background;
    qreal m_opacity = 1;
    QString m_verticalAlign, m_writingMode, m_picture;
    bool m_glyphOrientation = false;
    bool m_onSlide = false;
    VyGenStyle m_textStyle;
    VyGenStyle m_paragraphStyle;
};
