// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QObject>

class QAction;
class VyToolBase;

/**
 * The actions of one tool.
 *
 * They stay in their window for good, so those of a sleeping tool are disabled:
 * "Cut" would else cut what nobody sees selected. The states they had, or would
 * have got meanwhile, come back when the tool wakes up.
 */
class ToolActions : public QObject
{
public:
    explicit ToolActions(VyToolBase *tool);

    void sleep();
    void wake();

private:
    void keepAsleep(QAction *action);

    VyToolBase *m_tool;
    QHash<QAction *, bool> m_enabled; // of those asleep
};
