// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OROPage.h"
#include "OROPrimitives.h"
#include "OROSection.h"
#include "Set.h"
#include "VyDpi.h"
#include "VyReportItemCheck.h"
#include "VyReportItemField.h"
#include "VyReportItemImage.h"
#include "VyReportItemLabel.h"
#include "VyReportItemText.h"

#include <QBuffer>
#include <QDomDocument>
#include <QtTest>

/// At 96 dots per inch, 3 points are 4 pixels.
class ReportItemsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // QtTest calls it ahead of each test function and each data row, so no test depends on a
    // resolution that another one left behind.
    void init();

    void sectionsGetPlacesInPoints();
    void fieldShowsItsValue_data();
    void fieldShowsItsValue();
    void smallFieldKeepsItsAlignment();
    void textBreaksIntoLines();
    void textAreaIsFilledFromItsSide();
    void checksAreTicked_data();
    void checksAreTicked();
    void unsetColorsStayUnset();
    void pagesShareAPicture();
    void absurdPicturesAreNone();

private:
    static void place(VyReportItemBase &item, const QRectF &points);
    static OROTextBox &box(const OROPage &page, int index = 0);
};

void ReportItemsTest::init()
{
    VyDpi::self()->setDpi(96, 96);
}

// Takes points, whereas the expected places on the page are pixels: 30 points here are 40 pixels
// there.
void ReportItemsTest::place(VyReportItemBase &item, const QRectF &points)
{
    item.position().setPointPos(points.topLeft());
    item.size().setPointSize(points.size());
}

// The cast is unchecked: the caller must know that there is a primitive at this index and that it
// is a text box.
OROTextBox &ReportItemsTest::box(const OROPage &page, int index)
{
    return static_cast<OROTextBox &>(*page.primitive(index));
}

void ReportItemsTest::sectionsGetPlacesInPoints()
{
    VyReportItemLabel label;
    place(label, {30, 60, 90, 30});
    OROPage page;
    OROSection section;
    // The offset is in pixels and counts for the page alone: x is 30 * 4 / 3 + 10 = 50 and y is 60
    // * 4 / 3 + 20 = 100. The section's copy keeps the item's own points.
    QCOMPARE(label.render(&page, &section, QPointF(10, 20), QVariant(), nullptr), 0);
    QCOMPARE(page.primitive(0)->position(), QPointF(50, 100));
    QCOMPARE(page.primitive(0)->size(), QSizeF(120, 40));
    QCOMPARE(section.primitive(0)->position(), QPointF(30, 60));
}

void ReportItemsTest::fieldShowsItsValue_data()
{
    QTest::addColumn<QString>("source");
    QTest::addColumn<QString>("text");

    QTest::newRow("a field") << "name" << "value";
    // The dollar sign makes the rest of the source the text itself, so "name" is expected although
    // render() is handed "value".
    QTest::newRow("a fixed text") << "$name" << "name";
    // Here the value handed to render() has to show, just as for a plain field.
    QTest::newRow("an expression that nobody can evaluate") << "=name" << "value";
}

void ReportItemsTest::fieldShowsItsValue()
{
    QFETCH(QString, source);
    VyReportItemField field;
    field.setItemDataSource(source);
    OROPage page;
    field.render(&page, nullptr, QPointF(), "value", nullptr);
    // QTEST compares with the column "text" of the current row.
    QTEST(box(page).text(), "text");
}

void ReportItemsTest::smallFieldKeepsItsAlignment()
{
    VyReportItemField field;
    place(field, {0, 0, 300, 30});
    field.propertySet()->property("can-grow").setValue("1"); // as a file has it
    field.propertySet()->property("horizontal-align").setValue("right");
    OROPage page;
    OROSection section;
    field.render(&page, &section, QPointF(), "7", nullptr);
    const OROTextBox &small = box(page);
    // The field is 400 pixels wide, but its box shrinks to the single digit.
    QVERIFY(small.size().width() < 100);
    // Shrinking must move the left edge and not the right one, which stays at 300 points, or 400
    // pixels.
    QCOMPARE(small.position().x() + small.size().width(), 400.0);
    QCOMPARE(section.primitive(0)->position().x(), 0.0); // stays in its column

    field.propertySet()->property("word-wrap").setValue(true);
    const QString words = QString("word ").repeated(200);
    // With neither page nor section, render() only measures. The height must be the same when the
    // text is drawn afterwards, or the room reserved for it would be wrong.
    const int height = field.render(nullptr, nullptr, QPointF(), words, nullptr);
    // The field itself is only 40 pixels high, so this proves that it has grown.
    QVERIFY(height > 100);
    QCOMPARE(field.render(&page, nullptr, QPointF(), words, nullptr), height);
}

void ReportItemsTest::textBreaksIntoLines()
{
    VyReportItemText item;
    // In pixels the item begins at (40, 20) and is 200 wide and 20 high.
    place(item, {30, 15, 150, 15});
    OROPage page;
    OROSection section;
    const QString longWord(100, 'x');
    const int bottom = item.render(&page, &section, QPointF(0, 1000), "one two three four five six seven eight\n" + longWord + "\n", nullptr);

    QStringList lines;
    for (int i = 0; i < page.primitives(); ++i) {
        // The offset of 1000 and the item's top of 20 give the first line its place, and each
        // further line lies 20 lower: the third is at 1060.
        QCOMPARE(page.primitive(i)->position(), QPointF(40, 1020 + i * 20));
        lines << box(page, i).text();
    }
    QVERIFY(lines.size() > 2);
    // A word that is wider than the item stays whole on a line of its own, and the line break at
    // the end of the text adds no empty line.
    QCOMPARE(lines.last(), longWord);
    // Joined with single spaces, the lines give the paragraph again, so breaking loses no word and
    // leaves no space at a line's end.
    QCOMPARE(lines.mid(0, lines.size() - 1).join(' '), "one two three four five six seven eight");
    // The result counts from the section's top, without the offset of 1000: four lines would give
    // 100.
    QCOMPARE(bottom, 20 + lines.size() * 20);

    // Tables get whole paragraphs.
    QCOMPARE(section.primitives(), 2);
    QCOMPARE(static_cast<OROTextBox *>(section.primitive(0))->text(), "one two three four five six seven eight");

    // Without text, what remains is the item's top, 15 points or 20 pixels.
    QCOMPARE(item.render(nullptr, nullptr, QPointF(), QString(), nullptr), 20);
}

void ReportItemsTest::textAreaIsFilledFromItsSide()
{
    VyReportItemText item;
    place(item, {0, 0, 150, 300});
    item.propertySet()->property("vertical-align").setValue("bottom");
    OROPage page;
    item.render(&page, nullptr, QPointF(), "one\ntwo", nullptr);
    const OROTextBox &second = box(page, 1);
    // The item is 400 pixels high; each line gets a box of its own height instead of the whole
    // area.
    QVERIFY(second.size().height() < 50);
    // The last line ends at the item's lower edge, and the one before it ends where the last
    // begins.
    QCOMPARE(second.position().y() + second.size().height(), 400.0);
    QCOMPARE(second.position().y() - box(page).position().y(), second.size().height());
}

void ReportItemsTest::checksAreTicked_data()
{
    QTest::addColumn<QVariant>("value");
    QTest::addColumn<bool>("isTicked");

    QTest::newRow("true") << QVariant(true) << true;
    QTest::newRow("a word") << QVariant("TRUE") << true;
    QTest::newRow("a number") << QVariant(1) << true;
    // Only 1 ticks the box. QVariant::toBool() would not do, since it is true for 2 and for "yes"
    // as well.
    QTest::newRow("another number") << QVariant(2) << false;
    QTest::newRow("yes") << QVariant("yes") << false;
    QTest::newRow("nothing") << QVariant() << false;
}

void ReportItemsTest::checksAreTicked()
{
    QFETCH(QVariant, value);
    VyReportItemCheck item;
    // With a data source set, the tick has to follow the value that render() gets.
    item.propertySet()->property("item-data-source").setValue("done");
    OROPage page;
    item.render(&page, nullptr, QPointF(), value, nullptr);
    QTEST(static_cast<OROCheck *>(page.primitive(0))->value(), "isTicked");
}

void ReportItemsTest::unsetColorsStayUnset()
{
    QDomDocument document;
    QDomElement element = document.createElement("report:check");
    // A default QColor is invalid, yet its name() is "#000000". Written out, it would come back as
    // black, so the attribute has to be left out.
    VyReportItemBase::addPropertyAsAttribute(element, VyProperty::Property("none", QColor()));
    VyReportItemBase::addPropertyAsAttribute(element, VyProperty::Property("black", QColor(Qt::black)));
    // attribute() returns its second argument only if the attribute is missing, which tells a
    // missing one from an empty one.
    QCOMPARE(element.attribute("report:none", "left out"), QString("left out"));
    QCOMPARE(element.attribute("report:black"), QString("#000000"));
}

void ReportItemsTest::pagesShareAPicture()
{
    QImage picture(20, 10, QImage::Format_RGB32);
    picture.fill(Qt::red);
    QBuffer png;
    // The image writer opens the buffer itself. PNG loses nothing, so the red can be compared
    // exactly later.
    picture.save(&png, "PNG");

    QDomDocument document;
    // Without namespace processing, "report:" remains part of the names and needs no declaration.
    document.setContent("<report:image report:item-data-source='logo'><report:inline-image-data>" + QString(png.data().toBase64())
                            + "</report:inline-image-data></report:image>",
                        false);
    VyReportItemImage item(document.documentElement());
    OROPage page;
    item.render(&page, nullptr, QPointF(), QVariant(), nullptr);
    item.render(&page, nullptr, QPointF(), QVariant(), nullptr);
    const auto &first = static_cast<OROImage &>(*page.primitive(0));
    const auto &second = static_cast<OROImage &>(*page.primitive(1));
    QCOMPARE(first.image().pixelColor(5, 5), QColor(Qt::red));
    // Equal cache keys mean that both primitives share the same pixels, so a picture repeated on
    // many pages is held once.
    QCOMPARE(first.image().cacheKey(), second.image().cacheKey());
    QVERIFY(first.scaled());

    VyReportItemImage again;
    // The text that one item gives out must be accepted by another.
    again.setImageData(item.inlineImageText());
    QCOMPARE(again.staticImage().size(), QSize(20, 10));
}

void ReportItemsTest::absurdPicturesAreNone()
{
    // A bitmap's header that claims 60,000 by 60,000 pixels.
    QByteArray header = QByteArray::fromHex("424d3600000000000000360000002800000060ea000060ea00000100180000000000000000000000000000000000"
                                            "0000000000000000");
    VyReportItemImage item;
    OROPage page;
    item.render(&page, nullptr, QPointF(), header, nullptr);
    // The primitive is still added to the page, but its image is null.
    QVERIFY(static_cast<OROImage *>(page.primitive(0))->image().isNull());
    item.setImageData(header.toBase64());
    QVERIFY(!item.hasInlineImage());
    // With no data and a file that can't be read, a picture of one pixel stands in, not a null
    // one.
    item.setImageData({}, "/nowhere.png");
    QCOMPARE(item.staticImage().size(), QSize(1, 1));
}

QTEST_MAIN(ReportItemsTest)
#include "ReportItemsTest.moc"
