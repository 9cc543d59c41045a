// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Context.h"
#include "MondrelAboutPage.h"
#include "XMLLoaderObject.h"
#include "mndconfig.h"
#include "tarvoprivate_export.h"

#include <QMap>
#include <QPointer>
#include <VyDocument.h>

class VyPart;

namespace Mondrel
{
class Document;
class Node;
struct Package;
class PackageInbox;
class Project;
class Resource;
class SchedulerPlugin;
class View;
class ViewListItem;
class WBSDefinition;

/**
 * The planner's document: a project, and how its views looked.
 *
 * There is always a project, at first an empty one. It also writes tasks as work packages;
 * a `PackageInbox` takes in what comes back.
 */
class TARVOPRIVATE_EXPORT Part : public VyDocument
{
    Q_OBJECT
public:
    explicit Part(VyPart *part);
    ~Part() override;

    void setReadWrite(bool readWrite = true) override;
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
    MondrelAboutPage &aboutPage() { return m_aboutPage; }

    void registerView(View *view);
    void viewCloses(const View &view); ///< What was changed last in its list of views is still to be saved.
    QList<View *> registeredViews() const;

    // Work packages
    bool saveWorkPackageUrl(const QUrl &url, const Node *node, long scheduleId, Resource *resource = nullptr);
    bool saveWorkPackageFormat(const QString &path, const Node *node, long scheduleId, Resource *resource = nullptr);
    bool saveWorkPackageToStream(QIODevice *device, const Node *node, long scheduleId, Resource *resource = nullptr);
    QDomDocument saveWorkPackageXML(const Node *node, long scheduleId, Resource *resource = nullptr) const;
    bool mergeWorkPackage(const Package *package); ///< False if its file is still needed.

    // Tasks of other files
    void insertFile(const QString &url, Node *parent, Node *after); ///< Returns before it is there.
    void insertModule(const QString &url, Node *parent, Node *after); ///< The same, but its dates count from the start of the plan.
    bool insertProject(Project &project, Node *parent, Node *after); ///< Leaves the other project without tasks.

public Q_SLOTS:
    // What the user does to the list of views in one window happens in all
    void insertViewListItem(View *view, const ViewListItem *item, const ViewListItem *parent, int index);
    void removeViewListItem(View *view, const ViewListItem *item);
    void viewlistModified();
    void viewlistModified(View *view); ///< The same, and this window's list is the one that will be saved.

    void checkForWorkPackages(); ///< That have come back.
    void setLoadingTemplate(bool loading) { m_loadingTemplate = loading; }
    void addSchedulerPlugin(const QString &key, Mondrel::SchedulerPlugin *plugin);

Q_SIGNALS:
    void changed();
    void viewlistModified(bool modified);
    void viewListItemAdded(const ViewListItem *item, const ViewListItem *parent, int index);
    void viewListItemRemoved(const ViewListItem *item);

private Q_SLOTS:
    void slotModified(bool modified);

private:
    void loadSchedulerPlugins();
    void insertFrom(const QString &url, Node *parent, Node *after, bool movesDates);

    Project *m_project = nullptr;
    Config m_config;
    std::unique_ptr<Context> m_context;
    XMLLoaderObject m_loader;
    MondrelAboutPage m_aboutPage;
    bool m_loadingTemplate = false;
    bool m_viewlistModified = false;
    QMap<QString, SchedulerPlugin *> m_schedulerPlugins;
    QList<QPointer<View>> m_views;
    QPointer<View> m_changedView; ///< Whose list or views were changed last.
    QByteArray m_closedContext; ///< What it would have saved, if it was closed.
    PackageInbox *m_packageInbox;
};
}
