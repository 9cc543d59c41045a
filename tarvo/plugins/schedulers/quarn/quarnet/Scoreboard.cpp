// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Scoreboard.h"

namespace Quarn
{
// Keeps the cells in blocks and counts the free and booked ones of each, so that searches can pass
// over blocks without any. The counts start at 0, which fits cells that are all off-hours, and
// set() keeps them right, also for fill(). A write that went round it would make nextFree() miss
// cells.
Scoreboard::Scoreboard(uint size)
    : m_size(size)
    , m_blocks(int((size + blockSize - 1) / blockSize), Block{QVector<Cell>(int(blockSize), OffHour)})
{
}

void Scoreboard::set(uint slot, Cell cell)
{
    Block &block = m_blocks[int(slot / blockSize)];
    Cell &old = block.cells[int(slot % blockSize)];
    // Each comparison is 0 or 1, so booking a free cell takes 1 from free and adds 1 to booked.
    block.free += (cell == Free) - (old == Free);
    block.booked += isBooked(cell) - isBooked(old);
    old = cell;
}

void Scoreboard::fill(uint first, uint last, Mark mark)
{
    for (uint slot = first; slot <= last && slot < m_size; ++slot)
        set(slot, mark);
}

uint Scoreboard::nextFree(uint from) const
{
    // Goes on at the start of the next block: from 1500 to 2048.
    for (uint slot = from; slot < m_size; slot = (slot / blockSize + 1) * blockSize) {
        const Block &block = m_blocks.at(int(slot / blockSize));
        if (block.free == 0)
            continue;
        const Cell *cells = block.cells.constData();
        for (uint i = slot % blockSize; i < blockSize; ++i) {
            if (cells[i] == Free)
                return slot - slot % blockSize + i;
        }
    }
    return m_size;
}

int Scoreboard::previousFree(int from) const
{
    const int size = int(blockSize);
    // Goes on at the end of the block before: from 1500 to 1023, and from 500 to -1, which ends
    // the loop and needs a signed slot.
    for (int slot = from; slot >= 0; slot = slot / size * size - 1) {
        const Block &block = m_blocks.at(slot / size);
        if (block.free == 0)
            continue;
        const Cell *cells = block.cells.constData();
        for (int i = slot % size; i >= 0; --i) {
            if (cells[i] == Free)
                return slot / size * size + i;
        }
    }
    return -1;
}
}
