// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyMainWindow.h"
#include "VyView.h"

#include <KParts/GUIActivateEvent>
#include <QLabel>
#include <QStatusBar>
#include <QtTest>
#include <VyComponentData.h>

namespace
{
// A view with a canvas of 200 x 100 pixels and a left border of 10. The pointer is inside from 10
// to 199 across and from 0 to 99 down; the distances expected below follow from that.
class View : public VyView
{
public:
    explicit View(QWidget *parent)
        : VyView(nullptr, nullptr, parent)
        , area(new QWidget(this))
    {
        area->setGeometry(0, 0, 200, 100);
    }
    QWidget *canvas() const override { return area; }
    int leftBorder() const override { return 10; }
    void updateReadWrite(bool) override { }

    QWidget *area;
};
}

class VyViewTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void statusBarFollowsTheActiveView();
    void withoutAWindow();
    void autoScroll_data();
    void autoScroll();
};

void VyViewTest::statusBarFollowsTheActiveView()
{
    VyMainWindow window{VyComponentData()};
    // The window lives on the stack, so closing must not delete it.
    window.setAttribute(Qt::WA_DeleteOnClose, false);
    window.show();
    // The parent has to be in the window already, since the constructor looks for the window
    // through it.
    auto *view = new View(window.centralWidget());
    QCOMPARE(view->mainWindow(), &window);
    QPointer<QLabel> label = new QLabel("Sum: 7");
    view->addStatusBarItem(label, 0, true);
    QVERIFY(label->isVisible());
    // Active twice in a row: the second time the label is taken out and added anew, and must be
    // visible again.
    for (const bool active : {false, true, true}) {
        KParts::GUIActivateEvent event(active);
        QCoreApplication::sendEvent(view, &event);
        QCOMPARE(label->isVisible(), active);
    }
    // The view owns the label, which has to go with it.
    delete view;
    QVERIFY(!label);
}

void VyViewTest::withoutAWindow()
{
    QWidget host;
    // Declared after its parent and so destroyed before it; otherwise the host would delete a
    // child that is on the stack.
    View view(&host);
    QPointer<QLabel> label = new QLabel;
    view.addStatusBarItem(label);
    QVERIFY(!view.mainWindow());
    QVERIFY(!view.statusBar());
}

void VyViewTest::autoScroll_data()
{
    QTest::addColumn<QPoint>("pointer");
    QTest::addColumn<QPoint>("distance");

    // Counted from the last pixel inside: 250 - 199 = 51, and below 120 - 99 = 21. On the left
    // border it is 4 - 10 = -6.
    QTest::newRow("right of it") << QPoint(250, 50) << QPoint(51, 0);
    QTest::newRow("on the left border") << QPoint(4, 50) << QPoint(-6, 0);
    QTest::newRow("below") << QPoint(100, 120) << QPoint(0, 21);
    QTest::newRow("inside") << QPoint(100, 50) << QPoint();
}

void VyViewTest::autoScroll()
{
    QFETCH(QPoint, pointer);
    QFETCH(QPoint, distance);
    QWidget host;
    View view(&host);
    host.setGeometry(50, 50, 400, 300);
    host.show();
    QCursor::setPos(view.area->mapToGlobal(pointer));
    QSignalSpy scrolls(&view, &VyView::autoScroll);
    view.enableAutoScroll();
    // Time for several rounds of the timer, which fires every 50 ms. The first signal is enough
    // for the comparison.
    QTest::qWait(150);
    view.disableAutoScroll();
    // A distance of null stands for no signal at all.
    QCOMPARE(scrolls.isEmpty(), distance.isNull());
    if (!scrolls.isEmpty())
        QCOMPARE(scrolls.first().first().toPoint(), distance);
}

QTEST_MAIN(VyViewTest)
#include "VyViewTest.moc"
