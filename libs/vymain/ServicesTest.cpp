// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyAsk.h"
#include "VyComponentData.h"
#include "VyGlobal.h"
#include "VyProgressUpdater.h"
#include "VyUpdater.h"

#include <QFont>
#include <QtTest>

/// What documents and filters ask of the program around them.
class ServicesTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void defaultFontHasPoints();
    void progressOnlyRises();
    void nobodyIsAsked();
    void usersFilesComeFirst();
};

void ServicesTest::defaultFontHasPoints()
{
    // A font set by pixel size has no point size, so passing its size on would give -1. The second
    // half starts from 20 points, and the expected result is 10 both times.
    QFont pixels;
    pixels.setPixelSize(13);
    QGuiApplication::setFont(pixels);
    QCOMPARE(VyGlobal::defaultFont().pointSizeF(), 10.0);
    QGuiApplication::setFont(QFont("Sans", 20));
    QCOMPARE(VyGlobal::defaultFont().pointSizeF(), 10.0);
}

void ServicesTest::progressOnlyRises()
{
    // The shares are 1 and 3. At first only one subtask counts, so 60 is shown. With the second at
    // 20 the sum is (60 + 3 * 20) / 4 = 30, then (100 + 60) / 4 = 40; both lie below 60 and are
    // not shown. Next comes (100 + 270) / 4 = 92.5, shown as 92, and the 1000 counts as 100.
    VyProgressUpdater progress;
    QVector<int> shown;
    connect(&progress, &VyProgressUpdater::progress, [&](int percent) { shown.append(percent); });
    const auto first = progress.startSubtask(1, "first");
    first->setProgress(60);
    const auto second = progress.startSubtask(3, "second");
    second->setProgress(20);
    first->setProgress(100);
    second->setProgress(90);
    second->setProgress(1000);
    QCOMPARE(shown, QVector<int>({60, 92, 100}));
}

void ServicesTest::nobodyIsAsked()
{
    VyAsk::Question question{VyAsk::Sorry, "no"};
    // Must stand before the call. The test fails if the warning does not come, so this also checks
    // that the text is logged.
    QTest::ignoreMessage(QtWarningMsg, "no");
    QCOMPARE(VyAsk::ask(question).button, VyAsk::Ok);
    question.kind = VyAsk::ContinueCancel;
    question.unattended = VyAsk::Continue;
    QTest::ignoreMessage(QtWarningMsg, "no");
    QCOMPARE(VyAsk::ask(question).button, VyAsk::Continue);
}

void ServicesTest::usersFilesComeFirst()
{
    QTemporaryDir system;
    // Has to be set before the first search, because it makes the temporary folder the system's
    // data folder.
    qputenv("XDG_DATA_DIRS", system.path().toLocal8Bit());
    VyComponentData::addResourceType("notes", "servicestest/notes");
    const QString own = VyComponentData::saveLocation("notes");
    QVERIFY(own.endsWith("/servicestest/notes/"));
    const auto write = [](const QString &path) {
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        return file.open(QIODevice::WriteOnly);
    };
    const QString shared = system.path() + "/servicestest/notes/";
    QVERIFY(write(own + "a.txt") && write(shared + "a.txt") && write(shared + "deep/b.txt"));

    QCOMPARE(VyComponentData::findResource("notes", "a.txt"), own + "a.txt");
    QCOMPARE(VyComponentData::findResource("notes", "b.txt"), QString());
    QCOMPARE(VyComponentData::findAllResources("notes", "*.txt"), QStringList(own + "a.txt"));
    // The shared "a.txt" is left out because the user's file has the same relative name;
    // "deep/b.txt" is found only when subfolders are searched.
    QCOMPARE(
        VyComponentData::findAllResources("notes", "*.txt", true), QStringList({own + "a.txt", shared + "deep/b.txt"}));
    // Unlike `system`, this folder doesn't remove itself.
    QDir(own).removeRecursively();
}

QTEST_MAIN(ServicesTest)
#include "ServicesTest.moc"
