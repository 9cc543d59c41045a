// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DurationSpinBox.h"
#include "Factory.h"
#include "MondrelSettings.h"
#include "Task.h"
#include "mndpart.h"
#include "mndview.h"

#include <KConfigDialog>
#include <QAbstractItemView>
#include <QDialogButtonBox>
#include <QPushButton>
#include <QTest>
#include <QTextEdit>

using namespace Mondrel;

// Checks the settings from two sides: what Config makes of them for tasks and colours, and how the
// dialog loads, edits and applies them. Both tests work on the one shared MondrelSettings object,
// so each puts the defaults back before it ends. The dialog test also saves them, because applying
// has written its changes to the file.
class SettingsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void newTasks();
    void dialog();
};

void SettingsTest::newTasks()
{
    const Config config;
    const Task &task = config.taskDefaults();
    QCOMPARE(task.leader(), QString());
    QCOMPARE(task.constraint(), int(Node::AsSoonAsPossible));
    QCOMPARE(task.estimate()->expectedEstimate(), 8.0);
    QCOMPARE(task.estimate()->unit(), int(Duration::Unit_Hour));
    QCOMPARE(task.estimate()->optimisticRatio(), -75);

    // Each operation has the colour of its own key.
    MondrelSettings::setTaskErrorColor(QColor("#123456"));
    // A flat gradient makes the brush plain, so that it can be compared with one made from the
    // colour alone.
    MondrelSettings::setColorGradientType(MondrelSettings::EnumColorGradientType::Flat);
    QCOMPARE(config.taskErrorColor(), QBrush(QColor("#123456")));
    QVERIFY(config.taskCriticalColor() != config.taskErrorColor());
    // Otherwise the colour and the gradient would stay set for what follows.
    MondrelSettings::self()->setDefaults();

    MondrelSettings::setStartTimeUsage(MondrelSettings::EnumStartTimeUsage::CurrentDate);
    MondrelSettings::setConstraintStartTime(QDateTime(QDate(2010, 5, 3), QTime(14, 30)));
    // Only 14:30 is taken from the stored moment; its day, 3 May 2010, gives way to today.
    QCOMPARE(config.taskDefaults().constraintStartTime(), DateTime(QDate::currentDate(), QTime(14, 30)));
    MondrelSettings::self()->setDefaults();
}

void SettingsTest::dialog()
{
    PartPart part(nullptr);
    auto *document = new Mondrel::Part(&part);
    part.setDocument(document);
    View view(&part, document, nullptr);
    view.slotConfigure();
    KConfigDialog *dialog = KConfigDialog::exists("Tarvo Settings");
    QVERIFY(dialog);
    const QPushButton *apply = dialog->findChild<QDialogButtonBox *>()->button(QDialogButtonBox::Apply);
    // Lets events still in the queue take effect before the state of the button and the focus are
    // looked at.
    QCoreApplication::processEvents();
    QVERIFY2(!apply->isEnabled(), "nobody has changed anything");
    QVERIFY2(qobject_cast<QAbstractItemView *>(dialog->focusWidget()), "the keyboard begins at the list of pages");

    auto *estimate = dialog->findChild<DurationSpinBox *>("kcfg_ExpectedEstimate");
    // The typed text is to replace the old value, not to be added to it.
    estimate->selectAll();
    QTest::keyClicks(estimate, "2 weeks");
    // Leaving the field ends the input, which is then split into the number 2 and the unit week.
    QTest::keyClick(estimate, Qt::Key_Tab);
    QVERIFY(apply->isEnabled());
    auto *description = dialog->findChild<QTextEdit *>("kcfg_Description");
    description->setPlainText("Check it twice");
    // Text set from code doesn't count as edited, and RichTextSetting::setting() would then return
    // the stored text.
    description->document()->setModified(true);
    dialog->findChild<QDialogButtonBox *>()->button(QDialogButtonBox::Apply)->click();
    QCOMPARE(MondrelSettings::unit(), int(Duration::Unit_Week));
    QCOMPARE(MondrelSettings::expectedEstimate(), 2.0);
    QVERIFY(MondrelSettings::description().contains("Check it twice"));
    QVERIFY(!apply->isEnabled());
    dialog->close();
    MondrelSettings::self()->setDefaults();
    MondrelSettings::self()->save();
}

QTEST_MAIN(SettingsTest)
#include "SettingsTest.moc"
