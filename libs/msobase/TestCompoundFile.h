// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CompoundFile.h"

#include <QByteArray>
#include <QPair>
#include <QString>
#include <QTemporaryFile>
#include <QVector>

namespace TestCompound
{
// Builds small compound files in memory for tests and puts them on disk for readers that want a
// path. testCompoundFile() makes a 128-byte directory record for the root and for each stream and
// hands them to Ole2::CompoundFile, which writes the whole. TestFile then keeps such bytes in a
// temporary file for as long as the object lives.
constexpr quint32 none = 0xFFFFFFFF, endOfChain = 0xFFFFFFFE, tableBlock = 0xFFFFFFFD;

inline void put(QByteArray &data, int at, quint32 value, int size = 4)
{
    // Lowest byte first, as the format wants it.
    for (int i = 0; i < size; ++i)
        data[at + i] = char(value >> 8 * i);
}

inline QByteArray directoryEntry(const QString &name, int type, quint32 previous, quint32 next, quint32 child, quint32 start, int size)
{
    QByteArray entry(128, 0);
    for (int i = 0; i < name.size(); ++i)
        put(entry, 2 * i, name[i].unicode(), 2);
    // The length counts bytes with the terminating null: "Root Entry" gives 22. A name may have 31
    // characters at most, or it would run into this field.
    put(entry, 64, quint32(2 * name.size() + 2), 2);
    entry[66] = char(type);
    put(entry, 68, previous);
    put(entry, 72, next);
    put(entry, 76, child);
    put(entry, 116, start);
    put(entry, 120, quint32(size));
    return entry;
}
}

/// A compound file with these streams, for tests of what reads such files.
inline QByteArray testCompoundFile(const QVector<QPair<QString, QByteArray>> &streams)
{
    using namespace TestCompound;
    Ole2::CompoundFile file;
    const auto add = [&](const QString &name, int type, quint32 next, quint32 child, const QByteArray &content) {
        file.add(directoryEntry(name, type, none, none, none, 0, 0), none, next, child, content);
    };
    add(QStringLiteral("Root Entry"), 5, none, 1, QByteArray());
    // The root is entry 0, so stream i is entry i + 1 and names i + 2 as its next. Of two streams
    // the first names 2 and the second none.
    for (int i = 0; i < streams.size(); ++i)
        add(streams[i].first, 2, i + 1 < streams.size() ? quint32(i + 2) : none, none, streams[i].second);
    return file.write();
}

/// A file that goes with this object.
class TestFile
{
public:
    explicit TestFile(const QByteArray &content)
    {
        // The file gets its name on opening. Closing it flushes the content, so that others can
        // read it by that name.
        m_file.open();
        m_file.write(content);
        m_file.close();
    }
    QString name() const { return m_file.fileName(); }

private:
    QTemporaryFile m_file;
};
