// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestDocument.h"

#include <QTest>

using namespace TestDocument;

/// Which files are documents, and what happens with those that are not.
class DocxReaderTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Qt Test calls a slot ending in _data first, then runs the slot of the same name without that
    // ending once for each row.
    void documentTypes_data();
    void documentTypes();
    void otherParts_data();
    void otherParts();
    void propertiesOfTheUser();
    void refused_data();
    void refused();
    void damagedParts_data();
    void damagedParts();
    void cutFile();
    void hostile_data();
    void hostile();
};

// Pairs the MIME type of the file with the content type of its main part, for each type that the
// filter takes.
void DocxReaderTest::documentTypes_data()
{
    QTest::addColumn<QByteArray>("sourceType");
    QTest::addColumn<QByteArray>("mainType");

    const QByteArray open = "application/vnd.openxmlformats-officedocument.wordprocessingml.", macros = "application/vnd.ms-word.";
    QTest::newRow("document") << open + "document" << open + "document.main+xml";
    QTest::newRow("template") << open + "template" << open + "template.main+xml";
    QTest::newRow("document with macros") << macros + "document.macroEnabled.12" << macros + "document.macroEnabled.main+xml";
    QTest::newRow("template with macros") << macros + "template.macroEnabled.12" << macros + "template.macroEnabledTemplate.main+xml";
    // The two types disagree here, so the main part is found only because parseParts() also tries
    // the other content type.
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
    // In the expected text a bar follows each paragraph.
    QCOMPARE(result.text(), "text|");
}

// Parts that the list of content types names besides the usual ones, with the text that must come
// out nevertheless.
void DocxReaderTest::otherParts_data()
{
    QTest::addColumn<QByteArray>("part");
    QTest::addColumn<QByteArray>("type");
    QTest::addColumn<QString>("text");

    const QByteArray wordType = "application/vnd.openxmlformats-officedocument.wordprocessingml.";
    // Only the entry in the list is written, never the part itself; the conversion has to do
    // without it.
    QTest::newRow("properties that are listed, but absent")
        << QByteArray("docProps/core.xml") << QByteArray("application/vnd.openxmlformats-package.core-properties+xml") << "text|";
    // This part has the same content type as the main one, so the test also shows that the right
    // one of the two is taken. A note takes the place of its text.
    QTest::newRow("inserted document") << QByteArray("word/chunk.xml") << wordType + "document.main+xml"
                                       << "text|[Another document that was inserted here has been left out.]|";
}

void DocxReaderTest::otherParts()
{
    QFETCH(QByteArray, part);
    QFETCH(QByteArray, type);
    QFETCH(QString, text);
    Document document;
    document.body = paragraph("text");
    // Only this row needs a real part and a place in the body that refers to it. The
    // relationship's id is the file name without its ending, as with the header and chart further
    // down.
    if (part == "word/chunk.xml") {
        document.parts["chunk.xml"] = element("w:document", "<w:body>" + paragraph("other") + "</w:body>");
        document.body += "<w:altChunk r:id=\"chunk\"/>";
    }
    document.moreTypes = "<Override PartName=\"/" + part + "\" ContentType=\"" + type + "\"/>";
    const Result result = convert(document);
    QCOMPARE(result.error, QString());
    QCOMPARE(result.text(), text);
}

void DocxReaderTest::propertiesOfTheUser()
{
    Document document;
    // The part lies in the word folder, so it has to be found by its content type. The integer
    // must come out as a float, and the boolean 1 as "true".
    document.parts["custom.xml"] = "<Properties xmlns=\"c\" xmlns:vt=\"vt\"><property name=\"Project\"><vt:i4>7</vt:i4></property>"
                                   "<property name=\"Secret\"><vt:bool>1</vt:bool></property></Properties>";
    document.moreTypes = "<Override PartName=\"/word/custom.xml\" ContentType=\"application/vnd.openxmlformats-officedocument.custom-properties+xml\"/>";
    const QByteArray meta = convert(document).files.value("meta.xml");
    // The angle bracket at the end makes sure that the value is 7 and not merely begins with it.
    QVERIFY2(meta.contains("<meta:user-defined meta:name=\"Project\" meta:value-type=\"float\">7<"), meta.constData());
    QVERIFY2(meta.contains("meta:name=\"Secret\" meta:value-type=\"boolean\">true<"), meta.constData());
}

// Each row replaces one part and names a piece of the message that must tell the user what is
// wrong.
void DocxReaderTest::refused_data()
{
    QTest::addColumn<QString>("part");
    QTest::addColumn<QByteArray>("data");
    QTest::addColumn<QString>("message");

    QTest::newRow("styles that are no XML") << "styles.xml" << QByteArray("<w:styles") << "word/styles.xml";
    QTest::newRow("another root element") << "footnotes.xml" << element("w:endnotes", "") << "w:footnotes";
    QTest::newRow("strict form") << "document.xml" << QByteArray("<w:document xmlns:w=\"http://purl.oclc.org/ooxml/wordprocessingml/main\"/>") << "strict";
    // Two replacements are needed: the first changes the prefix in front of a colon, the second
    // its declaration, where it stands behind one. The result is consistent XML, refused only for
    // its prefix.
    QTest::newRow("another prefix") << "document.xml" << element("w:document", "").replace("w:", "x:").replace("xmlns:w", "xmlns:x") << "transitional";
    QTest::newRow("another namespace") << "numbering.xml" << QByteArray("<w:numbering xmlns:w=\"other\"/>") << "wordprocessingml";
}

void DocxReaderTest::refused()
{
    QFETCH(QString, part);
    QFETCH(QByteArray, data);
    QFETCH(QString, message);
    Document document;
    document.body = paragraph("text");
    // Takes the place of the part that the document would otherwise have, including the main one.
    document.parts[part] = data;
    const Result result = convert(document);
    QCOMPARE(result.status, int(VyFilter::StatusWrongElement));
    QVERIFY2(result.error.contains(message), qPrintable(result.error));
    // A refused document must not leave a half-written file behind.
    QVERIFY(!result.hasOutput);
}

// The data is whole here; damagedParts() does the damage at the first end tag. Each row therefore
// needs an end tag, which is why even empty elements are written as a pair. The flag says whether
// the damage must end the conversion.
void DocxReaderTest::damagedParts_data()
{
    QTest::addColumn<QString>("part");
    QTest::addColumn<QByteArray>("data");
    QTest::addColumn<bool>("isRefused");

    const QByteArray text = paragraph("text");
    QTest::newRow("styles") << "styles.xml" << element("w:styles", "<w:style w:styleId=\"1\"><w:rPr/></w:style>") << true;
    QTest::newRow("numbering") << "numbering.xml" << element("w:numbering", "<w:abstractNum><w:lvl></w:lvl></w:abstractNum>") << true;
    QTest::newRow("settings") << "settings.xml" << element("w:settings", "<w:compat></w:compat>") << true;
    QTest::newRow("fonts") << "fontTable.xml" << element("w:fonts", "<w:font w:name=\"F\"></w:font>") << true;
    QTest::newRow("footnotes") << "footnotes.xml" << element("w:footnotes", "<w:footnote w:id=\"1\">" + text + "</w:footnote>") << true;
    QTest::newRow("endnotes") << "endnotes.xml" << element("w:endnotes", "<w:endnote w:id=\"1\">" + text + "</w:endnote>") << true;
    QTest::newRow("comments") << "comments.xml" << element("w:comments", "<w:comment w:id=\"1\">" + text + "</w:comment>") << true;
    QTest::newRow("chart") << "chart1.xml" << QByteArray("<c:chartSpace xmlns:c=\"c\"><c:chart></c:chart></c:chartSpace>") << true;
    QTest::newRow("diagram's data") << "data1.xml" << QByteArray("<dgm:dataModel xmlns:dgm=\"dgm\"><dgm:pt></dgm:pt></dgm:dataModel>") << true;
    // A damaged header or theme is given up, while the text is still converted.
    QTest::newRow("header") << "header.xml" << element("w:hdr", text) << false;
    QTest::newRow("theme") << "theme.xml" << element("a:theme", "<a:themeElements></a:themeElements>") << false;
}

/// A document without the part would be another one, or only look a little different.
void DocxReaderTest::damagedParts()
{
    QFETCH(QString, part);
    QFETCH(QByteArray, data);
    QFETCH(bool, isRefused);
    const auto graphic = [](const QByteArray &content) {
        return "<w:p><w:r><w:drawing><wp:inline><a:graphic><a:graphicData>" + content
            + "</a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>";
    };
    Document document;
    // Refers to the chart, the diagram's data and the header in every row, as a part that nothing
    // refers to might never be read.
    document.body = graphic("<c:chart xmlns:c=\"c\" r:id=\"chart1\"/>") + graphic("<dgm:relIds xmlns:dgm=\"dgm\" r:dm=\"data1\"/>")
        + section("10000", "<w:headerReference r:id=\"header\"/>");
    document.parts[part] = data;
    // The undamaged part must pass first; otherwise a refusal below would prove nothing about the
    // damage.
    QCOMPARE(convert(document).status, int(VyFilter::StatusOk));
    const int firstEnd = data.indexOf("</");
    // Damages the part in two ways: cut off before the first end tag, and with only that tag taken
    // out. In the settings, the first leaves the compat element open at the end of the data, the
    // second lets the end of the settings follow while it is still open.
    for (const QByteArray &damaged : {data.left(firstEnd), data.left(firstEnd) + data.mid(data.indexOf('>', firstEnd) + 1)}) {
        document.parts[part] = damaged;
        const Result result = convert(document);
        QCOMPARE(result.status, int(isRefused ? VyFilter::StatusWrongElement : VyFilter::StatusOk));
        QCOMPARE(result.hasOutput, !isRefused);
    }
}

// A ZIP file has its directory at the end, so with a third of the file gone the parts can't be
// listed.
void DocxReaderTest::cutFile()
{
    QTemporaryDir folder;
    Document document;
    document.body = paragraph("text");
    write(document, folder.filePath("in.docx"));
    QFile file(folder.filePath("in.docx"));
    QVERIFY(file.resize(file.size() * 2 / 3));
    const Result result = convertFile(file.fileName(), document.sourceType);
    // Which error it is does not matter, only that there is one.
    QVERIFY(result.status != VyFilter::StatusOk);
    QVERIFY(!result.hasOutput);
}

// Bodies with extreme or senseless values. Apart from the first row they must be converted, and
// hostile() also limits the size of what comes out.
void DocxReaderTest::hostile_data()
{
    QTest::addColumn<QByteArray>("body");
    QTest::addColumn<bool>("isAccepted");

    const auto table = [](const QByteArray &properties) { return "<w:tbl><w:tr><w:tc><w:tcPr>" + properties + "</w:tcPr>" + paragraph("a") + "</w:tc></w:tr></w:tbl>"; };
    const int depth = 100000;
    // The elements are properly closed, but 200000 of them are open at the deepest point. The
    // conversion must return with an error.
    QTest::newRow("nested without end") << QByteArray("<w:sdt><w:sdtContent>").repeated(depth) + QByteArray("</w:sdtContent></w:sdt>").repeated(depth) << false;
    // Close to the largest 32-bit integer; the cell must not be written out column by column.
    QTest::newRow("cell over all columns there are") << table("<w:gridSpan w:val=\"2000000000\"/>") << true;
    QTest::newRow("cell over less than one column") << table("<w:gridSpan w:val=\"-5\"/>") << true;
    QTest::newRow("cell that continues nothing") << table("<w:vMerge/>") << true;
    QTest::newRow("row that starts far out")
        << QByteArray("<w:tbl><w:tr><w:trPr><w:gridBefore w:val=\"2000000000\"/></w:trPr><w:tc><w:p/></w:tc></w:tr></w:tbl>") << true;
    // Each width is the largest 32-bit integer, so already the sum of the two no longer fits into
    // one.
    QTest::newRow("columns wider than any page") << "<w:tbl><w:tblGrid>" + QByteArray("<w:gridCol w:w=\"2147483647\"/>").repeated(2) + "</w:tblGrid><w:tr><w:tc><w:p/></w:tc></w:tr></w:tbl>" << true;
    // The note has 300 paragraphs of 100 characters. Written out for each of the 300 marks it
    // would take 9 million characters, far over the limit of 200000 for content.xml.
    QTest::newRow("many marks of one note") << QByteArray("<w:p><w:r><w:footnoteReference w:id=\"1\"/></w:r></w:p>").repeated(300) << true;
    QByteArray sections;
    // Makes 1000 sections, no two with the same page width, that share one header of 30000
    // characters. A full copy for each would come to 30 million characters, over the limit of 20
    // million for styles.xml.
    for (int width = 10000; width < 11000; ++width)
        sections += "<w:p><w:pPr><w:sectPr><w:headerReference r:id=\"header\"/><w:pgSz w:w=\"" + QByteArray::number(width) + "\"/></w:sectPr></w:pPr></w:p>";
    QTest::newRow("many sections with one header") << sections << true;
    // A bookmark ends that never began, and a field has its end before its separator and no
    // beginning at all.
    QTest::newRow("marks without partner")
        << QByteArray("<w:p><w:bookmarkEnd w:id=\"1\"/><w:r><w:fldChar w:fldCharType=\"end\"/><w:fldChar w:fldCharType=\"separate\"/></w:r></w:p>") << true;
}

void DocxReaderTest::hostile()
{
    QFETCH(QByteArray, body);
    QFETCH(bool, isAccepted);
    // Long enough that repeated copies of the header or the note show in the size of the output.
    const QByteArray longText = paragraph(QByteArray(100, 'a')).repeated(300);
    Document document;
    document.body = body;
    // Both parts are there in every row, but only the rows about notes and sections refer to them.
    document.parts["header.xml"] = element("w:hdr", longText);
    document.parts["footnotes.xml"] = element("w:footnotes", "<w:footnote w:id=\"1\">" + longText + "</w:footnote>");
    const Result result = convert(document);
    QCOMPARE(result.status == VyFilter::StatusOk, isAccepted);
    QCOMPARE(result.hasOutput, isAccepted);
    // For a refused document there are no files, so the size is 0 and the limits hold by
    // themselves.
    QVERIFY(result.files.value("content.xml").size() < 200000);
    QVERIFY(result.files.value("styles.xml").size() < 20000000);
}

// Runs the tests with a QCoreApplication only, so no display is needed.
QTEST_GUILESS_MAIN(DocxReaderTest)
#include "DocxReaderTest.moc"
