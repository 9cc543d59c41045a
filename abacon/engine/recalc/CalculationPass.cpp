// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalculationPass.h"

#include "CellStorage.h"
#include "Formula.h"
#include "FormulaEvaluator.h"
#include "FormulaStorage.h"
#include "Limits.h"
#include "Map.h"
#include "RangeCache.h"
#include "Sheet.h"
#include "ValueStorage.h"

#include <VyUpdater.h>

#include <QElapsedTimer>
#include <QScopedValueRollback>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
/// Circles that no graph tells, and formulas with RAND, never come to rest.
constexpr size_t fewestRounds = 10;
constexpr size_t mostSteps = 100000;

bool changesByItself(const CalculationOrder::Step &step)
{
    return step.formulas.cell(step.formulas.first).formula().sources().changesByItself;
}

/// Who reads a cell in the area of an array formula reads the formula, which stands in the first one.
QVector<SheetRange> withArrayFormulas(QVector<SheetRange> ranges)
{
    for (int i = ranges.size() - 1; i >= 0; --i) {
        const SheetRange range = ranges.at(i);
        for (const QRect &area : range.sheet->cellStorage()->lockedAreas(range.rect))
            ranges.append({range.sheet, QRect(area.topLeft(), QSize(1, 1))});
    }
    return ranges;
}

/// Only the program that wrote the file knows how to calculate it.
bool keepsResult(const Value &result, const Formula &formula)
{
    return !result.isEmpty() && (!formula.isValid() || formula.lacksOtherDocument());
}
}

/// What the formulas of a circle find while none of them changes.
struct CalculationPass::Found {
    CalculationOrder::FoundSources sources; ///< that they read of each other; those may be fewer cells than they name
    QHash<Cell, Value> results; ///< not of array formulas, nor of those that look for their cells

    /// Whether this is still the result when some of the others have another one.
    bool isResult(const Cell &formula, const ColumnRuns &changed) const
    {
        const QVector<SheetRange> read = sources.value(formula);
        return results.contains(formula) && std::none_of(read.begin(), read.end(), [&](const SheetRange &source) { return changed.intersects(source); });
    }
};

CalculationPass::CalculationPass(Map *map, const DependencyGraph &graph, qint64 asked, bool onlyAutomatic, VyUpdater *updater)
    : m_map(map)
    , m_graph(graph)
    , m_onlyAutomatic(onlyAutomatic)
    , m_updater(updater)
    , m_done(asked)
{
    m_map->setRangeCache(std::make_unique<RangeCache>());
}

CalculationPass::~CalculationPass()
{
    m_map->setRangeCache(nullptr);
}

void CalculationPass::leaveOut(const ColumnRuns &formulas)
{
    m_leftOut = formulas;
    m_graph.addReaders(formulas.ranges(), m_leftOut);
}

bool CalculationPass::calculate(ColumnRuns formulas)
{
    if (!m_leftOut.isEmpty()) { // a new formula may read one of them
        ColumnRuns unread = formulas;
        unread.remove(m_leftOut);
        formulas.remove(unread);
        forgetResults(std::exchange(formulas, unread));
    }
    ColumnRuns last = withReaders(m_graph.volatileFormulas());
    last.remove(m_leftOut);
    formulas.remove(last);
    leaveOutManual(formulas);
    leaveOutManual(last);
    m_total = m_done + formulas.count() + last.count();

    mayGoOn();
    const CalculationOrder found = order(formulas, CalculationOrder::By::Run);
    auto next = found.steps().begin();
    while (next != found.steps().end() && mayGoOn()) {
        const auto behind = behindCircle(next, found.steps().end());
        calculate(next, behind);
        if (m_isStopped)
            break;
        next = behind;
    }
    if (!m_isStopped)
        calculateVolatile(last);
    if (m_isStopped) {
        std::for_each(found.steps().begin(), next, [&](const Step &done) { formulas.remove(done.formulas); });
        formulas.insert(last);
        forgetResults(formulas);
        return false;
    }
    m_map->mayGoOn(m_total, m_total);
    if (m_updater)
        m_updater->setProgress(100);
    return true;
}

ColumnRuns CalculationPass::withReaders(const QSet<Cell> &formulas) const
{
    ColumnRuns all(formulas);
    m_graph.addReaders(all.ranges(), all);
    return all;
}

void CalculationPass::leaveOutManual(ColumnRuns &formulas) const
{
    const QList<Sheet *> sheets = m_onlyAutomatic ? m_map->sheetList() : QList<Sheet *>();
    for (const Sheet *sheet : sheets) {
        if (!sheet->isAutoCalculationEnabled())
            formulas.remove(sheet);
    }
}

CalculationOrder CalculationPass::order(const ColumnRuns &formulas, CalculationOrder::By by, const CalculationOrder::FoundSources &found)
{
    const auto mayGoOn = [this] {
        ++m_done; // so little that the bar shows the formulas that are calculated
        ++m_total;
        return this->mayGoOn();
    };
    return CalculationOrder(m_graph, formulas, by, mayGoOn, found);
}

void CalculationPass::calculateVolatile(const ColumnRuns &formulas)
{
    using By = CalculationOrder::By;
    const QSet<Cell> &readingUnnamed = m_graph.readingUnnamedCells();
    const CalculationOrder found = order(formulas, readingUnnamed.isEmpty() ? By::Run : By::Cell);
    bool hasChanged = false;
    for (auto next = found.steps().begin(); next != found.steps().end();) {
        if (!mayGoOn())
            return;
        const auto behind = behindCircle(next, found.steps().end());
        hasChanged |= calculate(std::exchange(next, behind), behind);
    }
    if (hasChanged && !readingUnnamed.isEmpty())
        settleAll();
    findCircles(formulas);
}

void CalculationPass::settleAll()
{
    ColumnRuns unsettled = withReaders(m_graph.readingUnnamedCells());
    leaveOutManual(unsettled);
    const Steps steps = order(unsettled, CalculationOrder::By::Cell).steps();
    const bool isSettled = settle(steps);
    if (!isSettled && !m_map->isLoading() && std::none_of(steps.begin(), steps.end(), changesByItself)) {
        // There is a circle. Cells outside find their values again, those inside read only each other's error.
        for (const Step &step : steps)
            calculate(step.formulas.cell(step.formulas.first), true);
        settle(steps);
    }
}

/// The values in a circle may well stay the same: "=OFFSET(A1;1;0)" in A2.
void CalculationPass::findCircles(const ColumnRuns &formulas)
{
    const auto readsOne = [&](const QVector<SheetRange> &sources) {
        return std::any_of(sources.begin(), sources.end(), [&](const SheetRange &source) { return formulas.intersects(source); });
    };
    if (m_isStopped || std::none_of(m_found.begin(), m_found.end(), readsOne))
        return;
    const Steps steps = order(formulas, CalculationOrder::By::Cell, m_found).steps();
    const auto isNewCircle = [](const Step &step) {
        return step.ownSources == DependencyGraph::OwnSources::Circular && step.formulas.cell(step.formulas.first).value() != Value::errorCIRCLE();
    };
    if (std::any_of(steps.begin(), steps.end(), isNewCircle))
        settle(steps);
}

/// Some formulas read what others calculate after them, which no graph tells: goes back and forth until all values stay.
/// Answers whether they do.
bool CalculationPass::settle(const Steps &steps)
{
    const size_t count = steps.size();
    const size_t mostRounds = std::max(fewestRounds, mostSteps / std::max<size_t>(count, 1));
    bool hasChanged = true;
    for (size_t round = 1; hasChanged && round < mostRounds; ++round) {
        hasChanged = false;
        m_total += qint64(count);
        for (size_t i = 0; i < count; ++i) {
            if (!mayGoOn())
                return true;
            hasChanged |= calculate(steps[round % 2 ? count - 1 - i : i]);
        }
    }
    return !hasChanged;
}

/// One step, or a circle.
CalculationPass::Steps::const_iterator CalculationPass::behindCircle(Steps::const_iterator first, Steps::const_iterator end)
{
    return std::find_if(first, end, [](const Step &step) { return step.isLast; }) + 1;
}

bool CalculationPass::calculate(Steps::const_iterator first, Steps::const_iterator end)
{
    if (first->ownSources != DependencyGraph::OwnSources::Circular)
        return calculate(*first);
    ColumnRuns formulas;
    std::for_each(first, end, [&](const Step &step) { formulas.insert(step.formulas); });
    calculateCircle(formulas);
    return true;
}

/// Its formulas may name more than they read, as "=INDEX(A1:C9;2;1)" in C1, or read what makes no difference to them, as
/// "=COUNTIF(A:A;"x")" in A1. Those that are left in a circle have no result.
void CalculationPass::calculateCircle(const ColumnRuns &formulas)
{
    const auto begin = [&] {
        formulas.forEachCell([this](const Cell &cell) {
            m_free.remove(cell);
            calculate(cell, true);
        });
    };
    begin();
    const size_t count = size_t(formulas.count());
    const size_t mostRounds = std::max(fewestRounds, std::min(count * count, mostSteps / count)); // each may free only one more of them, or show that one isn't free
    QSet<Cell> bound;
    bool isSettled = false, wavers = false;
    for (size_t round = 0; !isSettled && round < mostRounds && mayGoOn(); ++round) { // what they read may depend on what others have found
        const Found found = findAmong(formulas);
        const Steps steps = order(formulas, CalculationOrder::By::Found, found.sources).steps();
        const int formerlyBound = bound.size();
        const QHash<Cell, Value> ownResults = resultsWithinCircles(steps, found, bound);
        isSettled = bound.size() == formerlyBound;
        if (!isSettled) {
            begin(); // others may have calculated with their results
            continue;
        }
        ColumnRuns changed;
        for (const Step &step : steps) {
            const Cell cell = step.formulas.cell(step.formulas.first);
            const bool isFree = step.ownSources != DependencyGraph::OwnSources::Circular || ownResults.contains(cell);
            if (isFree)
                m_free.insert(cell);
            else
                m_free.remove(cell);
            const Value result = ownResults.value(cell, isFree && found.isResult(cell, changed) ? found.results.value(cell) : Value());
            const bool hadResult = !cell.value().isError();
            const bool hasChanged = result.isEmpty() ? calculate(step) : store(cell, result);
            if (hasChanged)
                changed.insert(step.formulas);
            isSettled &= !hasChanged;
            wavers |= hasChanged && hadResult;
        }
    }
    if (!isSettled && wavers)
        begin();
}

CalculationPass::Found CalculationPass::findAmong(const ColumnRuns &formulas)
{
    Found found;
    formulas.forEachCell([&](const Cell &cell) {
        const Formula formula = cell.formula();
        if (formula.isEmpty())
            return; // taken away a moment ago, which the graph has yet to hear
        FormulaEvaluator evaluator(formula);
        evaluator.noteAllSources();
        const Value result = evaluator.result();
        const QVector<SheetRange> sources = withArrayFormulas(evaluator.foundSources());
        const auto isAmong = [&](const SheetRange &source) { return formulas.intersects(source); };
        std::copy_if(sources.begin(), sources.end(), std::back_inserter(found.sources[cell]), isAmong);
        const bool isArray = cell.sheet()->cellStorage()->locksCells(cell.column(), cell.row());
        if (!isArray && !keepsResult(cell.value(), formula) && !m_graph.readingUnnamedCells().contains(cell))
            found.results.insert(cell, cell.inChosenCurrency(result.element(0, 0)));
    });
    return found;
}

/// Of formulas that have one while others have none. Those that don't keep it when others have theirs are bound to the circle.
QHash<Cell, Value> CalculationPass::resultsWithinCircles(const Steps &steps, const Found &found, QSet<Cell> &bound)
{
    QHash<Cell, Value> results;
    for (const Step &step : steps) {
        const Cell cell = step.formulas.cell(step.formulas.first);
        const bool isArray = cell.sheet()->cellStorage()->locksCells(cell.column(), cell.row());
        if (step.ownSources != DependencyGraph::OwnSources::Circular || isArray || bound.contains(cell))
            continue;
        const Value former = cell.value();
        Value result = found.results.contains(cell) ? found.results.value(cell) : this->result(cell.formula()).element(0, 0);
        if (isNews(result, former) && !former.isError())
            bound.insert(cell);
        else if (!result.isError())
            results.insert(cell, result);
    }
    return results;
}

/// Whether a value is another one now.
bool CalculationPass::calculate(const Step &step)
{
    using OwnSources = DependencyGraph::OwnSources;
    const ColumnRun &run = step.formulas;
    const bool hasArrays = run.count() > 1 && !run.sheet->cellStorage()->lockedAreas(run.rect()).isEmpty();
    if (run.count() > 1 && step.ownSources == OwnSources::None && !hasArrays)
        return calculateTogether(run);
    bool hasChanged = false;
    for (int i = 0; i < run.count() && (i == 0 || mayGoOn()); ++i) {
        const Cell cell = run.cell(step.ownSources == OwnSources::Below ? run.last - i : run.first + i);
        hasChanged |= calculate(cell, step.ownSources == OwnSources::Circular && !m_free.contains(cell));
        ++m_done;
    }
    return hasChanged;
}

bool CalculationPass::calculateTogether(const ColumnRun &run)
{
    constexpr int patience = 20; // ms, after which windows may want to be painted
    CellStorage *const storage = run.sheet->cellStorage();
    for (const auto &evaluator : m_evaluators)
        evaluator->forgetRanges();
    const QScopedValueRollback<bool> together(m_isTogether, true);
    bool hasChanged = false;
    int size = 1; // one formula may take as long as all others
    QVector<Value> results;
    for (int row = run.first; row <= run.last && (row == run.first || mayGoOn()); m_done += results.size()) {
        QElapsedTimer timer;
        timer.start();
        const int first = row;
        bool hasNews = false;
        results.clear();
        for (; row <= run.last && results.size() < size; ++row) {
            const Formula *const formula = storage->formulaStorage()->find(run.column, row);
            if (!formula || formula->isEmpty())
                break;
            const Value *const stored = storage->valueStorage()->find(run.column, row);
            const Value &former = stored ? *stored : Value::empty();
            Value found = keepsResult(former, *formula) ? former : result(*formula).element(0, 0);
            const bool isNew = isNews(found, former);
            hasNews |= isNew;
            results.append(isNew ? found : former);
        }
        if (hasNews) {
            storage->setResults(run.column, first, results);
            m_map->rangeCache()->drop(run.sheet, QRect(run.column, first, 1, results.size()));
        }
        hasChanged |= hasNews;
        if (results.size() < size)
            ++row; // its formula was taken away a moment ago, which the graph has yet to hear
        size = timer.elapsed() < patience ? std::min(2 * size, lastRow) : std::max(size / 2, 1);
    }
    return hasChanged;
}

bool CalculationPass::calculate(const Cell &cell, bool isCircular)
{
    const Formula formula = cell.formula();
    if (formula.isEmpty())
        return false; // taken away a moment ago, which the graph has yet to hear
    if (keepsResult(cell.value(), formula))
        return false;
    const Value result = isCircular ? Value::errorCIRCLE() : this->result(formula);
    const CellStorage *const storage = cell.sheet()->cellStorage();
    if (!storage->locksCells(cell.column(), cell.row()))
        return store(cell, result.element(0, 0));

    // An array formula fills its area; a single value, row or column repeats.
    bool hasChanged = false;
    const QRect area = storage->lockedCells(cell.column(), cell.row());
    for (int row = 0; row < area.height(); ++row) {
        for (int column = 0; column < area.width(); ++column) {
            const unsigned sourceColumn = result.columns() > 1 ? column : 0;
            const unsigned sourceRow = result.rows() > 1 ? row : 0;
            const bool isThere = !result.isArray() || (sourceColumn < result.columns() && sourceRow < result.rows());
            hasChanged |= store(Cell(cell.sheet(), area.left() + column, area.top() + row),
                                isThere ? result.element(sourceColumn, sourceRow) : Value::errorNA());
        }
    }
    return hasChanged;
}

Value CalculationPass::result(const Formula &formula)
{
    FormulaEvaluator &evaluator = evaluatorFor(formula);
    const Value result = formula.cell().inChosenCurrency(evaluator.result());
    if (!evaluator.foundSources().isEmpty())
        m_found.insert(formula.cell(), withArrayFormulas(evaluator.foundSources()));
    else if (!m_found.isEmpty())
        m_found.remove(formula.cell());
    return result;
}

FormulaEvaluator &CalculationPass::evaluatorFor(const Formula &formula)
{
    constexpr size_t most = 8; // columns that go on from row to row with each other's results
    const auto fits = [&](const auto &evaluator) { return evaluator->program() == formula.program(); };
    const auto found = std::find_if(m_evaluators.begin(), m_evaluators.end(), fits);
    if (found != m_evaluators.end()) {
        std::rotate(m_evaluators.begin(), found, found + 1);
        m_evaluators.front()->moveTo(formula);
        if (!m_isTogether)
            m_evaluators.front()->forgetRanges();
        return *m_evaluators.front();
    }
    if (m_evaluators.size() == most)
        m_evaluators.pop_back();
    return **m_evaluators.insert(m_evaluators.begin(), std::make_unique<FormulaEvaluator>(formula));
}

/// Whether it is to be stored. An empty one becomes 0.
bool CalculationPass::isNews(Value &result, const Value &former) const
{
    if (result.isEmpty())
        result = Value(0);
    // Nearly the same is enough for what a file says. Later on, results would depend on what was there before.
    const bool isNear = former == result && former.format() == result.format();
    if (isNear && (m_map->isLoading() || !result.isFloat() || former.asFloat() == result.asFloat()))
        return false;
    // What a file says is better than an error, which may only mean that a function is missing here.
    const bool isFailure = result.isError() && result != Value::errorCIRCLE();
    return !isFailure || !m_map->isLoading() || former.isEmpty() || former.isError();
}

bool CalculationPass::store(const Cell &cell, Value result)
{
    if (!isNews(result, cell.value()))
        return false;
    cell.sheet()->cellStorage()->setValue(cell.column(), cell.row(), result);
    m_map->rangeCache()->drop(cell.sheet(), QRect(cell.cellPosition(), QSize(1, 1)));
    return true;
}

bool CalculationPass::mayGoOn()
{
    const int percent = m_total > 0 ? int(m_done * 100 / m_total) : 0;
    if (m_updater && percent != m_shownPercent)
        m_updater->setProgress(m_shownPercent = percent);
    m_isStopped = m_isStopped || !m_map->mayGoOn(m_done, m_total);
    return !m_isStopped;
}

/// Nobody may take former results for new ones, in a window or a file.
void CalculationPass::forgetResults(const ColumnRuns &formulas)
{
    formulas.forEachCell([](const Cell &cell) {
        if (keepsResult(cell.value(), cell.formula()))
            return;
        CellStorage *const storage = cell.sheet()->cellStorage();
        const QRect area = storage->lockedCells(cell.column(), cell.row());
        for (int row = area.top(); row <= area.bottom(); ++row) {
            for (int column = area.left(); column <= area.right(); ++column)
                storage->setValue(column, row, Value());
        }
    });
}
}
