// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "WorkPackageSettings.h"

#include <QDateTime>
#include <QMap>
#include <QStringList>
#include <QUrl>

namespace Mondrel
{
class Project;
class Task;

/// A work package that came back, on its way into the project. What it holds goes with it.
struct MONDRELKERNEL_EXPORT Package {
    Package() = default;
    ~Package();
    Package(const Package &) = delete;
    Package &operator=(const Package &) = delete;

    QUrl url;
    QString checksum; ///< Of its file; another package may take that place.
    Project *project = nullptr; ///< With one task; the package has a reference to it.
    QDateTime timeTag;
    QString ownerId, ownerName;
    WorkPackageSettings settings;
    Task *task = nullptr;
    QMap<QString, QUrl> documents; ///< From the temporary file to the document's URL.
    QStringList missingDocuments; ///< They should have come with it.
    bool isOvertaken = false; ///< A later one of the same owner has been merged.
};
}
