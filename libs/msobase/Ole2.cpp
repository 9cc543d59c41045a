// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Ole2.h"

#include "CompoundFile.h"
#include "LittleEndian.h"

#include <algorithm>
#include <QFile>
#include <QLoggingCategory>
#include <unordered_map>

using Brantel::readU16;
using Brantel::readU32;

namespace Ole2
{
namespace
{
Q_LOGGING_CATEGORY(log, "orvanta.ole2", QtWarningMsg)

constexpr int headerSize = 512;
constexpr int entrySize = 128;

using Blocks = std::vector<quint32>;

// Reads complete numbers only: of 10 bytes the last two are ignored, and no data gives no numbers.
Blocks numbersOf(const QByteArray &data)
{
    Blocks numbers(std::size_t(data.size() / 4));
    for (std::size_t i = 0; i < numbers.size(); ++i)
        numbers[i] = readU32(data.constData() + 4 * i);
    return numbers;
}

/// The blocks from `start` on. A chain can't be longer than its table, which also ends a chain that bites its tail.
Blocks chainFrom(quint32 start, const Blocks &table, quint64 longest = ~0ull)
{
    Blocks chain;
    // A number outside the table ends the chain, and so do the markers for its end and for free
    // blocks, which are larger than any table. With the table {1, 2, 0xFFFFFFFE}, a chain from 0
    // is 0, 1, 2.
    for (quint32 block = start; block < table.size() && chain.size() < std::min<quint64>(longest, table.size());
         block = table[block])
        chain.push_back(block);
    return chain;
}
}

struct DirectoryEntry {
    // The values are those of the type byte in the file. An entry of another type is kept, but it
    // is listed neither as a stream nor as a folder.
    enum Type {
        Folder = 1,
        File = 2,
        Root = 5,
    };
    std::string name;
    int type;
    // The first three are indexes into the directory, where one beyond its end means none. The
    // start is a number in the small or the big table, depending on the size.
    quint32 previous, next, child, start, size;
};

// Holds the whole file in memory and answers from there. It is loaded once and doesn't change
// afterwards, so streams can share it and keep pointers to its entries for as long as they hold
// it.
class StorageIO
{
public:
    Storage::Result load(const QString &fileName);
    const DirectoryEntry *find(const std::string &path) const;
    Blocks blocksOf(const DirectoryEntry &entry) const;
    // The blocks must be those blocksOf gives for the same entry, since the size of the entry
    // decides how they are counted.
    quint64 read(const DirectoryEntry &entry, const Blocks &blocks, quint64 position, uchar *buffer, quint64 count) const;
    QByteArray readAll(const DirectoryEntry &entry, const Blocks &blocks) const;
    QByteArray folder(const std::string &path, quint64 &room) const;
    quint64 size() const { return quint64(m_file.size()); }

    // The number is the index of the entry in m_entries.
    std::vector<std::pair<std::string, std::size_t>> paths; // of the streams, in directory order

private:
    bool readHeader();
    bool readTables();
    bool readDirectory();
    void collect(quint32 entry, const std::string &folder, std::vector<bool> &seen);
    QByteArray readBlocks(const Blocks &blocks) const;
    // Block 0 follows the header, which fills a block of its own if blocks are larger than 512
    // bytes: it starts at 512 for blocks of 512, at 4096 for blocks of 4096. The product has 64
    // bits, so even the highest block number doesn't overflow.
    quint64 offsetOf(quint32 block) const { return std::max<quint64>(headerSize, m_blockSize) + block * m_blockSize; }
    // The size alone decides: 4095 bytes lie in small blocks, 4096 in big ones.
    bool isSmall(const DirectoryEntry &entry) const { return entry.size < m_threshold; }

    QByteArray m_file;
    quint64 m_blockSize = 512, m_smallBlockSize = 64;
    quint32 m_threshold = 4096;
    // Each table gives for a block the number of the one after it. The area lists the big blocks
    // that together hold the small ones.
    Blocks m_table, m_smallTable, m_smallArea;
    // The raw entries are kept because folder() copies them whole, with the fields that aren't
    // decoded here.
    QByteArray m_directory;
    std::vector<DirectoryEntry> m_entries;
    std::unordered_map<std::string, std::size_t> m_byPath; // streams only
    std::unordered_map<std::string, std::size_t> m_folders;
};

Storage::Result StorageIO::load(const QString &fileName)
{
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly))
        return Storage::OpenFailed;
    m_file = file.readAll();
    // From here on the 512 bytes of the header are known to exist, so its fields are read without
    // further checks.
    if (m_file.size() < headerSize || !m_file.startsWith(CompoundFile::signature))
        return Storage::NotOle;
    // The order matters: the tables are found with the block size from the header, the directory
    // with the tables. The first failure ends it.
    return readHeader() && readTables() && readDirectory() ? Storage::Ok : Storage::BadOle;
}

bool StorageIO::readHeader()
{
    const char *header = m_file.constData();
    const int blockShift = readU16(header + 30);
    const int smallShift = readU16(header + 32);
    // Blocks have 128 to 4096 bytes. A small block is never larger than a big one, which read()
    // relies on.
    if (blockShift < 7 || blockShift > 12 || smallShift > blockShift)
        return false;
    m_blockSize = 1u << blockShift;
    m_smallBlockSize = 1u << smallShift;
    m_threshold = readU32(header + 56);

    const quint64 room = quint64(m_file.size() - headerSize);
    const quint64 tables = readU32(header + 44);
    const quint64 smallTables = readU32(header + 64);
    const quint64 lists = readU32(header + 72);
    // The counts come from the file and are held against its length before anything is read by
    // them. The 1 allows for a last block that is cut off: 1000 bytes have room for two tables of
    // 512.
    if (m_threshold != 4096 || tables == 0 || tables > room / m_blockSize + 1 || smallTables > room / m_smallBlockSize + 1)
        return false;
    // Tables that the header can't name are named in list blocks, which give up their last number
    // to link to the next list. A list of 512 bytes thus names 127 tables.
    return tables <= CompoundFile::headerBlocks || (lists <= tables && lists * (m_blockSize / 4 - 1) + CompoundFile::headerBlocks >= tables);
}

bool StorageIO::readTables()
{
    const char *header = m_file.constData();
    const std::size_t wanted = readU32(header + 44);
    Blocks tables = numbersOf(m_file.mid(76, 4 * int(std::min<std::size_t>(wanted, CompoundFile::headerBlocks))));
    quint32 list = readU32(header + 68);
    // The count of lists bounds the loop, so lists that form a ring end too.
    for (quint32 left = readU32(header + 72); left > 0 && tables.size() < wanted; --left) {
        Blocks numbers = numbersOf(readBlocks({list}));
        // A list that is cut off or lies beyond the end has too few numbers, and its last one
        // would be no link.
        if (numbers.size() != m_blockSize / 4)
            return false;
        list = numbers.back();
        numbers.pop_back();
        // The last list is usually not full; what follows the wanted tables in it is dropped.
        numbers.resize(std::min(numbers.size(), wanted - tables.size()));
        tables.insert(tables.end(), numbers.begin(), numbers.end());
    }

    m_table = numbersOf(readBlocks(tables));
    if (m_table.empty()) {
        qCCritical(log, "SAT construction failed!");
        return false;
    }
    // The small table is itself a chain of big blocks. Without one the chain is empty, and the
    // check below passes with 0 on both sides.
    const Blocks small = chainFrom(readU32(header + 60), m_table);
    m_smallTable = numbersOf(readBlocks(small));
    if (m_smallTable.size() < small.size() * m_blockSize / 4) {
        qCCritical(log, "SSAT construction failed!");
        return false;
    }
    return true;
}

// Joins the blocks in the given order. The last block of a file may be short; the first one that
// starts beyond the end stops the reading, so the result can be shorter than the blocks promise.
QByteArray StorageIO::readBlocks(const Blocks &blocks) const
{
    QByteArray data;
    for (quint32 block : blocks) {
        const quint64 offset = offsetOf(block);
        if (offset >= quint64(m_file.size()))
            break;
        data.append(m_file.constData() + offset, int(std::min<quint64>(m_blockSize, quint64(m_file.size()) - offset)));
    }
    return data;
}

bool StorageIO::readDirectory()
{
    m_directory = readBlocks(chainFrom(readU32(m_file.constData() + 48), m_table));
    for (int offset = 0; offset + entrySize <= m_directory.size(); offset += entrySize) {
        const char *raw = m_directory.constData() + offset;
        std::string name;
        // The length at 64 counts bytes, two for each character, and is held to the 64 that the
        // name field has. Of each character only the low byte is kept.
        for (int i = 0; i < std::min<int>(readU16(raw + 64), 64) && readU16(raw + i); i += 2)
            name += raw[i];
        // Without the cast, bytes from 0x80 on could be negative and be taken for control
        // characters.
        if (!name.empty() && uchar(name[0]) < 0x20)
            name.erase(0, 1);
        // Entries not in use are added too, because the links count all of them and folder() finds
        // the raw bytes by the same index.
        m_entries.push_back({name, raw[66], readU32(raw + 68), readU32(raw + 72), readU32(raw + 76), readU32(raw + 116),
                             readU32(raw + 120)});
    }
    if (m_entries.empty()) {
        qCCritical(log, "DirTree construction failed!");
        return false;
    }
    if (m_entries[0].type != DirectoryEntry::Root) {
        qCCritical(log, "Invalid DirTree!");
        return false;
    }
    std::vector<bool> seen(m_entries.size());
    // The root counts as seen, so no entry can bring it in again as its own child.
    seen[0] = true;
    collect(m_entries[0].child, std::string(), seen);
    // collect() goes by the links; sorting by index restores the order of the directory.
    std::sort(paths.begin(), paths.end(), [](const auto &a, const auto &b) { return a.second < b.second; });
    // The start of the root entry is that of the area of small blocks.
    m_smallArea = chainFrom(m_entries[0].start, m_table);
    return true;
}

/// Enters an entry, its siblings and all below them; siblings form a tree of their own.
void StorageIO::collect(quint32 first, const std::string &root, std::vector<bool> &seen)
{
    // A stack of its own takes the place of recursion, so that a long row of siblings or deep
    // folders can't exhaust the call stack.
    std::vector<std::pair<quint32, std::string>> open{{first, root}};
    while (!open.empty()) {
        // The pair is copied, since pop_back destroys the one in the vector.
        const auto [index, folder] = open.back();
        open.pop_back();
        // This passes over the marker for no entry and ends rings, as an entry is handled once.
        if (index >= m_entries.size() || seen[index])
            continue;
        seen[index] = true;
        const DirectoryEntry &entry = m_entries[index];
        const std::string path = folder + '/' + entry.name;
        open.emplace_back(entry.next, folder);
        open.emplace_back(entry.previous, folder);
        if (entry.type == DirectoryEntry::Folder) {
            m_folders.emplace(path, index);
            open.emplace_back(entry.child, path);
        }
        // Of two streams with the same path the first one met is kept and listed, the other can't
        // be reached.
        if (entry.type == DirectoryEntry::File && m_byPath.emplace(path, index).second)
            paths.emplace_back(path, index);
    }
}

const DirectoryEntry *StorageIO::find(const std::string &path) const
{
    const std::string absolute = path.empty() || path[0] != '/' ? '/' + path : path;
    // The exact name goes first, so "/Book" and "/BOOK" can both be reached in one file. Only
    // without it does the first match in any case count.
    const auto found = m_byPath.find(absolute);
    if (found != m_byPath.end())
        return &m_entries[found->second];
    // Names differ by more than case; some programs write them in their own.
    const auto alike = std::find_if(paths.begin(), paths.end(), [&](const auto &known) {
        return qstricmp(known.first.c_str(), absolute.c_str()) == 0;
    });
    return alike == paths.end() ? nullptr : &m_entries[alike->second];
}

Blocks StorageIO::blocksOf(const DirectoryEntry &entry) const
{
    const quint64 blockSize = isSmall(entry) ? m_smallBlockSize : m_blockSize;
    // The chain is cut to what the size needs, rounded up: 5000 bytes take 10 blocks of 512, none
    // take no block.
    return chainFrom(entry.start, isSmall(entry) ? m_smallTable : m_table, (entry.size + blockSize - 1) / blockSize);
}

quint64 StorageIO::read(const DirectoryEntry &entry, const Blocks &blocks, quint64 position, uchar *buffer,
                        quint64 count) const
{
    const quint64 blockSize = isSmall(entry) ? m_smallBlockSize : m_blockSize;
    // Subtracting first keeps a huge count from overflowing: at 4996 of 5000 bytes, a count of 10
    // becomes 4. From a position at or past the end nothing is read.
    const quint64 end = position < entry.size ? position + std::min(count, entry.size - position) : position;
    quint64 at = position;
    while (at < end && at / blockSize < blocks.size()) {
        const quint64 inside = at % blockSize;
        quint64 offset = offsetOf(blocks[at / blockSize]) + inside;
        if (isSmall(entry)) {
            // Small blocks lie one after the other in an area that is itself a chain of big blocks.
            const quint64 inArea = blocks[at / blockSize] * m_smallBlockSize + inside;
            if (inArea / m_blockSize >= m_smallArea.size())
                break;
            offset = offsetOf(m_smallArea[inArea / m_blockSize]) + inArea % m_blockSize;
        }
        if (offset >= quint64(m_file.size()))
            break;
        // Both sizes are powers of two, so a small block lies within one big block and a piece is
        // never split in the file.
        const quint64 piece = std::min({blockSize - inside, end - at, quint64(m_file.size()) - offset});
        std::memcpy(buffer + (at - position), m_file.constData() + offset, piece);
        at += piece;
    }
    return at - position;
}

QByteArray StorageIO::readAll(const DirectoryEntry &entry, const Blocks &blocks) const
{
    // The directory may claim more than the blocks can hold.
    const quint64 room = blocks.size() * m_blockSize;
    // The array is left unfilled because the next line cuts it to what was really read. The limit
    // keeps the size within an int.
    QByteArray data(int(std::min<quint64>({entry.size, room, 0x7FFFFFC0})), Qt::Uninitialized);
    data.resize(int(read(entry, blocks, 0, reinterpret_cast<uchar *>(data.data()), quint64(data.size()))));
    return data;
}

QByteArray StorageIO::folder(const std::string &path, quint64 &room) const
{
    const auto found = m_folders.find(path);
    if (found == m_folders.end())
        return QByteArray();
    // The entries go on naming each other, by new numbers. Each is named once, as in a tree, whatever a damaged file says.
    std::vector<quint32> taken{quint32(found->second)};
    std::vector<bool> seen(m_entries.size());
    // The root and the folder itself are taken from the start, so nothing inside can name them.
    seen[0] = seen[found->second] = true;
    // Gives an entry its new number at the first request, and noEntry at later ones or for an
    // index outside the directory. The number is its place in `taken`, which is also the order in
    // which entries are added to the file.
    const auto numberOf = [&](quint32 entry) {
        if (entry >= seen.size() || seen[entry])
            return CompoundFile::noEntry;
        seen[entry] = true;
        taken.push_back(entry);
        return quint32(taken.size() - 1);
    };
    CompoundFile file;
    // The list grows while it is walked, hence an index: numberOf may move its elements.
    for (std::size_t i = 0; i < taken.size(); ++i) {
        const DirectoryEntry &entry = m_entries[taken[i]];
        // The folder becomes the root of the new file. Its own siblings lie outside it and are
        // left out.
        const bool isRoot = i == 0, isStream = entry.type == DirectoryEntry::File;
        const QByteArray content = isStream ? readAll(entry, blocksOf(entry)) : QByteArray();
        if (quint64(content.size()) > room)
            return QByteArray();
        // What earlier streams took stays taken, even if a later one doesn't fit and the result is
        // empty.
        room -= quint64(content.size());
        const quint32 previous = isRoot ? CompoundFile::noEntry : numberOf(entry.previous), next = isRoot ? CompoundFile::noEntry : numberOf(entry.next);
        file.add(m_directory.mid(int(taken[i]) * entrySize, entrySize), previous, next, isStream ? CompoundFile::noEntry : numberOf(entry.child), content);
    }
    return file.write();
}

Storage::Storage(const QString &fileName)
    : m_fileName(fileName)
{
}

Storage::~Storage() = default;

bool Storage::open()
{
    // Opening again makes a new object; streams from before keep the one they had.
    m_io = std::make_shared<StorageIO>();
    m_result = m_io->load(m_fileName);
    if (m_result != Ok)
        m_io.reset();
    return m_result == Ok;
}

void Storage::close()
{
    m_io.reset();
}

std::vector<std::string> Storage::streams() const
{
    std::vector<std::string> names;
    if (m_io) {
        for (const auto &path : m_io->paths)
            names.push_back(path.first);
    }
    return names;
}

quint64 Storage::size() const
{
    return m_io ? m_io->size() : 0;
}

QByteArray Storage::folder(const std::string &path, quint64 &room) const
{
    return m_io ? m_io->folder(path, room) : QByteArray();
}

Stream::Stream(Storage *storage, const std::string &path)
    : m_name(path)
    , m_io(storage->m_io)
    , m_entry(m_io ? m_io->find(path) : nullptr)
{
    if (m_entry)
        m_blocks = m_io->blocksOf(*m_entry);
}

Stream::~Stream() = default;

bool Stream::fail() const
{
    return !m_entry;
}

quint64 Stream::size() const
{
    return m_entry ? m_entry->size : 0;
}

quint64 Stream::read(unsigned char *buffer, quint64 count)
{
    if (!m_entry)
        return 0;
    // The position moves by what was copied, so at the end or at a damaged place it stays where it
    // is.
    const quint64 done = m_io->read(*m_entry, m_blocks, m_position, buffer, count);
    m_position += done;
    return done;
}

int Stream::getch()
{
    uchar byte;
    // The byte is unsigned, so 0xFF is returned as 255 and can't be mistaken for the end.
    return read(&byte, 1) == 1 ? byte : -1;
}

QByteArray Stream::readAll()
{
    return m_entry ? m_io->readAll(*m_entry, m_blocks) : QByteArray();
}
}
