// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractView.h"

namespace Mondrel
{
class GanttViewBase;
}

namespace MondrelWork
{
/// The user's tasks as bars over time, coloured by how they stand.
class TaskWPGanttView : public AbstractView
{
    Q_OBJECT
public:
    TaskWPGanttView(Part *part, QWidget *parent);

    Mondrel::Node *currentNode() const override;
    Mondrel::Document *currentDocument() const override;
    QList<Mondrel::Node *> selectedNodes() const override;
    bool loadContext() override;
    void saveContext() override;

private:
    void setupGui();
    void updateDateTimeGrid(); ///< It begins with the first task.

    Mondrel::GanttViewBase *m_chart;
};
}
