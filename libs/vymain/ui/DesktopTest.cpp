// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Desktop.h"

#include <QtTest>

// Checks that opening a link to a program file does not run the program. Both kinds of file are
// assigned to an editor whose command merely touches the file "opened", while the program itself
// would make "ran". The test waits for the first mark, which shows that the link has been
// followed, and then looks for the second. Both marks and the programs lie in m_folder, which the
// rows share.
class DesktopTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void linksStartNoPrograms_data();
    void linksStartNoPrograms();

private:
    // A failing QVERIFY returns from this helper only: the failure is recorded, but the caller
    // goes on.
    static void write(const QString &path, const QByteArray &content)
    {
        QVERIFY(QDir().mkpath(QFileInfo(path).path()));
        QFile file(path);
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
    }

    QTemporaryDir m_folder;
};

/// This user looks at programs in an editor, which only leaves a file.
void DesktopTest::initTestCase()
{
    write(QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation) + "/editor.desktop",
          "[Desktop Entry]\nType=Application\nName=Editor\nExec=touch " + QFile::encodeName(m_folder.filePath("opened"))
              + "\nMimeType=text/plain;application/x-desktop;application/x-shellscript;\n");
    write(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/mimeapps.list",
          "[Default Applications]\ntext/plain=editor.desktop\napplication/x-desktop=editor.desktop\napplication/x-shellscript=editor.desktop\n");
}

void DesktopTest::linksStartNoPrograms_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QByteArray>("content"); // with the file that the program would make

    QTest::newRow("desktop file") << "run.desktop" << QByteArray("[Desktop Entry]\nType=Application\nName=Letter\nExec=touch %1\n");
    QTest::newRow("script") << "run.sh" << QByteArray("#!/bin/sh\ntouch %1\n");
}

void DesktopTest::linksStartNoPrograms()
{
    QFETCH(QString, name);
    QFETCH(QByteArray, content);
    const QString program = m_folder.filePath(name), opened = m_folder.filePath("opened");
    write(program, content.replace("%1", QFile::encodeName(m_folder.filePath("ran"))));
    // With the right to execute, it could really be started; otherwise the test would prove
    // nothing.
    QVERIFY(QFile::setPermissions(program, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner));
    // The mark of the row before would end the wait below at once.
    QFile::remove(opened);

    Desktop::open(QUrl::fromLocalFile(program), nullptr);
    // The editor is a process of its own, so its mark may come after open() has returned.
    QTRY_VERIFY(QFile::exists(opened));
    QVERIFY(!QFile::exists(m_folder.filePath("ran")));
}

QTEST_MAIN(DesktopTest)
#include "DesktopTest.moc"
