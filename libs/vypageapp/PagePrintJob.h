// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyPrintingDialog.h>

class VyPADocument;

/// Prints each page on paper of its own size.
class PagePrintJob : public VyPrintingDialog
{
    Q_OBJECT
public:
    PagePrintJob(VyPADocument *document, VyShapeManager *shapes, QWidget *parent);

    int firstPage() const override;
    int lastPage() const override;

protected:
    void preparePaper(int page) override;
    QRectF preparePrintPage(int page) override;
    void printPage(int page, QPainter &painter) override;
    QList<VyShape *> pageShapes(int page) override;

private:
    VyPADocument *m_document;
};
