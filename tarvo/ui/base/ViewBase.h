// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ViewActionLists.h"

#include <QPointer>
#include <VyPageLayout.h>
#include <VyView.h>

class VyXmlElement;

namespace Mondrel
{
class Calendar;
class DockWidget;
class ItemModelBase;
class Node;
class Project;
class Relation;
class Resource;
class ResourceGroup;
class ScheduleManager;

/**
 * One of the planner's views of a project.
 *
 * Every class derived from it needs Q_OBJECT: files know views by their class
 * names. A view looks at its project when it is first shown, not before.
 */
class MONDRELUI_EXPORT ViewBase : public VyView, public ViewActionLists
{
    Q_OBJECT
public:
    ViewBase(VyPart *part, VyDocument *document, QWidget *parent);
    ~ViewBase() override;

    virtual void setProject(Project *project);
    virtual void draw(Project &project);
    Project *project() const;
    ScheduleManager *scheduleManager() const; ///< Null for the project's current schedule.

    void updateReadWrite(bool readWrite) override;
    bool isReadWrite() const { return m_readWrite; }
    virtual void setGuiActive(bool active);

    // What is selected
    virtual QList<Node *> selectedNodes() const; ///< From top to bottom.
    Node *currentNode() const; ///< The only one that is selected.
    virtual Resource *currentResource() const;
    virtual ResourceGroup *currentResourceGroup() const;
    virtual Calendar *currentCalendar() const;
    virtual Relation *currentRelation() const;

    VyPageLayout pageLayout() const override { return m_pageLayout; }
    void setPageLayout(const VyPageLayout &layout) { m_pageLayout = layout; }
    VyPrintJob *createPrintJob() override;
    QList<DockWidget *> dockers() const { return m_dockers; }

    using VyView::loadContext;
    virtual bool loadContext(const VyXmlElement &settings);
    void saveContext(QDomElement &settings) const override;

    using ViewActionLists::addAction;
    using VyView::addAction;

public Q_SLOTS:
    virtual void setScheduleManager(ScheduleManager *manager);
    virtual void slotEditCut();
    virtual void slotEditCopy();
    virtual void slotEditPaste();
    virtual void slotRefreshView();

Q_SIGNALS:
    void guiActivated(ViewBase *view, bool active);
    void requestPopupMenu(const QString &name, const QPoint &position);
    void optionsModified(); ///< The user has changed how the view looks.

protected:
    /// Shows project() and scheduleManager(). Not called before the view is first shown.
    virtual void updateModels();
    void showEvent(QShowEvent *event) override;

    void setWidePaper(); ///< What it prints is wider than high.
    void addDocker(DockWidget *docker) { m_dockers.append(docker); }
    void useModel(ItemModelBase *model); ///< Its edits become steps of the document.

    /// One for the tool bar of the window.
    QAction *addViewAction(const QString &text, const QString &icon, const std::function<void()> &run);
    /// For the menu of the view's entry in the selector.
    QAction *addConfigureAction(const std::function<void()> &run);

private:
    void modelsChanged();

    QPointer<Project> m_project;
    QPointer<ScheduleManager> m_manager;
    bool m_readWrite = false;
    bool m_hasBeenShown = false;
    VyPageLayout m_pageLayout;
    QList<DockWidget *> m_dockers;
};
}
