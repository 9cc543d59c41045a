// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyView.h>

class BookBrowser;
class BookDocument;

/// Shows a manuscript as a web page, and makes books of it.
class BookView : public VyView
{
    Q_OBJECT
public:
    BookView(VyPart *part, BookDocument *document, QWidget *parent);

    VyPrintJob *createPrintJob() override;
    void updateReadWrite(bool readWrite) override;

private:
    void exportBook();

    BookDocument *m_document;
    BookBrowser *m_browser;
};
