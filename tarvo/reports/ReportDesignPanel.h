// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelreports_export.h"

#include <QWidget>

class QComboBox;
class QDomDocument;
class QDomElement;
class QPlainTextEdit;
class QToolBar;
class VyReportDesigner;

namespace Report
{
class ReportData;
class ReportPages;

/// Designs a report of the planner: its sections and items, its script, and how it looks with the project's data.
class MONDRELREPORTS_EXPORT ReportDesignPanel : public QWidget
{
    Q_OBJECT
public:
    /// The definition is a `tarvoreportdefinition`, or null for a new report. The data remain the caller's; their project is shown.
    ReportDesignPanel(const QDomElement &definition, const QList<ReportData *> &data, QWidget *parent = nullptr);

    QDomDocument definition() const;
    /// Those that the user writes here run in the preview, but those that were there only if they are allowed.
    bool areScriptsAllowed() const { return m_areScriptsAllowed; }
    void allowScripts() { m_areScriptsAllowed = true; }
    bool isModified() const;
    /// Asks if the user's changes would be lost. False: stay open.
    bool mayClose();

public Q_SLOTS:
    /// Asks where to.
    void saveAs();

private:
    QWidget *createDesignPage();
    QToolBar *createToolBar();
    void addEditActions(QToolBar &bar, QWidget &area);
    void showPreview();
    ReportData *currentData() const;

    QList<ReportData *> m_data;
    VyReportDesigner *m_designer;
    QComboBox *m_source;
    QPlainTextEdit *m_script;
    ReportPages *m_preview;
    bool m_areScriptsAllowed;
};
}
