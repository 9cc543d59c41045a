// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Modifiers.h"

namespace WordBin
{
namespace
{
// Walks property lists, in which a modifier's code tells the size of its operand and thus where
// the next one begins. The searches below run on the same reader, so they stop where it does.
constexpr quint16 cellDefinitions = 0xD608;
constexpr quint16 changedTabs = 0xC615;
constexpr int variable = 0;
constexpr int operandSizes[] = {1, 1, 2, 4, 2, 2, variable, 3};

// More tab stops than one byte can count the room for: their numbers tell the length.
int lengthOfManyTabs(const Bytes &list, int at)
{
    // With 70 tabs deleted and 10 added, this is 2 + 280 + 30 = 312 bytes.
    const int deleted = list.u8(at);
    return 2 + 4 * deleted + 3 * list.u8(at + 1 + 4 * deleted);
}
}

bool ModifierReader::next(Modifier &modifier)
{
    if (m_at + 2 >= m_list.size())
        return false;
    modifier.code = m_list.u16(m_at);
    m_at += 2;

    // The top three bits choose the size: 0xC615 gives index 6, a length stored in front.
    int size = operandSizes[modifier.code >> 13];
    if (modifier.code == cellDefinitions) {
        // Here the length has two bytes and is one more than the operand's.
        size = std::max(m_list.u16(m_at) - 1, 0);
        m_at += 2;
    } else if (size == variable) {
        size = m_list.u8(m_at++);
        if (modifier.code == changedTabs && size == 255)
            size = lengthOfManyTabs(m_list, m_at);
    }
    if (m_at + size > m_list.size())
        return false;
    modifier.operand = m_list.mid(m_at, size);
    m_at += size;
    return true;
}

Bytes findModifier(const Bytes &list, quint16 code)
{
    Bytes found;
    ModifierReader reader(list);
    Modifier modifier;
    while (reader.next(modifier)) {
        // No early exit, because a later modifier overrides an earlier one.
        if (modifier.code == code)
            found = modifier.operand;
    }
    return found;
}

Bytes listElsewhere(const Bytes &list, quint16 code, const Bytes &data)
{
    const Bytes place = findModifier(list, code);
    if (place.isEmpty())
        return {};
    constexpr quint16 longestList = 0x3FA2;
    const qint64 offset = place.u32(0);
    return data.mid(offset + 2, std::min(data.u16(offset), longestList));
}
}
