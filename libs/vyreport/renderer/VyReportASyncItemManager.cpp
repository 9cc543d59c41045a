// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportASyncItemManager.h"

#include "VyReportASyncItemBase.h"

// Renders queued items one at a time: `startRendering` takes the oldest task, and the
// `finishedRendering` signal of its item calls it again, until the queue is empty and `finished`
// is emitted.
void VyReportASyncItemManager::addItem(VyReportASyncItemBase *item, OROPage *page, OROSection *section, const QPointF &offset,
                                       const QVariant &value, ZpScriptHandler *script)
{
    // An item may be queued more than once; a second connection would start two tasks per signal.
    connect(item, &VyReportASyncItemBase::finishedRendering, this, &VyReportASyncItemManager::startRendering, Qt::UniqueConnection);
    m_queue.enqueue({item, page, section, offset, value, script});
}

void VyReportASyncItemManager::startRendering()
{
    if (m_queue.isEmpty()) {
        emit finished();
        return;
    }
    const Task task = m_queue.dequeue();
    task.item->render(task.page, task.section, task.offset, task.value, task.script);
}
