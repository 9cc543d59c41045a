// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <vector>

namespace Ole2
{
/// Puts a compound file together, entry by entry.
class CompoundFile
{
public:
    static constexpr char signature[] = "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1";
    static constexpr int headerBlocks = 109; ///< Blocks of the allocation table that the header itself lists.
    static constexpr quint32 noEntry = 0xFFFFFFFF;

    CompoundFile();

    /// Adds an entry as a directory stores it; the first one becomes the root. The others are named by their place in the new file.
    void add(QByteArray entry, quint32 previous, quint32 next, quint32 child, const QByteArray &content);
    QByteArray write();

private:
    using Blocks = std::vector<quint32>;

    quint32 store(const QByteArray &data); ///< Gives the block where it begins.
    void storeTable();

    QByteArray m_file, m_directory, m_smallArea;
    Blocks m_table, m_smallTable;
};
}
