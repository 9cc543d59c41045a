// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyRuler.h"

#include "VyViewConverter.h"

#include <QLocale>
#include <QPainter>

namespace
{
/// How the marks of a unit lie.
struct Scale {
    VyUnit::Type unit;
    double mark; // how much of the unit lies between two of them
    int longerMark; // every how many marks
    int numberedMark;
};
constexpr Scale scales[] = {
    {VyUnit::Millimeter, 1, 5, 10},
    {VyUnit::Centimeter, 0.1, 5, 10},
    {VyUnit::Decimeter, 0.01, 5, 10},
    {VyUnit::Inch, 0.125, 4, 8},
    {VyUnit::Pica, 1, 3, 6},
    {VyUnit::Cicero, 1, 3, 6},
    {VyUnit::Point, 10, 5, 10},
    {VyUnit::Pixel, 10, 5, 10},
};
constexpr int longerMarkExtent = 6;
constexpr int markExtent = 3;
constexpr qreal closestMarks = 3; // pixels; between closer ones only the next longer kind is shown

const Scale &scaleOf(const VyUnit &unit)
{
    return *std::find_if(std::begin(scales), std::end(scales), [&](const Scale &scale) { return scale.unit == unit.type(); });
}
}

VyRuler::VyRuler(QWidget *parent, Qt::Orientation orientation, const VyViewConverter *converter)
    : KRuler(orientation, parent)
    , m_converter(converter)
{
    setOrientation(orientation);
    QFont small = font();
    small.setPointSizeF(small.pointSizeF() * 0.8);
    setFont(small);
    const int thickness = fontMetrics().ascent() + longerMarkExtent;
    orientation == Qt::Horizontal ? setFixedHeight(thickness) : setFixedWidth(thickness);
}

void VyRuler::setUnit(const VyUnit &unit)
{
    m_unit = unit;
    update();
}

void VyRuler::setRulerLength(qreal pixels)
{
    setLength(qRound(pixels));
    update();
}

void VyRuler::paintEvent(QPaintEvent *)
{
    const Scale &scale = scaleOf(m_unit);
    const bool isUpright = orientation() == Qt::Vertical;
    const qreal markPoints = m_unit.fromUserValue(scale.mark);
    const qreal distance = isUpright ? m_converter->documentToViewY(markPoints) : m_converter->documentToViewX(markPoints);
    const int thickness = isUpright ? width() : height();
    const int step = distance >= closestMarks ? 1 : (distance * scale.longerMark >= closestMarks ? scale.longerMark : scale.numberedMark);

    // Where numbers would touch each other, only some are written.
    const int numberWidth = fontMetrics().horizontalAdvance("0000");
    int numberedMark = scale.numberedMark;
    while (numberedMark * distance < numberWidth)
        numberedMark *= 2;

    QPainter painter(this);
    painter.setPen(palette().color(QPalette::WindowText));
    for (int mark = 0; mark * distance <= length(); mark += step) {
        const int place = qRound(mark * distance);
        const bool isNumbered = mark % numberedMark == 0;
        const int extent = isNumbered ? thickness : (mark % scale.longerMark == 0 ? longerMarkExtent : markExtent);
        if (isUpright)
            painter.drawLine(thickness - extent, place, thickness, place);
        else
            painter.drawLine(place, thickness - extent, place, thickness);
        if (!isNumbered || mark == 0)
            continue;

        // Beside its mark, before the smaller ones; in an upright ruler it is read from the right.
        const QString number = QLocale().toString(mark * scale.mark);
        painter.save();
        painter.translate(isUpright ? QPoint(0, place) : QPoint(place, 0));
        painter.rotate(isUpright ? -90 : 0);
        painter.drawText(3, fontMetrics().ascent(), number);
        painter.restore();
    }
}
