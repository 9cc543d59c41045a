// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QDateTime>
#include <QList>
#include <QMetaType>
#include <QString>

namespace Mondrel
{
class Appointment;
class Node;
class Resource;

/// What one calculation gave one object. The id is that of the calculation.
class MONDRELKERNEL_EXPORT Schedule
{
public:
    enum Type {
        Expected = 0,
    };

    /// A line of a calculation's log. It holds ids, not pointers: logs cross threads and outlive what they speak of.
    class MONDRELKERNEL_EXPORT Log
    {
    public:
        enum Severity {
            Type_Debug = 0,
            Type_Info = 1,
            Type_Warning = 2,
            Type_Error = 3,
        };

        Log() = default;
        Log(const Node *node, const Resource *resource, int severity, const QString &message, int phase = -1);

        int severity = 0;
        int phase = -1;
        QString nodeId, resourceId, message;
        QDateTime time;
    };

    explicit Schedule(long id = 0);
    virtual ~Schedule();
    Schedule(const Schedule &) = delete;
    Schedule &operator=(const Schedule &) = delete;

    long id() const { return m_id; }
    void setId(long id);
    QString name() const { return m_name; }
    void setName(const QString &name) { m_name = name; }
    int type() const { return Expected; }

    virtual bool isDeleted() const { return m_deleted; }
    virtual void setDeleted(bool deleted) { m_deleted = deleted; }
    bool notScheduled() const { return !m_scheduled; }
    void setScheduled(bool scheduled) { m_scheduled = scheduled; }

    virtual QList<Appointment *> appointments() const;

private:
    long m_id;
    QString m_name;
    bool m_deleted = false;
    bool m_scheduled = false;
};
}

Q_DECLARE_METATYPE(Mondrel::Schedule::Log)
