// SPDX-License-Identifier: LGPL-2.0-or-later
#include "mndpart.h"

#include "BuiltinSchedulerPlugin.h"
#include "PackageInbox.h"
#include "PackageMerge.h"
#include "PlannerFile.h"
#include "Project.h"
#include "Schedule.h"
#include "ScheduleCommands.h"
#include "ScheduleManager.h"
#include "SchedulerPluginLoader.h"
#include "fileformat.h"
#include "mndview.h"
#include "tarvoDbg.h"

#include <KLocale>
#include <KLocalizedString>
#include <QApplication>
#include <QBuffer>
#include <VyOdfReadStore.h>
#include <VyProgressUpdater.h>
#include <VyStore.h>
#include <VyUpdater.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>
#include <kdebug.h>

namespace Mondrel
{
namespace
{
const QString contextEntry = QStringLiteral("context.xml");
}

Part::Part(VyPart *part)
    : VyDocument(part, new VyUndoStack)
    , m_packageInbox(new PackageInbox(*this))
{
    setNativeMimeType(plannerMimeType);
    m_config.setReadWrite(true);
    if (KLocale::global())
        m_config.setLocale(new KLocale(*KLocale::global()));
    loadSchedulerPlugins();

    setProject(new Project(&m_config));

    connect(this, &VyDocument::modified, this, &Part::slotModified);
}

Part::~Part()
{
    undoStack()->clear(); // commands look at the project when they go
    delete m_packageInbox;
    qDeleteAll(m_schedulerPlugins); // their jobs work for the project
    m_project->deref();
}

void Part::setReadWrite(bool readWrite)
{
    m_config.setReadWrite(readWrite);
    VyDocument::setReadWrite(readWrite);
}

void Part::paintContent(QPainter &, const QRect &)
{
}

WBSDefinition &Part::wbsDefinition()
{
    return m_project->wbsDefinition();
}

void Part::setProject(Project *project)
{
    Project *former = m_project;
    if (former) {
        disconnect(former, nullptr, this, nullptr);
        undoStack()->clear();
    }
    m_project = project;
    connect(project, &Project::projectChanged, this, &Part::changed);
    connect(project, &Project::projectCalculated, this, [this] { setModified(); }); // a result may come after a save
    project->setSchedulerPlugins(m_schedulerPlugins);
    m_aboutPage.setProject(project);
    const QList<View *> views = registeredViews();
    for (View *view : views)
        view->setProject(project);
    if (former)
        former->deref();
    Q_EMIT changed();
}

// ---- Schedulers

void Part::loadSchedulerPlugins()
{
    addSchedulerPlugin(QStringLiteral("Built-in"), new BuiltinSchedulerPlugin(this));
    auto *loader = new SchedulerPluginLoader(this);
    connect(loader, &SchedulerPluginLoader::pluginLoaded, this, &Part::addSchedulerPlugin);
    loader->loadAllPlugins();
}

void Part::addSchedulerPlugin(const QString &key, SchedulerPlugin *plugin)
{
    kDebug(tarvoDbg()) << key << plugin;
    m_schedulerPlugins.insert(key, plugin);
}

// ---- Loading

namespace
{
/// Schedules that were deleted, but stand in the file.
void removeDeletedSchedules(const Project &project)
{
    const QList<Node *> nodes = project.allNodes();
    for (Node *node : nodes) {
        const QList<Schedule *> schedules = node->schedules();
        for (Schedule *schedule : schedules) {
            if (schedule->isDeleted())
                delete node->takeSchedule(schedule);
        }
    }
}
}

namespace
{
/// What tasks have to wait for goes along with the project's start.
void beginOn(Project &project, const QDate &day)
{
    project.moveFixedDates(int(project.constraintStartTime().date().daysTo(day)));
    project.setConstraintStartTime(DateTime(day, QTime(0, 0)));
    project.setConstraintEndTime(DateTime(day.addYears(2), QTime(0, 0)));
}

/// Of all the schedules of a template one is worth to begin with: the baselined one, or the newest.
void keepOneSchedule(Project &project)
{
    const QList<ScheduleManager *> managers = project.allScheduleManagers();
    const auto rank = [](const ScheduleManager *manager) {
        return std::make_pair(manager->baselined(), manager->isScheduled() ? manager->expected()->id() : 0L);
    };
    ScheduleManager *kept = nullptr;
    for (ScheduleManager *manager : managers) {
        if (!kept || rank(manager) >= rank(kept))
            kept = manager;
    }
    if (!kept)
        return;
    while (kept->childCount())
        DeleteScheduleManagerCmd(&project, kept->childAt(0)).redo();
    project.moveScheduleManager(kept, nullptr, 0);
    while (project.scheduleManagers().count() > 1)
        DeleteScheduleManagerCmd(&project, project.scheduleManagers().last()).redo();
    removeDeletedSchedules(project);
}

/// The schedules of a template have the days on which it was made.
void planAnew(Project &project)
{
    const QList<ScheduleManager *> managers = project.allScheduleManagers();
    for (ScheduleManager *manager : managers) {
        SchedulerPlugin *const scheduler = manager->schedulerPlugin();
        if (!manager->isScheduled() || !scheduler)
            continue;
        manager->setBaselined(false);
        manager->setRecalculate(false);
        manager->setRecalculateFrom(project.constraintStartTime());
        manager->clearLogs();
        scheduler->setGranularity(manager->granularity());
        scheduler->calculate(project, manager, true);
    }
}
}

bool Part::loadXML(const VyXmlDocument &document, VyStore *)
{
    QPointer<VyUpdater> updater;
    if (progressUpdater())
        updater = progressUpdater()->startSubtask(1, QStringLiteral("Tarvo::Part::loadXML"));
    m_loader.setProgress([updater](int percent) {
        if (updater)
            updater->setProgress(percent);
    });
    const VyXmlElement root = document.documentElement();
    QString error;
    const PlannerFile::Format format = PlannerFile::formatOf(root, PlannerFile::Plan, &error);
    if (format == PlannerFile::Unknown) {
        setErrorMessage(error);
        return false;
    }
    auto *project = new Project(&m_config);
    if (!PlannerFile::loadProject(root, format, *project, m_loader)) {
        // An empty document under the file's name would replace the file at the next save.
        setErrorMessage(i18n("Loading of project failed"));
        project->deref();
        return false;
    }
    removeDeletedSchedules(*project);
    setProject(project);
    setModified(false);
    return true;
}

bool Part::loadOdf(VyOdfReadStore &odfStore)
{
    const VyXmlElement body = VyXml::namedItemNS(odfStore.contentDoc().documentElement(), VyXmlNS::office, "body");
    if (!body.isNull()) {
        setErrorMessage(i18n("The file is no project plan, but %1.", tagNameToDocumentType(body.firstChildElement().localName())));
        return false;
    }
    kWarning(tarvoDbg()) << "OpenDocument not supported, let's try native xml format";
    return loadXML(odfStore.contentDoc(), nullptr);
}

bool Part::saveOdf(SavingContext &)
{
    return false;
}

bool Part::completeLoading(VyStore *store)
{
    if (m_loadingTemplate) {
        m_project->generateUniqueIds();
        beginOn(*m_project, QDate::currentDate());
        m_project->forgetProgress();
        keepOneSchedule(*m_project);
        planAnew(*m_project);
        setModified(false);
    }
    if (store) {
        m_context = std::make_unique<Context>();
        VyXmlDocument document;
        QString error;
        if (PlannerFile::readEntry(*store, contextEntry, document, &error))
            m_context->load(document);
        else
            kWarning(tarvoDbg()) << "No context:" << error;
    }
    PlannerFile::tellWarnings(m_loader);
    return true;
}

// ---- Saving

/// By way of its text: a large project enters an existing tree ten times as slowly.
QDomDocument Part::saveXML()
{
    QDomDocument document;
    document.setContent(saveXMLText(), false);
    return document;
}

QByteArray Part::saveXMLText()
{
    QByteArray text;
    QBuffer buffer(&text);
    buffer.open(QIODevice::WriteOnly);
    VyXmlWriter writer(&buffer);
    writer.startDocument("tarvo");
    writer.startElement("tarvo");
    writer.addAttribute("editor", "Tarvo");
    writer.addAttribute("mime", plannerMimeType);
    writer.addAttribute("version", fileVersion);
    m_project->save(writer);
    writer.endElement();
    writer.endDocument();
    return text;
}

bool Part::completeSaving(VyStore *store)
{
    const QList<View *> views = registeredViews();
    const auto first = std::find_if(views.begin(), views.end(), [](const View *view) { return view->hasViews(); });
    if (first == views.end())
        return true;
    const View *const view = m_changedView ? m_changedView.data() : *first;
    if (!m_context)
        m_context = std::make_unique<Context>();
    const bool isClosed = !m_changedView && !m_closedContext.isEmpty();
    if (!store->addDataToFile(isClosed ? m_closedContext : VyXml::toXml(m_context->save(view).documentElement()), contextEntry))
        return true;
    if (!isAutosaving()) {
        m_viewlistModified = false;
        Q_EMIT viewlistModified(false);
    }
    return true;
}

/// What is being typed in a view belongs to the document, too.
void Part::finishEditing()
{
    QWidget *focus = QApplication::focusWidget();
    const QList<View *> views = registeredViews();
    for (const View *view : views) {
        if (focus && view->isAncestorOf(focus)) {
            focus->clearFocus();
            return;
        }
    }
}

void Part::slotModified(bool modified)
{
    if (!modified && m_viewlistModified)
        setModified();
}

// ---- Views

void Part::registerView(View *view)
{
    if (view && !m_views.contains(view))
        m_views.append(view);
}

void Part::viewCloses(const View &view)
{
    if (&view == m_changedView && registeredViews().count() > 1)
        m_closedContext = VyXml::toXml(Context().save(&view).documentElement());
}

QList<View *> Part::registeredViews() const
{
    QList<View *> views;
    for (const QPointer<View> &view : m_views) {
        if (view)
            views.append(view);
    }
    return views;
}

void Part::insertViewListItem(View *sender, const ViewListItem *item, const ViewListItem *parent, int index)
{
    const QList<View *> views = registeredViews();
    for (View *view : views) {
        if (view != sender)
            view->addViewListItem(item, parent, index);
    }
    Q_EMIT viewListItemAdded(item, parent, index);
    viewlistModified();
}

void Part::removeViewListItem(View *sender, const ViewListItem *item)
{
    const QList<View *> views = registeredViews();
    for (View *view : views) {
        if (view != sender)
            view->removeViewListItem(item);
    }
    Q_EMIT viewListItemRemoved(item);
    viewlistModified();
}

void Part::viewlistModified(View *view)
{
    m_changedView = view;
    m_closedContext.clear();
    viewlistModified();
}

void Part::viewlistModified()
{
    if (m_viewlistModified)
        return;
    m_viewlistModified = true;
    setModified();
    Q_EMIT viewlistModified(true);
}
}
