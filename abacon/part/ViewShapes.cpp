// SPDX-License-Identifier: LGPL-2.0-or-later
// What the view puts on its cells: drawings, pictures and charts
#include "ViewPrivate.h"

#include "ChartDialog.h"
#include "Doc.h"

#include <ChartShape.h>

#include <InsertMenu.h>
#include <KActionCollection>
#include <KLocalizedString>
#include <VyAsk.h>
#include <VySelection.h>
#include <VyShapeManager.h>
#include <VyToolProxy.h>
#include <VyUndoCommand.h>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
constexpr double gap = 10; // between a table and its chart

bool hasContent(const Sheet *sheet, const QRectF &place)
{
    const QList<VyShape *> shapes = sheet->shapes();
    if (std::any_of(shapes.begin(), shapes.end(), [&](const VyShape *shape) { return shape->boundingRect().intersects(place); }))
        return true;
    double ignored = 0;
    const QRect cells = QRect(QPoint(sheet->leftColumn(place.left(), ignored), sheet->topRow(place.top(), ignored)),
                              QPoint(sheet->rightColumn(place.right()), sheet->bottomRow(place.bottom())))
        & sheet->usedArea(true);
    return !cells.isEmpty() && !sheet->areaIsEmpty(Region(cells));
}
}

void View::createShapeActions()
{
    KActionCollection *actions = actionCollection();
    auto *drawing = new InsertMenu(d->canvas, this, {"TableShape"}); // which would only lie on cells
    drawing->setText(i18n("&Drawing"));
    actions->addAction("insertDrawing", drawing);

    const auto add = [&](const char *name, void (View::*slot)()) {
        QAction *action = actions->addAction(name, this, slot);
        action->setText(i18n("C&hart..."));
        action->setIcon(QIcon::fromTheme("office-chart-bar"));
        return action;
    };
    add("insertChart", &View::insertChart)->setToolTip(i18n("Show the selected cells as a chart"));
    add("editChart", &View::editChart);
    connect(d->canvas->shapeManager(), &VyShapeManager::selectionChanged, this, [this] { action("editChart")->setVisible(selectedChart()); });
    action("editChart")->setVisible(false);
}

void View::updateShapeActions()
{
    const bool canChangeShapes = d->activeSheet && d->activeSheet->canChangeShapes();
    for (const char *name : {"insertDrawing", "insertChart", "editChart"})
        action(name)->setEnabled(canChangeShapes);
}

ChartShape *View::selectedChart() const
{
    const QList<VyShape *> shapes = d->canvas->shapeManager()->selection()->selectedShapes();
    return shapes.size() == 1 ? dynamic_cast<ChartShape *>(shapes.first()) : nullptr;
}

void View::insertChart()
{
    if (!d->activeSheet)
        return;
    d->selection->emitCloseEditor(true);
    const ChartCells cells = ChartCells::guess(d->selection->marked());
    if (cells.area.isEmpty()) {
        VyAsk::ask({VyAsk::Sorry, i18n("The selected cells hold no numbers that a chart could show.")});
        return;
    }
    auto chart = ChartShape::create(d->doc->resourceManager());
    const auto draft = chart->draft();
    draft->setCells(cells);
    if (ChartDialog(draft.get(), d->canvas->resourceManager(), this).exec() != QDialog::Accepted)
        return;
    chart->setContent(draft->content());
    const QPointF place = placeForChart(cells.area.boundingRect(), chart->size());
    std::vector<std::unique_ptr<VyShape>> shapes;
    shapes.push_back(std::move(chart));
    d->canvas->toolProxy()->insertShapes(std::move(shapes), i18nc("(qtundo-format)", "Insert Chart"), place);
}

/// Below its cells or beside them, else below or beside all that the sheet holds: where it can be seen and hides nothing.
QPointF View::placeForChart(const QRect &cells, const QSizeF &size) const
{
    const QRectF table = d->activeSheet->cellCoordinatesToDocument(cells);
    QRectF all = d->activeSheet->cellCoordinatesToDocument(d->activeSheet->usedArea(true) | cells);
    const QList<VyShape *> shapes = d->activeSheet->shapes();
    for (const VyShape *shape : shapes)
        all |= shape->boundingRect();
    const QPointF below(table.left(), table.bottom() + gap), beside(table.right() + gap, table.top());
    const QPointF belowAll(table.left(), all.bottom() + gap), besideAll(all.right() + gap, table.top());
    for (bool mustBeSeen : {true, false}) {
        for (const QPointF &corner : {below, beside, belowAll, besideAll}) {
            const QRectF place(corner, size);
            if (!hasContent(d->activeSheet, place) && (!mustBeSeen || d->canvas->shownArea().contains(place)))
                return corner;
        }
    }
    return beside;
}

void View::editChart()
{
    ChartShape *chart = selectedChart();
    if (!chart)
        return;
    const auto draft = chart->draft();
    if (ChartDialog(draft.get(), d->canvas->resourceManager(), this).exec() != QDialog::Accepted)
        return;
    if (VyUndoCommand *command = chart->changeTo(*draft))
        d->doc->addCommand(command);
}

/// The first click of two has selected it.
bool View::editChartAt(const QPointF &point)
{
    const ChartShape *chart = selectedChart();
    if (!chart || !chart->boundingRect().contains(point) || !action("editChart")->isEnabled())
        return false;
    editChart();
    return true;
}
}
