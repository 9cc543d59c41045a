// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SvgPicture.h"

#include <QBuffer>
#include <QPainter>
#include <QSvgGenerator>

QByteArray svgPicture(const QSize &size, const QString &description, const std::function<bool(QPainter &painter)> &paint)
{
    QByteArray svg;
    QBuffer buffer(&svg);
    QSvgGenerator generator;
    generator.setOutputDevice(&buffer);
    generator.setResolution(96);
    generator.setSize(size);
    generator.setViewBox(QRect(QPoint(0, 0), size));
    generator.setTitle("Svg image");
    generator.setDescription(description);
    QPainter painter;
    if (!painter.begin(&generator) || !paint(painter))
        return QByteArray();
    painter.end();
    // Qt announces SVG 1.2, which books may not hold, and uses nothing of it but this attribute.
    return svg
        .replace("version=\"1.2\" baseProfile=\"tiny\"", "version=\"1.1\"")
        .replace(" vector-effect=\"none\"", "")
        .replace(" vector-effect=\"non-scaling-stroke\"", "");
}
