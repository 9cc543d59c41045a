// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLTheme.h"

#include "Units.h"

#include <cmath>
#include <QXmlStreamAttributes>

namespace REVAZIV
{
// Turns a theme's effects and font names into what a document needs. A shadow comes as an angle
// and a distance and is kept as offsets: 90 degrees, counted clockwise from the right, puts it
// straight below. Its colour arrives only with writeStyles(). Fonts are found by language or by
// the theme's short names.
DrawingMLShadow::DrawingMLShadow(const QXmlStreamAttributes &outerShdw)
{
    const qreal direction = outerShdw.value("dir").toDouble() / degree * M_PI / 180;
    const qreal distance = outerShdw.value("dist").toDouble() / emuPerCm;
    m_blur = outerShdw.value("blurRad").toDouble() / emuPerCm;
    m_x = std::cos(direction) * distance;
    m_y = std::sin(direction) * distance;
}

void DrawingMLShadow::writeStyles(VyGenStyle &target, const QColor &color) const
{
    const auto centimetres = [](qreal length) { return QString::number(length, 'f', 6) + "cm"; };
    target.addProperty("draw:shadow-offset-x", centimetres(m_x));
    target.addProperty("draw:shadow-offset-y", centimetres(m_y));
    // The offsets are written even without a colour, but neither the blur nor anything that makes
    // the shadow visible.
    if (!color.isValid())
        return;
    if (m_blur > 0)
        target.addProperty("loext:shadow-blur", centimetres(m_blur));
    target.addProperty("draw:shadow", "visible");
    target.addProperty("draw:shadow-color", color.name());
    if (color.alpha() < 255)
        target.addProperty("draw:shadow-opacity", QString::number(qRound(color.alphaF() * 100)) + '%');
}

// The whole code is tried first, because zh-CN and zh-TW differ in script. Otherwise the part
// before the hyphen decides: ja-JP is found as ja and gives the font for "Jpan".
QString DrawingMLFonts::forLanguage(const QString &code) const
{
    // clang-format off
    static const QHash<QString, QString> scripts = {{"ja", "Jpan"}, {"ko", "Hang"}, {"zh-CN", "Hans"}, {"zh-SG", "Hans"}, {"zh-TW", "Hant"}, {"zh-HK", "Hant"},
                                                    {"ar", "Arab"}, {"fa", "Arab"}, {"he", "Hebr"},    {"th", "Thai"},    {"hi", "Deva"}};
    // clang-format on
    return byScript.value(scripts.value(code, scripts.value(code.section('-', 0, 0))));
}

QString DrawingMLTheme::fontFamily(const QString &typeface) const
{
    // Only the start is compared, so whatever follows "+mj" leads to the latin font for headings.
    // Other names come back unchanged.
    if (typeface.startsWith("+mj"))
        return fontScheme.major.latin;
    return typeface.startsWith("+mn") ? fontScheme.minor.latin : typeface;
}
}
