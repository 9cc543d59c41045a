// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ListTable.h"

namespace WordBin
{
namespace
{
// Loads the lists, their levels and the references by which paragraphs name them, then answers
// questions by number and level. Levels of lists and levels that belong to an override share one
// vector and are addressed by index, which stays valid while the vector grows. Lists are read
// first, then references, and the ids last, since choosing them takes the complete set of lists. A
// lookup asks the overrides of the reference before the list itself.
constexpr int listSize = 28, levelSize = 28, referenceSize = 16;
constexpr int levelsOfList = 9;
}

ListTable::ListTable(const WordFile &file)
{
    readLists(file.table(Table::Lists), file.behind(Table::Lists));
    readReferences(file.table(Table::ListOverrides));
    giveIds();
}

void ListTable::readLists(const Bytes &table, const Bytes &levels)
{
    int at = 0;
    // The count in the file is limited to the records that fit, so a cut table yields fewer lists.
    const int count = std::min<int>(table.u16(0), (table.size() - 2) / listSize);
    for (int i = 0; i < count; ++i) {
        const Bytes list = table.mid(2 + listSize * i, listSize);
        const bool simple = list.u8(26) & 1;
        const List found{m_levels.size(), simple ? 1 : levelsOfList};
        for (int level = 0; level < found.levelCount; ++level) {
            // When the levels run out, this list and those behind it are not entered, and `level`
            // gives null for them.
            if (at + levelSize > levels.size())
                return;
            at += readLevel(levels.mid(at));
        }
        m_lists.insert(list.s32(0), found);
    }
}

/// Gives the length of the level in the file.
int ListTable::readLevel(const Bytes &stored)
{
    constexpr quint8 legalFlag = 4, ownRestartFlag = 8;
    const int characterSize = stored.u8(24), paragraphSize = stored.u8(25);
    // Behind the head come the paragraph's modifiers, the character's and the text. With sizes 8
    // and 4 and a text of 3 units, the text begins at 40, takes 8 bytes, and the result is 48.
    const int textAt = levelSize + paragraphSize + characterSize;
    const int textSize = 2 + 2 * stored.u16(textAt);
    Level level;
    level.startAt = stored.s32(0);
    level.nfc = stored.u8(4);
    level.jc = stored.u8(5) & 3;
    level.isLegal = stored.u8(5) & legalFlag;
    level.follow = stored.u8(15);
    if (stored.u8(5) & ownRestartFlag)
        level.restartsAfter = stored.u8(26);
    level.paragraphModifiers = stored.mid(levelSize, paragraphSize);
    level.characterModifiers = stored.mid(levelSize + paragraphSize, characterSize);
    level.text = stored.mid(textAt, textSize);
    m_levels.push_back(level);
    return textAt + textSize;
}

void ListTable::readReferences(const Bytes &table)
{
    const qint64 count = std::min<qint64>(table.u32(0), (table.size() - 4) / referenceSize);
    int at = int(4 + referenceSize * std::max<qint64>(count, 0));
    for (qint64 i = 0; i < count; ++i) {
        const Bytes reference = table.mid(4 + referenceSize * i, referenceSize);
        const int wanted = reference.u8(12);
        at += 4;
        const std::size_t first = m_overrides.size();
        for (int k = 0; k < wanted && at + 8 <= table.size(); ++k) {
            const quint32 flags = table.u32(at + 4);
            // Flags of 0x31 mean level 1 with a new start, and that a whole level follows.
            Override change{table.s32(at), -1, quint8(flags & 0xF), bool(flags & 0x10)};
            at += 8;
            if (flags & 0x20) {
                // Has to be taken before `readLevel`, which appends the level at just this index.
                change.ownLevel = qint32(m_levels.size());
                at += readLevel(table.mid(at));
                // The level that comes along decides the start, not the number in the override.
                if (change.newStart)
                    change.startAt = m_levels.back().startAt;
            }
            m_overrides.push_back(change);
        }
        const qint32 lsid = reference.s32(0);
        m_references.push_back({lsid, lsid, first, int(m_overrides.size() - first)});
    }
}

/// A list may be stored as number 0, which stands for no list everywhere else.
void ListTable::giveIds()
{
    // The first number from 2 that no list has: with lists 0, 2 and 3 it is 4.
    qint32 idOfZero = 2;
    while (m_lists.contains(idOfZero))
        ++idOfZero;
    for (Reference &reference : m_references)
        reference.id = reference.lsid == 0 ? idOfZero : reference.lsid;
}

const ListTable::Override *ListTable::findOverride(int number, int level) const
{
    const Reference &reference = m_references[std::size_t(number - 1)];
    for (int i = 0; i < reference.overrideCount; ++i) {
        const Override &change = m_overrides[reference.firstOverride + std::size_t(i)];
        if (change.level == level)
            return &change;
    }
    return nullptr;
}

const ListTable::Level *ListTable::level(int number, int level) const
{
    // This has to stay in front of `findOverride`, which uses the number as an index unchecked.
    if (number < 1 || std::size_t(number) > m_references.size())
        return nullptr;
    const Override *change = findOverride(number, level);
    if (change && change->ownLevel >= 0)
        return &m_levels[std::size_t(change->ownLevel)];
    const auto list = m_lists.constFind(m_references[std::size_t(number - 1)].lsid);
    if (list == m_lists.cend())
        return nullptr;
    // A simple list has one level, so level 3 of it is answered with level 0.
    return &m_levels[list->firstLevel + std::size_t(std::min(level, list->levelCount - 1))];
}

qint32 ListTable::startAt(int number, int level) const
{
    // Needs a number for which `contains` is true; nothing is checked here.
    const Override *change = findOverride(number, level);
    if (change && change->newStart)
        return change->startAt;
    return this->level(number, level)->startAt;
}

bool ListTable::startsAnew(int number, int level) const
{
    const Override *change = findOverride(number, level);
    return change && change->newStart;
}

Bytes ListTable::paragraphModifiers(int number, int level) const
{
    const Level *found = this->level(number, level);
    return found ? found->paragraphModifiers : Bytes();
}
}
