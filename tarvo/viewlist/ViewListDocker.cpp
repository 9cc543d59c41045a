// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ViewListDocker.h"

#include "mndpart.h"
#include "mndview.h"
#include "mndviewlist.h"

#include <KLocalizedString>

namespace Mondrel
{
// Shows the view list of a main view in a dock and marks the title when the list is modified. The
// list's signal can only set the mark, while the part's carries a bool and can clear it as well.
// setView needs a view that isn't null, and drops the connections to the former one before it
// makes the new ones.
ViewListDocker::ViewListDocker()
{
    updateWindowTitle(false);
}

void ViewListDocker::setView(View *view)
{
    if (m_view) {
        m_view->viewList()->disconnect(this);
        m_view->getPart()->disconnect(this);
    }
    m_view = view;
    setWidget(view->viewList());
    // A dock that is already visible doesn't show a newly set widget by itself.
    view->viewList()->show();
    updateWindowTitle(false);
    connect(view->viewList(), &ViewListWidget::modified, this, &ViewListDocker::slotModified);
    connect(view->getPart(), QOverload<bool>::of(&Part::viewlistModified), this, &ViewListDocker::updateWindowTitle);
}

View *ViewListDocker::view() const
{
    return m_view;
}

ViewListWidget *ViewListDocker::viewList() const
{
    return m_view ? m_view->viewList() : nullptr;
}

void ViewListDocker::slotModified()
{
    updateWindowTitle(true);
}

void ViewListDocker::updateWindowTitle(bool modified)
{
    setWindowTitle(modified ? i18nc("@title:window", "View Selector [modified]") : i18nc("@title:window", "View Selector"));
}

QString ViewListDockerFactory::id() const
{
    return QStringLiteral("MondrelViewList");
}

QDockWidget *ViewListDockerFactory::createDockWidget()
{
    return new ViewListDocker;
}
}
