// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FinancialMath.h"

#include <QTest>

#include <cmath>

using namespace Orvanta::Abacon;

// Compares results of the date and money functions with values worked out by hand. results_data()
// already calls the functions while it fills the table, so results() sees only two numbers for
// each row. Integer results are turned into doubles to share the columns.
class FinancialMathTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void results_data();
    void results();
};

void FinancialMathTest::results_data()
{
    QTest::addColumn<double>("result");
    QTest::addColumn<double>("expected");
    const auto row = [](const char *name, double result, double expected) { QTest::newRow(name) << result << expected; };
    const auto date = [](int year, int month, int day) { return QDate(year, month, day); };

    row("unknown basis of a year", daysPerYear(date(2000, 1, 1), 5), -1);
    row("leap year", daysPerYear(date(2000, 1, 1), 1), 366);
    // 1900 is divisible by 100 but not by 400.
    row("no leap year", daysPerYear(date(1900, 1, 1), 1), 365);

    const auto days = [&](int basis) { return daysBetweenDates(date(2011, 1, 31), date(2011, 3, 1), basis); };
    // Both 30-day counts give 2 * 30 + 1 - 31, as the correction for February needs a start in
    // that month.
    row("American days", days(0), 30);
    row("real days", days(1), 29);
    row("European days", days(4), 30);
    row("unknown basis of days", days(5), -1);
    row("real days back", daysBetweenDates(date(2011, 3, 1), date(2011, 1, 31), 3), -29);
    row("out of February", daysBetweenDates(date(2011, 2, 15), date(2011, 3, 15), 0), 28);
    row("out of a long February", daysBetweenDates(date(2012, 2, 15), date(2012, 3, 15), 0), 29);
    // 13 months of 30 days: the correction applies only within one year.
    row("out of February into another year", daysBetweenDates(date(2011, 2, 15), date(2012, 3, 15), 0), 390);

    row("American months from the end of February", days360(date(2011, 2, 28), date(2011, 3, 31), false), 31);
    // The 28th stays and the 31st becomes a 30th: 30 + 30 - 28.
    row("European months from the end of February", days360(date(2011, 2, 28), date(2011, 3, 31), true), 32);
    // Both ends count as a 30th, which leaves 12 * 30.
    row("American months from February to February", days360(date(2011, 2, 28), date(2012, 2, 29), false), 360);
    // In 2012 February has a 29th, so the 28th isn't raised to 30.
    row("American months from a 28th that is not the last", days360(date(2012, 2, 28), date(2012, 3, 28), false), 30);
    row("American months from a 31st", days360(date(2011, 1, 31), date(2011, 3, 31), false), 60);
    row("American months to a 31st", days360(date(2011, 1, 29), date(2011, 3, 31), false), 62);
    row("European months to a 31st", days360(date(2011, 1, 29), date(2011, 3, 31), true), 61);

    const auto part = [](const QDate &start, const QDate &end, int basis) { return yearFrac(start, start, end, basis); };
    row("half a year", part(date(2011, 1, 1), date(2011, 7, 1), 1), 181 / 365.0);
    row("half a year, turned round", part(date(2011, 7, 1), date(2011, 1, 1), 1), 181 / 365.0);
    row("half a leap year", part(date(2012, 1, 1), date(2012, 7, 1), 1), 182 / 366.0);
    // 365 days, but the end on a leap day makes the year 366 long.
    row("up to a leap day", part(date(2011, 3, 1), date(2012, 2, 29), 1), 365 / 366.0);
    row("up to the day before", part(date(2011, 3, 1), date(2012, 2, 28), 1), 364 / 365.0);
    // 29 February has no date a year later, so the mean of 366 and 365 is used.
    row("from a leap day", part(date(2012, 2, 29), date(2013, 2, 28), 1), 365 / 365.5);
    row("several years", part(date(2011, 1, 1), date(2013, 1, 1), 1), 731 / (1096 / 3.0));
    row("European part", part(date(2011, 2, 28), date(2011, 3, 31), 4), 32 / 360.0);
    // 31 days is the American count; the European one would be 32.
    row("unknown basis of a part", part(date(2011, 2, 28), date(2011, 3, 31), 9), 31 / 360.0);

    row("power near one", pow1p(1e-17, 1e17), std::exp(1.0));
    row("power far from one", pow1p(-3.0, 3.0), -8.0);
    // The true result is about 2e-17, scaled up to be comparable. Subtracting 1 from a plain power
    // would give 0.
    row("growth near nothing", pow1pm1(1e-17, 2.0) * 1e17, 2.0);
    row("growth of nothing", pow1pm1(-1.0, 0.0), 0.0);

    const auto bond = [&](int years, double coupons) {
        return duration(date(2011, 1, 1), date(2011, 1, 1), date(2011 + years, 1, 1), 0.1, 0.1, 1, 0, coupons);
    };
    // With coupon and yield both at 10 % the bond is worth 100, hence the divisor. It pays 10
    // after one year and 110 after two.
    row("bond of two payments", bond(2, 2), (10 / 1.1 + 2 * 110 / 1.21) / 100);
    // The loop over coupons doesn't run; the one payment falls at 0.5 + 1.5 = 2 years.
    row("bond without a whole period", bond(2, 0.5), 2.0);
}

void FinancialMathTest::results()
{
    QFETCH(double, result);
    QFETCH(double, expected);
    // The tolerance is relative, so an expected 0 must be met exactly. NaN fails as well, since no
    // comparison with it is true.
    QVERIFY2(std::abs(result - expected) <= 1e-12 * std::abs(expected), qPrintable(QStringLiteral("%1 instead of %2").arg(result, 0, 'g', 17).arg(expected, 0, 'g', 17)));
}

QTEST_GUILESS_MAIN(FinancialMathTest)
#include "FinancialMathTest.moc"
