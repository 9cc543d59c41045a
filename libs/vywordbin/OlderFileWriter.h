// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "WordFileWriter.h"

namespace WordBin
{
/// Makes small files of Word 6 for tests. Property lists and tables have the old form.
struct OlderFileWriter {
    QByteArray text;
    QMap<Part, int> partLengths; ///< Without any, all is body.
    QVector<WordFileWriter::Stretch> characters; ///< What follows the last one has no properties.
    QVector<WordFileWriter::Stretch> paragraphs; ///< Beginning with the number of the style.
    QMap<Table, QByteArray> tables;
    QVector<QPair<int, QByteArray>> sections; ///< End and modifiers.
    QByteArray picture; ///< At `picturePlace`.
    quint16 charset = 0;
    quint16 identifier = 0xA5DC, flags = 0;

    static constexpr int picturePlace = 4096;

    QByteArray stream() const;
    QByteArray write() const;
};

/// A font's entry in their table, which begins with its own size.
QByteArray olderFont(const QByteArray &name, int charset);
}
