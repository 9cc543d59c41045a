// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyplugin_export.h"

#include <functional>
#include <KConfigGroup>
#include <KPluginFactory>
#include <KPluginMetaData>
#include <QObject>
#include <QVector>

/**
 * Finds plug-ins by service type and loads them.
 *
 * A service type is a folder below each plug-in folder: "Vessa/Dock" is
 * "orvanta/vessa/dock". The folders are asked in a fixed order and the first
 * plug-in of an identifier wins, so a build tree beats an installed copy.
 */
class VYPLUGIN_EXPORT VyPluginLoader : public QObject
{
    Q_OBJECT
public:
    static VyPluginLoader *instance();

    /// A plug-in folder to be searched before all others.
    static void addFolder(const QString &absolutePath);

    QVector<KPluginMetaData> find(const QString &serviceType,
                                  const std::function<bool(const KPluginMetaData &)> &filter = {}) const;

    /// A new object of the plug-in, or null and the reason in `error`.
    template<class T> T *create(const KPluginMetaData &plugin, QObject *parent, QString *error = nullptr) const
    {
        const auto result = KPluginFactory::instantiatePlugin<T>(plugin, parent);
        if (!result && error)
            *error = result.errorString;
        return result.plugin;
    }

    /**
     * Makes one object of each enabled plug-in, once per process, and tells how many.
     * Without a valid group the plug-ins' own defaults decide.
     */
    int load(const QString &serviceType, const KConfigGroup &enabled = {}, QObject *owner = nullptr);

private:
    VyPluginLoader() = default;

    QStringList m_loaded; // service types
};
