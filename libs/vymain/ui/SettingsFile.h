// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <KConfig>
#include <KConfigSkeleton>

class QWidget;

/**
 * A program's settings, which wait in memory while the disk is full.
 *
 * KConfig can't make its lock then, and never comes back when it is asked to write once more. Whoever has it write at once,
 * also others' settings, looks first whether there is room.
 */
class VYMAINUI_EXPORT SettingsFile : public KConfig
{
public:
    using KConfig::KConfig;

    static bool hasRoom();
    static bool checkRoom(QWidget *parent); ///< Says so if there is none.

    bool sync() override;
};

/// Base of settings that are declared in a file; they wait, too.
class VYMAINUI_EXPORT SettingsSkeleton : public KConfigSkeleton
{
public:
    using KConfigSkeleton::KConfigSkeleton;

protected:
    bool usrSave() override;
};
