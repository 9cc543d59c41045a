// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AdjustColumnRowManipulator.h"
#include "AutoFillCommand.h"
#include "Canvas.h"
#include "CarryOut.h"
#include "CellSearch.h"
#include "CellToolBase.h"
#include "CommentCommand.h"
#include "CondtionCommand.h"
#include "DataManipulator.h"
#include "GoalSeekDialog.h"
#include "LargeWorkbook.h"
#include "MergeCommand.h"
#include "PrintJob.h"
#include "Selection.h"
#include "Snippet.h"
#include "SpellCheckCommand.h"

#include <ApplyFilterCommand.h>
#include <CalculationSettings.h>
#include <CellStorage.h>
#include <CustomStyle.h>
#include <Database.h>
#include <Filter.h>
#include <Limits.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Style.h>
#include <StyleManager.h>

#include <KFind>
#include <VyAsk.h>
#include <VyColor.h>
#include <VyColorPopupAction.h>
#include <VyShape.h>
#include <VyToolManager.h>
#include <VyUndoStack.h>
#include <VyZoomController.h>

#include <QAction>
#include <QClipboard>
#include <QMimeData>
#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPrinter>
#include <QPushButton>
#include <QScrollBar>
#include <QTemporaryDir>
#include <QTextEdit>
#include <QTimer>

#include <benchmark/benchmark.h>

#include <ctime>

using namespace Orvanta::Abacon;

// Every command of the menus, on a list of 200,000 rows with 600,000 formulas, and taken back: processor time until the window shows
// the result, and how much memory it needs meanwhile. One workbook serves all; what a command leaves behind is an error.
// Run with QT_QPA_PLATFORM=offscreen, some of them: --benchmark_filter=border. EDITS_FOLDER keeps the workbook.

namespace
{
// Measures commands on large workbooks in a window. The tables below name each command and how to
// run it, by action, dialog, keys or direct call; at program start they are combined with areas of
// cells and registered as benchmarks. For each one, measure selects the area, runs the command,
// undoes it and compares samples of the sheet from before and after. Workbooks are opened at first
// use and then shared, so a command has to restore what the undo stack doesn't cover. The small
// edits are timed by measureEdits instead, after a burden has been added.
class Workbook
{
public:
    explicit Workbook(const QString &file)
        : view(openInWindow(file)), map(view->doc()->map()), sheet(view->activeSheet()), tool(cellToolOf(view)), silence(map)
    {
    }

    // Settled at once, so that the work a new selection causes isn't charged to the command
    // measured next.
    void select(const QRect &cells)
    {
        view->selection()->initialize(cells, sheet);
        settle(map);
    }
    void press(int key, Qt::KeyboardModifiers modifiers = Qt::NoModifier, const QString &text = QString())
    {
        // Sent straight to the canvas, whatever has the focus, and handled before sendEvent
        // returns.
        QKeyEvent event(QEvent::KeyPress, key, modifiers, text);
        QApplication::sendEvent(view->canvasWidget(), &event);
    }
    /// Lets `choose` fill the dialog that the action opens, and confirms it.
    void inDialog(const char *action, const std::function<void(QDialog &)> &choose)
    {
        // A modal dialog holds up trigger until it is closed, so the timer has to be running
        // before. It then fires within the dialog's own event loop.
        QTimer timer;
        QObject::connect(&timer, &QTimer::timeout, [&] {
            auto *const dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
            // Not open yet: the timer keeps firing, and the next round looks again.
            if (!dialog)
                return;
            // Stopped before the dialog is filled, or an event loop run by choose could fill it a
            // second time.
            timer.stop();
            choose(*dialog);
            const auto *const box = dialog->findChild<QDialogButtonBox *>();
            const QList<QAbstractButton *> buttons = box->buttons();
            // Only buttons that accept are clicked, so Cancel and Apply are left alone. The dialog
            // may close at the first click, after which no other button may be pressed.
            for (QAbstractButton *button : buttons) {
                if (dialog->isVisible() && box->buttonRole(button) == QDialogButtonBox::AcceptRole)
                    button->click();
            }
            // A dialog that did not accept its input would keep trigger waiting without end.
            if (dialog->isVisible())
                dialog->reject();
        });
        timer.start(0);
        trigger(action);
    }
    void trigger(const char *name)
    {
        // The cell tool comes first where both it and the view have an action of this name. One of
        // them must have it.
        QAction *const action = tool->action(name) ? tool->action(name) : view->action(name);
        // A disabled action is skipped with a warning, so the figures of such a run are those of
        // doing nothing.
        action->isEnabled() ? action->trigger() : qWarning("%s can't be used here", name);
    }

    // The order of these members matters: they are initialized as declared, and the later ones are
    // taken from view or map.
    View *const view;
    Map *const map;
    Sheet *const sheet;
    CellToolBase *const tool;
    Silence silence;
};

// Opened at the first call, so a run filtered to other benchmarks doesn't wait for it, and kept
// until the program ends.
Workbook &sales()
{
    static Workbook workbook(fileWith("sales", fillSales));
    return workbook;
}

/// Some lines of the sheet as people see them.
QStringList sample(const Workbook &workbook)
{
    // The number of sheets goes first, so that a sheet left over is noticed too.
    QStringList cells{QString::number(workbook.map->count())};
    // Rows from the start, middle and end of the list, and two beyond it, where a command on whole
    // columns may leave something. With the count of sheets this makes 1 + 12 * (1 + 15) = 193
    // entries.
    for (int row : {1, 2, 3, 4, 17, 999, 1000, 100000, 199999, 200000, 200001, 300000}) {
        cells += QString::number(workbook.sheet->rowFormats()->rowHeight(row)) + (workbook.sheet->rowFormats()->isHiddenOrFiltered(row) ? " hidden" : "");
        for (int column = 1; column <= 15; ++column) {
            const Cell cell(workbook.sheet, column, row);
            const Style style = cell.style();
            // The name of the cell leads its entry, so that the error message of measure tells
            // where the difference is.
            cells += QString("%1 %2=%3 %4%5%6 %7 %8 %9").arg(cell.name(), cell.userInput(), cell.displayText()).arg(style.bold()).arg(style.halign()).arg(style.precision()).arg(style.backgroundColor().name(), style.fontFamily()).arg(style.fontSize())
                + QString(" %1 %2 %3 %4").arg(style.leftBorderPen().style()).arg(style.bottomBorderPen().style()).arg(cell.comment()).arg(cell.mergedXCells())
                + QString(" %1 %2").arg(workbook.sheet->columnFormat(column)->width()).arg(workbook.sheet->columnFormat(column)->isHidden());
        }
    }
    return cells;
}

double processorMilliseconds()
{
    // Processor time of the whole process with all its threads; waiting doesn't count. At
    // 1,000,000 clocks per second, 250,000 clocks are 250 ms.
    return double(std::clock()) * 1000 / CLOCKS_PER_SEC;
}

struct Command {
    // Becomes part of the benchmark's name, which --benchmark_filter looks at.
    const char *name;
    // May push any number of undo steps, but has to take back by itself what the undo stack
    // doesn't know, such as zoom or scrolling.
    std::function<void(Workbook &)> run;
};

void measure(benchmark::State &state, Workbook &workbook, const QRect &cells, const Command &command)
{
    // Nobody is there to answer, so questions get fixed answers: No to yes or no, Continue where
    // one may cancel, Ok to the rest. A command that asks for a text, as for a new sheet name,
    // gets "Other name".
    VyAsk::setHandler([](const VyAsk::Question &question) {
        return VyAsk::Answer{question.kind == VyAsk::YesNo ? VyAsk::No : question.kind == VyAsk::ContinueCancel ? VyAsk::Continue
                                                                                                                : VyAsk::Ok,
                             "Other name"};
    });
    VyUndoStack *const stack = workbook.view->doc()->undoStack();
    for (auto _ : state) {
        state.PauseTiming();
        // The command before may have ended on another sheet, and sample and selection are meant
        // for this one.
        workbook.view->setActiveSheet(workbook.sheet);
        workbook.select(cells);
        const QStringList before = sample(workbook);
        const int steps = stack->index();
        // Sets back the peak of memory, so that VmHWM below tells the peak of this command and not
        // that of an earlier one. With 900 MB in use before and a peak of 1,150 MB, the counter
        // shows 250.
        forgetPeak();
        const double memory = statusMegabytes("VmRSS:");
        workbook.silence.begin();
        state.ResumeTiming();
        command.run(workbook);
        // Within the timed part: the command is done only when its consequences are.
        settle(workbook.map);
        state.PauseTiming();
        state.counters["longest silence ms"] = workbook.silence.longest();
        state.counters["MB more"] = statusMegabytes("VmHWM:") - memory;
        workbook.silence.begin();
        const double start = processorMilliseconds();
        // A command can push several steps or none. If the index was 4 and is now 6, two steps are
        // undone; what was there before stays.
        while (stack->index() > steps)
            stack->undo();
        settle(workbook.map);
        state.counters["undo ms"] = processorMilliseconds() - start;
        state.counters["undo longest silence ms"] = workbook.silence.longest();
        const QStringList after = sample(workbook);
        for (int i = 0; i < after.size(); ++i) {
            // The first difference is enough; others often follow from it and would only replace
            // the message.
            if (after.at(i) != before.value(i)) {
                state.SkipWithError(qPrintable(QString("left behind: %1, was %2").arg(after.at(i), before.value(i))));
                break;
            }
        }
        state.ResumeTiming();
    }
}

// The returned function keeps the pointer and not the text, so the name must live as long as the
// tables do; a literal does.
std::function<void(Workbook &)> action(const char *name)
{
    return [name](Workbook &workbook) { workbook.trigger(name); };
}

// The choices are copied into the returned function, which runs long after the table was filled.
std::function<void(Workbook &)> dialog(const char *name, const std::function<void(QDialog &)> &choose)
{
    return [name, choose](Workbook &workbook) { workbook.inDialog(name, choose); };
}

// Emits the signal of a chosen colour instead of opening the popup, which would need a click. The
// name must be that of a colour action, as the cast isn't checked.
std::function<void(Workbook &)> color(const char *name)
{
    return [name](Workbook &workbook) { emit static_cast<VyColorPopupAction *>(workbook.tool->action(name))->colorChanged(VyColor(QColor(Qt::red))); };
}

// Without a replacement the text is only looked for. Both are copied, since the search runs long
// after this call.
std::function<void(Workbook &)> search(const QString &text, const std::optional<QString> &replacement = {})
{
    return [=](Workbook &workbook) {
        CellSearch::Wanted wanted;
        wanted.pattern = text;
        wanted.replacement = replacement;
        CellSearch(workbook.tool, wanted).findNext();
    };
}

// Ends the program when the dialog has no such control of this type, with its name in the message;
// carrying on would mean using a null reference.
template<typename Control>
Control &control(QDialog &dialog, const char *name)
{
    auto *const found = dialog.findChild<Control *>(name);
    if (!found)
        qFatal("no control %s", name);
    return *found;
}

// Does nothing when no popup is open, so it may be called in doubt.
void closePopup()
{
    if (QWidget *const popup = QApplication::activePopupWidget())
        popup->close();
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
         // Closes the editor that the action leaves in the cell, or the next command would begin
         // with it open.
         workbook.tool->deleteEditor(false);
     }},
    {"comment", dialog("comment", [](QDialog &dialog) { control<QPlainTextEdit>(dialog, "commentEdit").setPlainText("A comment"); })},
    {"conditional", dialog("conditional", [](QDialog &dialog) {
         // The condition is chosen by its place in the list, so a new entry before it would change
         // what is measured.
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
    {"cut and paste", [](Workbook &workbook) {
         workbook.trigger("cut");
         // N1 is outside the columns marked in most runs, yet among the 15 columns that sample
         // reads, so leftovers of the paste are noticed.
         workbook.select(QRect(14, 1, 1, 1));
         workbook.trigger("paste");
     }},
    {"copy and paste", [](Workbook &workbook) {
         workbook.trigger("copy");
         workbook.select(QRect(14, 1, 1, 1));
         workbook.trigger("paste");
     }},
    {"copy to another spreadsheet", [](Workbook &workbook) {
         workbook.trigger("copy");
         // Asks for the data as the other program would when pasting; copying alone need not have
         // produced them.
         benchmark::DoNotOptimize(QGuiApplication::clipboard()->mimeData()->data(snippetMimeType));
     }},
    {"replace", search("1", "2")},
    {"textToColumns", dialog("textToColumns", [](QDialog &) {})},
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

// Registered only with areas that reach from row 1 to the last row.
const Command onColumns[] = {
    {"hideColumn", action("hideColumn")},
    {"showSelColumns", action("showSelColumns")},
    {"equalizeCol", action("equalizeCol")},
    {"resizeCol", dialog("resizeCol", [](QDialog &dialog) { control<QDoubleSpinBox>(dialog, "sizeInput").setValue(20); })},
};

/// What begins at a cell, or is done to the whole sheet or workbook.
const Command onWorkbook[] = {
    {"type a number", [](Workbook &workbook) {
         // The digit has to be given as text as well, because a key event made by hand derives
         // none from its key. Return then ends the entry.
         workbook.press(Qt::Key_7, Qt::NoModifier, "7");
         workbook.press(Qt::Key_Return);
     }},
    {"delete a cell", action("clearContents")},
    {"colour a cell", color("backgroundColor")},
    {"insertSeries", dialog("insertSeries", [](QDialog &dialog) {
         control<QDoubleSpinBox>(dialog, "startValue").setValue(1);
         // From 1 to 200,000 in steps of 1, which makes 200,000 cells.
         control<QDoubleSpinBox>(dialog, "stopValue").setValue(200000);
         control<QDoubleSpinBox>(dialog, "stepValue").setValue(1);
     })},
    {"fill with the mouse", [](Workbook &workbook) {
         // Builds by hand what dragging the corner of a cell would do. M1 first gets a formula,
         // parsed because of setParsing, and is then filled down the column, so that M17 reads
         // =E17*2. These are two commands, and the loop in measure undoes both.
         auto formula = std::make_unique<DataManipulator>();
         formula->setParsing(true);
         formula->setValue(Value("=E1*2"));
         carryOut(std::move(formula), Region(QRect(13, 1, 1, 1), workbook.sheet));
         auto command = std::make_unique<AutoFillCommand>();
         command->setSheet(workbook.sheet);
         command->setSourceRange(QRect(13, 1, 1, 1));
         command->setTargetRange(QRect(13, 1, 1, rows));
         command->add(QRect(13, 1, 1, rows), workbook.sheet);
         carryOut(std::move(command), workbook.map);
     }},
    {"find the last", search("Note 200000")},
    {"replace all", search("Note", "Remark")},
    {"Ctrl+Down", [](Workbook &workbook) { workbook.press(Qt::Key_Down, Qt::ControlModifier); }},
    {"Ctrl+Right", [](Workbook &workbook) { workbook.press(Qt::Key_Right, Qt::ControlModifier); }},
    {"Ctrl+End", [](Workbook &workbook) { workbook.press(Qt::Key_End, Qt::ControlModifier); }},
    {"Ctrl+Shift+Down", [](Workbook &workbook) { workbook.press(Qt::Key_Down, Qt::ControlModifier | Qt::ShiftModifier); }},
    {"selectAll", [](Workbook &workbook) {
         // The sums of the status bar are asked for explicitly, as they belong to what a user
         // waits for after selecting.
         workbook.trigger("selectAll");
         workbook.view->calcStatusBarOp();
     }},
    {"scroll", [](Workbook &workbook) {
         QScrollBar *const bar = workbook.view->vertScrollBar();
         for (int i = 0; i <= 20; ++i) {
             // Dividing first keeps the product within an int. A maximum of 1010 gives steps of 50
             // and ends at 1000, close enough to the end. Each position is shown before the next,
             // or only the last would be painted.
             bar->setValue(bar->maximum() / 20 * i);
             QCoreApplication::processEvents();
         }
         // Scrolling is no undo step, so the view goes back to the top itself.
         bar->setValue(0);
     }},
    {"zoom", [](Workbook &workbook) {
         // Ends with 1.0, so that later commands paint at that size.
         for (double zoom : {0.25, 2.0, 1.0}) {
             workbook.view->zoomController()->setZoom(VyZoomMode::Constant, zoom);
             QCoreApplication::processEvents();
         }
     }},
    {"showPageBorders", [](Workbook &workbook) {
         workbook.trigger("showPageBorders");
         QCoreApplication::processEvents();
         // The action is a switch, so a second trigger takes back the first.
         workbook.trigger("showPageBorders");
     }},
    {"choose from 200,000 texts", [](Workbook &workbook) {
         workbook.select(QRect(7, 1, 1, rows));
         workbook.trigger("listChoose");
         settle(workbook.map);
         // A popup left open would catch the input of the next command.
         closePopup();
     }},
    {"context menu of a column", [](Workbook &workbook) {
         workbook.select(QRect(5, 1, 1, lastRow));
         // Queued before the key is pressed: the menu runs its own event loop, and only from
         // within that can it be closed.
         QTimer::singleShot(0, closePopup);
         workbook.press(Qt::Key_Menu);
     }},
    {"change a named style", [](Workbook &workbook) {
         // The style is changed directly and not by an undoable command, so the second half
         // switches italic back and lets the sheets follow again.
         CustomStyle *const style = workbook.map->styleManager()->defaultStyle();
         style->setFontItalic(!style->italic());
         AdjustColumnRowManipulator::followStyles(workbook.map, {});
         settle(workbook.map);
         style->setFontItalic(!style->italic());
         AdjustColumnRowManipulator::followStyles(workbook.map, {});
     }},
    {"insertSheet", action("insertSheet")},
    {"duplicateSheet", action("duplicateSheet")},
    {"renameSheet", action("renameSheet")},
    {"RecalcWorkSheet", action("RecalcWorkSheet")},
    {"RecalcWorkBook", action("RecalcWorkBook")},
    {"documentSettingsDialog", dialog("documentSettingsDialog", [](QDialog &) {})},
    {"prepare printing", [](Workbook &workbook) { PrintJob(workbook.view).lastPage(); }},
    {"print thousands of pages", [](Workbook &workbook) {
         // Declared before the job, so that the folder is removed only after the job is gone and
         // has let go of its file.
         const QTemporaryDir folder;
         PrintJob job(workbook.view);
         job.printer().setOutputFileName(folder.filePath("sales.pdf"));
         job.startPrinting();
     }},
    {"array formula over a column", [](Workbook &workbook) {
         workbook.select(QRect(13, 1, 1, rows));
         // Typed letter by letter, with 0 for the key since the text says it all. Ctrl+Alt+Return
         // then enters it for the whole selection as an array formula.
         for (const QChar letter : QString("=E1:E%1*2").arg(rows))
             workbook.press(0, Qt::NoModifier, letter);
         workbook.press(Qt::Key_Return, Qt::ControlModifier | Qt::AltModifier);
     }},
    {"another language", [](Workbook &workbook) {
         // A copy, because the map's own settings change below and this one has to be put back at
         // the end.
         const Localization former = *workbook.map->calculationSettings()->locale();
         Localization other = former;
         // Takes whichever symbol isn't in use, so that the setting changes in any locale.
         other.setDecimalSymbol(former.decimalSymbol() == "," ? "." : ",");
         workbook.map->setLocale(other);
         settle(workbook.map);
         workbook.map->setLocale(former);
     }},
    {"protectSheet", [](Workbook &workbook) {
         workbook.trigger("protectSheet");
         settle(workbook.map);
         // The second trigger lifts the protection again; until then later edits would be refused.
         workbook.trigger("protectSheet");
     }},
    {"goal seek", [](Workbook &workbook) {
         workbook.tool->action("goalSeek")->trigger();
         // This dialog is still open when trigger returns, so it is looked up below the view and
         // inDialog isn't needed.
         auto *const dialog = workbook.view->findChild<GoalSeekDialog *>();
         const char *const fields[][2] = {{"selector1", "L5"}, {"selector2", "1000"}, {"selector3", "E5"}};
         // The names are those of the cell selectors; the text belongs into the edit field inside
         // each.
         for (const auto &[name, text] : fields)
             dialog->findChild<QWidget *>(name)->findChild<QTextEdit *>()->setText(text);
         dialog->accept();
         dialog->accept();
     }},
    {"spell check", [](Workbook &workbook) {
         // The using declarations make fetchMoreText callable from here, so the texts can be
         // fetched without a spelling dialog. A null string ends them; an empty one would not.
         struct Check : SpellCheckCommand {
             using SpellCheckCommand::fetchMoreText;
             using SpellCheckCommand::SpellCheckCommand;
         } check(Region(QRect(1, 1, 12, rows), workbook.sheet), workbook.view->canvasWidget());
         while (!check.fetchMoreText().isNull()) { }
     }},
};

/// What makes a workbook heavier, as people would do it.
struct Burden {
    const char *name;
    // Has to work through undoable commands, since measureEdits gets rid of the burden by undoing.
    std::function<void(Workbook &)> add;
};

void addToMany(Workbook &workbook, int count, const std::function<std::unique_ptr<AbstractRegionCommand>(int)> &make)
{
    // Blocks of 2 columns and 3 rows, 7 rows apart, so that they never overlap. Number 5 starts in
    // column 6 and row 37 and ends in row 39; number 4999 ends in row 34,997.
    for (int i = 0; i < count; ++i)
        carryOut(make(i), Region(QRect(5 + i % 4, 2 + i * 7, 2, 3), workbook.sheet));
}

const Burden burdens[] = {
    {"nothing else", [](Workbook &) {}},
    {"a filter", [](Workbook &workbook) {
         workbook.select(QRect(4, 1, 5, rows));
         workbook.trigger("autoFilter");
         // The action has just made the database; it is found by a cell inside it. The range is
         // then set explicitly, so that it spans the whole list.
         Database database = workbook.sheet->cellStorage()->database(4, 1);
         database.setRange(Region(QRect(4, 1, 5, rows), workbook.sheet));
         Filter filter;
         filter.addCondition(Filter::AndComposition, 0, Filter::Match, "a");
         database.setFilter(filter);
         auto command = std::make_unique<ApplyFilterCommand>();
         command->setSheet(workbook.sheet);
         command->add(database.range());
         command->setDatabase(database);
         // Applied by a command, so that the filter can be undone like the other burdens.
         carryOut(std::move(command), workbook.map);
     }},
    {"a chart", [](Workbook &workbook) {
         workbook.select(QRect(5, 1, 2, rows));
         workbook.inDialog("insertChart", [](QDialog &) { });
         workbook.sheet->shapes().constLast()->setPosition(QPointF(200, 50)); // where it is seen
     }},
    {"1,000 conditions", [](Workbook &workbook) {
         addToMany(workbook, 1000, [](int i) {
             auto command = std::make_unique<CondtionCommand>();
             Conditional condition;
             condition.cond = Conditional::Greater;
             // A different number for each, so that no two conditions are alike.
             condition.value1 = Value(i);
             condition.styleName = "Header";
             command->setConditionList({condition});
             return command;
         });
     }},
    {"5,000 merged cells", [](Workbook &workbook) {
         addToMany(workbook, 5000, [](int) { return std::make_unique<MergeCommand>(); });
     }},
    {"5,000 comments", [](Workbook &workbook) {
         addToMany(workbook, 5000, [](int i) {
             auto command = std::make_unique<CommentCommand>();
             command->setComment(QString::number(i));
             return command;
         });
     }},
};

/// With every other record hidden: each step has 100,000 parts.
Workbook &filteredSales()
{
    // The same contents in a window of its own, because this filter stays while sales() has to
    // remain without one.
    static Workbook workbook(fileWith("sales", fillSales));
    static const bool isFiltered = [] {
        // Index 1 is the filter, so the order of burdens matters here. It is added once and never
        // undone: measure goes back only to where it started.
        burdens[1].add(workbook);
        return true;
    }();
    Q_UNUSED(isFiltered)
    return workbook;
}

/// Small edits have to be seen at once, whatever else the workbook holds.
void measureEdits(benchmark::State &state, Workbook &workbook, const Burden &burden)
{
    const Command edits[] = {
        {"type", [](Workbook &workbook) {
             workbook.press(Qt::Key_7, Qt::NoModifier, "7");
             workbook.press(Qt::Key_Return);
         }},
        {"delete", action("clearContents")},
        {"colour", color("backgroundColor")},
        {"bold", action("bold")},
        {"insert row", action("insertRow")},
    };
    VyUndoStack *const stack = workbook.view->doc()->undoStack();
    for (auto _ : state) {
        // Taken before the burden is added, so that the last step can undo down to here; each edit
        // below remembers its own start above it.
        const int former = stack->index();
        burden.add(workbook);
        VyToolManager::instance()->switchToolRequested("TabrixCellToolId", workbook.view->canvasController()); // a new chart has been selected
        settle(workbook.map);
        state.counters["burden MB"] = statusMegabytes("VmRSS:");
        workbook.select(QRect(5, 3, 1, 1));
        // Painted now, or the first edit would pay for showing the burden.
        workbook.view->canvasWidget()->repaint();
        // Processor time of the work and of what follows from it, kept as a counter of its own.
        // The time of the benchmark itself covers burden, edits and undoing together.
        const auto timed = [&](const std::string &name, const std::function<void()> &work) {
            const double start = processorMilliseconds();
            work();
            settle(workbook.map);
            state.counters[name] = processorMilliseconds() - start;
        };
        for (const Command &edit : edits) {
            // Return moves the selection on, so each edit is brought back to E3.
            workbook.select(QRect(5, 3, 1, 1));
            const int before = stack->index();
            timed(edit.name, [&] { edit.run(workbook); });
            timed(std::string(edit.name) + " undo", [&] {
                while (stack->index() > before)
                    stack->undo();
            });
        }
        timed("scroll", [&] { workbook.view->vertScrollBar()->setValue(workbook.view->vertScrollBar()->maximum() / 2); });
        // Back to the top outside the timing, so that undoing the burden has the same rows in view
        // as the edits had.
        workbook.view->vertScrollBar()->setValue(0);
        timed("burden undo", [&] {
            while (stack->index() > former)
                stack->undo();
        });
    }
}

/// Each reads the one before it.
void fillManySheets(Sheet *first)
{
    Sheet *former = first;
    // Plain numbers at the start of the chain; the other sheets hold formulas.
    for (int row = 1; row <= 10000; ++row)
        write(first, 5, row, QString::number(row));
    for (int i = 1; i < 20; ++i) {
        Sheet *const sheet = first->map()->addNewSheet(QString("Month %1").arg(i));
        // Adds 1 to the same cell of the sheet before. Row 7 holds 7 on the first sheet, 8 on
        // Month 1 and 26 on Month 19, so a single edit at the start runs through 19 sheets.
        for (int row = 1; row <= 10000; ++row)
            write(sheet, 5, row, QString("='%1'!E%2+1").arg(former->sheetName()).arg(row));
        // A sum that depends on all 10,000 cells of the former sheet.
        write(sheet, 6, 1, QString("=SUM('%1'!E1:E10000)").arg(former->sheetName()));
        former = sheet;
    }
}

/// 200,000 formulas on another sheet.
void fillReadSheet(Sheet *sheet)
{
    Sheet *const reader = sheet->map()->addNewSheet("Reader");
    for (int row = 1; row <= rows; ++row) {
        write(sheet, 1, row, QString::number(row));
        // The formulas find the first sheet by the name Data, which it must have. Row 5 holds 5
        // there and 10 here.
        write(reader, 1, row, QString("=Data!A%1*2").arg(row));
    }
}

const Command onReadSheet[] = {
    {"rename a read sheet", action("renameSheet")},
    {"remove a read sheet", action("deleteSheet")},
    {"hide a read sheet", action("hideSheet")},
    {"switch sheets", [](Workbook &workbook) { workbook.trigger("go_next"); }},
    {"move a sheet", [](Workbook &workbook) {
         workbook.view->moveSheet(0, 2);
         settle(workbook.map);
         // Moves the sheet back from its new place at 1, so the order is as before.
         workbook.view->moveSheet(1, 0);
     }},
    {"insert a row into a read sheet", action("insertRow")},
};

struct Area {
    const char *name;
    // Column, row, width and height, not two corners: QRect(2, 3, 8, rows - 3) is columns 2 to 9
    // and rows 3 to rows - 1.
    QRect cells;
};
const Area aColumn{"filled column", QRect(6, 1, 1, rows)};
// The last record is hidden, and a selection ends with what is seen.
const Area shownColumn{"filtered column", QRect(6, 1, 1, rows - 1)};
const Area shownTexts{"filtered column of texts", QRect(7, 1, 1, rows - 1)};
const Area shownRange{"filtered range", QRect(2, 3, 8, rows - 3)};
const Area wholeColumns{"whole columns", QRect(6, 1, 5, lastRow)};
const Area everything{"everything", QRect(1, 1, lastColumn, lastRow)};
const Area manyRows{"rows", QRect(1, 2, lastColumn, rows - 2)};
const Area aRange{"range", QRect(2, 2, 8, rows - 2)};
const Area aCell{"cell", QRect(6, 5, 1, 1)};

// Takes the table by reference, which lets the compiler count its entries. A pair becomes a
// benchmark such as "bold / filled column".
template<std::size_t count>
void add(const Command (&commands)[count], std::initializer_list<Area> areas, Workbook &(*open)() = sales)
{
    for (const Command &command : commands) {
        for (const Area &area : areas) {
            const std::string name = std::string(command.name) + " / " + area.name;
            // The command is kept by reference, so tables must outlive the run, while the cells
            // are copied because the list of areas is gone by then. The workbook is passed as a
            // function and opened only when a benchmark runs.
            benchmark::RegisterBenchmark(name.c_str(), [&command, open, cells = area.cells](benchmark::State &state) { measure(state, open(), cells, command); })
                ->Iterations(1)
                ->Unit(benchmark::kMillisecond)
                ->MeasureProcessCPUTime();
        }
    }
}

// Runs before main, so that the benchmarks are known when the command line is read. It has to stay
// below the tables and areas, which are initialized in the order of this file.
[[maybe_unused]] const bool isListed = [] {
    add(onCells, {aColumn, wholeColumns, everything});
    add(onRanges, {aRange, manyRows});
    add(onColumns, {wholeColumns});
    add(onWorkbook, {aCell});
    add(onCells, {shownColumn, shownTexts}, filteredSales);
    add(onRanges, {shownRange}, filteredSales);
    for (const Command &command : onReadSheet) {
        benchmark::RegisterBenchmark(command.name, [&command](benchmark::State &state) {
            // One workbook for all commands of this loop, since they share this function. The
            // sheet the formulas read is the one selected.
            static Workbook workbook(fileWith("read", fillReadSheet));
            measure(state, workbook, QRect(1, 3, lastColumn, 1), command);
        })->Iterations(1)
            ->Unit(benchmark::kMillisecond)
            ->MeasureProcessCPUTime();
    }
    for (const Burden &burden : burdens) {
        benchmark::RegisterBenchmark((std::string("small edits with ") + burden.name).c_str(), [&burden](benchmark::State &state) { measureEdits(state, sales(), burden); })
            ->Iterations(1)
            ->Unit(benchmark::kMillisecond);
    }
    benchmark::RegisterBenchmark("small edits with 20 sheets", [](benchmark::State &state) {
        static Workbook workbook(fileWith("months", fillManySheets));
        // The first burden adds nothing: here the chained sheets are the weight.
        measureEdits(state, workbook, burdens[0]);
    })->Iterations(1)
        ->Unit(benchmark::kMillisecond);
    return true;
}();
}
