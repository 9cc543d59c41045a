// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QDateTime>
#include <QSaveFile>

/**
 * Writes a package whose entries are stored as they are.
 *
 * The file appears when it is finished and not before; a full disk leaves nothing.
 */
class ZipPackageWriter
{
public:
    explicit ZipPackageWriter(const QString &path);

    void addEntry(const QByteArray &name, const QByteArray &data);
    /// False if anything could not be written.
    bool finish();

private:
    QSaveFile m_file;
    QDateTime m_time;
    QByteArray m_directory;
    int m_entryCount = 0;
};
