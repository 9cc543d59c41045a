// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPrintingDialog.h"
#include "VyView.h"

#include <QPainter>
#include <QPrinter>
#include <QPrintPreviewDialog>
#include <QSpinBox>
#include <QtTest>
#include <testing/FullDisk.h>
#include <VyAsk.h>

namespace
{
/// Writes down in which order its pages are made.
class Job : public VyPrintingDialog
{
public:
    explicit Job(int pages)
        : m_pages(pages)
    {
    }
    int firstPage() const override { return 1; }
    // With numbering from 1, this is also the count of pages.
    int lastPage() const override { return m_pages; }

    QStringList log;

protected:
    void preparePaper(int page) override
    {
        log << "paper " + QString::number(page);
        // Odd pages are upright and even ones lie on their side, so the paper changes with each
        // page.
        printer().setPageOrientation(page % 2 ? QPageLayout::Portrait : QPageLayout::Landscape);
    }
    QRectF preparePrintPage(int page) override
    {
        log << "prepare " + QString::number(page);
        painter().translate(100, 100);
        return QRectF();
    }
    void printPage(int page, QPainter &painter) override
    {
        log << "print " + QString::number(page);
        // Taken before the page moves the painter itself, so it holds only the shift from
        // preparePrintPage().
        moved = painter.transform().dx();
        // Must be gone again when the shapes are asked for.
        painter.translate(1000, 1000);
        painter.drawText(0, 0, QString::number(page));
    }
    QList<VyShape *> pageShapes(int page) override
    {
        log << "shapes " + QString::number(page);
        movedForShapes = painter().transform().dx();
        // Without shapes the job needs no shape manager.
        return {};
    }

private:
    int m_pages;

public:
    qreal moved = 0;
    qreal movedForShapes = 0;
};

// Counts the page objects in the text of the PDF. The line break in the pattern keeps "/Type
// /Pages", the page tree, from being counted. A file that can't be opened gives -1, which no test
// takes for an empty one.
int pagesIn(const QString &pdf)
{
    QFile file(pdf);
    return file.open(QIODevice::ReadOnly) ? file.readAll().count("/Type /Page\n") : -1;
}
}

// Prints into PDF files, so no real printer is needed, and checks both the job's log and the pages
// in the file.
class VyPrintingDialogTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Each test and each data row gets an empty folder, so a PDF found there is its own.
    void init() { m_folder = std::make_unique<QTemporaryDir>(); }
    void orderOfAPage();
    void chosenPages_data();
    void chosenPages();
    void dialogOfAView();
    void previewOfALongDocument();
    void fullDisk();
    void placeWhereNothingCanStand();
    void removal();

private:
    QString pdf() const { return m_folder->filePath("out.pdf"); }

    std::unique_ptr<QTemporaryDir> m_folder;
};

void VyPrintingDialogTest::orderOfAPage()
{
    Job job(2);
    job.printer().setOutputFileName(pdf());
    // No range is set on the printer, so both pages are printed.
    job.startPrinting();
    QCOMPARE(job.log,
             QStringList({"paper 1", "prepare 1", "print 1", "shapes 1", "paper 2", "prepare 2", "print 2", "shapes 2"}));
    QCOMPARE(job.movedForShapes, job.moved); // what the page itself moved is taken back, also from page to page
    QCOMPARE(pagesIn(pdf()), 2);
}

// `order` is 0 for the first page first and 1 for the last. A range left in the printer must not
// count while all pages are chosen, and one that goes too far is cut: 8 to 20 of 9 pages gives 2.
void VyPrintingDialogTest::chosenPages_data()
{
    QTest::addColumn<int>("range");
    QTest::addColumn<int>("from");
    QTest::addColumn<int>("to");
    QTest::addColumn<int>("order");
    QTest::addColumn<QString>("first");
    QTest::addColumn<int>("pages");

    QTest::newRow("all") << int(QPrinter::AllPages) << 0 << 0 << 0 << "paper 1" << 9;
    QTest::newRow("all, with a range that was proposed") << int(QPrinter::AllPages) << 1 << 3 << 0 << "paper 1" << 9;
    QTest::newRow("some") << int(QPrinter::PageRange) << 3 << 5 << 0 << "paper 3" << 3;
    QTest::newRow("more than there are") << int(QPrinter::PageRange) << 8 << 20 << 0 << "paper 8" << 2;
    QTest::newRow("last one first") << int(QPrinter::PageRange) << 3 << 5 << 1 << "paper 5" << 3;
}

void VyPrintingDialogTest::chosenPages()
{
    QFETCH(int, range);
    QFETCH(int, from);
    QFETCH(int, to);
    QFETCH(int, order);
    Job job(9);
    job.printer().setOutputFileName(pdf());
    job.printer().setPrintRange(QPrinter::PrintRange(range));
    job.printer().setFromTo(from, to);
    job.printer().setPageOrder(QPrinter::PageOrder(order));
    job.startPrinting();
    // The log begins with the paper of the page that comes out first, which tells both the start
    // of the range and the direction.
    QTEST(job.log.value(0), "first");
    QTEST(pagesIn(pdf()), "pages");
}

void VyPrintingDialogTest::dialogOfAView()
{
    class View : public VyView
    {
    public:
        using VyView::VyView;
        void updateReadWrite(bool) override { }
    } view(nullptr, nullptr);
    Job job(9);
    const std::unique_ptr<QDialog> dialog(view.createPrintDialog(&job, &view));
    // The fields get their limits only when the dialog opens.
    dialog->show();
    for (const char *name : {"from", "to"}) {
        const auto *page = dialog->findChild<QSpinBox *>(name);
        // The names belong to Qt's own dialog; without this check a missing field would crash the
        // test.
        QVERIFY(page);
        QCOMPARE(page->maximum(), 9);
    }
}

void VyPrintingDialogTest::previewOfALongDocument()
{
    Job job(1400);
    job.printer().setOutputFileName(pdf());
    QPrintPreviewDialog preview(&job.printer());
    // The job is the context of the connection, which lets paintPreview() find the dialog through
    // sender().
    connect(&preview, &QPrintPreviewDialog::paintRequested, &job, [&] { job.startPrinting(); });
    // Showing the preview makes it ask for its pages.
    preview.show();
    // Of the log's words only "print" itself matches, so this counts the pages painted.
    QCOMPARE(job.log.filter("print").size(), 200);
    QVERIFY2(preview.windowTitle().contains("200") && preview.windowTitle().contains("1,400"),
             qPrintable(preview.windowTitle()));

    // Outside the preview the printer has its PDF engine again, so the same call now prints all
    // the pages and not just the first 200.
    Q_EMIT preview.paintRequested(&job.printer()); // as its own "Print" does
    QCOMPARE(pagesIn(pdf()), 1400);
}

void VyPrintingDialogTest::fullDisk()
{
    QList<VyAsk::Question> asked;
    // Refers to a local list, so it has to be taken away before the test ends.
    VyAsk::setHandler([&](const VyAsk::Question &question) {
        asked.append(question);
        return VyAsk::Answer{VyAsk::Ok, QString()};
    });
    Job job(9);
    job.printer().setOutputFileName(pdf());
    job.startPrinting();
    // There has to be a good file first, which the failing run could spoil.
    QCOMPARE(pagesIn(pdf()), 9);
    {
        const FullDisk disk(1000);
        // The same job prints to the same name again, which works only if the first run gave the
        // printer its file name back.
        job.startPrinting();
    }
    VyAsk::setHandler({});
    QCOMPARE(pagesIn(pdf()), 9); // the former one
    // The successful run asked nothing, the failed one told its error once.
    QCOMPARE(asked.size(), 1);
    QVERIFY2(asked.first().text.contains(pdf()), qPrintable(asked.first().text));
}

/// What was meant for a file never comes out of a printer.
void VyPrintingDialogTest::placeWhereNothingCanStand()
{
    QStringList told;
    VyAsk::setHandler([&](const VyAsk::Question &question) {
        told.append(question.text);
        return VyAsk::Answer{VyAsk::Ok, QString()};
    });
    // Nobody makes the folder "gone", so no file can be written there.
    const QString file = m_folder->filePath("gone/out.pdf");
    Job job(2);
    job.printer().setOutputFileName(file);
    job.startPrinting();
    VyAsk::setHandler({});
    // The job gave up before it touched a page.
    QCOMPARE(job.log, QStringList());
    QCOMPARE(job.printer().outputFileName(), file);
    QVERIFY2(told.size() == 1 && told.first().contains(file), qPrintable(told.join('\n')));
}

void VyPrintingDialogTest::removal()
{
    // Becomes null by itself when the job is deleted.
    QPointer<Job> job = new Job(1);
    job->printer().setOutputFileName(pdf());
    job->startPrinting(VyPrintJob::DeleteWhenDone);
    // No event loop runs here, so the deletion that was put off has to be carried out by hand.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QVERIFY(!job);
}

// Dialogs and printers need the application object that this sets up.
QTEST_MAIN(VyPrintingDialogTest)
#include "VyPrintingDialogTest.moc"
