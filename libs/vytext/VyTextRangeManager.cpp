// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyTextRangeManager.h"

// Passes the parent to QObject, which deletes the object with it.
VyTextRangeManager::VyTextRangeManager(QObject *parent)
    : QObject(parent)
{
}

VyTextRangeManager::~VyTextRangeManager() = default;
