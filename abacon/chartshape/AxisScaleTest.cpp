// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AxisScale.h"
#include "ChartStyle.h"

#include <QtTest>

// Checks the limits that a linear axis gets from its numbers alone: each row gives the lowest and
// highest number and the limits expected, and a default style leaves both limits free.
class AxisScaleTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void ofNumbers_data();
    void ofNumbers();
};

void AxisScaleTest::ofNumbers_data()
{
    QTest::addColumn<double>("lowest");
    QTest::addColumn<double>("highest");
    QTest::addColumn<double>("minimum");
    QTest::addColumn<double>("maximum");
    QTest::newRow("from zero on") << 0.0 << 90.0 << 0.0 << 100.0;
    QTest::newRow("just above zero") << 2.0 << 90.0 << 0.0 << 100.0;
    QTest::newRow("on both sides") << -2.0 << 90.0 << -20.0 << 100.0;
    // 90 over 5 steps is 18, rounded to 20. With 4.5 of air, 995.5 falls to 980 and 1094.5 rises
    // to 1100.
    QTest::newRow("far from zero") << 1000.0 << 1090.0 << 980.0 << 1100.0;
}

/// Of points, which have some air around them.
void AxisScaleTest::ofNumbers()
{
    QFETCH(double, lowest);
    QFETCH(double, highest);
    const AxisScale scale = AxisScale::ofNumbers(lowest, highest, AxisScale::WithoutZero, 5, true, ChartStyle());
    QTEST(scale.minimum(), "minimum");
    QTEST(scale.maximum(), "maximum");
}

QTEST_GUILESS_MAIN(AxisScaleTest)
#include "AxisScaleTest.moc"
