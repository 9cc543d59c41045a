// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DateTimeCalendarDelegate.h"
#include "DateTimeField.h"
#include "Duration.h"
#include "DurationSpinBox.h"
#include "DurationSpinBoxDelegate.h"
#include "EnumDelegate.h"
#include "ItemModelBase.h"
#include "MoneyDelegate.h"

#include <QComboBox>
#include <QSignalSpy>
#include <QStandardItemModel>
#include <QTableView>
#include <QTest>

using namespace Mondrel;

// Checks that the editors show a cell's value, take typed input and write it back. Several tests
// call createEditor, setEditorData and setModelData by hand, in the order a view would, on a model
// of one or two rows, and then read the model. Some of them make sure that an editor which was
// only opened changes nothing. Functions ending in _data fill the table whose rows Qt Test feeds
// to the test of the same name, one run for each.
class DelegatesTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void typedDurations_data();
    void typedDurations();
    void unitsKeepTheNumber();
    void editedAmounts();
    void passedAmounts();
    void emptyTimes();
    void offeredTimes();
    void editedChoices();
    void choicesByKeyboard();
    void moneyHasItsSign_data();
    void moneyHasItsSign();
    void seenChoicesStay();
};

void DelegatesTest::typedDurations_data()
{
    QTest::addColumn<QString>("typed");
    QTest::addColumn<double>("value");
    QTest::addColumn<int>("unit");

    // Without a unit the number counts in the box's present one, the hour it starts with.
    QTest::newRow("number alone") << "120" << 120.0 << int(Duration::Unit_Hour);
    QTest::newRow("plural") << "2 days" << 2.0 << int(Duration::Unit_Day);
    QTest::newRow("suffix") << "1.5w" << 1.5 << int(Duration::Unit_Week);
    // Suffixes are compared with their case, before the names of the units are tried.
    QTest::newRow("month is no minute") << "3 M" << 3.0 << int(Duration::Unit_Month);
    // Below the smallest unit allowed the number is converted: 30 / 60 = 0.5 hours.
    QTest::newRow("smaller than allowed") << "30 min" << 0.5 << int(Duration::Unit_Hour);
    // The other way round it is multiplied; 10 follows from the default scales, which count ten
    // months to a year.
    QTest::newRow("larger than allowed") << "1 year" << 10.0 << int(Duration::Unit_Month);
    QTest::newRow("letters of no unit") << "3 xq" << 3.0 << int(Duration::Unit_Hour); // they can't be typed
}

void DelegatesTest::typedDurations()
{
    QFETCH(QString, typed);
    DurationSpinBox box;
    box.setMinimumUnit(Duration::Unit_Hour);
    box.setMaximumUnit(Duration::Unit_Month);
    box.setValue(7);
    // The first key then replaces the whole 7 with its suffix, rather than adding to it.
    box.selectAll();
    QTest::keyClicks(&box, typed);
    // Return makes the box take its value from the text.
    QTest::keyClick(&box, Qt::Key_Return);
    QTEST(box.value(), "value");
    QTEST(box.unit(), "unit");
}

void DelegatesTest::unitsKeepTheNumber()
{
    DurationSpinBox box;
    QSignalSpy units(&box, &DurationSpinBox::unitChanged);
    box.setValue(3);
    // 3 hours become 3 days: setUnit changes the unit and converts nothing. The second call finds
    // the same unit and returns early, hence one signal.
    box.setUnit(Duration::Unit_Day);
    box.setUnit(Duration::Unit_Day);
    QCOMPARE(box.value(), 3.0);
    QCOMPARE(box.text(), QString("3.00d"));
    QCOMPARE(units.count(), 1);
}

void DelegatesTest::editedAmounts()
{
    QStandardItemModel model(2, 1);
    // The two rows hold the two forms a cell may have: a list of number and unit, and a bare
    // number with its unit in a role of its own. Both must come back as a list.
    model.setData(model.index(0, 0), QVariantList{120.0, int(Duration::Unit_Day)}, Qt::EditRole);
    model.setData(model.index(1, 0), -2.0, Qt::EditRole);
    model.setData(model.index(1, 0), int(Duration::Unit_Minute), Role::DurationUnit);
    // The box starts at 0 by itself, so without this minimum it would raise -2 to 0 and the step
    // would end at 1 instead of -1.
    model.setData(model.index(1, 0), -1e9, Role::Minimum);
    QWidget window;
    DurationSpinBoxDelegate delegate;
    const QList<QVariantList> expected{{121.0, int(Duration::Unit_Day)}, {-1.0, int(Duration::Unit_Minute)}};
    for (int row = 0; row < 2; ++row) {
        const QModelIndex index = model.index(row, 0);
        auto *editor = static_cast<DurationSpinBox *>(delegate.createEditor(&window, {}, index));
        delegate.setEditorData(editor, index);
        editor->stepUp();
        delegate.setModelData(editor, &model, index);
        QCOMPARE(index.data(Qt::EditRole).toList(), expected.at(row));
    }
}

/// Whoever goes through a row with Tab has typed nothing.
void DelegatesTest::passedAmounts()
{
    QStandardItemModel model(1, 1);
    const QModelIndex index = model.index(0, 0);
    // 40 / 3 has more decimals than the box keeps, which makes it 13.33. Compared with the model's
    // own number that would look like an edit.
    const QList<QVariant> amounts{41.6, QVariantList{40.0 / 3, int(Duration::Unit_Hour)}};
    for (const QVariant &amount : amounts) {
        model.setData(index, amount, Qt::EditRole);
        // Made after the cell was filled, so it counts only what the delegate writes.
        const QSignalSpy written(&model, &QStandardItemModel::itemChanged);
        QWidget window;
        DurationSpinBoxDelegate delegate;
        QWidget *editor = delegate.createEditor(&window, {}, index);
        delegate.setEditorData(editor, index);
        delegate.setModelData(editor, &model, index);
        QCOMPARE(written.count(), 0);
    }
}

void DelegatesTest::emptyTimes()
{
    QStandardItemModel model(1, 1);
    const QModelIndex index = model.index(0, 0);
    QWidget window;
    DateTimeCalendarDelegate delegate;
    auto *field = qobject_cast<DateTimeField *>(delegate.createEditor(&window, {}, index));
    delegate.setEditorData(field, index);
    // Nothing was typed, so the field must not put the present day into the cell.
    delegate.setModelData(field, &model, index);
    QVERIFY(!index.data(Qt::EditRole).toDateTime().isValid());
    QTest::keyClicks(field, "4 Jan 2027 08:00");
    // The field reads its text when asked, so the typed time arrives without Return or a loss of
    // focus.
    delegate.setModelData(field, &model, index);
    QCOMPARE(index.data(Qt::EditRole).toDateTime(), QDateTime(QDate(2027, 1, 4), QTime(8, 0)));
    // Clearing is an answer too: this field is optional, and its empty text gives an invalid time.
    field->clear();
    delegate.setModelData(field, &model, index);
    QVERIFY(!index.data(Qt::EditRole).toDateTime().isValid());
}

/// A task that hasn't begun offers the present time as its start.
void DelegatesTest::offeredTimes()
{
    struct Unbegun : QStandardItemModel {
        using QStandardItemModel::QStandardItemModel;
        // The cell has a time to edit but displays nothing, which is what makes the delegate treat
        // the time as an offer.
        QVariant data(const QModelIndex &, int role) const override { return role == Qt::EditRole ? QDateTime(QDate(2027, 1, 4), QTime(8, 0)) : QVariant(); }
    } model(1, 1);
    QWidget window;
    DateTimeCalendarDelegate delegate;
    QSignalSpy accepted(&delegate, &QAbstractItemDelegate::commitData);
    auto *field = qobject_cast<DateTimeField *>(delegate.createEditor(&window, {}, model.index(0, 0)));
    // A view does this for its editors; without it the delegate would never see the Tab key.
    field->installEventFilter(&delegate);
    delegate.setEditorData(field, model.index(0, 0));
    // The text is still the offer, so Tab passes by and commits nothing.
    QTest::keyClick(field, Qt::Key_Tab);
    QCOMPARE(accepted.count(), 0);
    QTest::keyClick(field, Qt::Key_Return);
    // Qt commits after Return through the event loop, so the test has to wait here. After Tab it
    // commits at once, and a plain comparison is enough below.
    QTRY_COMPARE(accepted.count(), 1);
    // Any text other than the offer counts as typed, and Tab then commits it.
    field->setText("5 Jan 2027 08:00");
    QTest::keyClick(field, Qt::Key_Tab);
    QCOMPARE(accepted.count(), 2);
}

void DelegatesTest::editedChoices()
{
    QStandardItemModel model(1, 1);
    const QModelIndex index = model.index(0, 0);
    model.setData(index, QStringList{"None", "Travel", "Work"}, Role::EnumList);
    QWidget window;
    EnumDelegate delegate;
    // The cell may name its choice by text or by place; "Work" and 2 are the same one. What comes
    // back is the place in both cases.
    for (const QVariant &value : {QVariant("Work"), QVariant(2)}) {
        model.setData(index, value, Qt::EditRole);
        auto *box = qobject_cast<QComboBox *>(delegate.createEditor(&window, {}, index));
        delegate.setEditorData(box, index);
        QCOMPARE(box->currentText(), QString("Work"));
        box->setCurrentIndex(1);
        delegate.setModelData(box, &model, index);
        QCOMPARE(index.data(Qt::EditRole), QVariant(1));
    }
}

void DelegatesTest::choicesByKeyboard()
{
    QStandardItemModel model(1, 1);
    const QModelIndex index = model.index(0, 0);
    model.setData(index, QStringList{"None", "Travel", "Work"}, Role::EnumList);
    model.setData(index, 0, Qt::EditRole);
    QTableView view;
    view.setModel(&model);
    view.setItemDelegate(new EnumDelegate(&view));
    view.show();
    view.setCurrentIndex(index);
    view.edit(index);
    // Becomes null if the view deletes the editor, so the check below can tell a closed editor
    // from an open one without touching freed memory.
    const QPointer<QComboBox> box = view.viewport()->findChild<QComboBox *>();
    QTest::keyClick(box, Qt::Key_Down);
    // Each arrow key makes the combo box report a choice. If the delegate took the first as final,
    // the editor would close at "Travel" and this key would have no box to go to.
    QTest::keyClick(box, Qt::Key_Down);
    QVERIFY(box && box->isVisible());
    QTest::keyClick(box, Qt::Key_Return);
    // From 0, two steps down lead to 2, written once the event loop has handled Return.
    QTRY_COMPARE(index.data(Qt::EditRole), QVariant(2));
}

void DelegatesTest::moneyHasItsSign_data()
{
    QTest::addColumn<QString>("cell");
    QTest::addColumn<QString>("field");

    QTest::newRow("behind the amount") << "1,234.50 €" << "1,234.50 €";
    // The space belongs to the sign, so the prefix is "CHF " and the field reads the same way as
    // the cell.
    QTest::newRow("letters before it") << "CHF 0.50" << "CHF 1,234.50";
    // With no sign in the cell both prefix and suffix are empty. The decimals come from the field,
    // not from the cell's "3".
    QTest::newRow("none") << "3" << "1,234.50";
}

void DelegatesTest::moneyHasItsSign()
{
    struct Amount : QStandardItemModel {
        QString shown;
        // The number to edit and the text on display are kept apart, so each row can change the
        // sign while the amount stays 1234.5.
        QVariant data(const QModelIndex &, int role) const override { return role == Qt::EditRole ? QVariant(1234.5) : QVariant(shown); }
    } model;
    QFETCH(QString, cell);
    model.shown = cell;
    // Until there is a row and a column, index(0, 0) is invalid and the delegate would get no
    // data.
    model.setRowCount(1);
    model.setColumnCount(1);
    QWidget window;
    MoneyDelegate delegate;
    auto *field = qobject_cast<QDoubleSpinBox *>(delegate.createEditor(&window, {}, model.index(0, 0)));
    delegate.setEditorData(field, model.index(0, 0));
    QTEST(field->text(), "field");
    // A spin box leaves prefix and suffix out of the selection, so typing replaces the number
    // alone and the sign has to survive it.
    field->selectAll();
    QTest::keyClicks(field, "7.25");
    QVERIFY(field->hasAcceptableInput());
    QCOMPARE(field->value(), 7.25);
}

void DelegatesTest::seenChoicesStay()
{
    QStandardItemModel model(1, 1);
    const QModelIndex index = model.index(0, 0);
    model.setData(index, QStringList{"Africa/Abidjan", "America/New_York"}, Role::EnumList);
    QWidget window;
    EnumDelegate delegate;
    // "US/Eastern" isn't in the list, so the editor adds it as a third choice at place 2 and finds
    // it there again when asked to write. An empty text counts as place 0. In both cases the place
    // hasn't changed and the cell keeps its text.
    for (const char *value : {"US/Eastern", ""}) {
        model.setData(index, value, Qt::EditRole);
        auto *box = qobject_cast<QComboBox *>(delegate.createEditor(&window, {}, index));
        delegate.setEditorData(box, index);
        // For the empty text the box shows the first choice, which is not the cell's value.
        if (*value)
            QCOMPARE(box->currentText(), QString(value));
        delegate.setModelData(box, &model, index);
        QCOMPARE(index.data(Qt::EditRole), QVariant(value));
    }
}

QTEST_MAIN(DelegatesTest)
#include "DelegatesTest.moc"
