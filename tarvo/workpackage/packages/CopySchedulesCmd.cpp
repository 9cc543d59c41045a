// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CopySchedulesCmd.h"

#include "NodeSchedule.h"
#include "Project.h"
#include "ScheduleManager.h"
#include "XMLLoaderObject.h"
#include "fileformat.h"

#include <VyXml.h>
#include <VyXmlDocument.h>

using namespace Mondrel;

namespace MondrelWork
{
namespace
{
QByteArray snapshotOf(const Project &project)
{
    QDomDocument document;
    QDomElement root = document.createElement(QStringLiteral("snapshot"));
    document.appendChild(root);
    project.save(root);
    return VyXml::toXml(root);
}

void clearSchedules(Project &project, Node &node)
{
    const QList<ScheduleManager *> managers = project.scheduleManagers();
    for (ScheduleManager *manager : managers) {
        project.takeScheduleManager(manager);
        delete manager;
    }
    const QList<Schedule *> schedules = node.schedules();
    for (Schedule *schedule : schedules)
        delete node.takeSchedule(schedule);
}
}

CopySchedulesCmd::CopySchedulesCmd(const Project &from, Project &to, const QString &text)
    : NamedCommand(text)
    , m_project(to)
    , m_old(snapshotOf(to))
    , m_new(snapshotOf(from))
{
}

void CopySchedulesCmd::load(const QByteArray &snapshot)
{
    Node *const node = m_project.childNode(0);
    clearSchedules(m_project, *node);

    VyXmlDocument document;
    document.setContent(snapshot, false);
    const VyXmlElement project = document.documentElement().firstChildElement(QStringLiteral("project"));
    const QString schedules = QStringLiteral("schedules");
    XMLLoaderObject context;
    context.setProject(&m_project);

    auto manager = std::make_unique<ScheduleManager>(m_project);
    const VyXmlElement managerElement = project.firstChildElement(schedules).firstChildElement(QStringLiteral("tarvo"));
    long current = ScheduleId::None;
    if (!managerElement.isNull() && manager->loadXML(managerElement, context)) {
        current = shownSchedule(manager.get());
        m_project.addScheduleManager(manager.release());
    }
    const VyXmlElement element = project.firstChildElement(QStringLiteral("task")).firstChildElement(schedules).firstChildElement(QStringLiteral("schedule"));
    auto schedule = std::make_unique<NodeSchedule>();
    if (!element.isNull() && schedule->loadXML(element, context)) {
        schedule->setNode(node);
        node->addSchedule(schedule.release());
    }
    m_project.setCurrentSchedule(current);
    node->changed();
}
}
