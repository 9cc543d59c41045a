// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QElapsedTimer>
#include <QStringList>

#include <functional>

namespace Mondrel
{
class Project;

/// What a file's readers share: where they read to, what the file says of itself, and what went wrong.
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
    QString version() const { return m_version; }
    void setVersion(const QString &version) { m_version = version; }
    QString workVersion() const { return m_workVersion; }
    void setWorkVersion(const QString &version) { m_workVersion = version; }
    QString mimetype() const { return m_mimetype; }
    void setMimetype(const QString &mimetype) { m_mimetype = mimetype; }

    void setProgress(std::function<void(int)> progress) { m_progress = std::move(progress); } ///< Told 0 to 100.
    void progress(int percent) const;

    void startLoad();
    void stopLoad();
    void addMsg(int level, const QString &message);
    QStringList log() const { return m_log; }

private:
    Project *m_project = nullptr;
    QString m_version, m_workVersion, m_mimetype;
    std::function<void(int)> m_progress;
    QStringList m_log;
    QElapsedTimer m_time;
};
}
