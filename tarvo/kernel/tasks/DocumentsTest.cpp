// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Document.h"
#include "SampleProject.h"

#include <QTemporaryDir>
#include <QtTest>
#include <VyStore.h>

using namespace Mondrel;

class DocumentsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init()
    {
        QVERIFY(QDir(m_folder.path()).mkpath(QStringLiteral("more")));
        for (const char *name : {"/plan.odt", "/more/plan.odt", "/map.png"}) {
            QFile file(m_folder.path() + name);
            QVERIFY(file.open(QIODevice::WriteOnly) && file.write(name) > 0);
        }
    }

    void onlyCopiesTravel_data()
    {
        QTest::addColumn<QStringList>("files"); // those after "!" are only referred to
        QTest::addColumn<bool>("complete");
        QTest::addColumn<QStringList>("written");

        QTest::newRow("one") << QStringList{"plan.odt"} << true << QStringList{"plan.odt"};
        QTest::newRow("a reference") << QStringList{"map.png", "!plan.odt"} << true << QStringList{"map.png"};
        QTest::newRow("a name that comes twice") << QStringList{"plan.odt", "more/plan.odt", "map.png"} << false << QStringList{"map.png", "plan.odt"};
        QTest::newRow("a file that is gone") << QStringList{"gone", "map.png"} << false << QStringList{"map.png"};
    }

    void onlyCopiesTravel()
    {
        QFETCH(QStringList, files);
        SampleProject plan;
        Documents &documents = plan.addTask(QString(), 8)->documents();
        for (const QString &file : files) {
            const bool isReference = file.startsWith('!');
            const QUrl url = QUrl::fromLocalFile(m_folder.path() + '/' + file.mid(isReference));
            documents.addDocument(new Document(url, Document::Type_Product, isReference ? Document::SendAs_Reference : Document::SendAs_Copy));
        }
        const QString path = m_folder.filePath(QStringLiteral("package"));
        std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write, "application/x-test"));
        QTEST(documents.saveToStore(store.get()), "complete");
        QVERIFY(store->finalize());
        store.reset(VyStore::createStore(path, VyStore::Read));
        QStringList written = store->fileNames();
        written.removeOne(QStringLiteral("mimetype"));
        written.sort();
        QTEST(written, "written");
    }

private:
    QTemporaryDir m_folder;
};

QTEST_GUILESS_MAIN(DocumentsTest)
#include "DocumentsTest.moc"
