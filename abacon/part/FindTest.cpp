// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Find.h"
#include "SheetView.h"

#include <Map.h>
#include <Sheet.h>
#include <Value.h>
#include <VyFindOptionSet.h>

#include <QTest>

using namespace Orvanta::Abacon;

class FindTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void findsTexts_data();
    void findsTexts();
    void marksFollowTheSheet();
};

void FindTest::findsTexts_data()
{
    QTest::addColumn<QString>("pattern");
    QTest::addColumn<bool>("isCaseSensitive");
    QTest::addColumn<QVector<QPoint>>("found");
    QTest::newRow("row by row") << "ab" << false << QVector<QPoint>{{3, 1}, {1, 2}};
    QTest::newRow("same case only") << "ab" << true << QVector<QPoint>{{1, 2}};
    QTest::newRow("no numbers") << "12" << false << QVector<QPoint>{{2, 2}};
    QTest::newRow("all texts") << "" << false << QVector<QPoint>{{3, 1}, {1, 2}, {2, 2}};
}

void FindTest::findsTexts()
{
    QFETCH(QString, pattern);
    QFETCH(bool, isCaseSensitive);
    Map map;
    Sheet *const sheet = map.addNewSheet("Sheet1");
    Cell(sheet, 1, 2).setValue(Value("crab"));
    Cell(sheet, 3, 1).setValue(Value("xABx"));
    Cell(sheet, 2, 2).setValue(Value("12"));
    Cell(sheet, 1, 1).setValue(Value(12));

    Find find;
    auto *const view = new SheetView(sheet);
    find.setCurrentSheet(sheet, view);
    find.options()->option("caseSensitive")->setValue(isCaseSensitive);
    find.find(pattern);
    QVector<QPoint> found;
    for (const VyFindMatch &match : find.matches()) {
        found.append(match.location().value<Cell>().cellPosition());
        QVERIFY(view->isHighlighted(found.last()));
    }
    QTEST(found, "found");
    QCOMPARE(view->activeHighlight(), found.first());
    find.findNext();
    QCOMPARE(view->activeHighlight(), found.value(1, found.first()));
}

void FindTest::marksFollowTheSheet()
{
    Map map;
    Sheet *const first = map.addNewSheet("One");
    Sheet *const second = map.addNewSheet("Two");
    Cell(first, 1, 1).setValue(Value("word"));
    Find find;
    find.find("word"); // nowhere
    QVERIFY(find.matches().isEmpty());

    auto *const firstView = new SheetView(first);
    auto *const secondView = new SheetView(second);
    find.setCurrentSheet(first, firstView);
    find.find("word");
    QVERIFY(firstView->hasHighlightedCells());
    find.setCurrentSheet(second, secondView);
    QVERIFY(!firstView->hasHighlightedCells());
    find.findNext();
    QVERIFY(secondView->activeHighlight().isNull());

    find.setCurrentSheet(first, firstView);
    find.find("word");
    delete firstView;
    find.findNext();
    find.finished();
}

QTEST_MAIN(FindTest)
#include "FindTest.moc"
