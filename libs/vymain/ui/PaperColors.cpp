// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PaperColors.h"

const QPalette &paperColors()
{
    static const QPalette paper = [] {
        QPalette colors(QColor(239, 239, 239)); // all others follow from that of buttons
        colors.setColor(QPalette::Window, Qt::white);
        return colors;
    }();
    return paper;
}
