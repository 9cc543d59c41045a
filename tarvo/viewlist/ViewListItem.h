// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoprivate_export.h"

#include <QPointer>
#include <QTreeWidgetItem>

class QDomElement;
class VyDocument;

namespace Mondrel
{
class ViewBase;

/// How a kind of view or category is called as long as the user doesn't say otherwise.
/// A type of view, and what the dialog calls it that adds one.
struct AddableView {
    QString type, text;
};

struct ViewInfo {
    QString name, tip;
};

/// Stands in files and factories for the default tooltip.
extern TARVOPRIVATE_EXPORT const QString defaultTip;

/// An entry of the view selector: a category, or a view in one. Its tag never changes.
class TARVOPRIVATE_EXPORT ViewListItem : public QTreeWidgetItem
{
public:
    enum ItemType {
        Category = 0,
        View = QTreeWidgetItem::UserType,
    };

    ViewListItem(QTreeWidget *tree, const QString &tag, const QStringList &texts, int type = View);
    ViewListItem(QTreeWidgetItem *parent, const QString &tag, const QStringList &texts, int type = View);
    ViewListItem(const QString &tag, const QStringList &texts, int type = View);

    QString tag() const { return m_tag; }
    void setViewInfo(const ViewInfo &info) { m_info = info; }
    QString viewType() const; ///< The name of the view's class; empty for a category.

    ViewBase *view() const; ///< Not owned.
    void setView(ViewBase *view);
    VyDocument *document() const;
    void setDocument(VyDocument *document);
    void setReadWrite(bool readWrite);

    void save(QDomElement &element) const;

private:
    QString m_tag;
    ViewInfo m_info;
    QPointer<ViewBase> m_view;
    QPointer<VyDocument> m_document;
};
}
