// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"
#include "DocBase.h"
#include "HeaderFooter.h"
#include "Map.h"
#include "PrintSettings.h"
#include "RowColumnFormat.h"
#include "RowFormatStorage.h"
#include "Sheet.h"

#include <VyAsk.h>
#include <VyPageLayout.h>
#include <VyXml.h>
#include <VyXmlDocument.h>

#include <QDomDocument>
#include <QImage>
#include <QTemporaryDir>
#include <QTest>
#include <QTextBlock>
#include <QTextDocument>

using namespace Orvanta::Abacon;

// Checks through DocBase::loadXML() that workbooks in the old XML format survive a load and a
// save, that rich text brings no pictures along, and that unsuitable documents are refused with
// the expected message. Each test builds its XML as text, has parsed() make a document of it, and
// then looks at the DocBase or its error message. The refusal test takes its rows from the slot of
// the same name ending in _data, which Qt Test runs first.
class NativeDocumentTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void oldDocumentComesBack();
    void wordsBringNoPictures();
    void damagedDocumentsAreRefused_data();
    void damagedDocumentsAreRefused();
};

static VyXmlDocument parsed(const QByteArray &text)
{
    VyXmlDocument document;
    document.setContent(text, false);
    return document;
}

void NativeDocumentTest::oldDocumentComesBack()
{
    DocBase document;
    QVERIFY2(document.loadXML(parsed(R"(<spreadsheet mime="application/vnd.kde.tabrix">
        <defaults row-height="20" col-width="60"/>
        <paper format="A4" orientation="Portrait">
          <borders left="10" right="10" top="20" bottom="20"/><head><center>Of &lt;table></center></head>
        </paper>
        <plan colour="blue"><step/></plan>
        <map><table name="Data"><row row="3" count="2" height="10" break="1"/></table></map>
      </spreadsheet>)"),
                              nullptr),
             qPrintable(document.errorMessage()));
    const Sheet *sheet = document.map()->sheet(0);
    QCOMPARE(sheet->sheetName(), QString("Data"));
    // One row element with a count of 2 stands for rows 3 and 4, so its break has to be found at
    // row 4.
    QVERIFY(sheet->rowFormats()->hasPageBreak(4));
    // The placeholder for the sheet's name is called table in the file and has to be converted on
    // loading.
    QCOMPARE(sheet->headerFooter()->headMid(), QString("Of <sheet>"));
    // 20 mm in the file are 20 / 25.4 * 72 = 56.7 points, rounded to 57.
    QCOMPARE(qRound(sheet->printSettings()->pageLayout().topMargin), 57);
    QCOMPARE(document.map()->defaultRowFormat()->height(), 20.0);

    // Changed after loading, so that the 30 below can only come from what was saved, not from the
    // 20 in the text.
    document.map()->setDefaultRowHeight(30);
    const QDomDocument saved = document.saveXML();
    DocBase again;
    QVERIFY(again.loadXML(parsed(saved.toByteArray()), nullptr));
    QCOMPARE(again.map()->defaultRowFormat()->height(), 30.0);
    QDomDocument plan;
    QVERIFY(again.docData("plan", plan));
    QCOMPARE(plan.documentElement().attribute("colour"), QString("blue"));
    // The part is handed out once; a second request has to fail.
    QVERIFY(!again.docData("plan", plan));
}

/// Qt would fetch them from the disk of whoever opens the workbook.
void NativeDocumentTest::wordsBringNoPictures()
{
    const QTemporaryDir folder;
    const QString picture = folder.filePath("scan.png");
    QImage scan(10, 10, QImage::Format_RGB32);
    scan.fill(Qt::red);
    // The picture has to exist, or a reader that does fetch it would go unnoticed.
    QVERIFY(scan.save(picture));
    const QString html = QString("<table><tr><td style=\"background-image: url(%1)\">a</td></tr></table><img src=\"%1\"/><b>b</b><img src=\"%1\"/>").arg(picture);
    DocBase document;
    QVERIFY(document.loadXML(parsed("<spreadsheet mime='application/x-tabrix'><map><table name='Data'><cell row='1' column='1'><text>ab</text><richtext>" + html.toHtmlEscaped().toUtf8()
                                    + "</richtext></cell></table></map></spreadsheet>"),
                             nullptr));
    const QSharedPointer<QTextDocument> words = Cell(document.map()->sheet(0), 1, 1).richText();
    QVERIFY(words && words->toPlainText().endsWith("b"));
    // A background image would show as a texture brush in one of the formats.
    const QVector<QTextFormat> formats = words->allFormats();
    for (const QTextFormat &format : formats)
        QVERIFY(format.background().style() != Qt::TexturePattern);
    // An inline image stands in the text as U+FFFC, so this finds either of the two img elements.
    for (QTextBlock block = words->begin(); block.isValid(); block = block.next())
        QVERIFY(!block.text().contains(QChar::ObjectReplacementCharacter));
}

void NativeDocumentTest::damagedDocumentsAreRefused_data()
{
    QTest::addColumn<QByteArray>("text");
    QTest::addColumn<QString>("message");
    QTest::newRow("of another program") << QByteArray("<spreadsheet mime='text/plain'/>")
                                        << "Invalid document. Expected mimetype application/x-tabrix or application/vnd.kde.tabrix, got text/plain";
    QTest::newRow("without sheets") << QByteArray("<spreadsheet mime='application/x-tabrix'/>") << "Invalid document. No map tag.";
    QTest::newRow("with a height that is none")
        << QByteArray("<spreadsheet mime='application/x-tabrix'><defaults row-height='x' col-width='6'/><map/></spreadsheet>") << "";
    QTest::newRow("too new for the user") << QByteArray("<spreadsheet mime='application/x-tabrix' syntaxVersion='2'/>") << "USER_CANCELED";
}

void NativeDocumentTest::damagedDocumentsAreRefused()
{
    QFETCH(QByteArray, text);
    // Answers the question about the newer syntax with Cancel, so that no dialog waits for a user.
    VyAsk::setHandler([](const VyAsk::Question &) { return VyAsk::Answer{VyAsk::Cancel, {}}; });
    DocBase document;
    QVERIFY(!document.loadXML(parsed(text), nullptr));
    // Reset before QTEST, which leaves the function when it fails.
    VyAsk::setHandler({});
    QTEST(document.errorMessage(), "message");
}

QTEST_MAIN(NativeDocumentTest)
#include "NativeDocumentTest.moc"
