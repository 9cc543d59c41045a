// SPDX-License-Identifier: LGPL-2.0-or-later
#include "UprightLetters.h"

#include <QAbstractTextDocumentLayout>
#include <QFontMetricsF>
#include <QPainter>
#include <QTextCursor>
#include <QTextDocument>

namespace
{
// Lets a document that is painted turned by 90° show some of its letters upright. insertText()
// puts such a letter in as an inline object that carries it as a property; the layout then asks
// the registered handler how much room the object takes and has it drawn. The handler must be
// registered for the same object type that insertText() sets, so a document needs an
// UprightLetters of its own before it is laid out. Other letters go in as plain text and lie with
// the line.
constexpr int letterType = QTextFormat::UserObject + 1;
constexpr int letterProperty = QTextFormat::UserProperty + 1;
constexpr QChar comma(0x3001), fullStop(0x3002);

bool isUpright(QChar letter)
{
    switch (letter.script()) {
    case QChar::Script_Han:
    case QChar::Script_Hiragana:
    case QChar::Script_Katakana:
    case QChar::Script_Hangul:
    case QChar::Script_Bopomofo:
        return true;
    default:
        return letter == comma || letter == fullStop;
    }
}
}

UprightLetters::UprightLetters(QTextDocument *document)
    : QObject(document)
{
    document->documentLayout()->registerHandler(letterType, this);
}

void UprightLetters::insertText(QTextCursor &cursor, const QString &text, const QTextCharFormat &format)
{
    QString lying;
    for (const QChar letter : text) {
        if (!isUpright(letter)) {
            lying += letter;
            continue;
        }
        // What was gathered goes in before the letter, or the text would change its order: Latin,
        // Han, Latin becomes text, object, text.
        cursor.insertText(lying, format);
        lying.clear();
        QTextCharFormat upright = format;
        upright.setObjectType(letterType);
        upright.setProperty(letterProperty, QString(letter));
        upright.setVerticalAlignment(QTextCharFormat::AlignBaseline);
        cursor.insertText(QString(QChar::ObjectReplacementCharacter), upright);
    }
    cursor.insertText(lying, format);
}

QSizeF UprightLetters::intrinsicSize(QTextDocument *, int, const QTextFormat &format)
{
    const QFont font = format.toCharFormat().font();
    // pixelSize() is -1 for a font whose size was set in points, so the formats need a size in
    // pixels.
    return {qreal(font.pixelSize()), QFontMetricsF(font).height()};
}

void UprightLetters::drawObject(QPainter *painter, const QRectF &rect, QTextDocument *, int, const QTextFormat &format)
{
    const QString letter = format.stringProperty(letterProperty);
    QRectF square(0, 0, rect.width(), rect.width());
    square.moveCenter({0, 0});
    if (letter == comma || letter == fullStop) // at the other corner than in a level line
        square.translate(0.6 * rect.width(), -0.6 * rect.width());
    painter->save();
    painter->translate(rect.center());
    // Takes back the turn of the whole document, about the centre of the letter's place, which is
    // now the origin.
    painter->rotate(-90);
    painter->setFont(format.toCharFormat().font());
    painter->setPen(format.foreground().color());
    painter->drawText(square, Qt::AlignCenter | Qt::TextDontClip, letter);
    painter->restore();
}
