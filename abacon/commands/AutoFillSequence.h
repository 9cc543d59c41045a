// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <Value.h>

#include <QList>
#include <QStringList>
#include <QVector>

#include <vector>

namespace Orvanta::Abacon
{
class Cell;

/// What one source cell holds, and how that goes on.
class AutoFillSequenceEntry
{
public:
    enum class Kind {
        Plain = 0,
        Formula = 1,
        DayName = 2,
        ShortDayName = 3,
        MonthName = 4,
        ShortMonthName = 5,
        CustomListItem = 6,
        CountedText = 7, ///< with a number in it
    };

    /// A series of names.
    struct NameList {
        Kind kind;
        QStringList names;
        int heldWords = 0; ///< of the line of source cells
    };

    /// Of several lists that hold its text, the first counts.
    AutoFillSequenceEntry(const Cell &cell, const QVector<NameList> &lists);

    const Value &value() const { return m_value; }
    Kind kind() const { return m_kind; }

    /// The step to another entry. `*ok` is false when there is none.
    Value deltaTo(const AutoFillSequenceEntry &other, bool *ok) const;
    // After so many blocks, each one step further
    Value valueAfter(int block, const Value &delta) const { return advanced(block, delta); }
    Value valueBefore(int block, const Value &delta) const { return advanced(-block, delta); }

private:
    Value advanced(int steps, const Value &delta) const;
    void splitAtNumber(const QString &text);

    Value m_value;
    Kind m_kind = Kind::Plain;
    QStringList m_names; // the list that the text is in
    int m_place = 0;
    // Of a text with a number: what stands around it, and its digits
    QString m_before, m_digits, m_behind;
};

/// The source cells of one row or column.
class AutoFillSequence
{
public:
    explicit AutoFillSequence(const QVector<Cell> &line);

    int count() const { return int(m_entries.size()); }
    const AutoFillSequenceEntry &at(int index) const { return m_entries[index]; }

    /// The steps between entries that lie `length` apart; none unless they go on alike.
    QList<Value> deltasFor(int length) const;
    /// The steps of the shortest pattern that the entries repeat.
    QList<Value> findInterval() const;

private:
    std::vector<AutoFillSequenceEntry> m_entries;
};
}
