// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CompoundFile.h"

#include <QtEndian>

namespace Ole2
{
namespace
{
constexpr int blockSize = 512, smallBlockSize = 64, smallestBigStream = 4096, entrySize = 128;
constexpr int numbersInBlock = blockSize / 4;
constexpr quint32 freeBlock = 0xFFFFFFFF, endOfChain = 0xFFFFFFFE, tableBlock = 0xFFFFFFFD, listBlock = 0xFFFFFFFC;

template<class Number> void put(QByteArray &data, int at, Number value)
{
    qToLittleEndian(value, data.data() + at);
}

void pad(QByteArray &data, int size, char with = 0)
{
    data.append((size - data.size() % size) % size, with);
}

QByteArray bytesOf(const std::vector<quint32> &numbers)
{
    QByteArray bytes(int(numbers.size()) * 4, Qt::Uninitialized);
    for (std::size_t i = 0; i < numbers.size(); ++i)
        put(bytes, int(i) * 4, numbers[i]);
    pad(bytes, blockSize, char(0xFF));
    return bytes;
}

/// Gives the first number of the new chain.
quint32 addChain(std::vector<quint32> &table, int length)
{
    if (length == 0)
        return endOfChain;
    const quint32 first = quint32(table.size());
    for (int i = 1; i < length; ++i)
        table.push_back(first + quint32(i));
    table.push_back(endOfChain);
    return first;
}
}

CompoundFile::CompoundFile()
    : m_file(blockSize, 0) // the header
{
}

quint32 CompoundFile::store(const QByteArray &data)
{
    m_file += data;
    pad(m_file, blockSize);
    return addChain(m_table, (data.size() + blockSize - 1) / blockSize);
}

void CompoundFile::add(QByteArray entry, quint32 previous, quint32 next, quint32 child, const QByteArray &content)
{
    constexpr char rootName[] = "Root Entry";
    constexpr int nameSize = 64, root = 5;
    entry.resize(entrySize);
    if (m_directory.isEmpty()) {
        entry.replace(0, nameSize, QByteArray(nameSize, 0));
        for (int i = 0; rootName[i]; ++i)
            entry[2 * i] = rootName[i];
        put(entry, 64, quint16(2 * sizeof rootName));
        put(entry, 66, quint8(root));
    }
    quint32 start = endOfChain;
    if (content.size() >= smallestBigStream) {
        start = store(content);
    } else if (!content.isEmpty()) {
        m_smallArea += content;
        pad(m_smallArea, smallBlockSize);
        start = addChain(m_smallTable, (content.size() + smallBlockSize - 1) / smallBlockSize);
    }
    const quint32 places[] = {previous, next, child};
    for (int i = 0; i < 3; ++i)
        put(entry, 68 + 4 * i, places[i]);
    put(entry, 116, start);
    put(entry, 120, quint64(content.size()));
    m_directory += entry;
}

QByteArray CompoundFile::write()
{
    put(m_directory, 116, store(m_smallArea));
    put(m_directory, 120, quint64(m_smallArea.size()));
    while (m_directory.size() % blockSize != 0)
        m_directory += QByteArray(68, 0) + QByteArray(12, char(0xFF)) + QByteArray(entrySize - 80, 0);

    m_file.replace(0, 8, signature, 8);
    const quint16 versionOrderAndSizes[] = {0x3E, 3, 0xFFFE, 9, 6};
    for (int i = 0; i < 5; ++i)
        put(m_file, 24 + 2 * i, versionOrderAndSizes[i]);
    put(m_file, 48, store(m_directory));
    put(m_file, 56, quint32(smallestBigStream));
    put(m_file, 64, quint32((m_smallTable.size() + numbersInBlock - 1) / numbersInBlock));
    put(m_file, 60, store(bytesOf(m_smallTable)));
    storeTable();
    return m_file;
}

/// The table covers its own blocks, too, and those that list them where the header has no room.
void CompoundFile::storeTable()
{
    std::size_t tables = 0, lists = 0;
    while (tables * numbersInBlock < m_table.size() + tables + lists) {
        ++tables;
        lists = tables <= headerBlocks ? 0 : (tables - headerBlocks + numbersInBlock - 2) / (numbersInBlock - 1);
    }
    const quint32 first = quint32(m_table.size()), firstList = first + quint32(tables);
    m_table.insert(m_table.end(), tables, tableBlock);
    m_table.insert(m_table.end(), lists, listBlock);
    m_file += bytesOf(m_table);

    put(m_file, 44, quint32(tables));
    put(m_file, 68, lists > 0 ? firstList : endOfChain);
    put(m_file, 72, quint32(lists));
    for (int i = 0; i < headerBlocks; ++i)
        put(m_file, 76 + 4 * i, quint32(i) < tables ? first + quint32(i) : freeBlock);
    Blocks list;
    for (std::size_t i = headerBlocks; i < tables; ++i) {
        list.push_back(first + quint32(i));
        if (list.size() % numbersInBlock == numbersInBlock - 1)
            list.push_back(firstList + quint32(list.size() / numbersInBlock) + 1);
    }
    if (lists > 0) {
        list.resize(lists * numbersInBlock, freeBlock);
        list.back() = endOfChain;
        m_file += bytesOf(list);
    }
}
}
