// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QVariant>
#include <QVector>

namespace Orvanta::Abacon
{
class ApplicationSettings;

/// Where the program's configuration keeps how people like to work. What nobody has set is as in new settings.
namespace Preferences
{
/// `hasOwnLook`: the workbook's file says how its window looks.
ABACONCOMMON_EXPORT void read(ApplicationSettings *settings, bool hasOwnLook);

/// What people change while this lives is so tomorrow, too.
class Recorder
{
public:
    explicit Recorder(const ApplicationSettings *settings);
    ~Recorder();

private:
    const ApplicationSettings *const m_settings;
    const QVector<QVariant> m_former;
};

/// What concerns files, not workbooks
struct Files {
    int recentFiles = 10;
    int autoSaveMinutes;
    bool hasBackups = true;

    Files();
    static Files read();
    void write() const;
};
}
}
