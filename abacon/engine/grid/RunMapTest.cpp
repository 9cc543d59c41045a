// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RunMap.h"

#include <QRandomGenerator>
#include <QtTest>

using namespace Orvanta::Abacon;

// Runs random changes on a RunMap and on a plain vector side by side and compares the two after
// the steps. The vector is the model: its index is the key less one. contents() expands the map
// for the comparison, and a count of value changes checks that the map holds no more runs than it
// needs.
class RunMapTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void behavesLikeAnArray();
};

static constexpr int last = 40;

/// What a map holds, and that its runs tell the truth about their ends.
static std::vector<int> contents(const RunMap<int> &map)
{
    // An empty result stands for a gap, an overlap or a run past the end. It can't equal the 40
    // values of the model, so the comparison fails.
    std::vector<int> values;
    for (int key = 1; key <= last;) {
        const auto run = map.run(key);
        if (run.first != key || run.last > last)
            return {};
        values.insert(values.end(), run.last - run.first + 1, run.value);
        key = run.last + 1;
    }
    return values;
}

void RunMapTest::behavesLikeAnArray()
{
    // The fixed seed repeats the same steps on each run, so a failure can be reproduced.
    QRandomGenerator random(7);
    RunMap<int> map(last, 0);
    std::vector<int> array(last, 0);
    for (int step = 0; step < 20000; ++step) {
        // Keys go from -3 to 43 and counts from 1 to 43, so ranges also start before key 1, run
        // over the end or lie wholly outside.
        const int key = random.bounded(-3, last + 4);
        const int count = random.bounded(1, last + 4);
        const int value = random.bounded(3);
        const int first = std::max(key, 1);
        const int end = std::min(key + count, last + 1);
        const bool isInside = key >= 1 && key <= last;
        switch (random.bounded(6)) {
        case 0:
            map.set(key, key + count - 1, value);
            for (int i = first; i < end; ++i)
                array[i - 1] = value;
            break;
        case 1:
            map.insert(key, count, value);
            if (isInside)
                array.insert(array.begin() + key - 1, count, value);
            break;
        case 2: {
            std::vector<int> values;
            for (int i = 0; i < count; ++i)
                values.push_back(random.bounded(3));
            map.set(key, values);
            for (int i = first; i < end; ++i)
                array[i - 1] = values[i - key];
            break;
        }
        case 5: {
            std::vector<RunMap<int>::Run> runs;
            for (int from = first + random.bounded(3); from <= last; from = runs.back().last + 1 + random.bounded(4)) {
                runs.push_back({from, std::min(from + random.bounded(5), last), random.bounded(3)});
                std::fill(array.begin() + runs.back().first - 1, array.begin() + runs.back().last, runs.back().value);
            }
            map.set(runs);
            break;
        }
        case 4: {
            const int second = key + count + 1; // behind it, once both are there
            if (!isInside || second > last)
                continue;
            // With key 3 and count 2 the gaps are 3 to 4 and 6. Key 5 is the former key 3, and key
            // 6 copies its value.
            map.insert(ClosedGaps({{key, key + count - 1}, {second, second}}), value);
            array.insert(array.begin() + key - 1, count, key > 1 ? array[key - 2] : value);
            array.insert(array.begin() + second - 1, array[second - 2]);
            break;
        }
        case 3:
            map.remove(key, count);
            if (isInside)
                array.erase(array.begin() + key - 1, array.begin() + end - 1);
            break;
        }
        // Cuts off what an insertion pushed beyond the end and fills up with 0, the map's initial
        // value, after a removal.
        array.resize(last, 0);
        QCOMPARE(contents(map), array);

        // contents() can't see a run split in two equal ones, so the number of runs is checked as
        // well: values 1, 1, 0 must make two.
        int changes = 1;
        for (int i = 1; i < last; ++i)
            changes += array[i] != array[i - 1];
        QCOMPARE(map.runCount(), changes);
    }
}

QTEST_GUILESS_MAIN(RunMapTest)
#include "RunMapTest.moc"
