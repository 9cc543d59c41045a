// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"
#include "Map.h"
#include "NamedAreaManager.h"
#include "Region.h"
#include "Sheet.h"

#include <QtTest>

using namespace Orvanta::Abacon;

class CellFormulaCodeTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void movedFormula_data();
    void movedFormula();
    void decode_data();
    void decode();
};

void CellFormulaCodeTest::movedFormula_data()
{
    QTest::addColumn<QString>("atC3");
    QTest::addColumn<QString>("atD5");

    QTest::newRow("relative and fixed") << "=A1+$B$2" << "=B3+$B$2";
    QTest::newRow("mixed range") << "=SUM(A1:$D5)" << "=SUM(B3:$D7)";
    QTest::newRow("other sheet") << "=Sheet2!C$3" << "=Sheet2!D$3";
    QTest::newRow("sheet with signs") << "='Cost $5 #1'!A1" << "='Cost $5 #1'!B3";
    QTest::newRow("missing sheet") << "=Gone!$A$1+A1" << "=Gone!$A$1+B3";
    QTest::newRow("errors and texts") << "=IF(A1=#N/A;\"#1 $2\";\"\\\")&A1" << "=IF(B3=#N/A;\"#1 $2\";\"\\\")&B3";
    QTest::newRow("whole columns") << "=SUM(A:$B)+SUM(1:1)" << "=SUM(B:$B)+SUM(3:3)";
    QTest::newRow("name like a cell") << "=TAX1*A1" << "=TAX1*B3";
}

void CellFormulaCodeTest::movedFormula()
{
    QFETCH(QString, atC3);
    QFETCH(QString, atD5);

    Map map;
    Sheet *const sheet = map.addNewSheet("Sheet1");
    map.addNewSheet("Sheet2");
    map.addNewSheet("Cost $5 #1");
    map.namedAreaManager()->insert(Region(QRect(9, 9, 1, 1), sheet), "TAX1");
    Cell source(sheet, 3, 3);
    source.setUserInput(atC3);
    QCOMPARE(Cell(sheet, 4, 5).decodeFormula(source.encodeFormula()), atD5);
    QCOMPARE(Cell(sheet, 9, 9).decodeFormula(source.encodeFormula(true)).remove('$'), QString(atC3).remove('$'));
}

void CellFormulaCodeTest::decode_data()
{
    QTest::addColumn<QString>("encoded");
    QTest::addColumn<QString>("atC3");

    QTest::newRow("stored files") << "=#-2#-2#*2" << "=A1*2";
    QTest::newRow("bare sheet name") << "=Sheet2!#0$3#" << "=Sheet2!C$3";
    QTest::newRow("before the first row") << "=#0#-3#+$2$2#" << "=#REF!+$B$2";
    QTest::newRow("half a range is gone") << "=SUM(#-3#0#:#0#0#)" << "=SUM(#REF!)";
    QTest::newRow("cut short") << "=#1" << "=D3";
    QTest::newRow("nothing") << "" << "";
}

void CellFormulaCodeTest::decode()
{
    QFETCH(QString, encoded);
    Map map;
    QTEST(Cell(map.addNewSheet(), 3, 3).decodeFormula(encoded), "atC3");
}

QTEST_MAIN(CellFormulaCodeTest)
#include "CellFormulaCodeTest.moc"
