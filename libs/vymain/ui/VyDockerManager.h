// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <memory>
#include <QObject>

class VyMainWindow;

/// Shows the options of the active tool in a dock widget of the window.
class VYMAINUI_EXPORT VyDockerManager : public QObject
{
    Q_OBJECT
public:
    explicit VyDockerManager(VyMainWindow *window);
    ~VyDockerManager() override;

    /// For views that show the options in a place of their own.
    void removeToolOptionsDocker();

private:
    struct Private;
    std::unique_ptr<Private> d;
};
