// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookDocument.h"
#include "BookPart.h"

#include <KActionCollection>
#include <QAction>
#include <QTextBrowser>
#include <QtTest>
#include <VyAsk.h>
#include <VyOdf.h>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyView.h>
#include <VyXmlWriter.h>

class BookPartTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void showAndExport();
    void savingPointsToExport();

private:
    QTemporaryDir m_folder;
    QUrl m_manuscript;
    QList<VyAsk::Answer> m_answers;
    QStringList m_told;
};

void BookPartTest::initTestCase()
{
    VyAsk::setHandler([this](const VyAsk::Question &question) {
        m_told.append(question.text);
        return m_answers.isEmpty() ? VyAsk::Answer{VyAsk::Ok, QString()} : m_answers.takeFirst();
    });
    m_manuscript = QUrl::fromLocalFile(m_folder.filePath("story.odt"));
    const std::unique_ptr<VyStore> store(VyStore::createStore(m_manuscript.toLocalFile(), VyStore::Write, VyOdf::mimeType(VyOdf::Text)));
    store->addDataToFile("<office:document-content xmlns:office=\"urn:oasis:names:tc:opendocument:xmlns:office:1.0\" "
                         "xmlns:text=\"urn:oasis:names:tc:opendocument:xmlns:text:1.0\"><office:body><office:text>"
                         "<text:p>Once upon a time</text:p></office:text></office:body></office:document-content>",
                         "content.xml");
    VyOdfWriteStore odfStore(store.get());
    odfStore.manifestWriter()->addManifestEntry("content.xml", "text/xml");
    QVERIFY(odfStore.closeManifestWriter() && store->finalize());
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
    m_answers = {{VyAsk::Ok, book}};
    view->actionCollection()->action("export")->trigger();
    const std::unique_ptr<VyStore> store(VyStore::createStore(book, VyStore::Read));
    QVERIFY(store->hasFile("META-INF/container.xml"));

    m_told.clear();
    m_answers = {{VyAsk::Ok, m_folder.filePath("missing/book.epub")}};
    view->actionCollection()->action("export")->trigger();
    QCOMPARE(m_told.size(), 2); // the name, and that nothing was written
}

void BookPartTest::savingPointsToExport()
{
    BookPart part;
    QVERIFY2(part.openUrl(m_manuscript), qPrintable(part.document()->errorMessage()));
    m_told.clear();
    QVERIFY(!part.saveDocument());
    QVERIFY(m_told.value(0).contains("Export"));
    QTRY_VERIFY(!part.document()->isModified());
    QVERIFY2(part.openUrl(m_manuscript), qPrintable(part.document()->errorMessage())); // it is as it was
}

QTEST_MAIN(BookPartTest)
#include "BookPartTest.moc"
