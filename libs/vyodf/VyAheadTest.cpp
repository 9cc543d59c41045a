// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyAhead.h"

#include <QSemaphore>
#include <QTest>

#include <stdexcept>
#include <vector>

class VyAheadTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void workThatNeedsOther();
    void failure();
    void workThatNobodyWants();
};

/// More of it than there are threads.
void VyAheadTest::workThatNeedsOther()
{
    std::vector<VyAhead<int>> sums;
    for (int i = 0; i < 100; ++i) {
        sums.emplace_back([i] {
            VyAhead<int> other([i] { return i; });
            return other.take() + 1;
        });
    }
    for (int i = 0; i < 100; ++i)
        QCOMPARE(sums[std::size_t(i)].take(), i + 1);
}

void VyAheadTest::failure()
{
    VyAhead<int> ahead([]() -> int { throw std::runtime_error("no"); });
    QVERIFY_EXCEPTION_THROWN(ahead.take(), std::runtime_error);
}

void VyAheadTest::workThatNobodyWants()
{
    QSemaphore begun, mayEnd;
    std::atomic<bool> isDone{false};
    {
        VyAhead<void> ahead([&] {
            begun.release();
            mayEnd.acquire();
            isDone = true;
        });
        begun.acquire();
        mayEnd.release();
    }
    QVERIFY(isDone); // whatever it uses may go now
}

QTEST_GUILESS_MAIN(VyAheadTest)
#include "VyAheadTest.moc"
