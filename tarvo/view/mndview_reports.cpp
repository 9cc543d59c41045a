// SPDX-License-Identifier: LGPL-2.0-or-later
// Reports from files, and small projects that are kept for use in others
#include "Factory.h"
#include "Project.h"
#include "ReportData.h"
#include "ReportDefinition.h"
#include "ReportDesignDialog.h"
#include "ViewBase.h"
#include "mndpart.h"
#include "mndview.h"
#include "mndviewlist.h"
#include "mndviewlistdialog.h"
#include "tarvoDbg.h"

#include <KLocalizedString>
#include <QDomDocument>
#include <QFile>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <kdebug.h>

namespace Mondrel
{
// Opens a report definition that the user picks in a designer, and stores a project as a task
// module. The designer gets its data sources with project and current schedule already set. When
// it asks for a view through createReportView, slotCreateReportView lets the user place it in a
// modal dialog, which reports the result straight back to the designer. A task module is put
// together in a Part of its own, so the open document isn't what gets saved.
void View::slotOpenReportFile()
{
    VyAsk::Question question{VyAsk::OpenFile};
    question.caption = i18n("Open Report Definition File");
    question.parent = this;
    const QString path = VyAsk::ask(question).text;
    if (path.isEmpty())
        return;
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text)) {
        VyAsk::tellHtml(VyAsk::Sorry, xi18nc("@info", "Cannot open file:<br/><filename>%1</filename>", path), this);
        return;
    }
    QDomDocument definition;
    definition.setContent(&file);
    // XML of another kind parses well too, so the test is for report content, and it comes before
    // the data sources and the designer are created.
    if (Report::ReportDefinition(definition.documentElement()).content.isNull()) {
        VyAsk::tell(VyAsk::Sorry, i18n("%1 is not a report definition.", path), this);
        return;
    }
    const QList<Report::ReportData *> data = Report::createBaseReportDataModels(this);
    for (Report::ReportData *source : data) {
        source->setProject(&getProject());
        source->setScheduleManager(currentScheduleManager());
    }
    auto *dialog = new ReportDesignDialog(definition.documentElement(), data, this);
    connect(dialog, &ReportDesignDialog::createReportView, this, &View::slotCreateReportView);
    // However the dialog is closed, finished() comes; deleteLater lets the handlers of that signal
    // return first.
    connect(dialog, &QDialog::finished, dialog, &QObject::deleteLater);
    showDialog(dialog);
}

void View::slotCreateReportView(ReportDesignDialog *designer)
{
    // exec() runs an event loop of its own, in which the dialog may be destroyed together with its
    // parent. The QPointer is then null and the delete below does nothing.
    const QPointer<ViewListReportsDialog> dialog = new ViewListReportsDialog(this, *m_viewlist, designer);
    connect(dialog, &ViewListDialog::viewCreated, designer, &ReportDesignDialog::slotViewCreated);
    dialog->exec();
    delete dialog;
}

void View::saveTaskModule(const QUrl &url, Project *project)
{
    const QString folder = VyComponentData::saveLocation("tarvo_taskmodules");
    if (folder.isEmpty()) {
        kDebug(tarvoDbg()) << "Could not find a location";
        return;
    }
    Mondrel::Part module(nullptr);
    // Read before the insertion and set after it, so the module bears these three whatever
    // insertProject makes of them.
    const QString name = project->name(), leader = project->leader(), description = project->description();
    module.getProject().setConstraintStartTime(project->constraintStartTime()); // what its dates count from
    module.insertProject(*project, nullptr, nullptr);
    module.getProject().setName(name);
    module.getProject().setLeader(leader);
    module.getProject().setDescription(description);
    if (!module.saveNativeFormat(folder + url.fileName())) {
        VyAsk::tell(VyAsk::Error, module.errorMessage(), this);
    }
    updateTaskModules();
}

void View::removeTaskModule(const QUrl &url)
{
    kDebug(tarvoDbg()) << url;
}
}
