// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyPrintingDialog.h>

#include <QHash>
#include <QPair>
#include <QPointer>
#include <QRect>

#include <map>
#include <memory>
#include <vector>

namespace Orvanta::Abacon
{
class Sheet;
class SheetPrint;
class SheetSelectPage;
class SheetView;
class View;

/// Prints sheets of a workbook; their pages are numbered through.
class ABACONCOMMON_EXPORT PrintJob : public VyPrintingDialog
{
    Q_OBJECT

public:
    explicit PrintJob(View *view);
    ~PrintJob() override;

    QList<QWidget *> optionWidgets() const override;
    int firstPage() const override;
    int lastPage() const override;
    QAbstractPrintDialog::PrintDialogOptions dialogOptions() const override;

public Q_SLOTS:
    void startPrinting(RemovePolicy removePolicy = DoNotDelete) override;

protected:
    void preparePaper(int page) override;
    QRectF preparePrintPage(int page) override;
    void printPage(int page, QPainter &painter) override;
    QList<VyShape *> pageShapes(int page) override;
    void paintShapes(int page, QPainter &painter) override;

private:
    /// What stands on a page. The sheet itself keeps the pages of its own settings only.
    struct Page {
        Sheet *sheet;
        QRect cells;
        double zoom;
        QRect repeatedColumns; // empty where they are on the page anyway
        QRect repeatedRows;
    };

    /// A printed range, cut into pages. Those without anything on them are left out: a cell far away would make millions.
    struct Section {
        Sheet *sheet;
        std::unique_ptr<SheetPrint> print;
        std::vector<QRect> pages; // their cells
        int firstPage;
    };

    QList<Sheet *> chosenSheets() const;
    void setupPages();
    void addPages(Sheet *sheet, const QRect &range);
    Page page(int number) const; // which must be there
    double dotsPerPoint();
    int lastFilledColumn(const Page &page);
    int lastFilledRow(const Page &page) const;
    void moveToCells(const Page &page, QPainter &painter);
    void paintShapesOn(const Sheet *sheet, const QRect &cells, QPainter &painter);
    void printHeaderFooter(QPainter &painter, const Page &page, int number);
    SheetView *sheetView(Sheet *sheet);

    View *const m_view;
    QPointer<SheetSelectPage> m_sheetPage; // the print dialog's as soon as it is shown
    std::vector<Section> m_sections;
    int m_pageCount = 0;
    QHash<QPair<Sheet *, int>, int> m_lastFilledColumns; // by the first column of a page
    std::map<Sheet *, std::unique_ptr<SheetView>> m_sheetViews;
};
}
