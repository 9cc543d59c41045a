// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Account.h"
#include "Document.h"
#include "MondrelXmlLoaderBase.h"
#include "ProjectFields.h"
#include "SampleProject.h"
#ifndef Q_MOC_RUN // which loses its way in the text
#include "EveryElement.h"
#endif

#include <QtTest>
#include <thread>

using namespace Mondrel;

namespace
{
QByteArray withLevels(int count)
{
    QByteArray tasks;
    for (int i = 0; i < count; ++i)
        tasks += "<task>";
    for (int i = 0; i < count; ++i)
        tasks += "</task>";
    return "<project>" + tasks + "</project>";
}

/// As it was written, so that only what got lost or changed differs.
QByteArray normalized(const QByteArray &text)
{
    QDomDocument document;
    document.setContent(text, false);
    return VyXml::toXml(document.documentElement()).replace("><", ">\n<");
}
}

class ProjectXmlTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase()
    {
        qputenv("TZ", "UTC");
        tzset();
    }

    void keepsEverything()
    {
        Project project;
        QVERIFY(fromText(everything, &project));
        const QList<QByteArray> expected = normalized(everything).split('\n');
        const QList<QByteArray> written = toText(project).split('\n');
        for (int i = 0; i < qMax(expected.count(), written.count()); ++i)
            QCOMPARE(written.value(i), expected.value(i));
        QCOMPARE(project.currentScheduleId(), 3L);
        QCOMPARE(project.newScheduleId(), 8L);

        // Nothing of the former content stays when another file is loaded: Project::clear() knows all of it.
        Project fresh;
        for (Project *target : {&project, &fresh})
            QVERIFY(fromText("<project id='p'/>", target));
        QCOMPARE(toText(project).split('\n'), toText(fresh).split('\n'));
    }

    /// Whatever a task is given in EveryElement.h, its copy has, too.
    void copiesKeepEverything()
    {
        Project project;
        QVERIFY(fromText(everything, &project));
        auto *copy = new Task(*qobject_cast<Task *>(project.findNode(QStringLiteral("dig"))));
        auto *plain = new Task;
        copy->setId(QStringLiteral("copy"));
        plain->setId(QStringLiteral("plain"));
        project.addTask(copy, &project);
        project.addTask(plain, &project);

        QDomDocument document;
        document.setContent(toText(project), false);
        QHash<QString, QDomElement> tasks;
        const QDomNodeList elements = document.elementsByTagName(QStringLiteral("task"));
        for (int i = 0; i < elements.count(); ++i)
            tasks.insert(elements.at(i).toElement().attribute(QStringLiteral("id")), elements.at(i).toElement());
        for (const auto *fields : {&ProjectFields::task(), &ProjectFields::taskInPlans()}) {
            for (const XmlField<Task> &field : *fields)
                QVERIFY2(tasks["dig"].attribute(field.name) != tasks["plain"].attribute(field.name), field.name);
        }
        const QDomNamedNodeMap attributes = tasks["dig"].attributes();
        for (int i = 0; i < attributes.count(); ++i) {
            const QDomAttr attribute = attributes.item(i).toAttr();
            if (attribute.name() != QLatin1String("id"))
                QVERIFY2(tasks["copy"].attribute(attribute.name()) == attribute.value(), qPrintable(attribute.name()));
        }
        for (const char *part : {"estimate", "document"})
            QCOMPARE(VyXml::toXml(tasks["copy"].firstChildElement(part)), VyXml::toXml(tasks["dig"].firstChildElement(part)));
    }

    void isReadOnSeveralThreads()
    {
        QByteArray texts[4];
        std::vector<std::thread> threads;
        for (QByteArray &text : texts) {
            threads.emplace_back([&text] {
                Project project;
                for (int i = 0; i < 20 && fromText(everything, &project); ++i)
                    text = toText(project);
            });
        }
        for (std::thread &thread : threads)
            thread.join();
        for (const QByteArray &text : texts)
            QCOMPARE(text, texts[0]);
        QVERIFY(!texts[0].isEmpty());
    }

    void refusesDamagedFiles_data()
    {
        QTest::addColumn<QByteArray>("text");
        QTest::addColumn<bool>("isRead");
        QTest::addColumn<int>("messages");

        QTest::newRow("another element") << QByteArray("<plan/>") << false << 1;
        QTest::newRow("an id that stands twice") << QByteArray("<project><task id='a'/><task id='a'/></project>") << false << 1;
        QTest::newRow("the project's id") << QByteArray("<project id='a'><task id='a'/></project>") << false << 1;
        QTest::newRow("200 levels") << withLevels(200) << true << 0;
        QTest::newRow("201 levels") << withLevels(201) << false << 1;
        QTest::newRow("relation to nowhere") << QByteArray("<project><task id='a'/><relation from='a' to='b'/></project>") << true << 1;
        QTest::newRow("relation to itself") << QByteArray("<project><task id='a'/><relation from='a' to='a'/></project>") << true << 1;
        QTest::newRow("relation to its summary task") << QByteArray("<project><task id='a'><task id='b'/></task><relation from='b' to='a'/></project>") << true << 1;
        QTest::newRow("missing resource") << QByteArray("<project><task id='a'><request resource='r'/></task></project>") << true << 1;
        QTest::newRow("numbers that are none")
            << QByteArray("<project start='yesterday'><task id='a' start-cost='nan'><estimate expected='-1' unit='Moon'/></task></project>") << true << 0;
    }

    void refusesDamagedFiles()
    {
        QFETCH(QByteArray, text);
        QFETCH(int, messages);
        Project project;
        XMLLoaderObject context;
        QTEST(fromText(text, &project, &context), "isRead");
        QCOMPARE(context.log().count(), messages);
    }

    void readsTheFormerFormat()
    {
        VyXmlDocument document;
        document.setContent("<project><schedules><mondrel id='m' name='Old'><mondrel id='n' name='Below'/></mondrel></schedules></project>", false);
        Project project;
        XMLLoaderObject context;
        QVERIFY(MondrelXmlLoaderBase().load(&project, document.documentElement(), context));
        QCOMPARE(project.allScheduleManagers().count(), 2);
        QCOMPARE(project.scheduleManager(QStringLiteral("n"))->parentManager()->name(), QStringLiteral("Old"));
    }

    void partsCanBeReadAlone()
    {
        Project project;
        QVERIFY(fromText(everything, &project));
        const QByteArray before = toText(project);
        QDomDocument document;
        QDomElement root = document.createElement(QStringLiteral("schedules"));
        document.appendChild(root);
        auto *task = project.findNode(QStringLiteral("dig"));
        task->nodeSchedule(3)->saveXML(root);
        ScheduleManager *manager = project.scheduleManagers().first();
        manager->saveXML(root);

        QStringList told;
        connect(&project, &Project::scheduleManagerToBeAdded, [&] { told << QStringLiteral("manager"); });
        connect(&project, &Project::scheduleAdded, [&] { told << QStringLiteral("schedule"); });
        project.takeScheduleManager(manager);
        delete manager;
        delete task->takeSchedule(task->schedule(3));
        VyXmlDocument parts;
        parts.setContent(document);
        XMLLoaderObject context;
        context.setProject(&project);
        auto *schedule = new NodeSchedule;
        QVERIFY(schedule->loadXML(parts.documentElement().firstChildElement("schedule"), context));
        task->addSchedule(schedule);
        manager = new ScheduleManager(project);
        QVERIFY(manager->loadXML(parts.documentElement().firstChildElement("tarvo"), context));
        QVERIFY(told.isEmpty());
        project.addScheduleManager(manager);
        QCOMPARE(told.join(' '), QStringLiteral("manager schedule"));
        QCOMPARE(toText(project), before);
    }

    void aPackageHoldsOneTaskAndNoMoney()
    {
        Project project;
        QVERIFY(fromText(everything, &project));
        QDomDocument document;
        QDomElement root = document.createElement(QStringLiteral("tarvowork"));
        project.saveWorkPackageXML(root, project.findNode(QStringLiteral("dig")), 3);
        const QByteArray text = VyXml::toXml(root.firstChildElement());
        for (const char *money : {"cost", "rate", "account"})
            QVERIFY2(!text.contains(money), money);

        Project package;
        QVERIFY(fromText(text, &package));
        auto *task = qobject_cast<Task *>(package.childNode(0));
        QVERIFY(task && task->id() == QLatin1String("dig"));
        QCOMPARE(package.allNodes().count(), 1);
        QVERIFY(task->isScheduled());
        QCOMPARE(package.findResource(QStringLiteral("ann"))->appointmentIntervals().effort(), Duration(7200000) * 0.333);
        QVERIFY(package.findResource(QStringLiteral("ann"))->calendar()->parentCalendar());
    }
};

QTEST_GUILESS_MAIN(ProjectXmlTest)
#include "ProjectXmlTest.moc"
