// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MapViewModel.h"

#include "CarryOut.h"
#include "ShowSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>
#include <KParts/GUIActivateEvent>
#include <KXMLGUIClient>
#include <VyCanvasBase.h>
#include <VyShape.h>
#include <VyShapeManager.h>

#include <QActionGroup>
#include <QIcon>

#include <utility>

namespace Orvanta::Abacon
{
struct MapViewModel::Private {
    Private(VyCanvasBase *canvas, KXMLGUIClient *client)
        : canvas(canvas), client(client), actions(nullptr) { }

    VyCanvasBase *const canvas;
    KXMLGUIClient *const client;
    Sheet *activeSheet = nullptr;
    QActionGroup actions; // one for each sheet
};

MapViewModel::MapViewModel(Map *map, VyCanvasBase *canvas, KXMLGUIClient *client, QObject *parent)
    : MapModel(map, parent)
    , d(new Private(canvas, client))
{
    connect(&d->actions, &QActionGroup::triggered, this, &MapViewModel::activate);
    const QList<Sheet *> sheets = map->sheetList();
    for (Sheet *sheet : sheets)
        addSheet(sheet);
}

MapViewModel::~MapViewModel() = default;

QVariant MapViewModel::data(const QModelIndex &index, int role) const
{
    const Sheet *const sheet = sheetAt(index);
    if (!sheet || (role != ActiveRole && role != Qt::CheckStateRole))
        return MapModel::data(index, role);
    const bool isActive = sheet == d->activeSheet;
    return role == ActiveRole ? QVariant(isActive) : QVariant(isActive ? Qt::Checked : Qt::Unchecked);
}

bool MapViewModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    Sheet *const sheet = sheetAt(index);
    if (!sheet || (role != ActiveRole && role != Qt::CheckStateRole))
        return MapModel::setData(index, value, role);
    setActiveSheet(sheet);
    return true;
}

Qt::ItemFlags MapViewModel::flags(const QModelIndex &index) const
{
    const Qt::ItemFlags flags = MapModel::flags(index);
    return sheetAt(index) ? flags | Qt::ItemIsUserCheckable : flags;
}

void MapViewModel::setActiveSheet(Sheet *sheet)
{
    if (sheet == d->activeSheet || (sheet && sheet->isHidden() && map()->isProtected()))
        return;
    const int formerRow = map()->indexOf(std::exchange(d->activeSheet, sheet));
    if (!sheet)
        return;
    if (sheet->isHidden() && d->canvas)
        carryOut(std::make_unique<ShowSheetCommand>(sheet), sheet->map());
    const QList<QAction *> actions = d->actions.actions();
    for (QAction *action : actions) {
        if (action->data().value<void *>() == sheet)
            action->setChecked(true);
    }
    const int row = map()->indexOf(sheet);
    if (formerRow < 0 || row < 0)
        return;
    emit dataChanged(index(formerRow), index(formerRow));
    emit dataChanged(index(row), index(row));
    emit activeSheetChanged(sheet);
}

void MapViewModel::addSheet(Sheet *sheet)
{
    MapModel::addSheet(sheet);
    const auto showChange = [this](Sheet *changed) { showShapes(changed); };
    disconnect(sheet, nullptr, this, nullptr); // one that comes back
    connect(sheet, &Sheet::shapeAdded, this, showChange);
    connect(sheet, &Sheet::shapeRemoved, this, showChange);
    connect(sheet, &Sheet::sig_nameChanged, this, &MapViewModel::listSheets);
    listSheets();
}

void MapViewModel::removeSheet(Sheet *sheet)
{
    MapModel::removeSheet(sheet);
    disconnect(sheet, nullptr, this, nullptr);
    listSheets();
}

/// All of them, so that a shape which comes back lies where it lay.
void MapViewModel::showShapes(Sheet *sheet)
{
    if (sheet == d->activeSheet && d->canvas)
        d->canvas->shapeManager()->setShapes(sheet->shapes());
}

void MapViewModel::listSheets()
{
    if (!d->client)
        return;
    d->client->unplugActionList("go_goto_sheet_actionlist");
    qDeleteAll(d->actions.actions());
    const QList<Sheet *> sheets = map()->sheetList();
    for (Sheet *sheet : sheets) {
        if (sheet->isHidden() && map()->isProtected())
            continue;
        const QString name = sheet->sheetName();
        auto *const action = new QAction(QIcon::fromTheme("x-office-spreadsheet"), QString(name).replace('&', "&&"), &d->actions);
        action->setCheckable(true);
        action->setToolTip(i18nc("Activate sheet named foo", "Activate %1", name));
        action->setData(QVariant::fromValue<void *>(sheet));
        action->setChecked(sheet == d->activeSheet);
    }
    d->client->plugActionList("go_goto_sheet_actionlist", d->actions.actions());
}

bool MapViewModel::eventFilter(QObject *, QEvent *event)
{
    if (KParts::GUIActivateEvent::test(event) && static_cast<KParts::GUIActivateEvent *>(event)->activated())
        listSheets();
    return false;
}

void MapViewModel::activate(QAction *action)
{
    const QList<Sheet *> sheets = map()->sheetList();
    for (Sheet *sheet : sheets) {
        if (sheet == action->data().value<void *>())
            setActiveSheet(sheet);
    }
}
}
