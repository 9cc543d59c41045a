// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CopySchedulesCmd.h"

#include "Project.h"
#include "ProjectReader.h"
#include "ScheduleManager.h"
#include "Task.h"
#include "XMLLoaderObject.h"
#include "fileformat.h"

#include <VyXml.h>
#include <VyXmlDocument.h>

using namespace Mondrel;

namespace MondrelWork
{
namespace
{
/// What is planned of the task, without what was done.
QByteArray snapshotOf(const Project &project)
{
    QDomDocument document;
    QDomElement whole = document.createElement(QStringLiteral("whole")), plan = document.createElement(QStringLiteral("plan"));
    // Saves the whole project into a scratch tree, from which only the schedules and the first
    // task are kept.
    project.save(whole);
    QDomElement task = whole.firstChildElement().firstChildElement(QStringLiteral("task"));
    for (const char *done : {"document", "workpackage", "sent"}) {
        while (!task.firstChildElement(QLatin1String(done)).isNull())
            task.removeChild(task.firstChildElement(QLatin1String(done)));
    }
    // appendChild() moves the element out of the scratch tree, giving plan the children schedules
    // and task that load() looks for.
    plan.appendChild(whole.firstChildElement().firstChildElement(QStringLiteral("schedules")));
    plan.appendChild(task);
    return VyXml::toXml(plan);
}

void clearSchedules(Project &project)
{
    // Works on a copy of the list, because taking a manager out alters the project's own. A taken
    // manager belongs to the caller, hence the delete.
    const QList<ScheduleManager *> managers = project.scheduleManagers();
    for (ScheduleManager *manager : managers) {
        project.takeScheduleManager(manager);
        delete manager;
    }
}
}

// Both states are stored as XML at construction, so later changes to either project don't alter
// what load() is given.
CopySchedulesCmd::CopySchedulesCmd(const Project &from, Project &to, const QString &text)
    : NamedCommand(text)
    , m_project(to)
    , m_old(snapshotOf(to))
    , m_new(snapshotOf(from))
{
}

bool CopySchedulesCmd::changesSomething() const
{
    // Compares the serialised text, so a difference only in the removed elements, such as "sent",
    // does not count.
    return m_old != m_new;
}

void CopySchedulesCmd::load(const QByteArray &snapshot)
{
    // Old managers go first, or they would remain beside the loaded one.
    clearSchedules(m_project);

    VyXmlDocument document;
    document.setContent(snapshot, false);
    const VyXmlElement plan = document.documentElement();
    XMLLoaderObject context;
    context.setProject(&m_project);

    auto manager = std::make_unique<ScheduleManager>(m_project);
    const VyXmlElement managerElement = plan.firstChildElement(QStringLiteral("schedules")).firstChildElement(QStringLiteral("tarvo"));
    long current = ScheduleId::None;
    // Without a readable manager the project is left with no schedule and current stays None; the
    // unique_ptr then frees the unused object.
    if (!managerElement.isNull() && manager->loadXML(managerElement, context)) {
        // Read before release(), which empties the pointer and leaves the manager to the project.
        current = shownSchedule(manager.get());
        m_project.addScheduleManager(manager.release());
    }
    // Relies on the project's first child being its task; the plan is read into that existing
    // object, so pointers to it stay valid.
    auto *const task = static_cast<Task *>(m_project.childNode(0));
    ProjectReader(m_project, context).readPlan(plan.firstChildElement(QStringLiteral("task")), *task);
    m_project.setCurrentSchedule(current);
    task->changed();
}
}
