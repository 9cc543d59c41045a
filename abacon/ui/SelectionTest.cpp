// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Selection.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>

#include <QSignalSpy>
#include <QtTest>

#include <memory>

using namespace Orvanta::Abacon;

class SelectionTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void init();
    void building_data();
    void building();
    void cornersInMergedAreas();
    void titleOverAList_data();
    void titleOverAList();
    void changedReachesTheNextVisibleCells();
    void allAndBack();
    void oneCell();
    void references();
    void subRegion();

private:
    std::unique_ptr<Map> map;
    Sheet *sheet = nullptr;
    Sheet *other = nullptr;
    std::unique_ptr<Selection> selection;
};

void SelectionTest::init()
{
    selection.reset();
    map = std::make_unique<Map>();
    sheet = map->addNewSheet("Data");
    other = map->addNewSheet("Other");
    selection = std::make_unique<Selection>(nullptr);
    QCOMPARE(selection->name(), QString("A1"));
    QVERIFY(!selection->activeElement());
    selection->setActiveSheet(sheet);
}

using Action = std::function<void(Selection &)>;
Q_DECLARE_METATYPE(Action)

void SelectionTest::building_data()
{
    QTest::addColumn<Action>("action");
    QTest::addColumn<QString>("name");

    const auto row = [](const char *title, const Action &action, const char *name) { QTest::newRow(title) << action << QString(name); };
    row("click", [](Selection &s) { s.initialize(QPoint(2, 3)); }, "B3");
    row("drag", [](Selection &s) {
        s.initialize(QPoint(2, 3));
        s.update(QPoint(4, 5));
        s.update(QPoint(1, 1)); }, "A1:B3");
    row("second range", [](Selection &s) {
        s.initialize(QRect(1, 1, 2, 2));
        s.extend(QPoint(5, 5));
        s.update(QPoint(6, 6)); }, "A1:B2;E5:F6");
    row("second cell", [](Selection &s) {
        s.initialize(QPoint(1, 1));
        s.extend(QPoint(1, 1));
        s.extend(QPoint(3, 1)); }, "A1;C1");
    row("beyond the sheet", [](Selection &s) {
        s.initialize(QPoint(2, 2));
        s.initialize(QPoint(0, 7));
        s.extend(QPoint(40000, 7)); }, "B2");
    row("cleared", [](Selection &s) {
        s.initialize(QRect(2, 2, 3, 3));
        s.clear(); }, "A1");
}

void SelectionTest::building()
{
    QFETCH(Action, action);
    QFETCH(QString, name);
    action(*selection);
    QCOMPARE(selection->name(sheet), name);
}

void SelectionTest::cornersInMergedAreas()
{
    sheet->cellStorage()->mergeCells(2, 2, 2, 2);
    selection->initialize(QPoint(3, 3));
    QCOMPARE(selection->name(sheet), QString("B2"));
    QCOMPARE(selection->cursor(), QPoint(3, 3));
    QCOMPARE(selection->marker(), QPoint(2, 2));

    QSignalSpy changes(selection.get(), &Selection::changed);
    selection->update(QPoint(4, 4)); // still the same cell
    QCOMPARE(changes.count(), 0);
    selection->initialize(QPoint(1, 3));
    selection->update(QPoint(3, 3));
    QCOMPARE(selection->marked().lastRange(), QRect(1, 2, 4, 3));
}

/// A1:H1 and A3:A6 are merged.
void SelectionTest::titleOverAList_data()
{
    QTest::addColumn<Action>("action");
    QTest::addColumn<QRect>("marked");

    const auto row = [](const char *title, const QRect &marked, const Action &action) { QTest::newRow(title) << action << marked; };
    const QRect columnE(5, 1, 1, lastRow), row6(1, 6, lastColumn, 1);
    row("column", columnE, [=](Selection &s) { s.initialize(QRect(columnE.bottomRight(), columnE.topLeft())); });
    row("row", row6, [=](Selection &s) { s.initialize(QRect(row6.bottomRight(), row6.topLeft())); });
    row("another column", columnE, [=](Selection &s) {
        s.initialize(QRect(11, 1, 1, lastRow));
        s.extend(columnE); });
    row("columns with Shift", columnE.adjusted(0, 0, 2, 0), [=](Selection &s) {
        s.initialize(QRect(columnE.bottomRight(), columnE.topLeft()));
        s.update(QPoint(7, 1)); });
    row("named range", QRect(1, 1, 7, 43), [](Selection &s) { s.initialize(Region(QRect(1, 1, 7, 43))); });
    row("dragged range", QRect(1, 1, 8, 43), [](Selection &s) {
        s.initialize(QPoint(1, 1));
        s.update(QPoint(7, 43)); });
}

void SelectionTest::titleOverAList()
{
    QFETCH(Action, action);
    QFETCH(QRect, marked);
    sheet->cellStorage()->mergeCells(1, 1, 7, 0);
    sheet->cellStorage()->mergeCells(1, 3, 0, 3);
    action(*selection);
    QCOMPARE(selection->marked().lastRange(), marked);
}

void SelectionTest::changedReachesTheNextVisibleCells()
{
    sheet->nonDefaultColumnFormat(4)->setHidden(true);
    sheet->rowFormats()->setHidden(6, 9, true);
    selection->initialize(QPoint(3, 5));
    Region region;
    connect(selection.get(), &Selection::changed, this, [&](const Region &changed) { region = changed; });
    selection->initialize(QPoint(3, 5));
    QCOMPARE(region.firstRange(), QRect(QPoint(2, 4), QPoint(5, 10)));
    selection->initialize(QPoint(lastColumn, lastRow));
    QCOMPARE(region.lastRange().bottomRight(), QPoint(lastColumn, lastRow));
}

void SelectionTest::allAndBack()
{
    selection->initialize(QRect(2, 2, 3, 3));
    selection->selectAll();
    QVERIFY(selection->marked().isAllSelected());
    QCOMPARE(selection->cursor(), QPoint(1, 1));
    selection->selectAll();
    QCOMPARE(selection->name(sheet), QString("B2:D4"));
}

void SelectionTest::oneCell()
{
    selection->setSelectionMode(Selection::OneCell);
    selection->initialize(QRect(2, 2, 3, 3));
    QCOMPARE(selection->name(sheet), QString("D4"));
    selection->update(QPoint(5, 5));
    selection->extend(QPoint(6, 6));
    QCOMPARE(selection->name(sheet), QString("F6"));
}

void SelectionTest::references()
{
    selection->initialize(QRect(1, 1, 2, 5));
    const QPoint cursor = selection->cursor();
    selection->startReferenceSelection();
    QVERIFY(selection->references().isEmpty());
    QCOMPARE(selection->marked(), Region(QRect(1, 1, 2, 5), sheet));
    QCOMPARE(selection->cursorCell(), Cell(sheet, cursor));
    selection->initialize(QPoint(3, 3));
    selection->setActiveSheet(other);
    selection->initialize(QPoint(4, 4), other);
    QCOMPARE(selection->name(), QString("Other!D4"));

    QSignalSpy requests(selection.get(), &Selection::visibleSheetRequested);
    connect(selection.get(), &Selection::visibleSheetRequested, selection.get(), &Selection::setActiveSheet);
    selection->endReferenceSelection();
    QCOMPARE(requests.count(), 1);
    QCOMPARE(selection->name(sheet), QString("A1:B5"));
    QCOMPARE(selection->cursor(), cursor);
    QVERIFY(!selection->referenceSelection());
}

void SelectionTest::subRegion()
{
    selection->startReferenceSelection();
    selection->extend(QPoint(1, 1));
    selection->extend(QPoint(2, 2));
    selection->setActiveSubRegion(0, 2);
    QCOMPARE(selection->activeSubRegionName(), QString("A1;B2"));
    selection->setActiveSubRegion(5, 3);
    QVERIFY(!selection->activeElement());
    QCOMPARE(selection->marker(), QPoint(2, 2));
    QCOMPARE(selection->setActiveElement(Cell(sheet, 1, 1)), 0);
    QCOMPARE(selection->setActiveElement(Cell(sheet, 9, 9)), -1);
}

QTEST_MAIN(SelectionTest)
#include "SelectionTest.moc"
