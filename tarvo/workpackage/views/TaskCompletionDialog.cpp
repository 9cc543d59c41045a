// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskCompletionDialog.h"

#include "CompletionEntryEditor.h"
#include "OwnEntriesModel.h"
#include "PlainText.h"
#include "Project.h"
#include "Resource.h"
#include "Task.h"
#include "workpackage.h"

#include <QFormLayout>
#include <QFrame>
#include <QHeaderView>
#include <QLabel>

namespace MondrelWork
{
namespace
{
// Sets up a progress dialog for the task of one work package. The owner is looked up by id in the
// package's project and handed to a model of entries, which the base dialog receives before its
// table is arranged. A small frame with planned efforts goes below if the owner's share differs
// from the whole.
QFrame *plannedFrame(const Mondrel::Task &task, const Mondrel::Resource &owner, const QString &title)
{
    auto *frame = new QFrame;
    frame->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    auto *layout = new QFormLayout(frame);
    layout->addRow(new QLabel(title));
    layout->addRow(Mondrel::plainLabel(owner.name()), new QLabel(task.plannedEffort(&owner).format()));
    layout->addRow(task.typeToString(true), new QLabel(task.plannedEffort().format()));
    return frame;
}
}

TaskCompletionDialog::TaskCompletionDialog(const WorkPackage &package, QWidget *parent)
    : TaskProgressDialog(*package.task(), nullptr, nullptr, parent)
{
    const Mondrel::Task &task = *package.task();
    Mondrel::Resource *owner = package.project()->findResource(task.workPackage().ownerId());
    auto *model = new OwnEntriesModel(owner, this);
    showEntries(model);
    model->showHoursOf(owner);
    entryTable()->horizontalHeader()->swapSections(OwnEntriesModel::PlannedEffort, OwnEntriesModel::ActualEffort);
    entryTable()->scrollToBottom();
    // The lookup can give null, so the owner is tested before being dereferenced. With 8 hours
    // planned for the owner and 20 in total the frame appears; with 20 and 20 it does not.
    if (owner && task.plannedEffort(owner) != task.plannedEffort())
        addBelow(plannedFrame(task, *owner, model->headerData(OwnEntriesModel::PlannedEffort, Qt::Horizontal).toString()));
}
}
