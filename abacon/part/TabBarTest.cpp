// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TabBar.h"

#include <QSignalSpy>
#include <QTest>
#include <QWheelEvent>

using namespace Orvanta::Abacon;

class TabBarTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init();
    void moving_data();
    void moving();
    void activeTabStaysOnItsName();
    void wheelCollectsSmallTurns();
    void draggedBehindTheLast();
    void draggedToTheFrontStaysInSight_data();
    void draggedToTheFrontStaysInSight();
    void pressBesideTabsMovesNothing();
    void farTabsAreReached();

private:
    void turn(int delta);

    TabBar m_bar;
};

void TabBarTest::init()
{
    m_bar.clear();
    m_bar.setReadOnly(false);
    m_bar.resize(800, 24);
    m_bar.setTabs({"A", "B", "C", "D"});
    m_bar.setActiveTab("B");
}

void TabBarTest::moving_data()
{
    QTest::addColumn<int>("tab");
    QTest::addColumn<int>("target");
    QTest::addColumn<QString>("tabs");
    QTest::newRow("forward") << 0 << 3 << "BCAD";
    QTest::newRow("back") << 3 << 0 << "DABC";
    QTest::newRow("to the end") << 1 << 4 << "ACDB";
    QTest::newRow("nowhere") << 7 << 0 << "ABCD";
}

void TabBarTest::moving()
{
    QFETCH(int, tab);
    QFETCH(int, target);
    m_bar.moveTab(tab, target);
    QTEST(m_bar.tabs().join(""), "tabs");
    QCOMPARE(m_bar.activeTab(), QString("B"));
}

void TabBarTest::activeTabStaysOnItsName()
{
    m_bar.removeTab("A");
    QCOMPARE(m_bar.activeTab(), QString("B"));
    m_bar.renameTab("B", "Budget");
    QCOMPARE(m_bar.activeTab(), QString("Budget"));
    m_bar.setTabs({"C", "D"});
    QCOMPARE(m_bar.activeTab(), QString());
}

void TabBarTest::turn(int delta)
{
    QWheelEvent event(QPointF(300, 5), QPointF(300, 5), QPoint(), QPoint(0, delta), Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&m_bar, &event);
}

void TabBarTest::wheelCollectsSmallTurns()
{
    QSignalSpy changed(&m_bar, &TabBar::tabChanged);
    turn(-60);
    QCOMPARE(changed.count(), 0);
    turn(-60);
    QCOMPARE(m_bar.activeTab(), QString("C"));
    turn(240);
    QCOMPARE(m_bar.activeTab(), QString("A"));
}

void TabBarTest::draggedBehindTheLast()
{
    QSignalSpy moved(&m_bar, &TabBar::tabMoved);
    QTest::mousePress(&m_bar, Qt::LeftButton, Qt::NoModifier, QPoint(24 * 4 + 5, 5));
    QCOMPARE(m_bar.activeTab(), QString("A"));
    QMouseEvent move(QEvent::MouseMove, QPointF(700, 5), Qt::NoButton, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(&m_bar, &move);
    QTest::mouseRelease(&m_bar, Qt::LeftButton, Qt::NoModifier, QPoint(700, 5));
    QCOMPARE(moved.count(), 1);
    QCOMPARE(moved.first(), (QVariantList{0u, 4u}));
}

void TabBarTest::draggedToTheFrontStaysInSight_data()
{
    QTest::addColumn<QString>("active");
    QTest::newRow("of all sheets") << "Sheet1";
    QTest::newRow("of those in sight") << "Sheet60";
}

void TabBarTest::draggedToTheFrontStaysInSight()
{
    QFETCH(QString, active);
    QStringList many;
    for (int i = 1; i <= 60; ++i)
        many << QString("Sheet%1").arg(i);
    m_bar.setTabs(many);
    m_bar.setActiveTab(active);
    connect(&m_bar, &TabBar::tabMoved, this, [&](unsigned tab, unsigned target) {
        many.move(int(tab), int(target));
        m_bar.setTabs(many);
    });
    const QPoint front(24 * 4 + 5, 5);
    QTest::mousePress(&m_bar, Qt::LeftButton, Qt::NoModifier, QPoint(400, 5));
    const QString dragged = m_bar.activeTab();
    QMouseEvent move(QEvent::MouseMove, front, Qt::NoButton, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(&m_bar, &move);
    QTest::mouseRelease(&m_bar, Qt::LeftButton, Qt::NoModifier, front);
    m_bar.disconnect(this);
    QTest::mousePress(&m_bar, Qt::LeftButton, Qt::NoModifier, front);
    QCOMPARE(m_bar.activeTab(), dragged);
}

void TabBarTest::pressBesideTabsMovesNothing()
{
    m_bar.clear();
    m_bar.setTabs({"A", "B"});
    QSignalSpy moved(&m_bar, &TabBar::tabMoved);
    QTest::mousePress(&m_bar, Qt::LeftButton, Qt::NoModifier, QPoint(700, 5));
    QMouseEvent move(QEvent::MouseMove, QPointF(24 * 4 + 5, 5), Qt::NoButton, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(&m_bar, &move);
    QTest::mouseRelease(&m_bar, Qt::LeftButton, Qt::NoModifier, QPoint(24 * 4 + 5, 5));
    QCOMPARE(moved.count(), 0);
}

void TabBarTest::farTabsAreReached()
{
    QStringList many;
    for (int i = 1; i <= 60; ++i)
        many << QString("Sheet%1").arg(i);
    m_bar.setTabs(many);
    m_bar.setActiveTab("Sheet60");
    QVERIFY(m_bar.canScrollBack());
    QVERIFY(!m_bar.canScrollForward());
    m_bar.setActiveTab("Sheet1");
    QVERIFY(!m_bar.canScrollBack());
}

QTEST_MAIN(TabBarTest)
#include "TabBarTest.moc"
