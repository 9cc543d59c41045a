// SPDX-License-Identifier: LGPL-2.0-or-later
#include "mndpart.h"

#include "BuiltinSchedulerPlugin.h"
#include "MondrelXmlLoader.h"
#include "Package.h"
#include "Project.h"
#include "Schedule.h"
#include "ScheduleManager.h"
#include "SchedulerPluginLoader.h"
#include "WorkPackageMergeDialog.h"
#include "fileformat.h"
#include "mndview.h"
#include "tarvoDbg.h"

#include <KLocale>
#include <KLocalizedString>
#include <QApplication>
#include <QBuffer>
#include <QTimer>
#include <VyOdfReadStore.h>
#include <VyProgressUpdater.h>
#include <VyStore.h>
#include <VyUpdater.h>
#include <VyXml.h>
#include <VyXmlWriter.h>
#include <kdebug.h>

namespace Mondrel
{
namespace
{
constexpr int firstCheck = 5000; // ms
const QString contextEntry = QStringLiteral("context.xml");
}

Part::Part(VyPart *part)
    : VyDocument(part, new VyUndoStack)
{
    setNativeMimeType(plannerMimeType);
    m_config.setReadWrite(true);
    if (KLocale::global())
        m_config.setLocale(new KLocale(*KLocale::global()));
    loadSchedulerPlugins();

    setProject(new Project(&m_config));

    QTimer::singleShot(firstCheck, this, &Part::autoCheckForWorkPackages);
    connect(this, &VyDocument::modified, this, &Part::slotModified);
}

Part::~Part()
{
    undoStack()->clear(); // commands look at the project when they go
    delete m_mergeDialog;
    clearWorkPackages();
    qDeleteAll(m_schedulerPlugins); // their jobs work for the project
    m_project->deref();
}

void Part::setReadWrite(bool readWrite)
{
    m_config.setReadWrite(readWrite);
    VyDocument::setReadWrite(readWrite);
}

int Part::supportedSpecialFormats() const
{
    return 2;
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

bool Part::loadXML(const VyXmlDocument &document, VyStore *)
{
    QPointer<VyUpdater> updater;
    if (progressUpdater())
        updater = progressUpdater()->startSubtask(1, QStringLiteral("Tarvo::Part::loadXML"));
    m_loader.setProgress([updater](int percent) {
        if (updater)
            updater->setProgress(percent);
    });
    m_loader.progress(0);

    const VyXmlElement root = document.documentElement();
    const QString type = root.attribute(QStringLiteral("mime"));
    m_loader.setMimetype(type);
    bool loaded = false;
    if (type.isEmpty()) {
        kError(tarvoDbg()) << "No mime type specified!";
        setErrorMessage(i18n("Invalid document. No mimetype specified."));
    } else if (type == QLatin1String(formerMimeType)) {
        loaded = loadFormerFormat(root);
    } else if (type == QLatin1String(plannerMimeType)) {
        loaded = loadProjects(root);
    } else {
        kError(tarvoDbg()) << "Unknown mime type " << type;
        setErrorMessage(i18n("Invalid document. Expected mimetype application/x-vnd.kde.tarvo, got %1", type));
    }
    m_loader.progress(100);
    m_loader.setProgress({});
    return loaded;
}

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

bool Part::loadFormerFormat(const VyXmlElement &root)
{
    m_loader.progress(5);
    auto *project = new Project(&m_config);
    MondrelXmlLoader loader(m_loader, project);
    if (!loader.load(root)) {
        setErrorMessage(loader.errorMessage());
        project->deref();
        return false;
    }
    removeDeletedSchedules(*project);
    setProject(project);
    setModified(false);
    return true;
}

bool Part::loadProjects(const VyXmlElement &root)
{
    const QString version = root.attribute(QStringLiteral("version"), QLatin1String(fileVersion));
    m_loader.setVersion(version);
    if (version > QLatin1String(fileVersion)
        && !mayLoseInformation(i18n("File-Format Mismatch"),
                               i18n("This document was created with a newer version of Tarvo (syntax version: %1)\n"
                                    "Opening it in this version of Tarvo will lose some information.",
                                    version))) {
        setErrorMessage(QStringLiteral("USER_CANCELED"));
        return false;
    }

    m_loader.progress(5);
    m_loader.startLoad();
    bool loaded = true;
    for (VyXmlElement child = root.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.tagName() != QLatin1String("project"))
            continue;
        auto *project = new Project(&m_config);
        m_loader.setProject(project);
        if (!project->load(child, m_loader)) {
            // An empty document under the file's name would replace the file at the next save.
            m_loader.addMsg(XMLLoaderObject::Errors, QStringLiteral("Loading of project failed"));
            setErrorMessage(i18n("Loading of project failed"));
            project->deref();
            loaded = false;
            continue;
        }
        if (project->id().isEmpty())
            project->setId(project->uniqueNodeId(1));
        removeDeletedSchedules(*project);
        setProject(project);
    }
    m_loader.stopLoad();
    m_loader.setProject(nullptr);
    if (!loaded)
        return false;
    setModified(false);
    Q_EMIT changed();
    return true;
}

bool Part::loadOdf(VyOdfReadStore &odfStore)
{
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
        const QDate today = QDate::currentDate();
        m_project->setConstraintStartTime(DateTime(today, QTime(0, 0)));
        m_project->setConstraintEndTime(DateTime(today.addYears(2), QTime(0, 0)));
    }
    if (!store) {
        kDebug(tarvoDbg()) << "No store";
        return true;
    }
    m_context = std::make_unique<Context>();
    VyXmlDocument document;
    if (loadAndParse(store, contextEntry, document))
        m_context->load(document);
    else
        kWarning(tarvoDbg()) << "No context";
    return true;
}

bool Part::loadAndParse(VyStore *store, const QString &entry, VyXmlDocument &document) const
{
    if (!store->open(entry)) {
        kWarning(tarvoDbg()) << "Entry " << entry << " not found!";
        return false;
    }
    QString message;
    int line = 0, column = 0;
    // Without namespaces: reports keep prefixes that nobody declares.
    const bool parsed = document.setContent(store->device(), false, &message, &line, &column);
    const bool whole = store->close();
    if (!parsed)
        kError(tarvoDbg()) << "Parsing error in " << entry << "! Aborting!\n In line: " << line << ", column: " << column
                           << "\n Error message: " << message;
    return parsed && whole;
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
    const auto view = std::find_if(views.begin(), views.end(), [](const View *view) { return view->hasViews(); });
    if (view == views.end())
        return true;
    if (!m_context)
        m_context = std::make_unique<Context>();
    if (!store->addDataToFile(VyXml::toXml(m_context->save(*view).documentElement()), contextEntry))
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

void Part::viewlistModified()
{
    if (m_viewlistModified)
        return;
    m_viewlistModified = true;
    setModified();
    Q_EMIT viewlistModified(true);
}
}
