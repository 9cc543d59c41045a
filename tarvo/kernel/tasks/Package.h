// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "WorkPackageSettings.h"

#include <QDateTime>
#include <QMap>
#include <QUrl>

namespace Mondrel
{
class Project;
class Task;

/// A work package that came back, on its way into the project. It owns nothing.
struct Package {
    QUrl url;
    Project *project = nullptr;
    QDateTime timeTag;
    QString ownerId, ownerName;
    WorkPackageSettings settings;
    Task *task = nullptr;
    Task *toTask = nullptr;
    QMap<QString, QUrl> documents; ///< From the temporary file to the document's URL.
};
}
