// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Duotone.h"

#include <QImage>

namespace REVAZIV
{
Duotone::Duotone(const QVector<QColor> &colors)
{
    if (!colors.isEmpty() && colors.first().isValid())
        m_dark = colors.first();
    if (colors.size() > 1 && colors.last().isValid())
        m_light = colors.last();
}

QImage Duotone::painted(const QImage &original) const
{
    QImage image = original.convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < image.height(); ++y) {
        QRgb *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const QRgb pixel = line[x];
            // Weights of the eye, in 24 bits after the point.
            const quint32 gray = (qRed(pixel) * 5036060u + qGreen(pixel) * 9886846u + qBlue(pixel) * 1920103u) >> 24;
            const double darkness = (255 - gray) / 255.0;
            const auto mixed = [&](int (QColor::*channel)() const) {
                return int((m_dark.*channel)() * darkness + (m_light.*channel)() * (1 - darkness));
            };
            line[x] = qRgba(mixed(&QColor::red), mixed(&QColor::green), mixed(&QColor::blue), qAlpha(pixel));
        }
    }
    return image;
}

QString Duotone::suffix() const
{
    return "_duotoned_" + m_dark.name().mid(1) + '_' + m_light.name().mid(1);
}
}
