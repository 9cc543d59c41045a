// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ResourceItemModel.h"
#include "TreePage.h"

#include <QObjectList>

namespace Mondrel
{
/// People and material, in groups.
class MONDRELUI_EXPORT ResourceEditor : public TreePage
{
    Q_OBJECT
public:
    ResourceEditor(VyPart *part, VyDocument *document, QWidget *parent);

    Resource *currentResource() const override;
    ResourceGroup *currentResourceGroup() const override; ///< Also that of the selected resource.

Q_SIGNALS:
    // May mix groups and resources. A resource is left out if its group is already in the list.
    void deleteObjectList(QObjectList objects);

protected:
    void updateActions() override;
    QString popupMenuFor(const QModelIndex &index) const override;

private:
    void addGroup();
    void addResource();
    void deleteSelected();

    ResourceItemModel m_resources;
    // Created in the constructor, which then calls updateActions. A call before that would use
    // pointers that aren't set.
    QAction *m_addGroup, *m_addResource, *m_delete;
};
}
