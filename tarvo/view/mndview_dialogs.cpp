// SPDX-License-Identifier: LGPL-2.0-or-later
// Dialogs for what all tasks share, for the planner itself, and for other files
#include "ColorsConfigPanel.h"
#include "Factory.h"
#include "InsertFileDialog.h"
#include "MacroCommand.h"
#include "MondrelSettings.h"
#include "Project.h"
#include "ProjectSettingsDialogs.h"
#include "Task.h"
#include "TaskDefaultPanel.h"
#include "TypedText.h"
#include "WorkPackageConfigPanel.h"
#include "mndpart.h"
#include "mndview.h"
#include "mndviewlist.h"
#include "mndviewlistdialog.h"

#include <KConfigDialog>
#include <KLocalizedString>
#include <KPageWidget>
#include <QAbstractItemView>
#include <QPushButton>
#include <SettingsFile.h>
#include <VyComponentData.h>
#include <VyTemplateCreateDia.h>

namespace Mondrel
{
// Opens the dialogs for project-wide data, settings, templates and inserted files without blocking
// the window. openDialog() connects to the finished signal, then shows the dialog; on acceptance
// it hands one undo command to the part and runs then, and with either result the dialog is
// deleted. Without a build function the command comes from the dialog's own buildCommand().
// Dialogs that yield no command here connect their own handlers and share just showDialog().
void View::openDialog(EditingDialog *dialog, const std::function<VyUndoCommand *()> &build, const std::function<void()> &then)
{
    connect(dialog, &QDialog::finished, this, [this, dialog, build, then](int result) {
        dialog->disconnect(this); // one command each: a task that is there twice could never be loaded again
        if (result == QDialog::Accepted) {
            getPart()->addCommand(build ? build() : dialog->buildCommand());
            if (then)
                then();
        }
        dialog->deleteLater();
    });
    showDialog(dialog);
}

void View::showDialog(KDialog *dialog)
{
    // show() returns at once, so a result can only come through the finished signal, which callers
    // connect beforehand.
    dialog->show();
    dialog->raise();
    dialog->activateWindow();
}

void View::slotProjectEdit()
{
    // The project is itself a node; slotOpenNode() picks its dialog by the node's type.
    slotOpenNode(&getProject());
}

void View::slotProjectWorktime()
{
    openDialog(new StandardWorktimeDialog(getProject(), this));
}

void View::slotDefineWBS()
{
    openDialog(new WBSDefinitionDialog(getProject(), getProject().wbsDefinition(), this));
}

void View::slotCurrencyConfig()
{
    auto *dialog = new LocaleConfigMoneyDialog(getProject().locale(), this);
    // This buildCommand() needs the project, so the default call without arguments won't do. The
    // captured dialog still exists when this runs, as openDialog() deletes it afterwards.
    openDialog(dialog, [this, dialog] { return dialog->buildCommand(getProject()); });
}

void View::slotInsertFile()
{
    auto *dialog = new InsertFileDialog(getProject(), currentTask(), this);
    // The part does the inserting itself, so there is no command to build and openDialog() doesn't
    // fit. The dialog is read before it is deleted.
    connect(dialog, &QDialog::finished, this, [this, dialog](int result) {
        if (result == QDialog::Accepted)
            getPart()->insertFile(dialog->url().toString(), dialog->parentNode(), dialog->afterNode());
        dialog->deleteLater();
    });
    showDialog(dialog);
}

void View::slotCreateView()
{
    auto *dialog = new ViewListDialog(this, *m_viewlist, this);
    connect(dialog, &QDialog::finished, dialog, &QObject::deleteLater);
    showDialog(dialog);
}

void View::slotCreateTemplate()
{
    VyTemplateCreateDia::createTemplate(QStringLiteral("tarvo_template"), QStringLiteral(".tarvot"), Factory::global(), getPart(), this);
}

namespace
{
class SettingsDialog : public KConfigDialog
{
public:
    using KConfigDialog::KConfigDialog;

    void accept() override
    {
        // If finishTyping() returns false, checkRoom() isn't called; a false from either leaves
        // the dialog open, as the base class doesn't get to accept.
        if (finishTyping(*this) && SettingsFile::checkRoom(this))
            KConfigDialog::accept();
    }

protected:
    /// Begins with the list of pages. By itself nothing would have the keyboard, and Tab lead nowhere.
    void showEvent(QShowEvent *event) override
    {
        // Looks at direct children only, so that a list inside one of the pages isn't taken
        // instead.
        pageWidget()->findChild<QAbstractItemView *>(QString(), Qt::FindDirectChildrenOnly)->setFocus();
        KConfigDialog::showEvent(event);
    }
};
}

void View::slotConfigure()
{
    const QString name = QStringLiteral("Tarvo Settings");
    // KConfigDialog knows its dialogs by name: one that exists already is shown again, and no
    // second one is made.
    if (KConfigDialog::showDialog(name))
        return;
    auto *dialog = new SettingsDialog(this, name, MondrelSettings::self());
    dialog->button(QDialogButtonBox::Help)->hide(); // there is no handbook
    dialog->addPage(new TaskDefaultPanel, i18n("Task Defaults"), QStringLiteral("view-task"));
    dialog->addPage(new ColorsConfigPanel, i18n("Task Colors"), QStringLiteral("fill-color"));
    dialog->addPage(new WorkPackageConfigPanel, i18n("Work Package"), QStringLiteral("mail-attachment"));
    connect(dialog, &KConfigDialog::settingsChanged, this, &View::slotRefreshView);
    dialog->show();
}
}
