// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DrawingMLColorScheme.h"
#include "Gradient.h"
#include "Hatching.h"
#include "ThemeColor.h"

class QXmlStreamReader;

namespace REVAZIV
{
class DrawingMLFillBase
{
public:
    virtual ~DrawingMLFillBase() = default;
    /// `placeholder` is the colour that the shape gives for the theme's own placeholder.
    virtual void writeStyles(VyGenStyles &styles, VyGenStyle *target, const QColor &placeholder) = 0;
};

/**
 * What shapes, lines, text and charts are filled with: nothing, a colour, a gradient or a pattern.
 *
 * Pictures are left to those who can copy them from the package.
 */
class DrawingFill : public DrawingMLFillBase
{
public:
    static bool isFillElement(const QStringRef &localName);
    /// Reads the fill element that the reader stands on, to its end. Documents may rename the theme's colours.
    static DrawingFill read(QXmlStreamReader &reader, const DrawingMLColorScheme &scheme, const QMap<QString, QString> &colorMap = {});

    bool isNone() const { return m_kind == None; }
    /// The same filling in a part that calls the theme's colours otherwise.
    DrawingFill renamed(const QMap<QString, QString> &colorMap) const;
    /// One for all, where there can be no other filling. Invalid for none, and where the file names none that is known.
    QColor color(const QColor &placeholder = QColor()) const;
    Gradient gradient(const QColor &placeholder = QColor()) const; ///< Null for other fillings.
    Hatching hatching(const QColor &placeholder = QColor()) const; ///< Null for other fillings.
    /// Changes nothing where the file names no colour that is known.
    void writeStyles(VyGenStyles &styles, VyGenStyle *target, const QColor &placeholder = QColor()) override;

private:
    enum Kind {
        Unknown,
        None,
        Solid,
        Fading,
        Patterned,
    };
    struct Color {
        double position; ///< In a gradient, percent.
        ThemeColor color;
    };
    void readColors(QXmlStreamReader &reader, const QMap<QString, QString> &colorMap, double position = 0);
    void readGradient(QXmlStreamReader &reader, const QMap<QString, QString> &colorMap);

    Kind m_kind = Unknown;
    DrawingMLColorScheme m_scheme;
    QVector<Color> m_colors; ///< Of a pattern: that of the lines, and the one behind them.
    Gradient m_direction; ///< Without colours.
    QString m_pattern;
};

/// All that a style may say about a filling, whatever kind it is.
inline constexpr const char *fillProperties[] = {"draw:fill", "draw:fill-color", "draw:fill-gradient-name", "draw:fill-hatch-name", "draw:fill-hatch-solid",
                                                 "draw:opacity", "draw:fill-image-name", "draw:opacity-name", "style:repeat",
                                                 "draw:fill-image-width", "draw:fill-image-height", "draw:fill-image-ref-point"};

/// What a style names to be filled with the picture at `path` in the document.
VyGenStyle pictureFilling(const QString &path);
}
