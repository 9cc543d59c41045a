// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalculationSettings.h"
#include "Cell.h"
#include "Localization.h"
#include "Map.h"
#include "Sheet.h"

#include <QtTest>

// Checks the text that Cell::pasteOperation() makes of a pasted and an old text. result_data()
// fills a table, and Qt Test runs result() once for each of its rows, which fetches the columns by
// name. The operation is declared as a metatype so that it can stand in a column.
Q_DECLARE_METATYPE(Orvanta::Abacon::Paste::Operation)

using namespace Orvanta::Abacon;

class PasteOperationsTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void result_data();
    void result();
};

void PasteOperationsTest::result_data()
{
    QTest::addColumn<Paste::Operation>("operation");
    QTest::addColumn<QString>("pasted");
    QTest::addColumn<QString>("old");
    QTest::addColumn<QString>("result");

    // The sum must come out with its seven digits, without separators or an exponent.
    QTest::newRow("all digits") << Paste::Addition << "1" << "1234567" << "1234568";
    QTest::newRow("decimal comma") << Paste::Multiplication << "1,5" << "3" << "4,5";
    QTest::newRow("empty cell") << Paste::Subtraction << "2" << "" << "-2";
    QTest::newRow("formula over number") << Paste::Multiplication << "=A1" << "4" << "=(4)*(A1)";
    QTest::newRow("fixed reference") << Paste::Addition << "=$A$1" << "=B2" << "=(B2)+($A$1)";
    // The quotient isn't finite, so a formula is expected in place of a value.
    QTest::newRow("division by 0") << Paste::Division << "0" << "8" << "=(8)/(0)";
    QTest::newRow("formula taken from nothing") << Paste::Subtraction << "=A1" << "" << "=(0)-(A1)";
    // Unlike the subtraction above, an addition to nothing leaves the formula without a 0 and
    // brackets.
    QTest::newRow("formula added to nothing") << Paste::Addition << "=A1" << "" << "=A1";
    QTest::newRow("text on a number") << Paste::Addition << "abc" << "3" << "3";
    QTest::newRow("number on a text") << Paste::Division << "3" << "abc" << "abc";
    QTest::newRow("formula on a text") << Paste::Addition << "=A1" << "abc" << "abc";
    QTest::newRow("text on nothing") << Paste::Multiplication << "abc" << "" << "abc";
}

void PasteOperationsTest::result()
{
    QFETCH(Paste::Operation, operation);
    QFETCH(QString, pasted);
    QFETCH(QString, old);
    Map map;
    // With these symbols "1,5" is read as one and a half, and 4.5 must be written as "4,5".
    map.calculationSettings()->locale()->setDecimalSymbol(",");
    map.calculationSettings()->locale()->setThousandsSeparator(".");
    QTEST(Cell(map.addNewSheet(), 1, 1).pasteOperation(pasted, old, operation), "result");
}

QTEST_MAIN(PasteOperationsTest)
#include "PasteOperationsTest.moc"
