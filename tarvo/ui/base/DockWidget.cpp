// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DockWidget.h"

#include <QMainWindow>

namespace Mondrel
{
// Moves a dock between its view and the main window; deactivate saves the area and visibility that
// the next activate restores.
DockWidget::DockWidget(const QString &identity, const QString &title, QWidget *view, Qt::DockWidgetArea area)
    : QDockWidget(title, view)
    , m_view(view)
    , m_area(area)
{
    setObjectName(identity);
    hide();
}

void DockWidget::activate(QMainWindow *window)
{
    window->addDockWidget(m_area, this);
    setVisible(m_shown);
}

void DockWidget::deactivate(QMainWindow *window)
{
    // Must be read before removeDockWidget, which hides the dock.
    m_shown = !isHidden();
    m_area = window->dockWidgetArea(this);
    window->removeDockWidget(this);
    setParent(m_view);
    hide();
}
}
