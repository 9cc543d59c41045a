// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PrintJob.h"

#include "Canvas.h"
#include "CellView.h"
#include "Doc.h"
#include "PrintedCells.h"
#include "Selection.h"
#include "SheetSelectPage.h"
#include "SheetView.h"
#include "View.h"

#include <Cell.h>
#include <CellStorage.h>
#include <HeaderFooter.h>
#include <Limits.h>
#include <Map.h>
#include <PrintSettings.h>
#include <Sheet.h>
#include <SheetPrint.h>
#include <Style.h>
#include <StyleManager.h>

#include <KLocalizedString>
#include <VyAsk.h>
#include <VyMarkupShape.h>
#include <VyPageFormat.h>
#include <VyShape.h>
#include <VyXmlNS.h>

#include <QPageSize>
#include <QPainter>
#include <QPrintPreviewDialog>
#include <QPrinter>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
constexpr double headingMargin = 14.17; // points: 5 mm
constexpr double lineWidth = 0.5; // points

// Size and orientation are given separately, as QPageSize describes upright paper. A layout of 842
// by 595 points becomes the size 595 by 842 with Landscape; a square one counts as Portrait.
void setPaper(QPrinter &printer, const VyPageLayout &layout)
{
    const auto [shorter, longer] = std::minmax(layout.width, layout.height);
    printer.setPageSize(QPageSize(QSizeF(shorter, longer), QPageSize::Point));
    printer.setPageOrientation(layout.width > layout.height ? QPageLayout::Landscape : QPageLayout::Portrait);
}

/// Of charts, of pictures and objects, and of all that is drawn, each kind can stay off the paper.
bool isPrinted(const VyShape &shape, const PrintSettings &settings)
{
    const auto *const kept = dynamic_cast<const VyMarkupShape *>(&shape);
    // Shapes without markup get a null element, whose name is empty, so they fall through to the
    // graphics below.
    const QDomElement frame = kept ? kept->markup().documentElement() : QDomElement();
    const auto holds = [&frame](const char *name) { return !frame.elementsByTagNameNS(VyXmlNS::draw, name).isEmpty(); };
    // Asked before the frame, so that a chart follows its own setting whatever its markup holds.
    if (shape.shapeId() == "ChartShape")
        return settings.printCharts();
    if (frame.localName() == "frame" && (holds("image") || holds("object") || holds("object-ole")))
        return settings.printObjects();
    return settings.printGraphics();
}

// Used for painting as well as for pageShapes(), so that both agree on what belongs to a range.
// The order of the sheet's shapes is kept.
QList<VyShape *> printedShapes(const Sheet *sheet, const QRect &range)
{
    const QRectF cells = sheet->cellCoordinatesToDocument(range);
    QList<VyShape *> shapes = sheet->shapes();
    const auto isElsewhere = [&](const VyShape *shape) {
        constexpr double hair = 0.1; // level and upright lines have no height or width
        // QRectF::intersects() is false for a rectangle without height or width. With 0.1 on each
        // side, a level line gets a height of 0.2 and is found.
        const double reach = std::max(shape->overhang(), hair);
        return !shape->boundingRect().adjusted(-reach, -reach, reach, reach).intersects(cells) || !isPrinted(*shape, *sheet->printSettings());
    };
    shapes.erase(std::remove_if(shapes.begin(), shapes.end(), isElsewhere), shapes.end());
    return shapes;
}
}

// The pages are counted here already, so that the dialog can ask for the first and last one. They
// are counted again with each change of choice and when printing starts.
PrintJob::PrintJob(View *view)
    : VyPrintingDialog(view)
    , m_view(view)
    , m_sheetPage(new SheetSelectPage(view->doc()->map()->visibleSheets()))
{
    setShapeManager(view->canvasWidget()->shapeManager());
    setupPages();
    // Puts the origin at the corner of the paper instead of that of the printable area;
    // moveToCells() and printHeaderFooter() add the margins themselves.
    printer().setFullPage(true);
    setPaper(printer(), view->activeSheet()->printSettings()->pageLayout());
    connect(m_sheetPage, &SheetSelectPage::choiceChanged, this, [this] {
        setupPages();
        emit pagesChanged();
    });
}

PrintJob::~PrintJob()
{
    // Once a dialog has taken the page as its child, that parent deletes it, and the QPointer is
    // null if this has happened. Only a page without a parent is still ours.
    if (m_sheetPage && !m_sheetPage->parent())
        delete m_sheetPage;
}

QList<QWidget *> PrintJob::optionWidgets() const
{
    return {m_sheetPage};
}

// Without pages both ends of the range are 0.
int PrintJob::firstPage() const
{
    return m_pageCount > 0 ? 1 : 0;
}

int PrintJob::lastPage() const
{
    return m_pageCount;
}

QAbstractPrintDialog::PrintDialogOptions PrintJob::dialogOptions() const
{
    return QAbstractPrintDialog::PrintToFile | QAbstractPrintDialog::PrintSelection | QAbstractPrintDialog::PrintPageRange
        | QAbstractPrintDialog::PrintCollateCopies | QAbstractPrintDialog::DontUseSheet;
}

// When the option page is gone, the active sheet is taken. Names picked by hand keep their order
// and may come twice, which prints the sheet twice; a name without a sheet is logged and left out.
QList<Sheet *> PrintJob::chosenSheets() const
{
    const Map *const map = m_view->doc()->map();
    const SheetSelectPage::Choice choice = m_sheetPage ? m_sheetPage->choice() : SheetSelectPage::ActiveSheet;
    if (choice == SheetSelectPage::ActiveSheet)
        return {m_view->activeSheet()};
    QList<Sheet *> sheets;
    const QStringList names = choice == SheetSelectPage::AllSheets ? map->visibleSheets() : m_sheetPage->selectedSheets();
    for (const QString &name : names) {
        if (Sheet *const sheet = map->findSheet(name))
            sheets.append(sheet);
        else
            qWarning("%s", qPrintable(i18n("Sheet %1 could not be found for printing", name)));
    }
    return sheets;
}

// Builds everything anew: page numbers run on from m_pageCount, and the remembered columns are
// only good for the cells as they were.
void PrintJob::setupPages()
{
    m_sections.clear();
    m_pageCount = 0;
    m_lastFilledColumns.clear();
    // A selection goes before the choice of sheets and before their print regions: only the marked
    // ranges of the active sheet are printed, each on pages of its own.
    if (printer().printRange() == QPrinter::Selection) {
        for (const QRect &range : m_view->selection()->marked().rects())
            addPages(m_view->activeSheet(), range);
        return;
    }
    const QList<Sheet *> sheets = chosenSheets();
    for (Sheet *sheet : sheets) {
        const QVector<QRect> ranges = sheet->printSettings()->printRegion().rects();
        for (const QRect &range : ranges)
            addPages(sheet, range);
    }
}

/// The pages of the range, but for empty ones.
static std::vector<QRect> pagesOf(SheetPrint &print, const PrintedCells &printed)
{
    const std::vector<QRect> filled = print.pagesWith(printed.blocks());
    if (printed.conditionalBlocks().isEmpty())
        return filled;
    // Pages with conditional formats are candidates only, as a condition may not hold. Both lists
    // run in the same order, so one pass tells them apart: with P1 and P3 filled and P1, P2, P3
    // possible, P1 and P3 are taken at once and only P2 is asked for its colour.
    std::vector<QRect> pages;
    auto nextFilled = filled.begin();
    for (const QRect &page : print.pagesWith(printed.blocks() + printed.conditionalBlocks())) {
        const bool isFilled = nextFilled != filled.end() && *nextFilled == page;
        // Moves on by one on a match and stays otherwise.
        nextFilled += isFilled;
        if (isFilled || printed.isColoured(page))
            pages.push_back(page);
    }
    return pages;
}

/// Each range begins on a page of its own.
void PrintJob::addPages(Sheet *sheet, const QRect &range)
{
    const PrintedCells printed(sheetView(sheet), range);
    // Conditional formats alone make no pages: without other blocks the range ends here.
    if (printed.blocks().isEmpty())
        return;
    // A copy, narrowed to the cells that are printed. It goes to the SheetPrint of this section,
    // and the settings of the sheet stay as they are.
    PrintSettings settings = *sheet->printSettings();
    settings.setPrintRegion(Region(printed.range(), sheet));
    auto print = std::make_unique<SheetPrint>(sheet);
    print->setSettings(settings, true);
    std::vector<QRect> pages = pagesOf(*print, printed);
    // After three pages, the next section begins at 4. If all its pages are dropped, the following
    // section begins at 4, too, and page() then finds the later one.
    const int firstPage = m_pageCount + 1;
    m_pageCount += int(pages.size());
    m_sections.push_back({sheet, std::move(print), std::move(pages), firstPage});
}

// Finds the last section that begins at or before the number. With sections that begin at 1, 3 and
// 6, page 4 belongs to the second one and is its page with index 1. Callers check the number
// first, as there is no section to return for others.
PrintJob::Page PrintJob::page(int number) const
{
    const auto isBehind = [](int number, const Section &section) { return number < section.firstPage; };
    const Section &section = *std::prev(std::upper_bound(m_sections.begin(), m_sections.end(), number, isBehind));
    const PrintSettings &settings = *section.print->settings();
    Page page{section.sheet, section.pages[std::size_t(number - section.firstPage)], settings.zoom(), QRect(), QRect()};
    const auto [firstColumn, lastRepeatedColumn] = settings.repeatedColumns();
    const auto [firstRow, lastRepeatedRow] = settings.repeatedRows();
    // A first column of 0 means that none are repeated. With columns 1 to 2 repeated, a page that
    // starts at column 1 has them already, while one that starts at 9 gets them with its own rows.
    // The rows below work the same way.
    if (firstColumn && page.cells.left() > lastRepeatedColumn)
        page.repeatedColumns = QRect(QPoint(firstColumn, page.cells.top()), QPoint(std::min(lastRepeatedColumn, lastColumn), page.cells.bottom()));
    if (firstRow && page.cells.top() > lastRepeatedRow)
        page.repeatedRows = QRect(QPoint(page.cells.left(), firstRow), QPoint(page.cells.right(), std::min(lastRepeatedRow, lastRow)));
    return page;
}

void PrintJob::startPrinting(RemovePolicy removePolicy)
{
    // Cells, choice or print range may have changed since the pages were last counted.
    setupPages();
    // A preview goes on even without pages; only otherwise are people told that there is nothing
    // to print.
    if (m_pageCount > 0 || qobject_cast<QPrintPreviewDialog *>(sender()))
        return VyPrintingDialog::startPrinting(removePolicy);
    QStringList names;
    const QList<Sheet *> sheets = chosenSheets();
    for (const Sheet *sheet : sheets)
        names.append(sheet->sheetName());
    VyAsk::tell(VyAsk::Information, i18n("Nothing to print for sheet(s) %1.", names.join(", ")), m_view);
}

// A point is 1/72 inch: 1 at 72 dpi, about 8.33 at 600 dpi.
double PrintJob::dotsPerPoint()
{
    return printer().resolution() / 72.0;
}

// Sheets in one job can have different paper, so it is set for each page. Numbers that are out of
// range leave it as it is.
void PrintJob::preparePaper(int number)
{
    if (number >= 1 && number <= m_pageCount)
        setPaper(printer(), page(number).sheet->printSettings()->pageLayout());
}

/// As far as something is seen in the columns of a page, on any of the pages that have them: these stand below each other.
int PrintJob::lastFilledColumn(const Page &page)
{
    // The left column is enough of a key, as the search below looks at all used rows and not just
    // those of the page. Pages below each other thus share a result and are centred alike.
    const auto known = m_lastFilledColumns.constFind({page.sheet, page.cells.left()});
    if (known != m_lastFilledColumns.constEnd())
        return *known;
    const QRect used = page.sheet->printedArea();
    // At least the first column of the page counts, even if all used cells lie further left.
    int last = std::clamp(used.right(), page.cells.left(), page.cells.right());
    SheetView *const view = sheetView(page.sheet);
    for (int row = 1; row <= used.bottom() && last < page.cells.right(); ++row) {
        // The nearest cell to the left whose text could run on into the columns still in question.
        // Its view must be made before isObscured() is asked.
        const Cell before = page.sheet->cellStorage()->prevInRow(last + 1, row);
        if (!before.isNull())
            view->cellView(before.cellPosition()); // now it is known how far its text reaches
        // From the right edge inwards: the first hit is the outermost one and ends the loop, as
        // `column` is then no longer greater than `last`.
        for (int column = page.cells.right(); column > last; --column) {
            if (PrintedCells::isSeen(page.sheet->cellStorage()->style(column, row)) || view->isObscured(QPoint(column, row)))
                last = column;
        }
    }
    const QList<VyShape *> shapes = page.sheet->shapes();
    for (const VyShape *shape : shapes) {
        const int end = page.sheet->documentToCellCoordinates(shape->boundingRect()).right();
        // Can only move `last` to the right, and not beyond the page. Shapes count at whatever
        // height they stand, as the result is for all pages below each other.
        last = std::clamp(end, last, page.cells.right());
    }
    return *m_lastFilledColumns.insert({page.sheet, page.cells.left()}, last);
}

// Unlike columns, rows are looked at for this page alone and not remembered. The search goes
// upwards from the bottom and ends with the first row that has something to see.
int PrintJob::lastFilledRow(const Page &page) const
{
    int last = std::clamp(page.sheet->printedArea().bottom(), page.cells.top(), page.cells.bottom());
    for (int row = page.cells.bottom(); row > last; --row) {
        for (int column = page.cells.left(); column <= page.cells.right(); ++column) {
            if (PrintedCells::isSeen(page.sheet->cellStorage()->style(column, row)))
                last = row;
        }
    }
    const QList<VyShape *> shapes = page.sheet->shapes();
    for (const VyShape *shape : shapes)
        last = std::clamp(page.sheet->documentToCellCoordinates(shape->boundingRect()).bottom(), last, page.cells.bottom());
    return last;
}

/// Behind the repeated lines, in points of the sheet, with the first cell of the page at the origin.
void PrintJob::moveToCells(const Page &page, QPainter &painter)
{
    const PrintSettings &settings = *page.sheet->printSettings();
    const VyPageLayout &layout = settings.pageLayout();
    // The factor is 0 or 1, so that an empty rectangle adds nothing, whatever size its conversion
    // gives.
    const QSizeF repeated(page.sheet->cellCoordinatesToDocument(page.repeatedColumns).width() * !page.repeatedColumns.isEmpty(),
                          page.sheet->cellCoordinatesToDocument(page.repeatedRows).height() * !page.repeatedRows.isEmpty());
    QRect filled = page.cells;
    // Empty cells around a table don't keep it from the middle of the paper, unless their grid is seen.
    if (settings.centerHorizontally() && !settings.printGrid())
        filled.setRight(lastFilledColumn(page));
    if (settings.centerVertically() && !settings.printGrid())
        filled.setBottom(lastFilledRow(page));
    const QSizeF cells = page.sheet->cellCoordinatesToDocument(filled).size();
    const double scale = dotsPerPoint();
    const double header = settings.printHeaders() ? settings.headerHeight() : 0;
    // The margins are in paper points and must be applied before the zoom, which is for cells
    // only.
    painter.translate(layout.leftMargin * scale, (layout.topMargin + header) * scale);
    painter.scale(scale * page.zoom, scale * page.zoom);
    // The width of the paper in points of the sheet: at a zoom of 0.5, 500 points have room for
    // 1000.
    const double room = settings.printWidth() / page.zoom;
    // With room for 500, cells of 300 and repeated columns of 60, the space left on each side is
    // 70. The repeated columns begin at 70 and the cells at 130.
    const double before = repeated.width() + (settings.centerHorizontally() ? (room - cells.width() - repeated.width()) / 2 : 0);
    const bool isMirrored = page.sheet->layoutDirection() == Qt::RightToLeft;
    // Mirrored, the same distance is kept from the right: 500 - 130 - 300 puts the cells at 70 to
    // 370 and the repeated columns at 370 to 430. The whole page counts here and not only its
    // filled part, as empty columns then lie on the left.
    painter.translate(isMirrored ? room - before - page.sheet->cellCoordinatesToDocument(page.cells).width() : before, 0);
    if (settings.centerVertically())
        painter.translate(0, (settings.printHeight() / page.zoom - cells.height() - repeated.height()) / 2);
    painter.translate(0, repeated.height());
}

/// The shapes that follow are placed in points of the whole sheet, scaled to the printer.
QRectF PrintJob::preparePrintPage(int number)
{
    if (number < 1 || number > m_pageCount)
        return QRectF();
    const Page page = this->page(number);
    const QRectF cells = page.sheet->cellCoordinatesToDocument(page.cells);
    moveToCells(page, painter());
    // Must come before the shift below, while the first cell is still at the origin. It keeps
    // shapes off the margins and the repeated lines.
    painter().setClipRect(QRectF(QPointF(), cells.size()));
    painter().translate(-cells.topLeft());
    const double scale = dotsPerPoint();
    // Takes back the resolution but not the zoom. The area is returned in the same units, so
    // shapes are placed in printer dots.
    painter().scale(1 / scale, 1 / scale);
    return QRectF(cells.topLeft() * scale, cells.size() * scale);
}

// Made on first use and kept as long as the job, which owns it. It is apart from the views on
// screen, so filter buttons can be off here without a change there.
SheetView *PrintJob::sheetView(Sheet *sheet)
{
    std::unique_ptr<SheetView> &view = m_sheetViews[sheet];
    if (!view) {
        view = std::make_unique<SheetView>(sheet);
        view->setFilterButtons(false);
        view->setOnPaper(true);
    }
    return view.get();
}

void PrintJob::printPage(int number, QPainter &painter)
{
    if (number < 1 || number > m_pageCount)
        return;
    const Page page = this->page(number);
    // Headers and moveToCells() count from the corner of the paper, so no earlier transformation
    // or clipping may remain.
    painter.resetTransform();
    painter.setClipping(false);
    if (page.sheet->printSettings()->printHeaders())
        printHeaderFooter(painter, page, number);

    moveToCells(page, painter);
    const Sheet *const sheet = page.sheet;
    const QSizeF body = sheet->cellCoordinatesToDocument(page.cells).size();
    const double above = page.repeatedRows.isEmpty() ? 0 : sheet->cellCoordinatesToDocument(page.repeatedRows).height();
    const double beside = page.repeatedColumns.isEmpty() ? 0 : sheet->cellCoordinatesToDocument(page.repeatedColumns).width();
    // Where repeated rows and columns cross: rows 1 to 3 and columns 1 to 2 give the cells of
    // both. It is needed only if the page has both kinds.
    const QRect corner = page.repeatedColumns.isEmpty() || page.repeatedRows.isEmpty()
        ? QRect()
        : QRect(QPoint(page.repeatedColumns.left(), page.repeatedRows.top()), QPoint(page.repeatedColumns.right(), page.repeatedRows.bottom()));
    const bool isMirrored = sheet->layoutDirection() == Qt::RightToLeft;
    // Right of the cells on mirrored sheets, otherwise left of them.
    const double left = isMirrored ? body.width() : -beside; // where the repeated columns begin
    const struct {
        QRect cells;
        QRectF place;
    } parts[] = {
        {corner, QRectF(left, -above, beside, above)},
        {page.repeatedRows, QRectF(0, -above, body.width(), above)},
        {page.repeatedColumns, QRectF(left, 0, beside, body.height())},
        {page.cells, QRectF(QPointF(), body)},
    };
    for (const auto &part : parts) {
        if (part.cells.isEmpty())
            continue;
        painter.save();
        painter.translate(part.place.topLeft());
        const QRectF area(QPointF(), part.place.size());
        painter.setClipRect(area.adjusted(-lineWidth, -lineWidth, lineWidth, lineWidth)); // the grid's last lines lie on the edge
        sheetView(page.sheet)->paintCells(painter, area, QPointF(), nullptr, part.cells);
        if (part.cells != page.cells) { // those of the page itself are asked for
            // paintShapesOn() wants what preparePrintPage() sets up for the page itself: the
            // origin of the sheet and units of printer dots.
            painter.translate(-sheet->cellCoordinatesToDocument(part.cells).topLeft());
            painter.scale(1 / dotsPerPoint(), 1 / dotsPerPoint());
            paintShapesOn(sheet, part.cells, painter);
        }
        painter.restore();
    }
}

// Sets up no coordinates: the painter must be in those that preparePrintPage() leaves.
void PrintJob::paintShapes(int number, QPainter &painter)
{
    if (number < 1 || number > m_pageCount)
        return;
    const Page page = this->page(number);
    paintShapesOn(page.sheet, page.cells, painter);
}

/// On right-to-left sheets they stand as far from the right edge as they do from the left one in the document.
void PrintJob::paintShapesOn(const Sheet *sheet, const QRect &cells, QPainter &painter)
{
    const QRectF area = sheet->cellCoordinatesToDocument(cells);
    const bool isMirrored = sheet->layoutDirection() == Qt::RightToLeft;
    const QList<VyShape *> shapes = printedShapes(sheet, cells);
    for (VyShape *shape : shapes) {
        const QRectF bounds = shape->boundingRect();
        painter.save();
        if (isMirrored)
            painter.translate((area.left() + area.right() - bounds.left() - bounds.right()) * dotsPerPoint(), 0);
        paintShape(shape, painter);
        painter.restore();
    }
}

void PrintJob::printHeaderFooter(QPainter &painter, const Page &page, int number)
{
    const HeaderFooter &texts = *page.sheet->headerFooter();
    const QString name = page.sheet->sheetName();
    const PrintSettings &settings = *page.sheet->printSettings();
    const VyPageLayout &layout = settings.pageLayout();
    const double scale = dotsPerPoint();
    // Without room of their own they stand in the margins.
    const bool hasHeader = settings.headerHeight() > 0, hasFooter = settings.footerHeight() > 0;
    const double left = hasHeader || hasFooter ? layout.leftMargin : headingMargin;
    const double right = hasHeader || hasFooter ? layout.rightMargin : headingMargin;
    const double top = hasHeader ? layout.topMargin : headingMargin;
    const double bottom = hasFooter ? layout.bottomMargin : headingMargin;
    // In dots and from the corner of the paper, as no transformation is set at this point.
    const QRectF area(QPointF(left, top) * scale, QPointF(layout.width - right, layout.height - bottom) * scale);

    painter.setFont(QFont(page.sheet->map()->styleManager()->defaultStyle()->font(), painter.device())); // that of cells without a look of their own
    painter.setPen(Qt::black);
    // All six texts share one area, and only the alignment keeps them apart. Number and page count
    // run through the whole job, while the name is that of this sheet.
    painter.drawText(area, Qt::AlignTop | Qt::AlignLeft, texts.headLeft(number, name, lastPage()));
    painter.drawText(area, Qt::AlignTop | Qt::AlignHCenter, texts.headMid(number, name, lastPage()));
    painter.drawText(area, Qt::AlignTop | Qt::AlignRight, texts.headRight(number, name, lastPage()));
    painter.drawText(area, Qt::AlignBottom | Qt::AlignLeft, texts.footLeft(number, name, lastPage()));
    painter.drawText(area, Qt::AlignBottom | Qt::AlignHCenter, texts.footMid(number, name, lastPage()));
    painter.drawText(area, Qt::AlignBottom | Qt::AlignRight, texts.footRight(number, name, lastPage()));
}

QList<VyShape *> PrintJob::pageShapes(int number)
{
    if (number < 1 || number > m_pageCount)
        return {};
    const Page page = this->page(number);
    return printedShapes(page.sheet, page.cells);
}
}
