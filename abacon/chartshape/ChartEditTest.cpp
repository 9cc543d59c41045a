// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartEdit.h"

#include <QtTest>

/// A chart as other programs write it, with much that we know nothing of.
static const QByteArray foreign = "<?xml version='1.0'?>\n<office:document-content xmlns:office='urn:oasis:names:tc:opendocument:xmlns:office:1.0'"
                                  " xmlns:chart='urn:oasis:names:tc:opendocument:xmlns:chart:1.0' xmlns:table='urn:oasis:names:tc:opendocument:xmlns:table:1.0'"
                                  " xmlns:text='urn:oasis:names:tc:opendocument:xmlns:text:1.0' xmlns:svg='urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0'"
                                  " xmlns:own='urn:own' own:version='7'><office:automatic-styles/><office:body><office:chart>"
                                  "<chart:chart chart:class='chart:bar' own:mood='good'><chart:title svg:x='1cm'><text:p>Sales</text:p></chart:title>"
                                  "<chart:legend chart:legend-position='end' own:shadow='deep'/><chart:plot-area><chart:axis chart:dimension='x'>"
                                  "<chart:categories table:cell-range-address='S.A2:S.A4'/></chart:axis><chart:axis chart:dimension='y'/>"
                                  "<chart:series chart:values-cell-range-address='S.B2:S.B4' chart:label-cell-address='S.B1' own:error='5'/>"
                                  "<chart:wall/></chart:plot-area></chart:chart></office:chart></office:body></office:document-content>";

// Checks that edits of a chart change what was asked for and keep the rest, mostly by editing the
// same sample document and reading it back. The sample has single quotes and attributes in a
// namespace of its own, so a document that was needlessly written anew, or lost something, shows
// up in the comparison.
class ChartEditTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void nothingChangesByItself();
    void onlyWhatIsChosenChanges();
    void editedManyTimes();
    void kindsShowTheSameCells();
    void typedNameStaysWithItsCells();
    void cellsThatAreGone();
    void cellsTakenAlong();
};

// Setting the design that was just read must write nothing. The sample's single quotes make the
// comparison strict, as the writer uses double ones.
void ChartEditTest::nothingChangesByItself()
{
    ChartEdit edit(foreign);
    QCOMPARE(edit.content(), foreign);
    edit.setDesign(edit.design());
    QCOMPARE(edit.content(), foreign);
    QCOMPARE(edit.design(), (ChartDesign{"bar", "Sales", "end"}));
}

void ChartEditTest::onlyWhatIsChosenChanges()
{
    ChartEdit edit(foreign);
    edit.setDesign({"bar", "Costs", "end"});
    // The edited text is already in the writer's form, so swapping the one word gives exactly what
    // the way back to "Sales" has to produce.
    QByteArray expected = ChartEdit(edit.content()).content();
    expected.replace("Costs", "Sales");
    ChartEdit back(edit.content());
    back.setDesign({"bar", "Sales", "end"});
    QCOMPARE(back.content(), expected);
    // Double quotes here, as this text has gone through the writer. The place of the title is
    // among the parts because new words must not reset it.
    for (const char *part : {"mood=\"good\"", "shadow=\"deep\"", "error=\"5\"", "version=\"7\"", "svg:x=\"1cm\""})
        QVERIFY2(edit.content().contains(part), part);
}

/// Each time from the text of the time before.
void ChartEditTest::editedManyTimes()
{
    QByteArray content = foreign;
    for (int i = 0; i < 20; ++i) {
        ChartEdit edit(content);
        // Moves the categories down by one row: S.A2:S.A4 to S.A3:S.A5 at first, S.A21:S.A23 to
        // S.A22:S.A24 in the last round. A round that failed would leave an address that no later
        // key matches, so the end result covers all twenty.
        edit.moveRanges({{"S.A" + QString::number(i + 2) + ":S.A" + QString::number(i + 4), "S.A" + QString::number(i + 3) + ":S.A" + QString::number(i + 5)}});
        // Switches between line and circle each time and drops the legend in every third round, so
        // it is also created anew many times.
        edit.setDesign({i % 2 ? "line" : "circle", QString::number(i), i % 3 ? "end" : ""});
        content = edit.content();
    }
    const ChartSource source = ChartEdit(content).source();
    QCOMPARE(source.categories, QString("S.A22:S.A24"));
    QCOMPARE(source.lines.size(), 1);
    QCOMPARE(source.lines[0].name, QString("S.B1"));
}

void ChartEditTest::kindsShowTheSameCells()
{
    const ChartSource source{"S.A2:S.A4", {{"S.B2:S.B4", "S.B1"}, {"S.C2:S.C4", "S.C1"}, {"S.D2:S.D4", "S.D1"}, {"S.E2:S.E4", "S.E1"}}};
    ChartEdit edit(foreign);
    // The sample has one series, so three are created here and have to find their place between
    // the axes and the wall.
    QVERIFY(edit.setSource(source));
    // An empty source is refused, and the loop below would notice if it had removed the series all
    // the same.
    QVERIFY(!edit.setSource({}));
    for (const char *kind : {"line", "scatter", "bubble", "area", "stock", "circle", "bubble", "ring", "bar"}) {
        edit.setDesign({kind, "Sales", "end"});
        const ChartSource present = edit.source();
        QCOMPARE(present.categories, source.categories);
        QCOMPARE(present.lines.size(), 4);
        // Compares the cells but not the names, since every second line becomes the sizes of
        // bubbles, which carry no name.
        for (int i = 0; i < 4; ++i)
            QCOMPARE(present.lines[i].values, source.lines[i].values);
        // Four lines make two bubble series. The kind is wrapped in a QByteArray because comparing
        // the bare pointers would not compare the text.
        QCOMPARE(edit.content().count("<chart:series"), QByteArray(kind) == "bubble" ? 2 : 4);
        // The order of the elements is checked by position: last axis, then all series, then the
        // wall.
        QVERIFY(edit.content().lastIndexOf("<chart:axis") < edit.content().indexOf("<chart:series"));
        QVERIFY(edit.content().lastIndexOf("<chart:series") < edit.content().indexOf("<chart:wall"));
    }
}

void ChartEditTest::typedNameStaysWithItsCells()
{
    const QByteArray typed = QByteArray(foreign).replace("chart:label-cell-address='S.B1'",
                                                         "loext:label-string='\"Sum\"' xmlns:loext='urn:org:documentfoundation:names:experimental:office:xmlns:loext:1.0'");
    // Starts from a fresh document each time, so the three cases do not influence each other.
    const auto keeps = [&](const ChartSource::Line &line) {
        ChartEdit edit(typed);
        edit.setSource({"S.A2:S.A4", {line}});
        return edit.content().contains("label-string");
    };
    // The same cells without a label keep the typed name; a label address replaces it, and other
    // cells make it meaningless.
    QVERIFY(keeps({"S.B2:S.B4", ""}));
    QVERIFY(!keeps({"S.B2:S.B4", "S.B1"}));
    QVERIFY(!keeps({"S.C2:S.C4", ""}));
}

void ChartEditTest::cellsThatAreGone()
{
    ChartEdit edit(foreign);
    // An empty new address stands for deleted cells. Categories and name go, but the series stays
    // as long as it has values, until the second call takes those as well.
    edit.moveRanges({{"S.A2:S.A4", QString()}, {"S.B1", QString()}});
    QVERIFY(edit.source().categories.isEmpty());
    QCOMPARE(edit.source().lines.size(), 1);
    QVERIFY(edit.source().lines[0].name.isEmpty());
    edit.moveRanges({{"S.B2:S.B4", QString()}});
    QVERIFY(edit.source().lines.isEmpty());
}

void ChartEditTest::cellsTakenAlong()
{
    ChartEdit edit(foreign);
    // Plays the workbook: the name and the categories are the same for both roles, while the
    // values differ between number and displayed text and have a gap in the middle.
    edit.takeCellsAlong([](const QString &address, Qt::ItemDataRole role) -> QVector<QVariant> {
        if (address == "S.B1")
            return {"North & South"};
        if (address == "S.A2:S.A4")
            return {"a", "b", "c"};
        return role == Qt::EditRole ? QVector<QVariant>{1.5, QVariant(), 3.0} : QVector<QVariant>{"1,50", "", "3,00"};
    });
    const QByteArray content = edit.content();
    // Three cells below a head row lie in rows 2 to 4. Categories take column A and the only
    // series column B, with its name in B1.
    QCOMPARE(edit.source().categories, QString("local-table.$A$2:.$A$4"));
    QCOMPARE(edit.source().lines[0].values, QString("local-table.$B$2:.$B$4"));
    QCOMPARE(edit.source().lines[0].name, QString("local-table.$B$1"));
    // The value has to be there both as the number 1.5 and as the text "1,50", and the ampersand
    // in the name must be escaped.
    for (const char *part : {"North &amp; South", "office:value=\"1.5\"", ">b<", "1,50", "table-header-columns", "xlink:href=\".\""})
        QVERIFY2(content.contains(part), part);
}

// Runs with a QCoreApplication only, so tests added here must do without windows.
QTEST_GUILESS_MAIN(ChartEditTest)
#include "ChartEditTest.moc"
