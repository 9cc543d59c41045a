// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SettingsFile.h"

#include <KLocalizedString>
#include <QDir>
#include <QStandardPaths>
#include <QTemporaryFile>
#include <VyAsk.h>

// Finds out by trial whether settings can be written: a block goes into a temporary file in their
// folder, which disappears on return. Both ways of saving ask first and give up with false if that
// fails.
bool SettingsFile::hasRoom()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation);
    QTemporaryFile attempt(folder + "/room-XXXXXX");
    const QByteArray block(4096, ' '); // the least that a file takes
    // The folder has to exist before the file; flush() hands the buffered block to the system,
    // where a full disk shows.
    return QDir().mkpath(folder) && attempt.open() && attempt.write(block) == block.size() && attempt.flush();
}

bool SettingsFile::checkRoom(QWidget *parent)
{
    const bool isThere = hasRoom();
    if (!isThere)
        VyAsk::tell(VyAsk::Error, i18n("The settings cannot be saved: there is no room left on the disk."), parent);
    return isThere;
}

bool SettingsFile::sync()
{
    return hasRoom() && KConfig::sync();
}

// False keeps KConfigSkeleton's save() from going on to write the file.
bool SettingsSkeleton::usrSave()
{
    return SettingsFile::hasRoom();
}
