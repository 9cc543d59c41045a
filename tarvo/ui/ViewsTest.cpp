// SPDX-License-Identifier: LGPL-2.0-or-later
// PICTURES=folder ViewsTest keeps a picture of each view there.
#include "AccountsEditor.h"
#include "AccountsView.h"
#include "CalendarCommands.h"
#include "CalendarEditor.h"
#include "DateTimeField.h"
#include "HoursField.h"
#include "ConfigBase.h"
#include "DateTimeGrid.h"
#include "DependencyEditor.h"
#include "DurationSpinBox.h"
#include "GanttPrintingDialog.h"
#include "GanttTreeView.h"
#include "GanttView.h"
#include "GanttViewBase.h"
#include "HtmlView.h"
#include "HouseProject.h"
#include "PertEditor.h"
#include "ResourceAppointmentsGanttView.h"
#include "ResourceAppointmentsView.h"
#include "ResourceEditor.h"
#include "ReportDesignDialog.h"
#include "ReportView.h"
#include "ScheduleEditor.h"
#include "ScheduleHandlerView.h"
#include "StatusViews.h"
#include "TaskCommands.h"
#include "TaskEditor.h"
#include "TaskStatusView.h"
#include "TreeViewBase.h"

#include <KChartChart>
#include <KChartLegend>
#include <KChartTextAttributes>
#include <KGanttGraphicsView>
#include <KActionCollection>
#include <KHTMLPart>
#include <QAction>
#include <QCalendarWidget>
#include <QCheckBox>
#include <QDomDocument>
#include <QGraphicsItem>
#include <QGraphicsView>
#include <QHeaderView>
#include <QLineEdit>
#include <QPainter>
#include <QPlainTextEdit>
#include <QPrinter>
#include <QScrollBar>
#include <QSignalSpy>
#include <QSortFilterProxyModel>
#include <QStandardItemModel>
#include <QTemporaryDir>
#include <QTest>
#include <VyAsk.h>
#include <VyPrintJob.h>
#include <VyPrintingDialog.h>
#include <VyXmlDocument.h>

using namespace Mondrel;

class ViewsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void allViews_data();
    void allViews();
    void taskEditor();
    void addedRowsAreEdited();
    void holidays();
    void tabGoesThroughTheRow();
    void keysThatMoveEditNothing();
    void copiedRowsStayWhole();
    void tellsOfMovedColumns();
    void accountsInUseAreNotDeletedUnasked();
    void everyTaskIsSentToSomebody();
    void reportsFollowTheProject();
    void pagesHaveNoCaret();
    void weeksToComeHaveNoProgress();
    void chartsOfManyCenturies();
    void lettersOfAChartKeepTheirSize();
    void schedulesAreCompared();
    void shownViewsLeaveTheKeyboardAlone();
    void allOfAChart();
    void changedDesignsAreNotLostUnasked();
    void openDesignGoesWithItsView();
    void chartHasRoomForItsTree();
    void typingSearchesInCharts();
    void openedBranchesAreReadable();
    void chartAndTreeSelectTogether();
    void selectedBarsAreInSight();
    void barsHaveTheMenuOfTheirRow();
    void barsStayInTheirRows();
    void chartsHaveTheColorsOfTheSettings();
    void reopenedChartBeginsWithThePlan();
    void largeTablesGoOnSeveralSheets();
    void closedBranchesAreNotPrinted();
    void blankSheetsOfANetworkAreLeftOut();
    void blankSheetsOfAChartAreLeftOut();
    void printedArrowsStayBelowTheTimes();
    void networkIsUsedByKeyboard();
    void linksAreDrawn_data();
    void daysOffIncludeHolidays();
    void linksAreDrawn();
};

typedef ViewBase *(*MakeView)(VyDocument *document);
Q_DECLARE_METATYPE(MakeView)

template<class View>
ViewBase *make(VyDocument *document)
{
    return new View(nullptr, document, nullptr);
}

void ViewsTest::initTestCase()
{
    QIcon::setThemeName("breeze");
}

void ViewsTest::allViews_data()
{
    QTest::addColumn<MakeView>("make");

    QTest::newRow("TaskEditor") << &make<TaskEditor>;
    QTest::newRow("ResourceEditor") << &make<ResourceEditor>;
    QTest::newRow("AccountsEditor") << &make<AccountsEditor>;
    QTest::newRow("CalendarEditor") << &make<CalendarEditor>;
    QTest::newRow("ScheduleEditor") << &make<ScheduleEditor>;
    QTest::newRow("ScheduleHandlerView") << &make<ScheduleHandlerView>;
    QTest::newRow("DependencyEditor") << &make<DependencyEditor>;
    QTest::newRow("PertEditor") << &make<PertEditor>;
    QTest::newRow("TaskStatusView") << &make<TaskStatusView>;
    QTest::newRow("TaskWorkPackageView") << &make<TaskWorkPackageView>;
    QTest::newRow("TaskView") << &make<TaskView>;
    QTest::newRow("ResourceAppointmentsView") << &make<ResourceAppointmentsView>;
    QTest::newRow("ResourceAssignmentView") << &make<ResourceAssignmentView>;
    QTest::newRow("GanttView") << MakeView([](VyDocument *document) -> ViewBase * { return new GanttView(nullptr, document, nullptr); });
    QTest::newRow("MilestoneGanttView") << MakeView([](VyDocument *document) -> ViewBase * { return new MilestoneGanttView(nullptr, document, nullptr); });
    QTest::newRow("ResourceAppointmentsGanttView")
        << MakeView([](VyDocument *document) -> ViewBase * { return new ResourceAppointmentsGanttView(nullptr, document, nullptr); });
    QTest::newRow("ProjectStatusView") << &make<ProjectStatusView>;
    QTest::newRow("PerformanceStatusView") << &make<PerformanceStatusView>;
    QTest::newRow("ReportView") << MakeView([](VyDocument *document) -> ViewBase * {
        auto *view = new ReportView(nullptr, document, nullptr);
        QDomDocument definition;
        definition.setContent(QByteArray("<tarvoreportdefinition><data-source select-from='tasks'/><report:content><report:body><report:detail>"
                                         "<report:section report:section-type='detail'><report:field report:item-data-source='NodeName'/></report:section>"
                                         "</report:detail></report:body></report:content></tarvoreportdefinition>"),
                              false);
        view->loadXML(definition);
        return view;
    });
    QTest::newRow("HtmlView") << MakeView([](VyDocument *document) -> ViewBase * {
        auto *view = new HtmlView(nullptr, document, nullptr);
        view->htmlPart()->begin(QUrl("about:tarvo/main"));
        view->htmlPart()->write("<h1>Welcome</h1><p>Begin with a <a href='about:tarvo/people'>resource</a>.</p>");
        view->htmlPart()->end();
        return view;
    });
    QTest::newRow("AccountsView") << MakeView([](VyDocument *document) -> ViewBase * { return new AccountsView(nullptr, nullptr, document, nullptr); });
}

/// What each view must bear: being shown, edited below its feet, left by its project, and settings before it has one.
void ViewsTest::allViews()
{
    QFETCH(MakeView, make);
    TestDocument document;
    auto house = std::make_unique<HouseProject>();
    const std::unique_ptr<ViewBase> view(make(&document));
    QCOMPARE(QString(view->metaObject()->className()), QString("Mondrel::") + QTest::currentDataTag());

    view->setProject(&house->project);
    view->setScheduleManager(house->manager);
    view->updateReadWrite(true);
    view->resize(1100, 500);
    view->show();
    QCoreApplication::processEvents();
    const QString pictures = qEnvironmentVariable("PICTURES");
    if (!pictures.isEmpty())
        view->grab().save(pictures + '/' + QTest::currentDataTag() + ".png");

    QDomDocument settings;
    QDomElement element = settings.createElement("settings");
    settings.appendChild(element);
    view->saveContext(element);
    VyXmlDocument saved;
    saved.setContent(settings.toByteArray(), false);
    const std::unique_ptr<ViewBase> other(make(&document));
    other->loadContext(saved.documentElement());
    QDomElement again = settings.createElement("settings");
    other->saveContext(again);
    QCOMPARE(again.elementsByTagName("column").count(), element.elementsByTagName("column").count());

    QTemporaryDir folder;
    const QString paper = (pictures.isEmpty() ? folder.path() : pictures) + '/' + QTest::currentDataTag() + ".pdf";
    const std::unique_ptr<VyPrintJob> job(view->createPrintJob());
    job->printer().setOutputFileName(paper);
    QVERIFY(job->lastPage() >= job->firstPage());
    job->startPrinting();
    QVERIFY(QFileInfo(paper).size() > 1000);

    document.addCommand(new NodeDeleteCmd(house->phase));
    house->project.setCurrentSchedule(ScheduleId::None);
    view->setScheduleManager(nullptr);
    QCoreApplication::processEvents();
    document.undoStack()->undo();
    QCoreApplication::processEvents();
    document.undoStack()->clear();
    house.reset();
    view->grab();
}

void ViewsTest::reportsFollowTheProject()
{
    TestDocument document;
    HouseProject house;
    ReportView view(nullptr, &document, nullptr);
    QDomDocument definition;
    definition.setContent(QByteArray("<tarvoreportdefinition><data-source select-from='tasks'/><report:content><report:body><report:detail>"
                                     "<report:section report:section-type='detail'><report:field report:item-data-source='NodeName'/></report:section>"
                                     "</report:detail></report:body></report:content></tarvoreportdefinition>"),
                          false);
    view.loadXML(definition);
    view.setProject(&house.project);
    view.show();
    const QImage before = view.grab().toImage();
    view.hide();
    house.dig->setName("Dig");
    view.show();
    QVERIFY(view.grab().toImage() != before);
}

/// It crashed on the next page.
void ViewsTest::pagesHaveNoCaret()
{
    HtmlView view(nullptr, nullptr, nullptr);
    const QList<QAction *> actions = view.htmlPart()->actionCollection()->actions();
    for (const QAction *action : actions)
        QVERIFY(!action->shortcuts().contains(Qt::Key_F7));
}

void ViewsTest::taskEditor()
{
    TestDocument document;
    HouseProject house;
    TaskEditor editor(nullptr, &document, nullptr);
    editor.setProject(&house.project);
    editor.show();
    const auto isEnabled = [&editor](const QString &text) {
        QCoreApplication::processEvents();
        const auto actions = editor.actionList("view_actions");
        for (const QAction *action : actions) {
            if (action->text() == text)
                return action->isEnabled();
        }
        return false;
    };
    QVERIFY(!isEnabled("Add Task"));
    editor.updateReadWrite(true);
    QVERIFY(isEnabled("Add Task"));
    QVERIFY(!isEnabled("Delete Task"));

    auto *nodes = qobject_cast<NodeItemModel *>(editor.tree()->model());
    editor.tree()->setCurrentIndex(nodes->index(house.walls));
    QCOMPARE(editor.currentNode(), house.walls);
    QVERIFY(isEnabled("Delete Task") && isEnabled("Indent Task") && !isEnabled("Unindent Task"));

    editor.slotEditCopy();
    house.walls->completion().setStarted(true);
    int saved = 0;
    connect(&editor, &TaskEditor::saveTaskModule, this, [&saved](const QUrl &url, Project *module) {
        ++saved;
        QCOMPARE(url.fileName(), QString("Walls-2.tarvo"));
        QCOMPARE(module->allNodes().count(), 1);
        QCOMPARE(module->childNode(0)->name(), QString("Build the walls"));
        QCOMPARE(static_cast<const Task *>(module->childNode(0))->completion(), Completion());
    });
    VyAsk::setHandler([](const VyAsk::Question &) { return VyAsk::Answer{VyAsk::Ok, "Walls/2"}; });
    for (QAction *action : editor.actionList("view_actions")) {
        if (action->text() == "Save Task Module...")
            action->trigger();
    }
    VyAsk::setHandler({});
    QCOMPARE(saved, 1);
}

void ViewsTest::holidays()
{
    TestDocument document;
    HouseProject house;
    Calendar *company = house.project.defaultCalendar();
    auto *halfDays = new Calendar("Half days");
    document.addCommand(new AddCalendarCmd(&house.project, halfDays, -1, company));
    CalendarEditor view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.updateReadWrite(true);
    view.show();

    const auto days = view.findChildren<DateTimeField *>();
    const auto type = [](QLineEdit *field, const char *text) {
        field->selectAll();
        QTest::keyClicks(field, text);
        QTest::keyClick(field, Qt::Key_Return);
    };
    type(days.first(), "26.03.2027");
    QCOMPARE(view.findChild<QCalendarWidget *>()->selectedDate(), QDate(2027, 3, 26));
    type(days.last(), "29 Mar 2027");
    auto *hours = view.findChild<HoursField *>();
    type(hours, "off");
    QCOMPARE(company->days().count(), 4);
    QCOMPARE(company->definition(QDate(2027, 3, 29)).hours->state(), int(CalendarDay::NonWorking));

    auto *tree = view.findChild<TreeViewBase *>();
    tree->setCurrentIndex(tree->model()->index(0, 0, tree->currentIndex()));
    QCOMPARE(view.currentCalendar(), halfDays);
    QCOMPARE(hours->text(), QString());
    QVERIFY2(hours->placeholderText().contains(company->name()), qPrintable(hours->placeholderText()));

    // Half days between the years leave the weekend alone, but who names only that means it.
    type(days.first(), "24.12.2027");
    type(days.last(), "27.12.2027");
    type(hours, "8-12");
    QCOMPARE(halfDays->days().count(), 2);
    QCOMPARE(halfDays->definition(QDate(2027, 12, 25)).hours->state(), int(CalendarDay::NonWorking));
    type(days.first(), "25.12.2027");
    type(hours, "8-12");
    QCOMPARE(halfDays->definition(QDate(2027, 12, 25)).hours->state(), int(CalendarDay::Working));

    QStringList questions;
    VyAsk::setHandler([&questions](const VyAsk::Question &question) {
        questions << question.text;
        return VyAsk::Answer{VyAsk::Cancel, QString()};
    });
    const auto remove = [&view] {
        const auto actions = view.findChildren<QAction *>();
        for (QAction *action : actions) {
            if (action->text() == "Delete")
                action->trigger();
        }
    };
    house.dig->estimate()->setType(Estimate::Type_Duration);
    house.dig->estimate()->setCalendar(halfDays);
    remove();
    QCOMPARE(questions.count(), 1); // dig would go on at night
    questions.clear();
    house.dig->estimate()->setCalendar(nullptr);
    remove();
    QCOMPARE(questions, QStringList()); // nobody has half days
    tree->setCurrentIndex(tree->model()->index(0, 0));
    QCOMPARE(view.currentCalendar(), company);
    remove();
    QCOMPARE(questions.count(), 1);
    QCOMPARE(house.project.defaultCalendar(), company);
    VyAsk::setHandler({});
}

/// To whoever does it, or else to whoever answers for it.
void ViewsTest::everyTaskIsSentToSomebody()
{
    TestDocument document;
    SampleProject plan;
    QSet<Node *> tasks{plan.addTask("Dig", 8, plan.addResource("Ann"))};
    for (const char *name : {"Approve", "Inspect"}) {
        Task *task = plan.addTask(name, 8);
        task->setLeader("Eve");
        tasks << task;
    }
    TaskWorkPackageView view(nullptr, &document, nullptr);
    view.setProject(&plan.project);
    view.updateReadWrite(true);
    view.show();
    QSet<Node *> sent;
    connect(&view, &TaskWorkPackageView::mailWorkpackage, this, [&sent](Node *node) { sent << node; });
    const auto trees = view.findChildren<QAbstractItemView *>();
    for (QAbstractItemView *tree : trees)
        tree->selectAll();
    const auto actions = view.findChildren<QAction *>();
    for (QAction *action : actions) {
        if (action->text() == "Send Package...")
            action->trigger();
    }
    QCOMPARE(sent, tasks);
}

void ViewsTest::addedRowsAreEdited()
{
    TestDocument document;
    HouseProject house;
    AccountsEditor editor(nullptr, &document, nullptr);
    editor.setProject(&house.project);
    editor.updateReadWrite(true);
    editor.show();
    QCoreApplication::processEvents();
    editor.actionList("view_actions").first()->trigger();
    QWidget *field = editor.tree()->findChild<QLineEdit *>();
    QVERIFY(field);
    QTest::keyClicks(field, "Travel");
    QTest::keyClick(field, Qt::Key_Return);
    QCoreApplication::processEvents();
    QVERIFY(house.project.accounts().findAccount("Travel"));
}

void ViewsTest::tabGoesThroughTheRow()
{
    TestDocument document;
    HouseProject house;
    TaskEditor editor(nullptr, &document, nullptr);
    editor.setProject(&house.project);
    editor.updateReadWrite(true);
    editor.show();
    QCoreApplication::processEvents();
    const auto field = [&editor] { return editor.findChild<QLineEdit *>(); };
    const QModelIndex roof = editor.tree()->model()->match(editor.tree()->model()->index(0, 0), Qt::DisplayRole, house.roof->name(), 1, Qt::MatchRecursive).value(0);
    editor.tree()->setCurrentIndex(roof);
    editor.tree()->edit(roof);
    QTest::keyClicks(field(), "Slates");
    QTest::keyClick(field(), Qt::Key_Tab); // to the people, in the other half
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QTest::keyClicks(field(), "Zoe");
    QTest::keyClick(field(), Qt::Key_Backtab);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QCOMPARE(house.roof->name(), QString("Slates"));
    QCOMPARE(house.roof->requestedResources().value(0)->name(), QString("Zoe"));
    QCOMPARE(field()->text(), QString("Slates"));

    // A row that was just added has the name as its current cell, wherever the keyboard is.
    QTest::keyClick(field(), Qt::Key_Escape);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    editor.doubleTree()->slaveView()->setFocus();
    QTest::keyClick(editor.doubleTree()->slaveView(), Qt::Key_F2);
    QVERIFY(field() && editor.tree()->isAncestorOf(field()));
}

void ViewsTest::keysThatMoveEditNothing()
{
    TestDocument document;
    HouseProject house;
    TaskEditor editor(nullptr, &document, nullptr);
    editor.setProject(&house.project);
    editor.updateReadWrite(true);
    editor.show();
    QCoreApplication::processEvents();
    TreeViewBase *const names = editor.tree(), *const values = editor.doubleTree()->slaveView();
    const auto press = [&](std::initializer_list<Qt::Key> keys) {
        for (Qt::Key key : keys)
            QTest::keyClick(names->hasFocus() ? names : values, key);
    };
    names->setFocus();
    const QModelIndex phase = names->model()->index(0, 0);
    names->setCurrentIndex(phase);
    press({Qt::Key_Minus});
    QVERIFY(!names->isExpanded(phase));
    press({Qt::Key_Asterisk});
    QVERIFY(names->isExpanded(phase));
    QVERIFY(!editor.findChild<QLineEdit *>());

    press({Qt::Key_Down, Qt::Key_Right, Qt::Key_Right, Qt::Key_Right});
    QCOMPARE(names->currentIndex(), phase.model()->index(0, NodeModel::NodeEstimate, phase));
    for (Qt::Key key : {Qt::Key_F2, Qt::Key_Minus}) { // the sign of a number
        press({key});
        auto *field = values->findChild<DurationSpinBox *>();
        QVERIFY(field);
        QTest::keyClick(field, Qt::Key_Escape);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    press({Qt::Key_Left, Qt::Key_Left, Qt::Key_Left});
    QCOMPARE(names->currentIndex(), phase.model()->index(0, 0, phase));
    QVERIFY(names->hasFocus());
}

/// Each name with its own figures, though phases and tasks are mixed and the names stand in another tree.
void ViewsTest::copiedRowsStayWhole()
{
    TestDocument document;
    HouseProject house;
    TaskEditor editor(nullptr, &document, nullptr);
    editor.setProject(&house.project);
    editor.show();
    QCoreApplication::processEvents();
    const QList<QAction *> branches = editor.actionList("view_branches"); // open and close all
    const QModelIndex phase = editor.tree()->model()->index(0, 0);
    for (int i : {1, 0}) {
        branches[i]->trigger();
        QCOMPARE(editor.tree()->isExpanded(phase), i == 0);
        QCOMPARE(editor.doubleTree()->slaveView()->isExpanded(phase), i == 0);
    }
    editor.doubleTree()->slaveView()->selectAll();
    const QStringList lines = editor.doubleTree()->selectedText().split('\n');
    QStringList names;
    for (const QString &line : lines) {
        names << line.section('\t', 0, 0);
        if (names.last() == "Dig the pit")
            QCOMPARE(line.section('\t', 1, 3), QString("Ann\tEffort\t16.0h"));
    }
    QCOMPARE(names, QStringList({"Foundation", "Dig the pit", "Pour concrete", "Foundation stands", "Build the walls", "Put the roof on"}));
}

void ViewsTest::tellsOfMovedColumns()
{
    QStandardItemModel model(1, 4);
    TreeViewBase tree;
    tree.setModel(&model);
    const QSignalSpy dragged(&tree, &TreeViewBase::columnsDragged);
    tree.showColumns({0, 3, 2, 1});
    tree.resize(600, 100);
    tree.show();
    QCOMPARE(dragged.count(), 0);
    QHeaderView *header = tree.header();
    const auto middle = [header](int column) { return QPoint(header->sectionViewportPosition(column) + header->sectionSize(column) / 2, 5); };
    const QPoint from = middle(3), to = middle(2) + QPoint(20, 0);
    QTest::mousePress(header->viewport(), Qt::LeftButton, Qt::NoModifier, from);
    for (const QPoint &place : {from + QPoint(30, 0), to}) {
        QMouseEvent move(QEvent::MouseMove, place, header->viewport()->mapToGlobal(place), Qt::NoButton, Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(header->viewport(), &move);
    }
    QTest::mouseRelease(header->viewport(), Qt::LeftButton, Qt::NoModifier, to);
    QCOMPARE(tree.shownColumns(), QList<int>({0, 2, 3, 1}));
    QCOMPARE(dragged.count(), 1);
}

void ViewsTest::accountsInUseAreNotDeletedUnasked()
{
    TestDocument document;
    HouseProject house;
    auto *all = new Account("All");
    auto *travel = new Account("Travel");
    house.project.addAccount(all, nullptr, 0);
    house.project.addAccount(travel, all);
    AccountsEditor editor(nullptr, &document, nullptr);
    editor.setProject(&house.project);
    editor.updateReadWrite(true);
    editor.show();
    QCoreApplication::processEvents();

    int asked = 0;
    VyAsk::Button answer = VyAsk::Cancel;
    VyAsk::setHandler([&](const VyAsk::Question &) {
        ++asked;
        return VyAsk::Answer{answer, {}};
    });
    const auto deleteAll = [&editor] {
        editor.tree()->setCurrentIndex(editor.tree()->model()->index(0, 0));
        QCoreApplication::processEvents();
        editor.actionList("view_actions").last()->trigger();
    };
    house.dig->setCostAccount(travel);
    deleteAll();
    QCOMPARE(asked, 1);
    QVERIFY(house.project.accounts().findAccount("Travel"));
    answer = VyAsk::Continue;
    deleteAll();
    QVERIFY(!house.project.accounts().findAccount("Travel") && !house.dig->costAccount());
    document.undoStack()->undo();
    house.dig->setCostAccount(nullptr);
    deleteAll();
    QCOMPARE(asked, 2);
    VyAsk::setHandler({});
}

/// The log and the tasks are those of the selected schedule, which may be moved to any other.
void ViewsTest::schedulesAreCompared()
{
    HouseProject house;
    ScheduleManager *first = house.manager, *last = house.addManager();
    first->addLog({house.dig, nullptr, Schedule::Log::Type_Debug, QStringLiteral("Looked at")});
    first->addLog({house.dig, nullptr, Schedule::Log::Type_Warning, QStringLiteral("Too late")});
    TestDocument document;
    ScheduleHandlerView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.updateReadWrite(true);
    view.show();
    TreeViewBase *schedules = view.scheduleEditor()->tree(), *tasks = nullptr, *log = nullptr;
    const auto trees = view.findChildren<TreeViewBase *>();
    for (TreeViewBase *tree : trees) {
        if (qobject_cast<NodeItemModel *>(tree->model()))
            tasks = tree;
        else if (tree->model() != schedules->model())
            log = tree;
    }
    const auto start = [&] { return tasks->model()->index(0, NodeModel::NodeStartTime).data().toString(); };
    const auto row = [&](int row) { return schedules->model()->index(row, 0); };

    schedules->setCurrentIndex(row(0));
    QTRY_COMPARE(view.scheduleEditor()->selectedManager(), first);
    QTRY_VERIFY(!start().isEmpty());
    QCOMPARE(log->model()->rowCount(), 1);
    view.findChild<QCheckBox *>()->click();
    QCOMPARE(log->model()->rowCount(), 2);

    schedules->setCurrentIndex(row(1));
    QTRY_COMPARE(start(), QString());
    QCOMPARE(log->model()->rowCount(), 0);
    connect(view.scheduleEditor(), &ScheduleEditor::moveScheduleManager, &house.project, &Project::moveScheduleManager);
    const auto actions = view.actionList("view_actions");
    for (QAction *action : actions) {
        if (action->text() == "Move Schedule Up")
            action->trigger();
    }
    QCOMPARE(house.project.scheduleManagers(), (QList<ScheduleManager *>{last, first}));
}

/// Who goes through the views with the arrow keys would stop at one that takes them.
void ViewsTest::shownViewsLeaveTheKeyboardAlone()
{
    HouseProject house;
    TestDocument document;
    QWidget window;
    QLineEdit selector(&window);
    ScheduleHandlerView view(nullptr, &document, &window);
    view.hide();
    view.setProject(&house.project);
    view.updateReadWrite(true);
    window.show();
    selector.setFocus();
    view.show();
    QVERIFY(view.scheduleEditor()->tree()->currentIndex().isValid());
    QCOMPARE(window.focusWidget(), &selector);
}

void ViewsTest::weeksToComeHaveNoProgress()
{
    TestDocument document;
    HouseProject house;
    house.project.setConstraintStartTime(QDateTime::currentDateTime());
    house.scheduler.calculate(house.project, house.manager, true);
    ProjectStatusView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.setScheduleManager(house.manager);
    view.show();
    QCoreApplication::processEvents();
    const QAbstractItemModel *weeks = view.findChild<TreeViewBase *>()->model();
    const auto text = [weeks](int row, int column) { return weeks->index(row, column).data().toString(); };
    const int last = weeks->rowCount() - 1;
    QVERIFY(!text(0, 2).isEmpty() && !text(last, 1).isEmpty());
    QCOMPARE(text(last, 2) + text(last, 3) + text(last, 4), QString());
}

/// A slip of the pen in a year must not stop the program: a line has as many points as can be told apart.
void ViewsTest::chartsOfManyCenturies()
{
    TestDocument document;
    HouseProject house;
    house.walls->setConstraint(Node::FixedInterval);
    house.walls->setConstraintStartTime(SampleProject::monday.startOfDay());
    house.walls->setConstraintEndTime(QDate(9999, 12, 31).startOfDay());
    house.walls->setStartCost(100);
    house.walls->setEndCost(50);
    house.scheduler.calculate(house.project, house.manager, true);
    ProjectStatusView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.setScheduleManager(house.manager);
    view.resize(1100, 800);
    view.show();
    QCoreApplication::processEvents();
    const QAbstractItemModel *weeks = view.findChild<TreeViewBase *>()->model();
    QVERIFY(weeks->rowCount() > 400000);
    const auto *points = view.findChild<QSortFilterProxyModel *>();
    const auto shown = [&] { return points->rowCount(); };
    QVERIFY(shown() > 50 && shown() < view.width());
    QCOMPARE(points->index(shown() - 1, 0).data().toDouble(), weeks->index(weeks->rowCount() - 1, 1).data(Qt::EditRole).toDouble());
    QCOMPARE(points->index(0, 0).data().toDouble(), weeks->index(0, 1).data(Qt::EditRole).toDouble());
    const int before = shown();
    view.resize(600, 800);
    QCoreApplication::processEvents();
    QVERIFY(shown() < before);
    QVERIFY(!view.grab().isNull());
    const QString pictures = qEnvironmentVariable("PICTURES");
    if (!pictures.isEmpty())
        view.grab().save(pictures + "/ProjectStatusView-centuries.png");
}

/// On paper the letters of a small chart would lie upon each other.
void ViewsTest::lettersOfAChartKeepTheirSize()
{
    TestDocument document;
    ProjectStatusView view(nullptr, &document, nullptr);
    auto *const chart = view.findChild<KChart::Chart *>();
    const auto size = [&] { return chart->legend()->textAttributes().calculatedFontSize(chart, KChartEnums::MeasureOrientationMinimum); };
    view.resize(300, 200);
    view.show();
    const qreal small = size();
    view.resize(1100, 800);
    QCoreApplication::processEvents();
    QCOMPARE(size(), small);
}

void ViewsTest::allOfAChart()
{
    TestDocument document;
    HouseProject house;
    house.walls->setConstraint(Node::StartNotEarlier);
    house.walls->setConstraintStartTime(SampleProject::monday.addDays(5).startOfDay());
    GanttView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.resize(1100, 400);
    view.show();
    QCoreApplication::processEvents();
    const QImage before = view.grab().toImage();
    for (const GanttItemDelegate::Switch &each : GanttItemDelegate::switches())
        view.chart()->setSwitch(each, true);
    QCoreApplication::processEvents();
    QVERIFY(view.grab().toImage() != before);
    const QString pictures = qEnvironmentVariable("PICTURES");
    if (!pictures.isEmpty())
        view.grab().save(pictures + "/GanttView-all.png");
}

void ViewsTest::changedDesignsAreNotLostUnasked()
{
    ReportDesignDialog dialog({}, {});
    dialog.show();
    int asked = 0;
    VyAsk::Button answer = VyAsk::Cancel;
    VyAsk::setHandler([&](const VyAsk::Question &) {
        ++asked;
        return VyAsk::Answer{answer, {}};
    });
    dialog.findChild<QPlainTextEdit *>()->setPlainText("var changed;");
    QVERIFY(dialog.isModified() && !dialog.close());
    dialog.accept(); // but nobody makes a view for it
    QVERIFY(dialog.isVisible());
    answer = VyAsk::Continue;
    QVERIFY(dialog.close());
    QCOMPARE(asked, 2);
    VyAsk::setHandler({});
}

void ViewsTest::openDesignGoesWithItsView()
{
    TestDocument document;
    HouseProject house;
    auto view = std::make_unique<ReportView>(nullptr, &document, nullptr);
    view->setProject(&house.project);
    view->actionList("view_actions").first()->trigger();
    const QPointer<ReportDesignDialog> dialog = view->findChild<ReportDesignDialog *>();
    QVERIFY(dialog);
    view.reset();
    QVERIFY(!dialog);
}

void ViewsTest::chartHasRoomForItsTree()
{
    TestDocument document;
    HouseProject house;
    GanttView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.resize(840, 400);
    view.show();
    QCoreApplication::processEvents();
    QCOMPARE(view.chart()->treeView()->horizontalScrollBar()->maximum(), 0);
}

void ViewsTest::typingSearchesInCharts()
{
    TestDocument document;
    HouseProject house;
    GanttView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.updateReadWrite(true);
    view.show();
    QCoreApplication::processEvents();
    GanttTreeView *tree = view.chart()->treeView();
    tree->setCurrentIndex(tree->model()->index(0, 0));
    QTest::keyClicks(tree, house.roof->name().left(3));
    QCOMPARE(tree->currentIndex().data().toString(), house.roof->name());
    QVERIFY(!tree->findChild<QLineEdit *>());
    QTest::keyClick(tree, Qt::Key_F2);
    QVERIFY(tree->findChild<QLineEdit *>());
}

void ViewsTest::openedBranchesAreReadable()
{
    TestDocument document;
    HouseProject house;
    TaskEditor editor(nullptr, &document, nullptr);
    editor.setProject(&house.project);
    editor.updateReadWrite(true);
    editor.show();
    TreeViewBase *tree = editor.tree();
    const QModelIndex phase = tree->model()->match(tree->model()->index(0, 0), Qt::DisplayRole, house.phase->name(), 1, Qt::MatchRecursive).value(0);
    QVERIFY(phase.isValid());
    tree->collapse(phase);
    QCoreApplication::processEvents();
    const int before = tree->columnWidth(0);
    house.dig->setName("A name that is far longer than any other one of this project");
    QCoreApplication::processEvents();
    QCOMPARE(tree->columnWidth(0), before);
    tree->expand(phase);
    QCoreApplication::processEvents();
    QVERIFY(tree->columnWidth(0) > before);
}

void ViewsTest::chartAndTreeSelectTogether()
{
    TestDocument document;
    HouseProject house;
    GanttView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.show();
    QCoreApplication::processEvents();
    const GanttTreeView *tree = view.chart()->treeView();
    const KGantt::GraphicsView *chart = view.chart()->graphicsView();
    QTest::mouseClick(chart->viewport(), Qt::LeftButton, {}, QPoint(20, tree->rowHeight() * 3 / 2)); // the second row
    QCOMPARE(tree->currentIndex().row(), 0);
    QVERIFY(tree->currentIndex().parent().isValid());
    QTRY_COMPARE(chart->selectionModel()->selectedRows().count(), 1);
    QCOMPARE(chart->selectionModel()->selectedRows().first().row(), 1);
}

void ViewsTest::selectedBarsAreInSight()
{
    TestDocument document;
    HouseProject house;
    house.roof->setConstraint(Node::MustStartOn);
    house.roof->setConstraintStartTime(DateTime(SampleProject::monday.addDays(400), QTime(8, 0)));
    house.scheduler.calculate(house.project, house.manager, true);
    GanttView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.setScheduleManager(house.manager);
    view.resize(900, 400);
    view.show();
    QTest::qWait(50);
    const KGantt::GraphicsView &chart = *view.chart()->graphicsView();
    const auto isSeen = [&](const Task *task) {
        const double place = chart.mapFromScene(view.chart()->timeGrid()->mapFromDateTime(task->startTime()), 0).x();
        return place >= 0 && place < chart.viewport()->width();
    };
    QVERIFY(isSeen(house.dig) && !isSeen(house.roof));
    GanttTreeView *tree = view.chart()->treeView();
    tree->setFocus();
    QTest::keyClick(tree, Qt::Key_End);
    QTRY_VERIFY(isSeen(house.roof));
    QTest::keyClick(tree, Qt::Key_Home);
    QTRY_VERIFY(isSeen(house.dig));
}

void ViewsTest::barsHaveTheMenuOfTheirRow()
{
    TestDocument document;
    HouseProject house;
    GanttView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.setScheduleManager(house.manager);
    view.show();
    QTest::qWait(50);
    const QSignalSpy menu(&view, &ViewBase::requestPopupMenu);
    QWidget *chart = view.chart()->graphicsView()->viewport();
    const QPoint second(20, view.chart()->treeView()->rowHeight() * 3 / 2);
    QTest::mouseClick(chart, Qt::RightButton, {}, second);
    QContextMenuEvent event(QContextMenuEvent::Mouse, second, chart->mapToGlobal(second));
    QCoreApplication::sendEvent(chart, &event);
    QCOMPARE(menu.count(), 1);
    QCOMPARE(menu.first().first().toString(), QString("task_popup"));
    QCOMPARE(view.currentNode(), house.dig);
}

void ViewsTest::barsStayInTheirRows()
{
    TestDocument document;
    HouseProject house;
    GanttView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.setScheduleManager(house.manager);
    view.resize(1100, 400);
    view.show();
    QTest::qWait(50);
    const auto picture = [&view] { return view.chart()->graphicsView()->viewport()->grab().toImage(); };
    const QImage before = picture();
    view.chart()->timeGrid()->zoom(0.5);
    QCoreApplication::processEvents();
    QVERIFY(picture() != before);
    view.chart()->timeGrid()->zoom(2);
    QTRY_VERIFY(picture() == before);
}

void ViewsTest::chartsHaveTheColorsOfTheSettings()
{
    struct Pink : ConfigBase {
        QBrush taskNormalColor() const override { return QColor(255, 1, 150); }
    };
    Pink settings;
    TestDocument document;
    HouseProject house;
    house.project.setConfig(&settings);
    GanttView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.setScheduleManager(house.manager);
    view.chart()->ganttDelegate()->showCriticalTasks = false;
    view.show();
    QCoreApplication::processEvents();
    const QImage picture = view.grab().toImage();
    bool isThere = false;
    for (int y = 0; y < picture.height(); ++y) {
        for (int x = 0; x < picture.width(); ++x)
            isThere |= picture.pixelColor(x, y) == QColor(255, 1, 150);
    }
    QVERIFY(isThere);
    house.project.setConfig(nullptr);
}

void ViewsTest::reopenedChartBeginsWithThePlan()
{
    TestDocument document;
    HouseProject house;
    GanttView view(nullptr, &document, nullptr);
    VyXmlDocument settings;
    settings.setContent(QByteArray("<settings day-width='40'/>"), false);
    view.loadContext(settings.documentElement());
    view.setProject(&house.project);
    view.setScheduleManager(house.manager);
    view.show();
    QCoreApplication::processEvents();
    QCOMPARE(view.chart()->timeGrid()->startDateTime().date(), SampleProject::monday.addDays(-1));
    QCOMPARE(view.chart()->timeGrid()->dayWidth(), 40.0);
}

void ViewsTest::largeTablesGoOnSeveralSheets()
{
    TestDocument document;
    HouseProject house;
    for (int i = 0; i < 100; ++i)
        house.addTask("Task", 8);
    TaskStatusView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.show();
    QCoreApplication::processEvents();
    const std::unique_ptr<VyPrintJob> job(view.createPrintJob());
    QVERIFY(job->lastPage() > 3); // some below each other, and their last columns beside them
    job->printer().setPageSize(QPageSize(QPageSize::A0));
    QCOMPARE(job->lastPage(), 1);
}

void ViewsTest::closedBranchesAreNotPrinted()
{
    TestDocument document;
    HouseProject house;
    for (int i = 0; i < 100; ++i)
        house.addTask("Task", 8, nullptr, house.phase);
    TaskEditor view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.show();
    QCoreApplication::processEvents();
    const auto pages = [&view] { return std::unique_ptr<VyPrintJob>(view.createPrintJob())->lastPage(); };
    QVERIFY(pages() > 3);
    view.tree()->collapseAll();
    QVERIFY(pages() < 3);
}

void ViewsTest::blankSheetsOfAChartAreLeftOut()
{
    TestDocument document;
    HouseProject house;
    house.roof->setConstraint(Node::MustStartOn);
    house.roof->setConstraintStartTime(DateTime(SampleProject::monday.addDays(400), QTime(8, 0)));
    house.project.takeTask(house.roof);
    house.project.addTask(house.roof, house.phase); // which now lasts as long
    house.scheduler.calculate(house.project, house.manager, true);
    GanttView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.setScheduleManager(house.manager);
    view.show();
    view.chart()->timeGrid()->setDayWidth(40);
    QCOMPARE(std::unique_ptr<VyPrintJob>(view.createPrintJob())->lastPage(), 2);
}

void ViewsTest::blankSheetsOfANetworkAreLeftOut()
{
    struct Print : VyPrintingDialog {
        using VyPrintingDialog::printPage;
    };
    TestDocument document;
    SampleProject chain;
    for (Task *before = chain.addTask("Task", 8); chain.project.allNodes().count() < 60;) {
        Task *const after = chain.addTask("Task", 8);
        chain.link(before, after);
        before = after;
    }
    DependencyEditor view(nullptr, &document, nullptr);
    view.setProject(&chain.project);
    view.show();
    QCoreApplication::processEvents();
    const std::unique_ptr<VyPrintJob> job(view.createPrintJob());
    job->printer().setResolution(50);
    job->printer().setPageSize(QPageSize(QPageSize::A4));
    QCOMPARE(job->lastPage(), 11); // of 3 times 8
    for (int page = job->firstPage(); page <= job->lastPage(); ++page) {
        QImage sheet(job->printer().pageRect(QPrinter::DevicePixel).size().toSize(), QImage::Format_RGB32);
        sheet.fill(Qt::white);
        const QImage blank = sheet.copy();
        QPainter painter(&sheet);
        (static_cast<VyPrintingDialog *>(job.get())->*&Print::printPage)(page, painter);
        QVERIFY(sheet != blank);
    }
}

void ViewsTest::printedArrowsStayBelowTheTimes()
{
    struct Print : GanttPrintingDialog {
        using GanttPrintingDialog::GanttPrintingDialog;
        QImage sheet(int page)
        {
            QImage image(printer().pageRect(QPrinter::DevicePixel).size().toSize(), QImage::Format_RGB32);
            image.fill(Qt::white);
            QPainter painter(&image);
            printPage(page, painter);
            return image;
        }
    };
    TestDocument document;
    HouseProject house;
    for (int i = 0; i < 100; ++i)
        house.addTask("Task", 8);
    house.link(house.dig, house.addTask("On another sheet", 8));
    house.scheduler.calculate(house.project, house.manager, true);
    GanttView view(nullptr, &document, nullptr);
    view.setProject(&house.project);
    view.setScheduleManager(house.manager);
    view.show();
    QCoreApplication::processEvents();

    Print print(&view, *view.chart());
    print.printer().setResolution(100);
    const int last = print.lastPage();
    QVERIFY(last > 1);
    const QImage with = print.sheet(last);
    view.chart()->ganttDelegate()->showRelations = false;
    const QImage without = print.sheet(last);
    QVERIFY(with != without);
    const int times = int(9.5 / 25.4 * 100); // two lines above rows of 4 mm
    QCOMPARE(with.copy(0, 0, with.width(), times), without.copy(0, 0, with.width(), times));
}

void ViewsTest::linksAreDrawn_data()
{
    QTest::addColumn<bool>("fromStart");
    QTest::addColumn<bool>("toFinish");
    QTest::addColumn<int>("type");

    QTest::newRow("finish to start") << false << false << int(Relation::FinishStart);
    QTest::newRow("finish to finish") << false << true << int(Relation::FinishFinish);
    QTest::newRow("start to start") << true << false << int(Relation::StartStart);
    QTest::newRow("start to finish") << true << true << -1;
}

void ViewsTest::networkIsUsedByKeyboard()
{
    TestDocument document;
    HouseProject house;
    DependencyEditor editor(nullptr, &document, nullptr);
    editor.setProject(&house.project);
    editor.show();
    const auto nodes = house.project.allNodes();
    auto *const network = editor.findChild<QGraphicsView *>();
    for (Qt::Key key : {Qt::Key_Up, Qt::Key_Down, Qt::Key_Down, Qt::Key_Up})
        QTest::keyClick(network, key);
    QCOMPARE(editor.selectedNodes(), QList<Node *>{nodes.at(1)});

    QSignalSpy edited(&editor, &DependencyEditor::editNode), menu(&editor, &ViewBase::requestPopupMenu);
    QTest::keyClick(network, Qt::Key_Return);
    QCOMPARE(edited.count(), 1);
    QContextMenuEvent key(QContextMenuEvent::Keyboard, QPoint());
    QCoreApplication::sendEvent(network, &key);
    QCOMPARE(menu.count(), 1);
}

void ViewsTest::daysOffIncludeHolidays()
{
    Project project;
    auto *company = new Calendar("Company"), *site = new Calendar("Site"); // which follows the company but for its Fridays
    SampleProject::setOfficeHours(*company);
    const QDate monday = SampleProject::monday;
    company->setDay(CalendarDay(monday, CalendarDay::NonWorking));
    CalendarDay saturday = company->weekday(1);
    saturday.setDate(monday.addDays(5));
    company->setDay(saturday);
    site->setWeekday(5, CalendarDay(CalendarDay::NonWorking));
    project.addCalendar(company);
    project.addCalendar(site, company);
    const DaysOff off(*site);
    QString days;
    for (int day = 0; day < 14; ++day)
        days += off.contains(monday.addDays(day)) ? '-' : 'x';
    QCOMPARE(days, QString("-xxx-x-xxxx---"));
}

void ViewsTest::linksAreDrawn()
{
    QFETCH(bool, fromStart);
    QFETCH(bool, toFinish);
    QFETCH(int, type);

    TestDocument document;
    HouseProject house;
    DependencyEditor editor(nullptr, &document, nullptr);
    editor.setProject(&house.project);
    editor.updateReadWrite(true);
    editor.resize(1100, 500);
    editor.show();
    QCoreApplication::processEvents();
    auto *network = editor.findChild<QGraphicsView *>();
    const auto edge = [network](const QString &name, bool right) {
        const auto items = network->items();
        for (const QGraphicsItem *item : items) {
            if (item->toolTip() == name)
                return network->mapFromScene(item->mapToScene(right ? 165 : 5, 13));
        }
        return QPoint();
    };

    QList<QVariantList> drawn;
    connect(&editor, &DependencyEditor::addRelation, this, [&drawn](Node *from, Node *to, int type) { drawn << QVariantList{from->name(), to->name(), type}; });
    const auto draw = [&](const QString &from, const QString &to) {
        QTest::mousePress(network->viewport(), Qt::LeftButton, {}, edge(from, !fromStart));
        QTest::mouseMove(network->viewport(), edge(to, toFinish));
        QTest::mouseRelease(network->viewport(), Qt::LeftButton, {}, edge(to, toFinish));
    };
    draw("Dig the pit", "Build the walls");
    draw("Build the walls", "Dig the pit"); // would be a loop
    QCOMPARE(drawn, (QList<QVariantList>{{"Dig the pit", "Build the walls", type}}));
}

QTEST_MAIN(ViewsTest)
#include "ViewsTest.moc"
