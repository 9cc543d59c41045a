// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Map.h"
#include "NamedAreaManager.h"
#include "Region.h"
#include "Sheet.h"

#include <QTest>

using namespace Orvanta::Abacon;

// Checks how regions are built, combined and written as text, in formula notation and in ODF
// notation. A slot whose name ends in _data fills a table, and Qt Test then runs the slot of the
// same name without that ending once per row, where QFETCH and QTEST read the columns by name. The
// set operations and the ODF conversions get by without a map, while the parsing slots set up a
// new Map for each row, so that rows can't influence one another.
class RegionTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void add_data();
    void add();
    void intersect();
    void toggle();
    void unite();
    void text_data();
    void text();
    void refusedText_data();
    void refusedText();
    void odf_data();
    void odf();
};

void RegionTest::add_data()
{
    QTest::addColumn<QStringList>("parts");
    QTest::addColumn<QString>("region");

    QTest::newRow("a covered cell is not added") << QStringList{"A1:B2", "A1"} << "A1:B2";
    // A1 goes when A1:B2 arrives, and the new range is put at the end, so C5 comes first in the
    // name.
    QTest::newRow("a range absorbs what it covers") << QStringList{"A1", "C5", "A1:B2"} << "C5;A1:B2";
    QTest::newRow("ranges that overlap both stay") << QStringList{"A1:B2", "B2:C3"} << "A1:B2;B2:C3";
}

void RegionTest::add()
{
    QFETCH(QStringList, parts);
    Region region;
    for (const QString &part : parts)
        region.add(Region(part));
    QTEST(region.name(), "region");
}

void RegionTest::intersect()
{
    // A1:C3 shares B3:C3 and C1 with the second region, B2:D9 shares B3:D4, and F1 shares nothing.
    // B3:C3 lies within B3:D4, so two parts remain.
    const Region common = Region("A1:C3;B2:D9;F1").intersected(Region("B3:E4;C1;B1048576"));
    QCOMPARE(common, Region("C1;B3:D4"));
    QVERIFY(Region("A1:XFD1048576").intersected(Region("A:B;5:6")).contains(QPoint(2, 1048576)));
}

void RegionTest::toggle()
{
    Region region("A1:C3");
    // Taking B2 out of the block leaves eight cells in four parts. The names are compared as text,
    // so the order of the parts counts, too.
    region.eor(QPoint(2, 2));
    QCOMPARE(region.name(), QString("A3:C3;C2;A2;A1:C1"));
    region.eor(QPoint(2, 2));
    QVERIFY(region.contains(QPoint(2, 2)));
}

void RegionTest::unite()
{
    // 400 single cells come from the bottom up and right before left, then D4 twice. One block and
    // a single D4 must come out.
    QVector<Region> cells;
    for (int row = 200; row > 0; --row) {
        cells.append(Region(2, row));
        cells.append(Region(1, row));
    }
    cells.append(Region("D4"));
    cells.append(Region("D4"));
    QCOMPARE(Region::united(cells).name(), QString("A1:B200;D4"));
}

void RegionTest::text_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("name");

    QTest::newRow("cell") << "B2" << "B2";
    // Row 2 becomes the top, and its dollar sign moves along with it.
    QTest::newRow("dollar signs") << "$a10:B$2" << "$A$2:B10";
    QTest::newRow("last cell") << "AVLG1048576" << "AVLG1048576";
    QTest::newRow("list over sheets") << "Plain!A1;B2" << "A1;B2";
    QTest::newRow("sheet in another case") << "PLAIN!A1" << "A1";
    QTest::newRow("blank in the sheet name") << "'My Sheet'!B2" << "'My Sheet'!B2";
    QTest::newRow("apostrophe in the sheet name") << "'It''s'!B2:C3" << "'It''s'!B2:C3";
    QTest::newRow("apostrophe without quotes, as older files have it") << "It''s!B2" << "'It''s'!B2";
    QTest::newRow("operator in the sheet name") << "'P&L'!A1" << "'P&L'!A1";
    QTest::newRow("separators in the sheet name") << "'a;b:c!d'!A1:A2;B1" << "'a;b:c!d'!A1:A2;B1";
    QTest::newRow("number as sheet name") << "'2024'!A1" << "'2024'!A1";
    QTest::newRow("whole columns") << "$B:C" << "$B1:C1048576";
    QTest::newRow("whole rows") << "2:$3" << "A2:AVLG$3";
    // The span follows the order in which text() adds the sheets. It consists of ranges, hence
    // B5:B5 instead of B5.
    QTest::newRow("from sheet to sheet") << "Plain!B5:'It''s'!B5" << "B5:B5;'My Sheet'!B5:B5;'It''s'!B5:B5";
    QTest::newRow("from the own sheet to another") << "B5:'My Sheet'!B5" << "B5:B5;'My Sheet'!B5:B5";
    QTest::newRow("named area") << "Prices" << "'My Sheet'!A1:B3";
    QTest::newRow("a missing sheet ends it") << "A1;Nowhere!B1;C3" << "A1";
}

void RegionTest::text()
{
    Map map(nullptr, 1);
    for (const char *name : {"Plain", "My Sheet", "It's", "P&L", "a;b:c!d", "2024"})
        map.addNewSheet(name);
    Sheet *const plain = map.findSheet("Plain");
    map.namedAreaManager()->insert(Region(QRect(1, 1, 2, 3), map.findSheet("My Sheet")), "Prices");

    QFETCH(QString, text);
    QFETCH(QString, name);
    const Region region(text, &map, plain);
    QVERIFY(region.isValid());
    QCOMPARE(region.name(plain), name);
    // Without an origin sheet the name states the sheet of each part, so it must lead back to the
    // same region with no fallback sheet given.
    QCOMPARE(Region(region.name(), &map), region);
}

void RegionTest::refusedText_data()
{
    QTest::addColumn<QString>("text");
    // Among these are labels without a row or column, rows outside 1 to 1048576, ranges with one
    // bad corner and sheets that the map doesn't have.
    for (const char *text : {"A0", "A", "1", "A1B", "$", "A:1", "A1:A", "A1:A0", "Nowhere.A1:A3", "Nowhere!A1", "Budget2024", "A1048577", "A1:A1048577", "#REF!", ""})
        QTest::newRow(text) << text;
}

void RegionTest::refusedText()
{
    Map map(nullptr, 1);
    QFETCH(QString, text);
    QVERIFY(!Region(text, &map).isValid());
}

void RegionTest::odf_data()
{
    QTest::addColumn<QString>("odf");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("saved");

    QTest::newRow("cell") << ".A1" << "A1" << ".A1";
    QTest::newRow("absolute sheet") << "$Sheet1.$A$1:.$B$2" << "Sheet1!$A$1:$B$2" << "Sheet1.$A$1:Sheet1.$B$2";
    QTest::newRow("list: each part keeps its sheet") << "S.A1:S.B2 T.C3" << "S!A1:B2;T!C3" << "S.A1:S.B2 T.C3";
    QTest::newRow("quoted sheet") << "'It''s a.b'.A1" << "'It''s a.b'!A1" << "'It''s a.b'.A1";
    QTest::newRow("blanks within quotes") << "'a b'.A1 'c d'.A1" << "'a b'!A1;'c d'!A1" << "'a b'.A1 'c d'.A1";
    QTest::newRow("from sheet to sheet") << "Jan.B5:Dec.B5" << "Jan!B5:Dec!B5" << "Jan.B5:Dec.B5";
    QTest::newRow("whole column") << ".A:.$C" << "A:$C" << ".A:.$C";
    QTest::newRow("whole row") << ".1:.$1" << "1:$1" << ".1:.$1";
    QTest::newRow("all columns that we have") << "S.$1:S.$3" << "S!$1:$3" << "S.$1:S.$3";
    QTest::newRow("removed cell") << "Sheet1.#REF!#REF!" << "#REF!" << QString();
    QTest::newRow("another document") << "'file:///a b.ods'#$Sheet1.A1" << "'''file:///a b.ods''#Sheet1'!A1" << "'file:///a b.ods'#$Sheet1.A1";
    QTest::newRow("another document's quoted sheet")
        << "'file:///a.b.ods'#$'My Data'.$A$1:.$B$2" << "'''file:///a.b.ods''#My Data'!$A$1:$B$2" << "'file:///a.b.ods'#$'My Data'.$A$1:.$B$2";
}

void RegionTest::odf()
{
    QFETCH(QString, odf);
    QFETCH(QString, text);
    QFETCH(QString, saved);
    QCOMPARE(Region::loadOdf(odf), text);
    // A null string, as in the row for the removed cell, skips the way back.
    if (!saved.isNull())
        QCOMPARE(Region::saveOdf(text), saved);
}

QTEST_MAIN(RegionTest)
#include "RegionTest.moc"
