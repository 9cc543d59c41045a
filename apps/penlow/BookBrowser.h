// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PageTabs.h"

#include <QTextBrowser>

class BookDocument;

/// Shows the web page of a manuscript as it was meant: the browser it is made of knows only part of its styles.
class BookBrowser : public QTextBrowser
{
    Q_OBJECT
public:
    BookBrowser(const BookDocument &document, QWidget *parent);
    /// The end notes have a page of their own; on paper they follow the text.
    void appendNotes();

protected:
    QVariant loadResource(int type, const QUrl &name) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void correctLook();

    const BookDocument &m_document;
    PageTabs m_tabs; // of the page that is shown
};
