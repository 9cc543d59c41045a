// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"
#include "CellStorage.h"
#include "Database.h"
#include "DependencyManager.h"
#include "Formula.h"
#include "Function.h"
#include "FunctionRepository.h"
#include "Map.h"
#include "MovedCells.h"
#include "NamedAreaManager.h"
#include "NamedExpressions.h"
#include "RecalcManager.h"
#include "Region.h"
#include "Sheet.h"
#include "Value.h"
#include "ValueCalc.h"

#include <VyUndoCommand.h>
#include <VyXmlDocument.h>

#include <QRandomGenerator>
#include <QTest>

using namespace Orvanta::Abacon;

namespace
{
int calls = 0;

Value counted(QVector<Value> args, ValueCalc *, FuncExtra *)
{
    ++calls;
    return args.first();
}

Value chance(QVector<Value>, ValueCalc *, FuncExtra *)
{
    return Value(++calls);
}

/// The value of the cell above the formula: nobody can know from the formula that it is read.
Value above(QVector<Value>, ValueCalc *, FuncExtra *extra)
{
    return Cell(extra->sheet, extra->column, extra->row - 1).value();
}

Value rowOf(QVector<Value>, ValueCalc *, FuncExtra *extra)
{
    return Value(extra->ranges.first().row1);
}

Value total(QVector<Value> args, ValueCalc *calc, FuncExtra *)
{
    return calc->sum(args, false);
}
}

class RecalcManagerTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void init();
    void cleanup();
    void edits_data();
    void edits();
    void onlyDependents();
    void sumsOfNeighbours();
    void hundredsOfCells();
    void longResultTakenBack();
    void longChains_data();
    void longChains();
    void columnsLikeSingleFormulas();
    void volatileFormulas();
    void formulasOfFiles_data();
    void formulasOfFiles();
    void circleThatIsOpened();
    void arrayFormula();
    void dissolvedArray();
    void placesOfShiftedCells();
    void namedArea();
    void commonCells();
    void sheets();
    void sheetsInAnotherOrder();
    void cellsThatMoveUnderARange();
    void sheetsThatFewRead();
    void renamedSheet();
    void manualSheet();
    void stopped();
    void stoppedAnywhere();
    void moveCells();
    void editsWhilePreparing();
    void loading();
    void readParts();

private:
    void enter(const QString &input); // "A1=5;B1==A1"
    QString value(const QString &cell) const;
    Cell cell(const QString &name) const;

    Map *m_map = nullptr;
    Sheet *m_sheet = nullptr;
};

void RecalcManagerTest::initTestCase()
{
    const auto add = [](const char *name, FunctionPtr pointer) {
        const auto function = QSharedPointer<Function>::create(name, pointer);
        FunctionRepository::self()->add(function);
        return function;
    };
    add("ROW", rowOf)->setPlaceArguments(1);
    add("TESTCOUNTED", counted);
    const auto dynamic = add("TESTABOVE", above);
    dynamic->setParamCount(0);
    dynamic->setVolatile();
    const auto random = add("TESTCHANCE", chance);
    random->setParamCount(0);
    random->setChangesByItself();
    const auto sum = add("TESTTOTAL", total);
    sum->setParamCount(1, -1);
    sum->setAcceptArray();
}

void RecalcManagerTest::init()
{
    m_map = new Map(nullptr, 1);
    m_sheet = m_map->addNewSheet("Sheet1");
}

void RecalcManagerTest::cleanup()
{
    delete m_map;
}

Cell RecalcManagerTest::cell(const QString &name) const
{
    const Region region(name, m_map, m_sheet);
    return Cell(region.firstSheet(), region.firstRange().topLeft());
}

void RecalcManagerTest::enter(const QString &input)
{
    for (const QString &entry : input.split(' ')) {
        const int end = entry.indexOf('=');
        cell(entry.left(end)).parseUserInput(entry.mid(end + 1));
    }
    m_map->flushDamages();
}

QString RecalcManagerTest::value(const QString &name) const
{
    const Value value = cell(name).value();
    return value.isError() ? value.errorMessage() : value.asVariant().toString();
}

void RecalcManagerTest::edits_data()
{
    QTest::addColumn<QStringList>("edits"); // each is one step
    QTest::addColumn<QString>("results");

    QTest::newRow("chain, entered backwards") << QStringList{"C1==B1+1 B1==A1*2 A1=1", "A1=5"} << "B1=10 C1=11";
    QTest::newRow("order after a constant became a formula")
        << QStringList{"B1==A1+C1 C1==A1*2 A1=1", "A1==D1 D1=5", "A1=2", "A1==D1+1"} << "A1=6 B1=18 C1=12";
    QTest::newRow("blank result") << QStringList{"A1==B1"} << "A1=0";
    QTest::newRow("circle") << QStringList{"A1==B1 B1==A1"} << "A1=#CIRCLE! B1=#CIRCLE!";
    QTest::newRow("circle resolved") << QStringList{"A1==B1 B1==A1", "B1=5"} << "A1=5 B1=5";
    QTest::newRow("no circle after the formula went") << QStringList{"B1==A1*A1", "B1=5", "A1==B1"} << "A1=5 B1=5";
    QTest::newRow("cell that reads itself") << QStringList{"A1==A1+1"} << "A1=#CIRCLE!";
    QTest::newRow("behind a circle, not in it") << QStringList{"A1==B1 B1==A1 C1==A1 D1==TESTTOTAL(C1;C1)", "B1=2"} << "C1=2 D1=4";
    QTest::newRow("two circles with a common cell") << QStringList{"A1==B1+C1 B1==A1 C1==A1"} << "A1=#CIRCLE! B1=#CIRCLE! C1=#CIRCLE!";
    QTest::newRow("circle through a range") << QStringList{"A1==TESTTOTAL(B1:B9) B5==A1"} << "A1=#CIRCLE! B5=#CIRCLE!";
    QTest::newRow("growing ranges") << QStringList{"A1=1 A2==A1+1 A3==A2+1 B1==TESTTOTAL(A$1:A1) B2==TESTTOTAL(A$1:A2) B3==TESTTOTAL(A$1:A3)", "A1=2"}
                                    << "B1=2 B2=5 B3=9";
    QTest::newRow("range behind the formula") << QStringList{"A1==TESTTOTAL(B1:B3) B3==C1 C1=4", "C1=6"} << "A1=6";
    QTest::newRow("unreadable") << QStringList{"A1==1+"} << "A1=#PARSE!";
    QTest::newRow("no rest of the former result") << QStringList{"A1=0.1 A2=0.2 A3=0.3 B1==A1+A2+A3", "A1=0.3 A3=0.1"} << "B1=0.6";
    QTest::newRow("own position") << QStringList{"A7==ROW(A7)"} << "A7=7";
}

void RecalcManagerTest::edits()
{
    QFETCH(QStringList, edits);
    QFETCH(QString, results);
    for (const QString &edit : edits)
        enter(edit);
    for (const QString &result : results.split(' '))
        QCOMPARE(result.section('=', 0, 0) + '=' + value(result.section('=', 0, 0)), result);
}

void RecalcManagerTest::onlyDependents()
{
    enter("A1=1 A2=1 B1==TESTCOUNTED(A1) B2==TESTCOUNTED(A2) C1==TESTCOUNTED(B1) C2==TESTTOTAL(A:A)");
    calls = 0;
    enter("A1=2");
    QCOMPARE(calls, 2);
    QCOMPARE(value("C2"), QString("3"));
}

/// The ways from the last cell to the first double with each row.
void RecalcManagerTest::sumsOfNeighbours()
{
    QStringList input{"A1=1", "A2=0"};
    for (int row = 3; row <= 60; ++row)
        input.append(QString("A%1==A%2+A%3").arg(row).arg(row - 1).arg(row - 2));
    enter(input.join(' '));
    enter("A1=0 A2=1");
    QCOMPARE(value("A60"), QString("956722026041"));
}

/// As consolidating writes them.
void RecalcManagerTest::hundredsOfCells()
{
    m_map->addNewSheet("Other");
    QStringList odd, even;
    for (int row = 1; row <= 600; row += 2) {
        odd.append(QString("A%1").arg(row));
        even.append(QString("Sheet1!A%1").arg(row + 1));
        Cell(m_sheet, 1, row).setValue(Value(1));
        Cell(m_sheet, 1, row + 1).setValue(Value(2));
    }
    enter("B1==TESTTOTAL((" + odd.join('~') + ");C1:C2)");
    enter("Other!A1==TESTCOUNTED(TESTTOTAL((" + even.join('~') + ")))");
    QCOMPARE(value("B1"), QString("300"));
    QCOMPARE(value("Other!A1"), QString("600"));
    calls = 0;
    enter("A5=11 C2=5");
    QCOMPARE(value("B1"), QString("315"));
    QCOMPARE(calls, 0);
    enter("A6=12");
    QCOMPARE(value("Other!A1"), QString("610"));
    QCOMPARE(m_map->dependencyManager()->reduceToProvidingRegion(Region("A9:A10", m_map, m_sheet)).name(m_sheet), QString("A9:A10"));

    enter("A7==B1");
    QCOMPARE(value("B1"), QString("#CIRCLE!"));
    enter("A7==Other!A1");
    QCOMPARE(value("B1"), QString("924"));
    calls = 0;
    enter("Other!A1=1 A8=0");
    QCOMPARE(value("B1"), QString("315"));
    QCOMPARE(calls, 0);
}

/// Its formulas go at once. The others still follow what they read, and so do new ones.
void RecalcManagerTest::longResultTakenBack()
{
    Sheet *const other = m_map->addNewSheet("Other");
    const auto fill = [&](const char *odd, const char *even) {
        for (int row = 1; row <= 1200; ++row)
            Cell(other, 1, row).parseUserInput(QString(row % 2 ? odd : even));
        m_map->flushDamages();
    };
    for (int row = 1; row <= 20; ++row)
        Cell(m_sheet, 2, row).parseUserInput(QString("=A%1+1").arg(row));
    fill("=SUM(Sheet1!$A$1:$A$9)", "=Sheet1!$A$5*2");
    m_map->dependencyManager()->setOutdated();
    enter("A5=3");
    QCOMPARE(value("Other!A1200"), QString("6"));

    fill("", "");
    enter("A5=4");
    QCOMPARE(value("B5"), QString("5"));
    fill("=Sheet1!$A$5", "=Sheet1!$B$5");
    enter("A5=6");
    QCOMPARE(value("Other!A1199"), QString("6"));
    QCOMPARE(value("Other!A1200"), QString("7"));
}

void RecalcManagerTest::longChains_data()
{
    QTest::addColumn<int>("step");
    QTest::newRow("each reads the cell above") << 1;
    QTest::newRow("each reads the cell below") << -1;
}

/// So long that no call may stand for each link.
void RecalcManagerTest::longChains()
{
    QFETCH(int, step);
    constexpr int length = 100000;
    const int first = step > 0 ? 1 : length;
    const int last = length + 1 - first;
    Cell(m_sheet, 1, first).setValue(Value(1));
    for (int row = first + step; row != last + step; row += step)
        Cell(m_sheet, 1, row).parseUserInput(QString("=A%1+1").arg(row - step));
    m_map->flushDamages();
    QCOMPARE(Cell(m_sheet, 1, last).value().asInteger(), length);

    Cell(m_sheet, 1, first).setValue(Value(11));
    m_map->flushDamages();
    QCOMPARE(Cell(m_sheet, 1, last).value().asInteger(), length + 10);
    Cell(m_sheet, 1, first).parseUserInput(QString("=A%1").arg(last));
    m_map->flushDamages();
    QCOMPARE(Cell(m_sheet, 1, last).value(), Value::errorCIRCLE());
}

/// Columns of equal formulas are calculated together as far as they can be. A workbook with an array formula looks at each.
void RecalcManagerTest::columnsLikeSingleFormulas()
{
    constexpr int rows = 30, columns = 7;
    const char *const formulas[] = {"=A%2+%3%2", "=%3%1+A%2", "=%3%4*2", "=TESTTOTAL(%3$3:%3%2)", "=TESTTOTAL(%3%1:%3%4)", "=TESTTOTAL(%3$2:%3%1)+1", "=TESTTOTAL(%3%4:%3$40)", "=%3$5+A%2",
                                    "=%3%2-A%1", "=TESTTOTAL(A%2:%3%2)"};
    QRandomGenerator random(1);
    for (int round = 0; round < 400; ++round) {
        Map maps[2];
        Sheet *const sheets[] = {maps[0].addNewSheet(), maps[1].addNewSheet()};
        sheets[1]->cellStorage()->lockCells(QRect(20, 1, 1, 2));
        const auto enter = [&](int column, int row, const QString &text) {
            for (Sheet *sheet : sheets)
                Cell(sheet, column, row).parseUserInput(text);
        };
        const auto enterColumn = [&](int column, int first, int last) {
            const QString formula = formulas[random.bounded(int(std::size(formulas)))];
            const QString source = Cell::columnName(2 + random.bounded(columns));
            for (int row = std::max(first, 2); row <= last; ++row)
                enter(column, row, formula.arg(row - 1).arg(row).arg(source).arg(row + 1));
        };
        for (int row = 1; row <= rows; ++row)
            enter(1, row, QString::number(row % 4));
        for (int column = 2; column < 2 + columns; ++column)
            enterColumn(column, 1 + random.bounded(4), rows - random.bounded(4));
        for (int edit = 0; edit < 6; ++edit) {
            for (Map &map : maps) {
                map.dependencyManager()->setOutdated(); // columns are found when the graph is made anew
                map.flushDamages();
            }
            for (int column = 2; column < 2 + columns; ++column) {
                for (int row = 1; row <= rows; ++row) {
                    const Cell cell(sheets[0], column, row);
                    const Value value = cell.value(), expected = Cell(sheets[1], column, row).value();
                    QVERIFY2(value == expected, qPrintable(QString("round %1, edit %2: %3 %4").arg(round).arg(edit).arg(cell.name(), cell.formula().expression())));
                }
            }
            const int column = 1 + random.bounded(columns + 1), row = 1 + random.bounded(rows);
            if (column > 1 && edit % 2)
                enterColumn(column, row, row + random.bounded(12));
            else
                enter(column, row, QString::number(edit));
        }
    }
}

void RecalcManagerTest::volatileFormulas()
{
    // A3 comes before A2 is known in any order that the references allow.
    enter("B1=1 A3==TESTABOVE()+0 A2==C9*1 C9==B1+1 D3==A3*10");
    QCOMPARE(value("D3"), QString("20"));
    enter("B1=5");
    QCOMPARE(value("D3"), QString("60"));

    enter("E1==TESTCHANCE() E2==TESTABOVE()");
    calls = 0;
    enter("F1=1");
    QCOMPARE(calls, 1); // others may go round until they stay the same; this never does
    QCOMPARE(value("E2"), QString("1"));
}

void RecalcManagerTest::formulasOfFiles_data()
{
    QTest::addColumn<QString>("written");
    QTest::addColumn<QString>("expression");
    QTest::addColumn<bool>("isVolatile");

    QTest::newRow("cells") << "=[.A1]*2" << "=A1*2" << false;
    QTest::newRow("fixed sheet") << "=[$Sheet1.A1]" << "=Sheet1!A1" << false;
    QTest::newRow("function") << "=TESTTOTAL([.A1:.A3];\"TESTABOVE()\")" << "=TESTTOTAL(A1:A3;\"TESTABOVE()\")" << false;
    QTest::newRow("volatile function") << "=1+testabove()" << "=1+testabove()" << true;
    QTest::newRow("name for a volatile function") << "=[.A1]+Above" << "=A1+Above" << true;
    QTest::newRow("quoted name") << "='Above'" << "='Above'" << true;
    QTest::newRow("name for a number") << "=Rate*2" << "=Rate*2" << false;
    QTest::newRow("nobody can read") << "=TESTABOVE([.A1" << "=TESTABOVE([.A1" << false;
}

/// Their text stays as it is until somebody needs the expression; all answers are the same before and after.
void RecalcManagerTest::formulasOfFiles()
{
    QFETCH(QString, written);
    VyXmlDocument names;
    QVERIFY(names.setContent("<t:x xmlns:t='urn:oasis:names:tc:opendocument:xmlns:table:1.0'>"
                             "<t:named-expression t:name='Above' t:expression='TESTABOVE()' t:base-cell-address='Sheet1.A1'/>"
                             "<t:named-expression t:name='Rate' t:expression='2' t:base-cell-address='Sheet1.A1'/></t:x>"));
    for (VyXmlElement name = names.documentElement().firstChildElement(); !name.isNull(); name = name.nextSiblingElement())
        m_map->namedAreaManager()->expressions().loadOdf(name, nullptr);
    Formula formula(m_sheet, Cell(m_sheet, 5, 5));
    formula.setOdfExpression(written);
    QTEST(formula.isVolatile(), "isVolatile");
    QCOMPARE(formula.odfExpression(), written);
    QTEST(formula.expression(), "expression");
    QTEST(formula.isVolatile(), "isVolatile");
    QCOMPARE(formula.odfExpression(), written);
}

/// Others may ask for results before the workbook has heard that a formula is gone. Its cell stays empty.
void RecalcManagerTest::circleThatIsOpened()
{
    enter("A1==B1 B1==A1");
    Cell opened = cell("A1");
    opened.setFormula(Formula::empty());
    opened.setValue(Value());
    m_map->recalcManager()->regionChanged(Region(cell("B1").cellPosition(), m_sheet));
    m_map->flushDamages();
    QVERIFY(opened.value().isEmpty());
    QCOMPARE(value("B1"), QString("0"));
}

void RecalcManagerTest::arrayFormula()
{
    enter("A1=1 A2=2 A3=3");
    m_sheet->cellStorage()->lockCells(QRect(3, 1, 1, 4));
    enter("C1==A1:A3*2");
    QCOMPARE(value("C3"), QString("6"));
    QCOMPARE(value("C4"), QString("#N/A"));
    enter("A3=5");
    QCOMPARE(value("C3"), QString("10"));
    QCOMPARE(m_sheet->cellStorage()->lockedCells(3, 1), QRect(3, 1, 1, 4));

    enter("B1==C3+1 D1==TESTTOTAL(C2:C3)");
    enter("A3=6");
    QCOMPARE(value("B1"), QString("13"));
    QCOMPARE(value("D1"), QString("16"));

    m_sheet->cellStorage()->unlockCells(3, 1);
    enter("C1==B1 C3=7"); // no circle: C3 is a cell of its own now
    QCOMPARE(value("C1"), QString("8"));
    m_sheet->cellStorage()->lockCells(QRect(3, 1, 1, 3));
    enter("C1==A1:A3");
    QCOMPARE(value("B1"), QString("7"));

    m_sheet->insertRows(3);
    m_map->flushDamages();
    QCOMPARE(value("C3"), QString("0"));
    QCOMPARE(value("C4"), QString("6"));
}

/// Alone the formula would need a cell of A1:A3 in its own row.
void RecalcManagerTest::dissolvedArray()
{
    enter("A1=1 A2=2 A3=3");
    CellStorage *const cells = m_sheet->cellStorage();
    cells->lockCells(QRect(3, 5, 1, 2));
    enter("C5==A1:A3*2");
    QCOMPARE(value("C5"), QString("2"));

    VyUndoCommand step;
    cells->startUndoRecording();
    cells->unlockCells(3, 5);
    cells->stopUndoRecording(&step);
    m_map->flushDamages();
    QCOMPARE(value("C5"), QString("#VALUE!"));
    step.undo();
    m_map->flushDamages();
    QCOMPARE(value("C5"), QString("2"));
    QCOMPARE(value("C6"), QString("4"));
}

/// Formulas may ask for the place of cells that they don't read.
void RecalcManagerTest::placesOfShiftedCells()
{
    enter("C1==ROW(A5) C2==COLUMN(B5)");
    m_sheet->insertShiftDown(QRect(1, 3, 1, 1));
    m_sheet->insertShiftRight(QRect(1, 5, 1, 1));
    m_map->flushDamages();
    QCOMPARE(value("C1"), QString("6"));
    QCOMPARE(value("C2"), QString("3"));

    m_sheet->cellStorage()->lockCells(QRect(3, 9, 1, 2));
    enter("C9==A9:A10");
    m_sheet->insertRows(3);
    m_map->flushDamages();
    QCOMPARE(value("C1"), QString("7"));
}

void RecalcManagerTest::namedArea()
{
    enter("A1=1 A2=2 A3=3 C1==TESTTOTAL(Prices)");
    QCOMPARE(value("C1"), QString("#NAME?"));
    m_map->namedAreaManager()->insert(Region("A1:A2", m_map, m_sheet), "Prices");
    m_map->flushDamages();
    QCOMPARE(value("C1"), QString("3"));
    enter("A2=5");
    QCOMPARE(value("C1"), QString("6"));
}

/// Two ranges needn't lie in the row or column of the formula that wants what they have in common.
void RecalcManagerTest::commonCells()
{
    enter("A1=1 A2=2 B2=3");
    m_map->namedAreaManager()->insert(Region("A1:A3", m_map, m_sheet), "March");
    m_map->namedAreaManager()->insert(Region("A2:C2", m_map, m_sheet), "Sales");
    cell("D8").parseUserInput("=A1:A3 A2:C2");
    cell("D9").parseUserInput("=(March Sales)*2");
    m_map->flushDamages();
    QCOMPARE(value("D8") + ' ' + value("D9"), QString("2 4"));
    enter("A2=5");
    QCOMPARE(value("D8") + ' ' + value("D9"), QString("5 10"));
}

void RecalcManagerTest::sheets()
{
    enter("A1==Other!A1");
    QCOMPARE(value("A1"), QString("#REF!"));
    Sheet *const other = m_map->addNewSheet("Other");
    enter("Other!A1=7");
    QCOMPARE(value("A1"), QString("7"));
    m_map->removeSheet(other);
    m_map->flushDamages();
    QCOMPARE(value("A1"), QString("#REF!"));
    m_map->reviveSheet(other);
    enter("Other!A1=8");
    QCOMPARE(value("A1"), QString("8"));
}

void RecalcManagerTest::sheetsInAnotherOrder()
{
    for (const char *name : {"Jan", "Feb", "Mar"})
        m_map->addNewSheet(name);
    m_map->namedAreaManager()->expressions().insert("Quarter", "Jan!$A$1:Mar!$A$1");
    enter("Jan!A1=1 Feb!A1=2 Mar!A1=4 A1==TESTTOTAL(Jan!A1:Mar!A1) A2==TESTTOTAL(Quarter)");
    QCOMPARE(value("A1"), QString("7"));
    QCOMPARE(value("A2"), QString("7"));
    m_map->moveSheet("Feb", "Mar", false);
    m_map->flushDamages();
    QCOMPARE(value("A1"), QString("5"));
    QCOMPARE(value("A2"), QString("5"));
    m_map->moveSheet("Feb", "Mar");
    enter("Feb!A1=3");
    QCOMPARE(value("A1"), QString("8"));
}

/// One through several sheets stays where it is, though nothing else is calculated for it.
void RecalcManagerTest::cellsThatMoveUnderARange()
{
    Sheet *const jan = m_map->addNewSheet("Jan");
    m_map->addNewSheet("Feb");
    enter("Jan!A3=1 Feb!A3=2 A1==TESTTOTAL(Jan!A3:Feb!A3) A2==A1*2");
    QCOMPARE(value("A2"), QString("6"));
    jan->insertRows(1, 1);
    m_map->flushDamages();
    QCOMPARE(value("A2"), QString("4"));
    jan->removeRows(2, 1);
    m_map->flushDamages();
    QCOMPARE(value("A2"), QString("6"));
}

/// With all that it holds: who doesn't read it is left alone.
void RecalcManagerTest::sheetsThatFewRead()
{
    Sheet *const other = m_map->addNewSheet("Other");
    enter("Other!A1=7 Other!A2=8");
    m_map->namedAreaManager()->insert(Region("A1:A2", m_map, other), "Prices");
    Database database;
    database.setName("Table");
    other->cellStorage()->setDatabase(Region("A1:A2", m_map, other), database);
    enter("A1=1 A2==TESTCOUNTED(A1) B1==Other!A1 B2==B1+1 B3==TESTTOTAL(Prices) B4==TESTTOTAL(Table) Other!B1==Sheet1!A1*2 Other!B2==TESTTOTAL(Prices)+Sheet1!A1");
    QCOMPARE(value("B4"), QString("15"));

    calls = 0;
    m_map->removeSheet(other);
    m_map->flushDamages();
    QCOMPARE(value("B2"), QString("#REF!"));
    QCOMPARE(value("B3"), QString("#NAME?"));
    QCOMPARE(value("B4"), QString("#NAME?"));
    QCOMPARE(calls, 0);
    QCOMPARE(m_map->dependencyManager()->consumingRegion(cell("A1")).name(m_sheet), QString("A2"));

    enter("A1=3");
    calls = 0;
    m_map->reviveSheet(other);
    m_map->flushDamages();
    QCOMPARE(value("Other!B1"), QString("6"));
    QCOMPARE(value("Other!B2"), QString("18"));
    QCOMPARE(calls, 0);
    enter("Other!A1=9");
    QCOMPARE(value("B2"), QString("10"));
    QCOMPARE(value("B3"), QString("17"));
    QCOMPARE(value("B4"), QString("17"));
}

void RecalcManagerTest::renamedSheet()
{
    Sheet *const other = m_map->addNewSheet("Other");
    enter("Other!A1=7 A1==Figures!A1 A2==A1*2 A3==Other!A1");
    QCOMPARE(value("A2"), QString("#REF!"));
    other->setSheetName("Figures");
    m_map->flushDamages();
    QCOMPARE(value("A2"), QString("14"));
    QCOMPARE(Cell(m_sheet, 1, 3).userInput(), QString("=Figures!A1"));
    QCOMPARE(value("A3"), QString("7"));

    enter("A1= A2= A3= A4==TESTCHANCE()"); // such functions may name a sheet in a text
    calls = 0;
    other->setSheetName("Other");
    m_map->flushDamages();
    QCOMPARE(calls, 1);
}

/// Other sheets read its new results, unless they are calculated by hand, too.
void RecalcManagerTest::manualSheet()
{
    enter("A1=1 B1==A1");
    Sheet *const reader = m_map->addNewSheet("Reader"), *const manual = m_map->addNewSheet("Manual");
    for (Sheet *sheet : {reader, manual})
        Cell(sheet, 1, 1).parseUserInput('=' + m_sheet->sheetName() + "!B1+1");
    m_map->flushDamages();
    m_sheet->setAutoCalculationEnabled(false);
    manual->setAutoCalculationEnabled(false);
    enter("A1=2");
    QCOMPARE(value("B1"), QString("1"));
    m_map->recalcManager()->recalcSheet(m_sheet);
    QCOMPARE(value("B1"), QString("2"));
    QCOMPARE(Cell(reader, 1, 1).displayText(), QString("3"));
    QCOMPARE(Cell(manual, 1, 1).displayText(), QString("2"));
    enter("A1=7");
    m_sheet->setAutoCalculationEnabled(true);
    QCOMPARE(Cell(reader, 1, 1).displayText(), QString("8"));
}

/// No former result stands beside new ones. The rest waits until somebody asks for it, or changes what it reads.
void RecalcManagerTest::stopped()
{
    enter("A1=1 B1==A1+1 C1==B1+1 D1==C1+1");
    m_map->setProgress([](qint64 done, qint64) { return done < 1; });
    enter("A1=5");
    QCOMPARE(value("B1"), QString("6"));
    QVERIFY(cell("C1").value().isEmpty() && cell("D1").value().isEmpty());
    m_map->setProgress(nullptr);
    enter("F1=1 G1==F1*2 F2==D1*2");
    QCOMPARE(value("G1"), QString("2"));
    QVERIFY(cell("C1").value().isEmpty() && cell("D1").value().isEmpty() && cell("F2").value().isEmpty());
    m_map->recalcManager()->recalcMap();
    QCOMPARE(value("F2"), QString("16"));

    m_map->setProgress([](qint64 done, qint64) { return done < 1; });
    enter("A1=6");
    m_map->setProgress(nullptr);
    enter("A1=7");
    QCOMPARE(value("F2"), QString("20"));
}

/// Each time it asks: no formula has a former result then, nor after a change elsewhere, and all are found when somebody asks for them.
void RecalcManagerTest::stoppedAnywhere()
{
    constexpr int rows = 40;
    QStringList input{"Z1=1", "E1==D40*1", "E2==TESTABOVE()+0", "F1==E2*2"};
    for (int row = 1; row <= rows; ++row)
        input.append(QString("C%1==$Z$1*2 D%1==C%1+%2").arg(row).arg(row == 1 ? "0" : QString("D%1").arg(row - 1)));
    enter(input.join(' '));
    bool isStopped = true;
    for (int asked = 1; isStopped; ++asked) {
        const int factor = asked + 1;
        const auto areRight = [&](bool mayBeEmpty) {
            const auto isRight = [&](const QString &name, int expected) { return (mayBeEmpty && cell(name).value().isEmpty()) || value(name).toInt() == expected; };
            bool areRight = isRight("E1", rows * 2 * factor) && isRight("E2", rows * 2 * factor) && isRight("F1", rows * 4 * factor);
            for (int row = 1; row <= rows; ++row)
                areRight &= isRight(QString("C%1").arg(row), 2 * factor) && isRight(QString("D%1").arg(row), row * 2 * factor);
            return areRight;
        };
        m_map->dependencyManager()->setOutdated();
        int left = asked;
        isStopped = false;
        m_map->setProgress([&](qint64, qint64) { return !(isStopped |= --left == 0); });
        enter(QString("Z1=%1").arg(factor));
        m_map->setProgress(nullptr);
        QVERIFY2(areRight(true), qPrintable(QString("stopped when it asked the %1. time").arg(asked)));
        enter(QString("Y1=%1").arg(asked));
        QVERIFY2(areRight(true), qPrintable(QString("after a change, stopped when it asked the %1. time").arg(asked)));
        m_map->recalcManager()->recalcMap();
        QVERIFY2(areRight(false), qPrintable(QString("after it was stopped when it asked the %1. time").arg(asked)));
    }
}

void RecalcManagerTest::moveCells()
{
    enter("D1==TESTTOTAL(A1:A3) D2==$A$1*2 D3==TESTTOTAL(A1:A4)");
    m_map->dependencyManager()->regionMoved(MovedCells(Region("A1:A3", m_map, m_sheet), Cell(m_sheet, 3, 1)));
    QCOMPARE(cell("D1").formula().expression(), QString("=TESTTOTAL(C1:C3)"));
    QCOMPARE(cell("D2").formula().expression(), QString("=$C$1*2"));
    QCOMPARE(cell("D3").formula().expression(), QString("=TESTTOTAL(A1:A4)"));
}

/// A formula that goes and one that comes after the graph was begun, and before it is whole.
void RecalcManagerTest::editsWhilePreparing()
{
    enter("A1=1 B1==A1+1 C1==B1+1 A2=5 B2==A2+1");
    m_map->dependencyManager()->setOutdated();
    QVERIFY(!m_map->dependencyManager()->prepareGraph(0));
    enter("B1=7 B3==A2+2");
    enter("A1=3 A2=6");
    QCOMPARE(value("C1"), QString("8"));
    QCOMPARE(value("B2"), QString("7"));
    QCOMPARE(value("B3"), QString("8"));
    QVERIFY(m_map->dependencyManager()->consumingRegion(cell("A1")).isEmpty());
    QVERIFY(m_map->dependencyManager()->prepareGraph(0));
}

void RecalcManagerTest::loading()
{
    m_map->setLoading(true);
    const auto store = [&](const QString &name, const char *expression, const Value &value) {
        Cell target = cell(name);
        Formula formula(m_sheet, target);
        formula.setExpression(expression);
        target.setFormula(formula);
        if (!value.isEmpty())
            target.setValue(value);
    };
    store("A1", "=NOSUCH(1)", Value(42));
    store("A2", "=1+1", Value(99));
    store("A3", "=1+1", Value());
    store("A4", "=A3*10", Value(99));
    store("A5", "=[unknown]", Value(7));
    m_map->dependencyManager()->updateAllDependencies(m_map);
    m_map->recalcManager()->recalcLoaded();
    QCOMPARE(value("A2"), QString("99")); // as the file has it
    QCOMPARE(value("A3"), QString("2"));
    QCOMPARE(value("A4"), QString("20"));
    m_map->recalcManager()->recalcMap();
    QCOMPARE(value("A1"), QString("42")); // an error doesn't destroy a result
    QCOMPARE(value("A2"), QString("2"));
    QCOMPARE(value("A5"), QString("7")); // nor does a formula that nobody here can read
}

void RecalcManagerTest::readParts()
{
    enter("D1==TESTTOTAL(A2:B3) D2==A5");
    const DependencyManager *const manager = m_map->dependencyManager();
    QCOMPARE(manager->reduceToProvidingRegion(Region("A1:A9", m_map, m_sheet)).name(m_sheet), QString("A2:A3;A5"));
    QVERIFY(manager->reduceToProvidingRegion(Region("C1:C9", m_map, m_sheet)).isEmpty());
    QCOMPARE(manager->consumingRegion(Cell(m_sheet, 2, 2)).name(m_sheet), QString("D1"));
}

QTEST_MAIN(RecalcManagerTest)
#include "RecalcManagerTest.moc"
