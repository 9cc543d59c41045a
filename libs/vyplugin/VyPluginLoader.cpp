// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPluginLoader.h"

#include <QCoreApplication>
#include <QDir>
#include <QSet>

namespace
{
// Searches an ordered list of folders for plug-ins and makes objects of them. find() gathers the
// metadata and keeps the first plug-in of each identifier; load() narrows that to the enabled ones
// and hands them to create(). The list of folders is built anew for each search, so addFolder()
// has to come before the find() or load() that needs it. The added folders and the record of
// loaded service types last as long as the process.
QStringList &addedFolders()
{
    // Made on first use, so a folder can be added before the loader itself exists.
    static QStringList folders;
    return folders;
}

QStringList pluginFolders()
{
    // The order is the precedence: added folders, the environment, the program's folder, the
    // library paths. Removing duplicates keeps the first occurrence, so a folder named twice keeps
    // its higher rank.
    QStringList folders = addedFolders();
    folders += qEnvironmentVariable("ORVANTA_PLUGIN_PATH").split(QDir::listSeparator(), Qt::SkipEmptyParts);
    folders += QCoreApplication::applicationDirPath();
    folders += QCoreApplication::libraryPaths();
    folders.removeDuplicates();
    return folders;
}
}

VyPluginLoader *VyPluginLoader::instance()
{
    static VyPluginLoader loader;
    return &loader;
}

void VyPluginLoader::addFolder(const QString &absolutePath)
{
    addedFolders().append(absolutePath);
}

QVector<KPluginMetaData> VyPluginLoader::find(const QString &serviceType,
                                              const std::function<bool(const KPluginMetaData &)> &filter) const
{
    QVector<KPluginMetaData> found;
    QSet<QString> identifiers;
    const QStringList folders = pluginFolders();
    for (const QString &folder : folders) {
        // The filter comes after the choice between copies: an unsuitable new one still hides the old one.
        const auto plugins = KPluginMetaData::findPlugins(QDir(folder).absoluteFilePath("orvanta/" + serviceType.toLower()));
        for (const KPluginMetaData &plugin : plugins) {
            if (identifiers.contains(plugin.pluginId()))
                continue;
            identifiers.insert(plugin.pluginId());
            if (!filter || filter(plugin))
                found.append(plugin);
        }
    }
    return found;
}

int VyPluginLoader::load(const QString &serviceType, const KConfigGroup &enabled, QObject *owner)
{
    if (m_loaded.contains(serviceType))
        return 0;
    // Noted before anything is made: a plug-in that asks for the same service type while it is
    // being created gets 0 instead of starting a second round. A type without plug-ins, or with
    // failing ones, is not tried again either.
    m_loaded.append(serviceType);

    const auto plugins = find(serviceType, [&](const KPluginMetaData &plugin) {
        return enabled.isValid() ? plugin.isEnabled(enabled) : plugin.isEnabledByDefault();
    });
    int count = 0;
    for (const KPluginMetaData &plugin : plugins) {
        QString error;
        // Without an owner the objects belong to the application. One that fails is reported and
        // left out of the count, and the rest still load.
        if (create<QObject>(plugin, owner ? owner : QCoreApplication::instance(), &error))
            ++count;
        else
            qWarning("The plug-in %s cannot be loaded: %s", qUtf8Printable(plugin.fileName()), qUtf8Printable(error));
    }
    return count;
}
