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

QTextCodec *codecForCharset(int charset)
{
    static const struct {
        int charset;
        const char *name;
        // clang-format off
    } names[] = {
        {2, "ISO-8859-1"},      {77, "macintosh"},      {128, "Shift_JIS"},     {129, "EUC-KR"},        {134, "GB18030"},
        {136, "Big5"},          {161, "windows-1253"},  {162, "windows-1254"},  {163, "windows-1258"},  {177, "windows-1255"},
        {178, "windows-1256"},  {186, "windows-1257"},  {204, "windows-1251"},  {222, "TIS-620"},       {238, "windows-1250"},
    };
    // clang-format on
    const char *name = "windows-1252";
    for (const auto &entry : names) {
        if (entry.charset == charset)
            name = entry.name;
    }
    QTextCodec *codec = QTextCodec::codecForName(name);
    return codec ? codec : QTextCodec::codecForName("windows-1252");
}
