// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AdjustColumnRowManipulator.h"
#include "CanvasItem.h"
#include "CellTip.h"
#include "CellView.h"
#include "Doc.h"
#include "SheetView.h"
#include "SortManipulator.h"
#include "StyleCommand.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Condition.h>
#include <CustomStyle.h>
#include <Database.h>
#include <Filter.h>
#include <Map.h>
#include <Region.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <Style.h>
#include <StyleManager.h>
#include <Util.h>
#include <Value.h>

#include <QFontDatabase>
#include <QFontInfo>
#include <QImage>
#include <QPainter>
#include <QPen>
#include <QPicture>
#include <QRandomGenerator>
#include <QSignalSpy>
#include <QScopeGuard>
#include <QTest>
#include <QTextDocument>

using namespace Orvanta::Abacon;

/// Cells as pictures, a point a pixel.
class SheetViewTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init();
    void cleanup();
    void longTextCoversEmptyCells();
    void numbersAreNeverCut_data();
    void numbersAreNeverCut();
    void numbersInMissingFonts();
    void mergedCellScrolledHalfOut();
    void colourHidesTheGrid();
    void linksCanBeRead();
    void framesInTheDark();
    void heavierFrameWins();
    void frameBesideMergedCell();
    void doubleFrame();
    void linesOfSeveral();
    void leaningFrame();
    void colourStaysInItsCell();
    void mirroredSheet();
    void changedNeighbour();
    void lettersOfTheirOwnSize();
    void formattedTextIsAligned();
    void formatFillsTheCell();
    void formattedTextStandsOnItsRow();
    void textEndsBeforeTheFilterButton();
    void filterButtonTellsOfItsFilter();
    void columnsFitWhatIsPainted_data();
    void columnsFitWhatIsPainted();
    void linesFitTheLargestCell();
    void rowsFollowTheirText();
    void rowsKeepTheirHeightInAnyFont();
    void everythingElseHidden();
    void tipsOfHiddenCells();
    void rowsWithoutHeightToSpeakOf();
    void tilesLookLikeCells_data();
    void tilesLookLikeCells();

private:
    QImage picture(const QRect &cells);
    QRectF place(const QString &cell) const;
    static int inkIn(const QImage &image, const QRectF &rect);
    Cell cell(const QString &name) const;

    Map *m_map = nullptr;
    Sheet *m_sheet = nullptr;
    SheetView *m_view = nullptr;
};

// Qt Test calls this before each test function and each row of its data, so every one starts with
// an empty sheet. The grid is off because inkIn() would count its lines.
void SheetViewTest::init()
{
    m_map = new Map;
    m_sheet = m_map->addNewSheet("Sheet1");
    m_sheet->setShowGrid(false);
    m_view = new SheetView(m_sheet);
}

// The view isn't deleted here, as the sheet is its parent.
void SheetViewTest::cleanup()
{
    delete m_map;
}

Cell SheetViewTest::cell(const QString &name) const
{
    return Cell(m_sheet, Region(name, m_map, m_sheet).firstRange().topLeft());
}

QRectF SheetViewTest::place(const QString &range) const
{
    return m_sheet->cellCoordinatesToDocument(Region(range, m_map, m_sheet).firstRange());
}

// The image reaches from the corner of the sheet to the end of the cells, and they are painted at
// their own place in it. So place() gives pixels of the image directly, also if the range starts
// further in; what lies before it stays white.
QImage SheetViewTest::picture(const QRect &cells)
{
    const QRectF area = m_sheet->cellCoordinatesToDocument(cells);
    QImage image(area.bottomRight().toPoint().x(), area.bottomRight().toPoint().y(), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    m_view->paintCells(painter, image.rect(), area.topLeft(), nullptr, cells);
    return image;
}

/// How many pixels there aren't white.
int SheetViewTest::inkIn(const QImage &image, const QRectF &rect)
{
    int ink = 0;
    // A pixel at each side is left out, so that lines on the edge and letters that just touch it
    // don't count.
    const QRect pixels = rect.toRect().adjusted(1, 1, -1, -1) & image.rect();
    for (int y = pixels.top(); y <= pixels.bottom(); ++y) {
        for (int x = pixels.left(); x <= pixels.right(); ++x)
            ink += image.pixel(x, y) != qRgb(255, 255, 255);
    }
    return ink;
}

// Three cases: in row 1 the text runs on until D1, which is filled; in row 2 the filled B2 stops
// it at once; in row 3 it is aligned to the right and stays within its cell.
void SheetViewTest::longTextCoversEmptyCells()
{
    cell("A1").parseUserInput("a text that is much longer than its own narrow cell");
    cell("D1").parseUserInput("x");
    cell("A2").parseUserInput("a text that is much longer than its own narrow cell");
    cell("B2").parseUserInput("x");
    Style right;
    right.setHAlign(Style::Right);
    cell("C3").setStyle(right);
    cell("C3").parseUserInput("a text that is much longer than its own narrow cell");

    const QImage image = picture(QRect(1, 1, 5, 3));
    QVERIFY(inkIn(image, place("B1")) > 0);
    QVERIFY(inkIn(image, place("C1")) > 0);
    // Asked after painting, since laying out A1 is what notes the block: A1 to C1, three columns
    // and one row.
    QCOMPARE(m_view->obscuredArea(QPoint(3, 1)), QRect(1, 1, 3, 1));
    QVERIFY(!m_view->isObscured(QPoint(2, 2)));
    QCOMPARE(inkIn(image, place("B3")), 0);
    QCOMPARE(inkIn(image, place("D3:E3")), 0);
}

// In a column of 30 points just the number with decimals can be made to fit, by showing fewer of
// them. The others are expected not to fit, and the date must not be broken into lines instead.
void SheetViewTest::numbersAreNeverCut_data()
{
    QTest::addColumn<QString>("input");
    QTest::addColumn<bool>("losesDecimals");
    QTest::addColumn<bool>("isWrapped");
    QTest::newRow("decimals go") << "3.14159265358979" << true << false;
    QTest::newRow("percentage") << "12.3456789%" << false << false;
    QTest::newRow("whole number") << "123456789012" << false << false;
    QTest::newRow("date where texts are wrapped") << "2007-11-15" << false << true;
}

void SheetViewTest::numbersAreNeverCut()
{
    QFETCH(QString, input);
    m_sheet->nonDefaultColumnFormat(1)->setWidth(30);
    QFETCH(bool, isWrapped);
    Style style;
    style.setWrapText(isWrapped);
    cell("A1").setStyle(style);
    cell("A1").parseUserInput(input);
    // A copy, as the reference is good only until the next cell is asked for.
    const CellView view = m_view->cellView(1, 1);
    // Holds in all cases: what stands in for a number that doesn't fit has to stay within the
    // column as well.
    QVERIFY(view.textWidth() <= 30);
    QTEST(view.dimensionFits(), "losesDecimals");
}

/// They may be a fifth narrower.
void SheetViewTest::numbersInMissingFonts()
{
    cell("A1").parseUserInput("2007-11-15");
    // Goes through two widths. At 500 the text is laid out in full; from that layout its width is
    // read, before the second pass sets the column to the given share of it. Both times the view
    // has to forget the cell, or the second pass would still see the first layout.
    const auto isShownIn = [&](double share, const QString &font) {
        Style style;
        style.setFontFamily(font);
        cell("A1").setStyle(style);
        for (const bool isWhole : {true, false}) {
            m_sheet->nonDefaultColumnFormat(1)->setWidth(isWhole ? 500 : share * m_view->cellView(1, 1).textWidth() + 4);
            m_view->invalidate();
        }
        return m_view->cellView(1, 1).dimensionFits();
    };
    // With a font that is missing, nine tenths of the width are enough, six tenths are not.
    QVERIFY(isShownIn(0.9, "No Such Font"));
    QVERIFY(!isShownIn(0.6, "No Such Font"));
    // QFontInfo names the family that is really used, so this font is there, and eight tenths are
    // too few for it.
    QVERIFY(!isShownIn(0.8, QFontInfo(QFont()).family()));
}

void SheetViewTest::mergedCellScrolledHalfOut()
{
    // Two more columns and three more rows: A1:C4.
    Cell(m_sheet, 1, 1).mergeCells(1, 1, 2, 3);
    Style style;
    style.setBackgroundColor(Qt::red);
    cell("A1").setStyle(style);
    // Starts at B3, inside the merged cell, so its master A1 isn't among the cells to paint. B3
    // must still be red, while B5, just below the merged cell, stays white.
    const QImage image = picture(QRect(2, 3, 4, 4));
    const QPoint inside = place("B3").center().toPoint();
    QCOMPARE(image.pixelColor(inside), QColor(Qt::red));
    QCOMPARE(image.pixelColor(place("B5").center().toPoint()), QColor(Qt::white));
}

// Looks at the pixels on the left edge of a cell, where the line of the grid runs: in B2 the
// background covers it, at C3 without a colour it can be seen.
void SheetViewTest::colourHidesTheGrid()
{
    m_sheet->setShowGrid(true);
    Style style;
    style.setBackgroundColor(Qt::yellow);
    cell("B2").setStyle(style);
    const QImage image = picture(QRect(1, 1, 4, 4));
    const QRectF coloured = place("B2");
    QCOMPARE(image.pixelColor(int(coloured.left()), int(coloured.center().y())), QColor(Qt::yellow));
    const QRectF other = place("C3");
    QVERIFY(image.pixelColor(int(other.left()), int(other.center().y())) != QColor(Qt::white));
}

void SheetViewTest::linksCanBeRead()
{
    Style style;
    // The cell has the very colour in which links are usually written, so a text in that colour
    // would be invisible. The white that was set for the font has to be used instead.
    style.setBackgroundColor(QApplication::palette().color(QPalette::Link));
    style.setFontColor(Qt::white);
    // Large letters have pixels that are covered entirely; small ones might consist of blended
    // shades alone, and the count looks for pure white.
    style.setFontSize(40);
    cell("A1").parseUserInput("MMMM");
    cell("A1").setStyle(style);
    cell("A1").setLink("https://example.org/");
    const QImage image = picture(QRect(1, 1, 4, 4));
    const QRect text = place("A1").toRect().adjusted(1, 1, -1, -1);
    int white = 0;
    for (int y = text.top(); y <= text.bottom(); ++y) {
        for (int x = text.left(); x <= text.right(); ++x)
            white += image.pixelColor(x, y) == QColor(Qt::white);
    }
    QVERIFY(white > 0);
}

/// Black lines on white paper are light on a dark screen, unless the cell itself is light.
void SheetViewTest::framesInTheDark()
{
    const QPalette before = QApplication::palette();
    QPalette dark = before;
    dark.setColor(QPalette::Base, Qt::black);
    dark.setColor(QPalette::Text, Qt::white);
    QApplication::setPalette(dark);
    // The palette belongs to the whole application. The guard puts it back even when a comparison
    // fails and leaves the function early.
    const auto restore = qScopeGuard([&] { QApplication::setPalette(before); });
    Style framed;
    framed.setBottomBorderPen(QPen(Qt::black, 3));
    cell("B2").setStyle(framed);
    framed.setBackgroundColor(Qt::yellow);
    cell("C2").setStyle(framed);
    const QImage image = picture(QRect(1, 1, 4, 4));
    // The pixel on the lower edge in the middle of the cell; the line is 3 wide, so it is
    // certainly hit.
    const auto lineOf = [&](const char *cell) { return image.pixelColor(int(place(cell).center().x()), int(place(cell).bottom())); };
    // B2 has no colour of its own and shows the dark base, so its black line turns white. On the
    // yellow C2 it stays black.
    QCOMPARE(lineOf("B2"), QColor(Qt::white));
    QCOMPARE(lineOf("C2"), QColor(Qt::black));
}

// Both pens want the same edge, one from A1 and one from B1. The blue line of 3 has to win over
// the red one of 1, although they are set on different cells.
void SheetViewTest::heavierFrameWins()
{
    Style thin;
    thin.setRightBorderPen(QPen(Qt::red, 1));
    Style thick;
    thick.setLeftBorderPen(QPen(Qt::blue, 3));
    cell("A1").setStyle(thin);
    cell("B1").setStyle(thick);
    const QImage image = picture(QRect(1, 1, 3, 2));
    QCOMPARE(image.pixelColor(int(place("B1").left()), int(place("B1").center().y())), QColor(Qt::blue));
}

// A2 is merged with B2, and just A1 above has a frame. The line must end with A1 instead of
// following the whole upper edge of the merged cell.
void SheetViewTest::frameBesideMergedCell()
{
    Style framed;
    framed.setBottomBorderPen(QPen(Qt::red, 1));
    cell("A1").setStyle(framed);
    Cell(m_sheet, 1, 2).mergeCells(1, 2, 2, 1);
    const QImage image = picture(QRect(1, 1, 4, 4));
    const int edge = int(place("A2").top());
    QCOMPARE(image.pixelColor(int(place("A1").center().x()), edge), QColor(Qt::red));
    QCOMPARE(image.pixelColor(int(place("B1").center().x()), edge), QColor(Qt::white));
}

// Goes down from the middle of B2 to the middle of B3 and collects the red pixels. Two of them at
// a distance of 2 mean two lines with one pixel free between them.
void SheetViewTest::doubleFrame()
{
    Style style;
    style.setBottomBorderPen(Odf::decodePen("0.74pt double #ff0000"));
    cell("B2").setStyle(style);
    const QImage image = picture(QRect(1, 1, 3, 3));
    const QPoint middle = place("B2").center().toPoint();
    QVector<int> lines;
    for (int y = middle.y(); y < place("B3").center().y(); ++y) {
        if (image.pixelColor(middle.x(), y) == QColor(Qt::red))
            lines.append(y);
    }
    QCOMPARE(lines.count(), 2);
    QCOMPARE(lines.last() - lines.first(), 2);
}

/// As far apart as the font has them, also where its lines aren't whole points high.
void SheetViewTest::linesOfSeveral()
{
    Style style;
    style.setFontSize(10.5);
    cell("A1").setStyle(style);
    cell("A1").parseUserInput("a\nb\nc\nd\ne");
    QFont large = style.font();
    // A hundred times the size, divided by 100 again below, so that rounding to whole pixels
    // hardly matters.
    large.setPointSizeF(1050);
    const QImage device(1, 1, QImage::Format_Mono);
    const QFontMetricsF metrics(large, const_cast<QImage *>(&device));
    // From pixels of the device to points, and back from the enlarged font: at 96 dots per inch a
    // pixel is 0.75 points, here 0.0075.
    const double points = 72.0 / device.logicalDpiY() / 100;
    const double line = (metrics.height() + std::max(0.0, metrics.leading())) * points;
    // Over five lines the difference may be 0.2 points, thus 0.04 for each. A line rounded to
    // whole points would soon exceed that.
    QVERIFY(std::abs(m_view->cellView(1, 1).textHeight() - 5 * line) < 0.2);
}

/// Whose lower edge stays in its cell.
void SheetViewTest::leaningFrame()
{
    Style style;
    style.setAngle(-45);
    style.setKeptLook("style:rotation-align bottom");
    style.setBackgroundColor(Qt::yellow);
    style.setRightBorderPen(QPen(Qt::blue, 1));
    cell("A1").setStyle(style);
    const QRectF own = place("A1");
    // Two points to look at near the upper edge: one just inside the cell at its left, which the
    // leaning frame leaves, and one just beyond its right edge, which it covers.
    const QPoint leftOut = own.topLeft().toPoint() + QPoint(2, 2);
    const QPoint coveredBeside = own.topRight().toPoint() + QPoint(3, 2);

    const QImage whole = picture(QRect(1, 1, 3, 2));
    QCOMPARE(whole.pixelColor(leftOut), QColor(Qt::white));
    QCOMPARE(whole.pixelColor(coveredBeside), QColor(Qt::yellow));
    // A1 isn't among these cells; collectLeaningFrames() has to find it from outside, or the
    // colour would disappear on scrolling.
    QCOMPARE(picture(QRect(2, 1, 2, 2)).pixelColor(coveredBeside), QColor(Qt::yellow)); // scrolled to the next column

    style.setKeptLook(QString());
    cell("A1").setStyle(style);
    // A1 is laid out already and would be painted from the cache with its former look.
    m_view->invalidate();
    // Without the kept look the upper left corner belongs to the coloured frame again.
    QCOMPARE(picture(QRect(1, 1, 3, 2)).pixelColor(leftOut), QColor(Qt::yellow));
}

// The text runs on over B1, but the background must not follow it. The pixels looked at are 2
// points from the common edge and from the bottom of the row.
void SheetViewTest::colourStaysInItsCell()
{
    Style style;
    style.setBackgroundColor(Qt::yellow);
    cell("A1").setStyle(style);
    cell("A1").parseUserInput("a text that is much longer than its own narrow cell");
    const QImage image = picture(QRect(1, 1, 3, 1));
    QCOMPARE(image.pixelColor(place("A1").bottomRight().toPoint() - QPoint(2, 2)), QColor(Qt::yellow));
    QCOMPARE(image.pixelColor(place("B1").bottomLeft().toPoint() + QPoint(2, -2)), QColor(Qt::white));
}

// Column A ends at the right edge of the picture, so the colour is looked for 5 pixels from there,
// and the left end, where column C lies, stays white.
void SheetViewTest::mirroredSheet()
{
    m_sheet->setLayoutDirection(Qt::RightToLeft);
    Style style;
    style.setBackgroundColor(Qt::red);
    cell("A1").setStyle(style);
    const QImage image = picture(QRect(1, 1, 3, 1));
    QCOMPARE(image.pixelColor(image.width() - 5, 5), QColor(Qt::red));
    QCOMPARE(image.pixelColor(5, 5), QColor(Qt::white));
}

/// A text reaches as far as it may now.
void SheetViewTest::changedNeighbour()
{
    cell("A1").parseUserInput("a text that is much longer than its own narrow cell");
    // Painted only to have A1 laid out; isObscured() reads what was noted then. The pictures
    // further down do the same.
    picture(QRect(1, 1, 4, 1));
    QVERIFY(m_view->isObscured(QPoint(2, 1)));
    cell("B1").parseUserInput("1");
    // Just B1 is named as changed. That A1 is laid out anew comes from invalidateRegion(), which
    // includes the neighbours and removes the block that crosses the region.
    m_view->invalidateRegion(Region(2, 1, m_sheet));
    picture(QRect(1, 1, 4, 1));
    QVERIFY(!m_view->isObscured(QPoint(2, 1)));
    cell("B1").parseUserInput("");
    m_view->invalidateRegion(Region(2, 1, m_sheet));
    picture(QRect(1, 1, 4, 1));
    // Works in the other direction, too: with B1 empty again, the text reaches over it as at
    // first.
    QVERIFY(m_view->isObscured(QPoint(2, 1)));
}

/// Fonts of the screen and of the page share their engines.
void SheetViewTest::lettersOfTheirOwnSize()
{
    for (const auto &[name, size] : {std::pair("A1", 14), std::pair("A2", 10)}) {
        Style style;
        style.setFontSize(size);
        cell(name).setStyle(style);
        cell(name).parseUserInput("text");
    }
    const double large = m_view->cellView(1, 1).textHeight();
    // Stands between the two layouts on purpose: it has the font of A2 looked up for the screen
    // before the view measures it for the page.
    QFontInfo(cell("A2").style().font()).pointSizeF();
    // Heights follow the sizes: 10 / 14 is 0.714, ten times that rounds to 7.
    QCOMPARE(qRound(10 * m_view->cellView(1, 2).textHeight() / large), 7);
}

// In a column of 200 points the three letters have to lie within the last 50; the first 150 stay
// empty.
void SheetViewTest::formattedTextIsAligned()
{
    m_sheet->nonDefaultColumnFormat(1)->setWidth(200);
    Style style;
    style.setWrapText(true);
    style.setHAlign(Style::Right);
    cell("A1").setStyle(style);
    const auto text = QSharedPointer<QTextDocument>::create();
    text->setHtml("a<b>b</b>c");
    cell("A1").parseUserInput("abc");
    cell("A1").setRichText(text);
    const QImage image = picture(QRect(1, 1, 1, 1));
    QCOMPARE(inkIn(image, QRectF(0, 0, 150, 20)), 0);
    QVERIFY(inkIn(image, QRectF(150, 0, 50, 20)) > 0);
}

// The format asks for blanks to fill the cell between the sign and the number. In a column of 100
// points there is ink in the first 15 and the last 15, and none in the 70 between.
void SheetViewTest::formatFillsTheCell()
{
    Style style;
    style.setHAlign(Style::Center);
    style.setFormatSections("<sections><number:number-style xmlns:number='urn:oasis:names:tc:opendocument:xmlns:datastyle:1.0'"
                            " xmlns:loext='urn:org:documentfoundation:names:experimental:office:xmlns:loext:1.0'><number:text>$</number:text>"
                            "<loext:fill-character> </loext:fill-character><number:number number:decimal-places='0'/></number:number-style></sections>");
    cell("A1").setStyle(style);
    cell("A1").setValue(Value(5));
    m_sheet->nonDefaultColumnFormat(1)->setWidth(100);
    const QImage image = picture(QRect(1, 1, 1, 1));
    QVERIFY(inkIn(image, QRectF(0, 0, 15, 20)) > 0);
    QCOMPARE(inkIn(image, QRectF(15, 0, 70, 20)), 0);
    QVERIFY(inkIn(image, QRectF(85, 0, 15, 20)) > 0);
    // The filling belongs to the painting alone; the text of the cell doesn't contain it.
    QCOMPARE(cell("A1").displayText(), QString("$5"));
}

/// Also if the row is a little too low for it: underlined letters keep their line.
void SheetViewTest::formattedTextStandsOnItsRow()
{
    const auto text = QSharedPointer<QTextDocument>::create();
    text->setHtml("a<b>b</b>c");
    text->setDocumentMargin(0);
    cell("A1").parseUserInput("abc");
    cell("A1").setRichText(text);
    // Lower than the text, which the next check but one makes sure of. What doesn't fit has to
    // stick out at the top, so that the bottom stays within the row.
    m_sheet->rowFormats()->setRowHeight(1, 1, 9);
    const QRectF place = m_view->cellView(1, 1).textRect();
    QVERIFY(place.height() > 9);
    QVERIFY(place.bottom() <= 9);
}

void SheetViewTest::textEndsBeforeTheFilterButton()
{
    Style style;
    style.setHAlign(Style::Right);
    cell("A1").setStyle(style);
    cell("A1").parseUserInput("No #");
    Database list("list");
    list.setDisplayFilterButtons(true);
    list.setRange(Region(QRect(1, 1, 1, 5), m_sheet));
    m_sheet->cellStorage()->setDatabase(list.range(), list);
    // Far higher than a button, so that it can be told whether the button lies at the bottom or
    // fills the whole height.
    m_sheet->rowFormats()->setRowHeight(1, 1, 60);

    const CellView view = m_view->cellView(1, 1);
    // Starts at (0, 0), so the text's place, which is measured from the corner of the cell, can be
    // compared directly.
    const QRect place(0, 0, qRound(view.cellWidth()), 60);
    const auto isButton = [&](double x, double y) { return view.hitTestFilterButton(cell("A1"), place, QPointF(x, y).toPoint()); };
    QVERIFY(isButton(place.right() - 3, 55));
    QVERIFY(!isButton(place.right() - 3, 10)); // a high heading shows its colour
    // The text is aligned to the right and would lie under the button if no room were left for it.
    QVERIFY(!isButton(view.textRect().right() - 1, 55));
}

void SheetViewTest::filterButtonTellsOfItsFilter()
{
    Database list("list");
    list.setDisplayFilterButtons(true);
    list.setRange(Region(QRect(1, 1, 2, 5), m_sheet));
    // Puts the list into the sheet again each time, as it was changed in between, and drops the
    // cells that were laid out with the former one.
    const auto pictures = [&] {
        m_sheet->cellStorage()->setDatabase(list.range(), list);
        m_view->invalidate();
        return QPair<QImage, QImage>(picture(QRect(1, 1, 1, 1)), picture(QRect(2, 1, 1, 1)));
    };
    const auto before = pictures();
    Filter filter;
    // Field 1 is the second column of the list, as fields count from 0. So the button in B1 has to
    // look different afterwards, and the one in A1 exactly the same.
    filter.addCondition(Filter::AndComposition, 1, Filter::Equal, "x");
    list.setFilter(filter);
    const auto after = pictures();
    QCOMPARE(after.first, before.first);
    QVERIFY(after.second != before.second);
}

// Cases where measuring and painting might easily differ: a number in a cell that wraps texts, and
// texts turned by various angles.
void SheetViewTest::columnsFitWhatIsPainted_data()
{
    QTest::addColumn<QString>("input");
    QTest::addColumn<int>("angle");
    QTest::addColumn<bool>("isWrapped");
    QTest::newRow("number that might be wrapped") << "1234567890.25" << 0 << true;
    QTest::newRow("turned by more than a quarter") << "a rather long text" << 135 << false;
    QTest::newRow("upright") << "a rather long text" << 90 << false;
    QTest::newRow("plain") << "a text of some length" << 0 << false;
}

void SheetViewTest::columnsFitWhatIsPainted()
{
    QFETCH(QString, input);
    QFETCH(int, angle);
    QFETCH(bool, isWrapped);
    Style style;
    style.setAngle(angle);
    style.setWrapText(isWrapped);
    cell("A1").setStyle(style);
    cell("A1").parseUserInput(input);
    // Keeps the text from running over into the next column, so that A1 has to hold it by itself.
    cell("B1").parseUserInput("x");
    // Too narrow to begin with, so the fitting has something to do.
    m_sheet->nonDefaultColumnFormat(1)->setWidth(15);
    AdjustColumnRowManipulator fitting;
    fitting.setFitColumns(true);
    fitting.setFitRows(true);
    fitting.workOn(Region(QRect(1, 1, 1, 1), m_sheet));
    fitting.redo();
    m_view->invalidate();
    const CellView view = m_view->cellView(1, 1);
    QVERIFY(view.dimensionFits());
    // Fitting must not be generous either: less than 6 points may be left over in each direction.
    QVERIFY(view.cellWidth() - view.textWidth() < 6);
    QVERIFY(view.cellHeight() - view.textHeight() < 6);
}

/// Not every cell is laid out for that.
void SheetViewTest::linesFitTheLargestCell()
{
    // A fixed seed, so that each run has the same cells and a failure can be repeated.
    QRandomGenerator random(3);
    const QString texts[] = {"WAVE AV", "iiiiiiiiiii", "fi ffi  fl", "1234567", "-0.25", "two\nlines", "Straße", "日本語", "2024-03-05", "a blank at the end  ", "'007"};
    const auto set = [&](Style &style, int attribute) {
        switch (attribute) {
        case 0: return style.setFontSize(random.bounded(6, 20));
        case 1: return style.setFontFamily("DejaVu Serif");
        case 2: return style.setVerticalText(true);
        case 3: return style.setWrapText(true);
        case 4: return style.setLeftBorderPen(QPen(Qt::black, 5));
        case 5: return style.setBottomBorderPen(QPen(Qt::black, 4));
        case 6: return style.setAngle(30);
        }
    };
    constexpr int rows = 400;
    for (int row = 1; row <= rows; ++row) {
        for (int column = 1; column <= 3; ++column) {
            Cell cell(m_sheet, column, row);
            Style style;
            set(style, random.bounded(40));
            cell.setStyle(style);
            // Up to two letters are appended. They vary the widths and turn some of the numbers
            // into texts.
            cell.parseUserInput(texts[random.bounded(int(std::size(texts)))] + QString(random.bounded(3), 'x'));
        }
    }
    auto *const large = new CustomStyle("Large", m_map->styleManager()->defaultStyle());
    large->setFontSize(31);
    m_map->styleManager()->insertStyle(large);
    Conditional condition;
    condition.cond = Conditional::Greater;
    condition.value1 = Value(1000);
    // Applies to B100:B149, where a number above 1000, such as 1234567, is shown at size 31. The
    // cell's own style doesn't tell, so the fitting has to heed conditions as well.
    condition.styleName = "Large";
    Conditions conditions;
    conditions.setConditionList({condition});
    m_sheet->cellStorage()->setConditions(Region(QRect(2, 100, 1, 50), m_sheet), conditions);

    // What is expected, found the slow way: every cell is measured before any fitting, and the
    // largest width of a column and height of a row are kept.
    double widths[3] = {};
    double heights[rows] = {};
    for (int row = 1; row <= rows; ++row) {
        for (int column = 1; column <= 3; ++column) {
            const QSizeF size = CellView::wantedSize(m_view, Cell(m_sheet, column, row));
            widths[column - 1] = std::max(widths[column - 1], size.width());
            heights[row - 1] = std::max(heights[row - 1], CellView::wantedHeight(m_view, Cell(m_sheet, column, row)));
        }
    }
    // Rows come first, at the widths that the heights above were measured with.
    for (bool columns : {false, true}) { // the new widths wrap texts elsewhere
        AdjustColumnRowManipulator fitting;
        fitting.setFitColumns(columns);
        fitting.setFitRows(!columns);
        fitting.workOn(Region(QRect(1, 1, 3, rows), m_sheet));
        fitting.redo();
    }
    for (int row = 1; row <= rows; ++row)
        QVERIFY(std::abs(m_sheet->rowFormats()->rowHeight(row) - heights[row - 1]) < 0.02);
    for (int column = 1; column <= 3; ++column) {
        // Rows have to match almost exactly, whereas columns get between half a point and about
        // one point more than their widest cell needs.
        const double room = m_sheet->columnFormat(column)->width() - widths[column - 1];
        QVERIFY2(room > 0.5 && room < 1.01, qPrintable(QString::number(room)));
    }
}

// Follows heights through several commands in turn, each starting from what the one before left: a
// font that grows, undo and redo, a height set by hand, one from elsewhere, and finally sorting.
void SheetViewTest::rowsFollowTheirText()
{
    const auto height = [this](int row) { return m_sheet->rowFormats()->rowHeight(row); };
    const double usual = height(1);
    cell("A1").parseUserInput("b");
    cell("A2").parseUserInput("a");
    cell("A3").parseUserInput("own height");
    // Set by hand, and therefore kept when the font of A3 grows further down.
    m_sheet->rowFormats()->setRowHeight(3, 3, 9);
    StyleCommand enlarge;
    enlarge.setFontSize(24);
    enlarge.workOn(Region(QRect(1, 1, 1, 1), m_sheet));
    enlarge.redo();
    QVERIFY(height(1) > 24);
    enlarge.undo();
    QCOMPARE(height(1), usual);
    // Done once more because the sorting at the end needs A1 large.
    enlarge.redo();
    StyleCommand other;
    other.setFontSize(24);
    other.workOn(Region(QRect(1, 3, 1, 1), m_sheet));
    other.redo();
    QCOMPARE(height(3), 9.0);
    // Fitting ends the hold of the height set by hand: after it row 3 follows its text again, and
    // size 48 makes it higher.
    AdjustColumnRowManipulator fitting;
    fitting.setFitRows(true);
    fitting.workOn(Region(QRect(1, 3, 1, 1), m_sheet));
    fitting.redo();
    StyleCommand largest;
    largest.setFontSize(48);
    largest.workOn(Region(QRect(1, 3, 1, 1), m_sheet));
    largest.redo();
    QVERIFY(height(3) > 48);
    const double lower = usual - 3; // as other programs have them
    m_sheet->rowFormats()->setOptimalHeights(4, {lower});
    Style small;
    small.setFontSize(6);
    cell("A4").setStyle(small);
    cell("A4").parseUserInput("fits");
    AdjustColumnRowManipulator::followText(m_sheet, Region(QRect(1, 4, 1, 1), m_sheet));
    // The small text has room in the lower row, so the height that came with it isn't replaced by
    // the usual one.
    QCOMPARE(height(4), lower);

    SortManipulator sort;
    sort.setCopyFormat(true);
    sort.addCriterion(0, Qt::AscendingOrder, Qt::CaseSensitive);
    sort.workOn(Region(QRect(1, 1, 1, 2), m_sheet));
    // "a" moves up to row 1 with its plain format, "b" down to row 2 with size 24. The heights
    // have to go along: row 1 shrinks to the usual one, row 2 grows.
    sort.redo();
    QCOMPARE(height(1), usual);
    QVERIFY(height(2) > 24);
}

/// One of them may stand in for that of a file whose rows were made for another.
void SheetViewTest::rowsKeepTheirHeightInAnyFont()
{
    CustomStyle *const usual = m_sheet->map()->styleManager()->defaultStyle();
    usual->setFontSize(10);
    m_sheet->map()->setDefaultRowHeight(12.75);
    cell("A1").parseUserInput("typed");
    const QStringList families = QFontDatabase().families();
    // Tries each family that is installed, so how much is tested depends on the machine.
    for (const QString &family : families) {
        usual->setFontFamily(family);
        // The default style was changed directly; styles put together before would still name the
        // former family.
        m_sheet->cellStorage()->invalidateStyleCache();
        AdjustColumnRowManipulator::followText(m_sheet, Region(QRect(1, 1, 1, 1), m_sheet));
        // A text of the default style has to leave the default height alone, however high the
        // letters of this family are.
        QVERIFY2(m_sheet->rowFormats()->rowHeight(1) == 12.75, qPrintable(family));

        AdjustColumnRowManipulator fitting;
        fitting.setFitRows(true);
        fitting.workOn(Region(QRect(1, 1, 1, 1), m_sheet));
        fitting.redo();
        const double fitted = m_sheet->rowFormats()->rowHeight(1);
        AdjustColumnRowManipulator::followText(m_sheet, Region(QRect(1, 1, 1, 1), m_sheet));
        // A height found by fitting is stable: following the text afterwards must not change it by
        // the smallest amount.
        QVERIFY2(m_sheet->rowFormats()->rowHeight(1) == fitted, qPrintable(family));
        // Gives the row its former height back, which the check for the next family starts from.
        fitting.undo();
    }
}

// Nothing is shown behind J20: columns 11 to 200 and all rows from 21 on are hidden. Painting over
// a million rows has to skip them as one run, and the text finds no visible cell to run into.
void SheetViewTest::everythingElseHidden()
{
    cell("J20").parseUserInput("a text that finds no room behind the last column that is shown");
    for (int column = 11; column <= 200; ++column)
        m_sheet->nonDefaultColumnFormat(column)->setHidden(true);
    m_sheet->rowFormats()->setHidden(21, 1048576, true);
    m_view->setPaintCellRange(QRect(1, 1, 32767, 1048576));
    const QImage image = picture(QRect(1, 1, 12, 1048576));
    // Hidden rows take no room, so the picture is as high as rows 1 to 20.
    QCOMPARE(image.height(), int(place("A1:A20").height()));

    QSignalSpy size(m_view, &SheetView::visibleSizeChanged);
    m_view->updateAccessedCellRange(QPoint(5, 5));
    // The view starts with at least 256 columns and rows, so (5, 5) changes nothing. Row 300 lies
    // beyond that and is announced once.
    QCOMPARE(size.count(), 0);
    m_view->updateAccessedCellRange(QPoint(5, 300));
    QCOMPARE(size.count(), 1);
}

/// What nobody may see, the tip over its cell doesn't tell either.
void SheetViewTest::tipsOfHiddenCells()
{
    Cell secret = cell("B2");
    secret.parseUserInput("a text that is far too long for its cell");
    cell("C2").parseUserInput("x");
    secret.setLink("https://example.org/secret");
    Style hidden;
    hidden.setHideAll(true);
    secret.setStyle(hidden);
    // The same cell without protection, to show that the tip is there at all: hiding takes effect
    // on a protected sheet only.
    QVERIFY(CellTip::text(secret, m_view).contains("too long"));
    m_sheet->setProtected(QByteArray("x"));
    // Empty altogether, so neither the text nor the address of the link is given away.
    QCOMPARE(CellTip::text(secret, m_view), QString());
}

/// A painter that is told of each of them runs out of memory.
void SheetViewTest::rowsWithoutHeightToSpeakOf()
{
    constexpr int count = 100000;
    // All rows together are 100 points high, as high as the rectangle that is painted below.
    m_sheet->rowFormats()->setRowHeight(1, count, 0.001);
    Style style;
    style.setBackgroundColor(Qt::yellow);
    m_sheet->cellStorage()->setStyle(Region(QRect(1, 1, 1, count), m_sheet), style);
    const QRect cells(1, 1, 1, count);
    // A QPicture records the orders given to the painter, so its size tells how many there were.
    QPicture orders;
    QPainter painter(&orders);
    m_view->paintCells(painter, QRectF(0, 0, 100, 100), QPointF(), nullptr, cells);
    painter.end();
    // Less than a byte for each row can be reached only if most rows cause no order at all.
    QVERIFY2(orders.size() < count, qPrintable(QString::number(orders.size())));
}

void SheetViewTest::tilesLookLikeCells_data()
{
    QTest::addColumn<Qt::LayoutDirection>("direction");
    QTest::addColumn<double>("pixelRatio");
    QTest::newRow("left to right") << Qt::LeftToRight << 1.0;
    QTest::newRow("right to left") << Qt::RightToLeft << 1.0;
    QTest::newRow("fine screen") << Qt::LeftToRight << 2.0;
}

/// Whatever lies on the edge of two tiles, and after a change.
void SheetViewTest::tilesLookLikeCells()
{
    QFETCH(Qt::LayoutDirection, direction);
    QFETCH(double, pixelRatio);
    Doc doc;
    Sheet *const sheet = doc.map()->addNewSheet("Sheet1");
    sheet->setLayoutDirection(direction);
    CanvasItem canvas(&doc);
    // The view that the canvas makes for itself, compared with a plain SheetView that paints cell
    // by cell. Both show the same sheet and must give the same picture.
    SheetView *const tiles = canvas.sheetView(sheet);
    SheetView *const direct = new SheetView(sheet);
    const QRect cells(1, 1, 12, 40);
    const auto picture = [&](SheetView *view, CanvasBase *canvas) {
        // Larger by the pixel ratio, so that each picture covers 600 by 400 points on the fine
        // screen, too.
        QImage image(QSize(600, 400) * pixelRatio, QImage::Format_RGB32);
        image.setDevicePixelRatio(pixelRatio);
        image.fill(Qt::white);
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.translate(0, -50); // scrolled
        // The rectangle starts at 50 to match the translation above, as for a window that is
        // scrolled down.
        view->paintCells(painter, QRectF(0, 50, 600, 400), QPointF(), canvas, cells);
        return image;
    };
    Style style;
    style.setBackgroundColor(Qt::yellow);
    style.setBottomBorderPen(QPen(Qt::blue, 2));
    for (int column = 1; column <= 12; ++column) {
        // Every fifth row, one lower in each column, so that coloured cells with thick lower
        // borders are spread over the whole picture and cross its tiles at different places.
        for (int row = column; row <= 40; row += 5)
            Cell(sheet, column, row).setStyle(style);
    }
    QCOMPARE(picture(tiles, &canvas), picture(direct, nullptr));

    style.setBackgroundColor(Qt::red);
    // C8 is one of the yellow cells (3, then 8), so the change can be seen in the picture.
    Cell(sheet, 3, 8).setStyle(style);
    // Both views keep cells of their own, and each has to be told.
    for (SheetView *view : {tiles, direct})
        view->invalidateRegion(Region(3, 8, sheet));
    QCOMPARE(picture(tiles, &canvas), picture(direct, nullptr));
}

QTEST_MAIN(SheetViewTest)
#include "SheetViewTest.moc"
