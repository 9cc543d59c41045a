// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EveryElement.h"
#include "InsertProjectCmd.h"
#include "MainSchedule.h"
#include "RandomCommands.h"
#include "SampleProject.h"
#include "SchedulerPlugin.h"

#include <QTest>
#include <VyUndoStack.h>

using namespace Mondrel;

/// Gives each schedule a result at once, unless it is told to run on.
class TestScheduler : public SchedulerPlugin
{
    Q_OBJECT
public:
    TestScheduler()
        : SchedulerPlugin(nullptr) { }
    void calculate(Project &project, ScheduleManager *manager, bool) override
    {
        ++runs;
        auto *result = new MainSchedule(manager, &project, project.newScheduleId());
        result->setScheduled(true);
        manager->setExpected(result);
        manager->setCalculationResult(ScheduleManager::Result_Done);
        manager->addLog({nullptr, nullptr, Schedule::Log::Type_Info, QStringLiteral("run %1").arg(runs)});
    }
    int runs = 0;

Q_SIGNALS:
    void sigCalculationStarted(Project *, ScheduleManager *);
    void sigCalculationFinished(Project *, ScheduleManager *);
};

/// A project with everything, and somebody who is in no team yet.
class RichProject : public Project
{
public:
    RichProject()
    {
        QVERIFY(fromText(everything, this));
        addResource(resourceGroupAt(0), new Resource);
    }
};

class CommandsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void undoRestoresAll_data();
    void undoRestoresAll();
    void sequences_data();
    void sequences();
    void deletingTakesAlongEveryUse();
    void indentingDropsRelationsToTheSummaryTask();
    void accountNamesStayUnique();
    void calculatedSchedulesComeAndGo();
    void tellsThatWorkHasBegun();
    void insertedProject();
    void insertionKeepsEverything();
    void insertedWorkOfFormerPeopleKeepsItsAccount();
    void insertsOtherPeopleOfTheSameTemplate();
};

void CommandsTest::undoRestoresAll_data()
{
    QTest::addColumn<int>("kind");
    for (int i = 0; i < RandomCommands::kinds().count(); ++i)
        QTest::newRow(RandomCommands::kinds().at(i).name) << i;
}

void CommandsTest::undoRestoresAll()
{
    QFETCH(int, kind);
    int changes = 0;
    for (quint32 seed = 0; seed < 20 && changes < 4; ++seed) {
        RichProject project;
        RandomCommands commands(project, seed);
        const std::unique_ptr<VyUndoCommand> command(RandomCommands::kinds().at(kind).make(commands));
        if (!command)
            continue;
        const QByteArray before = toText(project);
        command->redo();
        const QByteArray after = toText(project);
        changes += after != before;
        command->undo();
        QCOMPARE(toText(project), before);
        command->redo();
        QCOMPARE(toText(project), after);
        command->undo();
        QCOMPARE(toText(project), before);
    }
    QVERIFY(changes);
}

void CommandsTest::sequences_data()
{
    QTest::addColumn<quint32>("seed");
    for (quint32 seed = 1; seed <= 5; ++seed)
        QTest::addRow("seed %u", seed) << seed;
}

void CommandsTest::sequences()
{
    QFETCH(quint32, seed);
    RichProject project;
    RandomCommands commands(project, seed);
    VyUndoStack stack;
    QVector<QByteArray> texts{toText(project)};
    for (int i = 0; i < 150; ++i) {
        stack.push(commands.next());
        texts << toText(project);
    }

    for (int i = texts.count() - 2; i >= 0; --i) {
        stack.undo();
        QCOMPARE(toText(project), texts.at(i));
    }
    for (int i = 1; i < texts.count(); ++i) {
        stack.redo();
        QCOMPARE(toText(project), texts.at(i));
    }
    for (int i = 0; i < 70; ++i)
        stack.undo();
    stack.push(commands.next()); // frees what was undone
    stack.clear();
}

void CommandsTest::deletingTakesAlongEveryUse()
{
    SampleProject sample;
    Resource *ann = sample.addResource("Ann");
    Resource *team = sample.addResource("Team");
    team->setType(Resource::Type_Team);
    team->setTeamMemberIds({ann->id()});
    Task *phase = sample.addTask("Phase", 0);
    Task *dig = sample.addTask("Dig", 8, ann, phase);
    Task *fill = sample.addTask("Fill", 8, team);
    fill->resourceRequests(false).first()->setRequiredResources({ann});
    sample.link(dig, fill);

    RemoveResourceCmd removal(ann->parentGroup(), ann);
    removal.redo();
    QVERIFY(dig->resourceRequests(false).isEmpty());
    QVERIFY(fill->resourceRequests(false).first()->requiredResources().isEmpty());
    QVERIFY(team->teamMemberIds().isEmpty());

    NodeDeleteCmd deletion(phase);
    deletion.redo();
    QVERIFY(fill->isStartNode());
    QVERIFY(!sample.project.findNode(dig->id()));
}

void CommandsTest::indentingDropsRelationsToTheSummaryTask()
{
    SampleProject sample;
    Task *a = sample.addTask("A", 8);
    Task *b = sample.addTask("B", 8);
    Task *c = sample.addTask("C", 8);
    sample.link(a, b);
    sample.link(b, c);
    const QByteArray before = toText(sample.project);

    NodeIndentCmd indentation(b);
    indentation.redo();
    QCOMPARE(b->parentNode(), a);
    QVERIFY(b->dependParentNodes().isEmpty());
    QCOMPARE(b->dependChildNodes().count(), 1);
    indentation.undo();
    QCOMPARE(toText(sample.project), before);
}

void CommandsTest::accountNamesStayUnique()
{
    SampleProject sample;
    VyUndoStack stack;
    stack.push(new AddAccountCmd(&sample.project, new Account("Travel"), nullptr, -1));
    stack.push(new AddAccountCmd(&sample.project, new Account("Travel"), nullptr, 0));
    stack.push(new AddAccountCmd(&sample.project, new Account, sample.project.accounts().accountAt(0), -1));
    stack.push(new AddAccountCmd(&sample.project, new Account, nullptr, -1));
    QCOMPARE(sample.project.accounts().accountNames(), QStringList({"Travel 2", "Account", "Travel", "Account 2"}));
    stack.clear();
}

void CommandsTest::calculatedSchedulesComeAndGo()
{
    SampleProject sample;
    TestScheduler scheduler;
    ScheduleManager *manager = sample.addManager();
    VyUndoStack stack;

    stack.push(new CalculateScheduleCmd(&sample.project, manager)); // there is no such scheduler
    QCOMPARE(manager->logs().value(0).severity, int(Schedule::Log::Type_Error));
    QVERIFY(!manager->expected());

    sample.project.setSchedulerPlugins({{manager->schedulerPluginId(), &scheduler}});
    stack.push(new CalculateScheduleCmd(&sample.project, manager));
    MainSchedule *first = manager->expected();
    stack.push(new CalculateScheduleCmd(&sample.project, manager));
    MainSchedule *second = manager->expected();
    QVERIFY(first && second && first != second);

    stack.undo();
    QCOMPARE(manager->expected(), first);
    QVERIFY(second->isDeleted() && !first->isDeleted());
    QCOMPARE(manager->logs().value(0).message, QString("run 1"));
    QCOMPARE(sample.project.currentSchedule(), first);
    stack.undo();
    QVERIFY(!manager->expected());
    QCOMPARE(sample.project.currentScheduleId(), -2L);
    stack.redo();
    QCOMPARE(manager->expected(), first);
    QCOMPARE(sample.project.currentSchedule(), first);
    stack.redo();
    QCOMPARE(manager->expected(), second);
    QCOMPARE(scheduler.runs, 2);

    stack.push(new BaselineScheduleCmd(manager));
    stack.push(new CalculateScheduleCmd(&sample.project, manager));
    QCOMPARE(manager->expected(), second);
    stack.undo();
    QCOMPARE(manager->expected(), second);
    stack.clear();
}

/// Else the dates of a late plan stay as they are, without a word.
void CommandsTest::tellsThatWorkHasBegun()
{
    SampleProject sample;
    TestScheduler scheduler;
    ScheduleManager *manager = sample.addManager();
    sample.project.setSchedulerPlugins({{manager->schedulerPluginId(), &scheduler}});
    Task *dig = sample.addTask("Dig", 8);
    VyUndoStack stack;
    const auto warns = [&] {
        stack.push(new CalculateScheduleCmd(&sample.project, manager));
        return manager->logs().value(0).severity == Schedule::Log::Type_Warning;
    };
    QVERIFY(!warns());
    dig->completion().setStarted(true);
    QVERIFY(warns());
    manager->setRecalculate(true);
    QVERIFY(!warns());
    stack.clear();
}

void CommandsTest::insertedProject()
{
    SampleProject here;
    Resource *john = here.addResource("John");
    Task *last = here.addTask("Last", 8);
    const QByteArray before = toText(here.project);

    auto there = std::make_unique<SampleProject>();
    there->project.standardWorktime()->setDay(Duration(6.0, Duration::Unit_Hour));
    there->project.addAccount(new Account("Travel"));
    Resource *otherJohn = there->addResource("John");
    otherJohn->parentGroup()->setName("Diggers");
    Resource *ann = there->addResource("Ann");
    there->addResource("Nobody");
    Resource *team = there->addResource("Team");
    team->setType(Resource::Type_Team);
    team->setTeamMemberIds({otherJohn->id(), ann->id()});
    Task *dig = there->addTask("Dig", 10, team);
    dig->estimate()->setUnit(Duration::Unit_Day);
    dig->setCostAccount(there->project.accounts().findAccount("Travel"));
    dig->addSchedule(new NodeSchedule(dig, 1));
    Task *fill = there->addTask("Fill", 8, otherJohn);
    there->link(dig, fill, Relation::StartStart);
    there->link(dig, fill, Relation::FinishFinish); // files may have a second one

    VyUndoStack stack;
    stack.push(new InsertProjectCmd(&there->project, &here.project, last));
    there.reset();

    const Project &project = here.project;
    QCOMPARE(project.childNodes(), QList<Node *>({last, dig, fill}));
    QCOMPARE(fill->dependParentNodes().count(), 1);
    QCOMPARE(fill->dependParentNodes().first()->type(), int(Relation::StartStart));
    QCOMPARE(fill->requestedResources(), QList<Resource *>{john});
    QCOMPARE(project.resourceList().count(), 3);
    QCOMPARE(dig->requestedResources().value(0), john);
    QCOMPARE(dig->requestedResources().value(1)->name(), QString("Ann"));
    QCOMPARE(dig->estimate()->value(Estimate::Use_Expected, false), Duration(60.0, Duration::Unit_Hour));
    QCOMPARE(dig->costAccount(), project.accounts().findAccount("Travel"));
    QVERIFY(dig->schedules().isEmpty());

    const QByteArray after = toText(project);
    stack.undo();
    QCOMPARE(toText(project), before);
    stack.redo();
    QCOMPARE(toText(project), after);
    stack.clear();
}

/// Whatever is given to anybody or anything in EveryElement.h comes along.
void CommandsTest::insertionKeepsEverything()
{
    const auto contents = [](const Project &project) {
        QDomDocument document;
        document.setContent(toText(project), false);
        QDomElement root = document.documentElement();
        // What the project itself is, and what was calculated for it, stays behind.
        for (const char *own : {"locale", "worktime", "wbs", "document"})
            root.removeChild(root.firstChildElement(own));
        for (const QDomNodeList schedules = root.elementsByTagName("schedules"); !schedules.isEmpty();)
            schedules.at(0).parentNode().removeChild(schedules.at(0));
        const QDomNodeList accounts = root.elementsByTagName("account");
        for (int i = 0; i < accounts.count(); ++i)
            accounts.at(i).toElement().removeAttribute("default");
        return VyXml::toXml(root).replace("><", ">\n<").split('\n').mid(1);
    };
    Project here, there;
    QVERIFY(fromText(everything, &there));
    QVERIFY(fromText("<project><worktime year='1000000' month='100000' week='10000' day='21600000'/></project>", &here));
    const QList<QByteArray> expected = contents(there);
    VyUndoStack stack;
    stack.push(new InsertProjectCmd(&there, &here, nullptr));
    const QList<QByteArray> inserted = contents(here);
    for (int i = 0; i < qMax(expected.count(), inserted.count()); ++i)
        QCOMPARE(inserted.value(i), expected.value(i));
    stack.clear();
}

void CommandsTest::insertedWorkOfFormerPeopleKeepsItsAccount()
{
    for (const bool isAccountThere : {false, true}) {
        SampleProject here, there;
        if (isAccountThere)
            here.project.addAccount(new Account("Labour"));
        auto *labour = new Account("Labour");
        labour->setFormerPeople({"eve"});
        there.project.addAccount(labour);
        Completion::Entry entry;
        entry.work.append({"eve", SampleProject::monday, Duration(8.0, Duration::Unit_Hour)});
        there.addTask("Dig", 8)->completion().addEntry(SampleProject::monday, entry);

        const QByteArray before = toText(here.project);
        VyUndoStack stack;
        stack.push(new InsertProjectCmd(&there.project, &here.project, nullptr));
        const Account *account = here.project.accounts().accountOfFormer("eve");
        QVERIFY(account);
        QCOMPARE(account->name(), QString("Labour"));
        stack.undo();
        QCOMPARE(toText(here.project), before);
        stack.clear();
    }
}

void CommandsTest::insertsOtherPeopleOfTheSameTemplate()
{
    SampleProject here, there;
    VyUndoStack stack;
    here.addResource("Fred")->setId("plumber");
    here.project.resourceGroupAt(0)->setName("Developers");
    Resource *joe = there.addResource("Joe");
    joe->setId("plumber");
    Task *pipes = there.addTask("Pipes", 8, joe);
    there.project.resourceGroupAt(0)->setName("Craftsmen");
    there.project.resourceGroupAt(0)->setId(here.project.resourceGroupAt(0)->id());
    here.addResource("Eve")->setId("former");
    here.addTask("Dig", 8);
    Completion::Entry entry;
    for (const char *id : {"plumber", "former"})
        entry.work.append({id, SampleProject::monday, Duration(8.0, Duration::Unit_Hour)});
    pipes->completion().addEntry(SampleProject::monday, entry);
    there.project.defaultCalendar()->setName("Shifts");
    there.project.addAccount(new Account("Labour"));
    there.project.accounts().setDefaultAccount(there.project.accounts().findAccount("Labour"));
    stack.push(new InsertProjectCmd(&there.project, &here.project, nullptr));
    const Resource *inserted = pipes->requestedResources().value(0);
    QCOMPARE(inserted->name(), QString("Joe"));
    QCOMPARE(inserted->parentGroup()->name(), QString("Craftsmen"));
    QCOMPARE(here.project.resourceGroupCount(), 2);
    const WorkList work = pipes->completion().entries().last().work;
    QCOMPARE(work.first().resource, inserted->id());
    QVERIFY(!here.project.findResource(work.last().resource)); // who has left there isn't Eve
    QCOMPARE(inserted->calendar()->name(), QString("Shifts"));
    QCOMPARE(inserted->account()->name(), QString("Labour"));
    stack.clear();
}

QTEST_GUILESS_MAIN(CommandsTest)
#include "CommandsTest.moc"
