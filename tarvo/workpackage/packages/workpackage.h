// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PlannerFile.h"
#include "WorkPackageSettings.h"
#include "tarvoworkfactory_export.h"

#include <QList>
#include <QMap>
#include <QObject>
#include <QUrl>
#include <VyAsk.h>

class QDomDocument;
class VyStore;
class VyXmlElement;

namespace Mondrel
{
class Document;
class Node;
class Project;
class Task;
}

namespace MondrelWork
{
class DocumentChild;
class Part;

/**
 * One task that somebody has been sent, in a project of its own, with its file and its documents.
 *
 * What a package says of itself never becomes a path as it stands: names of
 * projects, tasks and documents come from outside.
 */
class TARVOWORKFACTORY_EXPORT WorkPackage : public QObject
{
    Q_OBJECT
public:
    explicit WorkPackage(const QString &filePath);
    ~WorkPackage() override;

    QString id() const; ///< Of project and task; empty without a task.
    Mondrel::Project *project() const { return m_project; }
    Mondrel::Node *node() const;
    Mondrel::Task *task() const;
    QString filePath() const { return m_filePath; }

    Mondrel::WorkPackageSettings settings() const { return m_settings; }
    void setSettings(const Mondrel::WorkPackageSettings &settings);

    bool isModified() const;
    void setModified(bool modified) { m_modified = modified; }
    void projectChanged() { m_modified = true; }

    // Its file
    bool load(const VyXmlElement &root, Mondrel::PlannerFile::Format format); ///< False after a message.
    QDomDocument saveXML() const;
    QString fileName(const Part &part) const; ///< Where it lies among the user's packages.
    bool saveToProjects(const Part &part); ///< False after a message.
    bool saveForSending(const QString &path); ///< A copy, without what no document names any more. False after a message.
    void rememberSent();
    bool hasNews() const; ///< The planner doesn't know all that was done.
    void removeFile(); ///< Only from among the user's packages.

    // Its documents
    bool contains(const Mondrel::Document *document) const;
    DocumentChild *findChild(const Mondrel::Document *document) const;
    bool editDocument(const Mondrel::Document *document);
    void resumeEditing(); ///< Takes in what editors have saved since the program was killed.
    bool removeDocument(Part &part, Mondrel::Document *document);
    QUrl extractFile(const Mondrel::Document *document); ///< A copy to read or edit; empty after a message.
    bool isNewer(const QString &path) const; ///< Than the package: somebody went on editing it.

    VyAsk::Button queryClose(const Part &part); ///< Yes, No for discarding changes, or Cancel.

    /// Takes over what has changed in a newer version, as one step.
    void merge(Part &part, const WorkPackage &newer, VyStore *store);

Q_SIGNALS:
    void modified(bool modified);
    void saveWorkPackage(MondrelWork::WorkPackage *package);

private:
    enum Receiver {
        Keeper,
        Planner,
    };
    bool write(const QString &path, Receiver receiver, QString *error);
    bool addDocuments(VyStore &store, Receiver receiver, QString *error);
    bool copyPreviousEntries(VyStore &store, Receiver receiver, QString *error);
    QMap<QUrl, QString> checksums() const;
    QString documentPath(const Mondrel::Document *document) const;
    void receiveDocument(const Mondrel::Document *document, VyStore *store);
    DocumentChild *watch(const Mondrel::Document *document);
    void slotChildModified(bool modified);

    Mondrel::Project *m_project;
    QString m_filePath;
    Mondrel::WorkPackageSettings m_settings;
    bool m_modified = false;
    QList<DocumentChild *> m_children;
    QMap<const Mondrel::Document *, QString> m_newDocuments; ///< Received files, until the package holds them.
};
}
