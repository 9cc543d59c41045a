// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PreferenceDialog.h"

#include "Doc.h"
#include "Factory.h"
#include "Preferences.h"
#include "StatusFunctions.h"
#include "View.h"

#include <ApplicationSettings.h>
#include <FunctionModuleRegistry.h>
#include <Map.h>
#include <RecalcManager.h>

#include <KColorCombo>
#include <KConfigGroup>
#include <KLocalizedString>
#include <KPluginWidget>
#include <SettingsFile.h>
#include <Sonnet/ConfigWidget>
#include <VyConfigAuthorPage.h>
#include <VyPluginLoader.h>
#include <VyUnit.h>
#include <VyUnitDoubleSpinBox.h>

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QPushButton>
#include <QSpinBox>

namespace Orvanta::Abacon
{
namespace
{
// Builds the configuration pages, fills them from the current settings and writes them back on OK.
// The create functions make the controls, showInterface and showFileOptions put values into them,
// and the constructor, slotDefault and slotReset call these two with different sources. slotApply
// goes the other way through applyInterface and applyFileOptions, then saves the plugin, spelling
// and author pages and refreshes the views. Interface settings live in the document's map, whereas
// file options are read and written through Preferences::Files.
void addRow(QFormLayout *layout, const QString &label, QWidget *control, const char *name, const QString &help)
{
    control->setObjectName(name);
    control->setWhatsThis(help);
    layout->addRow(label, control);
}

// Data that isn't among the items makes findData return -1, which leaves the box without a current
// item. chosen() recognises that state later and keeps the former value.
void choose(QComboBox *box, int data)
{
    box->setCurrentIndex(box->findData(data));
}

// What another version has stored may not be among the choices, or beyond the limits. It stays as long as nobody chooses something else.

int chosen(const QComboBox *box, int former)
{
    // An index below 0 means that choose() found no item for the stored value and that nobody has
    // picked one since.
    return box->currentIndex() < 0 ? former : box->currentData().toInt();
}

int chosen(const QSpinBox *box, int former)
{
    // The box clamps what it is given, so the former value is clamped in the same way before
    // comparing. With limits 0 and 60, a stored 90 is shown as 60; if the box still says 60, the
    // result is 90, not 60.
    return box->value() == qBound(box->minimum(), former, box->maximum()) ? former : box->value();
}
}

// The controls are created by the two create functions and the constructor, and have to exist
// before the show and apply functions use them. The view isn't owned.
struct PreferenceDialog::Private {
    View *view;
    KPageWidgetItem *interfacePage;
    KPageWidgetItem *filePage;
    KPageWidgetItem *pluginPage;
    KPageWidgetItem *spellingPage;

    QComboBox *cursorMovement;
    QComboBox *statusBarFunction;
    QComboBox *unit;
    VyUnitDoubleSpinBox *indentationStep;
    QCheckBox *captureAllArrowKeys;
    KColorCombo *gridColor;
    KColorCombo *pageBorderColor;

    QSpinBox *recentFiles;
    QSpinBox *autoSaveDelay;
    QCheckBox *createBackup;

    KPluginWidget *plugins;
    Sonnet::ConfigWidget *spelling;
    VyConfigAuthorPage *author;

    Doc *doc() const { return view->doc(); }
    // Fetched through the view on each call, so these are the live settings of the document and
    // not a copy: what applyInterface sets takes effect there directly.
    ApplicationSettings *settings() const { return doc()->map()->settings(); }
};

PreferenceDialog::PreferenceDialog(View *view)
    : KPageDialog(view)
    , d(new Private)
{
    d->view = view;
    setObjectName("PreferenceDialog");
    setWindowTitle(i18nc("@title:window", "Configure"));
    setFaceType(List);
    setStandardButtons(QDialogButtonBox::RestoreDefaults | QDialogButtonBox::Ok | QDialogButtonBox::Cancel | QDialogButtonBox::Reset);
    button(QDialogButtonBox::Ok)->setDefault(true);
    // accepted is emitted once the dialog has been closed by OK, so slotApply can't keep it open.
    connect(this, &QDialog::accepted, this, &PreferenceDialog::slotApply);
    // Restore Defaults and Reset neither accept nor reject the dialog, so they need connections of
    // their own.
    connect(button(QDialogButtonBox::RestoreDefaults), &QPushButton::clicked, this, &PreferenceDialog::slotDefault);
    connect(button(QDialogButtonBox::Reset), &QPushButton::clicked, this, &PreferenceDialog::slotReset);

    const auto add = [this](QWidget *page, const QString &name, const char *icon, const QString &header = QString()) {
        KPageWidgetItem *const item = addPage(page, name);
        item->setIcon(QIcon::fromTheme(icon));
        if (!header.isEmpty())
            item->setHeader(header);
        return item;
    };
    d->interfacePage = add(createInterfacePage(), i18n("Interface"), "preferences-desktop-theme");
    d->filePage = add(createFilePage(), i18n("Open/Save"), "document-save");

    d->plugins = new KPluginWidget(this);
    d->plugins->setConfig(Factory::global().config()->group("Plugins"));
    // Selects plugins of one category, so that function modules and tools get separate headings in
    // the same widget.
    const auto plugins = [](const QString &category) {
        return VyPluginLoader::instance()->find("OrvantaAbacon/Plugin", [&](const KPluginMetaData &plugin) { return plugin.category() == category; });
    };
    d->plugins->addPlugins(plugins("FunctionModule"), i18n("Function Modules"));
    d->plugins->addPlugins(plugins("Tool"), i18n("Tools"));
    d->pluginPage = add(d->plugins, i18n("Plugins"), "preferences-plugin");

    d->spelling = new Sonnet::ConfigWidget(this);
    d->spellingPage = add(d->spelling, i18n("Spelling"), "tools-check-spelling", i18n("Spell Checker Behavior"));
    d->author = new VyConfigAuthorPage(this);
    add(d->author, i18nc("@title:tab Author page", "Author"), "user-identity", i18n("Author"));

    // Comes after the pages are built, since both show functions write to their controls without
    // checking them.
    showInterface(*d->settings(), d->doc()->unit());
    showFileOptions(Preferences::Files::read());
    d->cursorMovement->setFocus(); // or it is on Reset
}

// Defined here, where Private is complete; the unique_ptr couldn't delete it from the header.
PreferenceDialog::~PreferenceDialog() = default;

QWidget *PreferenceDialog::createInterfacePage()
{
    auto *const page = new QWidget(this);
    auto *const layout = new QFormLayout(page);

    d->cursorMovement = new QComboBox;
    // clang-format off
    const QPair<QString, MoveTo> movements[] = {{i18n("Down"), MoveTo::Down}, {i18n("Up"), MoveTo::Up}, {i18n("Right"), MoveTo::Right}, {i18n("Left"), MoveTo::Left},
                                                {i18n("Down, First Column"), MoveTo::DownFirstColumn}, {i18n("None"), MoveTo::None}};
    // clang-format on
    for (const auto &[text, movement] : movements)
        d->cursorMovement->addItem(text, int(movement));
    addRow(layout, i18n("Cursor movement after pressing Enter:"), d->cursorMovement, "m_cursorMovement",
           i18n("When you have selected a cell, pressing the Enter key will move the cell cursor one cell left, right, up or down, as determined by this setting."));

    d->statusBarFunction = new QComboBox;
    // The method is stored as item data, so choose() and chosen() work by value and don't depend
    // on the order of the list.
    for (const StatusFunction &function : statusFunctions)
        d->statusBarFunction->addItem(function.text.toString(), int(function.method));
    addRow(layout, i18n("Function shown in status bar:"), d->statusBarFunction, "m_statusBarFunction",
           i18n("This drop down selection box can be used to choose the calculation performed by the Statusbar Summary  function."));

    d->unit = new QComboBox;
    // These items carry no data. Their index is the link to the unit, through indexInListForUi()
    // one way and VyUnit::fromListForUi() the other, so the order must not be changed here.
    d->unit->addItems(VyUnit::listOfUnitNameForUi());
    addRow(layout, i18n("Unit:"), d->unit, "m_unit", i18n("Choose the default unit that will be used in your sheets."));

    d->indentationStep = new VyUnitDoubleSpinBox(page);
    d->indentationStep->setMinimum(0);
    d->indentationStep->setMaximum(400);
    d->indentationStep->setLineStep(10);
    addRow(layout, i18n("Indentation step:"), d->indentationStep, "m_indentationStep",
           i18n("Lets you define the amount of indenting used by the Increase Indent and Decrease Indent actions."));
    // Connected after the items are added, because the first one moves the index from -1 to 0 and
    // would call the slot during setup.
    connect(d->unit, QOverload<int>::of(&QComboBox::currentIndexChanged), this, &PreferenceDialog::unitChanged);

    d->captureAllArrowKeys = new QCheckBox(i18n("Capture all navigation keys while editing"));
    addRow(layout, QString(), d->captureAllArrowKeys, "m_captureAllArrowKeys",
           i18n("Captures all navigation keys, i.e. the arrow keys, page up/down, tabulator and backward tabulator key, while editing a cell with the embedded editor. "
                "The embedded editor is the one appearing directly in the cell. If captured, these keys are used for navigating in the editor. Otherwise, they are "
                "used for cell navigation."));

    auto *const colorBox = new QGroupBox(i18n("Colors"));
    auto *const colorLayout = new QFormLayout(colorBox);
    addRow(colorLayout, i18n("Grid:"), d->gridColor = new KColorCombo, "m_gridColor",
           i18n("Click here to change the grid color ie the color of the borders of each cell."));
    addRow(colorLayout, i18n("Page border:"), d->pageBorderColor = new KColorCombo, "m_pageBorderColor",
           i18n("When the View ->Show Page Borders menu item is checked, the page borders are displayed. Click here to choose another color for the borders than the "
                "default red."));
    layout->addRow(colorBox);
    return page;
}

QWidget *PreferenceDialog::createFilePage()
{
    auto *const page = new QWidget(this);
    auto *const layout = new QFormLayout(page);
    d->recentFiles = new QSpinBox;
    d->recentFiles->setRange(0, 20);
    addRow(layout, i18n("Number of entries in Recent Files list:"), d->recentFiles, "m_recentFilesEntries",
           i18n("Controls the maximum number of filenames that are shown when you select File-> Open Recent."));
    d->autoSaveDelay = new QSpinBox;
    d->autoSaveDelay->setRange(0, 60);
    d->autoSaveDelay->setSuffix(i18n(" min"));
    // Shown in place of the minimum, so 0 reads as "No autosave" rather than "0 min".
    d->autoSaveDelay->setSpecialValueText(i18n("No autosave"));
    addRow(layout, i18n("Autosave interval:"), d->autoSaveDelay, "m_autoSaveDelay",
           i18n("Here you can select the time between autosaves, or disable this feature altogether by choosing \"No autosave\" (by selecting the minimum value)."));
    d->createBackup = new QCheckBox;
    addRow(layout, i18n("Create backup file:"), d->createBackup, "m_createBackupFile",
           i18n("Check this box if you want some backup files created. This is checked per default."));
    return page;
}

void PreferenceDialog::unitChanged(int index)
{
    d->indentationStep->setUnit(VyUnit::fromListForUi(index));
}

void PreferenceDialog::showInterface(const ApplicationSettings &settings, const VyUnit &unit)
{
    choose(d->cursorMovement, int(settings.moveToValue()));
    choose(d->statusBarFunction, int(settings.getTypeOfCalc()));
    d->unit->setCurrentIndex(unit.indexInListForUi());
    // Called directly because the signal is silent when the index stays the same, for instance
    // when it is 0 after setup and the document's unit is the first in the list. The unit is set
    // before the indentation, which is then shown in it.
    unitChanged(d->unit->currentIndex());
    d->indentationStep->changeValue(settings.indentValue());
    d->captureAllArrowKeys->setChecked(settings.captureAllArrowKeys());
    d->gridColor->setColor(settings.gridColor());
    d->pageBorderColor->setColor(settings.pageBorderColor());
}

void PreferenceDialog::showFileOptions(const Preferences::Files &files)
{
    d->recentFiles->setValue(files.recentFiles);
    d->autoSaveDelay->setValue(files.autoSaveMinutes);
    d->createBackup->setChecked(files.hasBackups);
}

// Tests the flags in the order of the table and stops at the first match. OpenSavePage |
// SpellingPage is 12: 12 & 2 is 0, 12 & 4 is not, so the file page opens. Without a match the
// current page stays.
void PreferenceDialog::openPage(int pages)
{
    const QPair<Page, KPageWidgetItem *> known[]
        = {{InterfacePage, d->interfacePage}, {OpenSavePage, d->filePage}, {SpellingPage, d->spellingPage}, {PluginPage, d->pluginPage}};
    for (const auto &[page, item] : known) {
        if (pages & page)
            return setCurrentPage(item);
    }
}

void PreferenceDialog::slotDefault()
{
    if (currentPage() == d->interfacePage) {
        // A default-constructed ApplicationSettings supplies the defaults, along with the first
        // unit of the list. This changes just the controls; the document keeps its settings until
        // slotApply.
        showInterface(ApplicationSettings(), VyUnit::fromListForUi(0));
    } else if (currentPage() == d->filePage) {
        showFileOptions(Preferences::Files());
    } else if (currentPage() == d->spellingPage) {
        d->spelling->slotDefault();
    } else if (currentPage() == d->pluginPage) {
        d->plugins->load();
    }
}

// Discards edits on the shown page by filling it again from where its values are kept: the
// document's live settings, the stored file options or the plugin configuration.
void PreferenceDialog::slotReset()
{
    if (currentPage() == d->interfacePage)
        showInterface(*d->settings(), d->doc()->unit());
    else if (currentPage() == d->filePage)
        showFileOptions(Preferences::Files::read());
    else if (currentPage() == d->pluginPage)
        d->plugins->load();
}

void PreferenceDialog::applyInterface()
{
    ApplicationSettings *const settings = d->settings();
    // Created before the first setter and destroyed on return, so its lifetime spans the changes
    // to the settings below. Keep it a named variable; a temporary would be gone at the end of
    // this line.
    const Preferences::Recorder recorder(settings);
    settings->setMoveToValue(MoveTo(d->cursorMovement->currentData().toInt()));
    // The present method is the fallback, so one that the list doesn't offer survives OK.
    settings->setTypeOfCalc(MethodOfCalc(chosen(d->statusBarFunction, int(settings->getTypeOfCalc()))));
    // qFuzzyCompare is relative and hardly tolerates any difference next to 0; adding 1 to both
    // sides makes it usable for an indentation of 0.
    if (!qFuzzyCompare(d->indentationStep->value() + 1, settings->indentValue() + 1)) // shown in another unit it is rounded
        settings->setIndentValue(d->indentationStep->value());
    settings->setCaptureAllArrowKeys(d->captureAllArrowKeys->isChecked());
    settings->setGridColor(d->gridColor->color());
    settings->changePageBorderColor(d->pageBorderColor->color());

    const VyUnit unit = VyUnit::fromListForUi(d->unit->currentIndex());
    // Without this check, each OK would mark the document as modified even if the unit is the
    // same.
    if (unit.type() != d->doc()->unit().type()) {
        d->doc()->setUnit(unit);
        d->doc()->setModified(true); // the file says it, too
        Factory::global().config()->group("Parameters").writeEntry("Unit", int(unit.type()));
    }
}

void PreferenceDialog::applyFileOptions()
{
    // Starts from what is stored, which gives chosen() the former values to fall back on when a
    // number lies beyond the limits of its box.
    Preferences::Files files = Preferences::Files::read();
    files.recentFiles = chosen(d->recentFiles, files.recentFiles);
    files.autoSaveMinutes = chosen(d->autoSaveDelay, files.autoSaveMinutes);
    files.hasBackups = d->createBackup->isChecked();
    files.write();
    // The options are written by now; these calls bring the running view and document in line with
    // them, so that no restart is needed.
    d->view->changeNbOfRecentFiles(files.recentFiles);
    // The box counts minutes and this call gets seconds: 5 becomes 300, and 0 stays 0.
    d->doc()->setAutoSave(files.autoSaveMinutes * 60);
    d->doc()->setBackupFile(files.hasBackups);
}

void PreferenceDialog::slotApply()
{
    // Comes before any change, so a failed check leaves the settings, the document and the stored
    // options as they were.
    if (!SettingsFile::checkRoom(this))
        return;
    applyInterface();
    applyFileOptions();
    // Has to be asked before save(), after which nothing is left to be saved and the answer would
    // be false.
    const bool hasNewPlugins = d->plugins->isSaveNeeded();
    d->plugins->save();
    if (hasNewPlugins) {
        // Loading comes before the recalculation, so that formulas are calculated with the newly
        // loaded functions.
        FunctionModuleRegistry::instance()->loadFunctionModules();
        d->doc()->map()->recalcManager()->recalcMap();
    }
    d->spelling->save();
    d->author->apply();
    // Comes after applyInterface, which may have changed the function shown in the status bar; the
    // views are updated last, when colours, unit and recalculated values are in place.
    d->view->calcStatusBarOp();
    d->doc()->updateAllViews();
}
}
