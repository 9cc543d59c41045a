// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportDesignDialog.h"

#include "NamedCommand.h"
#include "ReportData.h"
#include "ReportDesignPanel.h"
#include "ReportView.h"

#include <KLocalizedString>
#include <QCloseEvent>

namespace Mondrel
{
namespace
{
// Lets the user edit a report's definition in a panel and hands the result on when the dialog is
// accepted. If the parent is a ReportView, accept sends a command that swaps the old and new
// definitions in that view. Otherwise it emits createReportView, and the receiver must call
// slotViewCreated before that emission returns, since accept then reads m_isShown to decide
// whether to close.
class ModifyReportCmd : public NamedCommand
{
public:
    ModifyReportCmd(ReportView *view, const QDomDocument &definition)
        : NamedCommand(i18nc("(qtundo-format)", "Modify report"))
        , m_view(view)
        , m_definition(definition)
    {
    }

    void execute() override
    {
        const QDomDocument former = m_view->definition()->cloneNode().toDocument();
        m_view->loadXML(m_definition);
        m_definition = former;
    }
    void unexecute() override { execute(); }

private:
    ReportView *m_view;
    QDomDocument m_definition; ///< The one that isn't shown at the moment.
};
}

ReportDesignDialog::ReportDesignDialog(const QDomElement &definition, const QList<Report::ReportData *> &data, QWidget *parent)
    : KDialog(parent)
    , m_panel(new Report::ReportDesignPanel(definition, data, this))
{
    setCaption(i18n("Report Designer"));
    setButtons(Ok | Cancel);
    setMainWidget(m_panel);
    resize(1000, 700);
    // The view's edit() creates these sources as its own children. Reparenting ties them to the
    // dialog, so they go when it does.
    for (Report::ReportData *source : data)
        source->setParent(this);
    const auto *view = qobject_cast<const ReportView *>(parent);
    if (view && view->areScriptsAllowed())
        m_panel->allowScripts();
}

QDomDocument ReportDesignDialog::definition() const
{
    return m_panel->definition();
}

bool ReportDesignDialog::isModified() const
{
    return m_panel->isModified();
}

void ReportDesignDialog::accept()
{
    if (auto *view = qobject_cast<ReportView *>(parentWidget())) {
        // Permission comes before the command, because loading lays the report out with whatever
        // is allowed at that moment.
        if (m_panel->areScriptsAllowed())
            view->allowScripts(definition());
        Q_EMIT modifyReportDefinition(new ModifyReportCmd(view, definition()));
    } else {
        Q_EMIT createReportView(this);
        if (!m_isShown)
            return;
    }
    KDialog::accept();
}

void ReportDesignDialog::slotViewCreated(ViewBase *view)
{
    auto *report = qobject_cast<ReportView *>(view);
    if (report && m_panel->areScriptsAllowed())
        report->allowScripts(definition());
    // Stays false for a null view, another kind of view or a refused definition, and accept then
    // keeps the dialog open.
    m_isShown = report && report->loadXML(definition());
}

void ReportDesignDialog::reject()
{
    if (m_panel->mayClose())
        KDialog::reject();
}

void ReportDesignDialog::closeEvent(QCloseEvent *event)
{
    // QDialog calls reject() and ignores the event if the dialog is still visible, so a refusal by
    // mayClose() keeps it open.
    QDialog::closeEvent(event); // KDialog's would hide the design first and ask afterwards
}
}
