// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StringTables.h"

namespace WordBin
{
// Unpacks lists of strings and fonts whose items carry their own length in front, stopping at the
// end of the table even where the count promises more.
QStringList readStrings(const Bytes &table)
{
    constexpr quint16 wideMark = 0xFFFF;
    if (table.u16(0) != wideMark)
        return {};
    QStringList strings;
    const int extra = table.u16(4);
    int at = 6;
    for (int left = table.u16(2); left > 0 && at + 2 <= table.size(); --left) {
        const int length = table.u16(at);
        strings += table.text(at + 2, length);
        // With 3 characters and 4 extra bytes the next string starts 12 bytes on: 2 for the
        // length, 6 for the text, 4 for the extra.
        at += 2 + 2 * length + extra;
    }
    return strings;
}

QStringList readNames(const Bytes &table)
{
    QStringList names;
    for (int at = 0; at + 2 <= table.size(); at += 2 + 2 * table.u16(at))
        names += table.text(at + 2, table.u16(at));
    return names;
}

QVector<Word97::FFN> readFonts(const Bytes &table)
{
    constexpr int nameOffset = 39;
    QVector<Word97::FFN> fonts;
    int at = 4;
    for (int left = table.u16(0); left > 0 && at < table.size(); --left) {
        const int length = table.u8(at);
        const Bytes font = table.mid(at + 1, length);
        const QString name = font.text(nameOffset, length / 2);
        // `length / 2` is just an upper limit for the name, which ends at its first zero
        // character. Without one, `indexOf` gives -1 and `left` keeps it whole.
        fonts.append({name.left(name.indexOf(QChar(0))), quint8(font.u8(0) >> 4 & 7), font.u8(3)});
        at += 1 + length;
    }
    return fonts;
}
}
