// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyInstallation.h"

#include <QCoreApplication>
#include <QDir>

// Resolves the plug-in and data folders against the folder of the running program and adds them to
// the library paths and to XDG_DATA_DIRS.
void VyInstallation::announce()
{
    const QDir programs(QCoreApplication::applicationDirPath());
    QCoreApplication::addLibraryPath(QDir::cleanPath(programs.filePath(ORVANTA_PLUGIN_FOLDER)));

    // If the variable is unset its defaults are written out, because setting it to our folder
    // alone would drop them.
    QStringList data = qEnvironmentVariable("XDG_DATA_DIRS", "/usr/local/share:/usr/share").split(':', Qt::SkipEmptyParts);
    const QString own = QDir::cleanPath(programs.filePath(ORVANTA_DATA_FOLDER));
    // A repeated call does not list the folder twice.
    if (data.contains(own) || !QFileInfo(own).isDir())
        return;
    data.prepend(own);
    qputenv("XDG_DATA_DIRS", QFile::encodeName(data.join(':')));
}
