// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoprivate_export.h"

#include <QDockWidget>
#include <QPointer>
#include <VyDockFactoryBase.h>

namespace Mondrel
{
class View;
class ViewListWidget;

/// Shows the view selector of the main view that stands in the window.
class TARVOPRIVATE_EXPORT ViewListDocker : public QDockWidget
{
    Q_OBJECT
public:
    ViewListDocker();

    void setView(View *view); ///< The selector stays the view's own.
    View *view() const;
    ViewListWidget *viewList() const;

public Q_SLOTS:
    void slotModified();
    void updateWindowTitle(bool modified);

private:
    QPointer<View> m_view;
};

class TARVOPRIVATE_EXPORT ViewListDockerFactory : public VyDockFactoryBase
{
public:
    QString id() const override;
    DockPosition defaultDockPosition() const override { return DockLeft; }
    QDockWidget *createDockWidget() override;
};
}
