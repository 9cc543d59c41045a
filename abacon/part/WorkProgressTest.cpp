// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkProgress.h"

#include <QLineEdit>
#include <QMainWindow>
#include <QProgressBar>
#include <QtTest>

using namespace Orvanta::Abacon;

// Plays a user at a real window: it queues keys and a close, calls mayGoOn(), and then checks the
// bar, the window and the line edit. The sleeps outlast the waits in mayGoOn(), so that the call
// after them runs what was queued. The steps share one progress object and build on each other.
class WorkProgressTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void longWork();
};

/// Typing during the work isn't lost, nobody closes the window, and Escape ends the work.
void WorkProgressTest::longWork()
{
    QMainWindow window;
    auto *const line = new QLineEdit;
    window.setCentralWidget(line);
    window.show();
    line->setFocus();
    QVERIFY(QTest::qWaitForWindowActive(&window));

    WorkProgress progress;
    const auto later = [&](const auto &action) { QMetaObject::invokeMethod(&window, action, Qt::QueuedConnection); };
    QVERIFY(progress.mayGoOn(0, 100));
    QVERIFY(progress.mayGoOn(1, 100));
    QVERIFY(!window.findChild<QProgressBar *>());
    // Past the 1000 ms of patience, so the call with 40 is the first to show the bar.
    QTest::qSleep(1100);
    later([&] {
        QTest::keyClick(window.windowHandle(), '7');
        QTest::keyClick(window.windowHandle(), 's', Qt::AltModifier);
        window.close();
    });
    QVERIFY(progress.mayGoOn(40, 100));
    QCOMPARE(window.findChild<QProgressBar *>()->value(), 40);
    QVERIFY(window.isVisible());
    QCOMPARE(line->text(), QString());
    QTest::keyClick(&window, Qt::Key_Escape); // answers what the work itself asks
    QTest::qSleep(150);
    QVERIFY(progress.mayGoOn(50, 100));

    QTest::qSleep(150);
    later([&] { QTest::keyClick(window.windowHandle(), Qt::Key_Escape); });
    QVERIFY(!progress.mayGoOn(60, 100));
    QVERIFY(!window.findChild<QProgressBar *>());
    // hide() only posted the 7; it arrives here, while the s with Alt was dropped.
    QCoreApplication::processEvents();
    QCOMPARE(line->text(), QString("7"));
}

QTEST_MAIN(WorkProgressTest)
#include "WorkProgressTest.moc"
