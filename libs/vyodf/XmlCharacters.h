// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QChar>

#include <cstring>

/// How characters are written in XML. What XML 1.0 forbids is left out.
namespace XmlCharacters
{
/// No character takes more bytes than `&quot;`.
constexpr int longest = 6;

struct Escape {
    char text[7] = "";
    uchar length = 0;
};

/// What stands for each of the first 128 characters.
class Table
{
public:
    explicit constexpr Table(bool attribute)
    {
        for (int c = 0; c < 128; ++c) {
            if (c >= 0x20 || c == '\t' || c == '\n' || c == '\r') {
                escapes[c].text[0] = char(c);
                escapes[c].length = 1;
            }
        }
        set('&', "&amp;");
        set('<', "&lt;");
        set('>', "&gt;");
        set('\r', "&#13;");
        if (attribute) {
            set('"', "&quot;");
            set('\'', "&apos;");
            set('\t', "&#9;");
            set('\n', "&#10;");
        }
    }

    constexpr bool isPlain(uchar c) const { return c < 128 && escapes[c].length == 1; }

    Escape escapes[128];

private:
    constexpr void set(char c, const char *text)
    {
        Escape &escape = escapes[int(c)];
        escape.length = 0;
        while (text[escape.length]) {
            escape.text[escape.length] = text[escape.length];
            ++escape.length;
        }
    }
};

inline constexpr Table inText{false};
inline constexpr Table inAttribute{true};

/// Writes the next character as UTF-8 and moves on, past both halves of a pair.
inline char *append(char *to, const ushort *&from, const ushort *end, const Table &table)
{
    const ushort c = *from++;
    if (c < 0x80) {
        const Escape &escape = table.escapes[c];
        if (escape.length == 1) {
            *to = escape.text[0];
            return to + 1;
        }
        std::memcpy(to, escape.text, longest);
        return to + escape.length;
    }
    if (c < 0x800) {
        *to++ = char(0xc0 | c >> 6);
        *to++ = char(0x80 | (c & 0x3f));
        return to;
    }
    if (QChar::isHighSurrogate(c) && from < end && QChar::isLowSurrogate(*from)) {
        const uint pair = QChar::surrogateToUcs4(c, *from++);
        *to++ = char(0xf0 | pair >> 18);
        *to++ = char(0x80 | (pair >> 12 & 0x3f));
        *to++ = char(0x80 | (pair >> 6 & 0x3f));
        *to++ = char(0x80 | (pair & 0x3f));
        return to;
    }
    if (QChar::isSurrogate(c) || c >= 0xfffe)
        return to;
    *to++ = char(0xe0 | c >> 12);
    *to++ = char(0x80 | (c >> 6 & 0x3f));
    *to++ = char(0x80 | (c & 0x3f));
    return to;
}
}
