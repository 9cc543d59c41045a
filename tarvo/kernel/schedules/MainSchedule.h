// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NodeSchedule.h"

#include <QMap>

namespace Mondrel
{
class ScheduleManager;

/// The project's own schedule. It always belongs to its manager, also when no longer in use.
class MONDRELKERNEL_EXPORT MainSchedule : public NodeSchedule
{
public:
    MainSchedule(ScheduleManager *manager, Node *project, long id);

    ScheduleManager *manager() const { return m_manager; }

    /// Passes the flag on to all schedules of this id.
    void setDeleted(bool deleted) override;

    /// A newer one was deleted: nobody knows by which people work now.
    bool isOutdated() const { return m_isOutdated; }
    void setOutdated(bool outdated) { m_isOutdated = outdated; }

    void setPhaseName(int phase, const QString &name) { m_phaseNames[phase] = name; }
    QString phaseName(int phase) const { return m_phaseNames.value(phase); }
    QMap<int, QString> phaseNames() const { return m_phaseNames; }

    QList<Node *> summaryTasks() const { return m_summaryTasks; }
    void insertSummaryTask(Node *node) { m_summaryTasks.append(node); }
    void clearSummaryTasks() { m_summaryTasks.clear(); }

private:
    ScheduleManager *m_manager;
    bool m_isOutdated = false;
    QMap<int, QString> m_phaseNames;
    QList<Node *> m_summaryTasks;
};
}
