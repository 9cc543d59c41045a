// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <vector>
#include "Properties.h"
#include "StyleSheet.h"
#include "WordFile.h"

namespace WordBin
{
/// The stored style sheet: each style with its own modifiers and with all that comes of them and its bases.
class StyleTable
{
public:
    StyleTable(const WordFile &file, const ListTable &lists);

    struct Entry {
        QString name;
        quint16 sti = 0;
        int type = 0;
        quint16 base = Style::noBase;
        quint16 next = 0;
        Bytes paragraphModifiers;
        Bytes characterModifiers;
        ParagraphState paragraph;
        CharacterState characters;
    };
    int size() const { return int(m_entries.size()); }
    /// Null for gaps and beyond the end.
    const Entry *entry(int istd) const;
    /// The paragraph style `istd`, or what paragraphs without one look like.
    const Entry &paragraphStyle(int istd) const;

    /// Lays the character style `istd` over a run in a paragraph of `style`.
    void applyCharacterStyle(CharacterState &state, int istd, const CharacterState &style) const;

private:
    std::unique_ptr<Entry> readEntry(const Bytes &stored, int fixedSize) const;
    void resolve(int istd, const Bytes &data, const ListTable &lists);

    std::vector<std::unique_ptr<Entry>> m_entries;
    Entry m_default;
};
}
