// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Context.h"
#include "DateTime.h"
#include "MondrelAboutPage.h"
#include "XMLLoaderObject.h"
#include "mndconfig.h"
#include "tarvoprivate_export.h"

#include <QDateTime>
#include <QFileInfo>
#include <QMap>
#include <QPointer>
#include <QSet>
#include <VyDocument.h>

class VyPart;

namespace Mondrel
{
class Document;
class Node;
struct Package;
class Project;
class Resource;
class SchedulerPlugin;
class Task;
class View;
class ViewListItem;
class WBSDefinition;
class WorkPackageMergeDialog;

/**
 * The planner's document: a project, and how its views looked.
 *
 * It also sends tasks out as work packages and takes in what comes back.
 * There is always a project, at first an empty one.
 */
class TARVOPRIVATE_EXPORT Part : public VyDocument
{
    Q_OBJECT
public:
    explicit Part(VyPart *part);
    ~Part() override;

    void setReadWrite(bool readWrite = true) override;
    int supportedSpecialFormats() const override;
    void paintContent(QPainter &painter, const QRect &rect) override;
    bool loadXML(const VyXmlDocument &document, VyStore *store) override;
    QDomDocument saveXML() override;
    QByteArray saveXMLText() override;
    bool completeLoading(VyStore *store) override;
    bool completeSaving(VyStore *store) override;
    void finishEditing() override;
    bool loadOdf(VyOdfReadStore &odfStore) override;
    bool saveOdf(SavingContext &context) override;

    Project &getProject() { return *m_project; }
    const Project &getProject() const { return *m_project; }
    void setProject(Project *project); ///< Takes it over. The former one goes, and what could be undone in it.

    Config &config() { return m_config; }
    Context *context() const { return m_context.get(); } ///< Null until one was loaded or saved.
    WBSDefinition &wbsDefinition();
    const XMLLoaderObject &xmlLoader() const { return m_loader; }
    MondrelAboutPage &aboutPage() { return m_aboutPage; }

    void registerView(View *view);
    QList<View *> registeredViews() const;

    // Work packages out
    bool saveWorkPackageUrl(const QUrl &url, const Node *node, long scheduleId, Resource *resource = nullptr);
    bool saveWorkPackageFormat(const QString &path, const Node *node, long scheduleId, Resource *resource = nullptr);
    bool saveWorkPackageToStream(QIODevice *device, const Node *node, long scheduleId, Resource *resource = nullptr);
    QDomDocument saveWorkPackageXML(const Node *node, long scheduleId, Resource *resource = nullptr) const;
    void terminateWorkPackage(const Package *package); ///< Removes or archives its file, as the settings say.

    // Work packages in
    QMap<QDateTime, Package *> workPackages() const { return m_workPackages; } ///< Those the user is being asked about.
    bool loadWorkPackage(Project &project, const QUrl &url);
    Package *loadWorkPackageXML(Project &project, const VyXmlDocument &document, const QUrl &url); ///< Null for one that isn't for this project.
    void mergeWorkPackages();
    bool mergeWorkPackage(const Package *package); ///< False if it stays to the user.

    // Tasks of other files
    void insertFile(const QString &url, Node *parent, Node *after); ///< Returns before it is there.
    bool insertProject(Project &project, Node *parent, Node *after); ///< Leaves the other project without tasks.

public Q_SLOTS:
    // What the user does to the list of views in one window happens in all
    void insertViewListItem(View *view, const ViewListItem *item, const ViewListItem *parent, int index);
    void removeViewListItem(View *view, const ViewListItem *item);
    void viewlistModified();

    void checkForWorkPackages(bool keep = false); ///< Without `keep`, packages that were refused are offered again.
    void setLoadingTemplate(bool loading) { m_loadingTemplate = loading; }
    void addSchedulerPlugin(const QString &key, Mondrel::SchedulerPlugin *plugin);

Q_SIGNALS:
    void changed();
    void workPackageLoaded();
    void viewlistModified(bool modified);
    void viewListItemAdded(const ViewListItem *item, const ViewListItem *parent, int index);
    void viewListItemRemoved(const ViewListItem *item);

private Q_SLOTS:
    void autoCheckForWorkPackages();
    void checkForWorkPackage();
    void slotModified(bool modified);
    void workPackageMergeDialogFinished(int result);

private:
    void loadSchedulerPlugins();
    bool loadFormerFormat(const VyXmlElement &root);
    bool loadProjects(const VyXmlElement &root);
    bool loadAndParse(VyStore *store, const QString &entry, VyXmlDocument &document) const;

    /// A returned package: which task it is of, who sent it, and when.
    struct Returned {
        QString taskId, ownerId;
        DateTime timeTag;
    };
    bool isKnown(const Returned &package) const; ///< It stands in its task's log.
    void releaseMergedFiles();
    void clearWorkPackages();
    bool extractFiles(VyStore *store, Package *package);
    bool extractFile(VyStore *store, Package *package, const Document *document);
    bool mergeWorkPackage(Task *to, const Task *from, const Package *package);
    bool receiveDocuments(Task *to, const Package *package);

    Project *m_project = nullptr;
    Config m_config;
    std::unique_ptr<Context> m_context;
    XMLLoaderObject m_loader;
    MondrelAboutPage m_aboutPage;
    bool m_loadingTemplate = false;
    bool m_viewlistModified = false;
    QMap<QString, SchedulerPlugin *> m_schedulerPlugins;
    QList<QPointer<View>> m_views;

    QMap<QDateTime, Package *> m_workPackages; ///< With their projects.
    QList<QFileInfo> m_filesToCheck;
    QSet<QString> m_seenPackages; ///< Not offered again by the automatic check.
    bool m_checkingForWorkPackages = false;
    bool m_isCheckAskedFor = false; ///< By the user, who gets an answer.
    QMap<QString, Returned> m_mergedFiles; ///< They stay until the project that took them in is saved.
    QPointer<WorkPackageMergeDialog> m_mergeDialog;
};
}
