// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkProgress.h"

#include <QAction>
#include <QLabel>
#include <QLineEdit>
#include <QMainWindow>
#include <QPainter>
#include <QPaintEvent>
#include <QProgressBar>
#include <QSplitter>
#include <QStatusBar>
#include <QtTest>

// Checks how a WorkProgress treats its window while long work in the GUI thread calls mayGoOn().
// Most tests sleep 1100 ms between two calls, so that the progress is due, and queue their input
// or a picture of the window, so that it arrives while the next mayGoOn() handles events. What was
// held back is compared first right after that call and again after processEvents(), when the
// widgets must have it. The tests also fix which events end the work and which don't.
class WorkProgressTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void longWork();
    void clicksStayClicks();
    void shortWork();
    void otherWindow();
    void formerPicture();
};

/// What people do during the work happens afterwards, in its order, and Escape ends the work.
void WorkProgressTest::longWork()
{
    QMainWindow window;
    auto *const fields = new QSplitter;
    auto *const first = new QLineEdit(fields);
    auto *const second = new QLineEdit(fields);
    window.setCentralWidget(fields);
    auto *const label = new QLabel("Sum: 7");
    window.statusBar()->addWidget(label);
    QAction action;
    action.setShortcut(Qt::ALT + Qt::Key_S);
    QStringList texts;
    // Notes both fields at the moment the shortcut works, which shows its place among the keys
    // typed before and after it.
    connect(&action, &QAction::triggered, this, [&] { texts = QStringList{first->text(), second->text()}; });
    window.addAction(&action);
    window.show();
    first->setFocus();
    QVERIFY(QTest::qWaitForWindowActive(&window));

    WorkProgress progress;
    // Queued, so that the action runs when mayGoOn() handles events. A direct call would reach the
    // fields before the work knows of it.
    const auto later = [&](const auto &action) { QMetaObject::invokeMethod(&window, action, Qt::QueuedConnection); };
    QVERIFY(progress.mayGoOn(0, 100));
    QVERIFY(progress.mayGoOn(1, 100));
    // Two calls in quick succession are no long work yet, so no bar may exist.
    QVERIFY(!window.findChild<QProgressBar *>());
    QTest::qSleep(1100);
    later([&] {
        // Input goes to the window handle, the way it comes from the platform, and not straight to
        // a widget.
        QTest::keyClick(window.windowHandle(), '7');
        QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, second->mapTo(&window, second->rect().center()));
        QTest::keyClick(window.windowHandle(), '8');
        QTest::keyClick(window.windowHandle(), Qt::Key_S, Qt::AltModifier);
        QTest::keyClick(window.windowHandle(), '9');
    });
    QVERIFY(progress.mayGoOn(40, 100));
    QCOMPARE(window.findChild<QProgressBar *>()->value(), 40);
    // The queued input has been sent by now, but neither field may have received it.
    QCOMPARE(first->text() + second->text(), QString());
    // Goes to the widget directly, unlike the Escape sent to the window handle below, so the next
    // mayGoOn() still has to return true.
    QTest::keyClick(&window, Qt::Key_Escape); // answers what the work itself asks
    QTest::qSleep(150);
    QVERIFY(progress.mayGoOn(50, 100));

    QTest::qSleep(150);
    later([&] { QTest::keyClick(window.windowHandle(), Qt::Key_Escape); });
    QVERIFY(!progress.mayGoOn(60, 100));
    window.statusBar()->showMessage("Stopped");
    // Delivers what was held back. The bar is hidden afterwards but still a child of the window,
    // so findChild() finds it.
    QCoreApplication::processEvents();
    QVERIFY(!window.findChild<QProgressBar *>()->isVisible());
    // An Escape counts for the work it ended; work that begins again at 0 may go on.
    QVERIFY(progress.mayGoOn(0, 100));
    // 7 went to the first field, the click moved the focus, 8 went to the second, then came the
    // shortcut. The 9 followed it, so it is missing here but stands in the field below.
    QCOMPARE(texts, (QStringList{"7", "8"}));
    QCOMPARE(first->text() + ' ' + second->text(), QString("7 89"));
    QVERIFY(!label->isVisible()); // the message stands there
}

/// One click in another place isn't a double click in the former one; two at once are.
void WorkProgressTest::clicksStayClicks()
{
    // Writes down each press with its x, and whether Qt took it for the second one of a double
    // click.
    struct Clicked : QWidget {
        void mousePressEvent(QMouseEvent *event) override { clicks += QString("press %1 ").arg(event->x()); }
        void mouseDoubleClickEvent(QMouseEvent *event) override { clicks += QString("double %1 ").arg(event->x()); }
        QString clicks;
    };
    QMainWindow window;
    auto *const clicked = new Clicked;
    window.setCentralWidget(clicked);
    window.resize(300, 200);
    window.show();
    QVERIFY(QTest::qWaitForWindowExposed(&window));
    // Positions are mapped because the window handle counts from the corner of the window, not
    // from that of the widget.
    const auto click = [&](int x, bool isDouble = false) {
        const QPoint place = clicked->mapTo(&window, QPoint(x, 20));
        isDouble ? QTest::mouseDClick(window.windowHandle(), Qt::LeftButton, {}, place) : QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, place);
    };
    // The double click at 90 arrives as a press and a double, while the single clicks at 50 and
    // 130 around it have to stay presses.
    const std::pair<std::function<void()>, const char *> meanwhile[] = {
        {[&] { click(50); }, "press 50 "},
        {[&] { click(50), click(90, true), click(130); }, "press 50 press 90 double 90 press 130 "},
    };
    WorkProgress progress;
    for (const auto &[clicks, expected] : meanwhile) {
        // This is the former click, at 10. The one at 50 that follows during the work must not be
        // paired with it.
        click(10);
        QVERIFY(progress.mayGoOn(0, 100));
        QTest::qSleep(1100);
        // Drops "press 10", which is not part of what is expected.
        clicked->clicks.clear();
        QMetaObject::invokeMethod(&window, clicks, Qt::QueuedConnection);
        QVERIFY(progress.mayGoOn(40, 100));
        QCOMPARE(clicked->clicks, QString());
        QCoreApplication::processEvents();
        QCOMPARE(clicked->clicks, QString(expected));
    }
}

/// Only work counts, not how long nothing has happened before.
void WorkProgressTest::shortWork()
{
    QMainWindow window;
    window.show();
    WorkProgress progress;
    QEventLoop loop;
    // 1200 ms pass before the first mayGoOn(), but the work itself takes 100 ms. Counted from the
    // construction of the progress it would be 1300 ms and a bar would appear.
    QTimer::singleShot(1200, &loop, [&] {
        QVERIFY(progress.mayGoOn(0, 100));
        QTest::qSleep(100);
        QVERIFY(progress.mayGoOn(50, 100));
        loop.quit();
    });
    loop.exec();
    QVERIFY(!window.findChild<QProgressBar *>());
}

/// Somebody goes to another window while the work of this one shows its progress.
void WorkProgressTest::otherWindow()
{
    QMainWindow window, other;
    other.setCentralWidget(new QLineEdit);
    other.show();
    window.show();
    window.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&window));
    WorkProgress progress;
    QVERIFY(progress.mayGoOn(0, 100));
    QTest::qSleep(1100);
    QVERIFY(progress.mayGoOn(40, 100));
    QTest::qSleep(150);
    // The other window becomes active and wants to be painted, both to be handled within the next
    // mayGoOn().
    other.activateWindow();
    other.centralWidget()->update();
    QVERIFY(progress.mayGoOn(50, 100));
    // Closing the window isn't Escape: the work has to go on without it.
    window.close();
    QTest::qSleep(150);
    QVERIFY(progress.mayGoOn(60, 100));
}

/// Nothing asks the widgets of a window what to paint while that is half changed, also when the window gets larger.
void WorkProgressTest::formerPicture()
{
    // The assignment within fillRect() notes the color last painted with, so the test can tell
    // whether a paint event has come since the change.
    struct Colored : QWidget {
        void paintEvent(QPaintEvent *event) override { QPainter(this).fillRect(event->rect(), seen = color); }
        QColor color = Qt::red;
        QColor seen;
    };
    QMainWindow window;
    auto *const colored = new Colored;
    window.setCentralWidget(colored);
    window.resize(300, 200);
    window.show();
    QVERIFY(QTest::qWaitForWindowExposed(&window));
    // The point is the middle of the window, which is 300 by 200.
    const auto shown = [&] {
        const QImage picture = window.grab().toImage();
        return picture.pixelColor(150, 100);
    };
    bool isWhole = false;
    // The function tells whether the window can be painted as it is; the first round runs while it
    // says no.
    WorkProgress progress([&] { return isWhole; });
    // In the first round the widget is already blue but the picture has to stay red. Then isWhole
    // becomes true, and the second round has to show blue.
    for (const QColor &expected : {QColor(Qt::red), QColor(Qt::blue)}) {
        QTest::qSleep(1100);
        colored->color = Qt::blue;
        colored->update(); // as whoever changes something does at once
        // Stays an invalid color if the queued function doesn't run, and then the comparison
        // fails, too.
        QColor painted;
        QMetaObject::invokeMethod(&window, [&] { painted = shown(); }, Qt::QueuedConnection);
        QVERIFY(progress.mayGoOn(40, 100));
        QCOMPARE(painted, expected);
        QCoreApplication::processEvents();
        // Once the work lets events through, the widget has caught up in both rounds.
        QCOMPARE(colored->seen, QColor(Qt::blue));
        isWhole = true;
    }
    QCOMPARE(shown(), QColor(Qt::blue));
}

// Makes a main() with an application object. The moc file is included below because the class with
// Q_OBJECT is declared in a source file.
QTEST_MAIN(WorkProgressTest)
#include "WorkProgressTest.moc"
