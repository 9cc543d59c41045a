// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NodeItemModel.h"
#include "ScheduleLogItemModel.h"
#include "ViewBase.h"

#include <QSortFilterProxyModel>

namespace Mondrel
{
// Declares a view that joins a schedule editor with the log and the tasks of the schedule selected
// there. It holds the models itself and feeds them from the editor's selection, while requests to
// edit a task or resource leave as signals.
class ScheduleEditor;
class TreeViewBase;

/// Schedules above; below what their calculation has to say, and the tasks as they are planned.
class MONDRELUI_EXPORT ScheduleHandlerView : public ViewBase
{
    Q_OBJECT
public:
    ScheduleHandlerView(VyPart *part, VyDocument *document, QWidget *parent);

    ScheduleEditor *scheduleEditor() const { return m_editor; }

    // The editor is a view with a project of its own, so it has to be told as well.
    void setProject(Project *project) override;
    void updateReadWrite(bool readWrite) override;
    VyPrintJob *createPrintJob() override;
    using ViewBase::loadContext;
    bool loadContext(const VyXmlElement &settings) override;
    void saveContext(QDomElement &settings) const override;

Q_SIGNALS:
    void currentScheduleManagerChanged(ScheduleManager *manager); ///< Emitted by who shows this view.
    void editNode(Node *node);
    void editResource(Resource *resource);

protected:
    void updateModels() override;

private:
    QWidget *createLog();
    QWidget *createTasks();
    void showSchedule(ScheduleManager *manager);

    ScheduleEditor *m_editor;
    ScheduleLogItemModel m_log;
    // Declared after m_log, its source, and therefore destroyed before it.
    QSortFilterProxyModel m_shownLog;
    NodeItemModel m_nodes;
    TreeViewBase *m_logView, *m_tasks;
};
}
