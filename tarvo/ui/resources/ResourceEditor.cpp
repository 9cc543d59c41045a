// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResourceEditor.h"

#include "Project.h"
#include "ResourceCommands.h"

#include <KLocalizedString>
#include <QAction>
#include <VyDocument.h>

namespace Mondrel
{
// Edits a project's resources and their groups in a double tree. Adding goes through commands on
// the document, while deleting just emits the chosen objects for a receiver to handle. The
// handlers don't check for a project or a selection themselves: they rely on updateActions to have
// disabled what can't be done.
ResourceEditor::ResourceEditor(VyPart *part, VyDocument *document, QWidget *parent)
    : TreePage(part, document, parent)
{
    using R = ResourceModel;
    showDoubleTree(&m_resources, {R::ResourceName},
                   {R::ResourceType, R::ResourceInitials, R::ResourceEmail, R::ResourceCalendar, R::ResourceUnits, R::ResourceAvailableFrom,
                    R::ResourceAvailableUntil, R::ResourceNormalRate, R::ResourceOvertimeRate, R::ResourceAccount});
    m_addGroup = addViewAction(i18n("Add Group"), QStringLiteral("resource-group-new"), [this] { addGroup(); });
    m_addResource = addViewAction(i18n("Add Resource"), QStringLiteral("list-add-user"), [this] { addResource(); });
    m_delete = addViewAction(i18n("Delete"), QStringLiteral("edit-delete"), [this] { deleteSelected(); });
    // Has to come after the three actions are created, as updateActions uses their pointers.
    updateActions();
}

Resource *ResourceEditor::currentResource() const
{
    return m_resources.resource(currentRow());
}

ResourceGroup *ResourceEditor::currentResourceGroup() const
{
    // A group's row has no resource, so the row itself is then looked up as a group. The result is
    // null if it is neither.
    const Resource *resource = currentResource();
    return resource ? resource->parentGroup() : m_resources.group(currentRow());
}

void ResourceEditor::updateActions()
{
    const bool canWrite = project() && isReadWrite();
    m_addGroup->setEnabled(canWrite);
    // With one group the target is clear even if nothing is selected. With two and no selection
    // the action is off, because addResource would fall back to the first group.
    m_addResource->setEnabled(canWrite && (currentResourceGroup() || project()->resourceGroupCount() == 1));
    m_delete->setEnabled(canWrite && !selectedRows().isEmpty());
}

QString ResourceEditor::popupMenuFor(const QModelIndex &index) const
{
    return m_resources.resource(index) ? QStringLiteral("resource_popup") : QString();
}

void ResourceEditor::addGroup()
{
    auto *group = new ResourceGroup;
    group->setName(i18n("Group"));
    document()->addCommand(new AddResourceGroupCmd(project(), group, i18nc("(qtundo-format)", "Add resource group")));
    // The index is asked for after the command was added, since the group needs a row in the model
    // before its name can be edited.
    edit(m_resources.index(group));
}

void ResourceEditor::addResource()
{
    ResourceGroup *const group = currentResourceGroup() ? currentResourceGroup() : project()->resourceGroupAt(0);
    auto *resource = new Resource;
    resource->setName(i18n("Resource"));
    // A material group gets a material resource, and a group of another type gets one for work.
    resource->setType(group->type() == ResourceGroup::Type_Material ? Resource::Type_Material : Resource::Type_Work);
    document()->addCommand(new AddResourceCmd(group, resource, i18nc("(qtundo-format)", "Add resource")));
    edit(m_resources.index(resource));
}

void ResourceEditor::deleteSelected()
{
    QObjectList objects;
    const auto rows = selectedRows();
    for (const QModelIndex &row : rows) {
        Resource *const resource = m_resources.resource(row);
        if (!resource)
            objects << m_resources.group(row);
        else if (!objects.contains(resource->parentGroup())) // goes with its group
            objects << resource;
    }
    // Groups and resources travel in one list, so the receiver has to tell them apart by type.
    Q_EMIT deleteObjectList(objects);
}
}
