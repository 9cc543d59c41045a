// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyToolSelection.h"

VyToolSelection::VyToolSelection(QObject *parent)
    : QObject(parent)
{
}

bool VyToolSelection::hasSelection()
{
    return true;
}
