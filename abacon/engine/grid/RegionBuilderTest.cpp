// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RegionBuilder.h"

#include <QTest>

using namespace Orvanta::Abacon;

// Feeds rows of rectangles to the builder and compares the result with the region got by uniting
// them one by one. The number of parts is checked too, since equal cells alone would not show that
// neighbours were merged.
Q_DECLARE_METATYPE(QVector<QRect>)

class RegionBuilderTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void region_data();
    void region();
};

void RegionBuilderTest::region_data()
{
    QTest::addColumn<QVector<QRect>>("rects");
    QTest::addColumn<int>("parts");

    using Rects = QVector<QRect>;
    QTest::newRow("nothing") << Rects{} << 0;
    QTest::newRow("neighbours in a row") << Rects{{1, 1, 2, 1}, {3, 1, 1, 1}} << 1;
    QTest::newRow("gap in a row") << Rects{{1, 1, 2, 1}, {4, 1, 1, 1}} << 2;
    // Three bands with the same two columns become two rectangles, each from row 1 to row 7.
    QTest::newRow("like rows") << Rects{{1, 1, 1, 1}, {3, 1, 1, 1}, {1, 2, 1, 1}, {3, 2, 1, 1}, {1, 3, 1, 5}, {3, 3, 1, 5}} << 2;
    QTest::newRow("gap between like rows") << Rects{{1, 1, 1, 1}, {1, 3, 1, 1}} << 2;
    // Rows 2 and 3 join, while the wider row 1 stays apart.
    QTest::newRow("other columns below") << Rects{{1, 1, 3, 1}, {2, 2, 1, 1}, {2, 3, 1, 1}} << 2;
    QTest::newRow("whole columns") << Rects{{1, 1, 2, 1048576}, {3, 1, 5, 1048576}} << 1;
}

void RegionBuilderTest::region()
{
    QFETCH(QVector<QRect>, rects);
    RegionBuilder builder;
    QRegion united;
    for (const QRect &rect : rects) {
        builder.add(rect);
        united += rect;
    }
    QVERIFY(builder.region().xored(united).isEmpty());
    QTEST(builder.region().rectCount(), "parts");
}

QTEST_APPLESS_MAIN(RegionBuilderTest)
#include "RegionBuilderTest.moc"
