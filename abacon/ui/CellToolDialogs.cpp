// SPDX-License-Identifier: LGPL-2.0-or-later
// The dialogs that the cell tool opens over the selection.
#include "CellToolBasePrivate.h"

#include "AngleDialog.h"
#include "AutoFormatDialog.h"
#include "CSVDialog.h"
#include "CharacterSelectDialog.h"
#include "ChoiceAction.h"
#include "CommentDialog.h"
#include "ConditionalDialog.h"
#include "ConsolidateDialog.h"
#include "DatabaseDialog.h"
#include "DocumentSettingsDialog.h"
#include "FormulaDialog.h"
#include "GoalSeekDialog.h"
#include "GotoDialog.h"
#include "Inspector.h"
#include "LayoutDialog.h"
#include "LinkCommand.h"
#include "LinkDialog.h"
#include "ListDialog.h"
#include "NamedAreaDialog.h"
#include "ResizeDialogs.h"
#include "SeriesDialog.h"
#include "ShowColRow.h"
#include "SortDialog.h"
#include "SpecialPasteDialog.h"
#include "StyleCommand.h"
#include "StyleManagerDialog.h"
#include "SubtotalDialog.h"
#include "ValidityDialog.h"

#include <CalculationSettings.h>
#include <Cell.h>
#include <CustomStyle.h>
#include <DocBase.h>
#include <Map.h>
#include <Sheet.h>
#include <StyleManager.h>

#include <VyAsk.h>
#include <VyCanvasBase.h>

#include <KLazyLocalizedString>
#include <KLocalizedString>
#include <KSelectAction>

#include <QApplication>
#include <QKeyEvent>

using namespace Orvanta::Abacon;

namespace
{
struct DialogAction {
    const char *name;
    KLazyLocalizedString text;
    const char *icon;
    KLazyLocalizedString iconText;
    const char *shortcut;
    std::function<void(QWidget *, Selection *)> open;
};

template<typename Dialog>
void show(QWidget *parent, Selection *selection)
{
    Dialog(parent, selection).exec();
}

bool isTable(const QRect &range)
{
    return range.width() > 1 && range.height() > 1;
}
}

void CellToolBase::createDialogActions()
{
    const KLazyLocalizedString none;
    const DialogAction dialogs[] = {
        {"cellStyle", kli18n("Cell Format..."), "cell_layout", kli18n("Format"), "Ctrl+Alt+F", show<CellFormatDialog>},
        {"styleDialog", kli18n("Style Manager..."), nullptr, none, nullptr, [this](QWidget *, Selection *) { styleDialog(); }},
        {"createStyleFromCell", kli18n("Create Style From Cell..."), nullptr, kli18n("Style From Cell"), nullptr, [this](QWidget *, Selection *) { createStyleFromCell(); }},
        {"changeAngle", kli18n("Change Angle..."), nullptr, kli18n("Angle"), nullptr, show<AngleDialog>},
        {"resizeCol", kli18n("Resize Column..."), "resizecol", none, nullptr, [](QWidget *parent, Selection *selection) {
             selection->marked().isRowSelected() ? VyAsk::tell(VyAsk::Error, i18n("Area is too large."), parent) : show<ResizeColumn>(parent, selection);
         }},
        {"resizeRow", kli18n("Resize Row..."), "resizerow", none, nullptr, [](QWidget *parent, Selection *selection) {
             selection->marked().isColumnSelected() ? VyAsk::tell(VyAsk::Error, i18n("Area is too large."), parent) : show<ResizeRow>(parent, selection);
         }},
        {"showColumn", kli18n("Show Columns..."), "show_table_column", none, nullptr, [](QWidget *parent, Selection *selection) { ShowColRow(parent, selection, ShowColRow::Columns).exec(); }},
        {"showRow", kli18n("Show Rows..."), "show_table_row", none, nullptr, [](QWidget *parent, Selection *selection) { ShowColRow(parent, selection, ShowColRow::Rows).exec(); }},
        {"comment", kli18n("Comment..."), "comment", none, nullptr, show<CommentDialog>},
        {"conditional", kli18n("Conditional Styles..."), nullptr, none, nullptr, show<ConditionalDialog>},
        {"validity", kli18n("Validity..."), nullptr, none, nullptr, show<ValidityDialog>},
        {"insertHyperlink", kli18n("&Link..."), "insert-link", none, nullptr, [this](QWidget *, Selection *) { insertHyperlink(); }},
        {"sort", kli18n("Sort..."), nullptr, none, nullptr, [](QWidget *parent, Selection *selection) {
             selection->marked().isSingular() ? VyAsk::tell(VyAsk::Error, i18n("You must select multiple cells."), parent) : show<SortDialog>(parent, selection);
         }},
        {"sortList", kli18n("Custom Lists..."), nullptr, none, nullptr, [](QWidget *parent, Selection *) { ListDialog(parent).exec(); }},
        {"subtotals", kli18n("Subtotals..."), nullptr, none, nullptr, [](QWidget *parent, Selection *selection) {
             isTable(selection->marked().lastRange()) ? show<SubtotalDialog>(parent, selection) : VyAsk::tell(VyAsk::Error, i18n("You must select multiple cells."), parent);
         }},
        {"consolidate", kli18n("Consolidate..."), nullptr, none, nullptr, [](QWidget *parent, Selection *selection) { (new ConsolidateDialog(parent, selection))->show(); }},
        {"goalSeek", kli18n("Goal Seek..."), nullptr, none, nullptr, [](QWidget *parent, Selection *selection) { (new GoalSeekDialog(parent, selection))->show(); }},
        {"textToColumns", kli18n("Text to Columns..."), nullptr, none, nullptr, [this](QWidget *, Selection *) { importText(CSVDialog::TextToColumns); }},
        {"insertSeries", kli18n("Series..."), "series", none, nullptr, show<SeriesDialog>},
        {"insertFromDatabase", kli18n("From &Database..."), "network-server-database", kli18n("Database"), nullptr, [this](QWidget *, Selection *) { insertFromDatabase(); }},
        {"insertFromTextfile", kli18n("From &Text File..."), "text-plain", kli18n("Text File"), nullptr, [this](QWidget *, Selection *) { importText(CSVDialog::FromTextFile); }},
        {"insertFromClipboard", kli18n("From &Clipboard..."), "edit-paste", kli18n("Clipboard"), nullptr, [this](QWidget *, Selection *) { importText(CSVDialog::FromClipboard); }},
        {"setAreaName", kli18n("Add Named Area..."), nullptr, none, nullptr, show<AddNamedAreaDialog>},
        {"namedAreaDialog", kli18n("Named Areas..."), "bookmarks", kli18n("Named Areas"), "Ctrl+Shift+G", show<NamedAreaDialog>},
        {"gotoCell", kli18n("Goto Cell..."), "go-jump", kli18n("Goto"), "Ctrl+G", [this](QWidget *parent, Selection *selection) {
             show<GotoDialog>(parent, selection);
             scrollToCell(selection->cursor());
         }},
        {"inspector", kli18n("Run Inspector..."), "inspector", none, "Ctrl+Shift+I", [](QWidget *, Selection *selection) {
             Inspector(selection->cursorCell()).exec();
         }},
        {"specialPaste", kli18n("Special Paste..."), "special_paste", none, nullptr, [](QWidget *parent, Selection *selection) {
             if (SpecialPasteDialog(parent, selection).exec() == QDialog::Accepted)
                 selection->emitModified();
         }},
        {"sheetFormat", kli18n("Auto-Format..."), nullptr, none, nullptr, show<AutoFormatDialog>},
        {"documentSettingsDialog", kli18n("Document Settings..."), nullptr, none, nullptr, [](QWidget *parent, Selection *selection) { DocumentSettingsDialog(selection, parent).exec(); }},
    };
    auto *const characters = new QAction(QIcon::fromTheme("accessories-character-map"), i18n("Special Character..."), this);
    addAction("insertSpecialChar", characters);
    connect(characters, &QAction::triggered, this, &CellToolBase::insertSpecialChar); // into what is being typed
    auto *const function = new QAction(QIcon::fromTheme("funct"), i18n("&Function..."), this);
    addAction("insertFormula", function);
    connect(function, &QAction::triggered, this, [this] { insertFormula(QString()); });
    auto *const functions = new ChoiceAction<KSelectAction>(i18n("Formula Selection"), this, &CellToolBase::chooseFunction);
    functions->setItems({"SUM", "AVERAGE", "IF", "COUNT", "MIN", "MAX", i18n("Others...")});
    functions->setCurrentItem(0);
    functions->setToolTip(i18n("Insert a function"));
    addAction("formulaSelection", functions);
    for (const DialogAction &row : dialogs) {
        auto *const action = new QAction(row.text.toString(), this);
        if (row.icon)
            action->setIcon(QIcon::fromTheme(row.icon));
        if (!row.iconText.isEmpty())
            action->setIconText(row.iconText.toString());
        if (row.shortcut)
            action->setShortcut(QKeySequence(row.shortcut));
        addAction(row.name, action);
        // What is being typed is entered first: the dialogs work on the cells.
        connect(action, &QAction::triggered, this, [this, open = row.open] {
            deleteEditor(true);
            open(canvas()->canvasWidget(), cellSelection());
        });
    }
}

void CellToolBase::insertHyperlink()
{
    const Cell cell = cellSelection()->cursorCell();
    LinkDialog dialog(canvas()->canvasWidget(), cellSelection());
    const QString text = cell.editText();
    dialog.setText(text);
    if (!cell.link().isEmpty()) {
        dialog.setWindowTitle(i18n("Edit Link"));
        dialog.setLink(cell.link());
    }
    if (dialog.exec() != QDialog::Accepted)
        return;
    carryOut(std::make_unique<LinkCommand>(cell, dialog.text(), dialog.link()), cell.sheet()->map());
    cellSelection()->emitModified();
}

void CellToolBase::importText(int mode)
{
    enterAll();
    Selection *const selection = cellSelection();
    CSVDialog dialog(canvas()->canvasWidget(), selection, CSVDialog::Mode(mode));
    const Localization *const locale = selection->activeSheet()->map()->calculationSettings()->locale();
    dialog.setDecimalSymbol(locale->decimalSymbol());
    dialog.setThousandsSeparator(locale->thousandsSeparator());
    if (!dialog.canceled())
        dialog.exec();
}

void CellToolBase::insertFromDatabase()
{
    if (QSqlDatabase::drivers().isEmpty())
        VyAsk::tell(VyAsk::Error, i18n("No database drivers available.  To use this feature you need to install the necessary Qt 3 database drivers."), canvas()->canvasWidget());
    else
        DatabaseDialog(canvas()->canvasWidget(), cellSelection()).exec();
}

void CellToolBase::styleDialog()
{
    StyleManager *const manager = cellSelection()->activeSheet()->map()->styleManager();
    StyleManagerDialog(canvas()->canvasWidget(), cellSelection(), manager).exec();
    static_cast<KSelectAction *>(action("setStyle"))->setItems(manager->styleNames());
    canvas()->canvasWidget()->update();
}

void CellToolBase::createStyleFromCell()
{
    const Cell cell = cellSelection()->cursorCell();
    StyleManager *const manager = cell.sheet()->map()->styleManager();
    VyAsk::Question question{VyAsk::Text, i18n("Enter name:"), i18n("Create Style From Cell")};
    question.parent = canvas()->canvasWidget();
    for (QString problem = " "; !problem.isEmpty();) {
        const VyAsk::Answer answer = VyAsk::ask(question);
        if (answer.button != VyAsk::Ok)
            return;
        question.preset = answer.text.trimmed();
        problem = question.preset.isEmpty()                         ? i18n("The style name cannot be empty.")
            : !manager->validateStyleName(question.preset, nullptr) ? i18n("A style with this name already exists.")
                                                                    : QString();
        if (!problem.isEmpty())
            VyAsk::tell(VyAsk::Error, problem, canvas()->canvasWidget());
    }
    const Style look = cell.style();
    auto *const style = new CustomStyle(question.preset, look.parentName().isEmpty() ? manager->defaultStyle() : manager->style(look.parentName()));
    style->merge(look.changesTo(manager->inheritedStyle(look.parentName())));
    manager->insertStyle(style);
    auto command = std::make_unique<StyleCommand>();
    command->setParentName(style->name());
    carryOut(std::move(command), Region(cell.cellPosition(), cell.sheet()));
    cellSelection()->emitModified();
    static_cast<KSelectAction *>(action("setStyle"))->setItems(manager->styleNames());
    if (cell.sheet()->doc())
        cell.sheet()->doc()->setModified();
}

void CellToolBase::chooseFunction(const QString &name)
{
    insertFormula(name == i18n("Others...") ? QString() : name);
}

void CellToolBase::insertFormula(const QString &name)
{
    if (!d->wizard) {
        if (!editor() && !createEditor(false, true))
            return;
        d->wizard = new FormulaDialog(canvas()->canvasWidget(), cellSelection(), editor(), name, d->field->cell());
    }
    d->wizard->show();
    d->wizard->raise();
}

void CellToolBase::insertSpecialChar()
{
    if (!d->characters) {
        const Cell cell = cellSelection()->cursorCell();
        auto *const dialog = new CharacterSelectDialog(canvas()->canvasWidget(), "SpecialCharDialog", cell.style().fontFamily(), ' ', false);
        dialog->setAttribute(Qt::WA_DeleteOnClose);
        connect(dialog, &CharacterSelectDialog::insertChar, this, &CellToolBase::specialChar);
        d->characters = dialog;
    }
    d->characters->show();
    d->characters->raise();
}

void CellToolBase::specialChar(QChar character, const QString &font)
{
    const Cell cell = editor() ? d->field->cell() : cellSelection()->cursorCell();
    if (!font.isEmpty() && cell.style().fontFamily() != font) {
        auto command = std::make_unique<StyleCommand>();
        command->setFontFamily(font);
        carryOut(std::move(command), Region(cell.cellPosition(), cell.sheet()));
        cellSelection()->emitModified();
    }
    if (!editor() && !createEditor(false, true))
        return;
    QKeyEvent event(QEvent::KeyPress, 0, Qt::NoModifier, QString(character));
    QApplication::sendEvent(editor()->widget(), &event);
}
