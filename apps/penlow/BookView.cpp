// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookView.h"

#include "BookBrowser.h"
#include "BookDocument.h"
#include "BookPrintJob.h"

#include <KActionCollection>
#include <KLocalizedString>
#include <QAction>
#include <QApplication>
#include <QDir>
#include <QStatusBar>
#include <QUrl>
#include <QVBoxLayout>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyPart.h>

// Sets up a view whose whole area is a browser for the manuscript, with an action that exports it.
// Printing goes through a second, hidden browser and a job that copies its text, so the page on
// the screen stays as it is. Exporting asks for a file name, lets the document write the book, and
// reports success in the status bar or failure in a message.
BookView::BookView(VyPart *part, BookDocument *document, QWidget *parent)
    : VyView(part, document, parent)
    , m_document(document)
    , m_browser(new BookBrowser(*document, this))
{
    setComponentName(part->component().aboutData().componentName(), part->component().aboutData().displayName());
    setXMLFile(":/kxmlgui5/penlow/penlow.rc");

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_browser);
    setFocusProxy(m_browser);

    QAction *action = actionCollection()->addAction("export", this, [this] { exportBook(); });
    action->setText(i18n("&Export..."));
    action->setIcon(QIcon::fromTheme("document-export"));
    actionCollection()->setDefaultShortcut(action, Qt::CTRL | Qt::Key_E);
}

VyPrintJob *BookView::createPrintJob()
{
    auto *const book = new BookBrowser(*m_document, m_browser); // whatever page is looked at
    book->hide();
    book->appendNotes();
    auto *const job = new BookPrintJob(book->document(), m_browser);
    // The job's copy still draws the pictures of this browser's text, so the browser may go only
    // after the job.
    connect(job, &QObject::destroyed, book, &QObject::deleteLater);
    return job;
}

void BookView::updateReadWrite(bool)
{
}

void BookView::exportBook()
{
    VyAsk::Question question{VyAsk::SaveFile};
    question.caption = i18nc("@title:window", "Export Book");
    question.okText = i18n("Export");
    question.mimeTypes = BookDocument::kindsOfBooks();
    const QFileInfo manuscript(m_document->url().toLocalFile());
    // "walk.v2.odt" becomes "walk.v2.epub", since only the last suffix is dropped. A manuscript
    // without a file gets a translated name and no folder.
    const QString name = (m_document->url().isEmpty() ? i18n("Book") : manuscript.completeBaseName()) + ".epub";
    question.preset = m_document->url().isEmpty() ? name : manuscript.dir().filePath(name);
    question.parent = this;
    const QString file = VyAsk::ask(question).text;
    if (file.isEmpty())
        return;

    QApplication::setOverrideCursor(Qt::WaitCursor);
    const bool isDone = m_document->exportTo(file);
    // Restored before the outcome is told, or the error message would appear under a waiting
    // cursor.
    QApplication::restoreOverrideCursor();
    if (isDone) {
        Q_EMIT m_document->statusMessage(i18n("%1 is ready.", QFileInfo(file).fileName()), 10000);
        return;
    }
    VyAsk::tell(VyAsk::Error, i18n("%1 was not written. %2", QFileInfo(file).fileName(), m_document->errorMessage()), this);
}
