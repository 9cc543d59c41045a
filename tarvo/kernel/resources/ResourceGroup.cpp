// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResourceGroup.h"

#include "Choice.h"
#include "Project.h"
#include "ProjectFields.h"
#include "Resource.h"
#include "assign.h"

namespace Mondrel
{
ResourceGroup::ResourceGroup() = default;

ResourceGroup::ResourceGroup(const ResourceGroup *other)
{
    copyFields(ProjectFields::resourceGroup(), *other, *this);
}

ResourceGroup::~ResourceGroup()
{
    qDeleteAll(m_resources);
}

void ResourceGroup::changed()
{
    if (!m_project)
        return;
    Q_EMIT m_project->resourceGroupChanged(this);
    m_project->touch();
}

void ResourceGroup::setId(const QString &id)
{
    if (assign(m_id, id))
        changed();
}

void ResourceGroup::setName(const QString &name)
{
    if (assign(m_name, name))
        changed();
}

void ResourceGroup::setType(int type)
{
    if (type >= Type_Work && type <= Type_Material && assign(m_type, type))
        changed();
}

QString ResourceGroup::typeToString(bool translated) const
{
    static const Choice types[] = {{"Work", ki18n("Work")}, {"Material", ki18n("Material")}};
    return choiceToString(types, m_type, translated);
}

bool ResourceGroup::isScheduled() const
{
    return std::any_of(m_resources.cbegin(), m_resources.cend(), [](const Resource *resource) { return resource->isScheduled(); });
}
}
