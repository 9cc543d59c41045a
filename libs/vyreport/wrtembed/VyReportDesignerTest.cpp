// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportScene.h"
#include "ReportSection.h"
#include "ReportSectionDetail.h"
#include "ReportSectionDetailGroup.h"
#include "VyAsk.h"
#include "VyDpi.h"
#include "VyReportDesigner.h"
#include "VyReportItemLine.h"
#include "VyReportReportData.h"

#include <QActionGroup>
#include <QCheckBox>
#include <QDialog>
#include <QGraphicsItem>
#include <QGraphicsView>
#include <QListWidget>
#include <QPushButton>
#include <QTimer>
#include <QtTest>

/// The mouse does what it does for people; definitions are compared by value.
class VyReportDesignerTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init();

    void openingChangesNothing_data();
    void openingChangesNothing();
    void repairsBadDefinitions();
    void keepsTheOrderOfSections();
    void pageWidthIsBetweenMargins();

    void insertsWithTheMouse();
    void drawsNewItems_data();
    void drawsNewItems();
    void movesAndResizesOnTheGrid();
    void bringsLinesBackIntoTheirSection();
    void refusesTakenNames();
    void pastesBesideTheOriginal();
    void lengthsFollowThePageUnit();
    void deletingAnItemShowsTheReport();
    void asksBeforeItemsGo();
    void asksBeforeItemsOfGroupsGo();
    void listsInsertActions();

private:
    static QDomElement parse(const QString &xml);
    static QString completeDefinition();
    /// The viewport of the detail section.
    static QWidget *detail(VyReportDesigner &designer);
    static void drag(QWidget *viewport, const QPoint &from, const QPoint &to);
    static void insert(VyReportDesigner &designer, const QString &className, const QPoint &place);
    static VyReportItemBase *onlyItem(const VyReportDesigner &designer);
};

void VyReportDesignerTest::init()
{
    // Runs before each test function and each of its data rows. The pixel numbers below are meant
    // for 96 dpi, and `openingChangesNothing` changes that to 120 for one row.
    VyDpi::self()->setDpi(96, 96);
}

QDomElement VyReportDesignerTest::parse(const QString &xml)
{
    // Kept between calls so that the document outlives the returned element. Each call replaces
    // its content, so an element should be read before the next one is parsed.
    static QDomDocument document;
    // Without namespace processing, tag names keep their prefix, as the designer expects, and the
    // definitions here need not declare the prefixes.
    document.setContent(xml, false);
    return document.documentElement();
}

// One of everything: each section type of pages and report, a group with a header and one with a
// footer, and six kinds of items with values that a lost attribute would change.
QString VyReportDesignerTest::completeDefinition()
{
    const auto section = [](const QString &type, const QString &items = {}) {
        return "<report:section report:section-type='" + type + "' svg:height='1.234cm' fo:background-color='#abcdef'>" + items
            + "</report:section>";
    };
    // Lengths that are no whole pixels, so rounding on the way would show: 0.123 cm is about 4.65
    // pixels at 96 dpi.
    const QString place = " svg:x='0.4cm' svg:y='0.123cm' svg:width='5.1cm' svg:height='0.77cm'";
    const QString style = "<report:text-style fo:font-family='DejaVu Sans' fo:font-size='11' fo:font-weight='600' "
                          "fo:letter-spacing='125%' fo:foreground-color='#ff0000'/>"
                          "<report:line-style report:line-color='#00ff00' report:line-weight='3' report:line-style='dot'/>";
    QString sections;
    for (int type = ZpSectionData::PageHeaderFirst; type <= ZpSectionData::PageFooterAny; ++type)
        sections += section(ZpSectionData::sectionTypeToString(ZpSectionData::Section(type)));
    return "<report:content><report:title>All</report:title><report:script report:script-interpreter='qtscript'>code()</report:script>"
           "<report:grid report:grid-visible='0' report:grid-snap='1' report:grid-divisions='3' report:page-unit='in'/>"
           "<report:page-style report:custom-page-width='10cm' report:custom-page-height='20cm' "
           "report:print-orientation='landscape' fo:margin-left='2.2cm'>custom</report:page-style><report:body>"
        + sections + "<report:detail><report:group report:group-column='a' report:group-sort='descending' "
                     "report:group-page-break='before-header'>"
        + section("group-header") + "</report:group><report:group report:group-column='b'>" + section("group-footer")
        + "</report:group>"
        + section("detail",
                  "<report:label report:name='l' report:caption='x &lt; y' report:z-index='5'" + place + ">" + style + "</report:label>"
                      + "<report:field report:name='f' report:item-data-source='=a()' report:can-grow='1'" + place + ">" + style
                      + "</report:field>" + "<report:text report:name='t' report:bottom-padding='50'" + place + ">" + style
                      + "</report:text>" + "<report:check report:name='c' report:check-style='Dot' report:z-index='-1'" + place + "/>"
                      + "<report:image report:name='i' report:item-data-source='logo'" + place + "/>"
                      + "<report:line report:name='n' svg:x2='3.3cm'/>")
        + "</report:detail></report:body></report:content>";
}

void VyReportDesignerTest::openingChangesNothing_data()
{
    QTest::addColumn<int>("dpi");
    QTest::newRow("96 dpi") << 96;
    QTest::newRow("120 dpi") << 120;
}

/// What an element holds, whatever the order of its attributes.
static QStringList content(const QDomElement &element)
{
    QStringList lines;
    const QDomNamedNodeMap attributes = element.attributes();
    for (int i = 0; i < attributes.size(); ++i)
        lines << element.tagName() + ' ' + attributes.item(i).nodeName() + '=' + attributes.item(i).nodeValue();
    // Sorted before the children are added, so the order of attributes does not matter but that of
    // elements and texts does.
    lines.sort();
    for (QDomNode child = element.firstChild(); !child.isNull(); child = child.nextSibling())
        lines += child.isElement() ? content(child.toElement()) : QStringList(child.nodeValue());
    return lines;
}

// Goes round twice. First the designer's own output is read and written again and must stay the
// same, which would miss anything lost in the first reading. Therefore the saved definition is
// also compared with the original through the class that reads reports.
void VyReportDesignerTest::openingChangesNothing()
{
    QFETCH(int, dpi);
    VyDpi::self()->setDpi(dpi, dpi);
    VyReportDesigner first(nullptr, parse(completeDefinition()));
    first.show();
    // Neither reading nor showing counts as a change, though reading inserts sections and sets
    // properties.
    QVERIFY(!first.isModified());
    const QDomElement saved = first.document();
    VyReportDesigner second(nullptr, saved);
    QCOMPARE(content(second.document()), content(saved));
    // Nor does writing the definition.
    QVERIFY(!first.isModified());

    // What was read is what is written, to the last digit that counts.
    const VyReportReportData original(parse(completeDefinition()), nullptr);
    const VyReportReportData written(saved, nullptr);
    QCOMPARE(written.objects().size(), original.objects().size());
    for (VyReportItemBase *item : original.objects()) {
        // Looked up by name, as the order of the items may differ; each item in the definition has
        // a name for this.
        const VyReportItemBase *const copy = written.object(item->entityName());
        QVERIFY(copy);
        // Compared in points, a unit that does not depend on the dpi of the row.
        QCOMPARE(copy->position().toPoint(), item->position().toPoint());
        QCOMPARE(copy->size().toPoint(), item->size().toPoint());
        QCOMPARE(copy->zIndex(), item->zIndex());
    }
    QCOMPARE(written.section(ZpSectionData::ReportHeader)->height(), original.section(ZpSectionData::ReportHeader)->height());
    QCOMPARE(written.pageOptions().widthPx(), original.pageOptions().widthPx());
}

void VyReportDesignerTest::repairsBadDefinitions()
{
    // The root has a wrong name, the grid has no divisions, one section has an unsuitable type,
    // and the detail section is missing.
    VyReportDesigner designer(nullptr, parse("<content><report:grid report:grid-divisions='0'/><report:body>"
                                             "<report:section report:section-type='header-report'><report:map/></report:section>"
                                             "<report:section report:section-type='body'/></report:body></content>"));
    designer.show();
    // Inserting brings the point to the grid, which is where zero divisions would do harm:
    // dividing by them could give a position that is not a number.
    insert(designer, "report:label", QPoint(13, 17));
    const VyReportReportData report(designer.document(), nullptr);
    QVERIFY(report.detail()->detailSection());
    QVERIFY(!std::isnan(report.objects().value(0)->position().toPoint().x()));
}

// Inserts sections in a mixed order and expects them from top to bottom as on paper, with the
// detail section between the report's header and footer.
void VyReportDesignerTest::keepsTheOrderOfSections()
{
    VyReportDesigner designer(nullptr);
    for (const auto type : {ZpSectionData::PageFooterFirst, ZpSectionData::ReportFooter, ZpSectionData::PageHeaderAny,
                            ZpSectionData::ReportHeader, ZpSectionData::PageHeaderFirst})
        designer.insertSection(type);
    designer.show();
    // Below zero, so the topmost widget may stand at 0.
    int y = -1;
    for (const QWidget *widget : {static_cast<QWidget *>(designer.section(ZpSectionData::PageHeaderFirst)),
                                  static_cast<QWidget *>(designer.section(ZpSectionData::PageHeaderAny)),
                                  static_cast<QWidget *>(designer.section(ZpSectionData::ReportHeader)),
                                  static_cast<QWidget *>(designer.detailSection()),
                                  static_cast<QWidget *>(designer.section(ZpSectionData::ReportFooter)),
                                  static_cast<QWidget *>(designer.section(ZpSectionData::PageFooterFirst))}) {
        QVERIFY(widget->y() > y);
        y = widget->y();
    }
    designer.removeSection(ZpSectionData::ReportHeader);
    QVERIFY(!designer.section(ZpSectionData::ReportHeader));
}

void VyReportDesignerTest::pageWidthIsBetweenMargins()
{
    VyReportDesigner designer(nullptr);
    designer.propertySet()->property("page-size").setValue("A4");
    // A4 is 210 mm wide, about 794 pixels at 96 dpi; the margins take some 77 of them.
    QCOMPARE(designer.pageWidthPx(), 717);
}

// ---- The mouse

QWidget *VyReportDesignerTest::detail(VyReportDesigner &designer)
{
    // The outer `detailSection` holds the groups as well, the inner one is the section itself. A
    // graphics view gets its mouse events through the viewport, so that is where the tests send
    // theirs.
    return designer.detailSection()->detailSection()->scene()->views().first()->viewport();
}

VyReportItemBase *VyReportDesignerTest::onlyItem(const VyReportDesigner &designer)
{
    // Null if the section is empty, which some tests rely on; with several items it is the first.
    return designer.detailSection()->detailSection()->items().value(0);
}

void VyReportDesignerTest::insert(VyReportDesigner &designer, const QString &className, const QPoint &place)
{
    // Needed before each click, since a release uses the choice up. A click without dragging
    // leaves the item its default size.
    designer.slotItem(className);
    QTest::mouseClick(detail(designer), Qt::LeftButton, Qt::NoModifier, place);
}

// Sends the moves itself so that they carry the left button as held down, without which they would
// not be a drag. There are two, half way and at the end: from (50, 50) to (70, 48) the first is at
// (60, 49).
void VyReportDesignerTest::drag(QWidget *viewport, const QPoint &from, const QPoint &to)
{
    const auto move = [viewport](const QPoint &point, Qt::MouseButtons buttons) {
        QMouseEvent event(QEvent::MouseMove, point, viewport->mapToGlobal(point), Qt::NoButton, buttons, Qt::NoModifier);
        QApplication::sendEvent(viewport, &event);
    };
    QTest::mousePress(viewport, Qt::LeftButton, Qt::NoModifier, from);
    move((from + to) / 2, Qt::LeftButton);
    move(to, Qt::LeftButton);
    QTest::mouseRelease(viewport, Qt::LeftButton, Qt::NoModifier, to);
}

void VyReportDesignerTest::insertsWithTheMouse()
{
    VyReportDesigner designer(nullptr);
    designer.show();
    QStringList names;
    // All at the same place, so later items land on earlier ones and must still be inserted
    // instead of selecting what lies there.
    for (const char *className : {"report:label", "report:field", "report:text", "report:check", "report:image", "report:line"})
        insert(designer, className, QPoint(20, 20));
    QTest::mouseClick(detail(designer), Qt::LeftButton, Qt::NoModifier, QPoint(60, 60)); // inserts nothing any more
    for (VyReportItemBase *item : designer.detailSection()->detailSection()->items())
        names << item->entityName();
    names.sort();
    QCOMPARE(names, QStringList({"check3", "field1", "image4", "label0", "line5", "text2"}));
    QVERIFY(designer.isModified());

    const VyReportReportData report(designer.document(), nullptr);
    // The size a check box gets from a mere click, in pixels.
    QCOMPARE(report.object("check3")->size().toScene(), QSizeF(15, 15));
}

// The grid has a line each 24 pixels here. (25, 46) goes to (24, 48) and (119, 73) to (120, 72),
// which leaves 96 by 24.
void VyReportDesignerTest::drawsNewItems_data()
{
    QTest::addColumn<QString>("className");
    QTest::addColumn<QPoint>("from");
    QTest::addColumn<QPoint>("to");
    QTest::addColumn<QRectF>("place");

    QTest::newRow("a label") << "report:label" << QPoint(25, 46) << QPoint(119, 73) << QRectF(24, 48, 96, 24);
    // The same corners the other way round must give the same rectangle, not a negative size.
    QTest::newRow("from right to left") << "report:field" << QPoint(119, 73) << QPoint(25, 46) << QRectF(24, 48, 96, 24);
    // 46 and 50 both go to 48, so the line becomes exactly level and has no height.
    QTest::newRow("a level line") << "report:line" << QPoint(25, 46) << QPoint(119, 50) << QRectF(24, 48, 96, 0);
}

void VyReportDesignerTest::drawsNewItems()
{
    QFETCH(QString, className);
    QFETCH(QPoint, from);
    QFETCH(QPoint, to);
    VyReportDesigner designer(nullptr, parse("<report:content><report:grid report:page-unit='in'/><report:body><report:detail>"
                                             "<report:section report:section-type='detail' svg:height='5in'/>"
                                             "</report:detail></report:body></report:content>"));
    designer.show();
    // It lies where the drags pass, and shows that a drag which draws an item does not move
    // another one.
    insert(designer, "report:image", QPoint(5, 5)); // stays where it is
    designer.slotItem(className);
    drag(detail(designer), from, to);

    // The image was selected when it was inserted; now the new item alone is.
    QCOMPARE(designer.selectionCount(), 1);
    const VyReportReportData report(designer.document(), nullptr);
    QCOMPARE(report.object("image0")->position().toScene(), QPointF());
    const VyReportItemBase *const item = report.objects().last();
    // The property editor has followed to the new item.
    QCOMPARE(designer.itemPropertySet()->property("Name").value().toString(), item->entityName());
    const auto line = qobject_cast<const VyReportItemLine *>(item);
    // The two forms of QRectF differ: a line gives two corners, other items a corner and a size.
    QTEST(line ? QRectF(line->startPosition().toScene(), line->endPosition().toScene()) : QRectF(item->position().toScene(), item->size().toScene()), "place");
}

void VyReportDesignerTest::movesAndResizesOnTheGrid()
{
    // A quarter of an inch is 24 pixels.
    VyReportDesigner designer(nullptr, parse("<report:content><report:grid report:page-unit='in'/><report:body><report:detail>"
                                             "<report:section report:section-type='detail' svg:height='5in'/>"
                                             "</report:detail></report:body></report:content>"));
    designer.show();
    insert(designer, "report:image", QPoint(5, 5));
    const VyReportItemBase *const item = onlyItem(designer);
    // (5, 5) is nearer to 0 than to 24 in both directions.
    QCOMPARE(item->position().toScene(), QPointF(0, 0));

    // The image is moved by 20 to the right and 2 up. The grid turns this into 24 and 0.
    drag(detail(designer), QPoint(50, 50), QPoint(70, 48));
    QCOMPARE(item->position().toScene(), QPointF(24, 0));
    // The property is in the page unit: 24 of 96 pixels are a quarter of an inch.
    QCOMPARE(item->propertySet()->property("Position").value().toPointF(), QPointF(0.25, 0));

    // Just inside the lower right corner, where the image is resized instead of moved. It starts
    // at x = 24 now.
    const QPoint corner(24 + 98, 98);
    // The pointer ends 71 pixels right of the image's left edge and 49 below its top, which the
    // grid makes 72 and 48.
    drag(detail(designer), corner, QPoint(24 + 71, 49));
    QCOMPARE(item->size().toScene(), QSizeF(72, 48));
    // Pulling the corner past the opposite one must neither turn the image over nor shift it.
    drag(detail(designer), QPoint(24 + 70, 46), QPoint(2, 2)); // beyond the other corner
    QCOMPARE(item->position().toScene(), QPointF(24, 0));

    // 200 goes to 192, the eighth grid line.
    insert(designer, "report:line", QPoint(200, 200));
    for (QGraphicsItem *graphicsItem : designer.activeScene()->items())
        graphicsItem->setSelected(true);
    // Drags the image by a point inside it, and the line has to come along because it is selected
    // too. Both go down by 48: the image from 0 to 48, the line from 192 to 240.
    drag(detail(designer), QPoint(32, 10), QPoint(32, 10 + 48));
    const VyReportReportData report(designer.document(), nullptr);
    QCOMPARE(report.object("image0")->position().toScene(), QPointF(24, 48));
    const auto line = qobject_cast<VyReportItemLine *>(report.object("line1"));
    QCOMPARE(line->startPosition().toScene(), QPointF(192, 240));
}

// A section may be lower than the lines in it. Here it is 96 pixels high, and the line runs from
// 48 to 144, so its end hangs 48 below the edge.
void VyReportDesignerTest::bringsLinesBackIntoTheirSection()
{
    const auto lineIn = [](const VyReportDesigner &designer, int index) {
        const auto line = qobject_cast<const VyReportItemLine *>(designer.detailSection()->detailSection()->items().value(index));
        return QLineF(line->startPosition().toScene(), line->endPosition().toScene());
    };
    const QString definition = "<report:content><report:grid report:page-unit='in'/><report:body><report:detail>"
                               "<report:section report:section-type='detail' svg:height='1in'>%1</report:section>"
                               "</report:detail></report:body></report:content>";
    const QString line = "<report:line svg:x1='1in' svg:y1='0.5in' svg:x2='1in' svg:y2='1.5in'/>";

    VyReportDesigner shortened(nullptr, parse(definition.arg(line)));
    shortened.show();
    // The line has to be selected before its ends can be dragged.
    QTest::mouseClick(detail(shortened), Qt::LeftButton, Qt::NoModifier, QPoint(96, 70));
    // Drags the upper end from 48 to 24. The lower end is not touched, yet comes back from 144 to
    // the edge at 96.
    drag(detail(shortened), QPoint(98, 48), QPoint(98, 24));
    QCOMPARE(lineIn(shortened, 0), QLineF(96, 24, 96, 96));

    VyReportDesigner moved(nullptr, parse(definition.arg(line)));
    moved.show();
    // Drags the line as a whole, by 24 up. It keeps its length and still reaches to 120, which is
    // allowed because it comes closer to the section.
    drag(detail(moved), QPoint(96, 70), QPoint(96, 46));
    QCOMPARE(lineIn(moved, 0), QLineF(96, 24, 96, 120));
    // The same way back would take it further out again, so it stays.
    drag(detail(moved), QPoint(96, 46), QPoint(96, 70)); // further out
    QCOMPARE(lineIn(moved, 0), QLineF(96, 24, 96, 120));

    VyReportDesigner inserted(nullptr, parse(definition.arg(QString())));
    inserted.show();
    // 94 goes to 96, the lower edge itself. A clicked line reaches 20 to the right and 20 down, so
    // it would end at 116 and is shifted up to run from 76 to 96.
    insert(inserted, "report:line", QPoint(48, 94));
    QCOMPARE(lineIn(inserted, 0), QLineF(48, 76, 68, 96));
}

void VyReportDesignerTest::refusesTakenNames()
{
    VyReportDesigner designer(nullptr);
    designer.show();
    insert(designer, "report:label", QPoint(5, 5));
    VyReportItemBase *const first = onlyItem(designer);
    insert(designer, "report:field", QPoint(90, 5));
    // A free name is taken over, so the refusal that follows is due to the name and not to
    // renaming as such.
    first->setEntityName("title");
    // The field inserted second has this name, being the second item.
    first->setEntityName("field1");
    QCOMPARE(first->entityName(), "title");
}

void VyReportDesignerTest::pastesBesideTheOriginal()
{
    VyReportDesigner designer(nullptr);
    designer.show();
    // Otherwise the grid would change the positions, and the offset of a pasted item could not be
    // seen exactly.
    designer.propertySet()->property("grid-snap").setValue(false);
    insert(designer, "report:check", QPoint(20, 20));
    QCOMPARE(designer.selectionCount(), 1);
    designer.slotEditCut();
    // The section is empty now, so what is found after pasting can only come from the clipboard.
    QVERIFY(!onlyItem(designer));
    designer.slotEditPaste();
    // 10 pixels in both directions from where it was cut.
    QCOMPARE(onlyItem(designer)->position().toScene(), QPointF(30, 30));
    QCOMPARE(designer.itemPropertySet(), onlyItem(designer)->propertySet());
    // The clipboard survives a paste. The second copy comes from the same element and needs a name
    // of its own.
    designer.slotEditPaste();
    QCOMPARE(designer.detailSection()->detailSection()->items().size(), 2);
    QVERIFY(designer.isEntityNameUnique(onlyItem(designer)->entityName(), onlyItem(designer)));

    // Deletes the second copy, the one selected since the last paste, and empties the clipboard.
    // The paste that follows therefore adds nothing, and one item is left.
    designer.slotEditDelete();
    designer.slotEditPaste();
    QCOMPARE(designer.detailSection()->detailSection()->items().size(), 1);
}

void VyReportDesignerTest::lengthsFollowThePageUnit()
{
    VyReportDesigner designer(nullptr);
    designer.show();
    // Set before the image is inserted, which gets its unit when it is made.
    designer.propertySet()->property("page-unit").setValue("in");
    insert(designer, "report:image", QPoint(0, 0));
    onlyItem(designer)->propertySet()->property("Size").setValue(QSizeF(2, 0.5));
    // 2 by 0.5 inches, at 72 points to the inch.
    QCOMPARE(onlyItem(designer)->size().toPoint(), QSizeF(144, 36));
    QCOMPARE(designer.propertySet()->property("margin-left").option("unit").toString(), "in");
}

void VyReportDesignerTest::deletingAnItemShowsTheReport()
{
    VyReportDesigner designer(nullptr);
    designer.show();
    insert(designer, "report:check", QPoint(20, 20));
    QTest::mouseClick(detail(designer), Qt::LeftButton, Qt::NoModifier, QPoint(25, 25));
    QCOMPARE(designer.itemPropertySet(), onlyItem(designer)->propertySet());
    designer.slotEditDelete();
    // The shown property set was destroyed with its item, which makes the designer fall back to
    // the report's.
    QCOMPARE(designer.itemPropertySet(), designer.propertySet());
}

void VyReportDesignerTest::asksBeforeItemsGo()
{
    VyReportDesigner designer(nullptr, parse("<report:content><report:body><report:section report:section-type='header-report'>"
                                             "<report:line/></report:section></report:body></report:content>"));
    int questions = 0;
    VyAsk::setHandler([&](const VyAsk::Question &) {
        // The first question is answered with no, later ones with yes.
        return VyAsk::Answer{++questions == 1 ? VyAsk::Cancel : VyAsk::Continue, {}};
    });
    // The dialog blocks until it is closed, so the steps are queued beforehand and run in its
    // event loop.
    QTimer::singleShot(0, this, [&] {
        QWidget *const dialog = QApplication::activeModalWidget();
        const auto box = dialog->findChild<QCheckBox *>("cbReportHeader");
        // First question, cancelled: the box is checked again and the section stays.
        box->click();
        QVERIFY(box->isChecked());
        QVERIFY(designer.section(ZpSectionData::ReportHeader));
        // Second question, confirmed: the section goes together with its line.
        box->click();
        QVERIFY(!designer.section(ZpSectionData::ReportHeader));
        box->click(); // empty, so nobody is asked
        box->click();
        static_cast<QDialog *>(dialog)->accept();
    });
    designer.slotSectionEditor();
    // The handler refers to a local variable and must not outlive this function.
    VyAsk::setHandler({});
    QCOMPARE(questions, 2);
}

// The same for a group's footer, with a second dialog opened from the first. Cancelling leads back
// to the group's dialog, so that one is accepted twice and asks twice.
void VyReportDesignerTest::asksBeforeItemsOfGroupsGo()
{
    VyReportDesigner designer(nullptr, parse("<report:content><report:body><report:detail><report:group report:group-column='a'>"
                                             "<report:section report:section-type='group-footer'><report:line/></report:section>"
                                             "</report:group></report:detail></report:body></report:content>"));
    const ReportSectionDetailGroup &group = *designer.detailSection()->groupSection(0);
    const auto accept = [] { static_cast<QDialog *>(QApplication::activeModalWidget())->accept(); };
    int questions = 0;
    VyAsk::setHandler([&](const VyAsk::Question &) {
        const bool isFirst = ++questions == 1;
        if (isFirst)
            QTimer::singleShot(0, this, accept); // the dialog comes back
        // Cancels the first question, provided that the footer is still there when it is asked.
        // Had it been removed too early, the answer would be yes, and the count at the end would
        // be 1 instead of 2.
        return VyAsk::Answer{group.groupFooterVisible() && isFirst ? VyAsk::Cancel : VyAsk::Continue, {}};
    });
    QTimer::singleShot(0, this, [&] {
        QWidget *const editor = QApplication::activeModalWidget();
        editor->findChild<QListWidget *>("lbGroups")->setCurrentRow(0);
        // Queued before the click on the button below, since that click does not return until the
        // group's dialog is closed. By the time this runs, the group's dialog is the active one.
        QTimer::singleShot(0, this, [&] {
            QApplication::activeModalWidget()->findChild<QCheckBox *>("cbFoot")->setChecked(false);
            accept();
        });
        editor->findChild<QPushButton *>("btnEdit")->click();
        // The group's dialog is gone by now, so this closes the section editor.
        accept();
    });
    designer.slotSectionEditor();
    VyAsk::setHandler({});
    QCOMPARE(questions, 2);
    QVERIFY(!group.groupFooterVisible());
}

void VyReportDesignerTest::listsInsertActions()
{
    QActionGroup group(nullptr);
    QStringList names;
    for (const QAction *action : VyReportDesigner::actions(&group))
        names << action->objectName();
    // The line is last, though it is no plug-in's. A separator would appear as an empty name, so
    // this also says that nothing follows the line.
    QCOMPARE(names, QStringList({"report:label", "report:field", "report:text", "report:image", "report:check", "report:line"}));
}

QTEST_MAIN(VyReportDesignerTest)
#include "VyReportDesignerTest.moc"
