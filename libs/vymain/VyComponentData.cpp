// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyComponentData.h"

#include <QCoreApplication>
#include <QDir>
#include <QDirIterator>
#include <QSet>
#include <QStandardPaths>

namespace
{
// Folders by type, relative to each data folder and ending with "/". File names are appended to
// them without a separator.
QHash<QByteArray, QString> &resourceFolders()
{
    static QHash<QByteArray, QString> folders{
        {"data", "/"},
        {"autosave", "orvanta/autosave/"},
        {"functions", "abacon/functions/"}, // documents are also opened by programs without a spreadsheet part
    };
    return folders;
}

/// Where files of this type may lie, the user's own first.
QStringList foldersOf(const QByteArray &type)
{
    // An unknown type gives no folders at all; otherwise the data folders themselves would be
    // searched. This is why "data", which means just these, has "/" and not an empty text.
    const QString folder = resourceFolders().value(type);
    if (folder.isEmpty())
        return {};
    QStringList roots = QStandardPaths::standardLocations(QStandardPaths::GenericDataLocation);
    // The program's own data goes second: user, system becomes user, program, system. If the
    // system names no folders, it goes to the front.
    const int afterUser = qMin(1, roots.size());
    roots.insert(afterUser, QCoreApplication::applicationDirPath() + "/data");

    QStringList folders;
    for (const QString &root : qAsConst(roots))
        folders.append(root + '/' + folder);
    return folders;
}
}

VyComponentData::VyComponentData(const KAboutData &about)
    : m_about(about)
{
}

const KAboutData &VyComponentData::aboutData() const
{
    return m_about;
}

KSharedConfig::Ptr VyComponentData::config() const
{
    return KSharedConfig::openConfig(m_about.componentName() + "rc");
}

void VyComponentData::addResourceType(const QByteArray &type, const QString &folder)
{
    // A type that is already known gets the new folder in place of the old one.
    resourceFolders().insert(type, folder.endsWith('/') ? folder : folder + '/');
}

QString VyComponentData::findResource(const QByteArray &type, const QString &name)
{
    const QStringList folders = foldersOf(type);
    // The first hit wins, so a user's file hides a shared one of the same name. Subfolders are not
    // searched, but `name` may contain one.
    for (const QString &folder : folders) {
        if (QFileInfo(folder + name).isFile())
            return folder + name;
    }
    return QString();
}

QStringList VyComponentData::findAllResources(const QByteArray &type, const QString &pattern, bool recursive)
{
    QStringList files;
    QSet<QString> names;
    const QStringList folders = foldersOf(type);
    for (const QString &folder : folders) {
        QStringList here;
        QDirIterator entries(folder, {pattern}, QDir::Files,
                             recursive ? QDirIterator::Subdirectories : QDirIterator::NoIteratorFlags);
        // Cut down to the path below `folder`, so that files from different folders can be
        // compared: "a.txt" hides another "a.txt", but not "deep/a.txt".
        while (entries.hasNext())
            here.append(entries.next().mid(folder.size()));
        // The iterator promises no order. Sorting each folder by itself keeps the user's files
        // ahead of all shared ones.
        here.sort();
        for (const QString &name : qAsConst(here)) {
            if (!names.contains(name)) {
                names.insert(name);
                files.append(folder + name);
            }
        }
    }
    return files;
}

QString VyComponentData::saveLocation(const QByteArray &type)
{
    const QString folder
        = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + '/' + resourceFolders().value(type);
    QDir().mkpath(folder);
    return folder;
}
