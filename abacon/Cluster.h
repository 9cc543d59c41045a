// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <array>
#include <memory>

namespace Orvanta::Abacon
{
class ColumnFormat;
class RowFormat;

/**
 * Formats by column or row: found in constant time, and listed without a search.
 *
 * The table has two levels, so that an empty one costs little. The list runs
 * through the formats themselves, the one inserted last first.
 */
template<typename Format>
class Cluster
{
public:
    static constexpr int BlockSize = 256;
    static constexpr int Size = BlockSize * BlockSize; // indices 0 to Size - 1

    Cluster() = default;
    Cluster(const Cluster &other); // copies the formats
    Cluster &operator=(const Cluster &) = delete;
    ~Cluster();

    Format *lookup(int index) const;
    Format *first() const { return m_first; }
    Format *next(int index) const; // the nearest behind the index
    void insertElement(Format *format, int index);
    void removeElement(int index);

    /// Whether the cluster owns its formats and deletes those it removes.
    bool autoDelete() const { return m_autoDelete; }
    void setAutoDelete(bool on) { m_autoDelete = on; }
    void clear();

protected:
    bool insertLine(int index); // false when the last place is taken
    bool removeLine(int index);

private:
    using Block = std::array<Format *, BlockSize>;

    static bool isValid(int index, const char *operation);
    Format *take(int index);
    void move(Format *format, int index);

    std::array<std::unique_ptr<Block>, BlockSize> m_blocks;
    Format *m_first = nullptr;
    bool m_autoDelete = false;
};

extern template class Cluster<ColumnFormat>;
extern template class Cluster<RowFormat>;

class ABACONODF_EXPORT ColumnCluster : public Cluster<ColumnFormat>
{
public:
    bool insertColumn(int column) { return insertLine(column); }
    bool removeColumn(int column) { return removeLine(column); }
};

class ABACONODF_EXPORT RowCluster : public Cluster<RowFormat>
{
public:
    bool insertRow(int row) { return insertLine(row); }
    bool removeRow(int row) { return removeLine(row); }
};
}
