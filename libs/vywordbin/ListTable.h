// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <vector>
#include "WordFile.h"

namespace WordBin
{
/// The document's lists, found by the numbers (from 1) that paragraphs use.
class ListTable
{
public:
    struct Level {
        qint32 startAt = 0;
        quint8 nfc = 0;
        quint8 jc = 0;
        quint8 follow = 0;
        bool isLegal = false;
        int restartsAfter = -1;
        Bytes paragraphModifiers;
        Bytes characterModifiers;
        Bytes text; ///< Its length in front.
    };

    explicit ListTable(const WordFile &file);

    bool contains(int number) const { return level(number, 0) != nullptr; }
    /// The identity under which its paragraphs are counted on; never 0.
    qint32 listId(int number) const { return m_references[std::size_t(number - 1)].id; }
    qint32 startAt(int number, int level) const;
    bool startsAnew(int number, int level) const;
    /// Null for an unknown list.
    const Level *level(int number, int level) const;
    Bytes paragraphModifiers(int number, int level) const;

private:
    struct List {
        std::size_t firstLevel;
        int levelCount;
    };
    struct Override {
        qint32 startAt;
        qint32 ownLevel;
        quint8 level;
        bool newStart;
    }; // ownLevel -1: the list's
    struct Reference {
        qint32 id, lsid;
        std::size_t firstOverride;
        int overrideCount;
    };

    void readLists(const Bytes &table, const Bytes &levels);
    void readReferences(const Bytes &table);
    void giveIds();
    int readLevel(const Bytes &stored);
    const Override *findOverride(int number, int level) const;

    QHash<qint32, List> m_lists;
    std::vector<Level> m_levels;
    std::vector<Reference> m_references;
    std::vector<Override> m_overrides;
};
}
