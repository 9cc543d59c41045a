// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyModeBoxFactory.h"

#include "VyCanvasController.h"

#include <QDockWidget>

VyModeBoxFactory::VyModeBoxFactory(VyCanvasController *controller, const QString &application, const QString &title)
    : m_controller(controller)
    , m_application(application)
    , m_title(title)
{
}

VyModeBoxFactory::~VyModeBoxFactory() = default;

QString VyModeBoxFactory::id() const
{
    return QStringLiteral("ModeBox");
}

VyDockFactoryBase::DockPosition VyModeBoxFactory::defaultDockPosition() const
{
    return DockLeft;
}

QDockWidget *VyModeBoxFactory::createDockWidget()
{
    auto *dock = new QDockWidget(m_title);
    dock->setObjectName(id());
    return dock;
}
