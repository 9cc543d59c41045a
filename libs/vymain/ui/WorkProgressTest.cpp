// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkProgress.h"

#include <QLineEdit>
#include <QMainWindow>
#include <QPainter>
#include <QPaintEvent>
#include <QProgressBar>
#include <QtTest>

class WorkProgressTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void longWork();
    void formerPicture();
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
    QCoreApplication::processEvents();
    QVERIFY(!window.findChild<QProgressBar *>());
    QVERIFY(progress.mayGoOn(0, 100));
    QCOMPARE(line->text(), QString("7"));
}

/// Nothing asks the widgets of a window what to paint while that is half changed, also when the window gets larger.
void WorkProgressTest::formerPicture()
{
    struct Colored : QWidget {
        void paintEvent(QPaintEvent *event) override { QPainter(this).fillRect(event->rect(), color); }
        QColor color = Qt::red;
    };
    QMainWindow window;
    auto *const colored = new Colored;
    window.setCentralWidget(colored);
    window.resize(300, 200);
    window.show();
    QVERIFY(QTest::qWaitForWindowExposed(&window));
    const auto shown = [&] {
        const QImage picture = window.grab().toImage();
        return picture.pixelColor(150, 100);
    };
    bool isWhole = false;
    WorkProgress progress([&] { return isWhole; });
    for (const QColor &expected : {QColor(Qt::red), QColor(Qt::blue)}) {
        QTest::qSleep(1100);
        colored->color = Qt::blue;
        QColor painted;
        QMetaObject::invokeMethod(&window, [&] { painted = shown(); }, Qt::QueuedConnection);
        QVERIFY(progress.mayGoOn(40, 100));
        QCOMPARE(painted, expected);
        QCoreApplication::processEvents();
        isWhole = true;
    }
    QCOMPARE(shown(), QColor(Qt::blue));
}

QTEST_MAIN(WorkProgressTest)
#include "WorkProgressTest.moc"
