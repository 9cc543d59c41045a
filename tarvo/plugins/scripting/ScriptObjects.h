// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Account.h"
#include "Calendar.h"
#include "Node.h"
#include "Resource.h"
#include "ResourceGroup.h"
#include "ScheduleManager.h"
#include "tarvoscripting_export.h"

#include <QDate>
#include <QPointer>
#include <QVariant>

namespace Scripting
{
class Project;

/**
 * What a script holds of something in a project.
 *
 * The script may keep it longer than the project keeps the thing itself: then
 * it answers null, empty or 0, and changes nothing.
 */
template<class Kernel>
class ScriptObject : public QObject
{
public:
    ScriptObject(Project *project, Kernel *kernel, QObject *parent)
        : QObject(parent)
        , m_project(project)
        , m_kernel(kernel)
    {
    }

    Project *owner() const { return m_project; }
    Kernel *kernel() const { return m_kernel; }

private:
    Project *m_project;
    QPointer<Kernel> m_kernel;
};

/// A task, or the project itself.
class TARVOSCRIPTING_EXPORT Node : public ScriptObject<Mondrel::Node>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

public Q_SLOTS:
    QObject *project();
    QString name();
    QDate startDate();
    QDate endDate();
    QString id();
    QVariant type();
    int childCount();
    QObject *childAt(int index);
    QObject *parentNode();

    // By ISO date: hours, cost
    QVariant plannedEffortCostPrDay(const QVariant &start, const QVariant &end, const QVariant &schedule);
    QVariant bcwsPrDay(const QVariant &schedule);
    QVariant bcwpPrDay(const QVariant &schedule);
    QVariant acwpPrDay(const QVariant &schedule);

private:
    const Mondrel::Node *planned() const; ///< Null while it is out of its project, which knows all schedules.
};

class TARVOSCRIPTING_EXPORT Resource : public ScriptObject<Mondrel::Resource>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

public Q_SLOTS:
    QObject *project();
    QVariant type();
    QString id();

    // Lists of start, end, load
    QVariantList appointmentIntervals(qlonglong schedule);
    QVariantList externalAppointments();
    void addExternalAppointment(const QVariant &id, const QString &name, const QVariantList &lst);
    void clearExternalAppointments(const QString &id);

    // The members of a team
    int childCount();
    QObject *childAt(int index);
    void setChildren(const QVariantList &members);
};

class TARVOSCRIPTING_EXPORT ResourceGroup : public ScriptObject<Mondrel::ResourceGroup>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

public Q_SLOTS:
    QObject *project();
    QString id();
    QString type();
    int resourceCount();
    QObject *resourceAt(int index);
    int childCount() { return resourceCount(); }
    QObject *childAt(int index) { return resourceAt(index); }
};

class TARVOSCRIPTING_EXPORT Account : public ScriptObject<Mondrel::Account>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

public Q_SLOTS:
    QObject *project();
    QString name();
    int childCount();
    QObject *childAt(int index);
    QVariant plannedEffortCostPrDay(const QVariant &start, const QVariant &end, const QVariant &schedule);
    QVariant actualEffortCostPrDay(const QVariant &start, const QVariant &end, const QVariant &schedule);
    QVariant plannedEffortCostPrDay(const QVariant &schedule);
    QVariant actualEffortCostPrDay(const QVariant &schedule);
};

class TARVOSCRIPTING_EXPORT Calendar : public ScriptObject<Mondrel::Calendar>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

public Q_SLOTS:
    QObject *project();
    QString id();
    QString name();
    int childCount();
    QObject *childAt(int index);
};

class TARVOSCRIPTING_EXPORT Schedule : public ScriptObject<Mondrel::ScheduleManager>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

public Q_SLOTS:
    qlonglong id(); ///< -2 as long as nothing was calculated, -1 once the schedule is gone.
    QString name();
    bool isScheduled();
    QDate startDate();
    QDate endDate();
    int childCount();
    QObject *childAt(int index);
};
}
