// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyProgressUpdater.h"

#include "VyUpdater.h"

// Joins the percentages of weighted subtasks into one. Each updater from startSubtask() reports to
// update(), which emits a risen total and then asks the watch.
VyProgressUpdater::VyProgressUpdater(QObject *parent)
    : QObject(parent)
{
}

QPointer<VyUpdater> VyProgressUpdater::startSubtask(int weight, const QString &name)
{
    const std::size_t index = m_subtasks.size();
    // A weight of at least 1 keeps the divisor in update() above zero.
    m_subtasks.push_back({qMax(weight, 1), 0});

    auto *updater = new VyUpdater(this);
    updater->setObjectName(name);
    // The index stays valid when the vector grows; a reference would not.
    connect(updater, &VyUpdater::progressed, this, [this, index](int percent) {
        m_subtasks[index].percent = percent;
        update();
    });
    return updater;
}

void VyProgressUpdater::update()
{
    qint64 weights = 0;
    qint64 done = 0;
    for (const Subtask &subtask : m_subtasks) {
        weights += subtask.weight;
        // Weights 1 and 3 at 100 and 20 percent give 160 / 4 = 40.
        done += qint64(subtask.weight) * subtask.percent;
    }
    // A subtask that starts late lowers the sum, but nobody wants to see that.
    const int percent = int(done / weights);
    if (percent > m_shown) {
        m_shown = percent;
        Q_EMIT progress(percent);
    }
    mayGoOn();
}

void VyProgressUpdater::setWatch(const std::function<bool(int)> &watch)
{
    m_watch = watch;
}

bool VyProgressUpdater::mayGoOn()
{
    // After one refusal the watch isn't asked again.
    m_isStopped = m_isStopped || (m_watch && !m_watch(m_shown));
    return !m_isStopped;
}
