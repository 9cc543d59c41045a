// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfExporter.h"
#include "VyFilterChain.h"

#include <QtTest>
#include <VyGenStyles.h>
#include <VyOdfReadStore.h>
#include <VyOdfWriters.h>
#include <VyStore.h>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

namespace
{
// Runs a small exporter through convert() and checks the package it makes, and that a failure
// leaves none. Exporter plays the part of a real filter: it writes a paragraph with a style, a
// title, a picture and one item for each set of settings, then returns `result`, which a test can
// set beforehand. package() opens the finished file again and looks for these traces. failures()
// takes its rows from failures_data() and expects the status of each and an empty folder.
class Exporter : public VyOdfExporter
{
public:
    Exporter()
        : VyOdfExporter("text")
    {
    }
    ConversionStatus result = StatusOk;

protected:
    bool acceptsSourceMimeType(const QByteArray &type) const override { return type == "a/b"; }
    bool acceptsDestinationMimeType(const QByteArray &type) const override
    {
        return type == "application/vnd.oasis.opendocument.text";
    }

    ConversionStatus createDocument(VyStore *output, VyOdfWriters *writers) override
    {
        writers->bodyWriter->addAttribute("text:use-soft-page-breaks", "true"); // the body is still open for them
        VyGenStyle style(VyGenStyle::ParagraphAutoStyle, "paragraph");
        style.addProperty("fo:text-align", "center");
        writers->bodyWriter->startElement("text:p");
        // insert() returns the name it made from the base "P". For this first style that is "P1",
        // which package() looks for.
        writers->bodyWriter->addAttribute("text:style-name", writers->mainStyles->insert(style, "P"));
        writers->bodyWriter->addTextNode("text");
        writers->bodyWriter->endElement();
        writers->metaWriter->startElement("dc:title");
        writers->metaWriter->addTextNode("title");
        writers->metaWriter->endElement();
        output->addDataToFile("picture", "Pictures/a.png");
        // The exporter enters the parts it makes itself, but it knows nothing of files a filter
        // adds, so the filter must name them in the manifest.
        writers->manifestWriter->addManifestEntry("Pictures/a.png", "image/png");
        // The status comes last, so a failing run has already put a body, a title and a picture
        // into the package.
        return result;
    }

    void writeConfigurationSettings(VyXmlWriter *settings) const override { settings->addConfigItem("Item", true); }
    void writeViewSettings(VyXmlWriter *settings) const override { settings->addConfigItem("Shown", false); }
};
}

class VyOdfExporterTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void package();
    void failures_data();
    void failures();
};

void VyOdfExporterTest::package()
{
    QTemporaryDir folder;
    // Exporter doesn't read its input, so "in" is just a name.
    VyFilterChain chain("in", folder.filePath("out.odt"));
    Exporter exporter;
    exporter.setChain(&chain);
    QCOMPARE(exporter.convert("a/b", "application/vnd.oasis.opendocument.text"), VyFilter::StatusOk);

    const std::unique_ptr<VyStore> store(VyStore::createStore(chain.outputFile(), VyStore::Read));
    // Each row is a piece of text that must occur in the entry exactly as written, including the
    // order of attributes. An entry with several things to check has several rows.
    const struct
    {
        const char *entry;
        const char *part;
    } expected[] = {
        {"mimetype", "application/vnd.oasis.opendocument.text"},
        {"content.xml", "<office:body><office:text text:use-soft-page-breaks=\"true\"><text:p "
                        "text:style-name=\"P1\">text</text:p></office:text></office:body>"},
        {"content.xml", "fo:text-align=\"center\""},
        {"styles.xml", "office:document-styles"},
        {"meta.xml", "<office:meta><dc:title>title</dc:title></office:meta>"},
        {"settings.xml", "<config:config-item-set config:name=\"ooo:configuration-settings\"><config:config-item "
                         "config:name=\"Item\" config:type=\"boolean\">true</config:config-item>"},
        {"settings.xml", "<config:config-item-set config:name=\"ooo:view-settings\"><config:config-item "
                         "config:name=\"Shown\" config:type=\"boolean\">false</config:config-item>"},
        {"META-INF/manifest.xml", "manifest:full-path=\"Pictures/a.png\""},
        {"META-INF/manifest.xml", "manifest:full-path=\"settings.xml\""},
    };
    for (const auto &row : expected) {
        QByteArray data;
        QVERIFY2(store->extractFile(row.entry, data), row.entry);
        // On failure the whole content of the entry is printed, which shows what was written
        // instead.
        QVERIFY2(data.contains(row.part), data);
    }
    QString message;
    // Matching pieces don't prove that the XML is well-formed, so the package is also loaded
    // through the read store.
    QVERIFY2(VyOdfReadStore(store.get()).loadAndParse(message), qPrintable(message));
}

void VyOdfExporterTest::failures_data()
{
    QTest::addColumn<QByteArray>("from");
    QTest::addColumn<QByteArray>("to");
    QTest::addColumn<QString>("output");
    // Statuses are kept as plain int, so the enum need not be registered as a meta type.
    QTest::addColumn<int>("result");
    QTest::addColumn<int>("status");

    const QByteArray text = "application/vnd.oasis.opendocument.text";
    // The first two rows expect StatusNotHandled, because convert() turns the type down.
    // createDocument() isn't reached, so their `result` has no effect.
    QTest::newRow("other source") << QByteArray("x/y") << text << "out" << 0 << 10;
    QTest::newRow("other target") << QByteArray("a/b") << QByteArray("x/y") << "out" << 0 << 10;
    QTest::newRow("no such folder") << QByteArray("a/b") << text << "missing/out" << 0 << 4;
    // 42 in both columns shows that the status of createDocument() comes back from convert()
    // unchanged.
    QTest::newRow("the filter fails") << QByteArray("a/b") << text << "out" << 42 << 42;
}

void VyOdfExporterTest::failures()
{
    QFETCH(QByteArray, from);
    QFETCH(QByteArray, to);
    QFETCH(QString, output);
    QFETCH(int, result);
    QTemporaryDir folder;
    VyFilterChain chain("in", folder.filePath(output));
    Exporter exporter;
    exporter.result = VyFilter::ConversionStatus(result);
    exporter.setChain(&chain);
    QTEST(int(exporter.convert(from, to)), "status");
    // This also covers the row in which the body was already written when the filter failed: a
    // half-made package must not stay behind.
    QVERIFY(QDir(folder.path()).isEmpty());
}

QTEST_MAIN(VyOdfExporterTest)
#include "VyOdfExporterTest.moc"
