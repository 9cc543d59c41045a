// SPDX-License-Identifier: LGPL-2.0-or-later
// Recalculation must take time in proportion to the formulas that are concerned, whatever their arrangement.
#include "Cell.h"
#include "Damages.h"
#include "DependencyManager.h"
#include "Formula.h"
#include "Function.h"
#include "FunctionRepository.h"
#include "Map.h"
#include "RecalcManager.h"
#include "Region.h"
#include "Sheet.h"
#include "Value.h"
#include "ValueCalc.h"

#include <benchmark/benchmark.h>

using namespace Orvanta::Abacon;

namespace
{
struct Workbook {
    Map map{nullptr, 1};
    Sheet *sheet = map.addNewSheet("Sheet1");

    Workbook() { map.setLoading(true); }

    void setFormula(int column, int row, const QString &expression)
    {
        Cell cell(sheet, column, row);
        Formula formula(sheet, cell);
        formula.setExpression(expression);
        cell.setFormula(formula);
    }
    void setValue(int column, int row, double value) { Cell(sheet, column, row).setValue(Value(value)); }

    void calculate()
    {
        map.dependencyManager()->updateAllDependencies(&map);
        map.recalcManager()->recalcMap();
    }

    void change(int column, int row, double value)
    {
        setValue(column, row, value);
        map.recalcManager()->regionChanged(Region(column, row, sheet));
    }
};

void fillChain(Workbook &book, int length)
{
    book.setValue(1, 1, 1);
    for (int row = 2; row <= length; ++row)
        book.setFormula(1, row, QString("=A%1+1").arg(row - 1));
}

void openChain(benchmark::State &state)
{
    for (auto _ : state) {
        Workbook book;
        fillChain(book, state.range(0));
        book.calculate();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(openChain)->Arg(10000)->Arg(100000)->Arg(1000000)->Unit(benchmark::kMillisecond);

void changeStartOfChain(benchmark::State &state)
{
    Workbook book;
    fillChain(book, state.range(0));
    book.calculate();
    double value = 1;
    for (auto _ : state)
        book.change(1, 1, ++value);
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(changeStartOfChain)->Arg(10000)->Arg(100000)->Arg(1000000)->Unit(benchmark::kMillisecond);

/// The result of the last row stands in the first: the order of calculation runs against that of storage.
void openChainUpwards(benchmark::State &state)
{
    for (auto _ : state) {
        Workbook book;
        const int length = state.range(0);
        for (int row = 1; row < length; ++row)
            book.setFormula(1, row, QString("=A%1+1").arg(row + 1));
        book.setValue(1, length, 1);
        book.calculate();
    }
}
BENCHMARK(openChainUpwards)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);

/// One of very many formulas depends on the cell.
void changeOneConstant(benchmark::State &state)
{
    Workbook book;
    for (int row = 1; row <= state.range(0); ++row) {
        book.setValue(1, row, row);
        book.setFormula(2, row, QString("=A%1*2").arg(row));
    }
    book.calculate();
    double value = 1;
    for (auto _ : state)
        book.change(1, 5, ++value);
}
BENCHMARK(changeOneConstant)->Arg(1000)->Arg(1000000)->Unit(benchmark::kMicrosecond);

Value total(QVector<Value> args, ValueCalc *calc, FuncExtra *)
{
    return calc->sum(args, false);
}

/// A thousand sums over whole columns that hold three cells.
void sumWholeColumns(benchmark::State &state)
{
    const auto sum = QSharedPointer<Function>::create("TESTTOTAL", total);
    sum->setAcceptArray();
    FunctionRepository::self()->add(sum);
    Workbook book;
    for (int row = 1; row <= 3; ++row)
        book.setValue(1, row, row);
    for (int row = 1; row <= 1000; ++row)
        book.setFormula(3, row, "=TESTTOTAL(A:B)");
    book.calculate();
    for (auto _ : state)
        book.change(1, 1, state.iterations());
}
BENCHMARK(sumWholeColumns)->Unit(benchmark::kMillisecond);

/// "=TESTTOTAL(A$1:A5)" beside each row, with column A a chain.
void growingSums(benchmark::State &state)
{
    Workbook book;
    fillChain(book, state.range(0));
    for (int row = 1; row <= state.range(0); ++row)
        book.setFormula(2, row, QString("=TESTTOTAL(A$1:A%1)").arg(row));
    book.calculate();
    double value = 1;
    for (auto _ : state)
        book.change(1, 1, ++value);
}
BENCHMARK(growingSums)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond);

/// Three columns of equal formulas, and all of them read one cell.
void changeWhatColumnsRead(benchmark::State &state)
{
    Map map{nullptr, 1};
    Sheet *const sheet = map.addNewSheet("Sheet1");
    map.setLoading(true);
    for (int row = 1; row <= state.range(0); ++row) {
        Cell(sheet, 1, row).setValue(Value(row));
        Cell(sheet, 2, row).setValue(Value("a text"));
        int column = 3;
        for (const char *formula : {"=A%1*$Z$1", "=C%1-A%1", "=C%1+D%1*0.19"})
            Cell(sheet, column++, row).parseUserInput(QString(formula).arg(row));
    }
    map.setLoading(false);
    map.addDamage(new WorkbookDamage(&map, WorkbookDamage::Formula | WorkbookDamage::Value));
    map.flushDamages();
    map.flushDamages();
    double value = 1;
    for (auto _ : state) {
        Cell(sheet, 26, 1).setValue(Value(++value));
        map.flushDamages();
        state.PauseTiming();
        map.flushDamages();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0) * 3);
}
BENCHMARK(changeWhatColumnsRead)->Arg(200000)->Unit(benchmark::kMillisecond);

/// Each row goes on where the one above it ended, as in the plan of a loan: the columns read each other.
void changeStartOfPlan(benchmark::State &state)
{
    Workbook book;
    book.setValue(4, 1, 100000);
    for (int row = 2; row <= state.range(0); ++row) {
        book.setFormula(2, row, QString("=D%1*0.01").arg(row - 1));
        book.setFormula(3, row, QString("=1000-B%1").arg(row));
        book.setFormula(4, row, QString("=D%1-C%2").arg(row - 1).arg(row));
    }
    book.calculate();
    double value = 100000;
    for (auto _ : state)
        book.change(4, 1, ++value);
    state.SetItemsProcessed(state.iterations() * state.range(0) * 3);
}
BENCHMARK(changeStartOfPlan)->Arg(100000)->Unit(benchmark::kMillisecond);
}
