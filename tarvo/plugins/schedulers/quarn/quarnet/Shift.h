// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CoreAttributes.h"
#include "Interval.h"

#include <array>

namespace Quarn
{
/// The working hours of a week in seconds since local midnight; day 0 is Sunday.
class WorkingHours
{
public:
    const QVector<Interval> &day(int day) const { return m_days.at(size_t(day)); }
    void setDay(int day, const QVector<Interval> &hours) { m_days.at(size_t(day)) = hours; }

    /// Whether one stretch of work holds the whole span, judged by the day on which the span begins.
    bool contains(const Interval &span) const;
    bool isFree(Time day) const;

private:
    std::array<QVector<Interval>, 7> m_days;
};

/// Working hours with a name, which apply where they are selected.
class Shift : public CoreAttributes
{
public:
    Shift(Project *project, const QString &id, const QString &name, Shift *parent = nullptr,
          const QString &definitionFile = QString(), uint definitionLine = 0);
    ~Shift() override;
    CAType getType() const override { return CA_Shift; }
    Shift *getParent() const { return static_cast<Shift *>(CoreAttributes::getParent()); }

    void setWorkingHours(int day, const QVector<Interval> &hours) { m_hours.setDay(day, hours); }
    const WorkingHours &getWorkingHours() const { return m_hours; }
    /// Takes the hours of the parent, or those of the project.
    void inheritValues();

    bool isOnShift(const Interval &slot) const { return m_hours.contains(slot); }
    bool isVacationDay(Time t) const { return m_hours.isFree(t); }

private:
    WorkingHours m_hours;
};

class ShiftList : public TypedList<Shift>
{
public:
    ShiftList();
    Shift *getShift(const QString &id) const { return find(id); }
    int compareItemsLevel(const CoreAttributes *a, const CoreAttributes *b, int level) const override;
};

/// A shift that is in force for a while.
struct ShiftSelection {
    Interval period;
    const Shift *shift = nullptr;

    bool isVacationDay(Time t) const { return period.contains(t) && shift->isVacationDay(t); }
};

/// Selections whose periods don't overlap.
class ShiftSelectionList
{
public:
    bool isEmpty() const { return m_selections.isEmpty(); }
    /// False, and not taken, if its period overlaps another one.
    bool insert(const ShiftSelection &selection);
    /// The selection whose period holds the whole slot, or null.
    const ShiftSelection *selectionFor(const Interval &slot) const;
    /// Where no shift is selected, nothing restricts work.
    bool isOnShift(const Interval &slot) const;
    /// The list must be in the order of time: the first period that is over ends the search.
    bool isVacationDay(Time t) const;

private:
    QVector<ShiftSelection> m_selections;
};

struct VacationInterval {
    QString name;
    Interval interval;
};

class VacationList : public QVector<VacationInterval>
{
public:
    void add(const QString &name, const Interval &interval) { append({name, interval}); }
    bool isVacation(Time t) const;
    /// The name of the first vacation around a time; null if there is none.
    QString vacationName(Time t) const;
};
}
