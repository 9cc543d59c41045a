// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPointer>
#include <VyPrintingDialog.h>

class QTextDocument;

/// Prints a text on whatever paper is chosen.
class BookPrintJob : public VyPrintingDialog
{
    Q_OBJECT
public:
    BookPrintJob(QTextDocument *text, QWidget *browser);
    ~BookPrintJob() override;

    int firstPage() const override;
    int lastPage() const override;

protected:
    QRectF preparePrintPage(int page) override;
    void printPage(int page, QPainter &painter) override;

private:
    void layOut() const;

    const QPointer<QTextDocument> m_text; ///< Our own; but its pictures are those of the text, with which it goes.
    const double m_pixelsPerInch;
};
