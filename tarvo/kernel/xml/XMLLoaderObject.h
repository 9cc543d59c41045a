// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QElapsedTimer>
#include <QStringList>

#include <functional>

namespace Mondrel
{
class Project;

/// What a file's readers share: where they read to, and what went wrong.
class MONDRELKERNEL_EXPORT XMLLoaderObject
{
public:
    enum Severity {
        Errors = 1,
        Warnings = 2,
        Diagnostics = 3,
    };

    Project *project() const { return m_project; }
    void setProject(Project *project) { m_project = project; }

    void setProgress(std::function<void(int)> progress) { m_progress = std::move(progress); } ///< Told 0 to 100.
    void progress(int percent) const;

    void startLoad();
    void stopLoad();
    void addMsg(int level, const QString &message);
    QStringList log() const { return m_log; }
    QStringList warnings() const { return m_warnings; } ///< What the file has, and the project hasn't.

private:
    Project *m_project = nullptr;
    std::function<void(int)> m_progress;
    QStringList m_log, m_warnings;
    QElapsedTimer m_time;
};
}
