// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"

#include <QObject>
#include <QPointer>

#include <functional>
#include <vector>

class VyUpdater;

/// Adds the progress of weighted subtasks up to one number, which never falls.
class VYMAIN_EXPORT VyProgressUpdater : public QObject
{
    Q_OBJECT
public:
    explicit VyProgressUpdater(QObject *parent = nullptr);

    QPointer<VyUpdater> startSubtask(int weight = 1, const QString &name = {});

    /// Asked whenever a subtask moves on, and by those that can't tell how far they are. Answers false when somebody wants the task to end.
    void setWatch(const std::function<bool(int percent)> &watch);
    /// False for good when somebody wants the task to end.
    bool mayGoOn();

Q_SIGNALS:
    void progress(int percent);

private:
    void update();

    struct Subtask {
        int weight;
        int percent;
    };
    std::vector<Subtask> m_subtasks;
    int m_shown = 0;
    std::function<bool(int percent)> m_watch;
    bool m_isStopped = false;
};
