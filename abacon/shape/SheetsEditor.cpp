// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetsEditor.h"

#include "AddSheetCommand.h"
#include "CarryOut.h"
#include "HideSheetCommand.h"
#include "RemoveSheetCommand.h"
#include "RenameSheetCommand.h"
#include "askForSheetName.h"
#include "ShowSheetCommand.h"
#include "TableShape.h"

#include <Damages.h>
#include <Sheet.h>
#include <VyAsk.h>

#include <KLocalizedString>

#include <QHBoxLayout>
#include <QListWidget>
#include <QPushButton>
#include <QSignalBlocker>

#include <algorithm>

namespace Orvanta::Abacon
{
// Shows the sheets of a map as a list with check marks, and turns clicks into commands on the map.
// The handlers carry out a command and leave the list alone; relist() rebuilds it when the map
// reports a change, which followSheets() listens for. Items hold no pointer to their sheet, so the
// handlers find it again by the item's text.
void followSheets(const Map *map, QObject *receiver, const std::function<void()> &relist)
{
    QObject::connect(map, &Map::sheetAdded, receiver, relist);
    QObject::connect(map, &Map::sheetRemoved, receiver, relist);
    QObject::connect(map, &Map::sheetRevived, receiver, relist);
    // The lambda keeps its own copy of relist, since it outlives this call. Damage to cells comes
    // by the same signal and needn't rebuild the list.
    QObject::connect(map, &Map::damagesFlushed, receiver, [relist](const QList<Damage *> &damages) {
        constexpr int listed = SheetDamage::Name | SheetDamage::Hidden | SheetDamage::Shown;
        const bool concernsList = std::any_of(damages.begin(), damages.end(), [](const Damage *damage) {
            return damage && damage->type() == Damage::Sheet && (static_cast<const SheetDamage *>(damage)->changes() & listed);
        });
        if (concernsList)
            relist();
    });
}

SheetsEditor::SheetsEditor(Map *map, QWidget *parent)
    : QWidget(parent)
    , m_map(map)
    , m_list(new QListWidget)
{
    setObjectName("SheetsEditor");
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_list);
    auto *buttons = new QVBoxLayout;
    layout->addLayout(buttons);
    const auto addButton = [&](const QString &text, void (SheetsEditor::*slot)()) {
        auto *button = new QPushButton(text);
        buttons->addWidget(button);
        connect(button, &QPushButton::clicked, this, slot);
        return button;
    };
    m_rename = addButton(i18n("Rename"), &SheetsEditor::renameClicked);
    addButton(i18n("Add"), &SheetsEditor::addClicked);
    m_remove = addButton(i18n("Remove"), &SheetsEditor::removeClicked);
    buttons->addStretch(1);

    followSheets(map, this, [this] { relist(); });
    connect(m_list, &QListWidget::itemSelectionChanged, this, &SheetsEditor::selectionChanged);
    connect(m_list, &QListWidget::itemChanged, this, &SheetsEditor::itemChanged);
    // Comes last, since it ends in selectionChanged(), which needs both buttons.
    relist();
}

void SheetsEditor::relist()
{
    const int current = m_list->currentRow();
    // Without this, the check state set on each new item would reach itemChanged(). It silences
    // the selection signal too, so selectionChanged() is called by hand below.
    const QSignalBlocker blocker(m_list);
    m_list->clear();
    const QList<Sheet *> sheets = m_map->sheetList();
    for (const Sheet *sheet : sheets)
        addItem(sheet);
    // The row is kept, not the sheet: if the last of rows 0 to 3 goes, min(3, 2) selects row 2.
    // With nothing selected, -1 stays -1.
    m_list->setCurrentRow(std::min(current, m_list->count() - 1));
    selectionChanged();
}

void SheetsEditor::addItem(const Sheet *sheet)
{
    auto *item = new QListWidgetItem(sheet->sheetName(), m_list);
    item->setFlags(item->flags() | Qt::ItemIsUserCheckable);
    item->setCheckState(sheet->isHidden() ? Qt::Unchecked : Qt::Checked);
}

void SheetsEditor::selectionChanged()
{
    m_rename->setEnabled(m_list->currentItem());
    const Sheet *sheet = currentSheet();
    const bool isShown = sheet && TableShape::isShown(sheet);
    // The last sheet in the list can't be removed, even if no table shows it.
    m_remove->setEnabled(sheet && !isShown && m_list->count() > 1);
    m_remove->setToolTip(isShown ? i18n("A table shows this sheet.") : QString());
}

void SheetsEditor::itemChanged(QListWidgetItem *item)
{
    const Sheet *sheet = m_map->findSheet(item->text());
    const bool isHidden = item->checkState() != Qt::Checked;
    // Signals for other changes of an item end here, as its mark then agrees with the sheet.
    if (!sheet || sheet->isHidden() == isHidden)
        return;
    if (isHidden)
        carryOut(std::make_unique<HideSheetCommand>(sheet), m_map);
    else
        carryOut(std::make_unique<ShowSheetCommand>(sheet), m_map);
}

Sheet *SheetsEditor::currentSheet() const
{
    // Null without a current item, so callers have to check.
    return m_list->currentItem() ? m_map->findSheet(m_list->currentItem()->text()) : nullptr;
}

void SheetsEditor::renameClicked()
{
    Sheet *sheet = currentSheet();
    if (!sheet)
        return;
    VyAsk::Question question{VyAsk::Text, i18n("Enter Name:"), i18n("Rename")};
    question.parent = this;
    const QString name = askForSheetName(question, sheet);
    // A null name leaves the sheet as it is.
    if (!name.isNull())
        carryOut(std::make_unique<RenameSheetCommand>(sheet, name), m_map);
}

void SheetsEditor::addClicked()
{
    carryOut(std::make_unique<AddSheetCommand>(m_map->createSheet()), m_map);
}

void SheetsEditor::removeClicked()
{
    // Whether a table shows the sheet was settled when selectionChanged() enabled the button; here
    // only a missing sheet is caught.
    if (Sheet *sheet = currentSheet())
        carryOut(std::make_unique<RemoveSheetCommand>(sheet), m_map);
}
}
