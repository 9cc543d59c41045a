// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportPropertiesButton.h"

#include <KLocalizedString>

#include <QPainter>

ReportPropertiesButton::ReportPropertiesButton(QWidget *parent)
    : QCheckBox(parent)
{
    setFixedSize(19, 22);
    setAccessibleName(i18n("Report properties"));
    setWhatsThis(i18n("A button that allows a report's surface to be selected, allowing its properties to be seen."));
}

void ReportPropertiesButton::paintEvent(QPaintEvent *)
{
    QColor color = palette().color(QPalette::WindowText);
    color.setAlpha(120);
    QPainter painter(this);
    painter.setPen(QPen(color, 2, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    painter.drawRect(QRect(QPoint(4, 4), QPoint(width() - 5, height() - 5)));
    if (isChecked())
        painter.fillRect(QRect(QPoint(7, 7), QPoint(width() - 8, height() - 8)), color);
}
