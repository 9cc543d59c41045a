// SPDX-License-Identifier: LGPL-2.0-or-later
// What the view offers in menus and tool bars, and when
#include "ViewPrivate.h"

#include "CarryOut.h"
#include "CopiedCells.h"
#include "DefinePrintRangeCommand.h"
#include "Doc.h"
#include "Factory.h"
#include "PageLayoutDialog.h"
#include "PlainText.h"
#include "PreferenceDialog.h"
#include "Preferences.h"
#include "PrintJob.h"
#include "SheetPropertiesCommand.h"
#include "StatusFunctions.h"

#include <ApplicationSettings.h>
#include <Map.h>
#include <RecalcManager.h>

#include <KActionCollection>
#include <KLazyLocalizedString>
#include <KLocalizedString>
#include <KSelectAction>
#include <KStandardAction>
#include <KToggleAction>
#include <KXMLGUIFactory>
#include <VyMainWindow.h>
#include <VyTemplateCreateDia.h>
#include <VyToolProxy.h>

#include <QActionGroup>
#include <QClipboard>
#include <QGuiApplication>
#include <QMenu>
#include <QStatusBar>

namespace Orvanta::Abacon
{
namespace
{
struct PlainAction {
    const char *name;
    KLazyLocalizedString text;
    KLazyLocalizedString toolTip;
    void (View::*slot)();
    const char *icon = nullptr;
    KLazyLocalizedString iconText = {};
    int shortcut = 0;
};

const PlainAction plainActions[] = {
    {"sheetProperties", kli18n("Sheet Properties..."), kli18n("Modify current sheet's properties"), &View::sheetProperties},
    {"insertSheet", kli18n("Sheet"), kli18n("Insert a new sheet"), &View::insertSheet, "insert-table", kli18n("Insert Sheet")},
    {"duplicateSheet", kli18n("Duplicate Sheet"), kli18n("Duplicate the selected sheet"), &View::duplicateSheet},
    {"deleteSheet", kli18n("Sheet"), kli18n("Remove the active sheet"), &View::deleteSheet, "edit-delete", kli18n("Remove Sheet")},
    {"renameSheet", kli18n("Rename Sheet..."), kli18n("Rename the active sheet"), &View::slotRename},
    {"showSheet", kli18n("Show Sheet..."), kli18n("Show a hidden sheet"), &View::showSheet},
    {"hideSheet", kli18n("Hide Sheet"), kli18n("Hide the active sheet"), &View::hideSheet},
    {"paperLayout", kli18n("Page Layout..."), kli18n("Specify the layout of the spreadsheet for a printout"), &View::paperLayoutDlg},
    {"resetPrintRange", kli18n("Reset Print Range"), kli18n("Reset the print range in the current sheet"), &View::resetPrintRange},
    {"RecalcWorkSheet", kli18n("Recalculate Sheet"), kli18n("Recalculate the value of every cell in the current worksheet"),
     &View::recalcWorkSheet, "view-refresh", kli18n("Recalculate"), Qt::SHIFT + Qt::Key_F9},
    {"RecalcWorkBook", kli18n("Recalculate Document"), kli18n("Recalculate the value of every cell in all worksheets"),
     &View::recalcWorkBook, "view-refresh", kli18n("Recalculate"), Qt::Key_F9},
    {"createTemplate", kli18n("&Create Template From Document..."), {}, &View::createTemplate},
    {"go_next", kli18n("Next Sheet"), kli18n("Move to the next sheet"), &View::nextSheet, "go-next", kli18n("Next"),
     Qt::CTRL + Qt::Key_PageDown},
    {"go_previous", kli18n("Previous Sheet"), kli18n("Move to the previous sheet"), &View::previousSheet, "go-previous",
     kli18n("Previous"), Qt::CTRL + Qt::Key_PageUp},
    {"go_first", kli18n("First Sheet"), kli18n("Move to the first sheet"), &View::firstSheet, "go-first", kli18n("First")},
    {"go_last", kli18n("Last Sheet"), kli18n("Move to the last sheet"), &View::lastSheet, "go-last",
     kli18nc("Move to the last sheet", "Last")},
    {"edit_delete", kli18n("Delete"), {}, &View::editDeleteSelection, "edit-delete", {}, Qt::Key_Delete},
};

struct ToggleAction {
    const char *name;
    KLazyLocalizedString text;
    KLazyLocalizedString toolTip;
    void (View::*slot)(bool);
    bool (ApplicationSettings::*isOn)() const = nullptr; ///< where the settings know it
};

const ToggleAction toggleActions[] = {
    {"showPageBorders", kli18n("Page Borders"), kli18n("Show on the spreadsheet where the page borders will be"), &View::togglePageBorders},
    {"protectSheet", kli18n("Protect &Sheet..."), kli18n("Protect the sheet from being modified"), &View::toggleProtectSheet},
    {"protectDoc", kli18n("Protect &Document..."), kli18n("Protect the document from being modified"), &View::toggleProtectDoc},
    {"showColumnHeader", kli18n("Column Header"), kli18n("Show the column header"), &View::showColumnHeader,
     &ApplicationSettings::showColumnHeader},
    {"showRowHeader", kli18n("Row Header"), kli18n("Show the row header"), &View::showRowHeader, &ApplicationSettings::showRowHeader},
    {"showHorizontalScrollBar", kli18n("Horizontal Scrollbar"), kli18n("Show the horizontal scrollbar"), &View::showHorizontalScrollBar,
     &ApplicationSettings::showHorizontalScrollBar},
    {"showVerticalScrollBar", kli18n("Vertical Scrollbar"), kli18n("Show the vertical scrollbar"), &View::showVerticalScrollBar,
     &ApplicationSettings::showVerticalScrollBar},
    {"showStatusBar", kli18n("Status Bar"), kli18n("Show the status bar"), &View::showStatusBar, &ApplicationSettings::showStatusBar},
    {"showTabBar", kli18n("Tab Bar"), kli18n("Show the tab bar"), &View::showTabBar, &ApplicationSettings::showTabBar},
};

QString textOf(const KLazyLocalizedString &text)
{
    return text.isEmpty() ? QString() : text.toString();
}
}

// ---- Creation

void View::createActions()
{
    KActionCollection *actions = actionCollection();
    for (const PlainAction &row : plainActions) {
        auto *action = new QAction(QIcon::fromTheme(row.icon), textOf(row.text), this);
        if (!row.iconText.isEmpty())
            action->setIconText(textOf(row.iconText));
        action->setToolTip(textOf(row.toolTip));
        actions->addAction(row.name, action);
        if (row.shortcut)
            actions->setDefaultShortcut(action, row.shortcut);
        connect(action, &QAction::triggered, this, row.slot);
        d->actions.append(action);
    }
    for (const ToggleAction &row : toggleActions) {
        auto *action = new KToggleAction(textOf(row.text), this);
        action->setToolTip(textOf(row.toolTip));
        actions->addAction(row.name, action);
        action->setChecked(row.isOn); // all of these are there at first
        connect(action, &QAction::toggled, this, row.slot);
        d->actions.append(action);
    }
    if (QAction *const other = mainWindow() ? mainWindow()->action(KStandardAction::name(KStandardAction::ShowStatusbar)) : nullptr) {
        connect(other, &QAction::toggled, action("showStatusBar"), &QAction::setChecked); // the window has one of its own
        connect(action("showStatusBar"), &QAction::toggled, other, &QAction::setChecked);
    }
    createCalculationActions();
    createEditActions();
    createShapeActions();

    auto *anchor = new KSelectAction(i18n("Anchor"), this);
    anchor->setItems({i18n("Cell"), i18n("Page")});
    anchor->setToolTip(i18n("Switch shape anchoring"));
    anchor->setEnabled(false);
    actions->addAction("shapeAnchor", anchor);
    connect(anchor, &KSelectAction::textTriggered, this, &View::setShapeAnchoring);

    QAction *preferences = KStandardAction::preferences(this, &View::preference, actions);
    preferences->setToolTip(i18n("Set various Orvanta Abacon options"));
    actions->addAction("preference", preferences);
    d->actions.append(preferences);

    // Keys that are pressed elsewhere in the window are not for the sheet.
    actions->addAssociatedWidget(d->canvas);
    const QList<QAction *> all = actions->actions();
    for (QAction *each : all)
        each->setShortcutContext(Qt::WidgetWithChildrenShortcut);
}

/// For whatever is selected, cells or shapes.
void View::createEditActions()
{
    KActionCollection *actions = actionCollection();
    VyToolProxy *proxy = d->canvas->toolProxy();
    actions->addAction("edit_cut", KStandardAction::cut(proxy, &VyToolProxy::cut, nullptr));
    actions->addAction("edit_copy", KStandardAction::copy(proxy, &VyToolProxy::copy, nullptr));
    actions->addAction("edit_paste", KStandardAction::paste(proxy, &VyToolProxy::paste, nullptr));
    for (const char *name : {"edit_cut", "edit_paste"})
        d->actions.append(action(name));
    for (const char *name : {"edit_cut", "edit_copy", "edit_delete"})
        connect(proxy, &VyToolProxy::selectionChanged, action(name), &QAction::setEnabled);
}

void View::createCalculationActions()
{
    auto *group = new QActionGroup(this);
    for (const StatusFunction &row : statusFunctions) {
        auto *action = new KToggleAction(textOf(row.text), group);
        action->setToolTip(textOf(row.toolTip));
        action->setData(int(row.method));
        actionCollection()->addAction(row.action, action);
        d->actions.append(action);
    }
    connect(group, &QActionGroup::triggered, this, &View::chooseCalculation);
}

// ---- State

/// The one place that says which of the view's actions make sense now.
void View::updateActions()
{
    const Map *map = d->doc->map();
    const bool isReadWrite = map->isReadWrite();
    const bool isSheetOpen = d->activeSheet && !d->activeSheet->isProtected();
    const bool isMapOpen = !map->isProtected();
    const bool hasOthers = map->visibleSheets().count() > 1;

    for (QAction *each : qAsConst(d->actions))
        each->setEnabled(isReadWrite);
    for (const char *name : {"RecalcWorkBook", "RecalcWorkSheet", "paperLayout", "resetPrintRange"})
        action(name)->setEnabled(isReadWrite && isSheetOpen);
    for (const StatusFunction &row : statusFunctions)
        action(row.action)->setEnabled(isReadWrite && isSheetOpen);
    action("deleteSheet")->setEnabled(isReadWrite && isSheetOpen && hasOthers);
    action("renameSheet")->setEnabled(isReadWrite && isSheetOpen && isMapOpen);
    action("hideSheet")->setEnabled(isSheetOpen && isMapOpen && hasOthers);
    action("showSheet")->setEnabled(isMapOpen && !map->hiddenSheets().isEmpty());
    action("showPageBorders")->setEnabled(true);
    updateShapeActions();
    d->tabBar->setReadOnly(!isMapOpen);

    const auto check = [this](const char *name, bool on) {
        const QSignalBlocker blocker(action(name));
        action(name)->setChecked(on);
    };
    check("showPageBorders", d->activeSheet && d->activeSheet->isShowPageBorders());
    check("protectSheet", d->activeSheet && d->activeSheet->isProtected());
    check("protectDoc", map->isProtected());
    for (const ToggleAction &row : toggleActions) {
        if (row.isOn)
            action(row.name)->setChecked((map->settings()->*row.isOn)());
    }
    for (const StatusFunction &row : statusFunctions)
        action(row.action)->setChecked(row.method == map->settings()->getTypeOfCalc());
}

void View::updateReadWrite(bool readWrite)
{
    emit documentReadWriteToggled(readWrite);
    updateActions();
}

void View::chooseCalculation(QAction *action)
{
    d->doc->map()->settings()->setTypeOfCalc(MethodOfCalc(action->data().toInt()));
    calcStatusBarOp();
}

void View::showCalculationMenu()
{
    if (!factory())
        return;
    if (auto *menu = qobject_cast<QMenu *>(factory()->container("calc_popup", this)))
        menu->popup(QCursor::pos());
}

// ---- What is shown around the cells

void View::showColumnHeader(bool show)
{
    const Preferences::Recorder recorder(d->doc->map()->settings());
    d->doc->map()->settings()->setShowColumnHeader(show);
    d->columnHeader->setVisible(show);
    d->selectAllButton->setVisible(show && !d->rowHeader->isHidden());
}

void View::showRowHeader(bool show)
{
    const Preferences::Recorder recorder(d->doc->map()->settings());
    d->doc->map()->settings()->setShowRowHeader(show);
    d->rowHeader->setVisible(show);
    d->selectAllButton->setVisible(show && !d->columnHeader->isHidden());
}

void View::showHorizontalScrollBar(bool show)
{
    const Preferences::Recorder recorder(d->doc->map()->settings());
    d->doc->map()->settings()->setShowHorizontalScrollBar(show);
    d->horzScrollBar->setVisible(show);
}

void View::showVerticalScrollBar(bool show)
{
    const Preferences::Recorder recorder(d->doc->map()->settings());
    d->doc->map()->settings()->setShowVerticalScrollBar(show);
    d->vertScrollBar->setVisible(show);
}

void View::showStatusBar(bool show)
{
    const Preferences::Recorder recorder(d->doc->map()->settings());
    d->doc->map()->settings()->setShowStatusBar(show);
    if (statusBar())
        statusBar()->setVisible(show);
}

void View::showTabBar(bool show)
{
    const Preferences::Recorder recorder(d->doc->map()->settings());
    d->doc->map()->settings()->setShowTabBar(show);
    d->tabBar->setVisible(show);
}

// ---- The document

void View::createTemplate()
{
    VyTemplateCreateDia::createTemplate("abacon_template", ".ots", Factory::global(), d->doc, this);
}

void View::recalcWorkSheet()
{
    if (d->activeSheet)
        d->doc->map()->recalcManager()->recalcSheet(d->activeSheet);
}

void View::recalcWorkBook()
{
    d->doc->map()->recalcManager()->recalcMap();
}

void View::togglePageBorders(bool show)
{
    if (!d->activeSheet || d->activeSheet->isShowPageBorders() == show)
        return;
    if (!d->doc->map()->isReadWrite())
        return d->activeSheet->setShowPageBorders(show);
    auto command = std::make_unique<SheetPropertiesCommand>(d->activeSheet);
    command->setShowPageBorders(show);
    d->doc->addCommand(command.release());
}

void View::copyAsText()
{
    if (d->activeSheet)
        QGuiApplication::clipboard()->setText(saveRegionAsPlainText(CopiedCells(d->selection->marked()).cells()));
}

void View::editDeleteSelection()
{
    d->canvas->toolProxy()->deleteSelection();
}

// ---- Printing and settings

VyPrintJob *View::createPrintJob()
{
    if (!d->activeSheet)
        return nullptr;
    d->selection->emitCloseEditor(true);
    return new PrintJob(this);
}

void View::paperLayoutDlg()
{
    if (!d->activeSheet)
        return;
    d->selection->emitCloseEditor(true);
    PageLayoutDialog(this, d->activeSheet).exec();
}

void View::resetPrintRange()
{
    if (!d->activeSheet)
        return;
    auto command = std::make_unique<DefinePrintRangeCommand>();
    command->setText(i18nc("(qtundo-format)", "Reset Print Range"));
    carryOut(std::move(command), Region(wholeSheet(), d->activeSheet));
}

void View::preference()
{
    PreferenceDialog(this).exec();
    updateActions(); // the status bar's menu marks the function, too
}
}
