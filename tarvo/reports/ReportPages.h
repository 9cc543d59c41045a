// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelreports_export.h"

#include <QWidget>

#include <memory>

class KMessageWidget;
class ORODocument;
class QAction;
class QDomDocument;
class QGraphicsScene;
class QLabel;
class QToolBar;
class VyReportPage;
class VyReportPreRenderer;

namespace Mondrel
{
class Project;
class ScheduleManager;
}

namespace Report
{
/// A report about a project, page by page. The user can turn the pages and export them all.
class MONDRELREPORTS_EXPORT ReportPages : public QWidget
{
    Q_OBJECT
public:
    explicit ReportPages(QWidget *parent = nullptr);
    ~ReportPages() override;

    enum Scripts {
        LeaveOutScripts, ///< Says so, and lets the user allow them.
        RunScripts,
    };
    /// False if the definition is none; then nothing is shown. The pages show the project as it is now.
    bool setReport(const QDomDocument &definition, Mondrel::Project *project, Mondrel::ScheduleManager *manager, Scripts scripts = LeaveOutScripts);
    /// Null without a report.
    ORODocument *document() const { return m_document.get(); }

Q_SIGNALS:
    /// The user wants to see the report as it is with its scripts.
    void scriptsAllowed();
    void aboutToExport(); ///< The last moment for a new report.

private:
    void addActions(QToolBar &bar);
    void showPage(int page);
    void exportTo(const QString &rendererKey, const QString &mimeType);

    KMessageWidget *m_leftOutScripts;
    QAction *m_previous;
    QAction *m_next;
    QAction *m_export;
    QLabel *m_place;
    QGraphicsScene *m_scene;
    int m_currentPage = 1;
    bool m_isRendering = false;

    // The renderer has the items that may still draw into the document, the page shows it.
    std::unique_ptr<ORODocument> m_document;
    std::unique_ptr<VyReportPreRenderer> m_renderer;
    std::unique_ptr<VyReportPage> m_page;
};
}
