// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskModule.h"

#include "Project.h"
#include "TaskCommands.h"
#include "XMLLoaderObject.h"

#include <QDomDocument>
#include <VyXml.h>
#include <VyXmlDocument.h>

namespace Mondrel
{
Project *copyForModule(const Project &project, const Node &task)
{
    QDomDocument document;
    QDomElement root = document.createElement(QStringLiteral("tarvo"));
    document.appendChild(root);
    project.save(root, ScheduleId::None);
    VyXmlDocument text;
    text.setContent(VyXml::toXml(root.firstChildElement()), false);

    auto *copy = new Project;
    XMLLoaderObject context;
    copy->load(text.documentElement(), context);
    copy->forgetProgress();
    copy->setName(task.name());
    copy->setLeader(task.leader());
    copy->setDescription(task.description());

    Node *const kept = copy->findNode(task.id());
    if (kept && kept->parentNode() != copy)
        NodeMoveCmd(kept, copy, 0).redo();
    const auto tasks = copy->childNodes();
    for (Node *other : tasks) {
        if (other != kept)
            NodeDeleteCmd(other).redo();
    }
    return copy;
}
}
