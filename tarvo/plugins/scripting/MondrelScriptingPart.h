// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoscripting_export.h"

#include <VyScriptingPart.h>

/// Scripts in the menus of the planner's window.
class TARVOSCRIPTING_EXPORT MondrelScriptingPart : public VyScriptingPart
{
    Q_OBJECT
public:
    explicit MondrelScriptingPart(QObject *view);
};
