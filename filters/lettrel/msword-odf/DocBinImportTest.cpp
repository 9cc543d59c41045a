// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocBinImport.h"

#include <QtTest>
#include <VyFilterChain.h>
#include <VyStore.h>
#include <WordFileWriter.h>

/// Which files are converted, and what is said of the others.
class DocBinImportTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void convert_data();
    void convert();
    void spacing_data();
    void spacing();
    void textInShapes();
    void unwritableTarget();
    void cutFile();

private:
    VyFilter::ConversionStatus convertFile(const QByteArray &content, const QString &target, const QByteArray &type = "application/msword");

    QTemporaryDir m_folder;
};

namespace
{
QByteArray wordFile(quint16 version = 0xC1, quint16 flags = 0, const QString &text = QStringLiteral("Hello\r"))
{
    WordBin::WordFileWriter file;
    file.text = text;
    file.version = version;
    file.flags = flags;
    return file.write();
}
}

VyFilter::ConversionStatus DocBinImportTest::convertFile(const QByteArray &content, const QString &target, const QByteArray &type)
{
    QFile file(m_folder.filePath("source.doc"));
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
        return VyFilter::StatusNotHandled;
    file.close();
    VyFilterChain chain(file.fileName(), target);
    DocBinImport filter;
    filter.setChain(&chain);
    return filter.convert(type, "application/vnd.oasis.opendocument.text");
}

void DocBinImportTest::convert_data()
{
    constexpr quint16 encrypted = 0x100;
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QByteArray>("type");
    QTest::addColumn<int>("status");

    QTest::newRow("document") << wordFile() << QByteArray("application/msword") << int(VyFilter::StatusOk);
    QTest::newRow("encrypted") << wordFile(0xC1, encrypted) << QByteArray("application/msword") << int(VyFilter::StatusPasswordProtected);
    QTest::newRow("older than Word 97") << wordFile(0x65) << QByteArray("application/msword") << int(VyFilter::StatusWrongElement);
    QTest::newRow("lost its text") << wordFile(0xC1, 0, QString()) << QByteArray("application/msword") << int(VyFilter::StatusWrongElement);
    QTest::newRow("plain text") << QByteArray("Hello") << QByteArray("application/msword") << int(VyFilter::StatusUnreadable);
    QTest::newRow("another type") << wordFile() << QByteArray("text/plain") << int(VyFilter::StatusNotHandled);
}

void DocBinImportTest::convert()
{
    QFETCH(QByteArray, content);
    QFETCH(QByteArray, type);
    QFETCH(int, status);
    const QString target = m_folder.filePath("target.odt");
    QFile::remove(target);
    QCOMPARE(int(convertFile(content, target, type)), status);
    QCOMPARE(QFile::exists(target), status == VyFilter::StatusOk);
    if (status != VyFilter::StatusOk)
        return;
    const std::unique_ptr<VyStore> store(VyStore::createStore(target, VyStore::Read));
    QByteArray text;
    QVERIFY(store->extractFile("content.xml", text));
    QVERIFY(text.contains(">Hello</text:p>"));
}

void DocBinImportTest::spacing_data()
{
    QTest::addColumn<QByteArray>("documentProperties");
    QTest::addColumn<QByteArray>("setting");
    const auto with = [](int size, int at, int bits) { return QByteArray(size, 0).replace(at, 1, QByteArray(1, char(bits))); };

    QTest::newRow("spaces add up in Word 97") << with(500, 0, 0) << QByteArray("\"AddParaTableSpacing\" config:type=\"boolean\">true");
    QTest::newRow("later the larger one counts") << with(544, 0, 0) << QByteArray("\"AddParaTableSpacing\" config:type=\"boolean\">false");
    QTest::newRow("unless the document says otherwise") << with(544, 512, 4) << QByteArray("\"AddParaTableSpacing\" config:type=\"boolean\">true");
    QTest::newRow("lines ended by hand") << with(500, 85, 0x20) << QByteArray("\"DoNotJustifyLinesWithManualBreak\" config:type=\"boolean\">false");
    QTest::newRow("letters as wide as on paper") << with(500, 87, 0x80) << QByteArray("\"PrinterIndependentLayout\" config:type=\"string\">disabled");
    QTest::newRow("narrow lines") << with(500, 86, 8) << QByteArray("\"AddExternalLeading\" config:type=\"boolean\">false");
}

void DocBinImportTest::spacing()
{
    QFETCH(QByteArray, documentProperties);
    QFETCH(QByteArray, setting);
    WordBin::WordFileWriter file;
    file.text = QStringLiteral("a\r");
    file.tables[WordBin::Table::DocumentProperties] = documentProperties;
    const QString target = m_folder.filePath("target.odt");
    QCOMPARE(convertFile(file.write(), target), VyFilter::StatusOk);
    const std::unique_ptr<VyStore> store(VyStore::createStore(target, VyStore::Read));
    QByteArray settings;
    QVERIFY(store->extractFile("settings.xml", settings));
    QVERIFY2(settings.contains(setting), settings);
}

/// It looks like that of the document, though readers don't find its styles.
void DocBinImportTest::textInShapes()
{
    WordBin::WordFileWriter file;
    file.text = QStringLiteral("a\r");
    constexpr quint16 halfPoints = 0x4A43;
    file.tables[WordBin::Table::Styles] = WordBin::styleSheet({{QStringLiteral("Normal"), 0, 1, 4095, {}, WordBin::modifier(halfPoints, 34)}});
    const QString target = m_folder.filePath("target.odt");
    QCOMPARE(convertFile(file.write(), target), VyFilter::StatusOk);
    const std::unique_ptr<VyStore> store(VyStore::createStore(target, VyStore::Read));
    QByteArray styles;
    QVERIFY(store->extractFile("styles.xml", styles));
    const int shapes = styles.indexOf("<style:default-style style:family=\"graphic\"");
    QVERIFY(shapes > 0);
    QVERIFY(styles.mid(shapes, styles.indexOf("</style:default-style>", shapes) - shapes).contains("fo:font-size=\"17pt\""));
}

void DocBinImportTest::unwritableTarget()
{
    QCOMPARE(convertFile(wordFile(), m_folder.filePath("missing/target.odt")), VyFilter::StatusFileNotFound);
}

void DocBinImportTest::cutFile()
{
    const QByteArray whole = wordFile();
    for (int size = 0; size < whole.size(); size += 512) {
        const QString target = m_folder.filePath("cut.odt");
        QFile::remove(target);
        const bool isConverted = convertFile(whole.left(size), target) == VyFilter::StatusOk;
        QCOMPARE(QFile::exists(target), isConverted);
    }
}

QTEST_GUILESS_MAIN(DocBinImportTest)
#include "DocBinImportTest.moc"
