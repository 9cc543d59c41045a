// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ToolActions.h"

#include "VyToolBase.h"

#include <QAction>

ToolActions::ToolActions(VyToolBase *tool)
    : m_tool(tool)
{
}

void ToolActions::sleep()
{
    const auto actions = m_tool->actions();
    for (QAction *action : actions) {
        m_enabled.insert(action, action->isEnabled());
        action->setEnabled(false);
        connect(action, &QAction::changed, this, [this, action] { keepAsleep(action); });
    }
}

void ToolActions::keepAsleep(QAction *action)
{
    if (!action->isEnabled())
        return;
    m_enabled.insert(action, true);
    action->setEnabled(false);
}

void ToolActions::wake()
{
    const auto actions = m_tool->actions();
    for (QAction *action : actions) {
        disconnect(action, nullptr, this, nullptr);
        if (m_enabled.contains(action))
            action->setEnabled(m_enabled.value(action));
    }
    m_enabled.clear();
}
