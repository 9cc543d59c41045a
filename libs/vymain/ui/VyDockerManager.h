// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <memory>
#include <QObject>

class QMainWindow;
class VyCanvasBase;
class WindowDocks;

/// Shows the options of the active tool in a dock widget of the window.
class VYMAINUI_EXPORT VyDockerManager : public QObject
{
    Q_OBJECT
public:
    VyDockerManager(QMainWindow *window, WindowDocks *docks);
    ~VyDockerManager() override;

    /// For views that show the options in a place of their own.
    void removeToolOptionsDocker();

private:
    void follow(VyCanvasBase *canvas);
    void showOptions(const QString &toolId);

    struct Private;
    std::unique_ptr<Private> d;
};
