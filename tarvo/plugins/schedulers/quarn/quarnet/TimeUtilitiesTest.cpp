// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TimeUtilities.h"

#include <QtTest>

#include <ctime>

using namespace Quarn;

// Checks the calendar functions against Berlin time, where both clock changes of 2024 give days of
// 23 and 25 hours. Each _data slot fills a table that Qt Test feeds row by row to the slot of the
// same name. Most inputs pass through date2time and most results through formatTimeWithZone, so a
// fault in either shows up in many rows. The zone has to be set before the first row is read.
class TimeUtilitiesTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase()
    {
        // The expected texts name CET and CEST, so they hold in this zone alone.
        qputenv("TZ", "Europe/Berlin"); // clocks go forward on 2024-03-31 and back on 2024-10-27
        // The C library takes over a changed TZ here; localtime_r need not look at the variable
        // again by itself.
        tzset();
    }

    void keepsTheClockTime_data()
    {
        QTest::addColumn<QString>("from");
        QTest::addColumn<QString>("function");
        QTest::addColumn<QString>("to");

        // From 08:00 CET to 08:00 CEST only 23 hours pass, so adding 86400 seconds would give
        // 09:00.
        QTest::newRow("a day of 23 hours") << "2024-03-30-08:00"
                                           << "nextDay"
                                           << "2024-03-31 08:00:00 CEST";
        QTest::newRow("a day of 25 hours") << "2024-10-27-00:00"
                                           << "nextDay"
                                           << "2024-10-28 00:00:00 CET";
        // 13:00 is already summer time but midnight was not, so the offset has to be found anew
        // for the result.
        QTest::newRow("midnight after the change") << "2024-03-31-13:00"
                                                   << "dayStart"
                                                   << "2024-03-31 00:00:00 CET";
        // 31 February 2023 is three days past the 28th, which mktime carries to 3 March.
        QTest::newRow("January has no 31st neighbour") << "2023-01-31-00:00"
                                                       << "nextMonth"
                                                       << "2023-03-03 00:00:00 CET";
        QTest::newRow("leap day") << "2024-02-29-00:00"
                                  << "nextYear"
                                  << "2025-03-01 00:00:00 CET";
        QTest::newRow("quarter") << "2024-11-15-10:00"
                                 << "quarterStart"
                                 << "2024-10-01 00:00:00 CEST";
        QTest::newRow("a Monday is its week's first day") << "2024-04-01-10:00"
                                                          << "weekStart"
                                                          << "2024-04-01 00:00:00 CEST";
        // With weeks starting on Monday this Sunday has index 6, and 7 - 6 is 1 April.
        QTest::newRow("a Sunday is its last") << "2024-04-07-10:00"
                                              << "weekStart"
                                              << "2024-04-01 00:00:00 CEST";
    }
    void keepsTheClockTime()
    {
        // The function column has to hold a key of the map below; another name would yield an
        // empty std::function, which throws when called.
        QFETCH(QString, from);
        QFETCH(QString, function);
        QFETCH(QString, to);
        // clang-format off
        const QMap<QString, std::function<Time(Time)>> functions{{"nextDay", nextDay}, {"dayStart", dayStart},
            {"nextMonth", nextMonth}, {"nextYear", nextYear}, {"quarterStart", quarterStart},
            {"weekStart", [](Time t) { return weekStart(t, true); }}};
        // clang-format on
        QCOMPARE(formatTimeWithZone(functions[function](date2time(from))), to);
    }

    // Takes QDate, which numbers weeks by ISO 8601, as the reference for every day of some 31
    // years, so that years starting on each weekday, leap years among them, are covered.
    void numbersWeeksAsIso()
    {
        for (QDate date(1999, 12, 20); date < QDate(2031, 1, 15); date = date.addDays(1)) {
            int year = 0;
            const int week = date.weekNumber(&year);
            // Twelve hours after midnight is still the same day, even when the clocks change by an
            // hour.
            const Time t = fromCalendarDate(date) + 12 * 3600;
            QCOMPARE(weekNumber(t, true), week);
            QCOMPARE(weekYearNumber(t, true), year);
        }
    }

    void readsDates_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("result");

        QTest::newRow("local") << "2012-06-01"
                               << "2012-06-01 00:00:00 CEST";
        // 08:30 CET is 07:30 UTC, which Berlin shows as 09:30 in June.
        QTest::newRow("with a zone") << "2012-06-01-08:30-CET"
                                     << "2012-06-01 09:30:00 CEST";
        // The first of the two hyphens separates the zone, the second is its sign: 13:30:15 UTC.
        QTest::newRow("with an offset") << "2012-06-01-08:30:15--0500"
                                        << "2012-06-01 15:30:15 CEST";
        // A day of 30 passes the range check, which doesn't know the month; 2012 has a 29
        // February, so one day runs over.
        QTest::newRow("too many days run over") << "2012-02-30"
                                                << "2012-03-01 00:00:00 CET";
        QTest::newRow("too old") << "1969-12-31"
                                 << "Year must be larger than 1969";
        QTest::newRow("no month") << "2012-13-01"
                                  << "Month must be between 1 and 12";
        // The pattern admits a minus sign so that the range check can name the wrong field.
        QTest::newRow("negative hour") << "2012-12-01--1:00"
                                       << "Hour must be between 0 and 23";
        QTest::newRow("no such zone") << "2012-12-01-01:00-XYZ"
                                      << "Illegal timezone XYZ";
        QTest::newRow("no date") << "tomorrow"
                                 << "Illegal date: tomorrow";
    }
    void readsDates()
    {
        QFETCH(QString, text);
        QFETCH(QString, result);
        QString error;
        const Time t = date2time(text, &error);
        // The result column holds either the expected time or the expected error.
        QCOMPARE(t == 0 ? error : formatTimeWithZone(t), result);
        QCOMPARE(t == 0, !error.isEmpty());
    }

    void knowsZones()
    {
        // The sign turns round, as TZ counts hours west of Greenwich.
        QCOMPARE(lookupTimeZone("+1300"), QStringLiteral("GMT-13:00"));
        QCOMPARE(lookupTimeZone("EDT"), QStringLiteral("GMT+4:00"));
        // Offsets reach 13 hours to the east but only 12 to the west.
        QVERIFY(lookupTimeZone("-1300").isNull());
        QVERIFY(isKnownTimeZone("Europe/Berlin"));
        QString error;
        QVERIFY(!isKnownTimeZone("Europe/Berln", &error));
        QCOMPARE(error, QStringLiteral("Illegal timezone 'Europe/Berln'"));
    }
};

QTEST_GUILESS_MAIN(TimeUtilitiesTest)
#include "TimeUtilitiesTest.moc"
