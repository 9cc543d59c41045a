// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MobiTextCompressor.h"

#include <algorithm>

namespace
{
// Cuts the text into records and packs each without a look at the others. At each position a blank
// with a letter comes first, as one byte, then a counted run of bytes that would read as codes,
// then a repeat of earlier text as two bytes. What fits none of these is copied as it stands.
constexpr int window = 2046;
constexpr int longestMatch = 10;
constexpr int shortestMatch = 3;
constexpr int longestRun = 8;

/// Bytes that would read as codes stand behind their number.
bool needsEscape(char byte)
{
    return static_cast<signed char>(byte) < 9;
}

bool isAsciiLetter(char byte)
{
    return (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z');
}

/// How far the text at `position` equals the one at `earlier`, which must not run into it.
int matchLength(const char *text, int size, int earlier, int position)
{
    const int end = std::min({longestMatch, size - position, position - earlier});
    int length = 1;
    // Bytes that need an escape end a match, because a match of only two is copied as it stands.
    while (length < end && text[earlier + length] == text[position + length] && !needsEscape(text[position + length]))
        ++length;
    return length;
}

QByteArray compressRecord(const char *text, int size)
{
    QByteArray packed;
    int position = 0;
    while (position < size) {
        const char *current = text + position;
        if (*current == ' ' && position + 1 < size && isAsciiLetter(current[1])) {
            // Letters have the high bit clear, so these bytes lie above 0xC0, out of the range of
            // repeats.
            packed += char(current[1] ^ 0x80);
            position += 2;
        } else if (needsEscape(*current)) {
            const char *last = current + std::min(longestRun, size - position);
            const int count = int(std::find_if_not(current, last, needsEscape) - current);
            packed += char(count);
            packed.append(current, count);
            position += count;
        } else {
            // The oldest place that starts alike is the only one tried.
            const char *earlier = std::find(text + std::max(0, position - window), current, *current);
            const int length = earlier == current ? 1 : matchLength(text, size, int(earlier - text), position);
            if (length < shortestMatch) {
                packed.append(current, length);
            } else {
                // Distance 2046 and length 10 give 0xBFF7, so the first byte stays below 0xC0. The
                // second abc in abcabc, three bytes behind the first, becomes 0x8018.
                const int code = 0x8000 + int(current - earlier) * 8 + length - shortestMatch;
                packed += char(code >> 8);
                packed += char(code);
            }
            position += length;
        }
    }
    return packed;
}
}

QVector<QByteArray> MobiTextCompressor::compress(const QByteArray &text)
{
    QVector<QByteArray> records;
    for (int start = 0; start < text.size(); start += recordSize)
        records.append(compressRecord(text.constData() + start, std::min(recordSize, text.size() - start)));
    return records;
}
