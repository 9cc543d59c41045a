// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Project.h"

#include <QtTest>

#include <ctime>

using namespace Quarn;

namespace
{
// Checks the working hours, limits, bookings and free-slot search of resources, and the sums over
// groups and container tasks, on small projects built in memory. Most of it runs on Office, a
// project of four weeks with one person and two tasks, whose book() offers that person one hour
// after the other. Each test makes its own project, so bookings don't carry over, but
// initTestCase() has to set the time zone before any of them run.
constexpr Time monday = 19814 * 86400; // 2024-04-01 in UTC
constexpr Time hour = 3600;

/// Four weeks in slots of an hour, with somebody who works from Monday to Friday, 8 to 12 and 13 to 17.
struct Office : Project {
    Office()
    {
        setStart(monday);
        // Interval ends are included, hence the - 1 here and in the hours: 8 to 12 is 28800 to
        // 43199.
        setEnd(monday + 28 * 86400 - 1);
        anna = person("Anna");
        task = new Task(this, "t", "Task");
        other = new Task(this, "o", "Other");
    }
    Resource *person(const QString &name)
    {
        auto *resource = new Resource(this, name, name);
        resource->setEfficiency(1);
        // Day 0 is Sunday, so these are Monday to Friday with 4 + 4 = 8 hours each.
        for (int day = 1; day <= 5; ++day)
            resource->setWorkingHours(day, {Interval(8 * hour, 12 * hour - 1), Interval(13 * hour, 17 * hour - 1)});
        return resource;
    }
    int book(Time from, int slotCount)
    {
        int booked = 0;
        // The && keeps book() from being called for a slot that isn't available, and its result
        // adds 1 or 0 to the count.
        for (int i = 0; i < slotCount; ++i, from += hour)
            booked += anna->isAvailable(from) == Resource::Available && anna->book({Interval(from), task});
        return booked;
    }
    Resource *anna;
    Task *task, *other;
};
}

class ResourceTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase()
    {
        // Working hours count from local midnight, so in another zone the day boundaries would no
        // longer fall on multiples of 86400 after monday.
        qputenv("TZ", "UTC");
        tzset();
    }

    void worksInItsHours()
    {
        Office office;
        office.addVacation("Holiday", Interval(monday + 86400, monday + 2 * 86400 - 1));
        office.anna->addVacation(Interval(monday + 2 * 86400, monday + 3 * 86400 - 1));
        Shift *early = new Shift(&office, "early", "Early");
        // Day 4 is Thursday, the fourth day of the project, and its eight hours shrink to two.
        early->setWorkingHours(4, {Interval(6 * hour, 8 * hour - 1)});
        QVERIFY(office.anna->addShift(Interval(monday + 3 * 86400, monday + 4 * 86400 - 1), early));
        QVERIFY(!office.anna->addShift(Interval(monday + 4 * 86400 - 1), early)); // one second in common

        // Monday is normal, Tuesday the holiday, Wednesday Anna's vacation, Thursday the early
        // shift and Friday normal again, as the second shift was refused. The weekend is free and
        // the next Monday normal.
        const QVector<int> hoursOfDay{8, 0, 0, 2, 8, 0, 0, 8};
        for (int day = 0; day < hoursOfDay.size(); ++day)
            QCOMPARE(office.anna->getAvailableSlots(0, uint(day * 24), uint(day * 24 + 23)), uint(hoursOfDay[day]));
    }

    void keepsItsLimits_data()
    {
        QTest::addColumn<QVector<uint>>("limits"); // a day, a week, a month, percent of the day
        QTest::addColumn<int>("slotsOfFirstWeek");
        QTest::addColumn<int>("slotsOfSecondWeek");

        // A limit of 0 means none, so both weeks give 5 * 8 = 40 slots.
        QTest::newRow("none") << QVector<uint>{0, 0, 0, 0} << 40 << 40;
        QTest::newRow("a day") << QVector<uint>{3, 0, 0, 0} << 15 << 15;
        QTest::newRow("a week") << QVector<uint>{0, 10, 0, 0} << 10 << 10;
        // The first week uses 40 of the 50 slots, which leaves 10 for the second one in the same
        // month.
        QTest::newRow("a month") << QVector<uint>{0, 0, 50, 0} << 40 << 10;
        // Half of 8 slots is 4 a day, so 20 a week; the daily limit of 1 would have given 5.
        QTest::newRow("half of each day") << QVector<uint>{1, 0, 0, 50} << 20 << 20; // and no other limit for it
        // 5 percent of 8 slots is 0.4, yet one slot a day is still granted.
        QTest::newRow("less than a slot") << QVector<uint>{0, 0, 0, 5} << 5 << 5;
    }
    void keepsItsLimits()
    {
        QFETCH(QVector<uint>, limits);
        QFETCH(int, slotsOfFirstWeek);
        QFETCH(int, slotsOfSecondWeek);
        Office office;
        office.anna->setLimits(UsageLimits{limits[0], limits[1], limits[2], limits[3]});
        QCOMPARE(office.book(monday, 7 * 24), slotsOfFirstWeek);
        // This must follow the first week on the same project, because the month's limit counts
        // the slots booked there.
        QCOMPARE(office.book(monday + 7 * 86400, 7 * 24), slotsOfSecondWeek);
    }

    void reportsConflicts()
    {
        Office office;
        QVERIFY(office.anna->addBooking(0, {Interval(monday + 8 * hour, monday + 10 * hour - 1), office.other}));
        const Interval morning(monday + 7 * hour, monday + 11 * hour - 1);
        QVERIFY(!office.anna->addBooking(0, {morning, office.task}));
        QCOMPARE(office.messageHandler().errorCount(), 2); // it's early, and somebody else is there
        // The one job left is that of the other task; the refused booking added none.
        QCOMPARE(office.anna->getJobs(0).size(), 1);

        // The same interval is accepted with 3 as the last argument, but only the slot at 10 goes
        // to the task: 7 is before work, and 8 and 9 stay with the other task.
        QVERIFY(office.anna->addBooking(0, {morning, office.task}, 3));
        QCOMPARE(office.anna->getBookedIntervals(0, office.task),
                 QVector<Interval>{Interval(monday + 10 * hour, monday + 11 * hour - 1)});
        QVERIFY(office.task->isBookedResource(0, office.anna));
        // A null task counts everybody's bookings: two slots of the other task and one of this
        // one, out of eight.
        QCOMPARE(office.anna->getEffectiveLoad(0, Interval(monday, monday + 86400), Cost, nullptr), 3 / 8.0);
    }

    void findsTheNearestFreeSlot()
    {
        Office office;
        office.setScheduleGranularity(300);
        Resource *bert = office.person("Bert");
        // The second stretch lasts 450 seconds, which is one and a half slots of 300.
        bert->setWorkTime({Interval(monday + 8 * hour, monday + 9 * hour - 1),
                           Interval(monday + 20 * 86400, monday + 20 * 86400 + 449)});
        QCOMPARE(bert->nextFreeSlot(monday), monday + 8 * hour);
        QCOMPARE(bert->nextFreeSlot(monday + 9 * hour), monday + 20 * 86400);
        QCOMPARE(bert->nextFreeSlot(monday + 20 * 86400 + 300), Time(0)); // half a slot is none
        // Going back over the long gap leads to the last slot of the first stretch, which starts
        // at 8:55.
        QCOMPARE(bert->previousFreeSlot(monday + 20 * 86400 - 300), monday + 9 * hour - 300);
        QCOMPARE(bert->previousFreeSlot(monday), Time(0));
    }

    void countsGroupsAndContainers()
    {
        Project project;
        project.setStart(monday);
        project.setEnd(monday + 7 * 86400 - 1);
        auto *group = new Resource(&project, "g", "Group");
        auto *phase = new Task(&project, "p", "Phase");
        for (const char *name : {"a", "b"}) {
            auto *member = new Resource(&project, name, name, group);
            member->inheritValues();
            member->setEfficiency(0.5);
            member->setWorkTime({Interval(monday, monday + 86400 - 1)});
            QVERIFY(member->addBooking(
                0, {Interval(monday, monday + 4 * hour - 1), new Task(&project, name, name, phase)}));
        }
        const Interval day(monday, monday + 86400 - 1);
        // Two members with four hours each make eight; allocated time ignores efficiency.
        QCOMPARE(group->getAllocatedTime(0, day, Cost, phase), 8 * 3600L);
        // Each member has half a day at efficiency 0.5, thus 0.25, and the group adds them up.
        QCOMPARE(group->getEffectiveLoad(0, day, Cost, nullptr), 0.5);
        QCOMPARE(phase->getLoad(0, day), 0.5);
        QVERIFY(group->isAllocated(0, day, phase)
                && !group->isAllocated(0, Interval(monday + 86400, monday + 2 * 86400), QString()));
        // The duty lies with the leaf task that booked a member of the group, not with the
        // container above it.
        QVERIFY(phase->isDutyOf(0, group) == false && project.getTask("a")->isDutyOf(0, group));
    }
};

QTEST_GUILESS_MAIN(ResourceTest)
#include "ResourceTest.moc"
