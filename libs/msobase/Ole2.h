// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QByteArray>
#include <QString>
#include <string>
#include <vector>

/// Reads compound files, the small file systems in which older Office documents are stored.
namespace Ole2
{
class StorageIO;
struct DirectoryEntry;

class Storage
{
public:
    enum Result {
        Ok = 0,
        OpenFailed = 1,
        NotOle = 2,
        BadOle = 3,
    };

    explicit Storage(const QString &fileName);
    ~Storage();
    Storage(const Storage &) = delete;
    Storage &operator=(const Storage &) = delete;

    bool open();
    void close();
    Result result() const { return m_result; }

    /// The absolute paths of all streams, in the order of the directory.
    std::vector<std::string> streams() const;

    quint64 size() const; ///< Of the whole file.

    /// What lies in a folder, as a compound file of its own. What its streams take is taken from `room`; they aren't read beyond that.
    QByteArray folder(const std::string &path, quint64 &room) const;

private:
    friend class Stream;
    QString m_fileName;
    Result m_result = OpenFailed;
    std::shared_ptr<StorageIO> m_io; // streams may outlive the storage
};

/**
 * One stream of a storage, named by its path with or without the leading "/".
 *
 * A first character that isn't printable is no part of a name: the summary information
 * is found as "SummaryInformation".
 */
class Stream
{
public:
    Stream(Storage *storage, const std::string &path);
    ~Stream();

    bool fail() const;
    const std::string &fullName() const { return m_name; }
    quint64 size() const;
    quint64 tell() const { return m_position; }
    void seek(quint64 position) { m_position = position; }
    /// Copies up to `count` bytes and moves on; less only at the end or where the file is damaged.
    quint64 read(unsigned char *buffer, quint64 count);
    int getch(); ///< -1 at the end.
    QByteArray readAll(); ///< From the first byte, wherever the position is.

private:
    std::string m_name;
    std::shared_ptr<const StorageIO> m_io;
    const DirectoryEntry *m_entry = nullptr;
    std::vector<quint32> m_blocks;
    quint64 m_position = 0;
};
}
