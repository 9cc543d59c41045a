// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QObject>
#include <QPointF>
#include <QQueue>
#include <QVariant>

class OROPage;
class OROSection;
class VyReportASyncItemBase;
class ZpScriptHandler;

/// Lets the items that can't draw at once render one after the other, when all others are done.
class VyReportASyncItemManager : public QObject
{
    Q_OBJECT
public:
    void addItem(VyReportASyncItemBase *item, OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value,
                 ZpScriptHandler *script);
    /// Forgets the items that wait.
    void clear() { m_queue.clear(); }

public Q_SLOTS:
    void startRendering();

Q_SIGNALS:
    void finished();

private:
    struct Task {
        VyReportASyncItemBase *item;
        OROPage *page;
        OROSection *section;
        QPointF offset;
        QVariant value;
        ZpScriptHandler *script;
    };
    QQueue<Task> m_queue;
};
