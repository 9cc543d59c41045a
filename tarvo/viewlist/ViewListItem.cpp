// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ViewListItem.h"

#include "ViewBase.h"

#include <QDomElement>
#include <VyDocument.h>

namespace Mondrel
{
// Holds what the view list knows about a category or a view, and writes it to the document in the
// form that View::createSavedViews reads. Defaults aren't written out: a default name is saved as
// an empty string and a default tip as this marker, so both can be filled in again on loading.
const QString defaultTip = QStringLiteral("TIP_USE_DEFAULT_TEXT");

ViewListItem::ViewListItem(QTreeWidget *tree, const QString &tag, const QStringList &texts, int type)
    : QTreeWidgetItem(tree, texts, type)
    , m_tag(tag)
{
}

ViewListItem::ViewListItem(QTreeWidgetItem *parent, const QString &tag, const QStringList &texts, int type)
    : QTreeWidgetItem(parent, texts, type)
    , m_tag(tag)
{
}

ViewListItem::ViewListItem(const QString &tag, const QStringList &texts, int type)
    : QTreeWidgetItem(texts, type)
    , m_tag(tag)
{
}

QString ViewListItem::viewType() const
{
    if (type() != View || !m_view)
        return QString();
    // Drops the namespace: in "Mondrel::ReportView" the last colon is at 8, so mid(9) gives
    // "ReportView". Without a colon, -1 + 1 keeps the whole name.
    const QString name = QLatin1String(m_view->metaObject()->className());
    return name.mid(name.lastIndexOf(QLatin1Char(':')) + 1);
}

ViewBase *ViewListItem::view() const
{
    return m_view;
}

void ViewListItem::setView(ViewBase *view)
{
    m_view = view;
}

VyDocument *ViewListItem::document() const
{
    return m_document;
}

void ViewListItem::setDocument(VyDocument *document)
{
    m_document = document;
}

void ViewListItem::setReadWrite(bool readWrite)
{
    if (type() == View && m_view)
        m_view->updateReadWrite(readWrite);
}

void ViewListItem::save(QDomElement &element) const
{
    element.setAttribute(QStringLiteral("itemtype"), type());
    element.setAttribute(QStringLiteral("tag"), m_tag);
    if (type() == View)
        element.setAttribute(QStringLiteral("viewtype"), viewType());
    element.setAttribute(QStringLiteral("name"), text(0) == m_info.name ? QString() : text(0));
    // A view carries its default tip as text, a category has an empty one, so each needs its own
    // test.
    const bool hasDefaultTip = type() == View ? toolTip(0) == m_info.tip : toolTip(0).isEmpty();
    element.setAttribute(QStringLiteral("tooltip"), hasDefaultTip ? defaultTip : toolTip(0));
}
}
