// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDockerManager.h"

#include "VyMainWindow.h"

struct VyDockerManager::Private
{
};

VyDockerManager::VyDockerManager(VyMainWindow *window)
    : QObject(window)
    , d(new Private)
{
}

VyDockerManager::~VyDockerManager() = default;

void VyDockerManager::removeToolOptionsDocker()
{
}
