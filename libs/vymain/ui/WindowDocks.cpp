// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WindowDocks.h"

#include "VyMainWindow.h"

#include <algorithm>
#include <KAcceleratorManager>
#include <KActionCollection>
#include <KActionMenu>
#include <KLocalizedString>
#include <QDockWidget>
#include <QStyle>
#include <VyCanvasBase.h>
#include <VyCanvasObserverBase.h>
#include <VyDockFactoryBase.h>
#include <VyDockRegistry.h>
#include <VyToolManager.h>

namespace
{
Qt::DockWidgetArea area(VyDockFactoryBase::DockPosition position)
{
    switch (position) {
    case VyDockFactoryBase::DockTop:
        return Qt::TopDockWidgetArea;
    case VyDockFactoryBase::DockBottom:
        return Qt::BottomDockWidgetArea;
    case VyDockFactoryBase::DockLeft:
        return Qt::LeftDockWidgetArea;
    case VyDockFactoryBase::DockRight:
        // The right side also takes a position that isn't among these.
        break;
    }
    return Qt::RightDockWidgetArea;
}

bool standsIn(const QWidget *window, const VyCanvasBase *canvas)
{
    // A canvas without a widget stands in no window.
    return canvas->canvasWidget() && canvas->canvasWidget()->window() == window;
}
}

WindowDocks::WindowDocks(VyMainWindow *window)
    : QObject(window)
    , m_window(window)
    , m_menu(new KActionMenu(i18n("&Dockers"), this))
{
    window->actionCollection()->addAction("settings_dockers_menu", m_menu);
    // The tool manager is shared by all windows, so canvases of other windows are announced here
    // too; follow() sorts them out.
    connect(VyToolManager::instance(), &VyToolManager::changedCanvas, this, &WindowDocks::follow);
}

QDockWidget *WindowDocks::create(VyDockFactoryBase *factory)
{
    // One dock widget for each id: a second call returns the first one. If the factory makes none,
    // nothing is remembered and the next call tries again.
    if (!m_docks.contains(factory->id())) {
        QDockWidget *dock = factory->createDockWidget();
        if (!dock)
            return nullptr;
        // Has to be set before add(), which uses it as the key; the window also finds the
        // remembered place of a dock widget by this name.
        dock->setObjectName(factory->id());
        add(dock, area(factory->defaultDockPosition()));
    }
    return m_docks.value(factory->id());
}

void WindowDocks::createRegistered()
{
    const QList<VyDockFactoryBase *> factories = VyDockRegistry::instance()->values();
    for (VyDockFactoryBase *factory : factories)
        create(factory);
}

void WindowDocks::add(QDockWidget *dock, Qt::DockWidgetArea area)
{
    m_docks.insert(dock->objectName(), dock);
    // With small icons of 16 pixels this leaves 64 for the buttons beside the title.
    const int buttons = 4 * dock->style()->pixelMetric(QStyle::PM_SmallIconSize);
    const int title = dock->fontMetrics().horizontalAdvance(dock->windowTitle()) + buttons; // so that it can be read
    dock->setMinimumWidth(std::max(dock->minimumWidth(), title)); // one that has to grow later pushes the document aside
    KAcceleratorManager::setNoAccel(dock); // its title would show the ampersand
    // False if the window remembers no place for this name; only then does the default area count.
    if (!m_window->restoreDockWidget(dock)) // where the user left it the last time
        m_window->addDockWidget(area, dock);
    m_menu->addAction(dock->toggleViewAction());
    // One that is added late would otherwise have no canvas until people change to another, as
    // follow() passes over the canvas it knows.
    if (auto *observer = dynamic_cast<VyCanvasObserverBase *>(dock); observer && m_canvas)
        observer->setCanvas(m_canvas);
    // The name is copied because the signal comes from the destructor of QObject, when the dock
    // widget is no longer one. Without this the hash would keep a dangling pointer.
    connect(dock, &QObject::destroyed, this, [this, name = dock->objectName()] { m_docks.remove(name); });
}

QList<QDockWidget *> WindowDocks::docks() const
{
    return m_docks.values();
}

KActionMenu *WindowDocks::menu() const
{
    return m_menu;
}

void WindowDocks::follow(VyCanvasBase *canvas)
{
    // A change to no canvas is passed over, as is one to a canvas in another window: the window
    // keeps its last canvas until forgetCanvas().
    if (!canvas || canvas == m_canvas || !standsIn(m_window, canvas))
        return;
    const bool hadCanvas = m_canvas;
    m_canvas = canvas;
    for (QDockWidget *dock : qAsConst(m_docks)) {
        auto *observer = dynamic_cast<VyCanvasObserverBase *>(dock);
        if (!observer)
            continue;
        observer->setCanvas(canvas);
        if (hadCanvas)
            observer->unsetCanvas(); // of the one before
    }
    Q_EMIT canvasChanged(canvas);
}

void WindowDocks::forgetCanvas()
{
    // A second call emits nothing.
    if (!m_canvas)
        return;
    // From here on add() gives no canvas to new dock widgets, and follow() no longer takes the
    // same canvas for one it has.
    m_canvas = nullptr;
    for (QDockWidget *dock : qAsConst(m_docks)) {
        if (auto *observer = dynamic_cast<VyCanvasObserverBase *>(dock))
            observer->unsetCanvas();
    }
    Q_EMIT canvasChanged(nullptr);
}
