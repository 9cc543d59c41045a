// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Resource.h"

#include <QMap>

class QDomDocument;
class QDomElement;

namespace Quarn
{
/// Who may work on a task, how one of them is chosen for each slot, and who was booked last.
class Allocation
{
public:
    enum SelectionModeType {
        order = 0,
        minAllocationProbability = 1,
        minLoad = 2,
        maxLoad = 3,
        random = 4
    };

    Allocation() = default;
    /// Without the required resources and the conflict; for the sub-tasks of the task.
    Allocation(const Allocation &other);
    Allocation &operator=(const Allocation &) = delete;

    void setLimits(const std::optional<UsageLimits> &limits) { m_limits = limits; }
    const std::optional<UsageLimits> &getLimits() const { return m_limits; }

    /// Keeps to the one who was booked first.
    void setPersistent(bool on) { m_persistent = on; }
    bool isPersistent() const { return m_persistent; }
    /// The task works only while this allocation is served.
    void setMandatory(bool on) { m_mandatory = on; }
    bool isMandatory() const { return m_mandatory; }

    void setSelectionMode(SelectionModeType mode) { m_selectionMode = mode; }
    bool setSelectionMode(const QString &text);
    SelectionModeType getSelectionMode() const { return m_selectionMode; }

    void addCandidate(Resource *resource) { m_candidates.append(resource); }
    const QList<Resource *> &getCandidates() const { return m_candidates; }
    bool isWorker() const;

    /// Is booked whenever the candidate is, and only if both are free.
    void addRequiredResource(Resource *candidate, Resource *required) { m_required[candidate].append(required); }
    bool hasRequiredResources(Resource *candidate) const { return m_required.contains(candidate); }
    QList<Resource *> getRequiredResources(Resource *candidate) const { return m_required.value(candidate); }

    bool addShift(const Interval &period, const Shift *shift) { return m_shifts.insert({period, shift}); }
    bool isOnShift(const Interval &slot) const { return m_shifts.isOnShift(slot); }

    // What is kept from slot to slot
    void init();
    void setLockedResource(Resource *resource) { m_lockedResource = resource; }
    Resource *getLockedResource() const { return m_lockedResource; }
    /// The first of the slots in a row that failed because somebody else has booked all candidates; 0 if none did.
    void setConflictStart(Time t) { m_conflictStart = t; }
    Time getConflictStart() const { return m_conflictStart; }

    /// The last day on which nothing more may be booked for the task.
    void setUsedUpDay(const Interval &day) { m_usedUpDay = day; }
    bool isUsedUp(Time t) const { return m_usedUpDay.contains(t); }

    QDomElement xmlElement(QDomDocument &document) const;

private:
    std::optional<UsageLimits> m_limits;
    ShiftSelectionList m_shifts;
    bool m_persistent = false;
    bool m_mandatory = false;
    Resource *m_lockedResource = nullptr;
    Time m_conflictStart = 0;
    Interval m_usedUpDay;
    QList<Resource *> m_candidates;
    QMap<Resource *, QList<Resource *>> m_required;
    SelectionModeType m_selectionMode = minAllocationProbability;
};
}
