// SPDX-License-Identifier: LGPL-2.0-or-later
// The sheet that the view shows, and what is selected on it
#include "ViewPrivate.h"

#include "CarryOut.h"
#include "Doc.h"
#include "RightToLeftPaintingStrategy.h"
#include "ShapeAnchorCommand.h"
#include "StatusFunctions.h"

#include <ApplicationSettings.h>
#include <Damages.h>
#include <Limits.h>
#include <LoadingInfo.h>
#include <Map.h>
#include <ShapeApplicationData.h>
#include <ShownCells.h>
#include <Value.h>
#include <ValueFormatter.h>
#include <ValueStorage.h>

#include <KLocalizedString>
#include <KSelectAction>
#include <VyCanvasResourceManager.h>
#include <VySelection.h>
#include <VyShape.h>
#include <VyShapeController.h>
#include <VyShapeManager.h>
#include <VyShapeManagerPaintingStrategy.h>
#include <VyToolManager.h>

#include <algorithm>

namespace Orvanta::Abacon
{
// ---- Sheet views

SheetView *View::sheetView(const Sheet *sheet) const
{
    return d->sheetViews->of(sheet);
}

SheetView *View::createSheetView(const Sheet *sheet)
{
    auto *const view = new SheetView(sheet);
    view->setViewConverter(&d->zoomHandler);
    connect(view, &SheetView::visibleSizeChanged, this, [this, sheet](const QSizeF &size) {
        if (sheet != d->activeSheet)
            return;
        d->canvas->setDocumentSize(size);
        d->zoomController->setDocumentSize(size);
    });
    connect(view, &SheetView::slantedTextFound, this, [this, sheet](const QRectF &place) {
        if (sheet == d->activeSheet)
            d->canvas->updateCanvas(place);
    });
    return view;
}

// ---- The active sheet

void View::setActiveSheet(Sheet *sheet, bool updateTabBar)
{
    const Map *const map = d->doc->map();
    if (sheet && (map->indexOf(sheet) < 0 || (sheet->isHidden() && map->isProtected())))
        return; // somebody remembers a sheet that was removed, or names one that nobody may see
    if (sheet == d->activeSheet && (!sheet || d->tabBar->activeTab() == sheet->sheetName()))
        return;
    if (sheet != d->activeSheet) {
        const bool isGone = d->activeSheet && (d->activeSheet->isHidden() || map->indexOf(d->activeSheet) < 0);
        if (!d->selection->referenceSelection() || (isGone && d->selection->originSheet() == d->activeSheet))
            d->selection->emitCloseEditor(true);
        saveCurrentSheetSelection();
    }
    Sheet *const former = std::exchange(d->activeSheet, sheet);
    if (former != sheet)
        d->formerSheet = former;
    if (!sheet) {
        d->canvas->update();
        return;
    }
    d->doc->map()->loadingInfo()->setInitialActiveSheet(sheet); // people go on where they saved

    VyToolManager::instance()->updateShapeControllerBase(sheet, d->canvasController);
    d->canvas->shapeManager()->setShapes(sheet->shapes());
    sheetView(sheet)->updateAccessedCellRange(QPoint(0, 0));
    if (!former || former->layoutDirection() != sheet->layoutDirection())
        adoptLayoutDirection();
    scrollTo(d->places.value(sheet).offset);
    d->canvas->resourceManager()->setResource(VyCanvasResourceManager::CurrentPage, d->doc->map()->indexOf(sheet) + 1);
    if (updateTabBar)
        d->tabBar->setActiveTab(sheet->sheetName());
    d->sheets->setActiveSheet(sheet);
    d->canvas->update();
    d->rowHeader->update();
    d->columnHeader->update();
    d->selectAllButton->update();

    if (d->selection->referenceSelection()) {
        d->selection->setActiveSheet(sheet);
        return;
    }
    restoreSheetSelection();
    updateActions();
    calcStatusBarOp();
}

/// While a formula is typed, the selection is that of its references.
void View::saveCurrentSheetSelection()
{
    if (!d->activeSheet)
        return;
    Private::Place &place = d->places[d->activeSheet];
    place.offset = d->canvas->offset();
    if (d->selection->referenceSelection())
        return;
    place.anchor = d->selection->anchor();
    place.marker = d->selection->marker();
}

void View::restoreSheetSelection()
{
    const Private::Place place = d->places.value(d->activeSheet);
    d->selection->setActiveSheet(d->activeSheet);
    d->selection->setOriginSheet(d->activeSheet);
    d->selection->clear();
    d->selection->initialize(place.anchor, d->activeSheet);
    d->selection->update(place.marker);
}

QPoint View::markerFromSheet(Sheet *sheet) const
{
    return d->places.value(sheet).marker;
}

QPointF View::offsetFromSheet(Sheet *sheet) const
{
    return d->places.value(sheet).offset;
}

void View::scrollTo(const QPointF &offset)
{
    const QPoint pixels = d->zoomHandler.documentToView(offset).toPoint();
    d->horzScrollBar->setValue(pixels.x());
    d->vertScrollBar->setValue(pixels.y());
}

/// Right-to-left sheets begin at the right edge, and so does their scroll bar.
void View::adoptLayoutDirection()
{
    const Qt::LayoutDirection direction = d->activeSheet->layoutDirection();
    d->canvas->setLayoutDirection(direction);
    d->horzScrollBar->setLayoutDirection(direction);
    VyShapeManager *shapes = d->canvas->shapeManager();
    shapes->setPaintingStrategy(direction == Qt::RightToLeft ? new RightToLeftPaintingStrategy(shapes, d->canvas)
                                                             : new VyShapeManagerPaintingStrategy(shapes));
    d->canvas->update();
    d->columnHeader->update();
}

// ---- The selection

void View::selectionChanged(const Region &region)
{
    if (!region.isValid())
        return;
    Map *map = d->doc->map();
    if (!d->selection->referenceSelection())
        d->statusBarTimer.start();
    if (!d->isLoading && !map->isLoading())
        map->addDamage(new SelectionDamage(region));
    d->rowHeader->update();
    d->columnHeader->update();
    d->selectAllButton->update();
}

void View::calcStatusBarOp()
{
    if (!d->calcLabel)
        return;
    const Map *map = d->doc->map();
    const auto *const function = std::find_if(std::begin(statusFunctions), std::end(statusFunctions),
                                              [map](const StatusFunction &each) { return each.method == map->settings()->getTypeOfCalc(); });
    QString text;
    if (function != std::end(statusFunctions) && function->result) {
        text = function->text.toString() + ": ";
        if (d->activeSheet) {
            const Region marked = d->selection->marked();
            const Sheet *const sheet = marked.firstSheet();
            const Value cells(sheet->valueStorage()->subStorage(ShownCells(marked).region()), QSize(lastColumn, lastRow));
            text += map->formatter()->formatText(function->result(map->calc(), cells), Format::Generic).asString(); // as cells show it
        }
    }
    d->calcLabel->setText(' ' + text + ' ');
}

// ---- Selected shapes

static ShapeApplicationData *anchoring(const VyShape *shape)
{
    return dynamic_cast<ShapeApplicationData *>(shape->applicationData());
}

/// The common anchor of all selected shapes, if they have one.
void View::shapeSelectionChanged()
{
    auto *choice = qobject_cast<KSelectAction *>(action("shapeAnchor"));
    const QList<VyShape *> shapes = d->canvas->shapeManager()->selection()->selectedShapes(VySelection::TopLevel);
    choice->setEnabled(!shapes.isEmpty() && d->activeSheet->canChangeShapes());
    if (shapes.isEmpty())
        return;
    const ShapeApplicationData *first = anchoring(shapes.first());
    bool isCommon = first;
    for (const VyShape *shape : shapes)
        isCommon = isCommon && anchoring(shape) && anchoring(shape)->isAnchoredToCell() == first->isAnchoredToCell();
    choice->setCurrentItem(!isCommon ? -1 : (first->isAnchoredToCell() ? 0 : 1));
}

void View::setShapeAnchoring(const QString &mode)
{
    const bool toCell = mode == i18n("Cell");
    const QList<VyShape *> shapes = d->canvas->shapeManager()->selection()->selectedShapes(VySelection::TopLevel);
    QVector<ShapeApplicationData *> others;
    for (const VyShape *shape : shapes) {
        ShapeApplicationData *const data = anchoring(shape);
        if (data && data->isAnchoredToCell() != toCell)
            others.append(data);
    }
    if (!others.isEmpty() && d->activeSheet->canChangeShapes())
        carryOut(std::make_unique<ShapeAnchorCommand>(others, toCell), d->doc->map());
}
}
