// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ViewActionLists.h"

namespace Mondrel
{
// Collects a view's actions in the order they are added; a named list starts with the first action
// added to it.
ViewActionLists::~ViewActionLists() = default;

void ViewActionLists::addAction(const QString &list, QAction *action)
{
    m_lists[list].append(action);
}

void ViewActionLists::addViewlistAction(QAction *action)
{
    m_viewlistActions.append(action);
}

void ViewActionLists::addContextAction(QAction *action)
{
    m_contextActions.append(action);
}
}
