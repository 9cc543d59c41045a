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
// Makes a project of one task and what is below it, by saving the whole project as XML, loading
// that as a new one and deleting the rest there. The caller gets the new object.
Project *copyForModule(const Project &project, const Node &task)
{
    QDomDocument document;
    QDomElement root = document.createElement(QStringLiteral("tarvo"));
    document.appendChild(root);
    project.save(root, ScheduleId::None);
    VyXmlDocument text;
    text.setContent(VyXml::toXml(root.firstChildElement()), false);

    auto *module = new Project;
    XMLLoaderObject context;
    module->load(text.documentElement(), context);
    module->forgetProgress();
    module->setName(task.name());
    module->setLeader(task.leader());
    module->setDescription(task.description());

    Node *const kept = module->findNode(task.id());
    // It has to move to the top first, or it would be deleted with its parent.
    if (kept && kept->parentNode() != module)
        NodeMoveCmd(kept, module, 0).redo();
    const auto tasks = module->childNodes();
    for (Node *other : tasks) {
        if (other != kept)
            NodeDeleteCmd(other).redo();
    }
    return module;
}
}
