// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CodePage.h"

#include <QTextCodec>

QTextCodec *codecForCodePage(int codePage)
{
    static const struct {
        int codePage;
        const char *name;
        // clang-format off
    } names[] = {
        {874, "TIS-620"},     {932, "Shift_JIS"},   {936, "GB18030"},     {949, "EUC-KR"},        {950, "Big5"},
        {1200, "UTF-16LE"},   {10000, "macintosh"}, {32768, "macintosh"}, {32769, "windows-1252"}, {65001, "UTF-8"},
    };
    // clang-format on
    QByteArray name = (codePage >= 1250 && codePage <= 1258 ? "windows-" : "IBM") + QByteArray::number(codePage);
    for (const auto &entry : names) {
        if (entry.codePage == codePage)
            name = entry.name;
    }
    QTextCodec *codec = QTextCodec::codecForName(name);
    return codec ? codec : QTextCodec::codecForName("windows-1252");
}
