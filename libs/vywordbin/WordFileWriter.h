// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QMap>
#include <QString>
#include <QVector>
#include "WordFile.h"

namespace WordBin
{
/// Makes small Word files for tests: text in pieces, with property lists for stretches of it.
struct WordFileWriter {
    struct Stretch {
        int length; ///< In characters.
        QByteArray modifiers;
    };
    struct Piece {
        int length;
        bool wide;
        quint16 modifier = 0;
    };

    QString text;
    QMap<Part, int> partLengths; ///< Without any, all is body.
    QVector<Piece> pieces; ///< Without any, one of 8-bit text. They are stored in reverse.
    QVector<Stretch> characters; ///< What follows the last one has no properties.
    QVector<Stretch> paragraphs; ///< Beginning with the number of the style.
    QMap<Table, QByteArray> tables;
    QByteArray behindLists; ///< Levels stand behind the table of lists, outside its length.
    QVector<QPair<int, QByteArray>> sections; ///< End and modifiers.
    QByteArray data;
    quint16 version = 0xC1;
    quint16 flags = 0;

    QByteArray write() const;
};

QByteArray number(quint32 value, int size);
/// A modifier with an operand of the size that its code says.
QByteArray modifier(quint16 code, quint32 value);
/// One whose operand tells its own length.
QByteArray modifier(quint16 code, const QByteArray &operand);
QByteArray plc(const QVector<int> &positions, const QVector<QByteArray> &records = {});
/// Puts the modifiers of each section behind the stream, and returns the table of their places.
QByteArray writeSections(const QVector<QPair<int, QByteArray>> &sections, QByteArray &stream);
/// A style's entry in the style sheet; the paragraph list without its number.
struct TestStyle {
    QString name;
    int sti, type, base;
    QByteArray paragraph, characters;
};
QByteArray styleSheet(const QVector<TestStyle> &styles);
QByteArray strings(const QStringList &strings);
}
