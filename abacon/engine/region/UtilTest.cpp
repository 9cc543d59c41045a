// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Util.h"

#include <QTest>

using namespace Orvanta::Abacon;

// Tests which texts pass as cell labels, and how ODF border texts look after being read and
// written again. The pen rows list the input and the normalized text that encodePen() makes of it,
// so they cover both directions in one comparison.
class UtilTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void cellReference_data();
    void cellReference();
    void pen_data();
    void pen();
};

void UtilTest::cellReference_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<bool>("isReference");
    QTest::newRow("dollar signs") << "$A$1" << true;
    QTest::newRow("last cell") << "AVLG1048576" << true;
    // "Sales" would be a column of five letters, far behind the last one, AVLG.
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

void UtilTest::pen_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("written");
    QTest::newRow("solid") << "2pt solid #ff0000" << "2pt solid #ff0000";
    QTest::newRow("hairline") << "0.06pt dotted #000000" << "0.06pt dotted #000000";
    QTest::newRow("other unit") << "1in dot-dot-dash #00ff00" << "72pt dash-dot-dot #00ff00";
    QTest::newRow("width by name") << "thick solid #000000" << "2.5pt solid #000000";
    // Both words stand for the same style, and the first in the table is written.
    QTest::newRow("thin double line") << "2.5pt double-thin #000000" << "2.5pt double #000000";
    QTest::newRow("none") << "hidden" << "none";
    // decodePen() limits the width to 1000 points.
    QTest::newRow("absurd width") << "1e300pt solid #000000" << "1000pt solid #000000";
}

void UtilTest::pen()
{
    QFETCH(QString, text);
    QTEST(Odf::encodePen(Odf::decodePen(text)), "written");
}

QTEST_MAIN(UtilTest)
#include "UtilTest.moc"
