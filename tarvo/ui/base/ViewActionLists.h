// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <QList>
#include <QMap>
#include <QStringList>

class QAction;

namespace Mondrel
{
/// The actions that a view brings to the window it stands in. Whoever adds them owns them.
class MONDRELUI_EXPORT ViewActionLists
{
public:
    virtual ~ViewActionLists();

    QStringList actionListNames() const { return m_lists.keys(); }
    QList<QAction *> actionList(const QString &name) const { return m_lists.value(name); } ///< As the window's menus and tool bars name it.
    QList<QAction *> viewlistActionList() const { return m_viewlistActions; } ///< For the menu of the view's entry in the selector.
    QList<QAction *> contextActionList() const { return m_contextActions; } ///< At the end of each popup menu.

    void addAction(const QString &list, QAction *action);
    void addViewlistAction(QAction *action);
    void addContextAction(QAction *action);

private:
    QMap<QString, QList<QAction *>> m_lists;
    QList<QAction *> m_viewlistActions, m_contextActions;
};
}
