// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookBrowser.h"

#include "BookDocument.h"

#include <QRegularExpression>
#include <QTextBlock>
#include <QTextTable>

BookBrowser::BookBrowser(const BookDocument &document, QWidget *parent)
    : QTextBrowser(parent)
    , m_document(document)
{
    setOpenExternalLinks(true);
    connect(this, &QTextBrowser::sourceChanged, this, &BookBrowser::correctLook);
    setSource(BookDocument::webPage());
}

QVariant BookBrowser::loadResource(int type, const QUrl &name)
{
    const QByteArray data = m_document.webFile(name.path());
    if (type != QTextDocument::HtmlResource)
        return data;
    static const QRegularExpression transparent("background-color:\\s*transparent;?"); // would take its colour from the cell behind
    return QString::fromUtf8(data).remove(transparent).replace("<table ", "<table width=\"100%\" "); // which the browser reads in no style
}

void BookBrowser::appendNotes()
{
    const QString notes = m_document.notesPage();
    if (notes.isEmpty())
        return;
    QTextCursor end(document());
    end.movePosition(QTextCursor::End);
    QTextBlockFormat onNewPage;
    onNewPage.setPageBreakPolicy(QTextFormat::PageBreak_AlwaysBefore);
    end.insertBlock(onNewPage);
    end.insertHtml(loadResource(QTextDocument::HtmlResource, QUrl(notes)).toString());
    correctLook();
}

void BookBrowser::correctLook()
{
    QTextCursor cursor(document());
    cursor.beginEditBlock();
    for (QTextBlock block = document()->begin(); block.isValid(); block = block.next()) {
        bool hasPicture = false;
        QVector<QPair<QTextCursor, QTextCharFormat>> letters;
        for (auto part = block.begin(); !part.atEnd(); ++part) {
            const QTextFragment fragment = part.fragment();
            hasPicture |= fragment.charFormat().isImageFormat();
            // The browser enlarges headings once more, whatever size they have.
            if (!fragment.charFormat().hasProperty(QTextFormat::FontSizeAdjustment) || fragment.charFormat().fontPointSize() <= 0)
                continue;
            cursor.setPosition(fragment.position());
            cursor.setPosition(fragment.position() + fragment.length(), QTextCursor::KeepAnchor);
            QTextCharFormat format = fragment.charFormat();
            format.clearProperty(QTextFormat::FontSizeAdjustment);
            letters.append({cursor, format});
        }
        for (auto &[place, format] : letters)
            place.setCharFormat(format);
        if (hasPicture) { // of whose height a percentage would be a gap
            QTextBlockFormat format = block.blockFormat();
            format.setLineHeight(0, QTextBlockFormat::SingleHeight);
            QTextCursor(block).setBlockFormat(format);
        }
    }
    cursor.endEditBlock();
}
