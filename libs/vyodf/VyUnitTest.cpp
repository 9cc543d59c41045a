// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyGenStyles.h"
#include "VyOdfWriteStore.h"
#include "VyPageLayout.h"
#include "VyUnit.h"
#include "VyXmlDocument.h"
#include "VyXmlWriter.h"

#include <QBuffer>
#include <QtTest>

#include <memory>

/// Lengths and paper.
class VyUnitTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void parseValue_data();
    void parseValue();
    void userValues();
    void positionsInTheList();
    void paperSizes();
    void pageLayoutSurvives();
};

void VyUnitTest::parseValue_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<double>("points");
    QTest::newRow("no unit") << "12.5" << 12.5;
    QTest::newRow("points") << "-3pt" << -3.0;
    // 2.54 * 10 * 72 / 25.4.
    QTest::newRow("centimeters") << "2.54cm" << 72.0;
    QTest::newRow("blank before the unit") << "25.4 mm" << 72.0;
    QTest::newRow("inch") << "1inch" << 72.0;
    QTest::newRow("pica") << "1pc" << 12.0;
    // Pixels in documents are 96 to the inch, whatever factor a VyUnit has.
    QTest::newRow("pixels") << "96px" << 72.0;
    // All of these must fail and return 7, the default that parseValue() passes in. The exponent
    // overflows, "pt" has no number, and "nan" and "infpt" parse but are not finite.
    for (const char *text : {"", "50%", "3em", "nan", "infpt", "1e999pt", "pt", "1,5cm"})
        QTest::newRow(text) << text << 7.0;
}

void VyUnitTest::parseValue()
{
    QFETCH(QString, text);
    QFETCH(double, points);
    // Compares with a relative tolerance, since the conversions may miss 72 by a rounding error.
    // That does not work for an expected 0, which no row has.
    QVERIFY(qFuzzyCompare(VyUnit::parseValue(text, 7), points));
}

void VyUnitTest::userValues()
{
    QCOMPARE(VyUnit(VyUnit::Centimeter).toUserValue(72), 2.54);
    // Two pixels to a point, so 10 points are 20 pixels.
    QCOMPARE(VyUnit(VyUnit::Pixel, 2).toUserValue(10), 20.0);
    bool ok = true;
    QVERIFY(VyUnit::fromSymbol("cm", &ok) == VyUnit(VyUnit::Centimeter));
    QVERIFY(ok);
    // `ok` is still true from the call before, so a false can only have been set by this one.
    VyUnit::fromSymbol("ell", &ok);
    QVERIFY(!ok);
}

void VyUnitTest::positionsInTheList()
{
    const int count = VyUnit::listOfUnitNameForUi().size();
    QCOMPARE(VyUnit::listOfUnitNameForUi(VyUnit::HidePixel).size(), count - 1);
    // Each position must lead to a unit that reports the same position, which fails if a type
    // occurs twice or is missing from the table.
    for (int i = 0; i < count; ++i)
        QCOMPARE(VyUnit::fromListForUi(i).indexInListForUi(), i);
    QCOMPARE(VyUnit::fromListForUi(count - 1).type(), VyUnit::Pixel);
}

void VyUnitTest::paperSizes()
{
    const QStringList names = VyPageFormat::pageFormatNames();
    QCOMPARE(VyPageFormat::localizedPageFormatNames().size(), names.size());
    for (int i = 0; i < names.size(); ++i) {
        // The names must be in the order of the enum's numbers, because the position in the list
        // is used as the format.
        const auto format = VyPageFormat::Format(i);
        QVERIFY(VyPageFormat::width(format) > 0 && VyPageFormat::height(format) > 0);
        QCOMPARE(VyPageFormat::formatFromString(names[i]), format);
    }
    // Landscape swaps the sides of A4, 210 by 297 millimeters.
    QCOMPARE(VyPageFormat::width(VyPageFormat::A4, VyPageFormat::Landscape), 297.0);
    QCOMPARE(VyPageFormat::formatFromString("Letter"), VyPageFormat::Letter);
    QCOMPARE(VyPageFormat::formatFromString("Foolscap"), VyPageFormat::defaultFormat());
}

void VyUnitTest::pageLayoutSurvives()
{
    VyPageLayout layout;
    layout.format = VyPageFormat::A5;
    layout.orientation = VyPageFormat::Landscape;
    // The layout is in points, so the 210 millimeters become about 595.28.
    layout.width = VyUnit(VyUnit::Millimeter).fromUserValue(210);
    layout.height = VyUnit(VyUnit::Millimeter).fromUserValue(148);
    // Zero must not be mistaken for a margin that is absent, and the long fraction below must
    // survive being written as text.
    layout.leftMargin = 0;
    layout.topMargin = 12.345678;

    VyGenStyles styles;
    styles.insert(layout.saveOdf());
    QBuffer buffer;
    const std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&buffer, "office:document-styles"));
    styles.saveOdfStyles(VyGenStyles::StylesAutomaticStyles, writer.get());
    // Closes the root element that createOasisXmlWriter() opened; without this the markup would
    // not be well-formed and could not be read back.
    writer->endElement();
    VyXmlDocument document;
    QVERIFY(document.setContent(buffer.data()));
    VyPageLayout read;
    // Makes sure that a default layout differs, or the comparison after loading would prove
    // nothing.
    QVERIFY(read != layout);
    // From the root to the automatic styles, and from there to the one layout inserted above.
    read.loadOdf(document.documentElement().firstChildElement().firstChildElement());
    QVERIFY(read == layout);
    // A null element must leave the values as they are.
    read.loadOdf(VyXmlElement());
    QVERIFY(read == layout);
}

QTEST_GUILESS_MAIN(VyUnitTest)
#include "VyUnitTest.moc"
