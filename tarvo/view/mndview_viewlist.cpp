// SPDX-License-Identifier: LGPL-2.0-or-later
// Makes the views: as the document remembers them, as in another window, or the usual ones
#include "PlainText.h"
#include "ReportView.h"
#include "mndpart.h"
#include "mndview.h"
#include "mndviewlist.h"
#include "tarvoDbg.h"

#include <KLocalizedString>
#include <QApplication>
#include <QDomDocument>
#include <QScopedValueRollback>
#include <QStackedWidget>
#include <VyXmlDocument.h>
#include <kdebug.h>

namespace Mondrel
{
// Fills a window with views and then keeps its view list in step with other windows. The list is
// built first and connected afterwards, so building isn't reported as a change. Later changes go
// from the list's signals to the part, while addViewListItem and removeViewListItem repeat here
// what happened in another window. These two must not report it again: the one blocks the list's
// signals, the other sets m_followsOtherWindow. Each window has items of its own, so they are
// matched by tag.
void View::initiateViews()
{
    QApplication::setOverrideCursor(Qt::WaitCursor);
    createViews();
    connect(m_viewlist, &ViewListWidget::activated, this, &View::slotViewActivated);
    connect(m_viewlist, &ViewListWidget::viewListItemRemoved, this, [this](ViewListItem *item) {
        if (!m_followsOtherWindow)
            getPart()->removeViewListItem(this, item);
    });
    connect(m_viewlist, &ViewListWidget::viewListItemInserted, this, [this](ViewListItem *item, ViewListItem *parent, int index) {
        if (!m_followsOtherWindow)
            getPart()->insertViewListItem(this, item, parent, index);
    });
    connect(m_viewlist, &ViewListWidget::modified, this, [this] {
        if (!m_followsOtherWindow)
            getPart()->viewlistModified(this);
    });
    connect(m_tab, &QStackedWidget::currentChanged, this, &View::slotCurrentChanged);
    // Set when the list is filled, not earlier, because createViews in another window copies from
    // one that has views.
    m_hasViews = true;
    loadContext();
    slotViewSchedule(currentScheduleManager()); // the views were not there when it was chosen
    QApplication::restoreOverrideCursor();
}

void View::createViews()
{
    const QSignalBlocker blocker(m_viewlist); // nobody has changed anything
    const QList<View *> windows = getPart()->registeredViews();
    // An open window goes before the saved context, since its views may have changed after the
    // document was loaded. This window is passed over, as it can't be its own model.
    const auto other = std::find_if(windows.begin(), windows.end(), [this](const View *view) { return view != this && view->hasViews(); });
    const Context *saved = getPart()->context();
    if (other != windows.end())
        copyViews(**other);
    else if (saved && saved->isLoaded())
        createSavedViews(saved->context());
    else
        createDefaultViews();
}

void View::createSavedViews(const VyXmlElement &context)
{
    const VyXmlElement categories = context.firstChildElement(QStringLiteral("categories"));
    if (categories.isNull())
        kWarning(tarvoDbg()) << "No categories";
    for (VyXmlElement element = categories.firstChildElement(); !element.isNull(); element = element.nextSiblingElement()) {
        if (element.tagName() != QLatin1String("category"))
            continue;
        const QString tag = element.attribute(QStringLiteral("tag"));
        // ViewListItem::save writes an empty name for a default one, so the default is looked up
        // again by tag here and isn't fixed in the document.
        const QString name = element.attribute(QStringLiteral("name"));
        const QString tip = element.attribute(QStringLiteral("tooltip"), defaultTip);
        ViewListItem *category = m_viewlist->addCategory(tag, name.isEmpty() ? defaultCategoryInfo(tag).name : name);
        // An empty tip is what save() takes for the default of a category, so the marker itself
        // must not end up in the item.
        category->setToolTip(0, tip == defaultTip ? QString() : plainToolTip(tip));
        for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            if (child.tagName() != QLatin1String("view"))
                continue;
            ViewBase *view = createView(category, child.attribute(QStringLiteral("viewtype")), child.attribute(QStringLiteral("tag")),
                                        child.attribute(QStringLiteral("name")), child.attribute(QStringLiteral("tooltip")), -1);
            const VyXmlElement settings = child.firstChildElement(QStringLiteral("settings"));
            // Where createView gave no view, its settings are skipped and the loop goes on with
            // the next.
            if (view && !settings.isNull())
                view->loadContext(settings);
        }
    }
}

void View::copyViews(const View &other)
{
    const QList<ViewListItem *> categories = other.viewList()->categories();
    for (const ViewListItem *category : categories) {
        // The category is added by itself first, so one without views is copied too; its views
        // then find it by tag.
        addViewListItem(category, nullptr, -1);
        for (int i = 0; i < category->childCount(); ++i)
            addViewListItem(static_cast<const ViewListItem *>(category->child(i)), category, -1);
    }
}

// ---- Changes in another window

namespace
{
/// The new view looks like the other one; a report is even the same.
void copySettings(const ViewBase &from, ViewBase &to)
{
    // saveContext writes to a QDomElement but loadContext reads a VyXmlElement, so the settings
    // pass from one to the other as bytes.
    QDomDocument document;
    QDomElement settings = document.createElement(QStringLiteral("settings"));
    document.appendChild(settings);
    from.saveContext(settings);
    VyXmlDocument copy;
    copy.setContent(document.toByteArray(), false);
    to.loadContext(copy.documentElement());
    const auto *report = qobject_cast<const ReportView *>(&from);
    auto *newReport = qobject_cast<ReportView *>(&to);
    if (report && newReport)
        newReport->setDefinition(report->definition());
}
}

void View::addViewListItem(const ViewListItem *item, const ViewListItem *parent, int index)
{
    if (!item)
        return;
    // The blocker restores the former state when it ends, so the list stays blocked between calls
    // from copyViews, where createViews has already blocked it.
    const QSignalBlocker blocker(m_viewlist);
    if (parent) {
        // parent belongs to the other window's list and can't take a view of this one; its tag
        // leads to the counterpart here.
        ViewListItem *category = m_viewlist->findCategory(parent->tag());
        if (!category) // made together with its first view
            category = m_viewlist->addCategory(parent->tag(), parent->text(0));
        const QString tip = item->toolTip(0).isEmpty() ? defaultTip : item->toolTip(0); // a new one has none yet
        ViewBase *view = createView(category, item->viewType(), item->tag(), item->text(0), tip, index);
        if (view && item->view())
            copySettings(*item->view(), *view);
    } else if (item->type() == ViewListItem::Category) {
        m_viewlist->addCategory(item->tag(), item->text(0))->setToolTip(0, item->toolTip(0));
    }
}

void View::removeViewListItem(const ViewListItem *item)
{
    ViewListItem *mine = item ? m_viewlist->findItem(item->tag()) : nullptr;
    if (!mine)
        return;
    // A flag and not a blocker, so other listeners still hear the list while the lambdas of
    // initiateViews keep quiet. Without it, a removal made elsewhere would be reported to the part
    // a second time.
    const QScopedValueRollback<bool> follows(m_followsOtherWindow, true);
    // Out of the list first, then the view, and the item last, since the view is reached through
    // it.
    m_viewlist->takeViewListItem(mine);
    delete mine->view();
    delete mine;
}
}
