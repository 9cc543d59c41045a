// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ThemeColor.h"

#include <QColor>
#include <QHash>
#include <QList>
#include <QMap>
#include <QSharedPointer>
#include <VyGenStyle.h>

class QXmlStreamAttributes;
class VyGenStyles;

namespace REVAZIV
{
class DrawingMLColorSchemeItemBase
{
public:
    virtual ~DrawingMLColorSchemeItemBase() = default;
    virtual QColor value() const = 0;
};

/**
 * The colours that a document's theme names: dk1, lt1, dk2, lt2, accent1 to accent6, hlink, folHlink.
 *
 * tx1, bg1, tx2 and bg2 answer as dk1, lt1, dk2 and lt2, since documents without a colour map use them so.
 */
class DrawingMLColorScheme
{
public:
    /// Null when the scheme has no such colour.
    DrawingMLColorSchemeItemBase *value(const QString &name) const;
    void insert(const QString &name, const QSharedPointer<DrawingMLColorSchemeItemBase> &item);

private:
    QHash<QString, QSharedPointer<DrawingMLColorSchemeItemBase>> m_items;
};

class DrawingMLFillBase
{
public:
    virtual ~DrawingMLFillBase() = default;
    /// `placeholder` is the colour that the shape gives for the theme's own placeholder.
    virtual void writeStyles(VyGenStyles &styles, VyGenStyle *target, const QColor &placeholder) = 0;
};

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
        QList<VyGenStyle> lineStyles;
        QMap<int, QPair<DrawingMLShadow, ThemeColor>> shadows; // by the number of the effects that they belong to, from 1
    } formatScheme;
    struct {
        DrawingMLFonts major, minor;
    } fontScheme;

    /// Text may name a font of the theme instead of one of its own: "+mj-lt", "+mn-lt".
    QString fontFamily(const QString &typeface) const;
};
}
