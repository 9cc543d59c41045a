// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "LineRun.h"

#include <algorithm>
#include <vector>

namespace Orvanta::Abacon
{
/**
 * A value for each of the keys 1 to `last`, kept as runs of equal neighbours.
 *
 * A search takes the logarithm of the number of runs; setting keys in ascending
 * order, as loaders do, only ever touches the end.
 */
template<typename T>
class RunMap
{
public:
    struct Run {
        int first;
        int last;
        T value;
    };

    RunMap(int last, T initial)
        : m_last(last), m_initial(initial), m_starts{{1, initial}} { }

    /// The run that holds the key; for a key outside, one of its own with the initial value.
    Run run(int key) const
    {
        if (key < 1 || key > m_last)
            return {key, key, m_initial};
        const auto next = after(key);
        return {(next - 1)->first, next == m_starts.end() ? m_last : next->first - 1, (next - 1)->value};
    }
    T value(int key) const { return run(key).value; }
    int runCount() const { return int(m_starts.size()); }
    bool operator==(const RunMap &other) const { return m_last == other.m_last && m_starts == other.m_starts; }

    void set(int first, int last, T value);
    // Many values cost as much as a single one.
    void set(const std::vector<Run> &runs); ///< in ascending order, none on top of another; all other keys keep their values
    void set(int first, const std::vector<T> &values); ///< one for each key from `first` on
    /// The new keys get `value`; those pushed beyond the end are lost.
    void insert(int key, int count, T value);
    /// In several places, which lie there afterwards. New keys get the value of the one before them; those at 1 get `atStart`.
    void insert(const ClosedGaps &keys, T atStart);
    /// The keys behind move up; the initial value fills the end.
    void remove(int key, int count);
    void remove(const ClosedGaps &keys); ///< in several places

private:
    struct Start {
        int first;
        T value;
        bool operator==(const Start &other) const { return first == other.first && value == other.value; }
    };
    using Starts = std::vector<Start>;

    typename Starts::const_iterator after(int key) const
    {
        return std::upper_bound(m_starts.begin(), m_starts.end(), key, [](int key, const Start &start) { return key < start.first; });
    }
    void mergeEqual();

    int m_last;
    T m_initial;
    Starts m_starts; // never empty; the first starts at 1; neighbours differ
};

template<typename T>
void RunMap<T>::set(int first, int last, T value)
{
    first = std::max(first, 1);
    last = std::min(last, m_last);
    if (last < first)
        return;

    const Run before = run(first);
    const Run behind = run(last);
    if (before.first == behind.first && before.value == value)
        return;

    // What replaces the starts within first … last + 1; a start equal to its predecessor is left out.
    Start added[2];
    int count = 0;
    if (first == 1 || run(first - 1).value != value)
        added[count++] = {first, value};
    if (last < m_last) {
        const T next = run(last + 1).value;
        if (next != value)
            added[count++] = {last + 1, next};
    }
    auto from = m_starts.begin() + (after(first - 1) - m_starts.cbegin());
    const auto to = m_starts.begin() + (after(last + 1) - m_starts.cbegin());
    int copied = 0;
    while (copied < count && from != to)
        *from++ = added[copied++];
    if (copied < count)
        m_starts.insert(from, added + copied, added + count);
    else
        m_starts.erase(from, to);
}

template<typename T>
void RunMap<T>::set(int first, const std::vector<T> &values)
{
    std::vector<Run> runs;
    for (int key = std::max(first, 1), end = std::min(first + int(values.size()), m_last + 1); key < end; ++key) {
        const T value = values[std::size_t(key - first)];
        if (runs.empty() || runs.back().value != value)
            runs.push_back({key, key, value});
        runs.back().last = key;
    }
    set(runs);
}

template<typename T>
void RunMap<T>::set(const std::vector<Run> &runs)
{
    Starts changed;
    changed.reserve(m_starts.size() + 2 * runs.size());
    auto former = m_starts.cbegin();
    T value = m_initial; // of the former run at the place where we are
    for (const Run &run : runs) {
        for (; former != m_starts.cend() && former->first < run.first; ++former)
            changed.push_back({former->first, value = former->value});
        if (!changed.empty() && changed.back().first == run.first)
            changed.pop_back();
        changed.push_back({run.first, run.value});
        for (; former != m_starts.cend() && former->first <= run.last + 1; ++former)
            value = former->value;
        if (run.last < m_last)
            changed.push_back({run.last + 1, value});
    }
    changed.insert(changed.end(), former, m_starts.cend());
    m_starts = std::move(changed);
    mergeEqual();
}

template<typename T>
void RunMap<T>::insert(int key, int count, T value)
{
    if (key < 1 || key > m_last || count < 1)
        return;
    count = std::min(count, m_last - key + 1);
    const T atKey = run(key).value;
    Starts moved;
    moved.reserve(m_starts.size() + 2);
    for (const Start &start : m_starts) {
        if (start.first < key)
            moved.push_back(start);
    }
    moved.push_back({key, value});
    if (key + count <= m_last)
        moved.push_back({key + count, atKey});
    for (const Start &start : m_starts) {
        if (start.first > key && start.first + count <= m_last)
            moved.push_back({start.first + count, start.value});
    }
    m_starts = std::move(moved);
    mergeEqual();
}

template<typename T>
void RunMap<T>::insert(const ClosedGaps &keys, T atStart)
{
    Starts moved{{1, atStart}};
    moved.reserve(m_starts.size() + 1);
    for (const Start &start : m_starts) {
        const int first = keys.afterReturn(start.first);
        if (first == 1)
            moved.clear();
        if (first <= m_last)
            moved.push_back({first, start.value});
    }
    m_starts = std::move(moved);
    mergeEqual();
}

template<typename T>
void RunMap<T>::remove(int key, int count)
{
    if (key < 1 || key > m_last || count < 1)
        return;
    count = std::min(count, m_last - key + 1);
    Starts moved;
    moved.reserve(m_starts.size() + 2);
    for (const Start &start : m_starts) {
        if (start.first < key)
            moved.push_back(start);
    }
    if (key + count <= m_last)
        moved.push_back({key, run(key + count).value});
    for (const Start &start : m_starts) {
        if (start.first > key + count)
            moved.push_back({start.first - count, start.value});
    }
    moved.push_back({m_last - count + 1, m_initial});
    m_starts = std::move(moved);
    mergeEqual();
}

template<typename T>
void RunMap<T>::remove(const ClosedGaps &keys)
{
    Starts moved;
    moved.reserve(m_starts.size() + 1);
    for (auto start = m_starts.cbegin(); start != m_starts.cend(); ++start) {
        const int end = start + 1 == m_starts.cend() ? m_last + 1 : (start + 1)->first;
        const int first = start->first - keys.before(start->first);
        if (first < end - keys.before(end))
            moved.push_back({first, start->value});
    }
    moved.push_back({m_last - keys.count() + 1, m_initial});
    m_starts = std::move(moved);
    mergeEqual();
}

template<typename T>
void RunMap<T>::mergeEqual()
{
    m_starts.erase(std::unique(m_starts.begin(), m_starts.end(), [](const Start &a, const Start &b) { return a.value == b.value; }),
                   m_starts.end());
}
}
