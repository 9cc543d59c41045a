// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TableWorkbook.h"

#include "TableShape.h"

#include <CalculationSettings.h>
#include <OdfSavingContext.h>
#include <Sheet.h>
#include <StyleManager.h>

#include <VyChart.h>
#include <VyDocumentResourceManager.h>
#include <VyShapeContainer.h>
#include <VyShapeSavingContext.h>
#include <VyUndoCommand.h>
#include <VyUndoStack.h>
#include <VyXmlNS.h>

namespace Orvanta::Abacon
{
/// Under this key a document keeps the workbook of its tables.
constexpr int workbookKey = 65227211;

// Gives a document one Map for its tables and publishes it among the document's resources, where
// mapOf() finds it again. Commands that the map announces go to the document's undo stack, and
// shapes added to its sheets go to showCells(). Loading and saving hand the parts of the file
// outside the pages on to the map.
TableWorkbook::TableWorkbook(VyDocumentResourceManager *documentResources)
    : VySharedContent(documentResources)
{
    // Stored as void *, the pointer must have been exactly a Map *, since mapOf() casts it back to
    // that type.
    documentResources->setResource(workbookKey, QVariant::fromValue<void *>(&m_map));
    // The undo stack is looked up for each command, so one that is set after this constructor has
    // run is still used.
    connect(&m_map, &Map::commandAdded, documentResources, [documentResources](VyUndoCommand *command) {
        if (documentResources->undoStack())
            documentResources->undoStack()->push(command);
    });
    connect(&m_map, &Map::sheetAdded, this, [this](Sheet *sheet) {
        connect(sheet, &Sheet::shapeAdded, this, [this](Sheet *, VyShape *shape) { showCells(shape); });
    });
}

/// To charts, also those in groups
void TableWorkbook::showCells(VyShape *shape)
{
    // Both casts are tried, so a shape that is a chart and a container is treated as both.
    if (auto *chart = dynamic_cast<VyChart::ChartInterface *>(shape))
        chart->useSheetModel(&m_sheets);
    const auto *group = dynamic_cast<const VyShapeContainer *>(shape);
    const QList<VyShape *> members = group ? group->shapes() : QList<VyShape *>();
    // A shape without members gives an empty list, which ends the recursion; groups within groups
    // are reached.
    for (VyShape *member : members)
        showCells(member);
}

void TableWorkbook::addTo(VyDocumentResourceManager *documentResources)
{
    // The constructor sets the resource itself, so a second call finds it and does nothing.
    if (!documentResources->hasResource(workbookKey))
        new TableWorkbook(documentResources);
}

Map *TableWorkbook::mapOf(const VyDocumentResourceManager *documentResources)
{
    // An empty QVariant yields a null pointer here.
    return static_cast<Map *>(documentResources->resource(workbookKey).value<void *>());
}

bool TableWorkbook::isInUse() const
{
    return m_map.count() > 0;
}

QString TableWorkbook::elementNamespace() const
{
    return VyXmlNS::table;
}

void TableWorkbook::loadOdf(const VyXmlElement &body)
{
    m_map.loadOdfFunctions(body);
    m_map.styleManager()->releaseUnusedAutoStyles();
}

void TableWorkbook::saveOdfBeforePages(VyShapeSavingContext &context) const
{
    m_map.styleManager()->saveOdf(context.mainStyles(), m_map.calculationSettings()->defaultDecimalPrecision(), TableShape::Id);
    OdfSavingContext tableContext(context);
    m_map.saveOdfDeclarations(context.xmlWriter(), tableContext);
}

void TableWorkbook::saveOdfBehindPages(VyShapeSavingContext &context) const
{
    m_map.saveOdfFunctions(context.xmlWriter());
}
}
