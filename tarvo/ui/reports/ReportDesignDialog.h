// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <KDialog>
#include <QDomDocument>

class VyUndoCommand;

namespace Report
{
class ReportData;
class ReportDesignPanel;
}

namespace Mondrel
{
class ViewBase;

/// Designs a report: that of the view it belongs to, or a new one.
class MONDRELUI_EXPORT ReportDesignDialog : public KDialog
{
    Q_OBJECT
public:
    /// Takes the data over.
    ReportDesignDialog(const QDomElement &definition, const QList<Report::ReportData *> &data, QWidget *parent = nullptr);

    QDomDocument definition() const;
    bool isModified() const;

public Q_SLOTS:
    void slotViewCreated(ViewBase *view); ///< The new view gets the report.
    void accept() override; ///< Stays open until somebody has taken the report.
    void reject() override;

Q_SIGNALS:
    void createReportView(ReportDesignDialog *dialog);
    void modifyReportDefinition(VyUndoCommand *command);

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    Report::ReportDesignPanel *m_panel;
    bool m_isShown = false; ///< In a view of its own.
};
}
