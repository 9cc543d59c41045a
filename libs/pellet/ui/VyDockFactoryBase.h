// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <QString>

class QDockWidget;

/// Makes one kind of dock widget, one for each window.
class PELLETUI_EXPORT VyDockFactoryBase
{
public:
    enum DockPosition {
        DockTop = 1,
        DockRight = 2,
        DockBottom = 3,
        DockLeft = 4,
    };

    virtual ~VyDockFactoryBase();

    virtual QString id() const = 0; ///< The name of the dock widget as an object, too.
    virtual DockPosition defaultDockPosition() const = 0;
    virtual QDockWidget *createDockWidget() = 0;
};
