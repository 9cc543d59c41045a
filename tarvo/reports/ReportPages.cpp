// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportPages.h"

#include "ORODocument.h"
#include "Project.h"
#include "ReportData.h"
#include "ReportDefinition.h"
#include "VyAsk.h"
#include "VyReportPage.h"
#include "VyReportPreRenderer.h"
#include "VyReportRendererFactory.h"

#include <KLocalizedString>
#include <KMessageWidget>

#include <PageToolBar.h>
#include <QAction>
#include <QGraphicsView>
#include <QLabel>
#include <QMenu>
#include <QMimeDatabase>
#include <QScopedValueRollback>
#include <QToolButton>
#include <QVBoxLayout>

namespace Report
{
namespace
{
/// "project" in the scripts and expressions of a report.
class ProjectForScripts : public QObject
{
    Q_OBJECT
public:
    // Copies both texts, so scripts see the project as it was when the report was made. Without a
    // project they are empty.
    ProjectForScripts(const Mondrel::Project *project, QObject *parent)
        : QObject(parent)
        , m_name(project ? project->name() : QString())
        , m_manager(project ? project->leader() : QString())
    {
    }

public Q_SLOTS:
    QString Name() const { return m_name; }
    QString Manager() const { return m_manager; }

private:
    const QString m_name;
    const QString m_manager;
};

// The key chooses the renderer and names the action in the menu. It is needed beside the MIME type
// because two kinds may share one, as both web pages do.
struct Export {
    const char *key;
    const char *mimeType;
    KLocalizedString text;
};
const QVector<Export> &exports()
{
    // ki18n() puts off the translation until toString() is called for the menu, so the list can be
    // static.
    static const QVector<Export> all{
        {"htmltable", "text/html", ki18n("Web Page (Table)...")},
        {"htmlcss", "text/html", ki18n("Web Page (as Printed)...")},
        {"ods", "application/vnd.oasis.opendocument.spreadsheet", ki18n("Spreadsheet...")},
        {"odttable", "application/vnd.oasis.opendocument.text", ki18n("Text Document (Table)...")},
        {"odtframes", "application/vnd.oasis.opendocument.text", ki18n("Text Document (as Printed)...")},
    };
    return all;
}
}

ReportPages::ReportPages(QWidget *parent)
    : QWidget(parent)
    , m_leftOutScripts(new KMessageWidget(i18n("This report has scripts, which came with the file. They were left out.")))
    , m_place(new QLabel)
    , m_scene(new QGraphicsScene(this))
{
    const auto bar = new PageToolBar;
    addActions(*bar);
    const auto view = new QGraphicsView(m_scene);
    view->setBackgroundRole(QPalette::Dark);
    const auto layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(bar);
    layout->addWidget(m_leftOutScripts);
    layout->addWidget(view);
    m_leftOutScripts->setMessageType(KMessageWidget::Warning);
    m_leftOutScripts->setCloseButtonVisible(false);
    m_leftOutScripts->addAction(new QAction(i18n("Run Them"), this));
    // last() is the action added on the line before, so nothing may be added between the two.
    connect(m_leftOutScripts->actions().last(), &QAction::triggered, this, &ReportPages::scriptsAllowed);
    m_leftOutScripts->hide();
    // Without a document this disables the actions and shows the text for no report. It needs the
    // actions and the label, so it comes after addActions().
    showPage(1);
}

ReportPages::~ReportPages() = default;

void ReportPages::addActions(QToolBar &bar)
{
    m_previous = bar.addAction(QIcon::fromTheme("go-previous"), i18n("Previous Page"), this, [this] { showPage(m_currentPage - 1); });
    m_previous->setShortcut(Qt::Key_PageUp);
    m_previous->setShortcutContext(Qt::WidgetWithChildrenShortcut);
    // With the action on the whole widget, its key also works while the pages have the focus, not
    // just the bar.
    addAction(m_previous);
    bar.addWidget(m_place);
    m_next = bar.addAction(QIcon::fromTheme("go-next"), i18n("Next Page"), this, [this] { showPage(m_currentPage + 1); });
    m_next->setShortcut(Qt::Key_PageDown);
    m_next->setShortcutContext(Qt::WidgetWithChildrenShortcut);
    addAction(m_next);

    const auto menu = new QMenu(this);
    for (const Export &kind : exports()) {
        QAction *const action = menu->addAction(kind.text.toString(), this, [this, kind] { exportTo(kind.key, kind.mimeType); });
        action->setObjectName(kind.key);
    }
    m_export = menu->menuAction();
    m_export->setIcon(QIcon::fromTheme("document-export"));
    m_export->setText(i18n("Export"));
    bar.addAction(m_export);
    // The bar makes this button when the action is added, so it can be asked for only now. A click
    // has to open the menu at once, as the action does nothing by itself.
    const auto button = qobject_cast<QToolButton *>(bar.widgetForAction(m_export));
    button->setPopupMode(QToolButton::InstantPopup);
    button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
}

bool ReportPages::setReport(const QDomDocument &definition, Mondrel::Project *project, Mondrel::ScheduleManager *manager, Scripts scripts)
{
    if (m_isRendering) // a script shows a message, and meanwhile the project goes on
        return true;
    const QScopedValueRollback<bool> rendering(m_isRendering, true);
    // Taken down in the reverse order of their making, since the page and the renderer may still
    // point into the document. Deleting the page also removes it from the scene.
    m_page.reset();
    m_renderer.reset();
    m_document.reset();

    const ReportDefinition report(definition.documentElement());
    m_renderer = std::make_unique<VyReportPreRenderer>(report.content);
    m_renderer->setName("report");
    m_renderer->registerScriptObject(new ProjectForScripts(project, m_renderer.get()), "project");
    // The data are made without a parent, so those the report does not use must be deleted here.
    // If no name matches, the renderer gets no data.
    for (ReportData *data : createBaseReportDataModels(nullptr)) {
        if (data->sourceName() != report.source) {
            delete data;
            continue;
        }
        data->setProject(project);
        data->setScheduleManager(manager);
        m_renderer->setSourceData(data);
    }
    // Has to come before generate(), which does the work; whether scripts were left out is asked
    // only after it.
    if (scripts == RunScripts)
        m_renderer->allowScripts();
    m_document.reset(m_renderer->generate());
    m_leftOutScripts->setVisible(m_renderer->hasLeftOutScripts());
    if (m_document) {
        m_page = std::make_unique<VyReportPage>(nullptr, m_document.get());
        m_scene->addItem(m_page.get());
        m_scene->setSceneRect(m_page->rect());
    }
    // Stays on the same page where it can: a reader on page 5 lands on page 3 if the new report
    // has only three.
    showPage(m_currentPage);
    return m_document != nullptr;
}

void ReportPages::showPage(int page)
{
    const int count = m_document ? m_document->pages() : 0;
    // The inner qMax keeps the bounds in order without a document: a count of 0 gives the range 1
    // to 1. The page is then 1, and both buttons are disabled, since neither 1 > 1 nor 1 < 0
    // holds.
    m_currentPage = qBound(1, page, qMax(1, count));
    if (m_page)
        m_page->renderPage(m_currentPage);
    m_previous->setEnabled(m_currentPage > 1);
    m_next->setEnabled(m_currentPage < count);
    m_export->setEnabled(m_document != nullptr);
    m_place->setText(count ? i18n("Page %1 of %2", m_currentPage, count) : i18n("There is no report yet."));
}

void ReportPages::exportTo(const QString &rendererKey, const QString &mimeType)
{
    // A receiver may call setReport() here, so the document is looked at only afterwards.
    Q_EMIT aboutToExport();
    if (!m_document)
        return;
    VyAsk::Question question{VyAsk::SaveFile};
    question.caption = i18nc("@title:window", "Export Report");
    question.parent = this;
    question.mimeTypes = QStringList(mimeType);
    // A slash would make a folder of the first part: "Week 1/2" becomes "Week 1-2".
    const QString title = m_document->title().trimmed().left(60).replace('/', '-');
    question.preset = (title.isEmpty() ? i18n("Report") : title) + '.' + QMimeDatabase().mimeTypeForName(mimeType).preferredSuffix();
    const VyAsk::Answer answer = VyAsk::ask(question);
    // The document is tested again because events go on while the dialog is open, and a new report
    // may have failed meanwhile.
    if (answer.button != VyAsk::Ok || !m_document)
        return;

    const std::unique_ptr<VyReportRendererBase> renderer(VyReportRendererFactory().createInstance(rendererKey));
    VyReportRendererContext context;
    // A plain path becomes the URL of a local file.
    context.destinationUrl = QUrl::fromUserInput(answer.text, QString(), QUrl::AssumeLocalFile);
    if (!renderer->render(context, m_document.get()))
        VyAsk::ask({VyAsk::Error, i18n("The report could not be written to \"%1\".", answer.text), question.caption, {}, {}, {}, this});
}
}

#include "ReportPages.moc"
