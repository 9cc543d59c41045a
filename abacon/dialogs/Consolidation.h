// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ContentsCommand.h"
#include "abaconcommon_export.h"

#include <Cell.h>
#include <FormulaSources.h>
#include <ShownCells.h>
#include <Value.h>

#include <QRect>
#include <QSize>
#include <QVector>

#include <vector>

namespace Orvanta::Abacon
{
class Function;

/// Several ranges made one, cell by cell: those belong together that have the same place, or the same labels of rows and columns.
class ABACONCOMMON_EXPORT Consolidation
{
public:
    Consolidation(const QVector<SheetRange> &sources, bool hasRowLabels, bool hasColumnLabels);

    QSize size() const;
    // The result with its labels, from this cell on and around records that a filter hides: formulas with this function, or what they
    // would say.
    ContentsCommand::Contents formulas(const QString &function, const Cell &firstCell) const;
    ContentsCommand::Contents values(const QString &function, const Cell &firstCell) const;

private:
    struct Target {
        explicit Target(const Cell &first);
        Cell cell(int column, int row) const { return Cell(sheet, places.cellAt(QPoint(column + 1, row + 1))); }

        Sheet *const sheet;
        const ShownCells places;
    };
    /// A row, or a column, of the result, and those of the sources that it is made of.
    struct Line {
        struct Part {
            int source;
            int line; ///< on its sheet
        };
        QString key;
        Value label;
        std::vector<Part> parts; ///< by source
    };
    std::vector<Line> linesOf(Qt::Orientation direction, bool hasLabels) const;
    /// The cells that make one of the result; those below each other as a range.
    void findSources(const Line &row, const Line &column, std::vector<SheetRange> &found) const;
    /// Calls `write(cell, sources)` for the cells of some rows.
    template<typename Write>
    void visit(const Target &target, int first, int end, const Write &write) const;
    ValueStorage labels(const Target &target) const;
    ValueStorage values(const Function *function, const Target &target, int first, int end) const;
    bool leavesOutBlanks() const { return !m_hasRowLabels && !m_hasColumnLabels; }

    const QVector<SheetRange> m_sources;
    const bool m_hasRowLabels;
    const bool m_hasColumnLabels;
    const std::vector<Line> m_rows;
    const std::vector<Line> m_columns;
};
}
