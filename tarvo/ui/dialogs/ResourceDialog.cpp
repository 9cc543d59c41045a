// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResourceDialog.h"

#include "Allocation.h"
#include "Project.h"
#include "PropertyForm.h"
#include "ResourceCommands.h"
#include "ResourceModel.h"

#include <KLocalizedString>
#include <QListWidget>
#include <QTabWidget>

namespace Mondrel
{
// Edits a resource: its editable properties in a form on one page, the members of a team in a list
// with check boxes on the other. The form reads and writes through functions of ResourceModel,
// while the list is compared with the member ids stored when the dialog was opened. Both report
// changes to the dialog, and buildCommand joins the commands of both in one macro.
ResourceDialog::ResourceDialog(Project &project, Resource *resource, QWidget *parent)
    : EditingDialog(i18n("Resource Settings"), parent)
    , m_resource(resource)
    , m_members(new QListWidget)
    , m_formerMembers(resource->teamMemberIds())
{
    using R = ResourceModel;
    QList<int> properties;
    for (int property = 0; property < R::columnMap().keyCount(); ++property) {
        if (R::isEditable(property))
            properties << property;
    }
    m_form = new PropertyForm({[resource](int property, int role) { return R::data(resource, property, role); },
                               [](int property) { return R::headerData(property, Qt::DisplayRole).toString(); },
                               &R::createDelegate,
                               [resource](int property, const QVariant &value) { return R::setData(resource, property, value, Qt::EditRole); }},
                              properties);

    const auto resources = project.resourceList();
    for (const Resource *other : resources) {
        // Neither the resource itself nor another team is offered as a member.
        if (other == resource || other->type() == Resource::Type_Team)
            continue;
        auto *item = new QListWidgetItem(nameAmongAll(*other), m_members);
        item->setCheckState(m_formerMembers.contains(other->id()) ? Qt::Checked : Qt::Unchecked);
        item->setData(Qt::UserRole, other->id());
    }
    auto *pages = new QTabWidget(this);
    pages->addTab(m_form, i18n("General"));
    pages->addTab(m_members, i18n("Team Members"));
    setMainWidget(pages);

    // This asks the form and not the resource, so the page follows a type that is only entered so
    // far. The 1 is the place of the members' page, given by the order of the addTab calls.
    const auto showMembers = [this, pages] { pages->setTabEnabled(1, m_form->value(R::ResourceType).toInt() == Resource::Type_Team); };
    showMembers();
    connect(m_form, &PropertyForm::changed, this, showMembers);
    connect(m_form, &PropertyForm::changed, this, &ResourceDialog::setChanged);
    connect(m_members, &QListWidget::itemChanged, this, &ResourceDialog::setChanged);
    watch(*resource);
}

MacroCommand *ResourceDialog::buildCommand()
{
    auto macro = std::make_unique<MacroCommand>(i18nc("(qtundo-format)", "Modify resource"));
    m_form->addCommands(*macro);
    for (int row = 0; row < m_members->count(); ++row) {
        const QListWidgetItem *item = m_members->item(row);
        const QString id = item->data(Qt::UserRole).toString();
        const bool wanted = item->checkState() == Qt::Checked;
        // The first test skips what the user left alone, the second what is already so. If
        // somebody was ticked here and has joined the team elsewhere meanwhile, wanted and the
        // present state are both true and no command is needed. A member removed elsewhere and
        // untouched here isn't brought back.
        if (wanted == m_formerMembers.contains(id) || wanted == m_resource->teamMemberIds().contains(id))
            continue;
        if (wanted)
            macro->addCommand(new AddResourceTeamCmd(m_resource, id));
        else
            macro->addCommand(new RemoveResourceTeamCmd(m_resource, id));
    }
    return orNull(std::move(macro));
}
}
