// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookDocument.h"
#include "BookPart.h"

#include <KActionCollection>
#include <QAbstractButton>
#include <QAction>
#include <QListWidget>
#include <QPrinter>
#include <QTextBrowser>
#include <QTextFrame>
#include <QtTest>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyMainWindow.h>
#include <VyOdf.h>
#include <VyOdfWriteStore.h>
#include <VyPrintJob.h>
#include <VyStore.h>
#include <VyView.h>
#include <VyXmlWriter.h>

// Drives the whole part as a window would: small manuscripts are written to a temporary folder,
// opened, and then judged by the browser, the exported files and the messages. Qt Test calls
// initTestCase first, which writes the shared story and installs a handler in place of dialogs.
// From then on a test puts its replies into m_answers beforehand and finds what was asked or told
// in m_told. Both outlive a single test, so m_told is cleared before its entries are counted.
class BookPartTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void showAndExport();
    void savingPointsToExport();
    void lookAndPrint();
    void linesAndColumns();
    void textFromTheRight();
    void templatesCanBeSaved();
    void beginsWithManuscripts();

private:
    QUrl write(const QString &name, const QByteArray &styles, const QByteArray &text) const;

    // Removed with all its files when the test object goes.
    QTemporaryDir m_folder;
    QUrl m_manuscript;
    // Replies for the next questions, used up from the front.
    QList<VyAsk::Answer> m_answers;
    // The texts of questions and notices, oldest first.
    QStringList m_told;
};

void BookPartTest::initTestCase()
{
    VyAsk::setHandler([this](const VyAsk::Question &question) {
        m_told.append(question.text);
        // With no reply prepared, a question gets Ok and an empty text, so no test waits for a
        // user.
        return m_answers.isEmpty() ? VyAsk::Answer{VyAsk::Ok, QString()} : m_answers.takeFirst();
    });
    // Each piece serves a check in lookAndPrint: the end note makes a second page, the headings of
    // levels 1 and 5 share one size of 14 points, and the table has no width of its own.
    m_manuscript = write(
        "story.odt",
        "<style:style style:name=\"H\" style:family=\"paragraph\"><style:text-properties fo:font-size=\"14pt\"/></style:style>",
        "<text:p>Once upon a time"
        "<text:note text:note-class=\"endnote\"><text:note-citation>i</text:note-citation><text:note-body><text:p>In May.</text:p></text:note-body></text:note></text:p>"
        "<text:h text:style-name=\"H\" text:outline-level=\"1\">Long ago</text:h><text:h text:style-name=\"H\" text:outline-level=\"5\">Far away</text:h>"
        "<table:table><table:table-row><table:table-cell><text:p>a</text:p></table:table-cell></table:table-row></table:table>");
}

// Makes the smallest package that opens: one content.xml from the given styles and text, and a
// manifest that lists it. The address is empty if the package could not be completed.
QUrl BookPartTest::write(const QString &name, const QByteArray &styles, const QByteArray &text) const
{
    const QString path = m_folder.filePath(name);
    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write, VyOdf::mimeType(VyOdf::Text)));
    store->addDataToFile(
        "<office:document-content xmlns:office=\"urn:oasis:names:tc:opendocument:xmlns:office:1.0\" "
        "xmlns:text=\"urn:oasis:names:tc:opendocument:xmlns:text:1.0\" xmlns:table=\"urn:oasis:names:tc:opendocument:xmlns:table:1.0\" "
        "xmlns:style=\"urn:oasis:names:tc:opendocument:xmlns:style:1.0\" xmlns:fo=\"urn:oasis:names:tc:opendocument:xmlns:xsl-fo-compatible:1.0\">"
        "<office:automatic-styles>"
            + styles + "</office:automatic-styles><office:body><office:text>" + text + "</office:text></office:body></office:document-content>",
        "content.xml");
    VyOdfWriteStore odfStore(store.get());
    odfStore.manifestWriter()->addManifestEntry("content.xml", "text/xml");
    // The manifest is itself an entry of the package, so it is closed before the store is
    // finalized.
    return odfStore.closeManifestWriter() && store->finalize() ? QUrl::fromLocalFile(path) : QUrl();
}

void BookPartTest::showAndExport()
{
    BookPart part;
    QVERIFY2(part.openUrl(m_manuscript), qPrintable(part.document()->errorMessage()));
    const std::unique_ptr<VyView> view(part.createView(nullptr));
    const auto *browser = view->findChild<QTextBrowser *>();
    QVERIFY(browser->isReadOnly());
    QVERIFY(browser->toPlainText().contains("Once upon a time"));

    const QString book = m_folder.filePath("book.epub");
    // The action asks for a name, and this is the reply.
    m_answers = {{VyAsk::Ok, book}};
    view->actionCollection()->action("export")->trigger();
    const std::unique_ptr<VyStore> store(VyStore::createStore(book, VyStore::Read));
    // Every EPUB must have this entry, so its presence shows that a book was written and not just
    // any file.
    QVERIFY(store->hasFile("META-INF/container.xml"));

    // The first has a good name in a folder that does not exist, so the conversion fails; the
    // second is turned away by exportTo for its ending. The check after the loop reads the message
    // of the second, so the order matters.
    for (const char *file : {"missing/book.epub", "book.pdf"}) {
        m_told.clear();
        m_answers = {{VyAsk::Ok, m_folder.filePath(file)}};
        view->actionCollection()->action("export")->trigger();
        QCOMPARE(m_told.size(), 2); // the name, and that nothing was written
    }
    QVERIFY2(m_told.last().contains("EPUB, MOBI or HTML"), qPrintable(m_told.last()));
}

void BookPartTest::savingPointsToExport()
{
    BookPart part;
    QVERIFY2(part.openUrl(m_manuscript), qPrintable(part.document()->errorMessage()));
    m_told.clear();
    // The story has an address and is no template, so saveOdf refuses and names the way to a book.
    QVERIFY(!part.saveDocument());
    QVERIFY(m_told.value(0).contains("Export"));
    // Tries again while events are handled, since the flag may fall only after saveDocument has
    // returned.
    QTRY_VERIFY(!part.document()->isModified());
    QVERIFY2(part.openUrl(m_manuscript), qPrintable(part.document()->errorMessage())); // it is as it was
}

void BookPartTest::lookAndPrint()
{
    BookPart part;
    QVERIFY2(part.openUrl(m_manuscript), qPrintable(part.document()->errorMessage()));
    const std::unique_ptr<VyView> view(part.createView(nullptr));
    QTextDocument *text = view->findChild<QTextBrowser *>()->document();
    // The browser adjusts each level of heading by a different step, so equal sizes at levels 1
    // and 5 show that correctLook has removed the adjustment, and that inPixels left the points
    // alone.
    for (const char *heading : {"Long ago", "Far away"}) {
        const QTextCharFormat format = text->find(heading).charFormat();
        QCOMPARE(format.fontPointSize(), 14.0);
        QVERIFY(!format.hasProperty(QTextFormat::FontSizeAdjustment));
    }
    const auto frames = text->rootFrame()->childFrames();
    QCOMPARE(frames.size(), 1);
    // The story asks for no width; the 100 percent come from the attribute that loadResource adds.
    QCOMPARE(frames.first()->frameFormat().width(), QTextLength(QTextLength::PercentageLength, 100));

    const QString pdf = m_folder.filePath("story.pdf");
    const std::unique_ptr<VyPrintJob> job(view->createPrintJob());
    QCOMPARE(job->lastPage(), 2); // with the note
    job->printer().setOutputFileName(pdf);
    job->startPrinting();
    // Looked up only after printing, so the size is that of the finished file.
    QVERIFY(QFileInfo(pdf).size() > 0);
}

/// The browser alone would drop empty lines, and let the columns of each line begin elsewhere.
void BookPartTest::linesAndColumns()
{
    // "Wares" has a margin and two stops at fixed places. The stop of "Contents" at 17cm, about
    // 643 pixels, stands for one at the right edge of the text, as in a table of contents.
    const QByteArray styles = "<style:style style:name=\"Wares\" style:family=\"paragraph\"><style:paragraph-properties fo:margin-left=\"1in\"><style:tab-stops>"
                              "<style:tab-stop style:position=\"1in\"/><style:tab-stop style:position=\"4in\" style:type=\"right\"/></style:tab-stops></style:paragraph-properties></style:style>"
                              "<style:style style:name=\"Contents\" style:family=\"paragraph\"><style:paragraph-properties><style:tab-stops>"
                              "<style:tab-stop style:position=\"17cm\" style:type=\"right\"/></style:tab-stops></style:paragraph-properties></style:style>";
    const QUrl list = write("list.odt", styles,
                            "<text:p text:style-name=\"Wares\">Tea<text:tab/>green<text:tab/>2.50</text:p><text:p/>"
                            "<text:p text:style-name=\"Contents\">One<text:tab/>7</text:p>");
    BookPart part;
    QVERIFY2(part.openUrl(list), qPrintable(part.document()->errorMessage()));
    const std::unique_ptr<VyView> view(part.createView(nullptr));
    // Shown, so that the changes of size below reach the browser and its layout.
    view->show();
    const QTextDocument *text = view->findChild<QTextBrowser *>()->document();
    // The empty paragraph counts: without the blank that loadResource puts in, there would be two.
    QCOMPARE(text->blockCount(), 3);
    QCOMPARE(text->begin().blockFormat().leftMargin(), 96.0);
    const auto stops = text->begin().blockFormat().tabPositions();
    QCOMPARE(stops.size(), 2);
    // Stops count from the margin of the paragraph: 1in is 96 pixels and 4in is 384, with room for
    // rounding.
    QVERIFY(qAbs(stops[0].position - 96) < 2 && stops[0].type == QTextOption::LeftTab);
    QVERIFY(qAbs(stops[1].position - 4 * 96) < 2 && stops[1].type == QTextOption::RightTab);
    // One width is below the 643 pixels of the stop and one above, so it has to move both ways. Up
    // to 40 pixels are allowed for margins and a scroll bar.
    for (const int width : {500, 900}) {
        view->resize(width, 300);
        // The resize arrives as an event, and the stops move only when resizeEvent has run.
        QCoreApplication::processEvents();
        const auto edge = text->lastBlock().blockFormat().tabPositions();
        QCOMPARE(edge.size(), 1);
        QVERIFY(edge[0].type == QTextOption::RightTab && edge[0].position > width - 40 && edge[0].position < width);
    }
}

/// Otherwise the parts of a sentence change places around a foreign name.
void BookPartTest::textFromTheRight()
{
    // The same style is used in a plain paragraph, in a list without numbers and in a table, since
    // each gives the web page other elements around the text. "L" names its direction, too, and
    // must not be caught.
    const QUrl letter = write("letter.odt",
                              "<style:style style:name=\"R\" style:family=\"paragraph\"><style:paragraph-properties fo:text-align=\"end\" style:writing-mode=\"rl-tb\"/></style:style>"
                              "<style:style style:name=\"L\" style:family=\"paragraph\"><style:paragraph-properties style:writing-mode=\"lr-tb\"/></style:style>"
                              "<text:list-style style:name=\"Plain\"><text:list-level-style-number text:level=\"1\" style:num-format=\"\"/></text:list-style>",
                              "<text:p text:style-name=\"R\">one</text:p><text:p text:style-name=\"L\">two</text:p>"
                              "<text:list text:style-name=\"Plain\"><text:list-item><text:p text:style-name=\"R\">three</text:p></text:list-item></text:list>"
                              "<table:table><table:table-row><table:table-cell><text:p text:style-name=\"R\">four</text:p></table:table-cell></table:table-row></table:table>");
    BookPart part;
    QVERIFY2(part.openUrl(letter), qPrintable(part.document()->errorMessage()));
    const std::unique_ptr<VyView> view(part.createView(nullptr));
    const QTextDocument *text = view->findChild<QTextBrowser *>()->document();
    for (const char *word : {"one", "three", "four"})
        QCOMPARE(text->find(word).blockFormat().layoutDirection(), Qt::RightToLeft);
    // It matters only that this one does not run from the right, not which other value it has.
    QVERIFY(text->find("two").blockFormat().layoutDirection() != Qt::RightToLeft);
    // AlignAbsolute is added by correctLook; without it Qt would mirror the side in a paragraph
    // that runs from the right.
    QCOMPARE(text->find("one").blockFormat().alignment(), Qt::AlignRight | Qt::AlignAbsolute);
}

void BookPartTest::templatesCanBeSaved()
{
    BookPart part;
    const QString model = m_folder.filePath("model.ott");
    // The same bytes as the story; only the ending makes it a template.
    QVERIFY(QFile::copy(m_manuscript.toLocalFile(), model));
    QVERIFY2(part.openUrl(QUrl::fromLocalFile(model)), qPrintable(part.document()->errorMessage()));
    // A template opens without an address, which is what BookPart goes by when it allows saving.
    QVERIFY(part.isReadWrite());
    const QString file = m_folder.filePath("mine.odt");
    // The reply to the question where to save, as there is no address yet.
    m_answers = {{VyAsk::Ok, file}};
    QVERIFY2(part.saveDocument(), qPrintable(part.document()->errorMessage()));
    // One save is all: BookPart::saveFile closes the document to changes again.
    QVERIFY(!part.isReadWrite());
    // A second part reads the file from the disk, so the check does not rest on what the first
    // still holds in memory.
    BookPart again;
    QVERIFY2(again.openUrl(QUrl::fromLocalFile(file)), qPrintable(again.document()->errorMessage()));
    QVERIFY(static_cast<BookDocument *>(again.document())->webFile(BookDocument::webPage()).contains("Once upon a time"));
}

/// Nothing is written here, so that an empty one leads nowhere.
void BookPartTest::beginsWithManuscripts()
{
    auto *part = new BookPart;
    const QString folder = VyComponentData::saveLocation("penlow_template");
    // The folder of templates may outlast a run; copy does not overwrite, so a file left from
    // before will do.
    QVERIFY(QFile::copy(m_manuscript.toLocalFile(), folder + "Story.odt") || QFile::exists(folder + "Story.odt"));
    VyMainWindow window(part->component());
    part->showStartUpWidget(&window, true);
    QVERIFY(!window.findChild<QAbstractButton *>("emptyDocument"));
    const auto *templates = window.findChild<QListWidget *>("Templates");
    QVERIFY(templates);
    // Listed by its name without the ending.
    QCOMPARE(templates->findItems("Story", Qt::MatchExactly).size(), 1);
    m_told.clear();
    // Nothing was chosen from the list, so one message is expected in place of a new document.
    window.actionCollection()->action("file_new")->trigger();
    QCOMPARE(m_told.size(), 1); // which one
}

QTEST_MAIN(BookPartTest)
#include "BookPartTest.moc"
