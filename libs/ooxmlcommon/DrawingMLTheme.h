// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DrawingLine.h"

#include <QList>

class QXmlStreamAttributes;

namespace REVAZIV
{
/// What a shape casts on the page below it.
class DrawingMLShadow
{
public:
    DrawingMLShadow() = default;
    explicit DrawingMLShadow(const QXmlStreamAttributes &outerShdw);
    void writeStyles(VyGenStyle &target, const QColor &color) const; ///< No shadow is seen without a colour.

private:
    qreal m_x = 0, m_y = 0, m_blur = 0; ///< Centimetres.
};

/// What a theme has for headings, or for all other text.
struct DrawingMLFonts {
    QString latin, asian, complex; ///< The last two are often left to the language of the document.
    QHash<QString, QString> byScript; ///< "Jpan" to a font.

    QString forLanguage(const QString &code) const;
};

struct DrawingMLTheme {
    DrawingMLColorScheme colorScheme;
    struct {
        QMap<int, QSharedPointer<DrawingMLFillBase>> fillStyles; // from 1; those of backgrounds from 1001
        QList<DrawingLine> lineStyles;
        QMap<int, QPair<DrawingMLShadow, ThemeColor>> shadows; // by the number of the effects that they belong to, from 1
    } formatScheme;
    struct {
        DrawingMLFonts major, minor;
    } fontScheme;

    /// Text may name a font of the theme instead of one of its own: "+mj-lt", "+mn-lt".
    QString fontFamily(const QString &typeface) const;
};
}
