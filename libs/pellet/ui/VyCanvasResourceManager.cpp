// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCanvasResourceManager.h"

// Adds a typed getter with a default to the resources that the base class stores by key.
VyCanvasResourceManager::VyCanvasResourceManager(QObject *parent)
    : VyDocumentResourceManager(parent)
{
}

VyColor VyCanvasResourceManager::foregroundColor() const
{
    return hasResource(ForegroundColor) ? resource(ForegroundColor).value<VyColor>() : VyColor(Qt::black);
}
