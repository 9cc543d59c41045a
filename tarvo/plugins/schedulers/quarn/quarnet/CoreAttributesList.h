// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QList>
#include <QStringList>

class QDebug;

namespace Quarn
{
class CoreAttributes;

/// Objects of the engine, which belong to somebody else, in an order of up to three criteria.
class CoreAttributesList : public QList<CoreAttributes *>
{
public:
    enum SortCriteria {
        SequenceUp,
        SequenceDown,
        TreeMode,
        NameUp,
        NameDown,
        FullNameUp,
        FullNameDown,
        IdUp,
        IdDown,
        IndexUp,
        IndexDown,
        StatusUp,
        StatusDown,
        CompletedUp,
        CompletedDown,
        PrioUp,
        PrioDown,
        ResponsibleUp,
        ResponsibleDown,
        MinEffortUp,
        MinEffortDown,
        MaxEffortUp,
        MaxEffortDown,
        RateUp,
        RateDown,
        StartUp,
        StartDown,
        EndUp,
        EndDown,
        CriticalnessUp,
        CriticalnessDown,
        PathCriticalnessUp,
        PathCriticalnessDown
    };
    static constexpr int maxSortingLevel = 3;

    CoreAttributesList() = default;
    /// A copy doesn't own its elements, whatever the original does.
    CoreAttributesList(const CoreAttributesList &other);
    CoreAttributesList &operator=(const CoreAttributesList &other) = default;
    virtual ~CoreAttributesList();

    void setAutoDelete(bool on) { m_autoDelete = on; }
    bool autoDelete() const { return m_autoDelete; }

    void setSorting(int criterion, int level);
    int getSorting(int level) const;
    static bool isSupportedSortingCriteria(int criterion);
    static QStringList getSortCriteria();

    /// Below 0 when `a` stands before `b`.
    int compareItems(const CoreAttributes *a, const CoreAttributes *b) const;
    virtual int compareItemsLevel(const CoreAttributes *a, const CoreAttributes *b, int level) const;

    /// Inserts an object behind those it equals and says where.
    int inSort(CoreAttributes *object);
    void sort();

    /**
     * Numbers the elements 1, 2, 3 …: at first in the order in which they were made, later
     * (after sorting them) in the order in which they are shown.
     */
    void createIndex(bool initial);
    /// The number that showing order gave the object with this id; -1 if there is none.
    int getIndex(const QString &id) const;
    int maxDepth() const;

    /// Deletes all elements with everything below them.
    void deleteContents();

protected:
    /// An object stands before all that is below it, siblings follow levels 1 and 2.
    int compareInTreeOrder(const CoreAttributes *a, const CoreAttributes *b) const;
    int compareTreeMode(const CoreAttributes *a, const CoreAttributes *b, int level) const;

private:
    bool m_autoDelete = false;
    int m_sorting[maxSortingLevel] = {SequenceUp, SequenceUp, SequenceUp};
};

QDebug operator<<(QDebug debug, const CoreAttributesList &list);

/// -1, 0 or 1 as `a` is lower than, equal to or higher than `b`.
template<class V> int compareValues(const V &a, const V &b)
{
    return a < b ? -1 : (b < a ? 1 : 0);
}

/// A list of one kind of object, which hands out its elements as that kind.
template<class T> class TypedList : public CoreAttributesList
{
public:
    class const_iterator
    {
    public:
        explicit const_iterator(QList<CoreAttributes *>::const_iterator position)
            : m_position(position)
        {
        }
        T *operator*() const { return static_cast<T *>(*m_position); }
        const_iterator &operator++()
        {
            ++m_position;
            return *this;
        }
        bool operator!=(const const_iterator &other) const { return m_position != other.m_position; }

    private:
        QList<CoreAttributes *>::const_iterator m_position;
    };
    const_iterator begin() const { return const_iterator(constBegin()); }
    const_iterator end() const { return const_iterator(constEnd()); }

    T *at(int i) const { return static_cast<T *>(CoreAttributesList::at(i)); }
    T *value(int i) const { return static_cast<T *>(CoreAttributesList::value(i)); }

    /// The first element with this id, or null.
    T *find(const QString &id) const
    {
        for (T *element : *this) {
            if (element->getId() == id)
                return element;
        }
        return nullptr;
    }
};
}
