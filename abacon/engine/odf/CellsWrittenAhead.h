// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CellOdfWriter.h"
#include "ValueFormatter.h"

#include <VyAhead.h>

#include <QByteArray>
#include <QHash>
#include <QString>

#include <deque>
#include <vector>

class VyXmlWriter;

namespace Orvanta::Abacon
{
class CellStorage;
class Sheet;
class Style;
class Value;

/**
 * Writes the plain cells of a large sheet on other threads, some rows before they are due.
 *
 * Plain are texts, numbers and dates, with or without a formula: most of a large sheet. All others, and those in a style
 * that hasn't been written yet, are left to CellOdfWriter. The other threads only read cells, which nobody changes
 * meanwhile, and ask nothing of the style manager.
 */
class CellsWrittenAhead
{
public:
    /// Plain cells side by side.
    struct Run {
        int row;
        int first; // columns
        int last;
        QByteArray markup;
    };
    /// Valid until other rows are asked for.
    struct Runs {
        std::vector<Run>::const_iterator first, last;
        auto begin() const { return first; }
        auto end() const { return last; }
    };

    CellsWrittenAhead(const Sheet *sheet, int rows);

    /// How cells that look like this one, and hold such a value, name their style in this column.
    void learnStyle(int column, int row, const Value &value, const Style &style, const QString &name);
    /// The plain cells of the row, if they were written. Rows have to be asked for from top to bottom.
    Runs take(int row);

private:
    struct KnownStyle {
        QString name;
        CellOdfWriter::ValueType type;
        ValueFormatter::Look look;
        bool isGeneral; // says nothing of the format of values
        bool isForThreads;
    };
    using Kind = QPair<int, QPair<int, int>>; // column, look and format of the value
    using KnownStyles = QHash<Kind, KnownStyle>;
    struct Rows {
        QByteArray markup; // of all runs: memory that another thread gave out is slow to return in pieces
        std::vector<Run> runs; // from top to bottom
    };
    struct Block {
        int lastRow;
        VyAhead<Rows> rows;
    };

    Kind kindOf(int column, int row, const Value &value) const;
    Rows write(int firstRow, int lastRow, const KnownStyles &styles) const;
    bool writeIfPlain(VyXmlWriter &writer, int column, int row, const KnownStyles &styles) const;
    void begin(int row);

    const CellStorage *const m_cells;
    const int m_rows; // 0 when it isn't worth it
    const std::size_t m_mostBlocks;
    const ValueFormatter *const m_formatter;
    const ValueFormatter::PlainLook m_look;
    KnownStyles m_styles;
    int m_nextRow = 1;
    std::deque<Block> m_blocks; // from top to bottom
    Rows m_ready; // of the block reached
    std::ptrdiff_t m_nextRun = 0;
    int m_readyUpTo = 0;
};
}
