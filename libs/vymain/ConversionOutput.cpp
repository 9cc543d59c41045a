// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ConversionOutput.h"

#include <filesystem>
#include <QDir>
#include <QDirIterator>
#include <QMutex>
#include <QSet>

namespace
{
QMutex unfinishedMutex;
QSet<QString> &unfinishedFolders()
{
    static auto *folders = new QSet<QString>; // a thread may still ask for it when the program ends
    return *folders;
}

/// Replaces what stands at `to` in one step.
bool move(const QString &from, const QString &to)
{
    std::error_code error;
    std::filesystem::rename(QFile::encodeName(from).toStdString(), QFile::encodeName(to).toStdString(), error);
    return !error;
}

/// A link stays a link: what it leads to is replaced, or made.
QString withoutLinks(const QString &path)
{
    constexpr int mostLinks = 40; // as for the system
    QFileInfo file(path);
    for (int links = 0; !file.exists() && file.isSymLink() && links < mostLinks; ++links)
        file.setFile(file.symLinkTarget());
    return file.exists() ? file.canonicalFilePath() : file.absoluteFilePath();
}
}

ConversionOutput::ConversionOutput(const QString &path)
    : m_path(withoutLinks(path))
    , m_folder(QFileInfo(m_path).path() + "/.orvanta-XXXXXX")
{
    const QMutexLocker locker(&unfinishedMutex);
    if (m_folder.isValid())
        unfinishedFolders().insert(m_folder.path());
}

ConversionOutput::~ConversionOutput()
{
    const QMutexLocker locker(&unfinishedMutex);
    unfinishedFolders().remove(m_folder.path());
}

void ConversionOutput::discardAll()
{
    const QMutexLocker locker(&unfinishedMutex);
    for (const QString &folder : qAsConst(unfinishedFolders()))
        QDir(folder).removeRecursively();
}

bool ConversionOutput::isUsable() const
{
    const QFileInfo present(m_path);
    // A new name needs only the folder, but whoever protects a file wants to keep it.
    return m_folder.isValid() && (!present.exists() || (present.isFile() && present.isWritable()));
}

QString ConversionOutput::file() const
{
    return m_folder.filePath(QFileInfo(m_path).fileName());
}

bool ConversionOutput::publish()
{
    if (!QFileInfo(file()).isFile())
        return false;
    if (QFileInfo::exists(m_path))
        QFile::setPermissions(file(), QFile::permissions(m_path));

    QStringList companions;
    QDirIterator files(m_folder.path(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString made = files.next();
        if (made != file())
            companions.append(QDir(m_folder.path()).relativeFilePath(made));
    }

    // The named file comes last: where it stands, everything it refers to stands too.
    const QDir target = QFileInfo(m_path).dir();
    struct Published {
        QString path, former; // what stood there before waits in our folder
    };
    std::vector<Published> published;
    const auto publishCompanion = [&](const QString &name) {
        const QString path = target.filePath(name), former = m_folder.filePath("former" + QString::number(published.size()));
        const QFileInfo present(path);
        if (present.isDir() || (present.exists() && !move(path, former)))
            return false;
        published.push_back({path, former});
        return QDir().mkpath(present.path()) && move(m_folder.filePath(name), path);
    };
    if (std::all_of(companions.cbegin(), companions.cend(), publishCompanion) && move(file(), m_path))
        return true;
    for (const Published &companion : published) {
        if (!move(companion.former, companion.path))
            QFile::remove(companion.path);
    }
    return false;
}
