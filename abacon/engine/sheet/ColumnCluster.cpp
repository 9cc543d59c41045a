// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ColumnCluster.h"

#include "Limits.h"

#include <algorithm>

using namespace Orvanta::Abacon;

// Keeps the column formats in a vector whose index is the column number, with slot 0 unused and
// null for columns without a format. Inserting and removing columns shifts the slots, after which
// renumber() brings the formats' own numbers into line. position() fills a table of left edges
// when first asked, and changes to the formats clear it through widthsChanged().
ColumnFormat *ColumnCluster::next(int column) const
{
    const auto begin = m_formats.begin() + std::min(std::max(column + 1, 0), int(m_formats.size()));
    const auto found = std::find_if(begin, m_formats.end(), [](const auto &format) { return bool(format); });
    return found == m_formats.end() ? nullptr : found->get();
}

int ColumnCluster::last() const
{
    // Removed formats can leave empty slots at the end, so the size alone doesn't tell.
    int column = int(m_formats.size()) - 1;
    while (column > 0 && !m_formats[column])
        --column;
    return std::max(column, 0);
}

double ColumnCluster::position(int column, double otherWidth) const
{
    if (m_positions.empty() || m_otherWidth != otherWidth) {
        m_otherWidth = otherWidth;
        m_positions.assign(2, 0); // there is no column 0
        for (int i = 1; i < int(m_formats.size()); ++i)
            m_positions.push_back(m_positions.back() + (m_formats[i] ? m_formats[i]->visibleWidth() : otherWidth));
    }
    const int last = int(m_positions.size()) - 1;
    // With a width of 30 for column 2 and 20 elsewhere, the table is 0, 0, 20, 50. Column 5 then
    // begins at 50 + 2 * 20 = 90.
    return m_positions[std::min(std::max(column, 0), last)] + std::max(column - last, 0) * otherWidth;
}

void ColumnCluster::insertElement(ColumnFormat *format)
{
    widthsChanged();
    const int column = format->column();
    // The format belongs to the cluster from the call on, so one off the sheet is deleted here.
    if (column < 1 || column > lastColumn) {
        delete format;
        return;
    }
    if (column >= int(m_formats.size()))
        m_formats.resize(column + 1);
    m_formats[column].reset(format);
}

void ColumnCluster::removeElement(int column)
{
    if (lookup(column))
        m_formats[column].reset();
    widthsChanged();
}

void ColumnCluster::insertColumns(int column, int count)
{
    if (column >= int(m_formats.size()))
        return;
    // Copied before anything moves, while the models are still in their old places.
    std::vector<std::unique_ptr<ColumnFormat>> added(count);
    for (int i = 0; i < count; ++i) {
        if (const ColumnFormat *const model = lookup(column + i)) {
            added[i] = std::make_unique<ColumnFormat>(*model);
            added[i]->setPageBreak(false);
            added[i]->setFiltered(false);
        }
    }
    m_formats.insert(m_formats.begin() + column, std::make_move_iterator(added.begin()), std::make_move_iterator(added.end()));
    if (m_formats.size() > lastColumn + 1)
        m_formats.resize(lastColumn + 1);
    // The copies already have the right numbers, since each was taken from the column it now
    // occupies.
    renumber(column + count);
}

void ColumnCluster::removeColumns(int column, int count)
{
    if (column >= int(m_formats.size()))
        return;
    const auto first = m_formats.begin() + column;
    m_formats.erase(first, first + std::min(count, int(m_formats.end() - first)));
    renumber(column);
}

void ColumnCluster::renumber(int firstColumn)
{
    widthsChanged();
    for (int column = firstColumn; column < int(m_formats.size()); ++column) {
        if (m_formats[column])
            m_formats[column]->setColumn(column);
    }
}
