// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LargePages.h"

#include <cstdint>
#include <limits>
#include <malloc.h>
#include <memory>
#include <sys/mman.h>
#include <unistd.h>
#include <vector>

void useLargePages()
{
    constexpr int room = 512 << 20; // addresses only: what isn't touched costs nothing
    constexpr std::uintptr_t page = 2 << 20;
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max()); // else the room is given back at once
    mallopt(M_MMAP_THRESHOLD, 32 << 20); // the same for what is large
    mallopt(M_TOP_PAD, room);

    const auto start = reinterpret_cast<std::uintptr_t>(sbrk(0));
    const auto end = [] { return reinterpret_cast<std::uintptr_t>(sbrk(0)); };
    std::vector<std::unique_ptr<char[]>> pieces;
    while (end() == start && pieces.size() < 16)
        pieces.emplace_back(new char[100 * 1024]);
    mallopt(M_TOP_PAD, int(page));

    const std::uintptr_t from = (start + page - 1) / page * page, to = end() / page * page;
    if (from < to)
        madvise(reinterpret_cast<void *>(from), to - from, MADV_HUGEPAGE);
}

void returnFreeMemory()
{
    malloc_trim(0);
}
