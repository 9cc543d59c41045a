// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportView.h"

#include "PrintingDialog.h"
#include "Project.h"
#include "ReportData.h"
#include "ReportDesignDialog.h"
#include "ReportPages.h"
#include "ScheduleManager.h"
#include "ScriptPermissions.h"

#include <KLocalizedString>
#include <ORODocument.h>
#include <QAction>
#include <QPainter>
#include <QPrinter>
#include <QUrl>
#include <QVBoxLayout>
#include <VyDocument.h>
#include <VyReportRendererBase.h>
#include <VyReportRendererFactory.h>
#include <VyUndoCommand.h>
#include <VyXml.h>
#include <VyXmlElement.h>

namespace Mondrel
{
namespace
{
// Shows a report laid out from an XML definition and the project's data, and prints it, stores it
// and opens the designer for it. A new definition refreshes the view at once, whereas a change in
// the project just sets m_isOutdated. catchUp then lays the report out again when the view is
// shown, printed or exported. The definition sits behind a shared pointer, so views that were
// given the same pointer work on one document.
constexpr char rootName[] = "tarvoreportdefinition";

class ReportPrintingDialog : public PrintingDialog
{
public:
    ReportPrintingDialog(ViewBase *view, const Report::ReportPages &pages)
        : PrintingDialog(view)
        , m_pages(pages)
    {
    }

    // Without a document, or with one of no pages, this still answers 1, so the range from page 1
    // is not empty.
    int lastPage() const override { return m_pages.document() ? qMax(1, int(m_pages.document()->pages())) : 1; }

    void startPrinting(RemovePolicy removePolicy) override
    {
        QPainter painter; // the renderer chooses the paper before it begins
        VyReportRendererContext context;
        context.painter = &painter;
        context.printer = &printer();
        // The renderer is created for this one run and freed right after it. With no document
        // nothing is rendered, but the dialog is still disposed of below.
        if (m_pages.document())
            std::unique_ptr<VyReportRendererBase>(VyReportRendererFactory().createInstance(QStringLiteral("print")))->render(context, m_pages.document());
        if (removePolicy == DeleteWhenDone)
            deleteLater();
    }

private:
    const Report::ReportPages &m_pages; ///< Of the view. The report may be made anew while the user chooses a printer.
};
}

ReportView::ReportView(VyPart *part, VyDocument *document, QWidget *parent)
    : ViewBase(part, document, parent)
    , m_definition(new QDomDocument)
    , m_pages(new Report::ReportPages(this))
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_pages);
    connect(m_pages, &Report::ReportPages::scriptsAllowed, this, [this] {
        // The permission has to be stored before the refresh, since updateModels asks for it when
        // it chooses between RunScripts and LeaveOutScripts.
        allowScripts(*m_definition);
        slotRefreshView();
    });
    connect(m_pages, &Report::ReportPages::aboutToExport, this, &ReportView::catchUp);
    addViewAction(i18n("Edit..."), QStringLiteral("document-edit"), [this] { edit(); });
}

// A wrong root element leaves the present report untouched. Otherwise a deep copy is assigned into
// the shared document rather than to the pointer, so later edits to the caller's document don't
// reach it, while views sharing the pointer see the new content.
bool ReportView::loadXML(const QDomDocument &definition)
{
    if (definition.documentElement().tagName() != QLatin1String(rootName))
        return false;
    *m_definition = definition.cloneNode().toDocument();
    slotRefreshView();
    return true;
}

void ReportView::setDefinition(const QSharedPointer<QDomDocument> &definition)
{
    m_definition = definition;
    slotRefreshView();
}

void ReportView::updateModels()
{
    // Without a project there is nothing to report, and a script would only complain.
    if (!project())
        return;
    // This runs again on each refresh, and UniqueConnection keeps the connections from piling up.
    // Qt can't compare lambdas for that, so noteChange has to remain a member function.
    connect(project(), &Project::projectChanged, this, &ReportView::noteChange, Qt::UniqueConnection);
    m_isOutdated = false;
    if (!m_definition->isNull())
        m_pages->setReport(*m_definition, project(), scheduleManager(), areScriptsAllowed() ? Report::ReportPages::RunScripts : Report::ReportPages::LeaveOutScripts);
}

/// A report is laid out as a whole: not for each change, but before somebody looks at it.
void ReportView::catchUp()
{
    if (m_isOutdated)
        slotRefreshView();
}

void ReportView::showEvent(QShowEvent *event)
{
    ViewBase::showEvent(event);
    catchUp();
}

void ReportView::allowScripts(const QDomDocument &definition)
{
    ScriptPermissions::give(document()->url(), definition);
}

bool ReportView::areScriptsAllowed() const
{
    // Looked up by URL and definition together, which is why a newly designed definition needs its
    // own allowScripts call.
    return ScriptPermissions::isGiven(document()->url(), *m_definition);
}

void ReportView::edit()
{
    const QList<Report::ReportData *> data = Report::createBaseReportDataModels(this);
    for (Report::ReportData *source : data) {
        source->setProject(project());
        source->setScheduleManager(scheduleManager());
    }
    auto *dialog = new ReportDesignDialog(m_definition->documentElement(), data, this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    // The view owns the command it receives: it runs it once, deletes it and then reports its
    // settings as changed, because the definition is stored among them.
    connect(dialog, &ReportDesignDialog::modifyReportDefinition, this, [this](VyUndoCommand *command) {
        command->redo();
        delete command;
        Q_EMIT optionsModified();
    });
    dialog->show();
}

VyPrintJob *ReportView::createPrintJob()
{
    catchUp();
    return new ReportPrintingDialog(this, *m_pages);
}

bool ReportView::loadContext(const VyXmlElement &settings)
{
    const VyXmlElement definition = settings.firstChildElement(rootName);
    return !definition.isNull() && loadXML(VyXml::toDom(definition));
}

void ReportView::saveContext(QDomElement &settings) const
{
    // A node belongs to its document, so a deep copy is imported before it is appended. A null
    // definition writes nothing, and loadContext then finds no element and returns false.
    if (!m_definition->isNull())
        settings.appendChild(settings.ownerDocument().importNode(m_definition->documentElement(), true));
}
}
