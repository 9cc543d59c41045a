// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TableShape.h"

#include "RoomForNames.h"
#include "TablePageManager.h"

#include <CalculationSettings.h>
#include <ChartShape.h>
#include <Condition.h>
#include <Damages.h>
#include <DependencyManager.h>
#include <Global.h>
#include <Map.h>
#include <OdfLoadingContext.h>
#include <OdfSavingContext.h>
#include <PrintSettings.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <StyleManager.h>
#include <Validity.h>
#include <WholeStyle.h>

#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyShapeContainer.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeSavingContext.h>
#include <VySharedLoadingData.h>
#include <VyXml.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

#include <QPainter>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
constexpr int placeAttributes = VyShape::OdfStyle | VyShape::OdfPosition | VyShape::OdfId | VyShape::OdfName | VyShape::OdfLayer
    | VyShape::OdfZIndex | VyShape::OdfAdditional; // the size follows from the cells

/// Files round lengths.
constexpr double tolerance = 0.01;

/// How many lines a table has that is dragged from one length to another. It never loses the last one.
template<typename LengthOf>
int fittingCount(int present, int most, double from, double to, const LengthOf &lengthOf)
{
    int count = present;
    if (to > from) {
        while (count < most && lengthOf(count + 1) <= to + tolerance)
            ++count;
    } else {
        while (count > 1 && lengthOf(count - 1) >= to - tolerance)
            --count;
    }
    return count;
}

/// Says of a table on its way to another drawing that the sheets behind it are no others than its own formulas read.
constexpr const char *bringsSheetsAttribute = "brings-sheets";
bool bringsSheets(const VyXmlElement &frame)
{
    return frame.attributeNS(VyXmlNS::orvanta, bringsSheetsAttribute) == "true";
}

/// What the tables of a drawing name. It is read once for all of them, with the first one.
class SharedTableData : public VySharedLoadingData
{
public:
    SharedTableData(Map *map, const VyXmlElement &body, const VyOdfStylesReader &styles)
        : validities(Validity::preloadValidities(body))
        , seen(namesOfTables(body, false))
        , m_room(map, namesOfTables(body, true))
    {
        map->calculationSettings()->loadOdf(body);
        map->styleManager()->loadOdfStyleTemplate(styles, map, false, TableShape::Id);
        autoStyles = map->styleManager()->loadOdfAutoStyles(styles, conditionalStyles, map->parser());
        for (Style &style : autoStyles)
            style = ownPartOf(style, map->styleManager());
    }

    static SharedTableData &of(VyShapeLoadingContext &context, Map *map, const VyXmlElement &frame)
    {
        constexpr const char *id = "TableShape";
        auto *data = static_cast<SharedTableData *>(context.sharedData(id));
        if (!data) {
            VyXmlElement body = frame;
            while (!body.isNull() && body.namespaceURI() != VyXmlNS::office)
                body = body.parentElement();
            data = new SharedTableData(map, body, context.odfLoadingContext().stylesReader());
            context.addSharedData(id, data);
        }
        return *data;
    }

    const QHash<QString, VyXmlElement> validities;
    QHash<QString, Conditions> conditionalStyles;
    QHash<QString, Style> autoStyles;
    QHash<QString, QPointer<Sheet>> sheets; ///< of the tables read so far, by their names in the file
    const QStringList seen; ///< the names of all tables

private:
    /// Of those that are seen. The sheets behind them are common to all, unless they come along from another drawing.
    static QStringList namesOfTables(const VyXmlElement &element, bool withThoseBehind)
    {
        QStringList names;
        VyXmlElement table = element.is(VyXmlNS::draw, "frame") ? VyXml::namedItemNS(element, VyXmlNS::table, "table") : VyXmlElement();
        if (!table.isNull()) {
            names.append(table.attributeNS(VyXmlNS::table, "name"));
            while (withThoseBehind && bringsSheets(element) && !(table = table.nextSiblingElement()).isNull())
                names.append(table.attributeNS(VyXmlNS::table, "name"));
            return names;
        }
        for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
            names += namesOfTables(child, withThoseBehind);
        return names;
    }

    const RoomForNames m_room; // until all are read
};

/// Knows its table, so that a sheet can tell by whom it is shown.
class TableView : public SheetView
{
public:
    TableView(const Sheet *sheet, const TableShape &table)
        : SheetView(sheet)
        , m_table(table)
    {
        setOnPaper(true);
    }
    bool isOnPage() const { return m_table.parentContainer(); }

private:
    const TableShape &m_table;
};

/// Whether only undo can bring back the tables that show the sheet.
bool isTakenOut(const Sheet *sheet)
{
    const QList<SheetView *> views = sheet->findChildren<SheetView *>();
    return !views.isEmpty() && std::none_of(views.begin(), views.end(), [](const SheetView *view) {
        const auto *table = dynamic_cast<const TableView *>(view);
        return !table || table->isOnPage();
    });
}

/// Whether a chart among the shapes, or in one of their groups, shows its cells
bool isCharted(Sheet *sheet, const QList<VyShape *> &shapes)
{
    return std::any_of(shapes.begin(), shapes.end(), [sheet](const VyShape *shape) {
        const auto *const chart = dynamic_cast<const ChartShape *>(shape);
        const auto *const group = dynamic_cast<const VyShapeContainer *>(shape);
        return (chart && chart->showsCellsOf(sheet)) || (group && isCharted(sheet, group->shapes()));
    });
}

/// In formulas or charts of any of them
bool isRead(Sheet *sheet, const QSet<const Sheet *> &readers)
{
    return sheet->map()->dependencyManager()->sheetsReading(sheet).intersects(readers)
        || std::any_of(readers.begin(), readers.end(), [sheet](const Sheet *reader) { return isCharted(sheet, reader->shapes()); });
}

/**
 * The sheets that a file holds behind a table, since no table brings them itself: for its own drawing all that nobody sees, and those
 * of deleted tables that are still read; for another drawing whatever the table's formulas and charts read.
 */
QList<Sheet *> sheetsBehind(const Sheet *shown, bool isForElsewhere)
{
    const QList<Sheet *> all = shown->map()->sheetList();
    QSet<const Sheet *> needed{shown};
    QList<Sheet *> behind, others;
    for (Sheet *sheet : all) {
        if (sheet == shown)
            continue;
        if (isForElsewhere || isTakenOut(sheet)) {
            others.append(sheet);
            continue;
        }
        needed.insert(sheet);
        if (!TableShape::isShown(sheet))
            behind.append(sheet);
    }
    for (int i = 0; i < others.size(); ++i) {
        if (!isRead(others[i], needed))
            continue;
        needed.insert(others[i]);
        behind.append(others.takeAt(i));
        i = -1; // which may read those before it
    }
    return behind;
}

double widthOf(const Sheet *sheet, int columns)
{
    double width = 0;
    for (int column = 1; column <= columns; ++column)
        width += sheet->columnFormat(column)->visibleWidth();
    return width;
}
}

const QString TableShape::Id = QStringLiteral("TableShape");

TableShape::TableShape(int columns, int rows)
    : m_columns(columns)
    , m_rows(rows)
{
    setObjectName("TableShape");
    setShapeId(Id);
}

TableShape::~TableShape()
{
    delete m_view;
    if (m_ownSheet && !isShown(m_ownSheet))
        m_ownSheet->map()->removeSheet(m_ownSheet);
}

Map *TableShape::map() const
{
    return m_sheet ? m_sheet->map() : nullptr;
}

// The sheet

bool TableShape::isShown(const Sheet *sheet)
{
    return sheet->findChild<SheetView *>();
}

void TableShape::attachToMap(Map *map)
{
    if (!map)
        return;
    m_ownSheet = map->addNewSheet();
    connect(map, &Map::damagesFlushed, this, &TableShape::handleDamages);
    setSheet(m_ownSheet);
    showCells(m_columns, m_rows);
}

void TableShape::showSheet(const QString &name, const QSize &cells)
{
    Sheet *sheet = m_sheet ? map()->findSheet(name) : nullptr;
    if (!sheet || sheet == m_sheet)
        return;
    setSheet(sheet);
    showCells(cells.width(), cells.height());
    emit sheetChanged();
}

void TableShape::setSheet(Sheet *sheet)
{
    delete m_view;
    m_sheet = sheet;
    m_view = new TableView(sheet, *this);
    setUserData(sheet);
}

void TableShape::setColumnCount(int columns)
{
    if (!m_sheet || columns < 1 || columns == m_columns)
        return;
    m_sheet->resizeLines([=] {
        for (int column = 1; column <= columns; ++column) {
            const double width = m_sheet->columnFormat(column)->width();
            m_sheet->nonDefaultColumnFormat(column)->setWidth(width * m_columns / columns);
        }
    });
    showCells(columns, m_rows);
}

void TableShape::setRowCount(int rows)
{
    if (!m_sheet || rows < 1 || rows == m_rows)
        return;
    m_sheet->resizeLines([=] {
        for (int row = 1, last = 0; row <= rows; row = last + 1) {
            const double height = m_sheet->rowFormats()->rowHeight(row, &last);
            last = std::min(last, rows);
            m_sheet->rowFormats()->setRowHeight(row, last, height * m_rows / rows);
        }
    });
    showCells(m_columns, rows);
}

void TableShape::growTo(const QSize &cells)
{
    m_sheet->recordLines();
    showCells(std::max(m_columns, cells.width()), std::max(m_rows, cells.height()));
}

void TableShape::showCells(int columns, int rows)
{
    PrintSettings settings = *m_sheet->printSettings();
    settings.setPrintRegion(Region(QRect(1, 1, columns, rows), m_sheet));
    m_sheet->setPrintSettings(settings);
    m_columns = columns;
    m_rows = rows;
    updateView();
}

void TableShape::followPrintRegion()
{
    const QVector<QRect> shown = m_sheet->printSettings()->printRegion().rects();
    if (!shown.isEmpty() && shown.last() != wholeSheet()) {
        m_columns = shown.last().right();
        m_rows = shown.last().bottom();
    }
    updateView();
}

void TableShape::setShownCellRange(const QRect &cells)
{
    m_view->setPaintCellRange(cells & QRect(1, 1, m_columns, m_rows));
}

std::unique_ptr<TablePageManager> TableShape::pages() const
{
    if (!m_sheet || !parentContainer())
        return nullptr;
    auto pages = std::make_unique<TablePageManager>(*this);
    pages->setPrintSettings(*m_sheet->printSettings(), true);
    return pages;
}

void TableShape::updateView()
{
    setShownCellRange(QRect(1, 1, m_columns, m_rows));
    m_view->invalidate();
    VyShape::setSize({widthOf(m_sheet, m_columns), m_sheet->rowFormats()->totalVisibleRowHeight(1, m_rows)});
    update();
    emit countsChanged();
}

void TableShape::handleDamages(const QList<Damage *> &damages)
{
    if (!m_view)
        return;
    for (const Damage *damage : damages) {
        if (!damage)
            continue;
        if (damage->type() == Damage::Cell) {
            const auto *cells = static_cast<const CellDamage *>(damage);
            if (cells->changes() & CellDamage::Appearance)
                m_view->invalidateRegion(cells->region());
        } else if (damage->type() == Damage::Sheet) {
            const auto *sheet = static_cast<const SheetDamage *>(damage);
            if (sheet->sheet() != m_sheet)
                continue;
            if (sheet->changes() & (SheetDamage::Content | SheetDamage::Columns | SheetDamage::Rows))
                followPrintRegion();
            else if (sheet->changes() & SheetDamage::Properties)
                m_view->invalidate();
        }
    }
    update();
}

// The shape

void TableShape::setSize(const QSizeF &newSize)
{
    if (!m_sheet)
        return VyShape::setSize(newSize);
    const int columns = fittingCount(m_columns, lastColumn, size().width(), newSize.width(), [this](int count) { return widthOf(m_sheet, count); });
    const int rows = fittingCount(m_rows, lastRow, size().height(), newSize.height(),
                                  [this](int count) { return m_sheet->rowFormats()->totalVisibleRowHeight(1, count); });
    if (columns != m_columns || rows != m_rows)
        showCells(columns, rows);
}

void TableShape::shapeChanged(ChangeType type, VyShape *)
{
    if (type != ParentChanged)
        return;
    if (parentContainer()) {
        takeName();
    } else {
        m_name = m_sheet ? m_sheet->sheetName() : QString();
        emit takenOut();
    }
}

/// A table that is cut and pasted, or comes back by undo, is again the one that the others read.
void TableShape::takeName()
{
    const QString name = std::exchange(m_name, QString());
    Sheet *const former = m_sheet ? map()->findSheet(name) : nullptr;
    if (!former || former == m_sheet || !isTakenOut(former))
        return;
    if (!former->setSheetName(RoomForNames::freeName(map(), name), true)) // references stay with the name
        return;
    m_sheet->setSheetName(name);
    map()->addDamage(new WorkbookDamage(map(), WorkbookDamage::Formula | WorkbookDamage::Value));
}

void TableShape::paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context)
{
    if (!m_view)
        return;
    const QRectF box(QPointF(), size());
    applyConversion(painter, converter);
    painter.setClipRect(box, Qt::IntersectClip);
    m_converter = converter;
    m_view->setViewConverter(&m_converter);
    m_view->paintCells(painter, box, QPointF());
    paintShapes(painter, context);
}

/// The charts and pictures that lie on the cells
void TableShape::paintShapes(QPainter &painter, VyShapePaintingContext &context) const
{
    const VyViewConverter points;
    const QList<VyShape *> shapes = m_sheet->shapes();
    for (VyShape *shape : shapes) {
        if (shape->size().isNull()) // with all cells under it
            continue;
        painter.save();
        if (m_sheet->layoutDirection() == Qt::RightToLeft) // moved, not mirrored
            painter.translate(size().width() - shape->boundingRect().left() - shape->boundingRect().right(), 0);
        painter.setTransform(shape->absoluteTransformation(&points), true);
        shape->paint(painter, points, context);
        painter.restore();
    }
}

// OpenDocument

bool TableShape::loadOdf(const VyXmlElement &frame, VyShapeLoadingContext &context)
{
    const VyXmlElement table = VyXml::namedItemNS(frame, VyXmlNS::table, "table");
    if (!m_sheet || table.isNull())
        return false;
    loadOdfAttributes(frame, context, placeAttributes);

    Map *const map = m_sheet->map();
    map->setLoading(true);
    OdfLoadingContext tableContext(context.odfLoadingContext());
    tableContext.shapeContext = &context;
    SharedTableData &shared = SharedTableData::of(context, map, frame);
    tableContext.validationElements = shared.validities;

    // Tables that show one sheet have it written into each of them.
    QPointer<Sheet> &written = shared.sheets[table.attributeNS(VyXmlNS::table, "name")];
    if (written) {
        setSheet(written);
        map->removeSheet(std::exchange(m_ownSheet, nullptr));
        map->setLoading(false);
        followPrintRegion();
        return true;
    }
    written = m_sheet;
    m_name = table.attributeNS(VyXmlNS::table, "name");
    m_sheet->setSheetName(m_name, true);
    bool isLoaded = m_sheet->loadOdf(table, tableContext, shared.autoStyles, shared.conditionalStyles);
    // Behind it stand the sheets that no table shows, the same behind each table.
    for (VyXmlElement other = table.nextSiblingElement(); !other.isNull(); other = other.nextSiblingElement()) {
        const QString name = other.attributeNS(VyXmlNS::table, "name");
        if (other.is(VyXmlNS::table, "table") && !name.isEmpty() && !map->findSheet(name) && !shared.seen.contains(name))
            isLoaded = map->addNewSheet(name)->loadOdf(other, tableContext, shared.autoStyles, shared.conditionalStyles) && isLoaded;
    }
    map->setLoading(false);
    // Tables read before may have waited for this one's cells.
    map->addDamage(new WorkbookDamage(map, WorkbookDamage::Formula | WorkbookDamage::Value));
    if (!isLoaded || tableContext.isTooLarge())
        return false;
    followPrintRegion();
    return true;
}

void TableShape::saveOdf(VyShapeSavingContext &context) const
{
    if (!m_sheet)
        return;
    map()->flushDamages(); // the results of what was typed last
    VyXmlWriter &writer = context.xmlWriter();
    writer.startElement("draw:frame");
    writer.addAttribute("orvanta:shape", Id);
    if (context.isForElsewhere())
        writer.addAttribute(QByteArray("orvanta:") + bringsSheetsAttribute, "true");
    saveOdfAttributes(context, placeAttributes | OdfSize);
    OdfSavingContext tableContext(context);
    tableContext.withPageStyle = false;
    map()->collectValidities(tableContext);
    const bool isForElsewhere = context.isForElsewhere();
    const QList<Sheet *> behind = sheetsBehind(m_sheet, isForElsewhere);
    context.setForElsewhere(false); // the cells of charts come along
    m_sheet->saveOdf(tableContext);
    for (Sheet *sheet : behind)
        sheet->saveOdf(tableContext);
    context.setForElsewhere(isForElsewhere);
    writer.endElement();
}
}
