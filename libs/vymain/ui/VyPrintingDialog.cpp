// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPrintingDialog.h"

#include <ConversionOutput.h>
#include <KLocalizedString>
#include <optional>
#include <QFile>
#include <QPaintEngine>
#include <QPainter>
#include <QPrinter>
#include <QPrintPreviewDialog>
#include <QProgressDialog>
#include <QWidget>
#include <VyAsk.h>
#include <VyShape.h>
#include <VyShapeManager.h>
#include <VyShapePaintingContext.h>
#include <VyViewConverter.h>

namespace
{
// Limits the preview only; printing takes all the chosen pages.
constexpr int previewedPages = 200; // the preview keeps each page it has been shown

/// A printer writes its file without a word when the disk is full.
bool isWhole(const QString &pdf)
{
    QFile file(pdf);
    if (!file.open(QIODevice::ReadOnly))
        return false;
    // The end mark of a PDF is among its last bytes. A file of 1000 bytes is read from 968; for
    // one of 20 the position would be -12, so it is read from 0.
    file.seek(qMax(qint64(0), file.size() - 32));
    return file.readAll().contains("%%EOF");
}
}

struct VyPrintingDialog::Private {
    // Stands before the painter, so that it is destroyed after it: a painter must not outlive its
    // device.
    QPrinter printer{QPrinter::HighResolution};
    QPainter painter;
    // Not owned, and null until setShapeManager(). paintShape() uses it unchecked, so a job with
    // shapes has to set it first.
    VyShapeManager *shapeManager = nullptr;
};

// The parent is also the window over which progress and messages appear.
VyPrintingDialog::VyPrintingDialog(QWidget *parent)
    : VyPrintJob(parent)
    , d(new Private)
{
}

VyPrintingDialog::~VyPrintingDialog() = default;

QPrinter &VyPrintingDialog::printer()
{
    return d->printer;
}

// By default all pages keep the paper that the printer is set to.
void VyPrintingDialog::preparePaper(int)
{
}

void VyPrintingDialog::printPage(int, QPainter &)
{
}

QList<VyShape *> VyPrintingDialog::pageShapes(int)
{
    return {};
}

QPainter &VyPrintingDialog::painter() const
{
    return d->painter;
}

VyShapeManager *VyPrintingDialog::shapeManager() const
{
    return d->shapeManager;
}

void VyPrintingDialog::setShapeManager(VyShapeManager *manager)
{
    d->shapeManager = manager;
}

void VyPrintingDialog::startPrinting(RemovePolicy removePolicy)
{
    // The preview's own "Print" comes by the same way, but then to a real printer.
    const bool isPreview = d->printer.paintEngine()->type() == QPaintEngine::Picture;
    if (isPreview)
        paintPreview(chosenPages());
    else
        printWithProgress(chosenPages());
    // Not deleted at once, because the job may be running in a slot that a dialog has called. This
    // is reached after a failure or a cancel too.
    if (removePolicy == DeleteWhenDone)
        deleteLater();
}

// Takes a copy of the pages, as it may shorten them. sender() finds the dialog only if its signal
// is connected with this job as the receiver or context; otherwise the title stays as it is.
void VyPrintingDialog::paintPreview(Pages pages)
{
    auto *dialog = qobject_cast<QPrintPreviewDialog *>(sender());
    // Of 1400 pages the title names 1 to 200, as at(199) is 1 + 199. The count is cut only
    // afterwards, since the title still needs the full one.
    if (pages.count > previewedPages) {
        if (dialog)
            dialog->setWindowTitle(i18n("Print Preview (pages %1 to %2 of %3)", pages.first, pages.at(previewedPages - 1),
                                        pages.count));
        pages.count = previewedPages;
    }
    printPages(pages, [](int) { return true; });
}

VyPrintingDialog::Pages VyPrintingDialog::chosenPages() const
{
    // The printer may hold a range while all pages are chosen, so both are checked. A last page of
    // 0 means that no range was set.
    const bool isRange = d->printer.printRange() == QPrinter::PageRange && d->printer.toPage() > 0;
    const int first = isRange ? qMax(firstPage(), d->printer.fromPage()) : firstPage();
    const int last = isRange ? qMin(lastPage(), d->printer.toPage()) : lastPage();
    // Of 9 pages, the range 8 to 20 is cut to 8 to 9, which makes 2. For 12 to 20 it would be 9 -
    // 12 + 1 = -2, so nothing is printed. With the last page first, 3 to 5 starts at 5 and steps
    // by -1.
    const int count = qMax(0, last - first + 1);
    return d->printer.pageOrder() == QPrinter::LastPageFirst ? Pages{last, count, -1} : Pages{first, count, 1};
}

/// A file that is to be replaced stays as it is until the new one is whole.
void VyPrintingDialog::printWithProgress(const Pages &pages)
{
    const QString file = d->printer.outputFileName();
    std::optional<ConversionOutput> output;
    if (!file.isEmpty()) {
        output.emplace(file);
        if (!output->isUsable()) // without a file it would come out of a printer
            return tellFailure(file);
        d->printer.setOutputFileName(output->file());
    }
    bool isPrinted = false, isCanceled = false;
    {
        // Lives only in this block, so that it is gone before a message appears.
        QProgressDialog progress(i18n("Printing..."), i18n("Cancel"), 0, pages.count, qobject_cast<QWidget *>(parent()));
        progress.setWindowModality(Qt::WindowModal);
        isPrinted = printPages(pages, [&](int done) {
            progress.setValue(done);
            return !progress.wasCanceled();
        });
        // Asked once more, because the user may cancel during the last page, after the last call
        // from the loop.
        isCanceled = progress.wasCanceled();
    }
    if (output) {
        // The printer gets its own name back whatever happened, so that the job can print to the
        // same file again.
        d->printer.setOutputFileName(file);
        // publish() comes last, and only for a complete file: a failed or cancelled run never
        // reaches it.
        isPrinted = isPrinted && !isCanceled && isWhole(output->file()) && output->publish();
    }
    if (!isPrinted && !isCanceled)
        tellFailure(file);
}

void VyPrintingDialog::tellFailure(const QString &file)
{
    VyAsk::tell(VyAsk::Error, file.isEmpty() ? i18n("The document could not be printed.") : i18n("The document could not be printed to %1. Is the disk full?", file), qobject_cast<QWidget *>(parent()));
}

/// False if the printer fails; `goesOn` is told how many pages are done, and may end it.
bool VyPrintingDialog::printPages(const Pages &pages, const std::function<bool(int)> &goesOn)
{
    // Beginning to paint would already start a sheet.
    if (pages.count == 0)
        return true;
    // begin() starts the first page and newPage() each later one, so the paper has to be set
    // before either.
    preparePaper(pages.first);
    if (!d->painter.begin(&d->printer))
        return false;
    bool prints = true;
    // goesOn() is told the pages done so far, 0 before the first. It is not asked again once the
    // printer has failed.
    for (int i = 0; prints && i < pages.count && goesOn(i); ++i) {
        if (i > 0) {
            preparePaper(pages.at(i));
            prints = d->printer.newPage();
        }
        paintPage(pages.at(i));
    }
    // end() stands first, so that painting is ended after a failure too. A run that was stopped by
    // goesOn() counts as a success here; the caller knows about the cancel.
    return d->painter.end() && prints;
}

// Saves the painter twice. The inner pair takes back what printPage() did, so that shapes start
// from where preparePrintPage() put the page; the outer pair takes back that too, before the next
// page.
void VyPrintingDialog::paintPage(int page)
{
    d->painter.save();
    preparePrintPage(page);
    d->painter.save();
    printPage(page, d->painter);
    d->painter.restore();
    paintShapes(page, d->painter);
    d->painter.restore();
}

void VyPrintingDialog::paintShapes(int page, QPainter &painter)
{
    const QList<VyShape *> shapes = pageShapes(page);
    for (VyShape *shape : shapes)
        paintShape(shape, painter);
}

void VyPrintingDialog::paintShape(VyShape *shape, QPainter &painter)
{
    // Shapes are measured in points, 72 to the inch: at 1200 dots per inch a point is 16.67
    // pixels.
    const qreal pixelsPerPoint = d->printer.resolution() / 72.0;
    const VyViewConverter converter(pixelsPerPoint, pixelsPerPoint);
    VyShapePaintingContext context;
    context.forPrinting = true;
    painter.save();
    // `true` adds the shape's place to the page's own transformation instead of replacing it.
    painter.setTransform(shape->absoluteTransformation(&converter), true);
    d->shapeManager->paintShape(shape, painter, converter, context);
    painter.restore();
}
