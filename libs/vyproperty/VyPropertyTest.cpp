// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EditorView.h"
#include "Set.h"

#include <QComboBox>
#include <QLineEdit>
#include <QSpinBox>
#include <QtTest>

using namespace VyProperty;

// Tests sets, properties and the editor view together, mostly by sending keys and clicks to the
// view and then reading the property. `watch` starts a fresh record in `changes` of the names a
// set reports, so it is called after the preparations whose changes shouldn't count. `open` brings
// up the editor of the first row, which is why the property to be edited is added first. Editors
// may close and commit through the event loop; checks that depend on this use the QTRY macros.
class VyPropertyTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void speaksUpOnlyOnRealChanges();
    void unknownNameIsHarmless();
    void followsRenamingAndDeletion();

    void showsValues_data();
    void showsValues();
    void writesOnlyWhatWasChanged();
    void editsWithTheKeyboard();
    void switchesBoxes();
    void deleteTakesAPictureAway();
    void escapeTakesBack();
    void survivesItsSet();

private:
    QStringList changes; // of the set in `watch`
    void watch(Set &set);
    /// Opens the editor of the first row.
    template<class Editor> static Editor *open(EditorView &view);
};

void VyPropertyTest::watch(Set &set)
{
    changes.clear();
    // The sets are local to the tests, and each connection ends with its set.
    connect(&set, &Set::propertyChanged, this, [this](Set &, Property &property) { changes << property.name(); });
}

template<class Editor> Editor *VyPropertyTest::open(EditorView &view)
{
    view.show();
    // F2 edits the current item, so this has to come before the key.
    view.setCurrentItem(view.topLevelItem(0));
    view.setFocus();
    QTest::keyClick(&view, Qt::Key_F2);
    // Editors are children of the viewport. The result is null if the row opened an editor of
    // another type.
    return view.viewport()->findChild<Editor *>();
}

void VyPropertyTest::speaksUpOnlyOnRealChanges()
{
    Set set;
    set.addProperty(new Property("width", 2.0));
    watch(set);
    set.property("width").setValue(2.0);
    QCOMPARE(changes, QStringList());
    // Text counts as a change although the number is the same, which makes two entries together
    // with the 3.0 below.
    set.property("width").setValue("2"); // as a file has it
    set.property("width").setValue(3.0);
    QCOMPARE(changes, QStringList({"width", "width"}));
    QCOMPARE(set.property("width").value().userType(), int(QMetaType::Double));
}

void VyPropertyTest::unknownNameIsHarmless()
{
    Set set;
    // For an unknown name the set hands out its null property, which takes a name and a value
    // without keeping them. The second lookup must still find nothing.
    Property &nothing = set.property("height");
    nothing.setName("height");
    nothing.setValue(1);
    QVERIFY(nothing.isNull());
    QVERIFY(!set.property("height").value().isValid());
}

void VyPropertyTest::followsRenamingAndDeletion()
{
    Set set;
    set.addProperty(new Property("Position", 1));
    const auto doomed = new Property("doomed", 1);
    set.addProperty(doomed);
    set.property("Position").setName("Start");
    // The set has to drop a property deleted from outside, or its destructor would delete it
    // again.
    delete doomed;
    QCOMPARE(set.property("Start").value().toInt(), 1);
    QVERIFY(set.property("Position").isNull());
    QVERIFY(set.property("doomed").isNull());
}

void VyPropertyTest::showsValues_data()
{
    // "made" is the first value and gives the property its type; "set" is put in later and may be
    // of another type, as when text comes from a file.
    QTest::addColumn<QVariant>("made");
    QTest::addColumn<QVariant>("set");
    QTest::addColumn<QString>("unit");
    QTest::addColumn<QString>("text");

    // An inch has 72 points, so 144 points are 2 inches.
    QTest::newRow("length in points") << QVariant(72.0) << QVariant(144.0) << "in" << "2.000 in";
    QTest::newRow("another unit") << QVariant(100) << QVariant(50) << "%" << "50%";
    QTest::newRow("number read as text") << QVariant(1.0) << QVariant("2.5") << "" << "2.50";
    QTest::newRow("color read as text") << QVariant(QColor(Qt::white)) << QVariant("#ff0000") << "" << "#ff0000";
    QTest::newRow("point") << QVariant(QPointF()) << QVariant(QPointF(1, 2)) << "" << "1.00; 2.00";
    // Has the same numbers as the point above, but sizes are joined by a cross instead of a
    // semicolon.
    QTest::newRow("size") << QVariant(QSizeF()) << QVariant(QSizeF(1, 2)) << "" << "1.00 × 2.00";
}

void VyPropertyTest::showsValues()
{
    QFETCH(QVariant, made);
    QFETCH(QVariant, set);
    QFETCH(QString, unit);

    Set properties;
    properties.addProperty(new Property("value", made));
    EditorView view;
    view.setPropertySet(&properties);
    // Unit and value are set only after the view has the set, so the row must show the new state
    // and not what it began with.
    properties.property("value").setOption("unit", unit);
    properties.property("value").setValue(set);
    QTEST(view.topLevelItem(0)->text(1), "text");
}

void VyPropertyTest::writesOnlyWhatWasChanged()
{
    // Writing the shown 1.18 cm back would make it about 33.45 points, so an editor that is merely
    // opened and closed must not write.
    constexpr double third = 100.0 / 3; // shown as 1.18 cm
    Set set;
    set.addProperty(new Property("height", third));
    set.property("height").setOption("unit", "cm");
    set.addProperty(new Property("grow", false));
    set.property("grow").setValue("true");
    watch(set);
    EditorView view;
    view.setPropertySet(&set);
    QCOMPARE(view.topLevelItem(1)->checkState(1), Qt::Checked);

    QTest::keyClick(open<QDoubleSpinBox>(view), Qt::Key_Return);
    // The editor is not deleted at once but from the event loop.
    QTRY_VERIFY(!view.viewport()->findChild<QDoubleSpinBox *>());
    QCOMPARE(changes, QStringList());
    // Compared exactly: even a tiny loss would mean that the rounded number had been written.
    QCOMPARE(set.property("height").value().toDouble(), third);

    const auto box = open<QDoubleSpinBox>(view);
    // Replaces the old number, which is selected when the editor opens. 2.54 cm are one inch, or
    // 72 points.
    QTest::keyClicks(box, "2.54");
    QTest::keyClick(box, Qt::Key_Return);
    QTRY_VERIFY(qFuzzyCompare(set.property("height").value().toDouble(), 72.0));
}

void VyPropertyTest::editsWithTheKeyboard()
{
    Set set;
    set.addProperty(new Property("source", QStringList{"", "a"}, QStringList{"", "Field A"}, ""));
    set.property("source").setOption("extraValueAllowed", "true");
    set.addProperty(new Property("name", "old"));
    // The text must now wait for the end of editing, unlike the choice above, which is written at
    // each key.
    set.property("name").setAutoSync(0);
    EditorView view;
    view.setPropertySet(&set);

    const auto choice = open<QComboBox>(view);
    choice->lineEdit()->selectAll();
    QTest::keyClicks(choice, "Field A");
    // The typed text is the name of an item, so its key is written.
    QCOMPARE(set.property("source").value().toString(), "a");
    QTest::keyClicks(choice, "+1");
    // With "+1" added it matches no item any more and is written as typed.
    QCOMPARE(set.property("source").value().toString(), "Field A+1");

    watch(set);
    QTest::keyClick(choice, Qt::Key_Tab); // on to the next property
    // Only direct children, as the combo box has a line edit of its own and may not be deleted
    // yet.
    const auto line = view.viewport()->findChild<QLineEdit *>(QString(), Qt::FindDirectChildrenOnly);
    QVERIFY(line);
    QTest::keyClicks(line, "new");
    // Shows both that typing writes nothing yet and that leaving the combo box didn't write its
    // value a second time.
    QCOMPARE(changes, QStringList());
    QTest::keyClick(line, Qt::Key_Return);
    QTRY_COMPARE(changes, QStringList("name"));
    QCOMPARE(set.property("name").value().toString(), "new");
}

void VyPropertyTest::switchesBoxes()
{
    Set set;
    set.addProperty(new Property("wrap", false));
    EditorView view;
    view.setPropertySet(&set);
    view.show();
    const QRect value = view.visualRect(view.model()->index(0, 1));
    // Ten pixels from the left edge of the value column is where the check box lies.
    QTest::mouseClick(view.viewport(), Qt::LeftButton, Qt::NoModifier, QPoint(value.left() + 10, value.center().y()));
    QCOMPARE(set.property("wrap").value(), QVariant(true));
    view.setCurrentItem(view.topLevelItem(0));
    // Space must switch the same box back by way of the current item.
    QTest::keyClick(&view, Qt::Key_Space);
    QCOMPARE(set.property("wrap").value(), QVariant(false));
}

void VyPropertyTest::deleteTakesAPictureAway()
{
    Set set;
    QPixmap picture(2, 2);
    picture.fill(Qt::red);
    set.addProperty(new Property("image", picture));
    EditorView view;
    view.setPropertySet(&set);
    view.setCurrentItem(view.topLevelItem(0));
    QTest::keyClick(&view, Qt::Key_Delete);
    QVERIFY(set.property("image").value().value<QPixmap>().isNull());
}

void VyPropertyTest::escapeTakesBack()
{
    Set set;
    set.addProperty(new Property("caption", "old"));
    EditorView view;
    view.setPropertySet(&set);
    const auto line = open<QLineEdit>(view);
    QTest::keyClicks(line, "new");
    // The property has already changed while typing, so Escape has to restore the old value and
    // not just close the editor.
    QCOMPARE(set.property("caption").value().toString(), "new");
    QTest::keyClick(line, Qt::Key_Escape);
    QCOMPARE(set.property("caption").value().toString(), "old");
}

void VyPropertyTest::survivesItsSet()
{
    // Declared outside the block so that it outlives the set.
    EditorView view;
    {
        Set set;
        set.addProperty(new Property("first", "text"));
        set.addProperty(new Property("second", QPointF()));
        view.setPropertySet(&set);
        // The row must go with its property, including the two rows for its numbers.
        delete &set.property("second");
        QCOMPARE(view.topLevelItemCount(), 1);
        // The editor stays open on purpose while the set is destroyed at the end of the block.
        QTest::keyClicks(open<QLineEdit>(view), "new");
    }
    QCOMPARE(view.topLevelItemCount(), 0);
    // Painting would reach any row left behind, whose property no longer exists.
    view.repaint();
}

QTEST_MAIN(VyPropertyTest)
#include "VyPropertyTest.moc"
