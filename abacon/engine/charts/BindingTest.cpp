// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Binding.h"
#include "BindingManager.h"
#include "CalculationSettings.h"
#include "Cell.h"
#include "CellStorage.h"
#include "Map.h"
#include "Region.h"
#include "Sheet.h"
#include "Value.h"

#include <VyChart.h>

#include <QSignalSpy>
#include <QtTest>

using namespace Orvanta::Abacon;

// Checks bindings from the outside, through the map's BindingManager and the models it hands out.
// The tests cover what a chart reads from a range, which changes it is told of, how it switches to
// another range, how it follows inserted rows and columns, and which names are accepted. Each test
// starts from a fresh map with one sheet, "Data", so nothing carries over.
class BindingTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void init();
    void cellsOfTheRange();
    void onlyBoundChangesAreTold();
    void anotherRange();
    void followsItsCells();
    void usableRegions_data();
    void usableRegions();

private:
    std::unique_ptr<Map> m_map;
    Sheet *m_sheet = nullptr;
};

void BindingTest::init()
{
    // Qt Test calls init() before every test function and every data row. The sheet pointer must
    // be renewed along with the map.
    m_map.reset(new Map);
    m_sheet = m_map->addNewSheet("Data");
}

void BindingTest::cellsOfTheRange()
{
    Cell(m_sheet, 2, 2).parseUserInput("=1+2");
    Cell(m_sheet, 3, 2).setValue(Value(QDate(2012, 3, 7), m_map->calculationSettings()));
    Cell(m_sheet, 2, 3).parseUserInput("Oslo");
    m_map->flushDamages();
    // Switched on so that reading "3" below proves the model ignores this setting.
    m_sheet->setShowFormula(true);

    const QAbstractItemModel *const model = m_map->bindingManager()->createModel("Data!B2:D5");
    QCOMPARE(model->rowCount(), 4);
    QCOMPARE(model->columnCount(), 3);
    QCOMPARE(model->index(0, 0).data().toString(), QString("3")); // the result, not the formula
    QCOMPARE(model->index(0, 1).data(Qt::EditRole).toDateTime().date(), QDate(2012, 3, 7));
    // D5, the last cell of the range, was never filled, and an empty cell gives an invalid
    // variant, not 0.
    QCOMPARE(model->index(3, 2).data(Qt::EditRole), QVariant());
    // Section 1 counts down from B2, so it is B3.
    QCOMPARE(model->headerData(1, Qt::Vertical).toString(), QString("Oslo"));
}

void BindingTest::onlyBoundChangesAreTold()
{
    const QAbstractItemModel *const model = m_map->bindingManager()->createModel("Data!B2:D5");
    QSignalSpy changes(model, &QAbstractItemModel::dataChanged);
    // This is A4:B12, which shares only B4:B5 with the bound range: column 0, rows 2 to 3 of the
    // model.
    m_map->bindingManager()->regionChanged(Region(QRect(1, 4, 2, 9), m_sheet));
    QCOMPARE(changes.count(), 1);
    QCOMPARE(changes[0][0].toModelIndex(), model->index(2, 0));
    QCOMPARE(changes[0][1].toModelIndex(), model->index(3, 0));
    // I9 lies outside the range.
    m_map->bindingManager()->regionChanged(Region(QRect(9, 9, 1, 1), m_sheet));
    // B2 is inside by its address, but on another sheet. Neither call may add a signal.
    m_map->bindingManager()->regionChanged(Region(QRect(2, 2, 1, 1), m_map->addNewSheet()));
    QCOMPARE(changes.count(), 1);
}

void BindingTest::anotherRange()
{
    BindingManager *const manager = m_map->bindingManager();
    // The manager gives out a const model, while changing its range needs a mutable one.
    auto *const model = const_cast<QAbstractItemModel *>(manager->createModel("Data!A1:B2"));
    auto *const chart = qobject_cast<VyChart::ChartModel *>(model);
    QVERIFY(chart);
    // A refused name comes first, to show that the model is still usable afterwards.
    QVERIFY(!chart->setCellRegion("Nowhere!A1"));
    QVERIFY(chart->setCellRegion("Data!C1:C9"));
    QCOMPARE(model->rowCount(), 9);
    // Column 3, row 1, one wide and nine high: C1:C9.
    QCOMPARE(chart->cellRegion().value("Data!C1:C9"), QVector<QRect>{QRect(3, 1, 1, 9)});
    // The old range must no longer lead to the binding, or the chart would still be told of
    // changes there.
    QVERIFY(m_sheet->cellStorage()->binding(1, 1).isEmpty());
    // The same model has moved over; the chart keeps its pointer.
    QCOMPARE(m_sheet->cellStorage()->binding(3, 5).model(), model);
    QVERIFY(manager->removeModel(model));
    // Null is answered with false.
    QVERIFY(!manager->removeModel(nullptr));
    QVERIFY(m_sheet->cellStorage()->binding(3, 5).isEmpty());
}

void BindingTest::followsItsCells()
{
    Cell(m_sheet, 2, 2).parseUserInput("Oslo");
    const QAbstractItemModel *const model = m_map->bindingManager()->createModel("Data!B2:D5");
    // Three columns in front push B2:D5 to E2:G5. The row inserted at 4 falls inside and stretches
    // it to E2:G6, hence five rows, with "Oslo" still in the first cell.
    m_sheet->cellStorage()->insertColumns(1, 3);
    m_sheet->cellStorage()->insertRows(4);
    m_map->flushDamages();
    QCOMPARE(model->rowCount(), 5);
    QCOMPARE(model->index(0, 0).data().toString(), QString("Oslo"));
}

void BindingTest::usableRegions_data()
{
    QTest::addColumn<QString>("region");
    QTest::addColumn<bool>("isUsable");
    QTest::newRow("range") << "Data!A1:B2" << true;
    // Two cells with a gap between them: each is fine alone, but a model shows one range.
    QTest::newRow("two ranges") << "Data!A1;Data!C1" << false;
    QTest::newRow("no sheet") << "A1:B2" << false;
    QTest::newRow("nonsense") << "Data!?" << false;
}

void BindingTest::usableRegions()
{
    QFETCH(QString, region);
    QFETCH(bool, isUsable);
    QCOMPARE(m_map->bindingManager()->isCellRegionValid(region), isUsable);
    // Both ways in must agree, so that a name that passes the check also yields a model.
    QCOMPARE(m_map->bindingManager()->createModel(region) != nullptr, isUsable);
}

QTEST_MAIN(BindingTest)
#include "BindingTest.moc"
