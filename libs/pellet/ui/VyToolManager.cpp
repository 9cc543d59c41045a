// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyToolManager.h"

#include "CanvasTools.h"
#include "VyCanvasBase.h"
#include "VyCanvasController.h"
#include "VyShapeController.h"
#include "VyToolProxy.h"

#include <algorithm>
#include <QApplication>
#include <QTimer>

struct VyToolManager::Private {
    QList<VyCanvasController *> controllers; // the one last used comes first

    VyCanvasController *lastUsedIn(const QWidget *window) const
    {
        const auto isThere = [window](const VyCanvasController *controller) { return controller->canvas() && controller->window() == window; };
        const auto found = std::find_if(controllers.begin(), controllers.end(), isThere);
        return found == controllers.end() ? nullptr : *found;
    }
};

VyToolManager *VyToolManager::instance()
{
    static VyToolManager manager;
    return &manager;
}

VyToolManager::VyToolManager()
    : d(new Private)
{
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *, QWidget *now) { followFocus(now); });
}

VyToolManager::~VyToolManager() = default;

// ---- Canvases

void VyToolManager::addController(VyCanvasController *controller)
{
    if (!controller || !controller->canvas() || d->controllers.contains(controller))
        return;
    d->controllers.append(controller);
    connect(controller, &QObject::destroyed, this, [this, controller] { d->controllers.removeOne(controller); });
    controller->canvas()->toolProxy()->reopen()->switchTo(interactionToolId);
    // Later, since the view around it is still being built.
    QTimer::singleShot(0, controller, [this, controller] {
        if (!d->controllers.contains(controller))
            return;
        if (controller->isAncestorOf(QApplication::focusWidget()))
            d->controllers.move(d->controllers.indexOf(controller), 0);
        if (d->lastUsedIn(controller->window()) == controller)
            introduce(controller);
    });
}

void VyToolManager::removeCanvasController(VyCanvasController *controller)
{
    if (!d->controllers.contains(controller))
        return;
    disconnect(controller, nullptr, this, nullptr);
    const bool wasInUse = d->lastUsedIn(controller->window()) == controller;
    d->controllers.removeOne(controller);
    VyToolProxy *proxy = controller->canvas() ? controller->canvas()->toolProxy() : nullptr;
    if (proxy)
        proxy->tools()->close();

    // The observers let go of the canvas while it and its tools are still there.
    VyCanvasController *next = d->lastUsedIn(controller->window());
    if (wasInUse && next)
        introduce(next);
    else if (wasInUse)
        emit changedCanvas(nullptr);
    if (proxy)
        proxy->closeTools();
}

void VyToolManager::followFocus(const QWidget *widget)
{
    const auto holdsIt = [widget](const VyCanvasController *controller) { return controller->canvas() && controller->isAncestorOf(widget); };
    const auto found = std::find_if(d->controllers.begin(), d->controllers.end(), holdsIt);
    if (found == d->controllers.end())
        return;
    VyCanvasController *controller = *found;
    const bool isNew = d->lastUsedIn(widget->window()) != controller;
    d->controllers.move(int(found - d->controllers.begin()), 0);
    if (isNew)
        introduce(controller);
}

void VyToolManager::introduce(VyCanvasController *controller)
{
    emit changedCanvas(controller->canvas());
    controller->canvas()->toolProxy()->announceTool(); // the observers have the canvas now
}

void VyToolManager::updateShapeControllerBase(VyShapeBasedDocumentBase *base, VyCanvasController *controller)
{
    if (controller && controller->canvas())
        controller->canvas()->shapeController()->setShapeControllerBase(base);
}

// ---- Tools

void VyToolManager::registerTools(KActionCollection *actions, VyCanvasController *controller)
{
    if (!controller || !controller->canvas())
        return;
    if (CanvasTools *tools = controller->canvas()->toolProxy()->tools())
        tools->addActionsTo(actions);
}

void VyToolManager::addMissingTools()
{
    for (const VyCanvasController *controller : qAsConst(d->controllers)) {
        if (controller->canvas())
            controller->canvas()->toolProxy()->tools()->createMissing();
    }
}

VyToolBase *VyToolManager::toolById(VyCanvasBase *canvas, const QString &id) const
{
    CanvasTools *tools = canvas && canvas->toolProxy() ? canvas->toolProxy()->tools() : nullptr;
    return tools ? tools->tool(id) : nullptr;
}

void VyToolManager::switchToolRequested(const QString &id, VyCanvasController *controller)
{
    if (!controller && !d->controllers.isEmpty())
        controller = d->controllers.first();
    if (!controller || !controller->canvas())
        return;
    if (CanvasTools *tools = controller->canvas()->toolProxy()->tools())
        tools->switchTo(id);
}
