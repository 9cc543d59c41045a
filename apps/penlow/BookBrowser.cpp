// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookBrowser.h"

#include "BookDocument.h"

#include <PaperColors.h>
#include <QRegularExpression>
#include <QTextBlock>
#include <QTextTable>
#include <VyUnit.h>

namespace
{
/// The browser reads sizes of letters in points, and all other lengths in pixels only.
QString inPixels(const QString &css)
{
    // The second look behind keeps a match from beginning inside a word or number: in
    // "font-size:12pt" the first one refuses "12pt", and without the second "2pt" would still be
    // found.
    static const QRegularExpression length("(?<!font-size:)(?<![\\w.-])(-?[\\d.]+)(pt|in|cm|mm)\\b");
    QString result;
    int end = 0;
    for (auto found = length.globalMatch(css); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        // parseValue gives points, 72 to the inch, and the browser counts 96 pixels: "1in" becomes
        // 72, then "96.00px".
        const double pixels = VyUnit::parseValue(match.captured()) * 96 / 72;
        result += css.mid(end, match.capturedStart() - end) + QString::number(pixels, 'f', 2) + "px";
        end = match.capturedEnd();
    }
    return result + css.mid(end);
}

/// The browser reads directions in no style, only where an element has them as an attribute.
QString withDirections(const QString &html)
{
    if (!html.contains("direction:rtl") && !html.contains("direction: rtl"))
        return html;
    // The first finds style rules by the name before their brace, so ".R{direction:rtl}" gives "R"
    // and "rtl". The second finds start tags, with their class or a direction in their own style
    // if there is one.
    static const QRegularExpression rule("([\\w-]+)\\{[^}]*\\bdirection:(ltr|rtl)"),
        element("<(\\w+)(?:[^>]*?\\s(?:class=\"([\\w-]+)\"|style=\"[^\"]*\\bdirection: (rtl)))?");
    // Rules are read ahead of this place, elements from it on.
    const int body = html.indexOf("<body");
    QHash<QString, QString> directions; // by the names of classes and elements
    for (auto found = rule.globalMatch(html.left(body)); found.hasNext();) {
        const QRegularExpressionMatch style = found.next();
        directions.insert(style.captured(1), style.captured(2));
    }
    QString result;
    int end = 0;
    for (auto found = element.globalMatch(html, body); found.hasNext();) {
        const QRegularExpressionMatch start = found.next();
        // An element's own style wins; then its class is looked up, or the name of the element if
        // it has no class.
        const QString own = start.captured(3), name = start.captured(start.captured(2).isEmpty() ? 1 : 2);
        const QString direction = own.isEmpty() ? directions.value(name) : own;
        if (direction.isEmpty())
            continue;
        // The attribute goes right behind the element's name: <p class="R"> becomes <p dir="rtl"
        // class="R">.
        result += html.mid(end, start.capturedEnd(1) - end) + " dir=\"" + direction + '"';
        end = start.capturedEnd(1);
    }
    return result + html.mid(end);
}
}

BookBrowser::BookBrowser(const BookDocument &document, QWidget *parent)
    : QTextBrowser(parent)
    , m_document(document)
{
    setPalette(paperColors()); // for which the author has chosen all others
    setOpenExternalLinks(true);
    // Connected before setSource, so that the first page is corrected as well. By then
    // loadResource has filled m_tabs, which correctLook needs.
    connect(this, &QTextBrowser::sourceChanged, this, &BookBrowser::correctLook);
    setSource(BookDocument::webPage());
}

QVariant BookBrowser::loadResource(int type, const QUrl &name)
{
    // Pictures and style sheets go out as they are; only pages are rewritten below.
    const QByteArray data = m_document.webFile(name.path());
    if (type != QTextDocument::HtmlResource)
        return data;
    QString html = withDirections(QString::fromUtf8(data));
    // Taken while the lengths still have their own units, before inPixels changes them. Each page
    // that is loaded replaces the tabs of the one before, which appendNotes has to allow for.
    m_tabs = PageTabs(html);
    const int body = html.indexOf("<body");
    // Only the styles ahead of the body are converted; a "5cm" that the author wrote in the text
    // must stay.
    html = inPixels(html.left(body)) + html.mid(body);
    static const QRegularExpression transparent("background-color:\\s*transparent;?"); // would take its colour from the cell behind
    html.remove(transparent);
    html.replace("<table ", "<table width=\"100%\" "); // which the browser reads in no style
    static const QRegularExpression headCell("(</?)th\\b"); // always centred
    html.replace(headCell, "\\1td");
    static const QRegularExpression empty("(<p\\b[^>]*>(?:<(span|a)\\b[^>]*></\\2>)*)</p>"); // would be no line at all
    // <p class="P"></p> becomes <p class="P">&nbsp;</p>; empty spans and anchors inside do not
    // count as content.
    return html.replace(empty, "\\1&nbsp;</p>");
}

void BookBrowser::resizeEvent(QResizeEvent *event)
{
    QTextBrowser::resizeEvent(event);
    // The room between the margins has changed, and tabs at the right edge must follow it.
    PageTabs::moveEdge(*document(), viewport()->width() - 2 * document()->documentMargin());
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
    // loadResource is about to overwrite m_tabs with those of the notes. The text's tabs are put
    // aside and the notes' appended, in the order of the document. A second call would add the
    // notes once more.
    PageTabs tabs = m_tabs;
    end.insertHtml(loadResource(QTextDocument::HtmlResource, QUrl(notes)).toString());
    tabs.append(m_tabs);
    m_tabs = tabs;
    correctLook();
}

void BookBrowser::correctLook()
{
    QTextCursor cursor(document());
    cursor.beginEditBlock();
    for (QTextBlock block = document()->begin(); block.isValid(); block = block.next()) {
        bool hasPicture = false;
        // Changes are collected first and made after the loops: a new format can split or join
        // fragments, which would upset the iterator.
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
        for (int tab = block.text().indexOf('\t'); tab >= 0; tab = block.text().indexOf('\t', tab + 1)) { // links are underlined, but not the way to the next column
            cursor.setPosition(block.position() + tab);
            cursor.setPosition(block.position() + tab + 1, QTextCursor::KeepAnchor);
            // charFormat describes the character before the cursor's position, so the selection
            // has to end just behind the tab.
            QTextCharFormat format = cursor.charFormat();
            format.setFontUnderline(format.fontUnderline() && !format.isAnchor());
            letters.append({cursor, format});
        }
        for (auto &[place, format] : letters)
            place.setCharFormat(format);
        QTextBlockFormat aligned = block.blockFormat();
        if (aligned.layoutDirection() == Qt::RightToLeft && aligned.hasProperty(QTextFormat::BlockAlignment)) { // "left" would be at the right
            aligned.setAlignment(aligned.alignment() | Qt::AlignAbsolute);
            QTextCursor(block).setBlockFormat(aligned);
        }
        if (hasPicture) { // of whose height a percentage would be a gap
            // Read from the block again, so that an alignment set just above is kept.
            QTextBlockFormat format = block.blockFormat();
            format.setLineHeight(0, QTextBlockFormat::SingleHeight);
            QTextCursor(block).setBlockFormat(format);
        }
    }
    m_tabs.applyTo(*document());
    cursor.endEditBlock();
    // A page can come without any change of size, so the edge is set here as well as in
    // resizeEvent.
    PageTabs::moveEdge(*document(), viewport()->width() - 2 * document()->documentMargin());
}
