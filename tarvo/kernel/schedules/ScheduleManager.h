// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DateTime.h"
#include "Schedule.h"

#include <QObject>

#include <memory>
#include <vector>

class QDomElement;
class VyXmlElement;

namespace Mondrel
{
class MainSchedule;
class Project;
class SchedulerPlugin;
class XMLLoaderObject;

/**
 * One of a project's schedules: how it is calculated, its result and its log.
 *
 * It owns all results it ever had. Those no longer in use stay for undo.
 */
class MONDRELKERNEL_EXPORT ScheduleManager : public QObject
{
    Q_OBJECT
public:
    enum CalculationResult {
        Result_None = 0,
        Result_Done = 1,
        Result_StopAsked = 2,
        Result_Stopped = 3,
        Result_Failed = 4,
    };

    explicit ScheduleManager(Project &project, const QString &name = QString());
    ~ScheduleManager() override;

    QString managerId() const { return m_id; }
    void setManagerId(const QString &id) { m_id = id; }
    QString name() const { return m_name; }
    void setName(const QString &name); ///< Its schedule gets the same.
    Project &project() const { return m_project; }
    bool isInProject() const { return m_inProject; }

    ScheduleManager *parentManager() const { return m_parent; }
    int childCount() const { return m_children.count(); }
    ScheduleManager *childAt(int index) const { return m_children.value(index); }
    int indexOf(const ScheduleManager *child) const { return m_children.indexOf(const_cast<ScheduleManager *>(child)); }

    MainSchedule *expected() const { return m_expected; }
    void setExpected(MainSchedule *schedule); ///< Takes it over; the former one stays, out of use.
    bool isScheduled() const;
    bool hasSchedule(long id) const; ///< Also one out of use.
    /// What a re-calculation keeps the past of: the parent's schedule, its own former one, the baseline or the current one.
    const MainSchedule *baseSchedule() const;

    bool baselined() const { return m_baselined; }
    void setBaselined(bool baselined);
    bool scheduling() const { return m_scheduling; }
    void setScheduling(bool scheduling);
    int calculationResult() const { return m_calculationResult; }
    void setCalculationResult(int result);
    int maxProgress() const { return m_maxProgress; }
    int progress() const { return m_progress; }

    QString schedulerPluginId() const { return m_schedulerPluginId; } ///< The key it is registered under.
    void setSchedulerPluginId(const QString &key);
    SchedulerPlugin *schedulerPlugin() const;
    int granularity() const { return m_granularity; } ///< An index into the plug-in's list.
    void setGranularity(int index);

    bool backward() const { return m_backward; }
    void setBackward(bool backward);
    bool usePert() const { return m_usePert; }
    void setUsePert(bool pert);
    bool allowOverbooking() const { return m_allowOverbooking; }
    void setAllowOverbooking(bool allow);
    bool recalculate() const { return m_recalculate || m_parent; } ///< Below another one it always does.
    void setRecalculate(bool recalculate);
    DateTime recalculateFrom() const { return m_recalculateFrom; }
    void setRecalculateFrom(const DateTime &time);

    QList<Schedule::Log> logs() const { return m_logs; }
    void addLog(const Schedule::Log &entry); ///< Told by sigLogAdded().
    void addLogs(const QList<Schedule::Log> &entries); ///< Told in one piece, by logsAdded(): a calculation notes thousands.
    void clearLogs();

    void scheduleChanged(MainSchedule *schedule); ///< Tells the project.

    bool loadXML(const VyXmlElement &tarvo, XMLLoaderObject &context);
    void saveXML(QDomElement &schedules) const;

public Q_SLOTS:
    void setMaxProgress(int progress);
    void setProgress(int progress);

Q_SIGNALS:
    void sigLogAdded(const Schedule::Log &entry);
    void logsAdded(int first, int last);
    void logsCleared();
    void maxProgressChanged(int progress);
    void progressChanged(int progress);

private:
    friend class Project;
    friend class ProjectReader;
    void changed();

    Project &m_project;
    QString m_id, m_name;
    bool m_inProject = false;
    ScheduleManager *m_parent = nullptr;
    QList<ScheduleManager *> m_children;

    std::vector<std::unique_ptr<MainSchedule>> m_schedules;
    MainSchedule *m_expected = nullptr;

    bool m_baselined = false;
    bool m_scheduling = false;
    int m_calculationResult = Result_None;
    int m_maxProgress = 0;
    int m_progress = 0;

    QString m_schedulerPluginId;
    int m_granularity = 0;
    bool m_backward = false;
    bool m_usePert = false;
    bool m_allowOverbooking = false;
    bool m_recalculate = false;
    DateTime m_recalculateFrom;

    QList<Schedule::Log> m_logs;
};

/// What a view of that manager shows: the result it has, if any. Null stands for the project's current schedule.
MONDRELKERNEL_EXPORT long shownSchedule(const ScheduleManager *manager);
}
