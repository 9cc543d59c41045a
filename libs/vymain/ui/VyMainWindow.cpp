// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyMainWindow.h"

#include "VyDockerManager.h"
#include "VyPart.h"
#include "VyView.h"

#include <QPointer>
#include <VyComponentData.h>

struct VyMainWindow::Private
{
    QPointer<VyView> view;
    VyDockerManager *dockerManager = nullptr;
};

VyMainWindow::VyMainWindow(const VyComponentData &)
    : d(new Private)
{
    d->dockerManager = new VyDockerManager(this);
}

VyMainWindow::~VyMainWindow() = default;

bool VyMainWindow::openDocument(const QUrl &)
{
    return false;
}

void VyMainWindow::setPart(VyPart *part)
{
    d->view = part->createView(this);
    setCentralWidget(d->view);
}

VyView *VyMainWindow::activeView() const
{
    return d->view;
}

void VyMainWindow::setMaxRecentItems(int)
{
}

QDockWidget *VyMainWindow::createDockWidget(VyDockFactoryBase *)
{
    return nullptr;
}

QList<QDockWidget *> VyMainWindow::dockWidgets() const
{
    return {};
}

VyDockerManager *VyMainWindow::dockerManager() const
{
    return d->dockerManager;
}

bool VyMainWindow::queryClose()
{
    return true;
}
