// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyModeBoxFactory.h"

#include "ModeBox.h"
#include "VyCanvasController.h"

// Builds tool boxes on request and connects each to the canvas its controller has at that moment.
// A box made while the controller has no canvas gets null.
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
    auto *box = new ModeBox(m_application, m_title);
    box->setObjectName(id());
    // Empty if none was given or the controller has been deleted since; the box then starts
    // without a call to `setCanvas()`.
    if (m_controller)
        box->setCanvas(m_controller->canvas());
    return box;
}
