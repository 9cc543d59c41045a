// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyColorPopupAction.h"

VyColorPopupAction::VyColorPopupAction(QObject *parent)
    : QWidgetAction(parent)
{
}

void VyColorPopupAction::setCurrentColor(const QColor &color)
{
    m_color = color;
}
