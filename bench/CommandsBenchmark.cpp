// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AutoFillCommand.h"
#include "Canvas.h"
#include "CarryOut.h"
#include "CellSearch.h"
#include "CellToolBase.h"
#include "LargeWorkbook.h"
#include "PrintJob.h"
#include "Selection.h"

#include <CellStorage.h>
#include <Limits.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Style.h>

#include <KFind>
#include <VyAsk.h>
#include <VyColor.h>
#include <VyColorPopupAction.h>
#include <VyToolManager.h>
#include <VyUndoStack.h>
#include <VyZoomController.h>

#include <QAction>
#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QTemporaryDir>
#include <QTimer>

#include <benchmark/benchmark.h>

#include <ctime>

using namespace Orvanta::Abacon;

// Every command of the menus, on a list of 200,000 rows with 600,000 formulas, and taken back: processor time until the window shows
// the result, and how much memory it needs meanwhile. One workbook serves all; what a command leaves behind is an error.
// Run with QT_QPA_PLATFORM=offscreen, some of them: --benchmark_filter=border. EDITS_FOLDER keeps the workbook.

namespace
{
class Workbook
{
public:
    explicit Workbook(const QString &file)
        : view(openInWindow(file)), map(view->doc()->map()), sheet(view->activeSheet()), tool(static_cast<CellToolBase *>(VyToolManager::instance()->toolById(view->canvasWidget(), "TabrixCellToolId"))), silence(map)
    {
    }

    void select(const QRect &cells)
    {
        view->selection()->initialize(cells, sheet);
        settle(map);
    }
    void press(int key, Qt::KeyboardModifiers modifiers = Qt::NoModifier, const QString &text = QString())
    {
        QKeyEvent event(QEvent::KeyPress, key, modifiers, text);
        QApplication::sendEvent(view->canvasWidget(), &event);
    }
    /// Lets `choose` fill the dialog that the action opens, and confirms it.
    void inDialog(const char *action, const std::function<void(QDialog &)> &choose)
    {
        QTimer timer;
        QObject::connect(&timer, &QTimer::timeout, [&] {
            auto *const dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
            if (!dialog)
                return;
            timer.stop();
            choose(*dialog);
            const auto *const box = dialog->findChild<QDialogButtonBox *>();
            const QList<QAbstractButton *> buttons = box->buttons();
            for (QAbstractButton *button : buttons) {
                if (dialog->isVisible() && box->buttonRole(button) == QDialogButtonBox::AcceptRole)
                    button->click();
            }
            if (dialog->isVisible())
                dialog->reject();
        });
        timer.start(0);
        trigger(action);
    }
    void trigger(const char *name)
    {
        QAction *const action = tool->action(name) ? tool->action(name) : view->action(name);
        action->isEnabled() ? action->trigger() : qWarning("%s can't be used here", name);
    }

    View *const view;
    Map *const map;
    Sheet *const sheet;
    CellToolBase *const tool;
    Silence silence;
};

Workbook &sales()
{
    static Workbook workbook(fileWith("sales", fillSales));
    return workbook;
}

/// Some lines of the sheet as people see them.
QStringList sample(const Workbook &workbook)
{
    QStringList cells{QString::number(workbook.map->count())};
    for (int row : {1, 2, 3, 4, 17, 999, 1000, 100000, 199999, 200000, 200001, 300000}) {
        cells += QString::number(workbook.sheet->rowFormats()->rowHeight(row)) + (workbook.sheet->rowFormats()->isHiddenOrFiltered(row) ? " hidden" : "");
        for (int column = 1; column <= 15; ++column) {
            const Cell cell(workbook.sheet, column, row);
            const Style style = cell.style();
            cells += QString("%1 %2=%3 %4%5%6 %7 %8 %9").arg(cell.name(), cell.userInput(), cell.displayText()).arg(style.bold()).arg(style.halign()).arg(style.precision()).arg(style.backgroundColor().name(), style.fontFamily()).arg(style.fontSize())
                + QString(" %1 %2 %3 %4").arg(style.leftBorderPen().style()).arg(style.bottomBorderPen().style()).arg(cell.comment()).arg(cell.mergedXCells())
                + QString(" %1 %2").arg(workbook.sheet->columnFormat(column)->width()).arg(workbook.sheet->columnFormat(column)->isHidden());
        }
    }
    return cells;
}

double processorMilliseconds()
{
    return double(std::clock()) * 1000 / CLOCKS_PER_SEC;
}

struct Command {
    const char *name;
    std::function<void(Workbook &)> run;
};

void measure(benchmark::State &state, const QRect &cells, const Command &command)
{
    VyAsk::setHandler([](const VyAsk::Question &question) {
        return VyAsk::Answer{question.kind == VyAsk::YesNo ? VyAsk::No : question.kind == VyAsk::ContinueCancel ? VyAsk::Continue
                                                                                                                : VyAsk::Ok,
                             "Other name"};
    });
    Workbook &workbook = sales();
    VyUndoStack *const stack = workbook.view->doc()->undoStack();
    for (auto _ : state) {
        state.PauseTiming();
        workbook.view->setActiveSheet(workbook.sheet);
        workbook.select(cells);
        const QStringList before = sample(workbook);
        const int steps = stack->index();
        forgetPeak();
        const double memory = statusMegabytes("VmRSS:");
        workbook.silence.begin();
        state.ResumeTiming();
        command.run(workbook);
        settle(workbook.map);
        state.PauseTiming();
        state.counters["longest silence ms"] = workbook.silence.longest();
        state.counters["MB more"] = statusMegabytes("VmHWM:") - memory;
        const double start = processorMilliseconds();
        while (stack->index() > steps)
            stack->undo();
        settle(workbook.map);
        state.counters["undo ms"] = processorMilliseconds() - start;
        const QStringList after = sample(workbook);
        for (int i = 0; i < after.size(); ++i) {
            if (after.at(i) != before.value(i)) {
                state.SkipWithError(qPrintable(QString("left behind: %1, was %2").arg(after.at(i), before.value(i))));
                break;
            }
        }
        state.ResumeTiming();
    }
}

std::function<void(Workbook &)> action(const char *name)
{
    return [name](Workbook &workbook) { workbook.trigger(name); };
}

std::function<void(Workbook &)> dialog(const char *name, const std::function<void(QDialog &)> &choose)
{
    return [name, choose](Workbook &workbook) { workbook.inDialog(name, choose); };
}

std::function<void(Workbook &)> color(const char *name)
{
    return [name](Workbook &workbook) { emit static_cast<VyColorPopupAction *>(workbook.tool->action(name))->colorChanged(VyColor(QColor(Qt::red))); };
}

std::function<void(Workbook &)> search(const QString &text, const std::optional<QString> &replacement = {})
{
    return [=](Workbook &workbook) {
        CellSearch::Wanted wanted;
        wanted.pattern = text;
        wanted.replacement = replacement;
        CellSearch(workbook.tool, wanted).findNext();
    };
}

template<typename Control>
Control &control(QDialog &dialog, const char *name)
{
    auto *const found = dialog.findChild<Control *>(name);
    if (!found)
        qFatal("no control %s", name);
    return *found;
}

/// What is done to whatever is marked.
const Command onCells[] = {
    {"setDefaultStyle", action("setDefaultStyle")},
    {"increaseFontSize", action("increaseFontSize")},
    {"bold", action("bold")},
    {"alignCenter", action("alignCenter")},
    {"wrapText", action("wrapText")},
    {"verticalText", action("verticalText")},
    {"percent", action("percent")},
    {"currency", action("currency")},
    {"borderLeft", action("borderLeft")},
    {"borderAll", action("borderAll")},
    {"borderRemove", action("borderRemove")},
    {"borderOutline", action("borderOutline")},
    {"textColor", color("textColor")},
    {"backgroundColor", color("backgroundColor")},
    {"borderColor", color("borderColor")},
    {"increaseIndentation", action("increaseIndentation")},
    {"increasePrecision", action("increasePrecision")},
    {"decreasePrecision", action("decreasePrecision")},
    {"toUpperCase", action("toUpperCase")},
    {"firstLetterToUpperCase", action("firstLetterToUpperCase")},
    {"adjust", action("adjust")},
    {"adjustColumn", action("adjustColumn")},
    {"adjustRow", action("adjustRow")},
    {"clearAll", action("clearAll")},
    {"clearContents", action("clearContents")},
    {"clearComment", [](Workbook &workbook) { workbook.tool->action("clearComment")->trigger(); }},
    {"clearConditional", action("clearConditional")},
    {"clearValidity", action("clearValidity")},
    {"autoFilter", action("autoFilter")},
    {"autoSum", [](Workbook &workbook) {
         workbook.trigger("autoSum");
         workbook.tool->deleteEditor(false);
     }},
    {"comment", dialog("comment", [](QDialog &dialog) { control<QPlainTextEdit>(dialog, "commentEdit").setPlainText("A comment"); })},
    {"conditional", dialog("conditional", [](QDialog &dialog) {
         control<QComboBox>(dialog, "type1").setCurrentIndex(2);
         control<QLineEdit>(dialog, "firstValue1").setText("12");
     })},
    {"validity", dialog("validity", [](QDialog &dialog) { dialog.findChildren<QComboBox *>().first()->setCurrentIndex(1); })},
    {"cellStyle", dialog("cellStyle", [](QDialog &dialog) { control<QAbstractButton>(dialog, "center").click(); })},
    {"changeAngle", dialog("changeAngle", [](QDialog &dialog) { control<QSpinBox>(dialog, "angleInput").setValue(30); })},
    {"setAreaName", dialog("setAreaName", [](QDialog &dialog) { dialog.findChildren<QLineEdit *>().first()->setText("Prices"); })},
    {"find nothing", search("nowhere")},
    {"statusBar", [](Workbook &workbook) { workbook.view->calcStatusBarOp(); }},
    {"copyAsText", [](Workbook &workbook) { workbook.view->copyAsText(); }},
    {"edit_delete", action("edit_delete")},
};

/// What needs a range.
const Command onRanges[] = {
    {"mergeCells", action("mergeCells")},
    {"mergeCellsHorizontal", action("mergeCellsHorizontal")},
    {"mergeCellsVertical", action("mergeCellsVertical")},
    {"dissociateCells", action("dissociateCells")},
    {"hideRow", action("hideRow")},
    {"showSelRows", action("showSelRows")},
    {"equalizeRow", action("equalizeRow")},
    {"resizeRow", dialog("resizeRow", [](QDialog &dialog) { control<QDoubleSpinBox>(dialog, "sizeInput").setValue(20); })},
    {"format_break_before_row", action("format_break_before_row")},
    {"sheetFormat", dialog("sheetFormat", [](QDialog &) {})},
};

const Command onColumns[] = {
    {"hideColumn", action("hideColumn")},
    {"showSelColumns", action("showSelColumns")},
    {"equalizeCol", action("equalizeCol")},
    {"resizeCol", dialog("resizeCol", [](QDialog &dialog) { control<QDoubleSpinBox>(dialog, "sizeInput").setValue(20); })},
};

/// What begins at a cell, or is done to the whole sheet or workbook.
const Command onWorkbook[] = {
    {"type a number", [](Workbook &workbook) {
         workbook.press(Qt::Key_7, Qt::NoModifier, "7");
         workbook.press(Qt::Key_Return);
     }},
    {"delete a cell", action("clearContents")},
    {"colour a cell", color("backgroundColor")},
    {"insertSeries", dialog("insertSeries", [](QDialog &dialog) {
         control<QDoubleSpinBox>(dialog, "startValue").setValue(1);
         control<QDoubleSpinBox>(dialog, "stopValue").setValue(200000);
         control<QDoubleSpinBox>(dialog, "stepValue").setValue(1);
     })},
    {"fill with the mouse", [](Workbook &workbook) {
         auto command = std::make_unique<AutoFillCommand>();
         command->setSheet(workbook.sheet);
         command->setSourceRange(QRect(10, 1, 3, 2));
         command->setTargetRange(QRect(10, 1, 3, rows));
         command->add(QRect(10, 1, 3, rows), workbook.sheet);
         carryOut(std::move(command), workbook.map);
     }},
    {"find the last", search("Note 200000")},
    {"replace all", search("Note", "Remark")},
    {"Ctrl+Down", [](Workbook &workbook) { workbook.press(Qt::Key_Down, Qt::ControlModifier); }},
    {"Ctrl+Right", [](Workbook &workbook) { workbook.press(Qt::Key_Right, Qt::ControlModifier); }},
    {"Ctrl+End", [](Workbook &workbook) { workbook.press(Qt::Key_End, Qt::ControlModifier); }},
    {"Ctrl+Shift+Down", [](Workbook &workbook) { workbook.press(Qt::Key_Down, Qt::ControlModifier | Qt::ShiftModifier); }},
    {"selectAll", [](Workbook &workbook) {
         workbook.trigger("selectAll");
         workbook.view->calcStatusBarOp();
     }},
    {"scroll", [](Workbook &workbook) {
         QScrollBar *const bar = workbook.view->vertScrollBar();
         for (int i = 0; i <= 20; ++i) {
             bar->setValue(bar->maximum() / 20 * i);
             QCoreApplication::processEvents();
         }
         bar->setValue(0);
     }},
    {"zoom", [](Workbook &workbook) {
         for (double zoom : {0.25, 2.0, 1.0}) {
             workbook.view->zoomController()->setZoom(VyZoomMode::Constant, zoom);
             QCoreApplication::processEvents();
         }
     }},
    {"showPageBorders", [](Workbook &workbook) {
         workbook.trigger("showPageBorders");
         QCoreApplication::processEvents();
         workbook.trigger("showPageBorders");
     }},
    {"insertSheet", action("insertSheet")},
    {"duplicateSheet", action("duplicateSheet")},
    {"renameSheet", action("renameSheet")},
    {"RecalcWorkSheet", action("RecalcWorkSheet")},
    {"RecalcWorkBook", action("RecalcWorkBook")},
    {"documentSettingsDialog", dialog("documentSettingsDialog", [](QDialog &) {})},
    {"prepare printing", [](Workbook &workbook) { PrintJob(workbook.view).lastPage(); }},
};

struct Area {
    const char *name;
    QRect cells;
};
const Area aColumn{"filled column", QRect(6, 1, 1, rows)};
const Area wholeColumns{"whole columns", QRect(6, 1, 5, lastRow)};
const Area everything{"everything", QRect(1, 1, lastColumn, lastRow)};
const Area manyRows{"rows", QRect(1, 2, lastColumn, rows - 2)};
const Area aRange{"range", QRect(2, 2, 8, rows - 2)};
const Area aCell{"cell", QRect(6, 5, 1, 1)};

template<std::size_t count>
void add(const Command (&commands)[count], std::initializer_list<Area> areas)
{
    for (const Command &command : commands) {
        for (const Area &area : areas) {
            const std::string name = std::string(command.name) + " / " + area.name;
            benchmark::RegisterBenchmark(name.c_str(), [&command, cells = area.cells](benchmark::State &state) { measure(state, cells, command); })
                ->Iterations(1)
                ->Unit(benchmark::kMillisecond)
                ->MeasureProcessCPUTime();
        }
    }
}

[[maybe_unused]] const bool isListed = [] {
    add(onCells, {aColumn, wholeColumns, everything});
    add(onRanges, {aRange, manyRows});
    add(onColumns, {wholeColumns});
    add(onWorkbook, {aCell});
    return true;
}();
}
