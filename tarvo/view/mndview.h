// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ViewListItem.h"
#include "tarvoprivate_export.h"

#include <KDialog>
#include <QMap>
#include <QPointer>
#include <VyView.h>
#include <functional>

class QActionGroup;
class QLabel;
class QMenu;
class QSplitter;
class QStackedWidget;
class VyUndoCommand;

namespace Mondrel
{
class Calendar;
class DockWidget;
class EditingDialog;
class HtmlView;
class MainSchedule;
class Node;
class Part;
class Project;
class Relation;
class ReportDesignDialog;
class Resource;
class ResourceGroup;
class ScheduleManager;
class Task;
class ViewListWidget;

/**
 * The planner in a window: all its views, one of them shown, and what can be done in them.
 *
 * Views are made once the window stands: from the list that was saved with the
 * document, like those of another window that shows it, or the usual ones.
 */
class TARVOPRIVATE_EXPORT View : public VyView
{
    Q_OBJECT
public:
    View(VyPart *part, Mondrel::Part *document, QWidget *parent);
    ~View() override;

    Mondrel::Part *getPart() const;
    VyPart *getVyPart() const { return part(); }
    Project &getProject() const;
    void setProject(Project *project); ///< The document has got another one.
    ViewListWidget *viewList() const;
    bool hasViews() const { return m_hasViews; } ///< They come a moment after the window.

    QWidget *canvas() const override;
    VyPrintJob *createPrintJob() override;
    VyPageLayout pageLayout() const override;
    QDialog *createPrintDialog(VyPrintJob *job, QWidget *parent) override;
    void updateReadWrite(bool readWrite) override;
    void guiActivateEvent(KParts::GUIActivateEvent *event) override;
    bool loadContext() override;
    void saveContext(QDomElement &context) const override;

    // What is selected in the view that is shown
    ViewBase *currentView() const;
    Node *currentNode() const; ///< The project where no task is selected, null for several.
    Task *currentTask() const;
    Resource *currentResource() const;
    ResourceGroup *currentResourceGroup() const;
    Calendar *currentCalendar() const;

    ScheduleManager *currentScheduleManager() const;
    long activeScheduleId() const; ///< -1 for none.
    void setActiveSchedule(long id);

    ViewInfo defaultCategoryInfo(const QString &tag) const;
    ViewInfo defaultViewInfo(const QString &type) const;
    QList<AddableView> addableViews() const; ///< As the dialog calls them that adds one.
    /// Null for a type that doesn't exist. Without a name it gets that of its type.
    ViewBase *createView(ViewListItem *category, const QString &type, const QString &tag, const QString &name, const QString &tip, int index);
    QMenu *popupMenu(const QString &name) const;

public Q_SLOTS:
    // The list of views in another window has changed
    void addViewListItem(const ViewListItem *item, const ViewListItem *parent, int index);
    void removeViewListItem(const ViewListItem *item);

    void slotCreateTemplate();
    void slotCreateView();
    void slotConfigure();
    void slotIntroduction();
    void slotOpenUrlRequest(HtmlView *view, const QUrl &url);
    void slotEditCut();
    void slotEditCopy();
    void slotEditPaste();
    void slotRefreshView();
    void slotPopupMenu(const QString &name, const QPoint &position);

    void slotProjectEdit();
    void slotProjectWorktime();
    void slotDefineWBS();
    void slotCurrencyConfig();
    void slotInsertFile();

    void slotAddTask();
    void slotAddSubTask();
    void slotAddMilestone();
    void slotAddSubMilestone();
    void slotRenameNode(Node *node, const QString &name);
    void slotOpenNode(Node *node);
    void slotOpenNode();
    void slotTaskProgress();
    void slotTaskDescription();
    void slotDeleteTask(QList<Node *> nodes);
    void slotDeleteTask(Node *node);
    void slotDeleteTask();
    void slotIndentTask();
    void slotUnindentTask();
    void slotMoveTaskUp();
    void slotMoveTaskDown();

    void slotAddRelation(Node *predecessor, Node *successor);
    void slotAddRelation(Node *predecessor, Node *successor, int type); ///< Asks where it isn't one of the relation types.
    void slotModifyRelation(Relation *relation);
    void slotModifyRelation(Relation *relation, int type);
    void slotModifyRelation();
    void slotDeleteRelation();

    void slotEditResource(Resource *resource);
    void slotEditResource();
    void slotDeleteResource(Resource *resource);
    void slotDeleteResourceGroup(ResourceGroup *group);
    void slotDeleteResourceObjects(QObjectList objects);

    void slotSelectionChanged(ScheduleManager *manager);
    void slotAddScheduleManager(Project *project);
    void slotDeleteScheduleManager(Project *project, ScheduleManager *manager);
    void slotMoveScheduleManager(ScheduleManager *manager, ScheduleManager *newParent, int index);
    void slotCalculateSchedule(Project *project, ScheduleManager *manager);
    void slotBaselineSchedule(Project *project, ScheduleManager *manager); ///< Or no longer, if it is.

    void slotMailWorkpackage(Node *node, Resource *resource = nullptr);
    void slotMailWorkpackages(QList<Node *> &nodes, Resource *resource = nullptr);

    void slotOpenReportFile();
    void slotCreateReportView(ReportDesignDialog *dialog);
    void saveTaskModule(const QUrl &url, Project *project);
    void removeTaskModule(const QUrl &url);

Q_SIGNALS:
    void currentScheduleManagerChanged(ScheduleManager *manager);

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void createActions();
    void createSelector();
    void createWelcomeView();
    void createScriptMenu();
    void hideToolDocker();

    // Views
    void initiateViews();
    void createViews();
    void createSavedViews(const VyXmlElement &context);
    void createDefaultViews();
    void copyViews(const View &other);
    void slotUpdateViewInfo(ViewListItem *item) const;
    void slotViewActivated(ViewListItem *item, ViewListItem *previous);
    void slotCurrentChanged();
    void slotGuiActivated(ViewBase *view, bool active);

    struct ViewType;
    static const QVector<ViewType> &viewTypes();
    template<class Editor>
    void connectTaskActions(Editor *editor);
    template<class Editor>
    void connectScheduleActions(Editor *editor);
    ViewBase *createAccountsView();
    ViewBase *createDependencyEditor();
    ViewBase *createGanttView();
    ViewBase *createMilestoneGanttView();
    ViewBase *createResourceAppointmentsGanttView();
    ViewBase *createResourceEditor();
    ViewBase *createScheduleEditor();
    ViewBase *createScheduleHandler();
    ViewBase *createTaskEditor();
    ViewBase *createTaskWorkPackageView();
    template<class V>
    ViewBase *createPlainView();
    void updateTaskModules();

    // Editing
    /// Shows it beside the window. Its command, or what `build` makes of it, becomes a step of the document; `then` follows.
    void openDialog(EditingDialog *dialog, const std::function<VyUndoCommand *()> &build = {}, const std::function<void()> &then = {});
    void openAddDialog(EditingDialog *dialog, const Task *task, const std::function<VyUndoCommand *()> &build = {}); ///< The task is selected once it is there.
    void showDialog(KDialog *dialog);
    void updateTaskActions();
    template<class Command>
    void moveCurrentTask(bool (Project::*isPossible)(const Node *) const, const QString &text);
    bool mayInvalidateSchedule(const QString &question);

    // Schedules
    void connectProject();
    void updateScheduleActions();
    void slotViewSchedule(ScheduleManager *manager);
    void slotViewScheduleManager();
    void setLabel(const ScheduleManager *manager);
    void slotProjectCalculated(ScheduleManager *manager);

    QString writeWorkPackage(Node *node, Resource *resource); ///< The path of the file; empty after a message.
    void noteSent(const QList<Node *> &nodes, const Resource *resource);

    QSplitter *m_splitter;
    QStackedWidget *m_tab;
    QPointer<ViewListWidget> m_viewlist; ///< In the splitter, or in a dock widget of the window.
    HtmlView *m_welcome;
    QLabel *m_scheduleLabel;
    QActionGroup *m_scheduleActionGroup;
    QMap<QAction *, QPointer<ScheduleManager>> m_scheduleActions;
    QPointer<ScheduleManager> m_nextScheduleManager; ///< Announced when the event loop runs again.
    bool m_scheduleChangePending = false;
    QPointer<ScheduleManager> m_calculatedManager; ///< The current one when its calculation was started.
    bool m_readWrite = false;
    bool m_hasViews = false;
    bool m_followsOtherWindow = false; ///< What changes in the list comes from there.
    QList<QPointer<DockWidget>> m_dockers; ///< Of the view that is active.
};
}
