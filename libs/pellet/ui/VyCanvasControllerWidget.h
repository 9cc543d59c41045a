// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyCanvasController.h"

class KActionCollection;

/// The scroll area of a view, where the shortcuts of all actions of that view work.
class PELLETUI_EXPORT VyCanvasControllerWidget : public VyCanvasController
{
    Q_OBJECT
public:
    VyCanvasControllerWidget(KActionCollection *actions, QWidget *parent);
};
