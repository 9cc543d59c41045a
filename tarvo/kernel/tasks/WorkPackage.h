// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Completion.h"

#include <QUrl>

namespace Mondrel
{
class Task;

/// A task as it is handed to its owner and comes back; the task keeps older ones as a log.
class MONDRELKERNEL_EXPORT WorkPackage
{
public:
    enum TransmissionStatus {
        Status_None = 0,
        Status_Sent = 1,
        Status_Received = 2,
    };

    explicit WorkPackage(Task *task = nullptr);
    WorkPackage(const WorkPackage &other); ///< With the task, but its completion tells nobody of changes.
    WorkPackage &operator=(const WorkPackage &) = delete;

    Task *parentTask() const { return m_task; }
    void setParentTask(Task *task);
    QString ownerName() const { return m_ownerName; }
    void setOwnerName(const QString &name);
    QString ownerId() const { return m_ownerId; }
    void setOwnerId(const QString &id);
    DateTime transmissionTime() const { return m_transmissionTime; }
    void setTransmissionTime(const DateTime &time);
    int transmissionStatus() const { return m_transmissionStatus; }
    void setTransmissionStatus(int status);
    bool cameBackFrom(const QString &ownerId) const { return m_transmissionStatus == Status_Received && m_ownerId == ownerId; }
    DateTime answeredTime() const { return m_answeredTime; } ///< When the one was sent that it answers.
    void setAnsweredTime(const DateTime &time);

    /// Checksums of the documents that it held, by URL.
    QMap<QUrl, QString> documents() const { return m_documents; }
    void setDocuments(const QMap<QUrl, QString> &documents);

    Completion &completion() { return m_completion; }
    const Completion &completion() const { return m_completion; }

private:
    void changed();

    Task *m_task;
    QString m_ownerName, m_ownerId;
    DateTime m_transmissionTime, m_answeredTime;
    int m_transmissionStatus = Status_None;
    QMap<QUrl, QString> m_documents;
    Completion m_completion;
};
}
