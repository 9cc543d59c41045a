// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"

#include <QObject>
#include <QPointer>
#include <vector>

class VyUpdater;

/// Adds the progress of weighted subtasks up to one number, which never falls.
class VYMAIN_EXPORT VyProgressUpdater : public QObject
{
    Q_OBJECT
public:
    explicit VyProgressUpdater(QObject *parent = nullptr);

    QPointer<VyUpdater> startSubtask(int weight = 1, const QString &name = {});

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
};
