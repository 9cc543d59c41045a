// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportPropertiesButton.h"

#include <KLocalizedString>

#include <QPainter>

// Paints a check box as a plain square outline in half-transparent text colour and fills it while
// checked; toggling stays with QCheckBox.
ReportPropertiesButton::ReportPropertiesButton(QWidget *parent)
    : QCheckBox(parent)
{
    setAccessibleName(i18n("Report properties"));
    setWhatsThis(i18n("A button that allows a report's surface to be selected, allowing its properties to be seen."));
}

void ReportPropertiesButton::paintEvent(QPaintEvent *)
{
    QColor color = palette().color(QPalette::WindowText);
    color.setAlpha(120);
    QPainter painter(this);
    painter.setPen(QPen(color, 2, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    // In a widget 20 pixels wide, the outline runs from 3 to 16 and the filling covers 6 to 13.
    painter.drawRect(rect().adjusted(3, 3, -4, -4));
    if (isChecked())
        painter.fillRect(rect().adjusted(6, 6, -6, -6), color);
}
