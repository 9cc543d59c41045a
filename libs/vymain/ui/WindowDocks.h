// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QObject>

class KActionMenu;
class QDockWidget;
class VyCanvasBase;
class VyDockFactoryBase;
class VyMainWindow;

/// The dock widgets of a window. Those that observe the canvas learn which one people work on.
class WindowDocks : public QObject
{
    Q_OBJECT
public:
    explicit WindowDocks(VyMainWindow *window);

    QDockWidget *create(VyDockFactoryBase *factory);
    /// One for each kind that the suite knows by now.
    void createRegistered();
    /// Places a dock widget in the window and its switch in the menu.
    void add(QDockWidget *dock, Qt::DockWidgetArea area);
    QList<QDockWidget *> docks() const;
    KActionMenu *menu() const;

    /// The view of the window goes, and its canvas with it.
    void forgetCanvas();

Q_SIGNALS:
    void canvasChanged(VyCanvasBase *canvas); ///< The observers already have it.

private:
    void follow(VyCanvasBase *canvas);

    VyMainWindow *m_window;
    KActionMenu *m_menu;
    QHash<QString, QDockWidget *> m_docks;
    VyCanvasBase *m_canvas = nullptr;
};
