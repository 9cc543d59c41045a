// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CalculationOrder.h"
#include "Value.h"

#include <memory>
#include <vector>

class VyUpdater;

namespace Orvanta::Abacon
{
class Formula;
class FormulaEvaluator;
class Map;

/**
 * Calculates formulas once and stores their results, each after the formulas that it reads. The volatile ones come last.
 *
 * Runs of equal formulas share an evaluator, and their results are stored together.
 */
class CalculationPass
{
public:
    /// With `onlyAutomatic`, sheets that are not calculated automatically keep their values. Somebody may have asked
    /// already whether the work may go on: it is one with this.
    CalculationPass(Map *map, const DependencyGraph &graph, qint64 asked, bool onlyAutomatic, VyUpdater *updater);
    ~CalculationPass();

    /// False when somebody has stopped it: formulas that it has not come to have no result then.
    bool calculate(ColumnRuns formulas);
    /// To be said before: neither these nor what reads them can have a result for now.
    void leaveOut(const ColumnRuns &formulas);

private:
    using Step = CalculationOrder::Step;
    using Steps = std::vector<Step>;

    ColumnRuns withReaders(const QSet<Cell> &formulas) const;
    void leaveOutManual(ColumnRuns &formulas) const;
    CalculationOrder order(const ColumnRuns &formulas, CalculationOrder::By by, const CalculationOrder::FoundSources &found = {});
    void calculateVolatile(const ColumnRuns &formulas);
    void settleAll();
    void findCircles(const ColumnRuns &formulas);
    bool settle(const Steps &steps);

    static Steps::const_iterator behindCircle(Steps::const_iterator first, Steps::const_iterator end);
    bool calculate(Steps::const_iterator first, Steps::const_iterator end);
    struct Found;
    void calculateCircle(const ColumnRuns &formulas);
    Found findAmong(const ColumnRuns &formulas);
    QHash<Cell, Value> resultsWithinCircles(const Steps &steps, const Found &found, QSet<Cell> &bound);
    bool calculate(const Step &step);
    bool calculateTogether(const ColumnRun &run);
    bool calculate(const Cell &cell, bool isCircular);
    Value result(const Formula &formula);
    FormulaEvaluator &evaluatorFor(const Formula &formula);
    bool isNews(Value &result, const Value &former) const;
    bool store(const Cell &cell, Value result);

    bool mayGoOn();
    void forgetResults(const ColumnRuns &formulas);

    Map *const m_map;
    const DependencyGraph &m_graph;
    const bool m_onlyAutomatic;
    VyUpdater *const m_updater;
    std::vector<std::unique_ptr<FormulaEvaluator>> m_evaluators; // the last used first
    bool m_isTogether = false; // formulas are calculated that none of them reads
    CalculationOrder::FoundSources m_found;
    QSet<Cell> m_free; // of formulas in a circle, those that have a result
    qint64 m_done; // formulas, each time
    qint64 m_total = 0;
    int m_shownPercent = 0;
    bool m_isStopped = false;
    ColumnRuns m_leftOut;
};
}
