// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Canvas.h"
#include "Doc.h"
#include "PrintJob.h"
#include "View.h"
#include "WorkbookWindow.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Damages.h>
#include <DependencyManager.h>
#include <Map.h>
#include <Sheet.h>
#include <Value.h>

#include <QCoreApplication>
#include <QFileInfo>
#include <QPrinter>
#include <QScrollBar>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

using namespace Orvanta::Abacon;

// Pictures of a large workbook in a window of 1,920 × 1,080. SHEET_FILE names the workbook; without one it is made.
// Run with QT_QPA_PLATFORM=offscreen.

static void fill(Map *map)
{
    Sheet *const sheet = map->addNewSheet("Data");
    map->setLoading(true);
    for (int row = 1; row <= 100000; ++row) {
        for (int column = 1; column <= 10; ++column) {
            // Columns 3, 6 and 9 hold words, 4,000 different ones; the others hold numbers. Row 1
            // gets 7919 / 8 = 989.875 in each of its number columns.
            const Value value = column % 3 ? Value(qint64(row) * 7919 % 100003 / 8.0) : Value(QString("word %1").arg(row % 4000));
            Cell cell(sheet, column, row);
            cell.setValue(value);
            cell.setRawUserInput(column % 3 ? QString::number(value.asFloat()) : value.asString());
        }
        // Column K doubles column A. changedValue relies on it: a new number in A5 changes K5 as
        // well.
        Cell(sheet, 11, row).setRawUserInput(QString("=A%1*2").arg(row));
    }
    map->setLoading(false);
    // The workbook is marked as a whole, once, after loading has ended, and the flush handles that
    // now instead of in the first measurement.
    map->addDamage(new WorkbookDamage(map, WorkbookDamage::Formula | WorkbookDamage::Value));
    map->flushDamages();
}

static View *largeView()
{
    // Made at the first call and then shared by all benchmarks here, so the workbook is filled or
    // opened once. What one benchmark leaves behind, such as a scroll position or a changed cell,
    // the next one meets.
    static View *const view = [] {
        View *const view = showWorkbook([](Doc *doc) {
            if (qEnvironmentVariableIsSet("SHEET_FILE"))
                doc->openFile(qEnvironmentVariable("SHEET_FILE"));
            else
                fill(doc->map());
        });
        // Lets the window handle its first events before anything is timed.
        QCoreApplication::processEvents();
        return view;
    }();
    return view;
}

/// After what is prepared while nobody does anything.
static View *quietView()
{
    // Asked for here and its result dropped, so that work needed to have the graph falls before
    // the timed loops of the callers.
    largeView()->doc()->map()->dependencyManager()->graph();
    return largeView();
}

/// Nothing is laid out yet.
static void firstPicture(benchmark::State &state)
{
    View *const view = largeView();
    Map *const map = view->doc()->map();
    for (auto _ : state) {
        // Without dropping the styles and marking the content anew, the passes after the first
        // would find what an earlier one had prepared.
        view->activeSheet()->cellStorage()->invalidateStyleCache();
        map->addDamage(new SheetDamage(view->activeSheet(), SheetDamage::Content));
        map->flushDamages();
        // repaint() paints before it returns; update() would only queue an event, and the pass
        // would end without a picture.
        view->canvasWidget()->repaint();
    }
}
BENCHMARK(firstPicture)->Unit(benchmark::kMillisecond);

static double megabytesInUse()
{
    QFile file("/proc/self/status");
    file.open(QIODevice::ReadOnly);
    const QByteArray status = file.readAll();
    // Twelve characters after the label hold the padded number and its unit: "204800 kB" becomes
    // 204800 and then 200 MB.
    return status.mid(status.indexOf("VmRSS:") + 6, 12).trimmed().split(' ').first().toDouble() / 1024;
}

/// By so many pixels, through the whole sheet.
static void scroll(benchmark::State &state)
{
    View *const view = quietView();
    QScrollBar *const bar = view->vertScrollBar();
    // Starts at the top, with that picture already painted, so that the memory taken next is a
    // fair base.
    bar->setValue(0);
    QCoreApplication::processEvents();
    const double before = megabytesInUse();
    for (auto _ : state) {
        // A step that would reach the end goes back to the top instead, so the passes also go on
        // in a short sheet.
        bar->setValue(bar->value() + int(state.range(0)) < bar->maximum() ? bar->value() + int(state.range(0)) : 0);
        QCoreApplication::processEvents();
    }
    state.counters["MB grown"] = megabytesInUse() - before;
    // The view is shared, so the next benchmark should find it at the top again.
    bar->setValue(0);
    QCoreApplication::processEvents();
}
// The number of passes is fixed so that the memory grown always belongs to the same way: 60,000 or
// 900,000 pixels, less where the sheet ends sooner.
BENCHMARK(scroll)->Arg(60)->Arg(900)->Iterations(1000)->Unit(benchmark::kMillisecond);

/// With the formulas that depend on it.
static void changedValue(benchmark::State &state)
{
    View *const view = quietView();
    Cell cell(view->activeSheet(), 1, 5);
    int number = 0;
    for (auto _ : state) {
        // A new number each time, so that no pass enters the value the cell already has.
        cell.parseUserInput(QString::number(++number));
        view->doc()->map()->flushDamages();
        QCoreApplication::processEvents();
    }
}
BENCHMARK(changedValue)->Unit(benchmark::kMillisecond);

/// The first hundred pages as a PDF, which PDF_FILE names to keep it.
static void printPages(benchmark::State &state)
{
    View *const view = largeView();
    const QTemporaryDir folder;
    // The default lies in the temporary folder and goes with it when this function returns; hence
    // the size is read before that.
    const QString file = qEnvironmentVariable("PDF_FILE", folder.filePath("pages.pdf"));
    for (auto _ : state) {
        PrintJob job(view);
        job.printer().setOutputFileName(file);
        job.printer().setPrintRange(QPrinter::PageRange);
        job.printer().setFromTo(1, 100);
        job.startPrinting();
    }
    state.counters["kB"] = double(QFileInfo(file).size()) / 1000;
}
BENCHMARK(printPages)->Iterations(1)->Unit(benchmark::kMillisecond);
