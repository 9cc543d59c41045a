// SPDX-License-Identifier: LGPL-2.0-or-later
// Brings the tasks of other files into the project
#include "Factory.h"
#include "InsertProjectCmd.h"
#include "Project.h"
#include "mndpart.h"

#include <KLocalizedString>
#include <VyAsk.h>

namespace Mondrel
{
void Part::insertFile(const QString &url, Node *parent, Node *after)
{
    insertFrom(url, parent, after, false);
}

void Part::insertModule(const QString &url, Node *parent, Node *after)
{
    insertFrom(url, parent, after, true);
}

void Part::insertFrom(const QString &url, Node *parent, Node *after, bool movesDates)
{
    auto *part = new PartPart(this);
    auto *document = new Part(part);
    part->setDocument(document);
    document->disconnect(); // nobody is to hear of it
    document->setAutoSave(0);

    // The project may change while the file is being read.
    const QPointer<Node> guardedParent(parent), guardedAfter(after);
    connect(part, &KParts::ReadOnlyPart::canceled, this, [part](const QString &message) {
        if (!message.isEmpty() && message != QLatin1String("USER_CANCELED"))
            VyAsk::tell(VyAsk::Error, message);
        part->deleteLater();
    });
    connect(part, QOverload<>::of(&KParts::ReadOnlyPart::completed), this, [=] {
        const auto isGone = [](const Node *asked, const QPointer<Node> &node) { return asked && (!node || !(node->isInProject() || node->type() == Node::Type_Project)); };
        if (isGone(parent, guardedParent) || isGone(after, guardedAfter)) {
            VyAsk::tell(VyAsk::Sorry, i18n("The task where the file was to be inserted no longer exists."));
        } else {
            Project &project = document->getProject();
            if (movesDates)
                project.moveFixedDates(int(project.constraintStartTime().date().daysTo(m_project->constraintStartTime().date())));
            insertProject(project, guardedParent, guardedAfter);
        }
        part->deleteLater();
    });
    part->openUrl(QUrl(url));
}

bool Part::insertProject(Project &project, Node *parent, Node *after)
{
    const QStringList taken = m_project->nodeDict().keys();
    const QList<Node *> nodes = project.allNodes();
    for (Node *node : nodes)
        node->setId(project.uniqueNodeId(taken, 1));
    auto command = std::make_unique<InsertProjectCmd>(&project, parent ? parent : m_project, after, i18nc("(qtundo-format)", "Insert project"));
    if (!command->isEmpty())
        addCommand(command.release());
    return true;
}
}
