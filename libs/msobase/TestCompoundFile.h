// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QPair>
#include <QString>
#include <QTemporaryFile>
#include <QVector>

#include <algorithm>

namespace TestCompound
{
constexpr quint32 none = 0xFFFFFFFF, endOfChain = 0xFFFFFFFE, tableBlock = 0xFFFFFFFD;

inline void put(QByteArray &data, int at, quint32 value, int size = 4)
{
    for (int i = 0; i < size; ++i)
        data[at + i] = char(value >> 8 * i);
}

inline QByteArray directoryEntry(const QString &name, int type, quint32 previous, quint32 next, quint32 child, quint32 start, int size)
{
    QByteArray entry(128, 0);
    for (int i = 0; i < name.size(); ++i)
        put(entry, 2 * i, name[i].unicode(), 2);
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
    constexpr int blockSize = 512, smallestStream = 4096; // shorter streams would lie elsewhere
    const auto pad = [](QByteArray &data) { data.append(QByteArray((blockSize - data.size() % blockSize) % blockSize, 0)); };

    QByteArray directory;
    const auto enter = [&](const QString &name, int type, quint32 next, quint32 child, quint32 start, int size) {
        directory += directoryEntry(name, type, none, next, child, start, size);
    };

    QVector<int> lengths; // in blocks; the first chain is the directory
    lengths << (streams.size() + 1 + 3) / 4;
    for (const auto &stream : streams)
        lengths << (std::max(stream.second.size(), smallestStream) + blockSize - 1) / blockSize;
    int blocks = 0;
    for (int length : lengths)
        blocks += length;
    const int tables = blocks / (blockSize / 4 - 1) + 1;

    QByteArray table(tables * blockSize, char(0xFF)), content;
    for (int i = 0; i < tables; ++i)
        put(table, 4 * i, tableBlock);
    int block = tables;
    enter(QStringLiteral("Root Entry"), 5, none, 1, endOfChain, 0);
    for (int i = 0; i < lengths.size(); ++i) {
        if (i > 0) {
            QByteArray stream = streams[i - 1].second;
            stream.append(QByteArray(std::max(smallestStream - stream.size(), 0), 0));
            enter(streams[i - 1].first, 2, i < streams.size() ? quint32(i + 1) : none, none, quint32(block), stream.size());
            pad(stream);
            content += stream;
        }
        for (int left = lengths[i]; left > 0; --left, ++block)
            put(table, 4 * block, left > 1 ? quint32(block + 1) : endOfChain);
    }
    pad(directory);

    QByteArray header(blockSize, 0);
    header.replace(0, 8, QByteArray("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8));
    put(header, 30, 9, 2);
    put(header, 32, 6, 2);
    put(header, 44, quint32(tables));
    put(header, 48, quint32(tables));
    put(header, 56, smallestStream);
    put(header, 60, endOfChain);
    put(header, 68, endOfChain);
    for (int i = 0; i < 109; ++i)
        put(header, 76 + 4 * i, i < tables ? quint32(i) : none);
    return header + table + directory + content;
}

/// A file that goes with this object.
class TestFile
{
public:
    explicit TestFile(const QByteArray &content)
    {
        m_file.open();
        m_file.write(content);
        m_file.close();
    }
    QString name() const { return m_file.fileName(); }

private:
    QTemporaryFile m_file;
};
