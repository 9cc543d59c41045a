// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ApplyFilterCommand.h"
#include "CSVDataCommand.h"
#include "DataManipulator.h"
#include "SortManipulator.h"

#include <CellStorage.h>
#include <Database.h>
#include <Filter.h>
#include <Map.h>
#include <Sheet.h>

#include <QApplication>

#include <benchmark/benchmark.h>

using namespace Orvanta::Abacon;

// What dialogs do to tables: four million fields of a text file go into cells; a hundred thousand rows are sorted and filtered.

static Value fields(int columns, int rows)
{
    Value fields(Value::Array);
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            // Scatters the numbers over 0 to 100,002 in a way that is the same in each run: row 1
            // has 7919 in column 0 and 12645 in column 1.
            const int number = int((qint64(row) * 7919 + column * 104729) % 100003);
            // The column modulo 5 picks the kind: whole number, decimal number, street, date or a
            // fixed word. Row 1, column 3 has the number 22097 and so "2024-06-06". Days end at
            // 28, so each date exists in its month.
            const QString texts[] = {QString::number(number), QString::number(number / 8.0), QString("Main Street %1").arg(number % 500),
                                     QString("2024-%1-%2").arg(number % 12 + 1, 2, 10, QChar('0')).arg(number % 28 + 1, 2, 10, QChar('0')), "word"};
            fields.setElement(uint(column), uint(row), Value(texts[column % 5]));
        }
    }
    return fields;
}

// Takes the way of the import dialog: texts in, with a type for each column, and the command finds
// out what they are. Used as the thing measured by importText and as preparation by the sort and
// the filter.
static void import(Sheet *sheet, const Value &fields)
{
    CSVDataCommand command;
    command.setSheet(sheet);
    // The command asks for one row at a time. The function refers to the table instead of copying
    // it, so the table must outlive redo().
    command.setFields(int(fields.rows()), [&fields](int row) {
        QVector<QString> texts;
        for (uint column = 0; column < fields.columns(); ++column)
            texts.append(fields.element(column, uint(row)).asString());
        return texts;
    });
    QList<VyCsvImportDialog::DataType> types;
    for (uint column = 0; column < fields.columns(); ++column)
        types.append(VyCsvImportDialog::Generic);
    command.setColumnDataTypes(types);
    command.setDecimalSymbol(".");
    command.setThousandsSeparator(",");
    // Fields count from 0 and cells from 1: the field in column 0, row 0 goes to A1.
    command.add(QRect(1, 1, int(fields.columns()), int(fields.rows())), sheet);
    command.redo();
    // Handles the pending damages now, so that their cost belongs to the import and not to what
    // follows.
    sheet->map()->flushDamages();
}

static void preview(benchmark::State &state)
{
    const Value table = fields(20, int(state.range(0)));
    QByteArray text;
    // Joined with plain commas and no quotes, which works because none of the texts made by
    // fields() contains a comma or a line break.
    for (uint row = 0; row < table.rows(); ++row) {
        for (uint column = 0; column < table.columns(); ++column)
            text += table.element(column, row).asString().toUtf8() + (column + 1 < table.columns() ? ',' : '\n');
    }
    // Made and shown before the loop, so only taking in the text and the events that follow from
    // it are timed.
    VyCsvImportDialog dialog(nullptr);
    dialog.show();
    for (auto _ : state) {
        dialog.setData(text);
        QApplication::processEvents();
    }
}
BENCHMARK(preview)->Arg(200000)->Unit(benchmark::kMillisecond)->Iterations(1);

static void importText(benchmark::State &state)
{
    const Value table = fields(20, int(state.range(0)));
    Map map;
    Sheet *const sheet = map.addNewSheet();
    for (auto _ : state)
        import(sheet, table);
}
// With 20 columns these are 400,000 and 4,000,000 fields. One pass each, so the import always
// meets an empty sheet.
BENCHMARK(importText)->Arg(20000)->Arg(200000)->Unit(benchmark::kMillisecond)->Iterations(1);

static void importRecords(benchmark::State &state)
{
    Value records(Value::Array);
    for (uint row = 0; row < uint(state.range(0)); ++row) {
        // Odd columns get numbers, even ones texts: row 3, column 5 is 15. These are values with a
        // type already, so unlike in importText no text has to be interpreted.
        for (uint column = 0; column < 20; ++column)
            records.setElement(column, row, column % 2 ? Value(qint64(row) * column) : Value(QString("Main Street %1").arg(row)));
    }
    Map map;
    Sheet *const sheet = map.addNewSheet();
    for (auto _ : state) {
        DataManipulator command;
        command.setSheet(sheet);
        command.setValue(records);
        command.add(QRect(1, 1, 20, int(records.rows())), sheet);
        command.redo();
        map.flushDamages();
    }
}
BENCHMARK(importRecords)->Arg(100000)->Unit(benchmark::kMillisecond)->Iterations(1);

static void sortByThreeKeys(benchmark::State &state)
{
    Map map;
    Sheet *const sheet = map.addNewSheet();
    import(sheet, fields(5, 100000));
    for (auto _ : state) {
        SortManipulator command;
        command.setSheet(sheet);
        // Columns count from 0 within the range: street, then date, then whole number. There are
        // only 500 streets for 100,000 rows, about 200 rows each, so the later keys really are
        // needed.
        command.addCriterion(2, Qt::AscendingOrder, Qt::CaseInsensitive);
        command.addCriterion(3, Qt::DescendingOrder, Qt::CaseInsensitive);
        command.addCriterion(0, Qt::AscendingOrder, Qt::CaseInsensitive);
        command.add(QRect(1, 1, 5, 100000), sheet);
        command.redo();
        map.flushDamages();
        // Undoing is left out of the time. It restores the first order, so that each pass sorts
        // the same rows and not sorted ones.
        state.PauseTiming();
        command.undo();
        state.ResumeTiming();
    }
}
BENCHMARK(sortByThreeKeys)->Unit(benchmark::kMillisecond)->Iterations(3);

static void filter(benchmark::State &state)
{
    Map map;
    Sheet *const sheet = map.addNewSheet();
    import(sheet, fields(5, 100000));
    Filter filter;
    // Both conditions must hold. The street alone leaves about 200 of the 100,000 rows.
    filter.addCondition(Filter::AndComposition, 2, Filter::Match, "Main Street 7");
    // NumberMode matters here: compared as text, "1000" would come before "500" and be left out.
    filter.addCondition(Filter::AndComposition, 0, Filter::Greater, "500", Qt::CaseInsensitive, Filter::NumberMode);
    Database database("records");
    database.setRange(Region(QRect(1, 1, 5, 100000), sheet));
    database.setFilter(filter);
    for (auto _ : state) {
        ApplyFilterCommand command;
        command.setSheet(sheet);
        command.setDatabase(database);
        command.add(QRect(1, 1, 5, 100000), sheet);
        command.redo();
        map.flushDamages();
    }
}
BENCHMARK(filter)->Unit(benchmark::kMillisecond)->Iterations(3);
