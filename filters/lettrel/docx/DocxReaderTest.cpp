// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestDocument.h"

#include <QTest>

using namespace TestDocument;

/// Which files are documents, and what happens with those that are not.
class DocxReaderTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void documentTypes_data();
    void documentTypes();
    void refused_data();
    void refused();
    void cutFile();
    void hostile_data();
    void hostile();
};

void DocxReaderTest::documentTypes_data()
{
    QTest::addColumn<QByteArray>("sourceType");
    QTest::addColumn<QByteArray>("mainType");

    const QByteArray open = "application/vnd.openxmlformats-officedocument.wordprocessingml.", macros = "application/vnd.ms-word.";
    QTest::newRow("document") << open + "document" << open + "document.main+xml";
    QTest::newRow("template") << open + "template" << open + "template.main+xml";
    QTest::newRow("document with macros") << macros + "document.macroEnabled.12" << macros + "document.macroEnabled.main+xml";
    QTest::newRow("template with macros") << macros + "template.macroEnabled.12" << macros + "template.macroEnabledTemplate.main+xml";
    QTest::newRow("template named like a document") << open + "document" << open + "template.main+xml";
}

void DocxReaderTest::documentTypes()
{
    QFETCH(QByteArray, sourceType);
    QFETCH(QByteArray, mainType);
    Document document;
    document.body = paragraph("text");
    document.sourceType = sourceType;
    document.mainType = mainType;
    const Result result = convert(document);
    QCOMPARE(result.error, QString());
    QCOMPARE(result.text(), "text|");
}

void DocxReaderTest::refused_data()
{
    QTest::addColumn<QString>("part");
    QTest::addColumn<QByteArray>("data");
    QTest::addColumn<QString>("message");

    QTest::newRow("styles that are no XML") << "styles.xml" << QByteArray("<w:styles") << "word/styles.xml";
    QTest::newRow("another root element") << "footnotes.xml" << element("w:endnotes", "") << "w:footnotes";
    QTest::newRow("another namespace") << "numbering.xml" << QByteArray("<w:numbering xmlns:w=\"other\"/>") << "wordprocessingml";
}

void DocxReaderTest::refused()
{
    QFETCH(QString, part);
    QFETCH(QByteArray, data);
    QFETCH(QString, message);
    Document document;
    document.body = paragraph("text");
    document.parts[part] = data;
    const Result result = convert(document);
    QCOMPARE(result.status, int(VyFilter::StatusWrongElement));
    QVERIFY2(result.error.contains(message), qPrintable(result.error));
    QVERIFY(!result.hasOutput);
}

void DocxReaderTest::cutFile()
{
    QTemporaryDir folder;
    Document document;
    document.body = paragraph("text");
    write(document, folder.filePath("in.docx"));
    QFile file(folder.filePath("in.docx"));
    QVERIFY(file.resize(file.size() * 2 / 3));
    const Result result = convertFile(file.fileName(), document.sourceType);
    QVERIFY(result.status != VyFilter::StatusOk);
    QVERIFY(!result.hasOutput);
}

void DocxReaderTest::hostile_data()
{
    QTest::addColumn<QByteArray>("body");
    QTest::addColumn<bool>("isAccepted");

    const auto table = [](const QByteArray &properties) { return "<w:tbl><w:tr><w:tc><w:tcPr>" + properties + "</w:tcPr>" + paragraph("a") + "</w:tc></w:tr></w:tbl>"; };
    const int depth = 100000;
    QTest::newRow("nested without end") << QByteArray("<w:sdt><w:sdtContent>").repeated(depth) + QByteArray("</w:sdtContent></w:sdt>").repeated(depth) << false;
    QTest::newRow("cell over all columns there are") << table("<w:gridSpan w:val=\"2000000000\"/>") << true;
    QTest::newRow("cell over less than one column") << table("<w:gridSpan w:val=\"-5\"/>") << true;
    QTest::newRow("cell that continues nothing") << table("<w:vMerge/>") << true;
    QTest::newRow("row that starts far out")
        << QByteArray("<w:tbl><w:tr><w:trPr><w:gridBefore w:val=\"2000000000\"/></w:trPr><w:tc><w:p/></w:tc></w:tr></w:tbl>") << true;
    QTest::newRow("columns wider than any page") << "<w:tbl><w:tblGrid>" + QByteArray("<w:gridCol w:w=\"2147483647\"/>").repeated(2) + "</w:tblGrid><w:tr><w:tc><w:p/></w:tc></w:tr></w:tbl>" << true;
    QTest::newRow("many marks of one note") << QByteArray("<w:p><w:r><w:footnoteReference w:id=\"1\"/></w:r></w:p>").repeated(300) << true;
    QByteArray sections;
    for (int width = 10000; width < 11000; ++width)
        sections += "<w:p><w:pPr><w:sectPr><w:headerReference r:id=\"header\"/><w:pgSz w:w=\"" + QByteArray::number(width) + "\"/></w:sectPr></w:pPr></w:p>";
    QTest::newRow("many sections with one header") << sections << true;
    QTest::newRow("marks without partner")
        << QByteArray("<w:p><w:bookmarkEnd w:id=\"1\"/><w:r><w:fldChar w:fldCharType=\"end\"/><w:fldChar w:fldCharType=\"separate\"/></w:r></w:p>") << true;
}

void DocxReaderTest::hostile()
{
    QFETCH(QByteArray, body);
    QFETCH(bool, isAccepted);
    const QByteArray longText = paragraph(QByteArray(100, 'a')).repeated(300);
    Document document;
    document.body = body;
    document.parts["header.xml"] = element("w:hdr", longText);
    document.parts["footnotes.xml"] = element("w:footnotes", "<w:footnote w:id=\"1\">" + longText + "</w:footnote>");
    const Result result = convert(document);
    QCOMPARE(result.status == VyFilter::StatusOk, isAccepted);
    QCOMPARE(result.hasOutput, isAccepted);
    QVERIFY(result.files.value("content.xml").size() < 200000);
    QVERIFY(result.files.value("styles.xml").size() < 20000000);
}

QTEST_GUILESS_MAIN(DocxReaderTest)
#include "DocxReaderTest.moc"
