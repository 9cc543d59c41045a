// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FileLinks.h"

#include <QtTest>

// Checks addressOfWorkbook against a table of stored paths, with /home/ann as the folder that
// relative ones begin in. The rows lead from plain names through folders, drives and servers to
// net addresses, and end with two that have no address.
class FileLinksTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void workbooks_data();
    void workbooks();
};

void FileLinksTest::workbooks_data()
{
    QTest::addColumn<QString>("stored");
    QTest::addColumn<QString>("address");
    QTest::newRow("beside the file") << "\1My data.xls" << "file:///home/ann/My%20data.xls";
    QTest::newRow("without a sign") << "a.xls" << "file:///home/ann/a.xls";
    QTest::newRow("in a folder") << "\1old\3it's.xls" << "file:///home/ann/old/it%27s.xls";
    QTest::newRow("in the folder above") << "\1\4a.xls" << "file:///home/a.xls";
    QTest::newRow("on the same drive") << "\1\2tmp\3a.xls" << "file:///tmp/a.xls";
    QTest::newRow("on another drive") << QString("\1\1") + "Ctmp\3a.xls" << "file:///C:/tmp/a.xls";
    QTest::newRow("on a server") << "\1\1@server\3share\3a.xls" << "file://server/share/a.xls";
    // The character behind sign 5 is passed over unread, so its value has no influence on the
    // address.
    QTest::newRow("from the net") << QString("\1\5") + QChar(20) + "http://a.example/b.xls" << "http://a.example/b.xls";
    QTest::newRow("from the program's own folder") << "\1\6start.xls" << "";
    // The null string returned for blanks compares equal to the empty one.
    QTest::newRow("none") << " " << "";
}

void FileLinksTest::workbooks()
{
    QFETCH(QString, stored);
    QTEST(Brantel::addressOfWorkbook(stored, "/home/ann"), "address");
}

QTEST_GUILESS_MAIN(FileLinksTest)
#include "FileLinksTest.moc"
