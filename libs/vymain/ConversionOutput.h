// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"

#include <QTemporaryDir>

/**
 * Files that appear all at once or not at all.
 *
 * They are made in a hidden folder beside the place where they will stand, so
 * that each needs nothing but a new name in the end. Unless `publish` is called
 * the folder goes with everything in it, and what stood there before stays.
 */
class VYMAIN_EXPORT ConversionOutput
{
public:
    explicit ConversionOutput(const QString &path);
    ~ConversionOutput();

    /// False if nothing can be made there.
    bool isUsable() const;
    /// Where to write. It has its final name, since filters derive the names of further files from it.
    QString file() const;
    /// Where it will stand.
    QString destination() const { return m_path; }
    bool publish();

    /// Removes the unfinished files of all that exist, from any thread.
    static void discardAll();

private:
    QString m_path;
    QTemporaryDir m_folder;
};
