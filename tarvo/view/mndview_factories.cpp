// SPDX-License-Identifier: LGPL-2.0-or-later
// What kinds of views there are, and what they ask of the window
#include "AccountsEditor.h"
#include "AccountsView.h"
#include "CalendarEditor.h"
#include "DependencyEditor.h"
#include "Factory.h"
#include "GanttView.h"
#include "PertEditor.h"
#include "PlainText.h"
#include "Project.h"
#include "Relation.h"
#include "ReportView.h"
#include "Resource.h"
#include "ResourceAppointmentsGanttView.h"
#include "ResourceAppointmentsView.h"
#include "ResourceEditor.h"
#include "ScheduleEditor.h"
#include "ScheduleHandlerView.h"
#include "ScheduleManager.h"
#include "StandardReport.h"
#include "StatusViews.h"
#include "TaskEditor.h"
#include "TaskStatusView.h"
#include "mndpart.h"
#include "mndview.h"
#include "mndviewlist.h"
#include "tarvoDbg.h"

#include <KLocalizedString>
#include <QDomDocument>
#include <QStackedWidget>
#include <VyComponentData.h>
#include <VyPart.h>
#include <kdebug.h>

namespace Mondrel
{
// Describes the kinds of views in one table and builds views from it. createView() looks a type up
// by name, calls its create function, puts the result into the stack and the view list, and
// connects it to the slots of this class. New plans take the rows with a category, and the dialog
// for adding views those with addedAs; rows with neither can still be created by name. The create
// functions only construct a view and wire the signals of its own class; what views have in common
// is connected in createView().
struct View::ViewType {
    // The key for createView() and defaultViewInfo(). New plans also use it as the view's tag,
    // which saveContext() writes into the document, so a renamed row would no longer match what
    // has been saved.
    const char *name;
    const char *category; ///< In which a new plan has it; null for none.
    // Made with ki18n(), which translates only at toString(), so that the static table holds no
    // text in a fixed language.
    KLocalizedString text, tip;
    KLocalizedString addedAs; ///< What the dialog calls it that adds views; empty where it doesn't.
    // A member function that constructs the view; it is called through the pointer in
    // createView().
    ViewBase *(View::*create)();
    // If set, createView() gives the view the current schedule manager and each later one. Where
    // it is false, a create function may still connect to the change itself, as that of the
    // schedule handler does.
    bool followsSchedule;
};

/// In the order in which new plans have them
const QVector<View::ViewType> &View::viewTypes()
{
    // clang-format off
    static const QVector<ViewType> types{
        {"CalendarEditor", "Editors", ki18n("Work & Vacation"), ki18nc("@info:tooltip", "Edit working- and vacation days for resources"),
         ki18n("Work & Vacation Editor"), &View::createPlainView<CalendarEditor>, false},
        {"AccountsEditor", "Editors", ki18n("Cost Breakdown Structure"), ki18nc("@info:tooltip", "Edit cost breakdown structure."),
         ki18n("Accounts Editor"), &View::createPlainView<AccountsEditor>, false},
        {"ResourceEditor", "Editors", ki18n("Resources"), ki18nc("@info:tooltip", "Edit resource breakdown structure"),
         ki18n("Resource Editor"), &View::createResourceEditor, false},
        {"TaskEditor", "Editors", ki18n("Tasks"), ki18nc("@info:tooltip", "Edit work breakdown structure"),
         ki18n("Task Editor"), &View::createTaskEditor, true},
        {"DependencyEditor", "Editors", ki18n("Dependencies (Graphic)"), ki18nc("@info:tooltip", "Edit task dependencies"),
         ki18n("Dependency Editor (Graphic)"), &View::createDependencyEditor, true},
        {"PertEditor", "Editors", ki18n("Dependencies (List)"), ki18nc("@info:tooltip", "Edit task dependencies"),
         ki18n("Dependency Editor (List)"), &View::createPlainView<PertEditor>, false},
        {"ScheduleHandlerView", "Editors", ki18n("Schedules"), ki18nc("@info:tooltip", "Calculate and analyze project schedules"),
         ki18n("Schedule Handler"), &View::createScheduleHandler, false},

        {"GanttView", "Views", ki18n("Gantt"), ki18nc("@info:tooltip", "View gantt chart"),
         ki18n("Gantt View"), &View::createGanttView, true},
        {"MilestoneGanttView", "Views", ki18n("Milestone Gantt"), ki18nc("@info:tooltip", "View milestone gantt chart"),
         ki18n("Milestone Gantt View"), &View::createMilestoneGanttView, true},
        {"ResourceAppointmentsView", "Views", ki18n("Resource Assignments"), ki18nc("@info:tooltip", "View resource assignments in a table"),
         ki18n("Resource Assignments"), &View::createPlainView<ResourceAppointmentsView>, true},
        {"ResourceAppointmentsGanttView", "Views", ki18n("Resource Assignments (Gantt)"), ki18nc("@info:tooltip", "View resource assignments in gantt chart"),
         ki18n("Resource Assignments (Gantt)"), &View::createResourceAppointmentsGanttView, true},
        {"AccountsView", "Views", ki18n("Cost Breakdown"), ki18nc("@info:tooltip", "View planned and actual cost"),
         ki18n("Cost Breakdown"), &View::createAccountsView, true},

        {"ProjectStatusView", "Execution", ki18n("Project Performance Chart"), ki18nc("@info:tooltip", "View project status information"),
         ki18n("Project Performance Chart"), &View::createPlainView<ProjectStatusView>, true},
        {"PerformanceStatusView", "Execution", ki18n("Tasks Performance Chart"), ki18nc("@info:tooltip", "View tasks performance status information"),
         ki18n("Tasks Performance Chart"), &View::createPlainView<PerformanceStatusView>, true},
        {"TaskStatusView", "Execution", ki18n("Task Status"), ki18nc("@info:tooltip", "View task progress information"),
         ki18n("Task Status"), &View::createPlainView<TaskStatusView>, true},
        {"TaskView", "Execution", ki18n("Task Execution"), ki18nc("@info:tooltip", "View task execution information"),
         ki18n("Task View"), &View::createPlainView<TaskView>, true},
        {"TaskWorkPackageView", "Execution", ki18n("Work Package View"), ki18nc("@info:tooltip", "View task work package information"),
         ki18n("Work Package View"), &View::createTaskWorkPackageView, true},

        {"ReportView", "Reports", ki18n("Report"), ki18nc("@info:tooltip", "View report"),
         ki18n("Report"), &View::createPlainView<ReportView>, true},

        // Only in files: one that the schedule handler holds, and another name for one above
        {"ScheduleEditor", nullptr, ki18n("Schedules"), KLocalizedString(), KLocalizedString(), &View::createScheduleEditor, false},
        {"ResourceAssignmentView", nullptr, ki18n("Resource Assignments"), ki18nc("@info:tooltip", "View resource assignments in a table"),
         KLocalizedString(), &View::createPlainView<ResourceAppointmentsView>, true},
    };
    // clang-format on
    return types;
}

// Goes through the table in its order. The Gantt row, for example, gives a view with type and tag
// "GanttView" in the category "Views"; its name is passed empty, so createView() takes "Gantt"
// from the table.
void View::createDefaultViews()
{
    for (const ViewType &type : viewTypes()) {
        // Rows without a category are for files only.
        if (!type.category)
            continue;
        const QString category = QLatin1String(type.category), name = QLatin1String(type.name);
        const bool isReport = name == QLatin1String("ReportView");
        // addCategory() is called for each row, seven times for "Editors", and so has to cope with
        // a category that is there already.
        ViewBase *view = createView(m_viewlist->addCategory(category, defaultCategoryInfo(category).name), name, name,
                                    isReport ? i18n("Task Status Report") : QString(), defaultTip, -1);
        // Null for the other kinds of views. A report view needs a definition to show anything,
        // and a new plan starts with the standard one for task status.
        if (auto *report = qobject_cast<ReportView *>(view)) {
            QDomDocument definition;
            definition.setContent(Report::standardTaskStatusReport());
            report->loadXML(definition);
        }
    }
}

QList<AddableView> View::addableViews() const
{
    QList<AddableView> views;
    for (const ViewType &type : viewTypes()) {
        // An empty addedAs keeps a type out of the dialog, though createView() still accepts it.
        if (!type.addedAs.isEmpty())
            views.append({QLatin1String(type.name), type.addedAs.toString()});
    }
    return views;
}

ViewInfo View::defaultCategoryInfo(const QString &tag) const
{
    const QMap<QString, QString> names{
        {QStringLiteral("Editors"), i18n("Editors")},
        {QStringLiteral("Views"), i18n("Views")},
        {QStringLiteral("Execution"), i18nc("Project execution views", "Execution")},
        {QStringLiteral("Reports"), i18n("Reports")},
    };
    // value() gives an empty name for a tag that isn't one of the four. Categories have no
    // tooltip.
    return {names.value(tag), QString()};
}

ViewInfo View::defaultViewInfo(const QString &type) const
{
    for (const ViewType &entry : viewTypes()) {
        // The tip is tested before it is converted, because KI18n warns when an empty
        // KLocalizedString is turned into text; the schedule editor's row has none.
        if (type == QLatin1String(entry.name))
            return {entry.text.toString(), entry.tip.isEmpty() ? QString() : entry.tip.toString()};
    }
    kWarning(tarvoDbg()) << "Unknown viewtype: " << type;
    return ViewInfo();
}

void View::slotUpdateViewInfo(ViewListItem *item) const
{
    // Views are looked up by their type, not by their tag, since several views may share a type.
    // Categories have just the tag.
    item->setViewInfo(item->type() == ViewListItem::View ? defaultViewInfo(item->viewType()) : defaultCategoryInfo(item->tag()));
}

// Returns the new view, or null for an unknown type, and then neither the stack nor the list has
// changed. An empty name and the tip defaultTip both stand for the texts of the table. The
// category must exist already.
ViewBase *View::createView(ViewListItem *category, const QString &type, const QString &tag, const QString &name, const QString &tip, int index)
{
    const QVector<ViewType> &types = viewTypes();
    const auto entry = std::find_if(types.begin(), types.end(), [&](const ViewType &entry) { return type == QLatin1String(entry.name); });
    if (entry == types.end()) {
        kWarning(tarvoDbg()) << "Unknown viewtype: " << type;
        return nullptr;
    }
    // Past this point the type is known. The arrow binds tighter than the member pointer operator,
    // so entry->create is read first and then called on this object.
    ViewBase *view = (this->*entry->create)();
    m_tab->addWidget(view);
    const ViewInfo info = defaultViewInfo(type);
    ViewListItem *item = m_viewlist->addView(category, tag, name.isEmpty() ? info.name : name, view, getPart(), QString(), index);
    // defaultTip is a marker, not a text to show; other tips go through plainToolTip().
    item->setToolTip(0, tip == defaultTip ? info.tip : plainToolTip(tip));

    view->setProject(&getProject());
    if (entry->followsSchedule) {
        // The signal reports only changes, so a view that is added while a schedule is chosen
        // needs the current one directly.
        view->setScheduleManager(currentScheduleManager());
        connect(this, &View::currentScheduleManagerChanged, view, &ViewBase::setScheduleManager);
    }
    // Connected for each kind of view: this is how its action lists and dockers get into the
    // window and its context menu opens.
    connect(view, &ViewBase::guiActivated, this, &View::slotGuiActivated);
    connect(view, &ViewBase::requestPopupMenu, this, &View::slotPopupMenu);
    // Sets the view to the state kept in m_readWrite, as it wasn't there when that was last
    // changed.
    view->updateReadWrite(m_readWrite);
    return view;
}

template<class V>
ViewBase *View::createPlainView()
{
    // Fits view classes whose constructor takes exactly these three arguments; others need a
    // function of their own. The stack is the parent and so deletes the view.
    return new V(part(), getPart(), m_tab);
}

ViewBase *View::createAccountsView()
{
    // This constructor wants the project as well, so createPlainView() can't be used.
    return new AccountsView(part(), &getProject(), getPart(), m_tab);
}

ViewBase *View::createGanttView()
{
    // Takes the part's state at this moment; createView() calls updateReadWrite() on the view
    // afterwards.
    return new GanttView(part(), getPart(), m_tab, part()->isReadWrite());
}

ViewBase *View::createMilestoneGanttView()
{
    return new MilestoneGanttView(part(), getPart(), m_tab, part()->isReadWrite());
}

ViewBase *View::createResourceAppointmentsGanttView()
{
    return new ResourceAppointmentsGanttView(part(), getPart(), m_tab, true);
}

ViewBase *View::createResourceEditor()
{
    auto *editor = new ResourceEditor(part(), getPart(), m_tab);
    // The list may hold both resources and groups; the slot sorts them and asks first if one has
    // been scheduled.
    connect(editor, &ResourceEditor::deleteObjectList, this, &View::slotDeleteResourceObjects);
    return editor;
}

// A template because the signals are named through the editor's own class: the task editor and the
// dependency editor both have to declare all five under these names.
template<class Editor>
void View::connectTaskActions(Editor *editor)
{
    connect(editor, &Editor::addTask, this, &View::slotAddTask);
    connect(editor, &Editor::addMilestone, this, &View::slotAddMilestone);
    connect(editor, &Editor::addSubtask, this, &View::slotAddSubTask);
    connect(editor, &Editor::addSubMilestone, this, &View::slotAddSubMilestone);
    // slotDeleteTask() has three overloads, so the one for lists must be named.
    connect(editor, &Editor::deleteTaskList, this, QOverload<QList<Node *>>::of(&View::slotDeleteTask));
}

ViewBase *View::createTaskEditor()
{
    auto *editor = new TaskEditor(part(), getPart(), m_tab);
    connectTaskActions(editor);
    connect(editor, &TaskEditor::moveTaskUp, this, &View::slotMoveTaskUp);
    connect(editor, &TaskEditor::moveTaskDown, this, &View::slotMoveTaskDown);
    connect(editor, &TaskEditor::indentTask, this, &View::slotIndentTask);
    connect(editor, &TaskEditor::unindentTask, this, &View::slotUnindentTask);
    connect(editor, &TaskEditor::saveTaskModule, this, &View::saveTaskModule);
    connect(editor, &TaskEditor::removeTaskModule, this, &View::removeTaskModule);
    // The lambda turns the URL into the string that insertModule() takes. With the part as
    // context, the connection ends when the part is destroyed.
    connect(editor, &TaskEditor::insertTaskModule, getPart(),
            [this](const QUrl &module, Node *parent, Node *after) { getPart()->insertModule(module.toString(), parent, after); });
    // Gives the new editor the modules found now; later changes reach it through
    // updateTaskModules().
    editor->setTaskModules(VyComponentData::findAllResources("tarvo_taskmodules"));
    return editor;
}

void View::updateTaskModules()
{
    const QStringList modules = VyComponentData::findAllResources("tarvo_taskmodules");
    // Several task editors can be open, as the dialog for adding views offers the type too. They
    // are found as descendants of the stack, so no list of them has to be kept.
    const QList<TaskEditor *> editors = m_tab->findChildren<TaskEditor *>();
    for (TaskEditor *editor : editors)
        editor->setTaskModules(modules);
}

ViewBase *View::createDependencyEditor()
{
    auto *editor = new DependencyEditor(part(), getPart(), m_tab);
    connectTaskActions(editor);
    // The type drawn in the editor comes along. If it isn't a known one, slotAddRelation() opens
    // the dialog instead of adding the dependency at once.
    connect(editor, &DependencyEditor::addRelation, this, QOverload<Node *, Node *, int>::of(&View::slotAddRelation));
    // Both overloads are connected: with a type the change is made directly where possible,
    // without one the dialog opens.
    connect(editor, QOverload<Relation *, int>::of(&DependencyEditor::modifyRelation), this, QOverload<Relation *, int>::of(&View::slotModifyRelation));
    connect(editor, QOverload<Relation *>::of(&DependencyEditor::modifyRelation), this, QOverload<Relation *>::of(&View::slotModifyRelation));
    connect(editor, &DependencyEditor::editNode, this, QOverload<Node *>::of(&View::slotOpenNode));
    return editor;
}

// Shared by the editor that stands alone and the one inside the schedule handler, so that both
// lead to the same slots.
template<class Editor>
void View::connectScheduleActions(Editor *editor)
{
    connect(editor, &Editor::addScheduleManager, this, &View::slotAddScheduleManager);
    connect(editor, &Editor::deleteScheduleManager, this, &View::slotDeleteScheduleManager);
    connect(editor, &Editor::moveScheduleManager, this, &View::slotMoveScheduleManager);
    connect(editor, &Editor::calculateSchedule, this, &View::slotCalculateSchedule);
    connect(editor, &Editor::baselineSchedule, this, &View::slotBaselineSchedule);
}

ViewBase *View::createScheduleEditor()
{
    auto *editor = new ScheduleEditor(part(), getPart(), m_tab);
    connectScheduleActions(editor);
    return editor;
}

ViewBase *View::createScheduleHandler()
{
    auto *handler = new ScheduleHandlerView(part(), getPart(), m_tab);
    // The signals come from the editor inside the handler, not from the handler itself.
    connectScheduleActions(handler->scheduleEditor());
    // Goes to the handler's own member instead of setScheduleManager(), which is why its row has
    // followsSchedule false; with true it would be told of each change in two ways.
    connect(this, &View::currentScheduleManagerChanged, handler, &ScheduleHandlerView::currentScheduleManagerChanged);
    connect(handler, &ScheduleHandlerView::editNode, this, QOverload<Node *>::of(&View::slotOpenNode));
    connect(handler, &ScheduleHandlerView::editResource, this, QOverload<Resource *>::of(&View::slotEditResource));
    return handler;
}

ViewBase *View::createTaskWorkPackageView()
{
    auto *view = new TaskWorkPackageView(part(), getPart(), m_tab);
    connect(view, &TaskWorkPackageView::mailWorkpackage, this, &View::slotMailWorkpackage);
    connect(view, &TaskWorkPackageView::mailWorkpackages, this, &View::slotMailWorkpackages);
    // Handled by the part, unlike the two mail signals, which go to slots of this class.
    connect(view, &TaskWorkPackageView::checkForWorkPackages, getPart(), [this] { getPart()->checkForWorkPackages(); });
    return view;
}
}
