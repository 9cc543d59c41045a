// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <DrawingMLTheme.h>
#include <optional>
#include <ParagraphBulletProperties.h>
#include <QMap>
#include <QStringList>
#include <VyGenStyle.h>

/// What one place of a presentation says about the text levels 1 to 9. Only what it says itself counts.
struct PptxTextLevels {
    QMap<int, VyGenStyle> paragraphStyles, textStyles;
    QMap<int, REVAZIV::ThemeColor> textColors, bulletColors; ///< As the part names them: a layout may call others so.
    QMap<int, REVAZIV::Utils::ParagraphBulletProperties> listStyles;
};

/// Lengths in EMU, the rotation in 60000ths of a degree.
struct PptxShapeProperties {
    qint64 x = 0, y = 0;
    int width = -1, height = -1;
    int rot = 0;
};

/// How text lies in its shape; what is empty or false was not said.
struct PptxBodyProperties {
    QString anchor, leftInset, rightInset, topInset, bottomInset, wrap, direction, columns, columnGap, centered;
    bool autoFit = false, shapeFitsText = false;
};

/// What shapes take over from a placeholder on their layout or master.
struct PptxPlaceholder {
    std::optional<PptxShapeProperties> position;
    QString presetShape, customPath, customEquations, customTextAreas;
    VyGenStyle graphicStyle{VyGenStyle::GraphicAutoStyle, "graphic"};
    PptxBodyProperties body;
    PptxTextLevels text;
};

/// What a part paints behind its shapes, with colours as the part names them. Its own pictures are not among it.
struct PptxBackground {
    REVAZIV::DrawingFill fill; ///< Its own,
    QSharedPointer<REVAZIV::DrawingMLFillBase> ofTheme; ///< or one of the theme, which takes this colour:
    REVAZIV::ThemeColor color;
};

/// What the parts based on a slide layout, a slide master or the notes master take over from it.
class PptxSlideProperties
{
public:
    /// By type and by index; the first placeholder of a type stands for it.
    void addPlaceholder(const QString &type, const QString &index, const PptxPlaceholder &placeholder);
    /// Null when there is none.
    const PptxPlaceholder *placeholder(const QString &type, const QString &index) const;

    REVAZIV::DrawingMLTheme theme;
    QMap<QString, QString> schemeColorMap;
    bool mapOverridden = false; ///< A layout that gives the theme's colours other names than its master.
    std::optional<PptxBackground> background;
    VyGenStyle pageStyle{VyGenStyle::DrawingPageAutoStyle, "drawing-page"};
    QMap<QString, PptxTextLevels> textStyles; ///< Of a master, for "title", "body" and "other" text.

    // Of a layout
    QString masterPath, styleName;
    QStringList layoutFrames; ///< Its shapes that slides repeat.

private:
    QMap<QString, PptxPlaceholder> m_placeholders;
};
