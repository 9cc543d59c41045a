// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"
#include "OdfTestDocument.h"
#include "RecalcManager.h"
#include "Style.h"
#include "Value.h"

#include <VyProgressUpdater.h>

#include <QRegularExpression>
#include <QTest>

using namespace Orvanta::Abacon;

namespace
{
// This counts repetitions of the whole set of rows, not rows: with the nine kinds below it gives
// 2700 rows. Only progressWhileCalculating takes it as a plain number of rows.
constexpr int many = 300; // more than enough rows for other threads to take part
// The last five cell styles each point by data-style-name to one of the formats N1 to N5. The
// cells in the rows below ask for these styles by name, so a renamed style has to be renamed there
// as well.
const QByteArray styles = "<style:style style:name='bold' style:family='table-cell'><style:text-properties fo:font-weight='bold'/></style:style>"
                          "<number:currency-style style:name='N1'><number:currency-symbol>€</number:currency-symbol><number:number number:decimal-places='2' number:min-integer-digits='1' number:grouping='true'/></number:currency-style>"
                          "<number:date-style style:name='N2'><number:day/><number:text>. </number:text><number:month number:textual='true'/><number:text> </number:text><number:year/></number:date-style>"
                          "<number:number-style style:name='N3'><number:number number:decimal-places='3' number:min-integer-digits='1'/><number:text> pieces</number:text></number:number-style>"
                          "<number:time-style style:name='N4'><number:hours/><number:text>:</number:text><number:minutes number:style='long'/></number:time-style>"
                          "<number:number-style style:name='N5'><number:fraction number:min-integer-digits='0' number:min-numerator-digits='1' number:min-denominator-digits='1'/></number:number-style>"
                          "<style:style style:name='money' style:family='table-cell' style:data-style-name='N1'/>"
                          "<style:style style:name='day' style:family='table-cell' style:data-style-name='N2'/>"
                          "<style:style style:name='pieces' style:family='table-cell' style:data-style-name='N3'/>"
                          "<style:style style:name='hour' style:family='table-cell' style:data-style-name='N4'/>"
                          "<style:style style:name='part' style:family='table-cell' style:data-style-name='N5'/>";
// Each entry is the inside of one table row and covers at most five columns, repeated cells
// included: the fourth has 1 + 1 + 3. A wider entry would need a longer column loop in
// cellsAreThoseOfShortSheets. The last entry has to stay empty, because the number of written rows
// is checked on that assumption.
const QByteArray rows[] = {
    "<table:table-cell office:value-type='float' office:value='12'><text:p>12</text:p></table:table-cell>"
    "<table:table-cell office:value-type='float' office:value='250.6841092442096'><text:p>250.7</text:p></table:table-cell>"
    "<table:table-cell office:value-type='string'><text:p>a  b</text:p></table:table-cell>",
    "<table:table-cell office:value-type='float' office:value='0'><text:p>Err:502</text:p></table:table-cell>"
    "<table:table-cell table:number-columns-repeated='2'/>"
    "<table:table-cell office:value-type='string'><text:p>one</text:p><text:p>two</text:p></table:table-cell>",
    "<table:table-cell table:formula='of:=1+1' office:value-type='float' office:value='2'><text:p>2</text:p></table:table-cell>"
    "<table:table-cell table:formula='of:=\"x\"' office:value-type='string' office:string-value='x'><text:p>x</text:p></table:table-cell>",
    "<table:table-cell office:value-type='percentage' office:value='0.125'><text:p>12.5%</text:p></table:table-cell>"
    "<table:table-cell office:value-type='date' office:date-value='2001-02-03'><text:p>3 Feb</text:p></table:table-cell>"
    "<table:table-cell table:number-columns-repeated='3' office:value-type='float' office:value='7'><text:p>7</text:p></table:table-cell>",
    "<table:table-cell office:value-type='string'><text:p>true</text:p></table:table-cell>"
    "<table:table-cell/><table:table-cell office:value-type='string'><text:p>007</text:p></table:table-cell>"
    "<table:table-cell office:value-type='float' office:value='1e-9'><text:p>0</text:p></table:table-cell>",
    "<table:table-cell table:style-name='bold' office:value-type='float' office:value='-0.5'><text:p>-0.5</text:p></table:table-cell>"
    "<table:table-cell table:style-name='bold'/>",
    "<table:table-cell table:style-name='money' office:value-type='currency' office:currency='EUR' office:value='-1234.5'><text:p>x</text:p></table:table-cell>"
    "<table:table-cell table:style-name='day' office:value-type='date' office:date-value='2001-02-03'><text:p>x</text:p></table:table-cell>"
    "<table:table-cell table:style-name='day' office:value-type='float' office:value='40000.5'><text:p>x</text:p></table:table-cell>"
    "<table:table-cell table:style-name='pieces' office:value-type='float' office:value='1.5'><text:p>x</text:p></table:table-cell>"
    "<table:table-cell table:style-name='hour' office:value-type='time' office:time-value='PT25H30M00S'><text:p>x</text:p></table:table-cell>",
    "<table:table-cell table:style-name='part' office:value-type='float' office:value='2.5'><text:p>x</text:p></table:table-cell>"
    "<table:table-cell table:style-name='money' office:value-type='float' office:value='7'><text:p>x</text:p></table:table-cell>"
    "<table:table-cell office:value-type='time' office:time-value='PT12H30M15S'><text:p>x</text:p></table:table-cell>"
    "<table:table-cell office:value-type='currency' office:value='3'><text:p>x</text:p></table:table-cell>"
    "<table:table-cell table:style-name='part' office:value-type='percentage' office:value='0.25'><text:p>x</text:p></table:table-cell>",
    "<table:table-cell table:number-columns-repeated='5'/>",
};
// Taken from the array, so that a new kind of row changes all expected counts with it. Now it is
// 9.
constexpr int kinds = std::size(rows);
}

/// Long sheets are read and written on several threads: nobody may see that.
class LongSheetTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    // QTest runs the private slots as tests, in the order of their declaration. A failed QVERIFY
    // or QCOMPARE leaves only the function it stands in, so a helper that used them could not end
    // the test that calls it.
    void cellsAreThoseOfShortSheets();
    void rowsWithTheSameCellsAreWrittenAlike();
    void typedFormulasComeBack();
    void stopped();
    void progressWhileCalculating();

private:
    static QByteArray rowsOfAllKinds(int repetitions);
    QStringList writtenFormulas(const char *file) const;
    QString file(int repetitions) const { return m_files.writeRows(rowsOfAllKinds(repetitions), styles); }

    // Shared by all tests of the class, so files that are saved under a fixed name, such as
    // "long.ods", need a different name in each test.
    OdfTestDocument m_files;
};

/// All kinds of rows one after the other, again and again, some of them in a group.
QByteArray LongSheetTest::rowsOfAllKinds(int repetitions)
{
    // The group encloses one repetition, the one with the index repetitions / 2. For 300 that is
    // index 150, thus rows 1351 to 1359. For a single repetition it is index 0, so the short sheet
    // lies in a group entirely. The group tags add no rows, so the numbering stays plain.
    QByteArray all;
    for (int i = 0; i < repetitions; ++i) {
        all += i == repetitions / 2 ? "<table:table-row-group>" : "";
        for (const QByteArray &row : rows)
            all += "<table:table-row>" + row + "</table:table-row>";
        all += i == repetitions / 2 ? "</table:table-row-group>" : "";
    }
    return all;
}

// The sheet with one repetition serves as the model: each cell of the long sheet must agree with
// the cell of the same kind there in value, format, input, shown text and boldness. Nothing here
// says what these should be, so a mistake made alike in both sheets doesn't show.
void LongSheetTest::cellsAreThoseOfShortSheets()
{
    DocBase shortBook, longBook;
    QVERIFY(shortBook.openFile(file(1)));
    QVERIFY(longBook.openFile(file(many)));
    for (int row = 1; row <= many * kinds; ++row) {
        for (int column = 1; column <= 5; ++column) {
            // Rows count from 1, hence the shift before and after the remainder. Row 1352 gives
            // 1351 % 9 + 1 = 2, the second kind, and row 2700 gives 9, the empty one.
            const Cell expected(shortBook.map()->sheet(0), column, (row - 1) % kinds + 1);
            const Cell cell(longBook.map()->sheet(0), column, row);
            QCOMPARE(cell.value(), expected.value());
            QCOMPARE(cell.value().format(), expected.value().format());
            QCOMPARE(cell.userInput(), expected.userInput());
            QCOMPARE(cell.displayText(), expected.displayText());
            QCOMPARE(cell.style().bold(), expected.style().bold());
        }
    }
}

// Rows of the same kind must be the same text in the saved file, down to the names of their
// styles, no matter where in the sheet they stand.
void LongSheetTest::rowsWithTheSameCellsAreWrittenAlike()
{
    DocBase book;
    QVERIFY(book.openFile(file(many)));
    QVERIFY(book.saveNativeFormat(m_files.path("long.ods")));
    const QString content = QString::fromUtf8(m_files.read(m_files.path("long.ods")));
    QStringList written;
    // The space or bracket after the name keeps row groups out, whose tag goes on with a hyphen.
    // The lazy match ends at the nearest closing tag. As the dot doesn't match line breaks, a row
    // is found only if it is written in one line and with a closing tag.
    static const QRegularExpression row("<table:table-row[ >].*?</table:table-row>");
    for (auto match = row.globalMatch(content); match.hasNext();)
        written += match.next().captured();
    // 300 * 9 - 1 = 2699. Empty rows between others still count; only the one at the very end is
    // not written.
    QCOMPARE(written.size(), many * kinds - 1); // the last one is empty
    // The first nine rows are the pattern, so comparing starts after them: row 1350 of the list is
    // held against row 0.
    for (int i = kinds; i < written.size(); ++i)
        QCOMPARE(written[i], written[i % kinds]);
}

// Formulas must come back exactly as typed, with the zero in "1.50", the "1E3" and the spaces
// around the semicolons, and must show the same results as in the workbook they were typed into.
// Saving what was reopened must then write the same formulas once more.
void LongSheetTest::typedFormulasComeBack()
{
    const char *const formulas[] = {"=A%1*2", "=A%1*%1.50+$A$1", "=A%1&\"%1\"", "=SUM(A$1:A%1)*1E3", "=IF(A%1 > %1 ; A:A ; 0)"};
    // Columns 2 to 6 stand for the five formulas, hence the shift by two. Every "%1" becomes the
    // row number, also inside numbers and strings: in row 12, column 3 gets "=A12*12.50+$A$1" and
    // column 4 gets "=A12&"12"".
    const auto typed = [&](int column, int row) { return QString(formulas[column - 2]).replace("%1", QString::number(row)); };
    constexpr int rows = 2500;
    DocBase book, reopened;
    Sheet *const sheet = book.map()->addNewSheet();
    for (int row = 1; row <= rows; ++row) {
        // Column A holds 0 to 6 in turn. As row % 7 is never greater than the row itself, the IF
        // formula always ends in its last branch, and A:A is only parsed and written.
        Cell(sheet, 1, row).parseUserInput(QString::number(row % 7));
        for (int column = 2; column <= 6; ++column)
            Cell(sheet, column, row).parseUserInput(typed(column, row));
    }
    book.map()->flushDamages();
    QVERIFY(book.saveNativeFormat(m_files.path("formulas.ods")));
    QVERIFY(reopened.openFile(m_files.path("formulas.ods")));
    for (int row = 1; row <= rows; ++row) {
        for (int column = 2; column <= 6; ++column) {
            QCOMPARE(Cell(reopened.map()->sheet(0), column, row).userInput(), typed(column, row));
            QCOMPARE(Cell(reopened.map()->sheet(0), column, row).displayText(), Cell(sheet, column, row).displayText());
        }
    }
    QVERIFY(reopened.saveNativeFormat(m_files.path("again.ods")));
    QCOMPARE(writtenFormulas("again.ods"), writtenFormulas("formulas.ods"));
}

QStringList LongSheetTest::writtenFormulas(const char *file) const
{
    const QString content = QString::fromUtf8(m_files.read(m_files.path(file)));
    QStringList formulas;
    // Quotes within the attribute are escaped in XML, so the next plain quote ends it. The matches
    // stay escaped and in the order of the file, which is enough for comparing two files.
    static const QRegularExpression formula("table:formula=\"[^\"]*\"");
    for (auto match = formula.globalMatch(content); match.hasNext();)
        formulas += match.next().captured();
    return formulas;
}

/// Whoever stops saving has the former file, and whoever stops opening gets no half of a workbook.
void LongSheetTest::stopped()
{
    const QString path = file(many);
    const auto contents = [&path] {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    };
    const QByteArray former = contents();
    DocBase book;
    QVERIFY(book.openFile(path));
    // Set by hand, so that the check after the stopped saving can tell whether the mark was kept.
    book.setModified(true);
    // Returning false asks to stop, here as soon as 1000 is reached, well before the 2700 rows of
    // the sheet are through.
    book.map()->setProgress([](qint64 done, qint64) { return done < 1000; });
    QVERIFY(!book.saveNativeFormat(path));
    QCOMPARE(book.errorMessage(), QString("USER_CANCELED"));
    QVERIFY(book.isModified());
    QVERIFY(contents() == former);
    // Without the callback the same workbook must save to the same path, so a stop may not leave
    // it unusable. The file written here is also the one opened next.
    book.map()->setProgress(nullptr);
    QVERIFY(book.saveNativeFormat(path));

    DocBase unwanted;
    VyProgressUpdater updater;
    // Opening is stopped through the updater's watch instead, which gets percentages and says no
    // from 30 on.
    updater.setWatch([](int percent) { return percent < 30; });
    unwanted.setProgressUpdater(&updater);
    QVERIFY(!unwanted.openFile(path));
    QCOMPARE(unwanted.errorMessage(), QString("USER_CANCELED"));
}

/// Formulas may come without results, and take longer than all else.
void LongSheetTest::progressWhileCalculating()
{
    QByteArray formulas;
    // The cells have a formula but no value, so their results can only come from calculating after
    // loading.
    for (int i = 0; i < many; ++i)
        formulas += "<table:table-row><table:table-cell table:formula='of:=1+" + QByteArray::number(i) + "'/></table:table-row>";
    DocBase book;
    VyProgressUpdater updater;
    QSet<int> shown;
    // Only percentages reported during the recalculation are collected, and as a set, so one that
    // is reported repeatedly counts once. At least six different ones are needed to pass.
    updater.setWatch([&](int percent) {
        if (book.map()->recalcManager()->isActive())
            shown.insert(percent);
        return true;
    });
    // This must come before opening, since Map::completeLoading asks the document for its updater
    // when it starts the recalculation.
    book.setProgressUpdater(&updater);
    QVERIFY(book.openFile(m_files.writeRows(formulas, styles)));
    QVERIFY2(shown.size() > 5, qPrintable(QString::number(shown.size())));
}

QTEST_GUILESS_MAIN(LongSheetTest)
#include "LongSheetTest.moc"
