// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyDockFactoryBase.h"

#include <QPointer>

// Declares a dock factory that keeps what it needs to build its widget later, whenever
// `createDockWidget()` is called.
class VyCanvasController;

/// The tool box of a canvas.
class PELLETUI_EXPORT VyModeBoxFactory : public VyDockFactoryBase
{
public:
    VyModeBoxFactory(VyCanvasController *controller, const QString &application, const QString &title);
    ~VyModeBoxFactory() override;

    QString id() const override;
    DockPosition defaultDockPosition() const override;
    QDockWidget *createDockWidget() override;

private:
    // Not owned; it turns null when the controller is deleted.
    QPointer<VyCanvasController> m_controller;
    QString m_application;
    QString m_title;
};
