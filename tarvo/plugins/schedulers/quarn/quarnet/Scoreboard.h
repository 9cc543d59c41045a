// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SlotGrid.h"

#include <QVector>

namespace Quarn
{
/**
 * One cell a slot: whether somebody works then, and for which task.
 *
 * Two hundred people over four years have 80 million cells, most of which say the same for all of them.
 * So a booking is a number that only the resource can read, and cells lie in blocks that copies share
 * until one of them is changed there.
 */
class Scoreboard
{
public:
    using Cell = quint16;
    enum Mark : Cell {
        Free = 0,
        OffHour = 1,
        Vacation = 2,
        Undefined = 3,
        FirstBooking = 4,
        LastBooking = 0xffff
    };

    Scoreboard() = default;
    /// All cells are off-hours.
    explicit Scoreboard(uint size);

    bool isNull() const { return m_size == 0; }
    uint size() const { return m_size; }
    Cell at(uint slot) const { return m_blocks.at(int(slot / blockSize)).cells.constData()[slot % blockSize]; }
    static bool isBooked(Cell cell) { return cell >= FirstBooking; }

    void set(uint slot, Cell cell);
    void fill(uint first, uint last, Mark mark);

    /// The nearest free cell from here on; size() if there is none.
    uint nextFree(uint from) const;
    /// The nearest free cell from here back; -1 if there is none.
    int previousFree(int from) const;

    template<class Condition> uint count(const SlotRange &range, Condition condition) const
    {
        uint count = 0;
        for (uint slot = range.first; slot <= range.last && slot < m_size;) {
            const Cell *cells = m_blocks.at(int(slot / blockSize)).cells.constData() + slot % blockSize;
            const uint length = qMin(blockSize - slot % blockSize, qMin(range.last + 1, m_size) - slot);
            for (uint i = 0; i < length; ++i)
                count += condition(cells[i]) ? 1 : 0;
            slot += length;
        }
        return count;
    }

    /// Calls `found(cell, range)` for each stretch of equal cells that are booked, until it returns false.
    template<class Found> bool eachBooking(const SlotRange &range, Found found) const
    {
        Cell current = Free;
        uint first = 0;
        const uint end = qMin(range.last, m_size - 1) + 1;
        for (uint slot = range.first; slot < end && !isNull();) {
            const Block &block = m_blocks.at(int(slot / blockSize));
            const uint next = qMin(end, (slot / blockSize + 1) * blockSize);
            if (block.booked == 0 && !isBooked(current)) {
                slot = next;
                continue;
            }
            for (const Cell *cell = block.cells.constData() + slot % blockSize; slot < next; ++slot, ++cell) {
                if (*cell == current)
                    continue;
                if (isBooked(current) && !found(current, SlotRange{first, slot - 1}))
                    return false;
                current = *cell;
                first = slot;
            }
        }
        return !isBooked(current) || found(current, SlotRange{first, end - 1});
    }

private:
    static constexpr uint blockSize = 1024;
    struct Block {
        QVector<Cell> cells;
        int free = 0;
        int booked = 0;
    };

    uint m_size = 0;
    QVector<Block> m_blocks;
};
}
