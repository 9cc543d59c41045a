// SPDX-License-Identifier: LGPL-2.0-or-later
// Which view is shown, and what it brings into the window
#include "DockWidget.h"
#include "ViewBase.h"
#include "mndpart.h"
#include "mndview.h"
#include "mndviewlist.h"
#include "tarvoDbg.h"

#include <KActionCollection>
#include <KActionMenu>
#include <KParts/GUIActivateEvent>
#include <KToolBar>
#include <KXMLGUIFactory>
#include <QApplication>
#include <QDomElement>
#include <QMenu>
#include <QStackedWidget>
#include <VyMainWindow.h>
#include <kdebug.h>

namespace Mondrel
{
// Switches the window from one view to another and merges in what the shown view needs. A change
// in the view list arrives here: the old view is turned off first, then the new one is raised in
// the stack and turned on, both through setGuiActive(). When a view reports its state,
// slotGuiActivated() exchanges action lists and dockers, and m_dockers remembers which dockers are
// in the window. The context functions at the end write the current view and schedule into the
// document and bring them back.
void View::slotViewActivated(ViewListItem *item, ViewListItem *previous)
{
    QApplication::setOverrideCursor(Qt::WaitCursor);
    // A category has no view to turn off. Going from Gantt to a category and on to Tasks, previous
    // is the category, so the list is asked for the view item that came before.
    if (previous && previous->type() == ViewListItem::Category)
        previous = m_viewlist->previousViewItem();
    if (previous && previous->view())
        previous->view()->setGuiActive(false);
    if (item && item->type() == ViewListItem::View) {
        m_tab->setCurrentWidget(item->view());
        item->view()->setGuiActive(true);
    }
    QApplication::restoreOverrideCursor();
}

/// The stack has changed by itself, as after a view was removed.
void View::slotCurrentChanged()
{
    m_viewlist->setCurrentItem(m_viewlist->findItem(currentView()));
}

void View::slotGuiActivated(ViewBase *view, bool active)
{
    const QStringList lists = view->actionListNames();
    for (const QString &list : lists) {
        // Unplugged in both cases, or a second activation in a row would plug the same list twice.
        unplugActionList(list);
        if (active)
            plugActionList(list, view->actionList(list));
    }
    // Emptied before the return below, so that m_dockers keeps no docker of a view that has been
    // turned off.
    while (!m_dockers.isEmpty()) {
        if (DockWidget *docker = m_dockers.takeLast())
            docker->deactivate(mainWindow());
    }
    if (!active || !mainWindow())
        return;
    const QList<DockWidget *> dockers = view->dockers();
    for (DockWidget *docker : dockers) {
        m_dockers.append(docker);
        docker->activate(mainWindow());
    }
}

void View::guiActivateEvent(KParts::GUIActivateEvent *event)
{
    VyView::guiActivateEvent(event);
    if (event->activated()) {
        updateScheduleActions();
        // Views have too many actions for one row with those of the window.
        auto *toolBar = factory() ? qobject_cast<QToolBar *>(factory()->container(QStringLiteral("viewToolBar"), this)) : nullptr;
        if (toolBar && mainWindow()) {
            if (!mainWindow()->toolBarBreak(toolBar))
                mainWindow()->insertToolBarBreak(toolBar);
            toolBar->setMinimumHeight(mainWindow()->toolBar(QStringLiteral("mainToolBar"))->sizeHint().height()); // also without actions
        }
    }
    if (ViewBase *view = currentView())
        view->setGuiActive(event->activated());
}

QMenu *View::popupMenu(const QString &name) const
{
    // There is no factory while this view isn't merged into a window. container() wants a client
    // that isn't const, hence the cast.
    return factory() ? qobject_cast<QMenu *>(factory()->container(name, const_cast<View *>(this))) : nullptr;
}

void View::slotPopupMenu(const QString &name, const QPoint &position)
{
    QMenu *menu = popupMenu(name);
    if (!menu)
        return;
    QList<QAction *> added;
    if (const ViewBase *view = currentView()) {
        added = view->contextActionList();
        // addSeparator() already puts the separator into the menu, so mid(1) skips it: with two
        // actions the list is separator, first, second, and the last two are added. It stays in
        // the list so that the loop after exec() removes all three.
        if (!added.isEmpty())
            added.prepend(menu->addSeparator());
        menu->addActions(added.mid(1));
    }
    updateTaskActions();
    menu->exec(position);
    for (QAction *action : qAsConst(added))
        menu->removeAction(action);
}

/// The suite's other dock widgets are of no use to a plan.
void View::hideToolDocker()
{
    if (!mainWindow())
        return;
    auto *menu = qobject_cast<KActionMenu *>(mainWindow()->actionCollection()->action(QStringLiteral("settings_dockers_menu")));
    const QList<QDockWidget *> docks = mainWindow()->dockWidgets();
    for (QDockWidget *dock : docks) {
        if (dock->objectName() == QLatin1String("MondrelViewList") || dock->objectName() == QLatin1String("Scripting"))
            continue;
        // Closable alone means that the dock can be neither moved nor floated.
        dock->setFeatures(QDockWidget::DockWidgetClosable);
        dock->hide();
        if (menu)
            menu->removeAction(dock->toggleViewAction());
    }
}

// ---- What the document remembers

void View::saveContext(QDomElement &context) const
{
    // No attribute is written for -1, which stands for no schedule; loadContext() reads a missing
    // one as -1 again.
    if (activeScheduleId() != -1)
        context.setAttribute(QStringLiteral("current-schedule"), qlonglong(activeScheduleId()));
    if (const ViewListItem *item = m_viewlist->findItem(currentView()))
        context.setAttribute(QStringLiteral("current-view"), item->tag());
    m_viewlist->save(context);
}

bool View::loadContext()
{
    const Context *saved = getPart()->context();
    if (!saved || !saved->isLoaded())
        return false;
    const VyXmlElement context = saved->context();
    const QString tag = context.attribute(QStringLiteral("current-view"));
    if (tag.isEmpty())
        kDebug(tarvoDbg()) << "No current view";
    else
        m_viewlist->setSelected(m_viewlist->findItem(tag));
    const long schedule = context.attribute(QStringLiteral("current-schedule"), QStringLiteral("-1")).toLong();
    if (schedule == -1)
        kDebug(tarvoDbg()) << "No current schedule";
    else
        setActiveSchedule(schedule);
    return true;
}
}
