// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QObject>
#include <QTextObjectInterface>

class QTextCursor;

/// In lines that run downwards, letters of East Asian scripts stand upright; all others lie on their side.
class UprightLetters : public QObject, public QTextObjectInterface
{
    Q_OBJECT
    Q_INTERFACES(QTextObjectInterface)
public:
    /// For a document that is painted turned by 90°.
    explicit UprightLetters(QTextDocument *document);
    static void insertText(QTextCursor &cursor, const QString &text, const QTextCharFormat &format);

    QSizeF intrinsicSize(QTextDocument *document, int position, const QTextFormat &format) override;
    void drawObject(QPainter *painter, const QRectF &rect, QTextDocument *document, int position, const QTextFormat &format) override;
};
