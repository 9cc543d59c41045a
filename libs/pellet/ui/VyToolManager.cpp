// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyToolManager.h"

#include "VyCanvasBase.h"
#include "VyCanvasController.h"
#include "VyShapeController.h"

#include <QPointer>

struct VyToolManager::Private
{
    QList<QPointer<VyCanvasController>> controllers;
};

VyToolManager *VyToolManager::instance()
{
    static VyToolManager manager;
    return &manager;
}

VyToolManager::VyToolManager()
    : d(new Private)
{
}

VyToolManager::~VyToolManager() = default;

void VyToolManager::addController(VyCanvasController *controller)
{
    if (controller && !d->controllers.contains(controller))
        d->controllers.append(controller);
}

void VyToolManager::removeCanvasController(VyCanvasController *controller)
{
    d->controllers.removeAll(controller);
}

void VyToolManager::registerTools(KActionCollection *, VyCanvasController *)
{
}

void VyToolManager::updateShapeControllerBase(VyShapeBasedDocumentBase *base, VyCanvasController *controller)
{
    if (controller && controller->canvas())
        controller->canvas()->shapeController()->setShapeControllerBase(base);
}

VyToolBase *VyToolManager::toolById(VyCanvasBase *, const QString &) const
{
    return nullptr;
}

void VyToolManager::switchToolRequested(const QString &, VyCanvasController *)
{
}
