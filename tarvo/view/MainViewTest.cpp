// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Document.h"
#include "Factory.h"
#include "InsertFileDialog.h"
#include "MainSchedule.h"
#include "MondrelSettings.h"
#include "Project.h"
#include "Relation.h"
#include "ReportDesignDialog.h"
#include "Resource.h"
#include "SampleProject.h"
#include "ScheduleEditor.h"
#include "ScheduleManager.h"
#include "Task.h"
#include "TaskCommands.h"
#include "TaskDialog.h"
#include "TaskEditor.h"
#include "TreeViewBase.h"
#include "mndpart.h"
#include "mndview.h"
#include "mndviewlist.h"

#include <Desktop.h>
#include <QAction>
#include <QComboBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTemporaryFile>
#include <QTest>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyMainWindow.h>

using namespace Mondrel;

namespace
{
// Drives the main view through its slots, actions and dialogs, then checks the project, the undo
// stack and the questions that were asked. Apart from openDialogsHoldTheWindow(), the tests work
// on a Window, which holds a part with its document and view. Questions go to a handler set in
// initTestCase(), which notes them in m_told and answers from m_answer and m_file; init() resets
// the first two before each test. Calculations, new views and deferred deletions need the event
// loop, so the tests wait or send posted events before they look.
struct Window {
    Window()
        : part(new PartPart(nullptr))
        , document(new Mondrel::Part(part.get()))
    {
        part->setDocument(document);
        document->setAutoSave(0);
        view = static_cast<View *>(part->createView(nullptr));
    }

    Project &project() { return document->getProject(); }
    QString lastStep() const { return document->undoStack()->undoText(); }

    // Adds by a command of the document, as undo steps are counted in these tests. A test that
    // compares counts has to read the first one after its tasks are added.
    Task *addTask(const QString &name, Node *parent = nullptr)
    {
        Task *task = project().createTask();
        task->setName(name);
        task->estimate()->setType(Estimate::Type_Duration);
        document->addCommand(parent ? new SubtaskAddCmd(&project(), task, parent) : new TaskAddCmd(&project(), task, nullptr));
        return task;
    }

    // Relies on a new schedule being the last one on the top level.
    ScheduleManager *addSchedule()
    {
        view->slotAddScheduleManager(&project());
        return project().scheduleManagers().last();
    }

    std::unique_ptr<PartPart> part; // takes the view along
    Mondrel::Part *document;
    View *view;
};
}

class MainViewTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void init();
    void addsTasksInDialogs();
    void goesOnFromTheTaskAdded();
    void takesTheFileToInsertByReturn();
    void deletesTasksInOneStep();
    void severalTasksAreNotTheProject();
    void openDialogsHoldTheWindow();
    void keepsMovedSchedulesInSight();
    void namesNewSchedules();
    void showsSchedules();
    void keepsBaselines();
    void closesWhileCalculating();
    void mailsPackages();
    void keepsTaskModules();
    void refusesOtherFilesAsReports();

private:
    // The handler's answer to a question for a file to open. init() leaves it alone.
    QString m_file;
    // The texts of the questions and messages since init(), oldest first.
    QStringList m_told;
    // For questions with Continue and Cancel; the others are answered with Ok.
    VyAsk::Button m_answer = VyAsk::Continue;
};

void MainViewTest::initTestCase()
{
    VyAsk::setHandler([this](const VyAsk::Question &question) {
        m_told << question.text;
        return VyAsk::Answer{question.kind == VyAsk::ContinueCancel ? m_answer : VyAsk::Ok, question.kind == VyAsk::OpenFile ? m_file : QString()};
    });
}

void MainViewTest::init()
{
    m_told.clear();
    m_answer = VyAsk::Continue;
}

void MainViewTest::refusesOtherFilesAsReports()
{
    QTemporaryFile file;
    // The text has to be flushed, since the view opens the file by its name.
    QVERIFY(file.open() && file.write("<tarvo/>") > 0 && file.flush());
    m_file = file.fileName();
    Window window;
    window.view->findChild<QAction *>("reportdesigner_open_file")->trigger();
    QVERIFY(m_told.last().contains("not a report definition"));
    QVERIFY(!window.view->findChild<Mondrel::ReportDesignDialog *>());

    // The new text is longer than the 8 characters it overwrites, so nothing of the old one is
    // left at the end.
    QVERIFY(file.seek(0) && file.write("<tarvoreportdefinition><report:content/></tarvoreportdefinition>") > 0 && file.flush());
    window.view->findChild<QAction *>("reportdesigner_open_file")->trigger();
    QVERIFY(window.view->findChild<Mondrel::ReportDesignDialog *>());
}

void MainViewTest::addsTasksInDialogs()
{
    Window window;
    window.view->slotAddTask();
    auto *dialog = window.view->findChild<TaskAddDialog *>();
    // The keys go to whatever has the focus, so this also fails if the dialog doesn't open with
    // the name field ready.
    QTest::keyClicks(dialog->focusWidget(), "Dig");
    dialog->button(KDialog::Ok)->click();
    QCOMPARE(window.project().allNodes().count(), 1);
    QCOMPARE(window.project().childNode(0)->name(), QString("Dig"));
    QCOMPARE(window.document->undoStack()->count(), 1);

    window.view->slotAddMilestone();
    // A dialog waiting for its deferred deletion is still a child of the view, and findChild()
    // might return it instead of the new one.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    dialog = window.view->findChild<TaskAddDialog *>();
    dialog->button(KDialog::Cancel)->click();
    QCOMPARE(window.document->undoStack()->count(), 1);

    MondrelSettings::setDescription("<b>Talk to Ann</b>"); // of new tasks
    window.view->slotAddMilestone();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    window.view->findChild<TaskAddDialog *>()->accept();
    // The settings are shared by the whole process. They are put back before the next checks,
    // because a failed QCOMPARE leaves the function.
    MondrelSettings::self()->setDefaults();
    QCOMPARE(window.project().allNodes().last()->type(), int(Node::Type_Milestone));
    QCOMPARE(window.project().allNodes().last()->description(), QString());
    QCOMPARE(window.lastStep(), QString("Add milestone"));
}

void MainViewTest::goesOnFromTheTaskAdded()
{
    Window window;
    window.view->show();
    // The views are not there at once after show(), and the list can't choose one before.
    QTRY_VERIFY(window.view->hasViews());
    auto *list = window.view->findChild<ViewListWidget *>();
    list->setCurrentItem(list->findItem("TaskEditor"));
    const auto add = [&](void (View::*open)()) {
        (window.view->*open)();
        window.view->findChild<TaskAddDialog *>()->accept();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    };
    // Each added task is to become the current one: the second goes below the first, the third
    // beside the second. That makes 1 task on top with 2 children; if the first stayed current, it
    // would be 2 on top and 1 child.
    add(&View::slotAddTask);
    add(&View::slotAddSubTask);
    add(&View::slotAddTask);
    QCOMPARE(window.project().numChildren(), 1);
    QCOMPARE(window.project().childNode(0)->numChildren(), 2);

    // Puts the third task below the second, which had no children and so wasn't open.
    window.view->slotIndentTask();
    const TreeViewBase *tree = window.view->findChild<TaskEditor *>()->tree();
    QVERIFY(tree->isExpanded(tree->currentIndex().parent())); // the task stays in sight
}

void MainViewTest::takesTheFileToInsertByReturn()
{
    Window window;
    InsertFileDialog dialog(window.project(), nullptr, nullptr);
    dialog.show();
    auto *field = dialog.findChild<QLineEdit *>();
    // Being local and existing, the file enables Ok at once. A disabled button would ignore the
    // click that Return causes.
    field->setText(QCoreApplication::applicationFilePath()); // any file
    QTest::keyClick(field, Qt::Key_Return);
    QCOMPARE(dialog.result(), int(QDialog::Accepted));
}

void MainViewTest::deletesTasksInOneStep()
{
    Window window;
    Task *phase = window.addTask("Phase");
    Task *dig = window.addTask("Dig", phase);
    Task *paint = window.addTask("Paint");
    const int steps = window.document->undoStack()->count();

    // The project can't be deleted as a task, so no step may be added.
    window.view->slotDeleteTask(QList<Node *>{&window.project()});
    QCOMPARE(window.document->undoStack()->count(), steps);
    // The list names a phase and its own child. The child must not be deleted twice, and a single
    // undo has to bring back all three in their old order.
    window.view->slotDeleteTask(QList<Node *>{dig, phase, paint});
    QCOMPARE(window.document->undoStack()->count(), steps + 1);
    QCOMPARE(window.lastStep(), QString("Delete tasks"));
    QCOMPARE(window.project().allNodes().count(), 0);
    window.document->undoStack()->undo();
    QCOMPARE(window.project().allNodes(), QList<Node *>({phase, dig, paint}));
    QCOMPARE(m_told, QStringList());

    // Tasks without a schedule went without a question; scheduled ones are asked about, once for
    // the whole list.
    window.view->slotCalculateSchedule(&window.project(), window.addSchedule());
    QTRY_VERIFY(dig->isScheduled());
    m_answer = VyAsk::Cancel;
    window.view->slotDeleteTask(QList<Node *>{dig, paint});
    QCOMPARE(m_told.count(), 1);
    QCOMPARE(window.project().allNodes().count(), 3);
    SampleProject::report(dig, SampleProject::monday, 50, 0, 7);
    // The answer is still Cancel, so dig exists in the second round, too. The 7 hours reported on
    // it must be named both for the task itself and for the phase that contains it.
    for (Node *gone : {dig, phase}) { // nobody has it twice
        window.view->slotDeleteTask(gone);
        QVERIFY2(m_told.last().contains("7.0h"), qPrintable(m_told.last()));
    }
    QCOMPARE(m_told.count(), 3);
}

void MainViewTest::severalTasksAreNotTheProject()
{
    Window window;
    window.view->show();
    QTRY_VERIFY(window.view->hasViews());
    auto *list = window.view->findChild<ViewListWidget *>();
    list->setCurrentItem(list->findItem("TaskEditor"));
    window.addTask("Dig");
    window.addTask("Pour");
    Task *paint = window.addTask("Paint");
    // With nothing selected the project is the current node.
    QCOMPARE(window.view->currentNode(), &window.project());
    const TreeViewBase *tree = window.view->findChild<TaskEditor *>()->tree();
    const QAbstractItemModel &rows = *tree->model();
    // Selects two rows. There is then no single current node, and an action for one node must do
    // nothing rather than fall back to the project.
    tree->selectionModel()->select({rows.index(0, 0), rows.index(1, 0)}, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    QCOMPARE(window.view->currentNode(), nullptr);
    window.view->slotOpenNode();
    QVERIFY(!window.view->findChild<KDialog *>());
    // Without an argument the slot takes the selected rows, so just the third task remains.
    window.view->slotDeleteTask();
    QCOMPARE(window.project().allNodes(), QList<Node *>{paint});
}

void MainViewTest::openDialogsHoldTheWindow()
{
    VyMainWindow window(Factory::global());
    // No Window here, because the part goes into a real main window, whose close() is what is
    // tested.
    auto *part = new PartPart(nullptr);
    auto *document = new Mondrel::Part(part);
    part->setDocument(document);
    document->setAutoSave(0);
    window.setPart(part);
    window.show();
    ReportDesignDialog design({}, {}, window.activeView());
    design.show();
    design.findChild<QPlainTextEdit *>()->setPlainText("var changed;");
    // Closing is refused while the dialog holds a changed text, and the last check shows that this
    // happens without a question.
    QVERIFY(!window.close());
    design.findChild<QPlainTextEdit *>()->undo();
    QVERIFY(m_told.isEmpty());
}

void MainViewTest::keepsMovedSchedulesInSight()
{
    Window window;
    window.view->show();
    QTRY_VERIFY(window.view->hasViews());
    auto *list = window.view->findChild<ViewListWidget *>();
    list->setCurrentItem(list->findItem("ScheduleHandlerView"));
    window.addSchedule();
    window.addSchedule(); // which is selected
    const auto *editor = window.view->findChild<ScheduleEditor *>();
    const auto actions = editor->actionList("view_actions");
    for (QAction *action : actions) {
        // The action is found by its text, so the test has to run untranslated.
        if (action->text() == "Move Below Previous")
            action->trigger();
    }
    // The second schedule has become a child of the first, which leaves one on the top level. Its
    // parent must be open for it to be seen.
    QCOMPARE(window.project().scheduleManagers().count(), 1);
    QVERIFY(editor->tree()->isExpanded(editor->tree()->model()->index(0, 0)));
}

void MainViewTest::namesNewSchedules()
{
    Window window;
    window.view->show();
    QTRY_VERIFY(window.view->hasViews());
    auto *list = window.view->findChild<ViewListWidget *>();
    list->setCurrentItem(list->findItem("ScheduleHandlerView"));
    const auto *editor = window.view->findChild<ScheduleEditor *>();
    for (const char *name : {"First draft", "Without overtime"}) {
        // The first of these actions adds a schedule and opens its name for typing, so the field
        // has to be there right after the trigger.
        editor->actionList("view_actions").first()->trigger();
        auto *field = editor->tree()->viewport()->findChild<QLineEdit *>();
        QVERIFY(field);
        QTest::keyClicks(field, name);
        QTest::keyClick(field, Qt::Key_Return);
        QTRY_COMPARE(window.project().scheduleManagers().last()->name(), QString(name));
        // Removes the closed editor, or the next round might find it instead of the new one.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

void MainViewTest::showsSchedules()
{
    Window window;
    window.addTask("Dig");
    ScheduleManager *first = window.addSchedule();
    ScheduleManager *second = window.addSchedule();
    QVERIFY(first->name() != second->name());
    // Schedules without a result are not shown, hence no manager and the id -1.
    QCOMPARE(window.view->currentScheduleManager(), nullptr);
    QCOMPARE(window.view->activeScheduleId(), -1L);

    window.view->slotCalculateSchedule(&window.project(), first);
    QTRY_COMPARE(window.view->currentScheduleManager(), first);
    // While one result is shown, the first result of another schedule must not take its place.
    window.view->slotCalculateSchedule(&window.project(), second);
    QTRY_VERIFY(second->isScheduled());
    QCOMPARE(window.view->currentScheduleManager(), first);

    // Chosen twice before the event loop runs, views hear of none, then of the last.
    QTest::qWait(200); // the views come, and hear of the schedule
    QList<ScheduleManager *> announced;
    connect(window.view, &View::currentScheduleManagerChanged, this, [&](ScheduleManager *manager) { announced << manager; });
    window.view->setActiveSchedule(second->expected()->id());
    window.view->setActiveSchedule(first->expected()->id());
    window.view->setActiveSchedule(second->expected()->id());
    // -1 stands for no schedule. The choice is expected to stay with the second one.
    window.view->setActiveSchedule(-1);
    QTRY_COMPARE(announced, QList<ScheduleManager *>({nullptr, second}));
    const auto *choice = window.view->viewList()->findChild<QComboBox *>();
    QCOMPARE(choice->count(), 2);
    QCOMPARE(choice->currentText(), second->name());
    // The lambda refers to announced, which is destroyed before window, and the window might still
    // emit the signal while it goes.
    window.view->disconnect(this);

    // A new result is shown, its undo leaves the other schedule.
    const long former = second->expected()->id();
    window.view->slotCalculateSchedule(&window.project(), second);
    // A new id shows that there is a new result, not the former one.
    QTRY_VERIFY(second->expected()->id() != former && !second->scheduling());
    QTRY_COMPARE(window.view->currentScheduleManager(), second);
    // The two steps are the two calculations of the second schedule. Without them it has no
    // result, and the view returns to the first.
    window.document->undoStack()->undo();
    window.document->undoStack()->undo();
    QCOMPARE(window.view->currentScheduleManager(), first);
    first->setName("Week 9");
    // Sorted as plain text, "Week 10" would come before "Week 9". Entry 0 shows that the list
    // isn't ordered that way.
    second->setName("Week 10");
    QCOMPARE(choice->itemText(0), QString("Week 9"));
}

void MainViewTest::keepsBaselines()
{
    Window window;
    window.addTask("Dig");
    ScheduleManager *first = window.addSchedule();
    ScheduleManager *second = window.addSchedule();
    window.view->slotBaselineSchedule(&window.project(), first);
    QVERIFY2(!first->baselined(), "it has no result");
    window.view->slotCalculateSchedule(&window.project(), first);
    QTRY_VERIFY(first->isScheduled() && !first->scheduling());
    window.view->slotBaselineSchedule(&window.project(), first);
    QVERIFY(first->baselined());

    const int steps = window.document->undoStack()->count();
    // With a baseline in place, calculating does nothing and says nothing, while a baseline for
    // another schedule is refused with a message. Neither adds an undo step.
    window.view->slotCalculateSchedule(&window.project(), first);
    window.view->slotBaselineSchedule(&window.project(), second);
    QCOMPARE(window.document->undoStack()->count(), steps);
    QCOMPARE(m_told, QStringList("Cannot baseline. The project is already baselined."));
    // On the schedule that has the baseline the slot would take it away; with Cancel it stays.
    m_answer = VyAsk::Cancel;
    window.view->slotBaselineSchedule(&window.project(), first);
    QVERIFY(first->baselined());
}

void MainViewTest::closesWhileCalculating()
{
    // The waits in milliseconds let the window close at different stages of the calculation. There
    // is nothing to compare: the test passes if destroying the window neither crashes nor hangs.
    for (int wait : {0, 5, 20}) {
        Window window;
        Node *before = nullptr;
        // A chain of 500 tasks, each linked to the one before, keeps the calculation busy for a
        // while.
        for (int i = 0; i < 500; ++i) {
            Task *task = window.addTask(QString::number(i));
            if (before)
                window.project().addRelation(new Relation(before, task));
            before = task;
        }
        window.view->slotCalculateSchedule(&window.project(), window.addSchedule());
        QTest::qWait(wait);
    }
}

void MainViewTest::mailsPackages()
{
    QList<Desktop::Mail> mails;
    Desktop::setHandler({[&](const Desktop::Mail &mail) { mails << mail; }, {}});
    Window window;
    window.project().setName("House");
    QList<Node *> tasks{window.addTask("Dig"), window.addTask("Paint")};
    Resource john;
    john.setName("John");
    john.setEmail("john@example.org");
    window.view->slotMailWorkpackage(tasks.first(), &john);
    window.view->slotMailWorkpackages(tasks, &john);
    // Without a resource there is nobody to write to, so three calls make two mails.
    window.view->slotMailWorkpackages(tasks, nullptr);
    QCOMPARE(mails.count(), 2);
    const auto cell = [](const Node *node, int column) { return NodeModel().data(node, column, Qt::DisplayRole).toString(); };
    QCOMPARE(cell(tasks.last(), NodeModel::NodePackageStatus), QString("Sent"));
    QCOMPARE(cell(tasks.last(), NodeModel::NodeOwner), QString("John"));
    // Takes back the second mailing, the one that included Paint, so its status returns to None.
    window.document->undoStack()->undo();
    QCOMPARE(cell(tasks.last(), NodeModel::NodePackageStatus), QString("None"));
    QCOMPARE(mails.first().recipient, QString("John <john@example.org>"));
    QCOMPARE(mails.first().subject, QString("Work Package: Dig"));
    QCOMPARE(mails.first().text, QString("House\nDig"));
    QCOMPARE(mails.last().text, QString("Dig\nPaint\n"));
    QCOMPARE(mails.last().attachments.count(), 2);
    john.setEmail(QString());
    window.view->slotMailWorkpackage(tasks.first(), &john);
    // Without an address the bare name is the recipient. This is the third mail.
    QCOMPARE(mails.last().recipient, QString("John"));

    // A plan that came from elsewhere may name any file.
    auto *secret = new Document(QUrl("file:///etc/hostname"), Document::Type_Product, Document::SendAs_Copy);
    tasks.first()->documents().addDocument(secret);
    m_answer = VyAsk::Cancel;
    window.view->slotMailWorkpackage(tasks.first(), &john);
    window.view->slotMailWorkpackages(tasks, &john);
    // Both calls were cancelled, so there are still three mails, but each has asked and named the
    // file.
    QCOMPARE(mails.count(), 3);
    QCOMPARE(m_told.count(), 2);
    QVERIFY(m_told.last().contains("/etc/hostname"));
    m_answer = VyAsk::Continue;
    m_told.clear();

    // What can't be read isn't left out of the mail without a word.
    tasks.last()->documents().addDocument(new Document(QUrl("file:///nowhere/plan.odt"), Document::Type_Product, Document::SendAs_Copy));
    window.view->slotMailWorkpackage(tasks.last(), &john);
    QCOMPARE(mails.count(), 3);
    // value() gives an empty text if there is no second message, so the test fails here instead of
    // crashing.
    QVERIFY(m_told.value(1).contains("/nowhere/plan.odt"));
    // The attachments are files that were written for the mails. Removing them cleans up and also
    // proves that they existed.
    for (const Desktop::Mail &mail : qAsConst(mails)) {
        for (const QString &file : mail.attachments)
            QVERIFY(QFile::remove(file));
    }
    // The handler refers to the local list of mails and must not outlive it.
    Desktop::setHandler({});
}

void MainViewTest::keepsTaskModules()
{
    Window window;
    Project module;
    module.setName("Roof");
    Task *tiles = module.createTask();
    tiles->setName("Tiles");
    tiles->setConstraintStartTime(DateTime(QDate(2020, 1, 11), QTime(8, 0)));
    module.addTask(tiles, &module);
    // The task starts 10 days and 8 hours after its module. In a project that starts on 1 March
    // 2027 it is therefore expected on 11 March at 8:00.
    module.setConstraintStartTime(DateTime(QDate(2020, 1, 1), QTime(0, 0)));
    window.project().setConstraintStartTime(DateTime(QDate(2027, 3, 1), QTime(0, 0)));
    // The bare name is enough: the module is stored among the task modules, where findResource()
    // looks for it.
    window.view->saveTaskModule(QUrl("roof.tarvo"), &module);
    const QString file = VyComponentData::findResource("tarvo_taskmodules", "roof.tarvo");
    QVERIFY(!file.isEmpty());
    window.document->insertModule(QUrl::fromLocalFile(file).toString(), nullptr, nullptr);
    // The insertion ends later, in the event loop, so the count is waited for.
    QTRY_COMPARE(window.project().allNodes().count(), 1);
    QCOMPARE(window.project().allNodes().first()->name(), QString("Tiles"));
    QCOMPARE(window.project().allNodes().first()->constraintStartTime(), DateTime(QDate(2027, 3, 11), QTime(8, 0)));
    // The file lies outside the test's own data and would be found again in later runs.
    QVERIFY(QFile::remove(file));
}

QTEST_MAIN(MainViewTest)
#include "MainViewTest.moc"
