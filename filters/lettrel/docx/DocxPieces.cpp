// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxPieces.h"

#include <QRegularExpression>
#include <QStringList>

// Cuts a paragraph's markup at its break marks into pieces that are well-formed by themselves, and
// tells which pieces show nothing.
bool DocxPiece::isBlank() const
{
    // Text at the start or behind a tag counts as shown, and so does a start tag that is not
    // listed, such as that of an image.
    static const QRegularExpression shown("(^|>)[^<]|<(?!/|text:(span|a|soft-page-break|bookmark-start|bookmark-end)\\b)");
    return !markup.contains(shown);
}

QVector<DocxPiece> DocxPiece::split(const QString &markup)
{
    QVector<DocxPiece> pieces{DocxPiece()};
    QStringList open; // start tags
    for (int at = 0; at < markup.size();) {
        const int tag = markup.indexOf('<', at), end = markup.indexOf('>', tag) + 1;
        if (tag < 0 || end == 0) {
            pieces.last().markup += markup.midRef(at);
            break;
        }
        pieces.last().markup += markup.midRef(at, tag - at);
        const QString element = markup.mid(tag, end - tag);
        at = end;
        if (element == mark("page") || element == mark("column")) {
            // Closes from the inside out. The next piece begins with the same start tags, so the
            // list stays as it is: a span around "a", a page mark and "b" becomes two whole spans,
            // the second with breakBefore "page".
            for (auto start = open.crbegin(); start != open.crend(); ++start)
                pieces.last().markup += "</" + start->mid(1).section(' ', 0, 0).remove('>') + '>';
            pieces.append({open.join(QString()), element.mid(1, element.size() - 3)});
            continue;
        }
        pieces.last().markup += element;
        // Relies on well-nested markup, where an end tag belongs to the last start tag in the
        // list.
        if (element.startsWith("</"))
            open.removeLast();
        else if (!element.endsWith("/>"))
            open << element;
    }
    // A mark at the edge of a span leaves a span without content in one of the pieces.
    static const QRegularExpression emptySpan("<text:span [^>]*></text:span>");
    for (DocxPiece &piece : pieces)
        piece.markup.remove(emptySpan);
    return pieces;
}
