// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"

#include <KAboutData>
#include <KSharedConfig>

/// What an application is called, its settings, and where the data files of all applications lie.
class VYMAIN_EXPORT VyComponentData
{
public:
    VyComponentData(const KAboutData &about = KAboutData::applicationData());

    const KAboutData &aboutData() const;
    KSharedConfig::Ptr config() const;

    /// Files of `type` lie in `folder` ("abacon/functions/") below each data folder.
    static void addResourceType(const QByteArray &type, const QString &folder);
    /// Empty if there is none.
    static QString findResource(const QByteArray &type, const QString &name);
    static QStringList findAllResources(const QByteArray &type, const QString &pattern = "*", bool recursive = false);
    /// The user's own folder for `type`, which exists afterwards; ends with "/".
    static QString saveLocation(const QByteArray &type);

private:
    KAboutData m_about;
};
