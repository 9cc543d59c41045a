// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FormattedPages.h"

namespace WordBin
{
namespace
{
// Finds the properties for an offset of the text in two steps: the bins give the page, and the
// page's own table gives the run and where in the page its properties stand.
constexpr int pageSize = 512;
constexpr quint32 pageNumberMask = 0x3FFFFF;

Bytes characterProperties(const Bytes &page, int at)
{
    return page.mid(at + 1, page.u8(at));
}

Bytes paragraphProperties(const Bytes &page, int at)
{
    // A first byte of 3 means 5 bytes behind it; a first byte of 0 moves the count to the next,
    // where 3 means 6 bytes.
    if (const int words = page.u8(at))
        return page.mid(at + 1, 2 * words - 1);
    return page.mid(at + 2, 2 * page.u8(at + 1));
}
}

FormattedPages::FormattedPages(const Bytes &bins, const Bytes &textStream, Kind kind)
    : m_bins(bins, 4)
    , m_stream(textStream)
    , m_kind(kind)
{
}

FormattedPages::Run FormattedPages::at(quint32 offset) const
{
    const int bin = m_bins.find(offset);
    if (bin < 0)
        return {std::numeric_limits<quint32>::max(), {}};

    const Bytes page = m_stream.mid(qint64(m_bins.record(bin).u32(0) & pageNumberMask) * pageSize, pageSize);
    const int count = page.u8(pageSize - 1);
    const int recordSize = m_kind == OfCharacters ? 1 : 13;
    // For 2 paragraphs the table takes 4 * 3 + 13 * 2 = 38 bytes.
    const Plc runs(page.mid(0, 4 * (count + 1) + recordSize * count), recordSize);
    const int run = runs.find(offset);
    if (run < 0)
        return {m_bins.position(bin + 1), {}};

    const quint32 end = runs.position(run + 1);
    const int at = 2 * runs.record(run).u8(0);
    if (at == 0)
        return {end, {}};
    return {end, m_kind == OfCharacters ? characterProperties(page, at) : paragraphProperties(page, at)};
}
}
