// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDockerManager.h"

#include "WindowDocks.h"

#include <KLocalizedString>
#include <QDockWidget>
#include <QMainWindow>
#include <QPointer>
#include <QScrollArea>
#include <QVBoxLayout>
#include <VyCanvasBase.h>
#include <VyToolBase.h>
#include <VyToolManager.h>
#include <VyToolProxy.h>

// Keeps a dock widget filled with the option widgets of the tool in use. WindowDocks announces a
// canvas, follow() then listens to the tool proxy of that canvas, and a tool change there makes
// showOptions() rebuild the content. The dock is made late and can be gone again, so `dock` is
// checked before use.
struct VyDockerManager::Private {
    WindowDocks *docks = nullptr;
    VyCanvasBase *canvas = nullptr;
    QMetaObject::Connection toolChanges;
    QPointer<QDockWidget> dock; // made for the first tool that has options
    bool isWanted = true;
};

VyDockerManager::VyDockerManager(QMainWindow *window, WindowDocks *docks)
    : QObject(window)
    , d(new Private)
{
    d->docks = docks;
    connect(docks, &WindowDocks::canvasChanged, this, &VyDockerManager::follow);
}

VyDockerManager::~VyDockerManager() = default;

void VyDockerManager::removeToolOptionsDocker()
{
    // Keeps a later tool change from making the dock anew; the QPointer turns null with the
    // delete.
    d->isWanted = false;
    delete d->dock;
}

void VyDockerManager::follow(VyCanvasBase *canvas)
{
    // The former canvas must no longer fill the dock. At the first call there is no connection
    // yet, and this does nothing.
    disconnect(d->toolChanges);
    d->canvas = canvas;
    if (canvas && canvas->toolProxy())
        d->toolChanges = connect(canvas->toolProxy(), &VyToolProxy::toolChanged, this, &VyDockerManager::showOptions);
    else if (d->dock)
        d->dock->setWidget(nullptr);
}

void VyDockerManager::showOptions(const QString &toolId)
{
    VyToolBase *tool = VyToolManager::instance()->toolById(d->canvas, toolId);
    if (!d->isWanted || !tool)
        return;
    const QList<QWidget *> options = tool->createOptionWidgets();
    if (!d->dock) {
        // A tool without options brings up no dock, but leaves an existing one with an empty page.
        if (options.isEmpty())
            return;
        d->dock = new QDockWidget(i18n("Tool Options"));
        d->dock->setObjectName("ToolOptions");
        d->docks->add(d->dock, Qt::RightDockWidgetArea);
    }

    auto *page = new QWidget;
    auto *layout = new QVBoxLayout(page);
    for (QWidget *option : options)
        layout->addWidget(option);
    layout->addStretch();
    auto *area = new QScrollArea;
    area->setWidgetResizable(true);
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus); // whoever clicks a button there goes on typing
    area->setWidget(page);
    // setWidget() doesn't delete the former page, so it goes here. In a new dock this is null,
    // which delete accepts.
    delete d->dock->widget();
    d->dock->setWidget(area);
}
