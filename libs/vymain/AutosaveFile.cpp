// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AutosaveFile.h"

#include "VyComponentData.h"

#include <QCoreApplication>
#include <QDir>
#include <QLockFile>

namespace
{
// Picks the place for a document's autosave file, guards it with a lock and removes the file when
// it is no longer wanted. claim() comes first, then isFree() before writing and setWritten() after
// it.
constexpr const char *folderType = "autosave";
constexpr const char *suffix = ".autosave";

std::unique_ptr<QLockFile> lockFor(const QString &file)
{
    auto lock = std::make_unique<QLockFile>(file + ".lock");
    // Zero turns off expiry by age; the lock of a program that died can still be taken over.
    lock->setStaleLockTime(0); // documents stay open for days
    return lock;
}

QString componentPrefix()
{
    return VyComponentData().aboutData().componentName() + '-';
}
}

AutosaveFile::AutosaveFile() = default;

AutosaveFile::~AutosaveFile() = default;

QString AutosaveFile::besideDocument(const QString &path)
{
    // "/docs/plan.odt" gives "/docs/.plan.odt.autosave".
    const QFileInfo file(path);
    return file.path() + "/." + file.fileName() + suffix;
}

QString AutosaveFile::withoutDocument(const QString &documentName)
{
    // The process number keeps equally named new documents of two running programs apart.
    return VyComponentData::saveLocation(folderType) + componentPrefix() + QString::number(QCoreApplication::applicationPid())
        + '-' + documentName + suffix;
}

QStringList AutosaveFile::lost()
{
    QStringList files = VyComponentData::findAllResources(folderType, componentPrefix() + '*' + suffix);
    files.erase(std::remove_if(files.begin(), files.end(), belongsToLivingProgram), files.end());
    return files;
}

bool AutosaveFile::belongsToLivingProgram(const QString &file)
{
    const auto lock = lockFor(file);
    // If the lock can be had, it is released again on return. Failures for other reasons, such as
    // missing permission, don't count as a living program.
    return !lock->tryLock(0) && lock->error() == QLockFile::LockFailedError;
}

bool AutosaveFile::claim(const QString &file)
{
    if (file == m_path)
        return true;
    // The old place is given up before the new one is tried, so after a failure there is none.
    release();
    auto lock = lockFor(file);
    if (!lock->tryLock(0))
        return false;
    m_lock = std::move(lock);
    m_path = file;
    return true;
}

void AutosaveFile::release()
{
    m_lock.reset();
    m_path.clear();
}

QString AutosaveFile::path() const
{
    return m_path;
}

bool AutosaveFile::isFree() const
{
    return !m_path.isEmpty() && (!QFileInfo::exists(m_path) || m_path == m_written || m_path == m_givenUp);
}

void AutosaveFile::giveUp(const QString &file)
{
    m_givenUp = file;
}

void AutosaveFile::setWritten(const QString &file)
{
    // The same file written again must stay, as it holds the new changes.
    if (file != m_written)
        removeWritten();
    m_written = file;
}

void AutosaveFile::removeWritten()
{
    if (!m_written.isEmpty())
        QFile::remove(m_written);
    m_written.clear();
}
