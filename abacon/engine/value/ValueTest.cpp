// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalculationSettings.h"
#include "Value.h"

#include <QTest>

using namespace Orvanta::Abacon;

// Checks the rules of Value itself, without any parsing: the order in which values of different
// types compare, arrays and scalars under the same element calls, dates as day numbers, and
// conversion of numbers too large for an integer.
class ValueTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void compare_data();
    void compare();
    void copiesOfAnArrayAreIndependent();
    void scalarsActAsArrays();
    void datesCountFromTheReferenceDate();
    void hugeNumbersStayInRange();
};

void ValueTest::compare_data()
{
    QTest::addColumn<Value>("a");
    QTest::addColumn<Value>("b");
    QTest::addColumn<int>("order");

    // In doubles 100.1 + 200.2 is not exactly 300.3, yet the two must count as equal. The next row
    // keeps that tolerance relative: 1e-20 and 2e-20 still differ.
    QTest::newRow("rounding errors of a calculation") << Value(100.1 + 200.2) << Value(300.3) << 0;
    QTest::newRow("small numbers differ") << Value(1e-20) << Value(2e-20) << -1;
    QTest::newRow("infinity is greater") << Value(HUGE_VAL) << Value(1.0) << 1;
    // 9007199254740993 is 2^53 + 1, which a double can't hold, so comparing through doubles would
    // call these equal.
    QTest::newRow("integers exactly") << Value(Q_INT64_C(9007199254740993)) << Value(Q_INT64_C(9007199254740992)) << 1;
    QTest::newRow("an integer and a float") << Value(3) << Value(3.0) << 0;
    QTest::newRow("a number is not a blank") << Value(0) << Value() << 1;
    QTest::newRow("a blank is an empty text") << Value() << Value("") << 0;
    QTest::newRow("texts after numbers") << Value("1") << Value(1e300) << 1;
    QTest::newRow("booleans after texts") << Value(false) << Value("z") << 1;
    QTest::newRow("errors first") << Value::errorNA() << Value() << -1;
}

void ValueTest::compare()
{
    QFETCH(Value, a);
    QFETCH(Value, b);
    QFETCH(int, order);
    // Only the sign of the result counts, so it is cut to -1, 0 or 1. The swapped call must give
    // the opposite sign, as sorting relies on it.
    QCOMPARE(qBound(-1, a.compare(b), 1), order);
    QCOMPARE(qBound(-1, b.compare(a), 1), -order);
}

void ValueTest::copiesOfAnArrayAreIndependent()
{
    Value array(Value::Array);
    // One element at the far corner stretches the array to 1000 columns while just the filled
    // elements are counted.
    array.setElement(999, 999, Value(3));
    array.setElement(2, 0, Value(1));
    Value copy = array;
    copy.setElement(2, 0, Value(7));

    QCOMPARE(array.element(2, 0), Value(1));
    QCOMPARE(copy.element(2, 0), Value(7));
    QCOMPARE(array.count(), 2u); // sparse
    QCOMPARE(array.columns(), 1000u);
    // The single index runs over filled elements, so 0 finds the one at (2, 0).
    QCOMPARE(array.element(0u), Value(1)); // row by row
    QVERIFY(array.element(0, 0).isEmpty());
}

void ValueTest::scalarsActAsArrays()
{
    Value number(7);
    // Has no effect on a scalar, which answers with its own value at any position.
    number.setElement(0, 0, Value(8));
    QCOMPARE(number.element(10, 10), Value(7));
    QCOMPARE(number.rows() * number.columns() * number.count(), 1u);
}

void ValueTest::datesCountFromTheReferenceDate()
{
    CalculationSettings settings;
    QCOMPARE(Value(QDate(1899, 12, 31), &settings), Value(1));
    // A quarter of a day before 30 December is 18:00 on the 29th: negative numbers count
    // backwards, but the time of day still runs forwards.
    QCOMPARE(Value(-0.25).asDateTime(&settings), QDateTime(QDate(1899, 12, 29), QTime(18, 0), Qt::UTC));
    settings.setReferenceDate(QDate(1904, 1, 1));
    QCOMPARE(Value(QDate(1904, 1, 2), &settings), Value(1));
    QCOMPARE(Value(1.5).asTime(&settings), QTime(12, 0));
}

void ValueTest::hugeNumbersStayInRange()
{
    // Casting a double outside the integer's range is undefined in C++, so such values must stop
    // at the limits and NaN must give 0.
    QCOMPARE(Value(1e300).asInteger(), std::numeric_limits<qint64>::max());
    QCOMPARE(Value(-1e300).asInteger(), std::numeric_limits<qint64>::min());
    QCOMPARE(Value(qQNaN()).asInteger(), Q_INT64_C(0));
    // A plain cast would cut this to -2.
    QCOMPARE(Value(-2.5).asInteger(), Q_INT64_C(-3));
}

QTEST_GUILESS_MAIN(ValueTest)
#include "ValueTest.moc"
