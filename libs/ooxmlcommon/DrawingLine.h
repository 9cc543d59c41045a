// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DrawingFill.h"
#include "LineDash.h"

#include <optional>

namespace REVAZIV
{
/**
 * A line as shapes, themes, cells and charts describe it, with all that OpenDocument can say, too.
 *
 * What it doesn't say is left to what stands behind it.
 */
class DrawingLine
{
public:
    /// Reads the line that the reader stands on, whatever its element is called, to its end.
    static DrawingLine read(QXmlStreamReader &reader, const DrawingMLColorScheme &scheme, const QMap<QString, QString> &colorMap = {});

    bool hasFill() const { return m_fill.has_value(); } ///< If only to say that it has none.
    bool isNone() const { return m_fill && m_fill->isNone(); }
    std::optional<double> width() const { return m_width; } ///< Points.
    QColor color(const QColor &placeholder = QColor()) const { return m_fill ? m_fill->color(placeholder) : QColor(); }
    LineDash dash() const { return m_dash.value_or(LineDash()); }

    void write(VyGenStyle &style, VyGenStyles &styles, const QColor &placeholder = QColor()) const;
    /// Writes what follows the line's width once more, with what only the theme's line says: now the style has its width.
    void writeDashes(VyGenStyle &style, VyGenStyles &styles, const DrawingLine &ofTheme) const;

private:
    struct End {
        QString type, width;
    };
    void writeScaled(VyGenStyle &style, VyGenStyles &styles) const;

    std::optional<DrawingFill> m_fill;
    std::optional<double> m_width;
    std::optional<LineDash> m_dash;
    std::optional<End> m_start, m_end;
    QString m_cap, m_join;
};
}
