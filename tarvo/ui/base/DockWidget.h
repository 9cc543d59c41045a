// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <QDockWidget>

class QMainWindow;

namespace Mondrel
{
/// A dock widget of one view: it stands in the window only while that view is active.
class MONDRELUI_EXPORT DockWidget : public QDockWidget
{
    Q_OBJECT
public:
    DockWidget(const QString &identity, const QString &title, QWidget *view, Qt::DockWidgetArea area = Qt::RightDockWidgetArea);

    void activate(QMainWindow *window);
    void deactivate(QMainWindow *window);

private:
    QWidget *m_view; ///< Owns it while it is away.
    Qt::DockWidgetArea m_area;
    bool m_shown = true;
};
}
