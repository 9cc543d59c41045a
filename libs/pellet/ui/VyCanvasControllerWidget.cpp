// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCanvasControllerWidget.h"

#include <KActionCollection>

// Associates the scroll area with the view's action collection; without a collection it is a plain
// controller.
VyCanvasControllerWidget::VyCanvasControllerWidget(KActionCollection *actions, QWidget *parent)
    : VyCanvasController(parent)
{
    if (actions)
        actions->addAssociatedWidget(this);
}
