// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ORODocument.h"
#include "OROPage.h"
#include "OROPrimitives.h"
#include "ReportData.h"
#include "ReportDefinition.h"
#include "ReportDesignPanel.h"
#include "ReportPages.h"
#include "SampleProject.h"
#include "ScriptPermissions.h"
#include "StandardReport.h"
#include "VyAsk.h"

#include <KMessageWidget>

#include <QAction>
#include <QComboBox>
#include <QGraphicsView>
#include <QToolButton>
#include <QtTest>

using namespace Report;

// Tests the records, the pages, the designer and the permissions for scripts against a small
// sample plan. Qt Test runs the private slots in the order of their declaration, with
// initTestCase() once before them and cleanup() after each. Most tests read the shared plan in
// m_sample and leave it as it is; those that need other tasks build a plan of their own. Dialogs
// are answered by a handler given to VyAsk, so that no test waits for a user.
class ReportsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void cleanup();

    void recordsAreRows();
    void recordsAreSorted();
    void phasesAreKnownByTheirPlace();
    void dividedTasksKeepTheirWork();
    void pagesTellOfTheProject();
    void asksBeforeScriptsRun_data();
    void asksBeforeScriptsRun();
    void exportsWhatIsShown();
    void definitionSurvivesTheDesigner();
    void itemsAreInsertedByKeyboard();
    void standardReportIsComplete();

private:
    static QDomDocument definition();
    std::unique_ptr<ReportData> data(const QString &name);
    Mondrel::SampleProject m_sample;
};

void ReportsTest::initTestCase()
{
    m_sample.project.setName("Bridge");
    m_sample.project.setLeader("Ann");
    // The plan is Build with the parts Dig and Pour, then Open: four tasks, of which three have no
    // subtasks.
    Mondrel::Task *const phase = m_sample.addTask("Build", 8);
    m_sample.addTask("Dig", 8, nullptr, phase);
    m_sample.addTask("Pour", 8, nullptr, phase);
    m_sample.addTask("Open", 8);
}

void ReportsTest::cleanup()
{
    // A handler may hold references to the locals of its test, so it must not outlive it.
    VyAsk::setHandler({});
}

QDomDocument ReportsTest::definition()
{
    QDomDocument document;
    // The false at the end turns off namespace processing. Names such as "report:content" then
    // stay whole, as the code looks them up with their prefix.
    document.setContent(QByteArray("<tarvoreportdefinition><data-source select-from='taskstatus'/><report:content><report:body>"
                                   "<report:section report:section-type='header-page-any'>"
                                   "<report:field report:item-data-source=\"=project.Name() + ' ' + project.Manager()\"/></report:section>"
                                   "<report:detail><report:group report:group-column='Parent'/>"
                                   "<report:section report:section-type='detail'><report:field report:item-data-source='NodeName'/>"
                                   "</report:section></report:detail></report:body></report:content></tarvoreportdefinition>"),
                        false);
    return document;
}

// The name must be one of the known sources, as the result is used without a test for null. The
// other data have no parent and are deleted here.
std::unique_ptr<ReportData> ReportsTest::data(const QString &name)
{
    std::unique_ptr<ReportData> found;
    for (ReportData *data : createBaseReportDataModels(nullptr)) {
        if (data->sourceName() == name)
            found.reset(data);
        else
            delete data;
    }
    found->setProject(&m_sample.project);
    return found;
}

static QStringList values(ReportData &data, const QString &field)
{
    QStringList values;
    // open() stands on the first record and is false if there is none. Afterwards the data are
    // still open, behind the last record.
    for (bool hasRecord = data.open(); hasRecord; hasRecord = data.moveNext())
        values << data.value(field).toString();
    return values;
}

void ReportsTest::recordsAreRows()
{
    const auto tasks = data("tasks");
    QCOMPARE(values(*tasks, "NodeName"), QStringList({"Build", "Dig", "Pour", "Open"}));
    QVERIFY(!tasks->value("NodeName").isValid()); // behind the last one
    // From place 4, behind the four records, this goes back to 3, the last one.
    QVERIFY(tasks->movePrevious());
    QCOMPARE(tasks->value("NodeName").toString(), "Open");
    QCOMPARE(tasks->fieldNames().size(), tasks->fieldKeys().size());
    QVERIFY(!tasks->value("nothing").isValid());

    // Only the tasks without subtasks are left: Dig and Pour have Build as their parent, and Open
    // has none.
    QCOMPARE(values(*data("taskstatus"), "Parent"), QStringList({"Build", "Build", ""}));
}

void ReportsTest::recordsAreSorted()
{
    const auto tasks = data("taskstatus");
    tasks->setSorting({{"Parent", Qt::AscendingOrder}, {"NodeName", Qt::DescendingOrder}});
    // The empty parent sorts before "Build", so Open comes first. Within Build the second field
    // turns the names round, and Pour precedes Dig.
    QCOMPARE(values(*tasks, "NodeName"), QStringList({"Open", "Pour", "Dig"}));
}

void ReportsTest::phasesAreKnownByTheirPlace()
{
    Mondrel::SampleProject sample;
    // Both phases have a part called Admin, so only the names and codes above tell them apart. By
    // name alone House would come before Site; the order of the plan puts Site first.
    for (const char *name : {"Site", "House"}) {
        Mondrel::Task *const phase = sample.addTask(name, 8);
        sample.addTask("Paint", 8, nullptr, sample.addTask("Admin", 8, nullptr, phase));
    }
    const auto tasks = data("taskstatus");
    // Replaces the shared plan, which data() has set.
    tasks->setProject(&sample.project);
    tasks->setSorting({{"Phase", Qt::AscendingOrder}});
    QCOMPARE(values(*tasks, "Phase"), QStringList({"1.1 Site / Admin", "2.1 House / Admin"}));
}

/// The sums of the list are those of the plan.
void ReportsTest::dividedTasksKeepTheirWork()
{
    Mondrel::SampleProject sample;
    Mondrel::Task *const dig = sample.addTask("Dig", 16, sample.addResource("Ann"));
    // Reported while Dig has no parts yet, so this work is its own and not a sum of theirs.
    Mondrel::SampleProject::report(dig, Mondrel::SampleProject::monday, 50, 8, 8);
    for (const char *part : {"Left", "Right"})
        Mondrel::SampleProject::report(sample.addTask(part, 8, nullptr, dig), Mondrel::SampleProject::monday, 25, 6, 2);
    const auto tasks = data("taskstatus");
    tasks->setProject(&sample.project);
    // Dig has parts now but keeps a record, because its own 8 hours are in none of them. The list
    // adds up to 8 + 2 + 2 = 12 hours.
    QCOMPARE(values(*tasks, "NodeName"), QStringList({"Dig", "Left", "Right"}));
    QCOMPARE(values(*tasks, "NodeActualEffort"), QStringList({"8.0h", "2.0h", "2.0h"}));
}

void ReportsTest::pagesTellOfTheProject()
{
    ReportPages pages;
    // An empty document has no definition, so there is nothing to show and the result is false.
    QVERIFY(!pages.setReport(QDomDocument(), &m_sample.project, nullptr));
    QVERIFY(pages.setReport(definition(), &m_sample.project, nullptr));
    QStringList texts;
    // The document counts its pages from 0, unlike the buttons of ReportPages, which begin at 1.
    const OROPage &page = *pages.document()->page(0);
    for (int i = 0; i < page.primitives(); ++i) {
        if (const auto box = dynamic_cast<const OROTextBox *>(page.primitive(i)))
            texts << box->text();
    }
    // The header joins the name and the leader of the project. The group by parent then puts Open,
    // which has none, before the parts of Build.
    QCOMPARE(texts, QStringList({"Bridge Ann", "Open", "Dig", "Pour"}));
}

void ReportsTest::asksBeforeScriptsRun_data()
{
    QTest::addColumn<QString>("script");
    QTest::addColumn<QString>("expression");
    QTest::addColumn<bool>("asks");
    // The first row has a plain call in a field and no script, which needs no permission. The last
    // makes the same call with brackets, and that already counts as a script.
    QTest::newRow("nothing to run") << "" << "=project.Name()" << false;
    QTest::newRow("a script") << "project.Name()" << "=project.Name()" << true;
    QTest::newRow("an expression that is one") << "" << "=project['Name']()" << true;
}

void ReportsTest::asksBeforeScriptsRun()
{
    QFETCH(QString, script);
    QFETCH(QString, expression);
    QFETCH(bool, asks);
    QDomDocument report = definition();
    QDomElement content = report.documentElement().firstChildElement("report:content");
    // With a null reference node insertBefore() puts the script in front of all other children.
    // The content is a handle into the report, so the report itself changes.
    content.insertBefore(report.createElement("report:script"), {}).appendChild(report.createTextNode(script));
    content.elementsByTagName("report:field").at(0).toElement().setAttribute("report:item-data-source", expression);

    const QTemporaryDir folder; // permissions outlive the test
    const QUrl file = QUrl::fromLocalFile(folder.filePath("plan.tarvo"));
    QCOMPARE(ScriptPermissions::isGiven(file, report), !asks);
    ReportPages pages;
    pages.setReport(report, &m_sample.project, nullptr);
    // isHidden() is asked because the pages are never shown: isVisible() would be false in either
    // case.
    QCOMPARE(pages.findChild<KMessageWidget *>()->isHidden(), !asks);

    ScriptPermissions::give(file, report);
    QVERIFY(ScriptPermissions::isGiven(file, report));
    // Permission holds for one file only. A report with nothing to run has it everywhere, hence
    // !asks.
    QCOMPARE(ScriptPermissions::isGiven(QUrl("file:///other.tarvo"), report), !asks);
    content.firstChildElement("report:script").firstChild().setNodeValue("another()");
    // A changed script loses the permission, even in the file it was given for.
    QVERIFY(!ScriptPermissions::isGiven(file, report));

    ReportDesignPanel panel(report.documentElement(), {});
    QVERIFY(!panel.areScriptsAllowed());
}

void ReportsTest::exportsWhatIsShown()
{
    const QTemporaryDir folder;
    QDomDocument report = definition();
    QDomElement content = report.documentElement().firstChildElement("report:content");
    content.insertBefore(report.createElement("report:title"), {}).appendChild(report.createTextNode("Week 1/2"));
    ReportPages pages;
    pages.setReport(report, &m_sample.project, nullptr);
    QVector<VyAsk::Kind> asked;
    QString preset;
    QString file = folder.filePath("report.html");
    // The handler holds the file name by reference, so the later assignment changes its answer.
    VyAsk::setHandler([&](const VyAsk::Question &question) {
        asked << question.kind;
        preset = question.preset;
        return VyAsk::Answer{VyAsk::Ok, file};
    });
    // Actions of the menu are found by the key of their renderer.
    pages.findChild<QAction *>("htmltable")->trigger();
    QCOMPARE(preset, QString("Week 1-2.html"));
    QVERIFY(QFileInfo::exists(file));
    // This folder does not exist, so writing fails and a third question, the error, follows the
    // second file dialog.
    file = folder.filePath("no folder/report.html");
    pages.findChild<QAction *>("htmltable")->trigger();
    QCOMPARE(asked, QVector<VyAsk::Kind>({VyAsk::SaveFile, VyAsk::SaveFile, VyAsk::Error}));
}

void ReportsTest::definitionSurvivesTheDesigner()
{
    // Owns the data, which the panel only borrows. Declared first, it is destroyed after the
    // panel.
    QObject owner;
    const QList<ReportData *> data = createBaseReportDataModels(&owner);
    for (ReportData *source : data)
        source->setProject(&m_sample.project);
    ReportDesignPanel panel(definition().documentElement(), data);
    // Loading a report into the designer must not count as a change.
    QVERIFY(!panel.isModified());
    ReportPages pages;
    QVERIFY(pages.setReport(panel.definition(), &m_sample.project, nullptr));
    QCOMPARE(ReportDefinition(panel.definition().documentElement()).source, "taskstatus");

    // A null element begins a new report, and even that has to give pages.
    ReportDesignPanel empty({}, data);
    QVERIFY(pages.setReport(empty.definition(), &m_sample.project, nullptr));
}

void ReportsTest::itemsAreInsertedByKeyboard()
{
    ReportDesignPanel panel({}, {});
    panel.show();
    // Keys reach the focus widget only in an active window.
    QVERIFY(QTest::qWaitForWindowActive(&panel));
    panel.findChild<QComboBox *>()->setFocus();
    const auto tabTo = [&](const std::function<bool(QWidget *)> &isGoal) {
        // The limit of 50 steps ends the search if the goal cannot be reached by Tab.
        for (int i = 0; i < 50 && !isGoal(panel.focusWidget()); ++i)
            QTest::keyClick(panel.focusWidget(), Qt::Key_Tab);
        return panel.focusWidget();
    };
    // Space chooses the first tool button after the combo box, and Return in the view then inserts
    // its item; the modified flag is the proof.
    QTest::keyClick(tabTo([](QWidget *place) { return qobject_cast<QToolButton *>(place) != nullptr; }), Qt::Key_Space);
    QTest::keyClick(tabTo([](QWidget *place) { return qobject_cast<QGraphicsView *>(place) != nullptr; }), Qt::Key_Return);
    QVERIFY(panel.isModified());
}

void ReportsTest::standardReportIsComplete()
{
    const QString text = standardTaskStatusReport();
    // Compares the text itself, down to the blank before the closing bracket, so another way of
    // writing the same XML fails here.
    QVERIFY(text.startsWith("<tarvoreportdefinition version=\"1.0\" mime="));
    QVERIFY(text.contains("<data-source select-from=\"taskstatus\" ></data-source>"));
    QDomDocument document;
    QVERIFY(document.setContent(text, false));

    ReportPages pages;
    QVERIFY(pages.setReport(document, &m_sample.project, nullptr));
    QStringList texts;
    const OROPage &page = *pages.document()->page(0);
    for (int i = 0; i < page.primitives(); ++i) {
        if (const auto box = dynamic_cast<const OROTextBox *>(page.primitive(i)))
            texts << box->text();
    }
    // The texts come in the order of the primitives on the page, which is not that of reading: the
    // leader's name precedes its label.
    QCOMPARE(texts.join(' '), "Ann Project: Manager: Bridge Task Status Report Name  Completion (%) Open 0 Name 1 Build Completion (%) "
                              "Dig 0 Pour 0 1 1 of Page");
}

QTEST_MAIN(ReportsTest)
#include "ReportsTest.moc"
