// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Calendar.h"
#include "DataQueryView.h"
#include "Factory.h"
#include "MainSchedule.h"
#include "MondrelScriptingPart.h"
#include "PropertySelector.h"
#include "SampleProject.h"
#include "ScheduleListView.h"
#include "BuiltinSchedulerPlugin.h"
#include "ScriptModule.h"
#include "ScriptProject.h"
#include "TaskCommands.h"
#include "mndpart.h"
#include "mndview.h"

#include <QComboBox>
#include <QLibrary>
#include <QStandardItemModel>
#include <QTemporaryDir>
#include <QTest>
#include <QTreeView>
#include <QVBoxLayout>
#include <VyAsk.h>

using namespace Mondrel;

namespace
{
/// A planner's window, and the scripts that run in it.
struct Window {
    // Members are set up in the order they are declared, so `part` exists when the document asks
    // for it. `scripts` and `module` are looked up below the finished view and stay null if the
    // view has no such child; groupsEdits() checks both.
    Window()
        : part(new PartPart(nullptr))
        , document(new Mondrel::Part(part.get()))
    {
        part->setDocument(document);
        document->setAutoSave(0);
        view = static_cast<View *>(part->createView(nullptr));
        scripts = view->findChild<VyScriptingPart *>();
        module = view->findChild<Scripting::Module *>();
    }

    Project &project() { return document->getProject(); }

    /// Scripts tell what they find wrong by check().
    bool run(const QByteArray &code, const char *name = "script.es")
    {
        QFile file(folder.filePath(name));
        // The file is closed before it runs, as the interpreter opens it by name and would
        // otherwise miss what is still in the buffer.
        return file.open(QIODevice::WriteOnly) && file.write("function check(ok, what) { if (!ok) throw new Error(what); }" + code) > 0
            && (file.close(), scripts->run(file.fileName()));
    }

    // Declared first and so destroyed last: the directory is only removed once the part is gone.
    QTemporaryDir folder;
    std::unique_ptr<PartPart> part; // takes the view along
    Mondrel::Part *document;
    View *view;
    VyScriptingPart *scripts;
    Scripting::Module *module;
};

/// A file with a project in which Ann has worked out when she digs.
QString saveScheduledProject(const QTemporaryDir &folder)
{
    PartPart part(nullptr);
    auto *document = new Mondrel::Part(&part);
    part.setDocument(document);
    document->setAutoSave(0);
    SampleProject sample;
    Resource *ann = sample.addResource("Ann");
    // Fixed ids, because the team names its members by id and the scripts look for "ann" and
    // "diggers".
    ann->setId("ann");
    Resource *team = sample.addResource("Diggers");
    team->setId("diggers");
    team->setType(Resource::Type_Team);
    team->setTeamMemberIds({"ann"});
    auto *digging = new Account("Digging");
    sample.project.addAccount(digging);
    // Resource, task and estimate each point to something the project owns.
    // copiesFromAnotherProject() checks that copies let go of these.
    ann->setAccount(digging);
    Task *dig = sample.addTask("Dig", 12, ann);
    dig->setCostAccount(digging);
    dig->estimate()->setCalendar(sample.project.calendarAt(0));
    sample.project.setId("tunnel");
    sample.project.setName("Tunnel");
    // Calculated before it is written, so that the file holds a schedule with Ann's appointments,
    // which the scripts read through scheduleAt(0).
    BuiltinSchedulerPlugin(nullptr).calculate(sample.project, sample.addManager(), true);
    // The sample's project is a member of a local variable and can't be handed over. The document
    // gets one from the heap, filled by writing the sample as text and reading it again.
    auto *copy = new Project(&document->config());
    fromText(toText(sample.project), copy);
    document->setProject(copy);
    const QString path = folder.filePath("tunnel.tarvo");
    return document->saveNativeFormat(path) ? path : QString();
}
}

// Each test makes a Window of its own, so no project or undo stack is carried from one to the
// next. What they share is the handler from initTestCase(), the messages it collects and the
// answer it gives.
class ScriptingTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    // Runs before each test and each data row, so a message told in one isn't counted in another.
    void init() { m_told.clear(); }
    void groupsEdits();
    void revertsEdits();
    void readsAndWritesValues();
    void copiesFromAnotherProject();
    void survivesBadScripts_data();
    void survivesBadScripts();
    void outlivesReplacedProjects();
    void opensFilesInTheirWindow();
    void offersWidgets();
    void readsThePackage();
    void isFoundByKross();

private:
    // Texts of the questions and messages since init(), oldest first. Tests print them when a
    // script fails, as the script's error ends up here too.
    QStringList m_told;
    // The answer to questions with Yes, No and Cancel. init() doesn't reset it, so a test that
    // changes it has to set No again.
    VyAsk::Button m_keepsChanges = VyAsk::No;
};

void ScriptingTest::initTestCase()
{
    // Answers at once in place of a dialog, which nobody could close here. The handler reads
    // `m_keepsChanges` at the time of the question, so a test can change the answer between two
    // scripts.
    VyAsk::setHandler([this](const VyAsk::Question &question) {
        m_told << question.text;
        return VyAsk::Answer{question.kind == VyAsk::YesNoCancel ? m_keepsChanges : VyAsk::Ok, QString()};
    });
}

void ScriptingTest::groupsEdits()
{
    Window window;
    QVERIFY(window.scripts && window.module);
    // "Nothing" is begun and followed by "Import" without an edit in between, so it must leave no
    // step behind. Property names are tried with and without the "Node" prefix. The first check
    // accepts two script objects for one project as long as their ids agree.
    const QByteArray script = R"(
        var project = Tarvo.project();
        check(project === Tarvo.project() || project.id() == Tarvo.project().id(), "one project");
        Tarvo.beginCommand("Nothing");
        Tarvo.beginCommand("Import");
        var group = project.createResourceGroup();
        var resource = project.createResource(group);
        project.setData(resource, "Name", "Ann");
        var phase = project.createTask(null, null);
        var dig = project.createTask(phase, null);
        check(project.setData(phase, "Name", "Phase") == "Success", "name");
        check(project.setData(dig, "NodeName", "Dig") == "Success", "name with prefix");
        check(dig.parentNode().id() == phase.id() && phase.parentNode().id() == project.id(), "parents");
        Tarvo.endCommand();
    )";
    // Run under another extension than the default "script.es", so both have to lead to an
    // interpreter.
    QVERIFY2(window.run(script, "import.js"), qPrintable(m_told.join('\n')));
    QCOMPARE(window.project().allNodes().count(), 2);
    QCOMPARE(window.project().allNodes().last()->name(), QString("Dig"));
    QCOMPARE(window.project().resourceList().first()->name(), QString("Ann"));
    // The script makes seven edits: a group, a resource, two tasks and three names. All of them
    // have to end up in one step.
    QCOMPARE(window.document->undoStack()->count(), 1);
    QCOMPARE(window.document->undoStack()->undoText(), QString("Import"));

    window.document->undoStack()->undo();
    QVERIFY(window.project().allNodes().isEmpty() && window.project().resourceList().isEmpty());
    window.document->undoStack()->redo();
    QCOMPARE(window.project().allNodes().last()->name(), QString("Dig"));
}

void ScriptingTest::revertsEdits()
{
    Window window;
    // The whole project as text, so that a leftover account or calendar shows as well as a
    // leftover task.
    const QByteArray before = toText(window.project());
    // The second revertCommand() finds no open step and must not undo anything else or fail.
    const QByteArray script = R"(
        var project = Tarvo.project();
        Tarvo.beginCommand("Try");
        var task = project.createTask(null, null);
        project.setData(task, "Name", "Dig");
        project.createAccount(null);
        project.createCalendar();
        Tarvo.revertCommand();
        Tarvo.revertCommand();
        check(project.taskCount() == 0, "no task");
    )";
    QVERIFY2(window.run(script), qPrintable(m_told.join('\n')));
    QCOMPARE(toText(window.project()), before);
    QVERIFY(!window.document->undoStack()->canUndo());
    // Reverting undoes the step but leaves it on the stack, where the user can still redo it.
    QVERIFY(window.document->undoStack()->canRedo());
}

// Values go in through setData(), which answers with a word such as "Success", "Error", "ReadOnly"
// or "Invalid", and come back through data(). Both sides are compared as strings, so numbers,
// lists and null need no special care.
void ScriptingTest::readsAndWritesValues()
{
    Window window;
    // Each entry of `values` is written twice, as writing an equal value has to succeed too. A
    // third item is the text expected back: [3, 4], "6h" and 8 read as 3.0h, 6.0h and 8.0h. The
    // loop over `shown` then writes displayed text into a new task and expects the same text from
    // it. Of [ann, task, null] the team keeps Ann alone, so childCount() is 1.
    const QByteArray script = R"(
        var project = Tarvo.project();
        var task = project.createTask(null, null);
        function same(got, expected, what) { check(String(got) == String(expected), what + ": " + got + " instead of " + expected); }
        same(project.setData(task, "Constraint", "MustStartOn"), "Success", "constraint by its name");
        same(project.data(task, "Constraint", "ProgramRole"), "MustStartOn", "constraint");
        same(project.setData(task, "Constraint", "MustStartOn"), "Success", "same constraint");
        same(project.data(task, "NodeType", "EditRole"), "Task", "type");
        same(project.setData(task, "Description", "Deep"), "Success", "description");
        var values = [["Estimate", [3, 4], "3.0h"], ["Estimate", "6h", "6.0h"], ["Estimate", 8, "8.0h"], ["EstimateType", "Duration", "Duration"], ["StartCost", 12.5],
                      ["StartCost", "$ 13.50"], ["ConstraintStart", "5 Jan 2027 08:00:00"], ["ConstraintStart", "2027-01-06T08:00"]];
        for (var i in values) {
            same(project.setData(task, values[i][0], values[i][1]), "Success", values[i][0]);
            same(project.setData(task, values[i][0], values[i][1]), "Success", "again " + values[i][0]);
            if (values[i][2])
                same(project.data(task, values[i][0]), values[i][2], "what " + values[i][1] + " means");
        }
        var shown = ["ConstraintStart", "StartCost", "Estimate", "Constraint"];
        for (var i in shown) {
            var text = project.data(task, shown[i]);
            var other = project.createTask(null, null);
            same(project.setData(other, shown[i], text), "Success", shown[i] + " as it is shown");
            same(project.data(other, shown[i]), text, shown[i]);
        }
        same(project.setData(task, "StartCost", "soon"), "Error", "no amount");
        same(project.setData(task, "ConstraintStart", "soon"), "Error", "no date");
        same(project.setData(task, "Estimate", [6, "h"]), "Error", "a unit is a number");
        same(project.setData(task, "Name", "x", "editrole"), "Invalid role: editrole", "role");
        same(project.setData(task, "WBSCode", "x"), "ReadOnly", "read only");
        same(project.setData(task, "Nonsense", "x"), "Invalid", "property");
        check(project.data(task, "Name", "editrole") === undefined || project.data(task, "Name", "editrole") === null, "unknown role");
        same(project.data(project, "Name"), project.name(), "the project's own row");
        same(project.calendarPropertyList(), "Name,TimeZone,Weekday,Date", "calendar properties");
        same(project.taskPropertyList()[0], "Name", "task properties");
        same(project.headerData(0, "Name"), "Name", "header");
        var week = project.createCalendar();
        project.setDefaultCalendar(week);
        same(project.defaultCalendar().id(), week.id(), "default calendar");
        var group = project.createResourceGroup();
        var team = project.createResource(group), ann = project.createResource(group);
        same(project.setData(team, "Type", "Team"), "Success", "team");
        team.setChildren([ann, task, null]);
        same(team.childCount(), 1, "members");
        same(team.childAt(0).id(), ann.id(), "member");
        same(team.childAt(1), null, "no second member");
    )";
    QVERIFY2(window.run(script), qPrintable(m_told.join('\n')));
    // Looks past the script objects: the name "MustStartOn" must have become the enum's value in
    // the task itself.
    QCOMPARE(window.project().allNodes().first()->constraint(), int(Node::MustStartOn));
}

void ScriptingTest::copiesFromAnotherProject()
{
    Window window;
    // Written into the window's own folder, so it lasts as long as the window and goes away with
    // it.
    const QString file = saveScheduledProject(window.folder);
    QVERIFY(!file.isEmpty());
    // openDocument() opens the file beside the window's project, where openUrl() would replace it.
    // A copied resource keeps its id, so a second copy of Ann gives null, while a copied task gets
    // a new id. An interval is a list of start, end and load; one with two items, or with "soon"
    // as its end, is dropped and leaves the bookings as they were. The team is copied after Ann
    // and finds her as its one member.
    const QByteArray script = R"(
        var project = Tarvo.project();
        var other = Tarvo.openDocument("tunnel", ")"
        + file.toUtf8() + R"(").project();
        check(other.name() == "Tunnel" && project.name() != "Tunnel", "a document of its own");
        var group = project.createResourceGroup(other.resourceGroupAt(0));
        var theirs = other.findResource("ann");
        var ours = project.createResource(group, theirs);
        check(project.createResource(group, theirs) == null, "only one Ann");
        var intervals = theirs.appointmentIntervals(other.scheduleAt(0).id());
        check(intervals.length > 1, "she works there");
        for (var i in intervals)
            ours.addExternalAppointment(other.id(), other.name(), intervals[i]);
        check(String(ours.externalAppointments()) == String(intervals), "same bookings");
        ours.addExternalAppointment(other.id(), other.name(), intervals[0].slice(0, 2));
        ours.addExternalAppointment(other.id(), other.name(), [intervals[0][0], "soon", 100]);
        check(String(ours.externalAppointments()) == String(intervals), "nothing but whole bookings");
        check(String(project.externalProjects()) == "tunnel,Tunnel", "who has booked her");
        var copy = project.createTask(other.taskAt(0), null, null);
        check(copy.name() == "Dig" && copy.id() != other.taskAt(0).id(), "a copied task");
        check(project.createTask(other.taskAt(0), null) == null, "no parent in another project");
        check(project.createResource(group, other.findResource("diggers")).childCount() == 1, "the team's members");
        check(project.data(other.taskAt(0), "Name") == null, "no values of another project");
    )";
    QVERIFY2(window.run(script), qPrintable(m_told.join('\n')));
    // The account and the calendar belong to the other project.
    const auto *copy = static_cast<const Task *>(window.project().allNodes().first());
    // Ann can be looked up by "ann" here because her copy kept that id.
    QVERIFY(!copy->costAccount() && !copy->estimate()->calendar() && !window.project().findResource("ann")->account());
    // Writes and reads the project once more to see that external bookings are part of what is
    // saved.
    Project read;
    QVERIFY(fromText(toText(window.project()), &read));
    QCOMPARE(read.findResource("ann")->externalAppointments(), window.project().findResource("ann")->externalAppointments());
    // Two empty lists would be equal as well, so the comparison above proves something only
    // together with this.
    QVERIFY(!read.findResource("ann")->externalAppointments().isEmpty());
}

// `fails` tells whether run() has to return false. Rows with false must also pass without any
// message to the user.
void ScriptingTest::survivesBadScripts_data()
{
    QTest::addColumn<QByteArray>("code");
    QTest::addColumn<bool>("fails");
    // Stops while the step "Half" is still open, so nobody ends or reverts it from the script.
    QTest::newRow("throws within a step") << QByteArray("Tarvo.beginCommand('Half'); Tarvo.project().createTask(null, null); throw 'enough';") << true;
    QTest::newRow("doesn't parse") << QByteArray("var = ;") << true;
    QTest::newRow("calls what isn't there") << QByteArray("Tarvo.project().explode();") << true;
    // Each round keeps six objects whose step is then reverted, 120 in the end, and calls them all
    // again. After even rounds the step could still be redone; in odd rounds the extra
    // createTask() pushes it off the stack. The `o.name && o.name()` form skips methods that a
    // kind of object doesn't have. Answers don't matter in that loop, only that each call returns.
    QTest::newRow("keeps what was undone") << QByteArray(R"(
        var p = Tarvo.project(), kept = [];
        for (var i = 0; i < 20; ++i) {
            Tarvo.beginCommand("Try");
            var task = p.createTask(null, null), below = p.createTask(task, null);
            var group = p.createResourceGroup(), resource = p.createResource(group);
            kept.push(task, below, group, resource, p.createAccount(null), p.createCalendar());
            Tarvo.revertCommand();
            check(p.createTask(task, null) == null && p.createResource(group) == null, "undone parents");
            resource.addExternalAppointment("x", "X", ["2024-03-04T08:00:00", "2024-03-04T09:00:00", 100]);
            check(p.setData(task, "Name", "x") == "Invalid", "undone task");
            if (i % 2)
                p.createTask(null, null); // what was undone is gone for good
            for (var k in kept) {
                var o = kept[k];
                o.project(); o.id && o.id(); o.name && o.name(); o.childCount(); o.childAt(0); p.data(o, "Name");
                o.parentNode && o.parentNode(); o.startDate && o.startDate();
                o.plannedEffortCostPrDay && o.plannedEffortCostPrDay(null, null, -1);
                o.externalAppointments && o.externalAppointments(); o.appointmentIntervals && o.appointmentIntervals(-1);
            }
        })") << false;
    // Wrong indexes, objects of another kind, missing arguments and text for dates must give null
    // or do nothing, not throw. headerData() knows no type 4, so `i % 5` asks for that one as well
    // in each turn. endCommand() and revertCommand() come without an open step. Even a file that
    // doesn't exist yields a document whose project can be asked for its tasks.
    QTest::newRow("asks for nonsense") << QByteArray(R"(
        var p = Tarvo.project();
        var task = p.createTask(null, null);
        check(p.taskAt(-1) == null && p.taskAt(99) == null && p.scheduleAt(-1) == null && p.calendarAt(-1) == null, "indexes");
        check(p.resourceGroupAt(7) == null && p.accountAt(-3) == null && p.findTask("") == null, "more indexes");
        check(p.createResource(task) == null && p.createTask(Tarvo, null) == null, "things of another kind");
        check(p.data(null, "Name") == null && p.headerData(-1, "Name") == null && p.headerData(4, "Name") == null, "types");
        p.setDefaultCalendar(null); p.setDefaultCalendar(task);
        p.addExternalAppointment(null, "", "", []); p.clearExternalAppointments(task, ""); p.clearExternalAppointments();
        task.plannedEffortCostPrDay("soon", {}, "never"); p.bcwsPrDay(12345); p.bcwpPrDay(-2); p.acwpPrDay(-1);
        for (var i = 0; i < 60; ++i)
            p.headerData(i % 5, "?"), p.data(task, p.taskPropertyList()[i], "ProgramRole", i);
        Tarvo.endCommand(); Tarvo.revertCommand();
        Tarvo.openDocument("gone", "/nowhere/at/all.tarvo").project().taskCount();)")
                                       << false;
    // Deleting the script's object must not delete the task it stands for; findTask() then has to
    // find it. The deletion itself is carried out later, by sendPostedEvents() in
    // survivesBadScripts().
    QTest::newRow("deletes script objects") << QByteArray(R"(
        var p = Tarvo.project(), task = p.createTask(null, null), id = task.id();
        if (task.deleteLater) task.deleteLater();
        check(p.findTask(id) != null, "found again");)")
                                            << false;
}

void ScriptingTest::survivesBadScripts()
{
    QFETCH(QByteArray, code);
    QFETCH(bool, fails);
    Window window;
    // run() returns true for success, so it has to differ from `fails`.
    QVERIFY2(window.run(code) != fails, qPrintable(m_told.join('\n')));
    // A script that fails is reported to the user and one that succeeds is silent.
    QCOMPARE(m_told.isEmpty(), !fails);

    // Whatever happened, the user goes on and can undo all of it.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    // If a step of the script were still open, this command could vanish in it. It has to stand on
    // top of the stack under its own name.
    window.document->addCommand(new TaskAddCmd(&window.project(), window.project().createTask(), nullptr, "Mine"));
    QCOMPARE(window.document->undoStack()->undoText(), QString("Mine"));
    // Undoing everything, the script's steps included, has to lead back to a project without
    // tasks.
    while (window.document->undoStack()->canUndo())
        window.document->undoStack()->undo();
    QVERIFY(window.project().allNodes().isEmpty());
    // A script that went wrong must not keep the next one from running in the same window.
    QVERIFY(window.run("Tarvo.project().createTask(null, null);"));
}

void ScriptingTest::outlivesReplacedProjects()
{
    Window window;
    const QString file = saveScheduledProject(window.folder);
    // The project is replaced while the step "Lost" is open and the script still holds `before`
    // and `task`. Both objects stay usable but empty: a count of 0, an empty name, and null for
    // whatever they are asked to find or make.
    const QByteArray script = R"(
        var before = Tarvo.project();
        Tarvo.beginCommand("Lost");
        var task = before.createTask(null, null);
        Tarvo.openUrl(")"
        + file.toUtf8() + R"(");
        check(before.taskCount() == 0 && task.name() == "" && before.createTask(null, null) == null, "the former project is gone");
        check(before.data(task, "Name") == null && before.findTask("x") == null, "and answers nothing");
        check(Tarvo.project().name() == "Tunnel", "the new one is there");
    )";
    QVERIFY2(window.run(script), qPrintable(m_told.join('\n')));
    QCOMPARE(window.project().name(), QString("Tunnel"));
}

void ScriptingTest::opensFilesInTheirWindow()
{
    Window window;
    const QString file = saveScheduledProject(window.folder);
    const QByteArray opens = "Tarvo.openUrl(\"" + file.toUtf8() + "\");";
    // An unsaved change, without which there would be no reason to ask before another file is
    // opened.
    window.document->addCommand(new TaskAddCmd(&window.project(), window.project().createTask(), nullptr));
    // Cancel keeps the project as it is. The script isn't told of it as an error, so run() still
    // returns true.
    m_keepsChanges = VyAsk::Cancel;
    QVERIFY(window.run(opens));
    QCOMPARE(m_told.count(), 1);
    QVERIFY(window.project().name() != "Tunnel");

    // No gives up the change, and the file takes the place of the project.
    m_keepsChanges = VyAsk::No;
    QVERIFY(window.run(opens));
    QCOMPARE(window.project().name(), QString("Tunnel"));
    QCOMPARE(window.part->url(), QUrl::fromLocalFile(file)); // where the next save goes

    // Two questions have been collected by now, and the message about the missing file has to be
    // the first in the list.
    m_told.clear();
    QVERIFY(window.run("Tarvo.openUrl('/nowhere/at/all.tarvo');"));
    // value(0) gives an empty string if nothing was told, so the test fails here instead of
    // crashing.
    QVERIFY(m_told.value(0).startsWith("all.tarvo cannot be opened."));
    // A file that can't be opened leaves both the project and its address alone.
    QCOMPARE(window.project().name(), QString("Tunnel"));
    QCOMPARE(window.part->url(), QUrl::fromLocalFile(file));
}

void ScriptingTest::offersWidgets()
{
    Window window;
    Project &project = window.project();
    ScheduleManager *manager = project.createScheduleManager();
    // The manager and a task have to be in the project before it is calculated; the schedule found
    // here is the one that the list offers below.
    project.addScheduleManager(manager);
    project.addScheduleManager(project.createScheduleManager()); // never calculated
    project.addTask(project.createTask(), &project);
    BuiltinSchedulerPlugin(nullptr).calculate(project, manager, true);
    QVERIFY(manager->isScheduled());

    QWidget dialog;
    // The layout has to exist before the widgets are made, as they add themselves to the layout of
    // their parent.
    auto *layout = new QVBoxLayout(&dialog);
    auto *schedules = static_cast<ScriptingScheduleListView *>(window.module->createScheduleListView(&dialog));
    auto *query = static_cast<ScriptingDataQueryView *>(window.module->createDataQueryView(&dialog));
    QCOMPARE(layout->count(), 2);

    auto *list = schedules->findChild<QTreeView *>();
    // Two managers exist, but only the calculated one has a schedule to choose.
    QCOMPARE(list->model()->rowCount(), 1);
    // -1 stands for no selection.
    QCOMPARE(schedules->currentSchedule(), QVariant(-1));
    list->setCurrentIndex(list->model()->index(0, 0));
    QCOMPARE(schedules->currentSchedule().toLongLong(), qlonglong(manager->expected()->id()));

    // The id fetches what the table of tasks shows of that schedule.
    NodeItemModel table;
    // The model gets the same project and manager as the script's side, so that both have to show
    // the same text.
    table.setProject(&project);
    table.setScheduleManager(manager);
    auto *seen = static_cast<Scripting::Project *>(window.module->project());
    const QStringList properties = seen->taskPropertyList();
    // The position in taskPropertyList() is used as the column of the model, so this also fails if
    // their order differs.
    for (int column = 0; column < properties.count(); ++column) {
        if (column != NodeModel::NodeDescription)
            QCOMPARE(seen->data(seen->taskAt(0), properties.at(column), "DisplayRole", schedules->currentSchedule().toLongLong()),
                     table.index(0, column).data());
    }
    // Empty texts on both sides would pass the loop, so one value that comes from the schedule has
    // to be there.
    QVERIFY(!seen->data(seen->taskAt(0), "StartTime", "DisplayRole", schedules->currentSchedule().toLongLong()).toString().isEmpty());

    QCOMPARE(query->selectedProperties().toStringList(), QStringList{"NodeName"});
    QVERIFY(query->includeHeaders().toBool());
    QCOMPARE(static_cast<PropertySelector *>(window.module->createNodePropertyListView(&dialog))->selectedProperties().toStringList(), QStringList{"NodeName"});
    // Another type of object has other properties, so the selection starts again with a single
    // one.
    query->findChild<QComboBox *>()->setCurrentIndex(1);
    QCOMPARE(query->objectType().toInt(), 1);
    QCOMPARE(query->selectedProperties().toStringList().count(), 1);
}

void ScriptingTest::readsThePackage()
{
    Window window;
    // A document that was never saved has no package: no file names, and an empty string for the
    // content.
    QVERIFY2(window.run("check(Tarvo.store().fileNames().length == 0 && Tarvo.store().content('maindoc.xml') == '', 'not yet saved');"), qPrintable(m_told.join('\n')));
    window.document->openUrl(QUrl::fromLocalFile(saveScheduledProject(window.folder)));
    QVERIFY2(window.run("check(Tarvo.store().content('maindoc.xml').indexOf('Tunnel') > 0, 'saved');"), qPrintable(m_told.join('\n')));
}

void ScriptingTest::isFoundByKross()
{
    // Loaded by its path at run time, the way a host would do it, and not linked to the test.
    QLibrary library(QCoreApplication::applicationDirPath() + "/krossmoduletarvo");
    // The function is found by its plain name because it is declared extern "C". resolve() gives
    // null if the library or the function is missing, and errorString() tells which.
    auto *create = reinterpret_cast<QObject *(*)()>(library.resolve("krossmodule"));
    QVERIFY2(create, qPrintable(library.errorString()));
    // The function returns a new object that belongs to the caller.
    const std::unique_ptr<QObject> module(create());
    QVERIFY(static_cast<Scripting::Module *>(module.get())->project()); // with a document that nobody sees
}

// The class is declared in a .cpp file, so its moc output has to be included here as well.
QTEST_MAIN(ScriptingTest)
#include "ScriptingTest.moc"
