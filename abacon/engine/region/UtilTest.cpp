// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Util.h"

#include <QTest>

using namespace Orvanta::Abacon;

class UtilTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void labels();
    void cellReference_data();
    void cellReference();
    void adjustFormula_data();
    void adjustFormula();
    void pen_data();
    void pen();
};

void UtilTest::labels()
{
    QCOMPARE(Util::decodeColumnLabelText("$B12"), 2);
    QCOMPARE(Util::decodeColumnLabelText("avlg"), 32767);
    QCOMPARE(Util::decodeColumnLabelText("1A"), 0);
    QCOMPARE(Util::decodeRowLabelText("$C$12"), 12);
    QCOMPARE(Util::decodeRowLabelText("C12x"), 0);
}

void UtilTest::cellReference_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<bool>("isReference");
    QTest::newRow("dollar signs") << "$A$1" << true;
    QTest::newRow("last cell") << "AVLG1048576" << true;
    QTest::newRow("name that ends with a year") << "Sales2010" << false;
    QTest::newRow("below the last row") << "A1048577" << false;
    QTest::newRow("blank behind it") << "A1 " << false;
    QTest::newRow("no row") << "A$" << false;
}

void UtilTest::cellReference()
{
    QFETCH(QString, text);
    QTEST(Util::isCellReference(text), "isReference");
}

void UtilTest::adjustFormula_data()
{
    QTest::addColumn<QString>("formula");
    QTest::addColumn<QString>("moved");
    QTest::newRow("dollar signs stay") << "=A1+$B$2+SUM(C3:D$3)" << "=C2+$B$2+SUM(E4:F$3)";
    QTest::newRow("row with more digits") << "=A9+A9" << "=C10+C10";
    QTest::newRow("texts, sheets and functions stay") << "=\"A1\"&Sheet1!A1&LOG10(A1)" << "=\"A1\"&Sheet1!C2&LOG10(C2)";
    QTest::newRow("beyond the sheet") << "=A1048576+1" << "=#REF!+1";
}

void UtilTest::adjustFormula()
{
    QFETCH(QString, formula);
    QTEST(Util::adjustFormulaReference(formula, 1, 1, 2, 3), "moved");
}

void UtilTest::pen_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("written");
    QTest::newRow("solid") << "2pt solid #ff0000" << "2pt solid #ff0000";
    QTest::newRow("hairline") << "0.06pt dotted #000000" << "0.06pt dotted #000000";
    QTest::newRow("other unit") << "1in dot-dot-dash #00ff00" << "72pt dash-dot-dot #00ff00";
    QTest::newRow("width by name") << "thick solid #000000" << "2.5pt solid #000000";
    QTest::newRow("thin double line") << "2.5pt double-thin #000000" << "2.5pt double #000000";
    QTest::newRow("none") << "hidden" << "none";
    QTest::newRow("absurd width") << "1e300pt solid #000000" << "1000pt solid #000000";
}

void UtilTest::pen()
{
    QFETCH(QString, text);
    QTEST(Odf::encodePen(Odf::decodePen(text)), "written");
}

QTEST_MAIN(UtilTest)
#include "UtilTest.moc"
