// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StyleTable.h"

#include <algorithm>
#include <QVarLengthArray>

namespace WordBin
{
namespace
{
// Turns the stored style table into entries with complete paragraph and character states. The
// constructor takes the defaults from the header, reads the entries, mends their bases and then
// resolves them, bases first, since `resolve` copies the state of the base. Entries keep their own
// modifiers too, because `applyCharacterStyle` puts a character style on top of a state that is
// already there instead of replacing it.
constexpr int oldFixedSize = 10;
constexpr int mostStyles = 4095, deepestBase = 16;

/// Without the aliases that follow it. Tables of contents are known by one spelling, whatever the program that wrote the file made of it.
QString styleName(const QString &stored, int sti)
{
    constexpr int firstContents = 19, lastContents = 27;
    // 19 becomes "TOC 1" and 27 "TOC 9". Elsewhere "Heading 1,h1" is cut to "Heading 1".
    if (sti >= firstContents && sti <= lastContents)
        return QStringLiteral("TOC %1").arg(sti - firstContents + 1);
    return stored.section(QLatin1Char(','), 0, 0);
}

/// Hands out the property lists of a style one by one; each starts at an even place.
Bytes takeList(const Bytes &style, int &at)
{
    // After a list of 5 bytes that began at 8, `at` is 15 and the next one starts at 16.
    at += at & 1;
    const int length = style.u16(at);
    const Bytes list = style.mid(at + 2, length);
    at += 2 + length;
    return list;
}
}

StyleTable::StyleTable(const WordFile &file, const ListTable &lists)
{
    const Bytes table = file.table(Table::Styles);
    const Bytes header = table.mid(2, table.u16(0));
    m_default.type = Style::Paragraph;
    m_default.characters.ftcAscii = header.u16(12);
    m_default.characters.ftcFE = header.u16(14);
    m_default.characters.ftcBi = header.u16(18);

    const int fixedSize = std::max<int>(header.u16(2), oldFixedSize);
    int at = 2 + table.u16(0);
    // With at most 4095 entries the highest index is 4094, so `noBase` can't hit a real style.
    for (int left = std::min<int>(header.u16(0), mostStyles); left > 0 && at + 2 <= table.size(); --left) {
        const int length = table.u16(at);
        // Gaps are stored as null, as the index in the list is the number by which styles are
        // named.
        m_entries.push_back(readEntry(table.mid(at + 2, length), fixedSize));
        at += 2 + length + (length & 1);
    }

    for (const std::unique_ptr<Entry> &style : m_entries) { // one that rests on a character style means the usual one
        const Entry *base = style ? entry(style->base) : nullptr;
        // The first style can't fall back on itself, so it goes without a base.
        if (base && style->type == Style::Paragraph && base->type != Style::Paragraph)
            style->base = style == m_entries.front() ? Style::noBase : 0;
    }

    // A base has to be complete before those that rest on it: each chain is worked off from its end.
    std::vector<bool> reached(m_entries.size());
    std::vector<int> chain;
    for (int i = 0; i < size(); ++i) {
        int istd = i;
        // If 5 rests on 3 and 3 on 0, the chain is 5, 3, 0 and is resolved from 0 upwards. It
        // stops early at a style from an earlier chain, which is complete by then.
        for (; entry(istd) && !reached[std::size_t(istd)]; istd = entry(istd)->base) {
            reached[std::size_t(istd)] = true;
            chain.push_back(istd);
        }
        if (std::find(chain.begin(), chain.end(), istd) != chain.end()) // damaged: it rests on itself
            m_entries[std::size_t(chain.back())]->base = Style::noBase;
        for (; !chain.empty(); chain.pop_back())
            resolve(chain.back(), file.data(), lists);
    }
}

std::unique_ptr<StyleTable::Entry> StyleTable::readEntry(const Bytes &stored, int fixedSize) const
{
    if (stored.size() < oldFixedSize)
        return nullptr;
    auto entry = std::make_unique<Entry>();
    entry->sti = stored.u16(0) & 0xFFF;
    entry->type = stored.u16(2) & 0xF;
    // The base shares its number with the type: 0x0031 is type 1 resting on style 3.
    entry->base = stored.u16(2) >> 4;
    entry->next = stored.u16(4) >> 4;

    const int nameLength = stored.u16(fixedSize);
    entry->name = styleName(stored.text(fixedSize + 2, nameLength), entry->sti);

    // Skips the length, the name and the two bytes behind it: 10 fixed bytes and 6 characters lead
    // to 26.
    int at = fixedSize + 2 + 2 * nameLength + 2;
    if (entry->type == Style::Paragraph)
        entry->paragraphModifiers = takeList(stored, at).mid(2); // its own number is in front
    // In paragraph styles this list follows the other one, so the two calls can't change places.
    if (entry->type == Style::Paragraph || entry->type == Style::Character)
        entry->characterModifiers = takeList(stored, at);
    return entry;
}

void StyleTable::resolve(int istd, const Bytes &data, const ListTable &lists)
{
    Entry &style = *m_entries[std::size_t(istd)];
    const Entry *base = entry(style.base);
    // A base of another type passes nothing on; the defaults of the document take its place.
    const Entry &inherited = base && base->type == style.type ? *base : m_default;

    style.paragraph = inherited.paragraph;
    // The copy brought the number of the base with it.
    style.paragraph.istd = quint16(istd);
    applyParagraphModifiers(style.paragraph, style.paragraphModifiers, data, lists);

    style.characters = inherited.characters;
    applyCharacterModifiers(style.characters, style.characterModifiers, inherited.characters);
}

const StyleTable::Entry *StyleTable::entry(int istd) const
{
    return istd >= 0 && istd < size() ? m_entries[std::size_t(istd)].get() : nullptr;
}

const StyleTable::Entry &StyleTable::paragraphStyle(int istd) const
{
    const Entry *found = entry(istd);
    return found && found->type == Style::Paragraph ? *found : m_default;
}

void StyleTable::applyCharacterStyle(CharacterState &state, int istd, const CharacterState &style) const
{
    QVarLengthArray<const Entry *, 8> chain;
    const Entry *next = entry(istd);
    // Of a longer chain the bases furthest away are left out.
    while (next && next->type == Style::Character && chain.size() < deepestBase) {
        chain += next;
        next = entry(next->base);
    }
    // Runs from the base to the style itself, so that the style has the last word.
    for (int i = chain.size() - 1; i >= 0; --i)
        applyCharacterModifiers(state, chain[i]->characterModifiers, style, Switches::Toggling);
    if (!chain.isEmpty())
        state.istd = quint16(istd);
}
}
