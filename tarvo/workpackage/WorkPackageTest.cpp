// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BuiltinSchedulerPlugin.h"
#include "Calendar.h"
#include "CompletionEntryItemModel.h"
#include "Document.h"
#include "DocumentChild.h"
#include "Factory.h"
#include "MainSchedule.h"
#include "MondrelSettings.h"
#include "MondrelWorkApplication.h"
#include "OwnEntriesModel.h"
#include "PackageCommands.h"
#include "Project.h"
#include "Resource.h"
#include "ResourceGroup.h"
#include "ResourceRequest.h"
#include "SampleProject.h"
#include "ScheduleManager.h"
#include "Task.h"
#include "TaskWorkPackageModel.h"
#include "WorkFactory.h"
#include "WorkPackageMergeDialog.h"
#include "mainwindow.h"
#include "mndpart.h"
#include "part.h"
#include "view.h"
#include "workpackage.h"

#include <Desktop.h>
#include <testing/FullDisk.h>
#include <KActionCollection>
#include <QDir>
#include <QDirIterator>
#include <QProcess>
#include <QPushButton>
#include <QSignalSpy>
#include <QStatusBar>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTest>
#include <QTreeView>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyStore.h>
#include <VyUndoStack.h>

#include <cstdio>

using namespace MondrelWork;
using Mondrel::Document;
using Mondrel::Task;
using Model = TaskWorkPackageModel;

namespace
{
// Tests how a worker's program keeps, merges and returns work packages, mostly with real files.
// Planner builds a small project, writes packages with send() and takes them back with takeBack(),
// while a Part opens them and keeps its own copies below m_projects. A new Part reads that folder
// again, which is how tests see what has been saved. init() empties the folder and m_told before
// each test, and the handler from initTestCase() answers questions and notes their texts in
// m_told. main() can also run the program as a child that saves until it is killed.
const QByteArray emptyReport("\1empty"); // nothing that an installed program would want to edit

/// A planner with one task for Ann, and a report that she is to write.
struct Planner {
    // SampleProject's Monday begins a span of 60 days. The project gets one group with Ann in it
    // and one task that asks for her, but no schedule until calculate() is called.
    explicit Planner(const QString &folder)
        : part(new Mondrel::PartPart(nullptr))
        , document(new Mondrel::Part(part.get()))
        , report(folder + "/report.unknown")
    {
        part->setDocument(document);
        document->setAutoSave(0);
        Mondrel::Project &project = document->getProject();
        project.setName("My House");
        project.setLeader("boss@example.org");
        project.setConstraintStartTime(Mondrel::SampleProject::monday.startOfDay());
        project.setConstraintEndTime(Mondrel::SampleProject::monday.addDays(60).startOfDay());
        Mondrel::SampleProject::setOfficeHours(*project.defaultCalendar());
        auto *group = new Mondrel::ResourceGroup;
        project.addResourceGroup(group);
        ann = new Mondrel::Resource;
        ann->setName("Ann");
        project.addResource(group, ann);
        task = project.createTask();
        task->setName("Write report");
        // Tests count on these 16 hours: half of them are 8, which is 4 for each once Bob shares
        // the task.
        task->estimate()->setExpectedEstimate(16);
        task->addRequest(new Mondrel::ResourceRequest(ann));
        project.addTask(task, &project);
        // Has to be there before send(), as the document below goes into the package as a copy.
        write(report, emptyReport);
        task->documents().addDocument(new Document(QUrl::fromLocalFile(report), Document::Type_Product, Document::SendAs_Copy));
    }

    // Uses the first schedule manager again if there is one, so a second call renews the schedule
    // rather than adding another. send() asks for the current schedule, so the expected one is
    // made current here.
    void calculate()
    {
        Mondrel::Project &project = document->getProject();
        Mondrel::ScheduleManager *manager = project.scheduleManagers().value(0);
        if (!manager) {
            manager = project.createScheduleManager();
            project.addScheduleManager(manager);
        }
        Mondrel::BuiltinSchedulerPlugin(nullptr).calculate(project, manager, true);
        project.setCurrentSchedule(manager->expected()->id());
    }

    /// All that lies in that folder.
    void takeBack(const QString &folder)
    {
        MondrelSettings::setRetrieveUrl(QUrl::fromLocalFile(folder));
        document->checkForWorkPackages();
        // The call doesn't hand over its dialog, so it is looked for among the windows; the first
        // that fits is taken. Clicking Yes merges the packages.
        Mondrel::WorkPackageMergeDialog *dialog = nullptr;
        const auto windows = QApplication::topLevelWidgets();
        for (QWidget *window : windows)
            dialog = dialog ? dialog : qobject_cast<Mondrel::WorkPackageMergeDialog *>(window);
        // A failed QVERIFY only leaves this function. The test is marked as failed but its next
        // lines still run.
        QVERIFY(dialog);
        dialog->button(KDialog::Yes)->click();
    }

    // Gives the path back, so that a call fits into fromLocalFile(). It is empty on failure, and
    // opening it then fails the test.
    QString send(const QString &path) const { return document->saveWorkPackageFormat(path, task, Mondrel::ScheduleId::Current, ann) ? path : QString(); }

    static void write(const QString &path, const QByteArray &text)
    {
        QFile file(path);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(text);
    }

    // Comes before document, because members are initialised in this order and document needs
    // part.get().
    std::unique_ptr<Mondrel::PartPart> part;
    Mondrel::Part *document;
    Mondrel::Resource *ann;
    Task *task;
    QString report;
};

// A file that can't be opened reads as empty, so compare only with content that isn't.
QByteArray read(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// Opens the package anew from the disk, so it shows what is saved and not what a Part holds in
// memory. The word "none" tells a missing entry from an empty one.
QByteArray entry(const QString &package, const QString &name)
{
    const std::unique_ptr<VyStore> store(VyStore::createStore(package, VyStore::Read));
    QByteArray content;
    return store->extractFile(name, content) ? content : QByteArray("none");
}

/// As if it were typed into the list.
bool enterPercent(Part &part, int percent)
{
    // The model passes its change on as a command; the connection hands it to the part, where it
    // can be undone. Row 0 is the first package.
    Model model(&part);
    model.setReadWrite(true);
    QObject::connect(&model, &Model::executeCommand, &part, &Part::addCommand);
    return model.setData(model.index(0, Model::NodeCompleted), percent);
}

// -1 means that there is no package at all, which 0 percent wouldn't tell.
int percentOf(const Part &part)
{
    return part.workPackageCount() ? part.workPackage(0)->task()->completion().percentFinished() : -1;
}

// QDirIterator promises no order, hence the sorting. Hidden files count too, so a temporary file
// left behind with a dot in front would show up.
QStringList filesBelow(const QString &folder)
{
    QStringList files;
    QDirIterator all(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (all.hasNext())
        files << QDir(folder).relativeFilePath(all.next());
    files.sort();
    return files;
}
}

class WorkPackageTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void init();
    void keepsProgressAtOnce();
    void keepsProgressOfNamelessProject();
    void usedEffortIsThatOfTheOwner();
    void travelsThereAndBack();
    void keepsWhatEditorsSave();
    void fullHome();
    void editedFilesOutsideThePackage_data();
    void editedFilesOutsideThePackage();
    void mergesNewerVersion();
    void renewedDocumentsStay();
    void sharesTheTaskWithNewcomers();
    void knowsWhoIsAway();
    void removedPackageCanReturn();
    void refusesDamagedFiles_data();
    void refusesDamagedFiles();
    void damagedAttachmentCostsNothingElse_data();
    void damagedAttachmentCostsNothingElse();
    void hostileNamesStayInside();
    void survivesBeingKilled();
    void windowShowsPackages();
    void listIsSortedByDates();
    void secondStartUsesTheSameWindow();

private:
    QString file(const char *name) const { return m_folder->filePath(name); }

    std::unique_ptr<QTemporaryDir> m_folder;
    QString m_projects;
    // Messages and questions since init(), in their order, without those that ask for a text.
    QStringList m_told;
    // The answer to a question for a text, here the command of the editor to start. init() leaves
    // it as it is.
    QString m_editor;
};

void WorkPackageTest::initTestCase()
{
    Factory::global();
    m_projects = VyComponentData::saveLocation("projects");
    // Answers in place of a user, so that no test waits for one. The work goes on each time: Yes,
    // Continue or Ok.
    VyAsk::setHandler([this](const VyAsk::Question &question) {
        if (question.kind == VyAsk::Text)
            return VyAsk::Answer{VyAsk::Ok, m_editor};
        m_told << question.text;
        return VyAsk::Answer{question.kind == VyAsk::YesNo ? VyAsk::Yes : (question.kind == VyAsk::ContinueCancel ? VyAsk::Continue : VyAsk::Ok), QString()};
    });
}

void WorkPackageTest::init()
{
    // Assigning a new folder destroys the former QTemporaryDir and with it its files.
    m_folder = std::make_unique<QTemporaryDir>();
    QDir(m_projects).removeRecursively();
    // Files extracted for editing lie in the cache and would otherwise still be there in the next
    // test.
    QDir(QStandardPaths::writableLocation(QStandardPaths::CacheLocation)).removeRecursively();
    m_told.clear();
}

// Each new Part reads the projects folder again, so its percentage proves that entering, undoing
// and redoing were saved without a call to save.
void WorkPackageTest::keepsProgressAtOnce()
{
    Planner planner(m_folder->path());
    Part part(nullptr, nullptr);
    QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("sent.tarvowork")))));
    // The path is made of the names without their spaces: "My House" and "Write report" become
    // MyHouse/Writereport_, followed by the id of the task.
    QCOMPARE(filesBelow(m_projects), QStringList("MyHouse/Writereport_" + planner.task->id() + ".tarvowork"));

    // Nothing is finished yet, but whoever starts to edit the cell is offered a time of today or
    // later.
    QVERIFY(Model(&part).index(0, Model::NodeActualFinish).data(Qt::EditRole).toDateTime() > QDate::currentDate().startOfDay());
    QVERIFY(enterPercent(part, 40));
    QVERIFY(!part.isModified());
    QCOMPARE(percentOf(Part(nullptr, nullptr)), 40);
    part.undoStack()->undo();
    QCOMPARE(percentOf(Part(nullptr, nullptr)), 0);
    part.undoStack()->redo();
    QCOMPARE(percentOf(Part(nullptr, nullptr)), 40);
    for (int i = 0; i < 3; ++i)
        QVERIFY(part.saveWorkPackages());
    QCOMPARE(entry(part.workPackage(0)->filePath(), "report.unknown"), emptyReport);
    QCOMPARE(m_told, QStringList());
}

// The project's name goes into the path of the saved package, so an empty one is a special case.
// Each round loads the package in a new Part; the second must find and replace what the first has
// saved.
void WorkPackageTest::keepsProgressOfNamelessProject()
{
    Planner planner(m_folder->path());
    planner.document->getProject().setName(QString());
    QVERIFY(Part(nullptr, nullptr).openUrl(QUrl::fromLocalFile(planner.send(file("sent.tarvowork")))));
    for (int percent : {40, 80}) {
        Part part(nullptr, nullptr);
        QVERIFY(enterPercent(part, percent));
    }
    QCOMPARE(percentOf(Part(nullptr, nullptr)), 80);
}

void WorkPackageTest::usedEffortIsThatOfTheOwner()
{
    Planner planner(m_folder->path());
    auto *bob = new Mondrel::Resource;
    bob->setName("Bob");
    planner.document->getProject().addResource(planner.ann->parentGroup(), bob);
    planner.task->addRequest(new Mondrel::ResourceRequest(bob));
    planner.calculate();
    Part part(nullptr, nullptr);
    QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("sent.tarvowork")))));

    Task *task = part.workPackage(0)->task();
    // A copy, so that the entries made here leave the package's task alone.
    Mondrel::Completion told(task->completion());
    OwnEntriesModel entries(planner.ann, nullptr);
    entries.setTask(task);
    entries.setCompletion(&told);
    entries.showHoursOf(part.workPackage(0)->project()->findResource(task->workPackage().ownerId()));
    const int row = entries.addRow(Mondrel::SampleProject::monday).row();
    const QModelIndex used = entries.index(row, Mondrel::CompletionEntryItemModel::UsedEffort);
    // 50 percent of 16 hours are 8, shared by two.
    QVERIFY(entries.setData(entries.index(row, Mondrel::CompletionEntryItemModel::Completed), 50));
    QCOMPARE(used.data(Qt::EditRole).toDouble(), 4.0); // Bob has done as much
    QCOMPARE(entries.index(row, OwnEntriesModel::ActualEffort).data().toString(), used.data().toString());
    QVERIFY(entries.setData(used, 4.0)); // he says so, too
    // 60 percent would be 9.6 hours or 4.8 for each, but a number that was entered by hand no
    // longer follows the percentage.
    QVERIFY(entries.setData(entries.index(row, Mondrel::CompletionEntryItemModel::Completed), 60));
    QCOMPARE(used.data(Qt::EditRole).toDouble(), 4.0);
    QVERIFY(entries.setData(used, 6));
    QCOMPARE(used.data(Qt::EditRole).toDouble(), 6.0);
}

// Follows a package from the planner to the worker, through an edit and a mail, and back. At the
// end one undo has to take the reported progress out of the planner's task again.
void WorkPackageTest::travelsThereAndBack()
{
    Planner planner(m_folder->path());
    planner.calculate();
    Part part(nullptr, nullptr);
    QVERIFY(!part.actionCollection()->action("edit_sendpackage")->isEnabled());
    QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("sent.tarvowork")))));
    QVERIFY(enterPercent(part, 50));

    // An editor that writes a new file and puts it in the place of the old one.
    m_editor = file("editor");
    // Renaming puts another file at the same path, so watching only the file that was opened would
    // miss the change.
    Planner::write(m_editor, "#!/bin/sh\necho done > \"$1.new\" && mv \"$1.new\" \"$1\"\n");
    QFile::setPermissions(m_editor, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    const WorkPackage *package = part.workPackage(0);
    QVERIFY(package->hasNews());
    QVERIFY(part.editWorkpackageDocument(package->node()->documents().value(0)));
    // The editor runs as a process of its own, so its result turns up in the package only after a
    // while.
    QTRY_COMPARE(entry(package->filePath(), "report.unknown"), QByteArray("done\n"));

    Desktop::Mail mail;
    // The mail goes into a variable instead of a mail program. Its attachment is the file that
    // returns to the planner.
    Desktop::setHandler({[&](const Desktop::Mail &sent) { mail = sent; }, {}});
    auto *view = static_cast<View *>(part.widget());
    auto *tree = view->currentWidget()->findChild<QTreeView *>();
    QTRY_VERIFY(part.actionCollection()->action("edit_sendpackage")->isEnabled()); // what was opened is selected
    tree->setCurrentIndex(tree->model()->index(0, 0, tree->model()->index(0, 0))); // the report that was just written
    part.actionCollection()->action("edit_sendpackage")->trigger();
    QCOMPARE(mail.recipient, QString("boss@example.org"));
    QCOMPARE(mail.attachments.count(), 1);
    QVERIFY(!package->hasNews());
    // takeBack() takes everything in a folder, so the package gets one to itself.
    QVERIFY(QDir().mkdir(file("returned")));
    QVERIFY(QFile::rename(mail.attachments.first(), file("returned/report.tarvowork")));

    planner.takeBack(file("returned"));
    QCOMPARE(m_told, QStringList());
    QCOMPARE(planner.task->completion().percentFinished(), 50);
    QCOMPARE(read(planner.report), QByteArray("done\n"));
    planner.document->undoStack()->undo();
    QCOMPARE(planner.task->completion().percentFinished(), 0);
}

/// The editor outlives the program and saves once more.
void WorkPackageTest::keepsWhatEditorsSave()
{
    Planner planner(m_folder->path());
    QString path;
    {
        // The end of this block ends the Part, as if the program had been closed while the editor
        // stays open.
        Part part(nullptr, nullptr);
        QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("sent.tarvowork")))));
        path = part.workPackage(0)->extractFile(part.workPackage(0)->node()->documents().value(0)).toLocalFile();
        QCOMPARE(read(path), emptyReport);
    }
    QTest::qWait(20); // files know milliseconds
    // Written a while after the extraction, so that the file's time differs. The next Part must
    // notice that when it starts and take the text into the package.
    Planner::write(path, "an hour's work");
    Part part(nullptr, nullptr);
    QCOMPARE(entry(part.workPackage(0)->filePath(), "report.unknown"), QByteArray("an hour's work"));
    QCOMPARE(m_told, QStringList());
}

/// Nobody waits for room for the settings.
void WorkPackageTest::fullHome()
{
    MondrelWork_MainWindow window;
    window.show();
    // Lasts to the end of the test. Nothing is compared below: the test passes if each step
    // returns.
    const FullDisk disk(0);
    // The status bar is hidden in the first round and shown in the second, so the layout differs
    // each time and has to be written.
    for (int times = 0; times < 2; ++times) {
        window.statusBar()->setVisible(times);
        window.setSettingsDirty();
        QTest::qWait(700); // then the window keeps its layout
    }
    for (int view : {1, 0, 1}) // which is kept, too
        static_cast<View *>(window.rootDocument()->widget())->setCurrentIndex(view);
}

// In both cases the edited file doesn't belong to the package at that moment, once because the
// document is only a reference and once because it was taken out.
void WorkPackageTest::editedFilesOutsideThePackage_data()
{
    QTest::addColumn<int>("sendAs");
    QTest::addColumn<bool>("remove");
    QTest::newRow("only referred to") << int(Document::SendAs_Reference) << false;
    QTest::newRow("removed meanwhile") << int(Document::SendAs_Copy) << true;
}

void WorkPackageTest::editedFilesOutsideThePackage()
{
    QFETCH(int, sendAs);
    QFETCH(bool, remove);
    Planner planner(m_folder->path());
    planner.task->documents().value(0)->setSendAs(sendAs);
    Part part(nullptr, nullptr);
    QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("sent.tarvowork")))));
    WorkPackage *package = part.workPackage(0);
    Document *document = package->node()->documents().value(0);
    // A command that ends at once and changes nothing; the test does the editing itself.
    m_editor = "true";
    QVERIFY(part.editWorkpackageDocument(document));
    // Looked up before the document is removed, since the child has to go on watching its file
    // after that.
    const DocumentChild *child = package->findChild(document);
    QSignalSpy changes(child, SIGNAL(fileModified(bool)));
    if (remove)
        QVERIFY(part.removeDocument(document));
    Planner::write(file("new"), "an hour's work");
    // std::rename() replaces a file that exists, where QFile::rename() would refuse.
    QCOMPARE(std::rename(file("new").toLocal8Bit(), child->filePath().toLocal8Bit()), 0);
    QTRY_VERIFY(!changes.isEmpty());
    QVERIFY(!package->isModified());
    if (!remove)
        return;
    // Brings the document back together with the text that was written while it was away.
    part.undoStack()->undo();
    QCOMPARE(entry(package->filePath(), "report.unknown"), QByteArray("an hour's work"));
}

// A package for a known task is merged into the one that is there, as one step that can be undone.
void WorkPackageTest::mergesNewerVersion()
{
    Planner planner(m_folder->path());
    planner.calculate();
    Part part(nullptr, nullptr);
    QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("first.tarvowork")))));
    const WorkPackage *package = part.workPackage(0);
    const Mondrel::DateTime end = package->node()->endTime();
    QVERIFY(end.isValid());
    const int steps = part.undoStack()->count();

    QVERIFY(part.openUrl(QUrl::fromLocalFile(file("first.tarvowork"))));
    QCOMPARE(m_told.count(), 1); // "already exists"
    QCOMPARE(part.undoStack()->count(), steps);

    // Name, effort, leader, dates and documents change, so that the merge has to carry each of
    // them.
    planner.task->setName("Write two reports");
    planner.task->estimate()->setExpectedEstimate(32);
    planner.document->getProject().setLeader("chief@example.org");
    planner.calculate();
    Planner::write(file("notes.txt"), "notes");
    planner.task->documents().addDocument(new Document(QUrl::fromLocalFile(file("notes.txt")), Document::Type_Reference, Document::SendAs_Copy));
    QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("second.tarvowork")))));
    // The first round checks the merge itself, the second what redo() makes of it. The loop ends
    // with the newer version in place.
    for (int round = 0; round < 2; ++round) {
        QCOMPARE(part.undoStack()->count(), steps + 1);
        QCOMPARE(package->node()->name(), QString("Write two reports"));
        QCOMPARE(package->node()->endTime(), planner.task->endTime());
        QCOMPARE(package->node()->estimate()->expectedEstimate(), 32.0);
        QCOMPARE(package->project()->leader(), QString("chief@example.org"));
        QCOMPARE(entry(package->filePath(), "notes.txt"), QByteArray("notes"));
        part.undoStack()->undo();
        QCOMPARE(package->node()->name(), QString("Write report"));
        QCOMPARE(package->node()->endTime(), end);
        QCOMPARE(package->node()->documents().count(), 1);
        part.undoStack()->redo();
    }
    // The file isn't doubled although the task has a new name, and a new Part loads it without
    // complaint.
    QCOMPARE(filesBelow(m_projects).count(), 1);
    m_told.clear();
    QCOMPARE(Part(nullptr, nullptr).workPackageCount(), 1);
    QCOMPARE(m_told, QStringList());
}

/// It came with the second package, and whoever got it has only reported his hours.
void WorkPackageTest::renewedDocumentsStay()
{
    Planner planner(m_folder->path());
    planner.calculate();
    Part part(nullptr, nullptr);
    QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("first.tarvowork")))));
    const QString notes = file("notes.txt");
    Planner::write(notes, "notes");
    planner.task->documents().addDocument(new Document(QUrl::fromLocalFile(notes), Document::Type_Product, Document::SendAs_Copy));
    QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("second.tarvowork")))));
    QVERIFY(!part.workPackage(0)->hasNews());
    QVERIFY(enterPercent(part, 50));
    // The planner goes on writing after sending. The package that returns holds the older notes,
    // which Ann didn't touch, so they must not replace these.
    Planner::write(notes, "better notes");
    QVERIFY(QDir().mkdir(file("returned")));
    QVERIFY(part.workPackage(0)->saveForSending(file("returned/report.tarvowork")));
    planner.takeBack(file("returned"));
    QCOMPARE(planner.task->completion().percentFinished(), 50);
    QCOMPARE(read(notes), QByteArray("better notes"));
}

/// Whoever is asked to help does his part, also by a package that was there before.
void WorkPackageTest::sharesTheTaskWithNewcomers()
{
    Planner planner(m_folder->path());
    planner.calculate();
    Part part(nullptr, nullptr);
    QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("first.tarvowork")))));
    // Kept across the merge, which has to change this task in place instead of putting a new one
    // there.
    const Task *task = part.workPackage(0)->task();
    auto *bob = new Mondrel::Resource;
    bob->setName("Bob");
    planner.document->getProject().addResource(planner.ann->parentGroup(), bob);
    planner.task->addRequest(new Mondrel::ResourceRequest(bob));
    planner.calculate();
    const QString second = planner.send(file("second.tarvowork"));
    QVERIFY(part.openUrl(QUrl::fromLocalFile(second)));
    QCOMPARE(task->requestedResources().count(), 2);
    const int steps = part.undoStack()->count();
    QVERIFY(enterPercent(part, 50));
    QCOMPARE(task->completion().entries().last().hours(planner.ann->id()).toDouble(), 4.0);
    QVERIFY(part.openUrl(QUrl::fromLocalFile(second)));
    QCOMPARE(part.undoStack()->count(), steps + 1); // by the percentage alone
    part.undoStack()->undo();
    part.undoStack()->undo();
    QCOMPARE(task->requestedResources().count(), 1);
}

/// Whoever has left since the first package, and on which days nobody works.
void WorkPackageTest::knowsWhoIsAway()
{
    Planner planner(m_folder->path());
    Mondrel::Project &project = planner.document->getProject();
    planner.calculate();
    Part part(nullptr, nullptr);
    QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("first.tarvowork")))));
    const int steps = part.undoStack()->count();

    // The Tuesday after SampleProject's Monday. calculate() isn't called again, so only the
    // calendar and Ann's last day differ in the second package.
    const QDate holiday = Mondrel::SampleProject::monday.addDays(1);
    project.defaultCalendar()->setDay(Mondrel::CalendarDay(holiday, Mondrel::CalendarDay::NonWorking));
    planner.ann->setAvailableUntil(Mondrel::DateTime(holiday.addDays(20), QTime(18, 0)));
    const QString second = planner.send(file("second.tarvowork"));
    const Mondrel::Project *held = part.workPackage(0)->project();
    // The second round opens the same file again, which must not add a step.
    for (int round = 0; round < 2; ++round) {
        QVERIFY(part.openUrl(QUrl::fromLocalFile(second)));
        QCOMPARE(part.undoStack()->count(), steps + 1);
        QCOMPARE(held->findResource(planner.ann->id())->availableUntil(), planner.ann->availableUntil());
        QCOMPARE(held->defaultCalendar()->days(), project.defaultCalendar()->days());
    }
    part.undoStack()->undo();
    QVERIFY(held->defaultCalendar()->days().isEmpty());
}

void WorkPackageTest::removedPackageCanReturn()
{
    Planner planner(m_folder->path());
    const QUrl sent = QUrl::fromLocalFile(planner.send(file("sent.tarvowork")));
    {
        Part part(nullptr, nullptr);
        QVERIFY(part.openUrl(sent));
        QVERIFY(enterPercent(part, 30));
        part.removeWorkPackages({part.workPackage(0)->node()});
        QCOMPARE(part.workPackageCount(), 0);
        part.undoStack()->undo();
        QCOMPARE(part.workPackageCount(), 1);
        part.undoStack()->redo();
        QVERIFY(part.openUrl(sent));
        // The package opened last must stay, at 0 percent: 30 would mean that the removed one is
        // back, and -1 that none is left.
        while (part.undoStack()->canUndo()) // nothing of the former one comes back
            part.undoStack()->undo();
        QCOMPARE(percentOf(part), 0);
    }
    {
        Part part(nullptr, nullptr);
        QCOMPARE(part.workPackageCount(), 1);
        part.removeWorkPackages({part.workPackage(0)->node()});
    }
    // The program's own copy is gone, but not the file that the user opened.
    QCOMPARE(filesBelow(m_projects), QStringList());
    QVERIFY(QFile::exists(sent.toLocalFile()));
}

void WorkPackageTest::refusesDamagedFiles_data()
{
    QTest::addColumn<QByteArray>("main");
    QTest::addColumn<QString>("message");
    const QString project = "<project id='p'><task id='t' name='T'/></project>";
    QTest::newRow("no type") << QByteArray("<tarvowork/>") << "Invalid document. No mimetype specified.";
    QTest::newRow("other type") << QByteArray("<tarvowork mime='text/plain'/>")
                                << "Invalid document. Expected mimetype application/x-vnd.kde.tarvo.work, got text/plain";
    QTest::newRow("no task") << QByteArray("<tarvowork mime='application/x-vnd.kde.tarvo.work'><project id='p' name='P'/></tarvowork>")
                             << "Failed to load project: P";
    QTest::newRow("no project") << QByteArray("<tarvowork mime='application/x-vnd.kde.tarvo.work'/>") << "Failed to load project: ";
    // 100000 elements inside each other, none of them closed, have to end in a message and not in
    // an exhausted stack.
    QTest::newRow("deep") << QByteArray("<a>").repeated(100000) << "Parsing error";
    QTest::newRow("no package") << QByteArray() << "Not a valid work package file";
}

// A refusal gives one message and leaves nothing behind: no package in the list and no file in the
// projects folder. An empty main document stands for a file that is no archive at all.
void WorkPackageTest::refusesDamagedFiles()
{
    QFETCH(QByteArray, main);
    QFETCH(QString, message);
    const QString path = file("bad.tarvowork");
    if (main.isEmpty()) {
        Planner::write(path, "PK no package");
    } else {
        const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write, "application/x-vnd.kde.tarvo.work", VyStore::Zip));
        QVERIFY(store->addDataToFile(main, "root"));
        QVERIFY(store->finalize());
    }
    Part part(nullptr, nullptr);
    QVERIFY(!part.openUrl(QUrl::fromLocalFile(path)));
    QCOMPARE(m_told.count(), 1);
    QVERIFY2(m_told.first().startsWith(message), qPrintable(m_told.first()));
    QCOMPARE(part.workPackageCount(), 0);
    QCOMPARE(filesBelow(m_projects), QStringList());
}

void WorkPackageTest::damagedAttachmentCostsNothingElse_data()
{
    QTest::addColumn<bool>("liesAboutSize");
    QTest::newRow("flipped byte") << false;
    QTest::newRow("lying size") << true;
}

void WorkPackageTest::damagedAttachmentCostsNothingElse()
{
    QFETCH(bool, liesAboutSize);
    Planner planner(m_folder->path());
    const QString path = planner.send(file("sent.tarvowork"));
    QByteArray package = read(path);
    const QByteArray name("report.unknown");
    // In the directory at the end of a Zip file, a record has 46 bytes before the name, and the
    // unpacked size is 4 bytes at offset 24, thus 22 bytes before the name. The bytes written
    // there, lowest first, make 2147483647. The other case goes by the first occurrence of the
    // name, in front of the data, and changes a byte shortly after it, so that the data no longer
    // fits its checksum.
    if (liesAboutSize)
        package.replace(package.lastIndexOf(name) - 46 + 24, 4, "\xff\xff\xff\x7f"); // in the directory at the end
    else
        package[package.indexOf(name) + name.size() + 2] = char(package.at(package.indexOf(name) + name.size() + 2) ^ 0x55);
    Planner::write(path, package);

    Part part(nullptr, nullptr);
    QVERIFY(part.openUrl(QUrl::fromLocalFile(path)));
    QVERIFY(enterPercent(part, 40));
    QCOMPARE(m_told, QStringList("Failed read file:\n report.unknown"));
    QCOMPARE(percentOf(Part(nullptr, nullptr)), 40);
}

void WorkPackageTest::hostileNamesStayInside()
{
    // Three levels up, so that files landing near the projects folder are noticed as well.
    const QString root = QDir::cleanPath(m_projects + "/../../..");
    const QString cache = QStandardPaths::writableLocation(QStandardPaths::CacheLocation);
    const QString path = file("hostile.tarvowork");
    const QString climbing = "../../../../../evil";
    {
        const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write, "application/x-vnd.kde.tarvo.work", VyStore::Zip));
        // These names lead upwards when they are used as a path. %2F is an encoded slash, so the
        // first document is called ../../../evil only once its address is decoded; the second has
        // two dots as its file name.
        QVERIFY(store->addDataToFile(QString("<tarvowork mime='application/x-vnd.kde.tarvo.work'><project id='%1' name='%1'><task id='%1t' name='%1'>"
                                             "<document url='file:///x/..%2F..%2F..%2Fevil' type='1' send-as='1'/>"
                                             "<document url='file:///x/..' type='1' send-as='1'/>"
                                             "</task></project></tarvowork>")
                                         .replace("%1", climbing)
                                         .toUtf8(),
                                     "root"));
        QVERIFY(store->addDataToFile("evil", "evil"));
        QVERIFY(store->finalize());
    }
    const QStringList before = filesBelow(root);
    Part part(nullptr, nullptr);
    QVERIFY2(part.openUrl(QUrl::fromLocalFile(path)), qPrintable(m_told.join('\n')));
    QCOMPARE(filesBelow(m_projects).count(), 1);
    QVERIFY(enterPercent(part, 10));
    WorkPackage *package = part.workPackage(0);
    const QList<Document *> documents = package->node()->documents().documents();
    QCOMPARE(documents.count(), 2);
    for (const Document *document : documents) {
        const QString extracted = package->extractFile(document).toLocalFile();
        // Either nothing is extracted or the file lies in the cache. Canonical paths have their
        // links and dots resolved, so one that merely begins like the cache and then climbs out of
        // it doesn't pass.
        QVERIFY2(extracted.isEmpty() || QFileInfo(extracted).canonicalFilePath().startsWith(QFileInfo(cache).canonicalFilePath()), qPrintable(extracted));
    }
    const QStringList after = filesBelow(root);
    // What is new since the package was opened may lie only in the projects folder or in the
    // cache.
    for (const QString &each : after) {
        const QString full = QDir(root).filePath(each);
        QVERIFY2(before.contains(each) || full.startsWith(QDir::cleanPath(m_projects)) || full.startsWith(cache), qPrintable(full));
    }
    QCOMPARE(filesBelow(m_folder->path()), QStringList("hostile.tarvowork"));
}

/// What the child process of survivesBeingKilled() does: saves one change after the other.
int saveForEver()
{
    Part part(nullptr, nullptr);
    // Runs from 1 to 98 and then from 1 again, so each step is a change, and the task is neither
    // untouched nor finished.
    for (int percent = 1;; percent = percent % 98 + 1)
        enterPercent(part, percent);
}

void WorkPackageTest::survivesBeingKilled()
{
    Planner planner(m_folder->path());
    QString path;
    {
        // This Part is gone before the child starts, so that the two don't write to the folder at
        // the same time.
        Part part(nullptr, nullptr);
        QVERIFY(part.openUrl(QUrl::fromLocalFile(planner.send(file("sent.tarvowork")))));
        QVERIFY(enterPercent(part, 50));
        path = part.workPackage(0)->filePath();
    }
    const auto content = [&path] {
        QFile package(path);
        return package.open(QIODevice::ReadOnly) ? package.readAll() : QByteArray();
    };
    const int kills = qEnvironmentVariableIsSet("KILLS") ? qEnvironmentVariableIntValue("KILLS") : 10;
    for (int i = 0; i < kills; ++i) {
        const QByteArray before = content();
        QProcess worker;
        worker.start(QCoreApplication::applicationFilePath(), {"--save-for-ever"});
        QVERIFY(worker.waitForStarted());
        bool isSaving = false; // soon it may save again what was there before
        // The |= keeps a difference once it is seen; the child must have saved at least once
        // before it is killed.
        QTRY_VERIFY_WITH_TIMEOUT(isSaving |= content() != before, 60000);
        // Gives 0, 37, 74, 111, 148, 185 and then 22 milliseconds, so the child is killed at
        // different points of its work.
        QTest::qWait(i * 37 % 200);
        worker.kill();
        QVERIFY(worker.waitForFinished());
        // Whatever moment the child was killed at, the package must load without a message, with
        // some progress and its attachment whole.
        const Part part(nullptr, nullptr);
        QCOMPARE(m_told, QStringList());
        QVERIFY(percentOf(part) > 0);
        QCOMPARE(entry(part.workPackage(0)->filePath(), "report.unknown"), emptyReport);
    }
}

void WorkPackageTest::windowShowsPackages()
{
    Planner planner(m_folder->path());
    planner.calculate();
    MondrelWork_MainWindow window;
    QVERIFY(!window.openDocument(QUrl::fromLocalFile("/nowhere.tarvowork")));
    QCOMPARE(m_told, QStringList("The file /nowhere.tarvowork does not exist."));
    QVERIFY(window.openDocument(QUrl::fromLocalFile(planner.send(file("sent.tarvowork")))));
    window.show();
    Part *part = window.rootDocument();
    const auto action = [part](const char *name) { return part->actionCollection()->action(name); };
    QVERIFY(!action("package_remove_selected")->isEnabled());
    auto *view = static_cast<View *>(part->widget());
    auto *tree = view->currentWidget()->findChild<QTreeView *>();
    QCOMPARE(tree->model()->rowCount(), 1);
    tree->setCurrentIndex(tree->model()->index(0, 0));
    QVERIFY(action("package_remove_selected")->isEnabled());
    action("view_gantt")->trigger();
    // The action of the view that is shown is disabled. View 1 is the chart, and the keyboard
    // focus has to move into it.
    QVERIFY(!action("view_gantt")->isEnabled());
    QCOMPARE(view->currentIndex(), 1);
    QVERIFY(view->currentWidget()->isAncestorOf(window.focusWidget()));
    QTRY_VERIFY(action("task_progress")->isEnabled()); // its first package is selected, too
    action("view_list")->trigger();
    QVERIFY(window.close());
}

void WorkPackageTest::listIsSortedByDates()
{
    MondrelWork_MainWindow window;
    // The later one is opened first, so the order of opening can't pass for the sorted one.
    for (int days : {7, 0}) { // the 11th and the 4th
        // A new planner each time makes a project and a task of their own, so the second package
        // isn't merged into the first.
        Planner planner(m_folder->path());
        planner.task->setName(QString::number(days));
        planner.task->setConstraint(Mondrel::Node::StartNotEarlier);
        planner.task->setConstraintStartTime(Mondrel::SampleProject::monday.addDays(days).startOfDay());
        planner.calculate();
        QVERIFY(window.openDocument(QUrl::fromLocalFile(planner.send(file("sent.tarvowork")))));
    }
    QAbstractItemModel *model = static_cast<View *>(window.rootDocument()->widget())->currentWidget()->findChild<QTreeView *>()->model();
    model->sort(Model::NodeStartTime);
    QCOMPARE(model->index(0, 0).data().toString(), QString("0"));
    model->sort(Model::NodeStartTime, Qt::DescendingOrder);
    QCOMPARE(model->index(0, 0).data().toString(), QString("7"));

    Part &part = *window.rootDocument();
    part.workPackage(0)->task()->completion().setStartTime(QDateTime::currentDateTime().addYears(1));
    // The package with a start has to come first in both orders, so the one without a date goes
    // last even when the order is reversed.
    for (Qt::SortOrder order : {Qt::AscendingOrder, Qt::DescendingOrder}) { // the other has no start
        model->sort(Model::NodeActualStart, order);
        QCOMPARE(model->index(0, 0).data().toString(), part.workPackage(0)->node()->name());
    }
}

void WorkPackageTest::secondStartUsesTheSameWindow()
{
    Planner planner(m_folder->path());
    planner.calculate();
    planner.send(file("sent.tarvowork"));
    auto *application = static_cast<MondrelWork_Application *>(qApp);
    // The names are relative and belong to the folder given with them, as if the program were
    // started there. The first call opens a window that the second has to use.
    for (const char *name : {"sent.tarvowork", "missing.tarvowork"})
        application->newInstance({application->applicationFilePath(), name}, m_folder->path());
    QCOMPARE(KMainWindow::memberList().size(), 1);
    auto *window = qobject_cast<MondrelWork_MainWindow *>(KMainWindow::memberList().first());
    QCOMPARE(window->rootDocument()->workPackageCount(), 1);
    QCOMPARE(m_told, QStringList({"The file " + file("missing.tarvowork") + " does not exist."}));
    delete window;
}

int main(int argc, char *argv[])
{
    VyApplication::setup(argc, argv, Factory::aboutData());
    MondrelWork_Application application;
    // Comes before the tests, as a child that ran them would empty the projects folder in init().
    if (application.arguments().contains("--save-for-ever"))
        return saveForEver();
    WorkPackageTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "WorkPackageTest.moc"
