// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyFilterManager.h"
#include "VyDocument.h"
#include "VyDocumentInfo.h"

#include <QtTest>
#include <stdexcept>
#include <VyOdfWriteStore.h>
#include <VyPluginLoader.h>
#include <VyStore.h>
#include <VyXmlWriter.h>

namespace
{
constexpr const char *odt = "application/vnd.oasis.opendocument.text";

/// A document without content: what counts is in its information.
class Empty : public VyDocument
{
public:
    Empty()
        : VyDocument(nullptr)
    {
        setNativeMimeType(odt);
    }

    bool loadOdf(VyOdfReadStore &) override
    {
        if (documentInfo()->aboutInfo("title") == "throw")
            throw std::runtime_error("no title");
        return true;
    }
    bool saveOdf(SavingContext &context) override
    {
        context.odfStore.bodyWriter()->startElement("office:body");
        context.odfStore.bodyWriter()->endElement();
        context.odfStore.manifestWriter()->addManifestEntry("content.xml", "text/xml");
        return context.odfStore.closeContentWriter();
    }
};

QByteArray packageWithTitle(const QString &title)
{
    const QTemporaryDir folder;
    Empty document;
    document.documentInfo()->setAboutInfo("title", title);
    document.saveNativeFormat(folder.filePath("made"));
    QFile file(folder.filePath("made"));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

/// An Office Open XML package as far as it takes to know it.
QByteArray packageWithMainPart(const QByteArray &type)
{
    QBuffer buffer;
    const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Write));
    store->addDataToFile("<Types><Default Extension=\"xlsx\" ContentType=\"application/vnd.other\"/>"
                         "<Override PartName=\"/main.xml\" ContentType=\""
                             + type + "\"/></Types>",
                         "[Content_Types].xml");
    store->finalize();
    return buffer.data();
}

QByteArray packageWithEncrypted(const QByteArray &part)
{
    QBuffer buffer;
    const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Write, odt));
    store->addDataToFile(part == "content.xml" ? "\x01\x02" : "<a/>", "content.xml");
    store->addDataToFile(
        "<manifest:manifest xmlns:manifest=\"urn:oasis:names:tc:opendocument:xmlns:manifest:1.0\"><manifest:file-entry "
        "manifest:full-path=\""
            + part
            + "\">"
              "<manifest:encryption-data/></manifest:file-entry></manifest:manifest>",
        "META-INF/manifest.xml");
    store->finalize();
    return buffer.data();
}
}

class VyFilterManagerTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void init();
    void typesOfFiles_data();
    void typesOfFiles();
    void filterFillsADocument();
    void importIntoADocument();
    void openAndSave();
    void damagedDocuments_data();
    void damagedDocuments();

private:
    void write(const QString &name, const QByteArray &data);
    QString path(const QString &name) const { return m_folder->filePath(name); }

    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<VyFilterManager> m_manager;
};

void VyFilterManagerTest::initTestCase()
{
    VyPluginLoader::addFolder(QCoreApplication::applicationDirPath() + "/testplugins");
}

void VyFilterManagerTest::init()
{
    m_folder = std::make_unique<QTemporaryDir>();
    m_manager = std::make_unique<VyFilterManager>();
    m_manager->setDocumentCreator(odt, [] { return new Empty; });
}

void VyFilterManagerTest::write(const QString &name, const QByteArray &data)
{
    QFile file(path(name));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(data);
}

void VyFilterManagerTest::typesOfFiles_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QByteArray>("type");

    QTest::newRow("the content knows better than the name") << "a.doc" << packageWithTitle("x") << QByteArray(odt);
    QTest::newRow("the name knows what is in a zip")
        << "a.docx" << QByteArray("PK\x03\x04...................................")
        << QByteArray("application/vnd.openxmlformats-officedocument.wordprocessingml.document");
    QTest::newRow("a package knows better than the name")
        << "a.doc"
        << packageWithMainPart("application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml")
        << QByteArray("application/vnd.openxmlformats-officedocument.wordprocessingml.document");
    QTest::newRow("a package with macros and without a name")
        << "a" << packageWithMainPart("application/vnd.ms-word.template.macroEnabledTemplate.main+xml")
        << QByteArray("application/vnd.ms-word.template.macroEnabled.12");
    const QByteArray compoundFile = QByteArray("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8) + QByteArray(1024, 0);
    const QByteArray password("E\0n\0c\0r\0y\0p\0t\0e\0d\0P\0a\0c\0k\0a\0g\0e\0", 32);
    QTest::newRow("an old document is no package") << "a.docx" << compoundFile << QByteArray("application/x-ole-storage");
    QTest::newRow("a package in an old document")
        << "a.doc"
        << compoundFile
            + packageWithMainPart("application/vnd.openxmlformats-officedocument.presentationml.presentation.main+xml")
        << QByteArray("application/msword");
    QTest::newRow("a package with a password")
        << "a.docx" << compoundFile + password
        << QByteArray("application/vnd.openxmlformats-officedocument.wordprocessingml.document");
    QTest::newRow("the name knows what a text is") << "a.csv" << QByteArray("a,b\n") << QByteArray("text/csv");
    QTest::newRow("nobody knows") << "a" << QByteArray("a,b\n") << QByteArray("text/plain");
}

void VyFilterManagerTest::typesOfFiles()
{
    QFETCH(QString, name);
    QFETCH(QByteArray, content);
    write(name, content);
    QTEST(VyFilterManager::typesOfFile(path(name)).value(0), "type");
}

void VyFilterManagerTest::filterFillsADocument()
{
    write("a.csv", "A title");
    QVector<int> shown;
    connect(m_manager.get(), &VyFilterManager::progress, [&](int percent) { shown.append(percent); });
    QCOMPARE(m_manager->convert(path("a.csv"), path("a.odt")), VyFilter::StatusOk);
    QCOMPARE(shown, QVector<int>({40, 80, 100}));
    Empty document;
    QVERIFY(document.openFile(path("a.odt")));
    QCOMPARE(document.documentInfo()->aboutInfo("title"), QString("A title"));
    QCOMPARE(document.documentInfo()->aboutInfo("subject"), QString("loading"));

    VyFilterManager withoutDocuments;
    QCOMPARE(withoutDocuments.convert(path("a.csv"), path("b.odt")), VyFilter::StatusFailed);
    QVERIFY(!QFileInfo::exists(path("b.odt")));
}

void VyFilterManagerTest::importIntoADocument()
{
    write("a.csv", "A title");
    Empty document;
    QCOMPARE(m_manager->importInto(&document, path("a.csv")), VyFilter::StatusOk);
    QCOMPARE(document.documentInfo()->aboutInfo("title"), QString("A title"));
    QVERIFY(!document.isLoading());
}

void VyFilterManagerTest::openAndSave()
{
    write("a.odt", packageWithTitle("Stays"));
    QCOMPARE(m_manager->convert(path("a.odt"), path("b.odt")), VyFilter::StatusOk);
    Empty document;
    QVERIFY(document.openFile(path("b.odt")));
    QCOMPARE(document.documentInfo()->aboutInfo("title"), QString("Stays"));

    write("macros.odt", packageWithEncrypted("Basic/Standard/Module1.xml"));
    QCOMPARE(m_manager->convert(path("macros.odt"), path("b.odt")), VyFilter::StatusOk);
}

void VyFilterManagerTest::damagedDocuments_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<int>("status");

    const QByteArray whole = packageWithTitle("x");
    QTest::newRow("cut off") << whole.left(whole.size() / 2) << 18;
    QTest::newRow("exception while it is read") << packageWithTitle("throw") << 1;
    QTest::newRow("encrypted") << packageWithEncrypted("content.xml") << 17;
}

void VyFilterManagerTest::damagedDocuments()
{
    QFETCH(QByteArray, content);
    write("a.odt", content);
    write("b.odt", "old");
    QTEST(int(m_manager->convert(path("a.odt"), path("b.odt"))), "status");
    QVERIFY(!m_manager->errorMessage().isEmpty());
    QCOMPARE(QDir(m_folder->path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
             QStringList({"a.odt", "b.odt"}));
    QFile output(path("b.odt"));
    QVERIFY(output.open(QIODevice::ReadOnly));
    QCOMPARE(output.readAll(), QByteArray("old"));
}

QTEST_MAIN(VyFilterManagerTest)
#include "VyFilterManagerTest.moc"
