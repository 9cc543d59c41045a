// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ConditionReaders.h"

#include "Cell.h"
#include "CellStorage.h"
#include "Condition.h"
#include "ConditionsStorage.h"
#include "Formula.h"
#include "FormulaSources.h"
#include "Limits.h"
#include "Region.h"
#include "RelativeFormula.h"
#include "Sheet.h"
#include "Value.h"

#include <QHash>

#include <algorithm>
#include <iterator>

namespace Orvanta::Abacon
{
namespace
{
/// Of a range, along one axis: where it begins and ends for the cell at 0, and which end moves along with the cell.
struct Extent {
    int first, last;
    bool isFirstMoving, isLastMoving;

    /// Leaves those of the cells for which the range meets the changed ones.
    void narrow(int &from, int &to, int firstChanged, int lastChanged) const
    {
        if (isFirstMoving)
            to = std::min(to, lastChanged - first);
        else if (first > lastChanged)
            to = from - 1;
        if (isLastMoving)
            from = std::max(from, firstChanged - last);
        else if (last < firstChanged)
            to = from - 1;
    }
};

/// What the formula of a condition reads, for all cells that have it.
class ConditionSources
{
public:
    ConditionSources() = default;
    ConditionSources(Sheet *sheet, const Conditional &condition)
    {
        const auto sourcesFor = [&](const QPoint &place) {
            Formula formula(sheet, Cell(sheet, place));
            formula.setExpression(RelativeFormula::formulaFor(formula.cell(), condition.formula(), condition.baseCellAddress));
            return formula.sources();
        };
        // What moves shows in the formula of the next cell.
        const QPoint named = RelativeFormula::baseCell(condition.baseCellAddress);
        const QPoint cell = named.isNull() ? QPoint(1, 1) : named;
        const QPoint step(cell.x() < lastColumn ? 1 : -1, cell.y() < lastRow ? 1 : -1);
        const FormulaSources here = sourcesFor(cell);
        const FormulaSources there = sourcesFor(cell + step);
        m_isUnknown = here.isVolatile || here.dependsOnShownRows || here.dependsOnSheets || !here.names.isEmpty() || here.ranges.size() != there.ranges.size();
        for (int i = 0; !m_isUnknown && i < here.ranges.size(); ++i) {
            const auto extent = [](int place, int first, int last, int nextFirst, int nextLast) {
                const bool isFirstMoving = first != nextFirst, isLastMoving = last != nextLast;
                return Extent{first - isFirstMoving * place, last - isLastMoving * place, isFirstMoving, isLastMoving};
            };
            const QRect a = here.ranges[i].rect, b = there.ranges[i].rect;
            m_ranges.append({here.ranges[i].sheet, extent(cell.x(), a.left(), a.right(), b.left(), b.right()),
                             extent(cell.y(), a.top(), a.bottom(), b.top(), b.bottom())});
        }
    }

    /// Appends those of the cells that read changed ones.
    void addReaders(const QRect &cells, const Region &changed, Sheet *sheet, QVector<Region> &readers) const
    {
        if (m_isUnknown)
            return readers.append(Region(cells, sheet));
        for (const Range &range : m_ranges) {
            for (const Region::Element &element : changed) {
                if (element.sheet() != range.sheet)
                    continue;
                const QRect rect = element.rect();
                int left = cells.left(), right = cells.right(), top = cells.top(), bottom = cells.bottom();
                range.columns.narrow(left, right, rect.left(), rect.right());
                range.rows.narrow(top, bottom, rect.top(), rect.bottom());
                const QRect found(QPoint(left, top), QPoint(right, bottom));
                if (found.isValid() && !(range.sheet == sheet && rect.contains(found))) // changed cells are painted anyway
                    readers.append(Region(found, sheet));
            }
        }
    }

private:
    struct Range {
        Sheet *sheet;
        Extent columns, rows;
    };
    QVector<Range> m_ranges;
    bool m_isUnknown = false;
};
}

/// Of the thousands of parts that a filter leaves, the whole on each sheet: some cells are painted for nothing, but none is compared with all.
static Region withoutGaps(const Region &changed)
{
    constexpr int fewParts = 100;
    if (std::distance(changed.begin(), changed.end()) <= fewParts)
        return changed;
    QHash<Sheet *, QRect> all;
    for (const Region::Element &part : changed)
        all[part.sheet()] |= Region::normalized(part.rect());
    Region whole;
    for (auto cells = all.cbegin(); cells != all.cend(); ++cells)
        whole.append(Region(cells.value(), cells.key()));
    return whole;
}

Region cellsWithConditionsOn(const Region &changedParts, Sheet *sheet)
{
    const Region changed = withoutGaps(changedParts);
    QHash<QPair<QString, QString>, ConditionSources> known; // one rule often holds for many areas
    QVector<Region> readers;
    const auto areas = sheet->cellStorage()->conditionsStorage()->intersectingPairs(Region(QRect(1, 1, lastColumn, lastRow), sheet));
    for (const auto &area : areas) {
        const ConditionalList conditions = area.second.conditionList();
        for (const Conditional &condition : conditions) {
            if (condition.formula().isNull())
                continue;
            const QPair<QString, QString> rule(condition.formula(), condition.baseCellAddress);
            auto sources = known.constFind(rule);
            if (sources == known.constEnd())
                sources = known.insert(rule, ConditionSources(sheet, condition));
            sources->addReaders(area.first.toRect(), changed, sheet, readers);
        }
    }
    return Region::united(readers);
}
}
