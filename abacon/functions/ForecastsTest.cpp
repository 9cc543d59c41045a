// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"
#include "Formula.h"
#include "Map.h"
#include "OdfFormula.h"
#include "Sheet.h"
#include "Value.h"
#include "ValueConverter.h"

#include <QTest>

using namespace Orvanta::Abacon;

/**
 * Forecasts of series of which the future is known, and of what people give the functions by mistake.
 */
class ForecastsTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    // Qt Test runs this once before the test functions, so all rows share one filled sheet and
    // mustn't change it.
    void initTestCase();
    // Qt Test pairs this with results() by its name and runs that once for each row added here.
    void results_data();
    void results();
    void namesInFiles();

private:
    // Writes the contents downwards from row 1 of a column.
    void fill(int column, const QStringList &contents);

    Map m_map{nullptr, 1};
    // Null until initTestCase has added the sheet to the map.
    Sheet *m_sheet = nullptr;
};

// A formula without its equals sign, and the text that its result must be shown as, be it a
// number, a truth value or an error.
struct Result {
    const char *formula;
    const char *text;
};

// clang-format off
static const Result results[] = {
    // A line plus a season in B, at the times in A
    {"FORECAST.ETS.ADD(18;B1:B16;A1:A16)", "43"},
    {"FORECAST.ETS.ADD(1000018;B1:B16;A1:A16)", "2000043"},
    {"FORECAST.ETS.ADD(17.5;B1:B16;A1:A16)", "44"},
    {"FORECAST.ETS.ADD(16.5;B1:B16;A1:A16)", "43.5"},
    {"FORECAST.ETS.ADD(2.5;B1:B16;A1:A16)", "10.5"},
    {"FORECAST.ETS.ADD(18;B1:B16;A1:A16;4;;)", "43"},
    {"FORECAST.ETS.ADD(18;B1:B8;A1:A8)", "43"},
    {"FORECAST.ETS.SEASONALITY(B1:B16;A1:A16)", "4"},
    {"FORECAST.ETS.PI.ADD(18;B1:B16;A1:A16)<1E-9", "TRUE"},
    {"FORECAST.ETS.STAT.ADD(B1:B16;A1:A16;1)", "0"},
    {"FORECAST.ETS.STAT.ADD(B1:B16;A1:A16;7)<1E-9", "TRUE"},
    {"FORECAST.ETS.STAT.ADD(B1:B16;A1:A16;8)", "1"},
    {"FORECAST.ETS.STAT.ADD(B1:B16;A1:A16;9;3)", "3"},
    {"FORECAST.ETS.ADD(20;A1:A16;A1:A16;0)", "20"},
    {"FORECAST.ETS.SEASONALITY(A1:A16;A1:A16)", "1"},

    // A line times a season in C, below zero in D
    {"FORECAST.ETS.MULT(18;C1:C16;A1:A16;4)", "39.6"},
    {"FORECAST.ETS.MULT(18;D1:D16;A1:A16;4)", "-39.6"},
    {"FORECAST.ETS.PI.MULT(18;C1:C16;A1:A16;;4)<1E-9", "TRUE"},

    // The values of B backwards in E and F, with the ends of quarters in G and H
    {"FORECAST.ETS.ADD(18;F1:F16;E1:E16)", "43"},
    {"FORECAST.ETS.ADD(DATE(2024;6;30);B1:B16;G1:G16)", "43"},
    {"FORECAST.ETS.STAT.ADD(B1:B16;G1:G16;8)", "3"},

    // Missing and repeated times in I, with values on a line in J
    {"FORECAST.ETS.ADD(4;J1:J13;I1:I13;0)", "35"},
    {"FORECAST.ETS.ADD(5;J1:J13;I1:I13;0)", "35"},
    {"FORECAST.ETS.ADD(4;J1:J13;I1:I13;0;0)", "0"},
    {"FORECAST.ETS.ADD(12;J1:J13;I1:I13;0;1;1)", "130"},
    {"FORECAST.ETS.ADD(12;J1:J13;I1:I13;0;1;2)", "3"},
    {"FORECAST.ETS.ADD(12;J1:J13;I1:I13;0;1;4)", "150"},
    {"FORECAST.ETS.ADD(12;J1:J13;I1:I13;0;1;5)", "120"},
    {"FORECAST.ETS.ADD(12;J1:J13;I1:I13;0;1;6)", "120"},
    {"FORECAST.ETS.ADD(12;J1:J13;I1:I13;0;1;7)", "390"},

    // Quarters with chance in them in K, at the times in L
    {"FORECAST.ETS.SEASONALITY(K1:K24;L1:L24)", "4"},
    {"ABS(FORECAST.ETS.ADD(29;K1:K24;L1:L24)-66.6)<1", "TRUE"},
    {"ABS(FORECAST.ETS.MULT(29;K1:K24;L1:L24)-67.5)<1", "TRUE"},
    {"FORECAST.ETS.PI.ADD(25;K1:K24;L1:L24;0)", "0"},
    {"ROUND(FORECAST.ETS.PI.ADD(25;K1:K24;L1:L24)/FORECAST.ETS.STAT.ADD(K1:K24;L1:L24;7);6)", "1.959964"},
    {"FORECAST.ETS.PI.ADD(30;K1:K24;L1:L24)>FORECAST.ETS.PI.ADD(25;K1:K24;L1:L24)", "TRUE"},
    {"FORECAST.ETS.PI.MULT(30;K1:K24;L1:L24)>FORECAST.ETS.PI.MULT(25;K1:K24;L1:L24)", "TRUE"},

    // Names that files have
    {"COM.MICROSOFT.FORECAST.ETS(18;B1:B16;A1:A16)", "43"},
    {"_xlfn.FORECAST.ETS(18;B1:B16;A1:A16)", "43"},
    {"_xlfn.FORECAST.ETS.CONFINT(18;B1:B16;A1:A16;0)", "0"},
    {"_xlfn.FORECAST.ETS.SEASONALITY(B1:B16;A1:A16)", "4"},
    {"_xlfn.FORECAST.ETS.STAT(B1:B16;A1:A16;9)", "4"},
    {"ORG.LIBREOFFICE.FORECAST.ETS.MULT(18;C1:C16;A1:A16;4)", "39.6"},

    // Mistakes
    {"FORECAST.ETS.ADD(0;B1:B16;A1:A16)", "#NUM!"},
    {"FORECAST.ETS.ADD(18;B1:B16;A1:A16;2.5)", "#NUM!"},
    {"FORECAST.ETS.ADD(18;B1:B16;A1:A16;-1)", "#NUM!"},
    {"FORECAST.ETS.ADD(18;B1:B16;A1:A16;9)", "#VALUE!"},
    {"FORECAST.ETS.ADD(18;B1:B16;A1:A16;4;2)", "#VALUE!"},
    {"FORECAST.ETS.ADD(18;B1:B16;A1:A16;4;1;8)", "#VALUE!"},
    {"FORECAST.ETS.ADD(18;B1:B16;A1:A15)", "#VALUE!"},
    {"FORECAST.ETS.ADD(18;B1:B17;A1:A17)", "#VALUE!"},
    {"FORECAST.ETS.ADD(18;B1;A1)", "#NUM!"},
    {"FORECAST.ETS.ADD(18;A1:A16;C1:C16)", "#VALUE!"},
    {"FORECAST.ETS.ADD(1/0;B1:B16;A1:A16)", "#DIV/0!"},
    {"FORECAST.ETS.PI.ADD(8;B1:B16;A1:A16)", "#NUM!"},
    {"FORECAST.ETS.PI.ADD(18;B1:B16;A1:A16;1.5)", "#VALUE!"},
    {"FORECAST.ETS.STAT.ADD(B1:B16;A1:A16;10)", "#VALUE!"},
};
// clang-format on

void ForecastsTest::fill(int column, const QStringList &contents)
{
    // The contents go through the parsing of user input, so the strings become numbers; rows count
    // from 1.
    for (int i = 0; i < contents.count(); ++i)
        Cell(m_sheet, column, i + 1).parseUserInput(contents[i]);
}

// Fills columns A to L with series that the formulas above refer to by cell, so moving or
// lengthening one changes what the rows test. The rows for B1:B17 and A1:A17, for instance, need
// row 17 to be empty.
void ForecastsTest::initTestCase()
{
    m_sheet = m_map.addNewSheet();
    // Four whole seasons of four. Time 18, which many rows ask for, lies beyond the data, while
    // the formulas below still tell its value.
    constexpr int count = 16;
    // These sum to zero and the factors average 1, so the seasons don't shift the line itself.
    const double added[] = {3.0, -1.0, -4.0, 2.0};
    const double factors[] = {1.2, 0.9, 0.6, 1.3};
    for (int i = 0; i < count; ++i) {
        // Time t has i = t - 1, so 18 is on the line at 10 + 2 * 17 = 44. As 17 % 4 = 1, the
        // expected forecasts are 44 - 1 = 43 and 44 * 0.9 = 39.6.
        const double line = 10.0 + 2.0 * i;
        // Takes a row counted from zero, unlike the column. Columns 5 and 6 are written from the
        // bottom up, which makes their times descend and tests the sorting.
        const auto set = [&](int column, int row, const Value &value) { Cell(m_sheet, column, row + 1).setValue(value); };
        set(1, i, Value(i + 1));
        set(2, i, Value(line + added[i % 4]));
        set(3, i, Value(line * factors[i % 4]));
        set(4, i, Value(-line * factors[i % 4]));
        set(5, count - 1 - i, Value(i + 1));
        set(6, count - 1 - i, Value(line + added[i % 4]));
        // Starting on the first of a month keeps addMonths from shortening the day; the last day
        // is put in afterwards. The quarters thus end on days 31, 30, 30 and 31, and i = 17 would
        // be 30 June 2024, the date that a row expects 43 for.
        const QDate month = QDate(2020, 3, 1).addMonths(3 * i);
        set(7, i, Value(QDate(month.year(), month.month(), month.daysInMonth()), m_map.calculationSettings()));
    }
    // Times 4 and 5 are missing and 12 occurs three times. Each time belongs to the value in the
    // same row of the next column, so both lists need the same length.
    fill(9, QString("1 2 3 6 7 8 9 10 11 12 12 12 13").split(' '));
    // Around the gap stand 20 and 50, hence the 35 expected at times 4 and 5. Time 12 has 120, 120
    // and 150: average 130, median 120, sum 390, count 3.
    fill(10, QString("10 20 20 50 70 80 90 100 110 120 120 150 130").split(' '));
    // Every fourth value is clearly lower, which gives the season of 4, but the rest is irregular.
    // The rows therefore allow a tolerance or compare results with each other.
    fill(11, QString("52.94 55.81 53.97 39.98 54.27 57.09 57.31 42.72 58.24 59.55 58.59 44.49 "
                     "57.53 62.16 60.71 46.8 59.51 61.56 61.31 47.83 63.51 65.25 64.72 49.66")
                 .split(' '));
    // Column A ends at 16, so these 24 values need times of their own.
    fill(12, QString("1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 21 22 23 24").split(' '));
}

void ForecastsTest::results_data()
{
    // The names of the columns must match those that results() fetches.
    QTest::addColumn<QString>("formula");
    QTest::addColumn<QString>("text");
    // The qualified name means the array; inside the class the plain one is the test function.
    // Each row is named after its formula, so a failure shows which one it was.
    for (const Result &result : ::results)
        QTest::newRow(result.formula) << result.formula << result.text;
}

void ForecastsTest::results()
{
    QFETCH(QString, formula);
    // The formula is placed at column 20, row 40, away from all filled cells, so that no range
    // includes its own cell.
    Formula compiled(m_sheet, Cell(m_sheet, 20, 40));
    compiled.setExpression('=' + formula);
    // Comparing the shown text lets numbers, truth values and errors share one check. Deviations
    // that should be nearly zero are compared with 1E-9 inside the formula instead.
    QTEST(m_map.converter()->toPlainText(compiled.eval()), "text");
}

// Checks the way into files, where the names are translated without evaluating anything; the way
// back is covered by the rows with names that files have. The short FORECAST.ETS must end up under
// the same name as FORECAST.ETS.ADD.
void ForecastsTest::namesInFiles()
{
    QCOMPARE(Odf::encodeFormula("=FORECAST.ETS.ADD(1;2;3)"), QString("=COM.MICROSOFT.FORECAST.ETS(1;2;3)"));
    QCOMPARE(Odf::encodeFormula("=FORECAST.ETS(1;2;3)"), QString("=COM.MICROSOFT.FORECAST.ETS(1;2;3)"));
    QCOMPARE(Odf::encodeFormula("=FORECAST.ETS.STAT.MULT(1;2;3)"), QString("=ORG.LIBREOFFICE.FORECAST.ETS.STAT.MULT(1;2;3)"));
}

// Supplies main(). The moc file has to be included after it or at least after the class, since a
// Q_OBJECT class declared in a source file needs its generated code there.
QTEST_MAIN(ForecastsTest)
#include "ForecastsTest.moc"
