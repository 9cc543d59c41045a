// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"
#include "CellStorage.h"
#include "Comment.h"
#include "OdfTestDocument.h"
#include "Region.h"
#include "RowFormatStorage.h"

#include <QtTest>

#include <functional>

using namespace Orvanta::Abacon;

class CommentFrameTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void afterEdits_data();
    void afterEdits();
    void fromRightToLeft();
};

using Edit = std::function<void(Sheet *)>;
Q_DECLARE_METATYPE(Edit)

/// B2 "ok" by Ann, hidden; C2 "ok" by Bob, shown 40 points below the cell's upper edge
void CommentFrameTest::afterEdits_data()
{
    QTest::addColumn<Edit>("edit");
    QTest::addColumn<QList<QByteArray>>("written");

    const QByteArray ann = "<dc:creator>Ann</dc:creator>", bob = "<dc:creator>Bob</dc:creator>", red = "<text:span text:style-name=\"";
    const QByteArray shown = "office:display=\"true\"";
    const auto row = [](const char *name, const Edit &edit, const QList<QByteArray> &written) { QTest::newRow(name) << edit << written; };
    row("untouched", [](Sheet *) { }, {ann, shown, "svg:y=\"60pt\"", bob, red});
    row("of two with the same text one goes", [](Sheet *sheet) { sheet->removeColumns(2, 1); }, {shown, "svg:y=\"60.000pt\"", bob, red});
    row("another text", [](Sheet *sheet) { Cell(sheet, 3, 2).setComment("ok!\nand more"); }, {ann, shown, bob, red, ">ok!<", red, ">and more<"});
    row("its cell moves down", [](Sheet *sheet) { sheet->insertRows(1, 10); }, {ann, shown, "svg:y=\"187.984pt\"", bob});
    row("copied cell", [](Sheet *sheet) { sheet->cellStorage()->setComment(Region(4, 4, sheet), sheet->cellStorage()->framedComment(3, 2)); }, {ann, shown, "svg:y=\"60pt\"", bob, shown, "svg:y=\"85.597pt\"", bob});
    row("new comment", [](Sheet *sheet) { Cell(sheet, 1, 2).setComment("ok"); }, {"<office:annotation><text:p>ok</text:p></office:annotation>", ann, bob});
}

void CommentFrameTest::afterEdits()
{
    const auto comment = [](const QByteArray &attributes, const char *author, const QByteArray &text) {
        return "<table:table-cell><office:annotation" + attributes + "><dc:creator>" + author + "</dc:creator><dc:date>2026-01-01T00:00:00</dc:date><text:p>"
            + text + "</text:p></office:annotation></table:table-cell>";
    };
    const OdfTestDocument files;
    DocBase doc;
    QVERIFY(doc.openFile(files.writeRows("<table:table-row table:style-name='ro'/><table:table-row table:style-name='ro'><table:table-cell/>" + comment("", "Ann", "ok")
                                             + comment(" office:display='true' svg:x='300pt' svg:y='60pt' svg:width='90pt' svg:height='30pt'", "Bob", "<text:span text:style-name='T'>ok</text:span>")
                                             + "</table:table-row><table:table-row table:number-rows-repeated='20' table:style-name='ro'/>",
                                         "<style:style style:name='ro' style:family='table-row'><style:table-row-properties style:row-height='0.178in'/></style:style>"
                                         "<style:style style:name='T' style:family='text'><style:text-properties fo:color='#ff0000'/></style:style>")));
    QFETCH(Edit, edit);
    edit(doc.map()->sheet(0));
    QVERIFY(doc.saveNativeFormat(files.path("saved.ods")));
    const QByteArray saved = files.read(files.path("saved.ods"));

    QFETCH(QList<QByteArray>, written);
    int place = saved.indexOf("<table:table ");
    for (const QByteArray &part : qAsConst(written)) {
        const int found = saved.indexOf(part, place);
        QVERIFY2(found >= 0, part + " is missing after\n" + saved.mid(place));
        place = found + 1;
    }
    QCOMPARE(saved.count("<office:annotation"), saved.count("<dc:creator>") + saved.count("<office:annotation><text:p>"));
}

/// Files count to the left there.
void CommentFrameTest::fromRightToLeft()
{
    const OdfTestDocument files;
    DocBase doc;
    QVERIFY(doc.openFile(files.write("<office:spreadsheet><table:table table:name='A' table:style-name='ta'><table:table-column table:style-name='co'"
                                     " table:number-columns-repeated='9'/><table:table-row><table:table-cell><office:annotation office:display='true'"
                                     " svg:x='-200pt' svg:y='0pt' svg:width='90pt' svg:height='30pt'><text:p>ok</text:p></office:annotation></table:table-cell>"
                                     "</table:table-row></table:table></office:spreadsheet>",
                                     "<style:style style:name='ta' style:family='table'><style:table-properties style:writing-mode='rl-tb'/></style:style>"
                                     "<style:style style:name='co' style:family='table-column'><style:table-column-properties style:column-width='54pt'/></style:style>")));
    Sheet *const sheet = doc.map()->sheet(0);
    const auto written = [&] {
        doc.saveNativeFormat(files.path("saved.ods"));
        return files.read(files.path("saved.ods"));
    };
    sheet->insertColumns(1, 1);
    const QByteArray place = "svg:x=\"" + QByteArray::number(-200 - sheet->columnPosition(2), 'f', 3) + "pt\"";
    QVERIFY2(written().contains(place), place + written());
}

QTEST_MAIN(CommentFrameTest)
#include "CommentFrameTest.moc"
