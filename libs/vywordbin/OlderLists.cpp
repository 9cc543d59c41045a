// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OlderLists.h"

#include "OlderModifiers.h"

namespace WordBin
{
namespace
{
constexpr quint8 lastHeading = 9, bullet = 11; // kinds; those from 1 on are the levels of headings
constexpr quint8 bulletFormat = 23, noFormat = 255;

/// A level without properties of paragraphs.
QByteArray storedLevel(int start, quint8 format, quint8 alignment, quint8 follow, const QByteArray &characters, const QString &text)
{
    constexpr int headSize = 28;
    QByteArray level = storedNumber(quint32(start), 4) + char(format) + char(alignment);
    // Only six bytes exist up to here. Filling the head with zeros first makes the places 15 and
    // 24 valid and leaves all other fields at 0.
    level = level.leftJustified(headSize, '\0');
    level[15] = char(follow);
    level[24] = char(characters.size());
    return level + characters + storedText(text);
}
}

// Translates one description: 20 bytes of head, then the text before the number and the text after
// it, both in the code page of the font. The look becomes modifiers of characters, the texts
// become one pattern.
QByteArray OlderLists::level(const Bytes &description, quint8 kind) const
{
    enum Flag {
        WithNumbersAbove = 0x04,
        Hanging = 0x08,
        SetsBold = 0x10,
        SetsItalic = 0x20,
        Bold = 0x08, // those in the second byte
        Italic = 0x10,
    };
    constexpr int textAt = 20;
    constexpr quint8 tabFollows = 0, spaceFollows = 1;
    const quint8 flags = description.u8(3), otherFlags = description.u8(4);
    const int before = description.u8(1), after = description.u8(2), font = description.u16(6);

    QByteArray characters;
    // Without the `Sets` flag nothing is written, so the level leaves the property alone. With it,
    // a cleared `Bold` is written as 0, which turns bold off.
    if (flags & SetsBold)
        characters += storedNumber(0x0835, 2) + char(otherFlags & Bold ? 1 : 0);
    if (flags & SetsItalic)
        characters += storedNumber(0x0836, 2) + char(otherFlags & Italic ? 1 : 0);
    if (const quint8 color = description.u8(5) >> 3)
        characters += storedNumber(0x2A42, 2) + char(color);
    if (const quint16 size = description.u16(8))
        characters += storedNumber(0x4A43, 2) + storedNumber(size, 2);
    if (kind == bullet)
        characters += storedNumber(0x4A4F, 2) + storedNumber(quint32(font), 2);

    QString text = m_decoded(description.mid(textAt, before).bytes(), font);
    if (kind != bullet) {
        // In the pattern a character with the code of a level stands for that level's number. Kind
        // 2 with flag 4 and the texts `<` and `>` gives `<`, 0, a full stop, 1, `>`. Without the
        // flag the loop starts at `own` and adds nothing.
        const int own = kind <= lastHeading ? kind - 1 : 0;
        for (int above = flags & WithNumbersAbove ? 0 : own; above < own; ++above)
            text += QChar(above) + QLatin1Char('.');
        text += QChar(own);
        text += m_decoded(description.mid(textAt + before, after).bytes(), font);
    }
    return storedLevel(description.u16(10), kind == bullet ? bulletFormat : description.u8(0), flags & 3, flags & Hanging ? tabFollows : spaceFollows, characters, text);
}

int OlderLists::numberOf(quint8 kind, const Bytes &description)
{
    const auto add = [this] {
        m_lists.emplace_back();
        return int(m_lists.size());
    };
    // Numbers of lists count from 1, so 0 means that there is none yet, also for a bullet the hash
    // has just inserted. The reference lets the new number be stored where it was looked up; `add`
    // only changes `m_lists`.
    int &number = kind <= lastHeading ? m_headings : kind == bullet ? m_bullets[description.bytes()]
                                                                    : m_numbers;
    if (number == 0)
        number = add();
    // The first paragraph on a level decides its look. Later descriptions for the same level of
    // the list are not read.
    QByteArray &level = m_lists[std::size_t(number - 1)][kind <= lastHeading ? kind - 1 : 0];
    if (level.isEmpty())
        level = this->level(description, kind);
    return number;
}

QByteArray OlderLists::next(quint8 kind, const Bytes &description)
{
    constexpr quint16 mostLists = 2000;
    constexpr quint16 listLevel = 0x260A, listNumber = 0x460B;
    // Such a paragraph also ends the current run of numbers. Bullets and headings in between do
    // not, so numbers continue behind them.
    if (kind == 0 || kind > bullet || description.isEmpty() || m_lists.size() >= mostLists) {
        m_numbers = 0; // the next numbers begin anew
        return {};
    }
    // Kind 2 in list 1 yields the bytes 0A 26 01 and 0B 46 01 00: level 1, counted from 0, and
    // list 1.
    const int number = numberOf(kind, description);
    return storedNumber(listLevel, 2) + char(kind <= lastHeading ? kind - 1 : 0) + storedNumber(listNumber, 2) + storedNumber(quint32(number), 2);
}

QByteArray OlderLists::table() const
{
    constexpr int listSize = 28;
    QByteArray table = storedNumber(quint32(m_lists.size()), 2);
    for (std::size_t i = 0; i < m_lists.size(); ++i)
        table += storedNumber(quint32(i + 1), 4) + QByteArray(listSize - 4, 0);
    return table;
}

QByteArray OlderLists::levels() const
{
    QByteArray levels;
    for (const List &list : m_lists) {
        // Levels carry no number of their own and are told apart by their order alone, so each
        // list has to write all nine, unused ones as fillers.
        for (const QByteArray &level : list)
            levels += level.isEmpty() ? storedLevel(1, noFormat, 0, 0, {}, {}) : level;
    }
    return levels;
}

QByteArray OlderLists::overrides() const
{
    constexpr int overrideSize = 16;
    QByteArray table = storedNumber(quint32(m_lists.size()), 4);
    // Entry i + 1 refers to the list with the same number in `table`, which is why `next` can use
    // one number for both.
    for (std::size_t i = 0; i < m_lists.size(); ++i)
        table += storedNumber(quint32(i + 1), 4) + QByteArray(overrideSize - 4, 0);
    return table + QByteArray(4 * int(m_lists.size()), 0);
}
}
