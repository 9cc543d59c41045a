// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoworkfactory_export.h"

#include <KParts/ReadWritePart>
#include <QMap>
#include <QSet>

class VyStore;
class VyUndoCommand;
class VyUndoStack;

namespace Mondrel
{
class Document;
class MacroCommand;
class Node;
}

namespace MondrelWork
{
class View;
class WorkPackage;

/**
 * All the packages that the user has been sent.
 *
 * Each lies as a file in a folder of the application; a change is there as
 * soon as its command has been pushed.
 */
class TARVOWORKFACTORY_EXPORT Part : public KParts::ReadWritePart
{
    Q_OBJECT
public:
    Part(QWidget *parentWidget, QObject *parent);
    ~Part() override;

    // Packages, in the order of their ids
    int workPackageCount() const { return m_packages.count(); }
    WorkPackage *workPackage(int index) const;
    int indexOf(const WorkPackage *package) const;
    WorkPackage *findWorkPackage(const Mondrel::Node *node) const;
    WorkPackage *findWorkPackage(const Mondrel::Document *document) const;
    bool isPathOfOther(const QString &path, const WorkPackage *package) const;

    void addWorkPackage(WorkPackage *package);
    void removeWorkPackage(WorkPackage *package); ///< The caller owns it.
    void removeWorkPackage(Mondrel::Node *node, Mondrel::MacroCommand *macro = nullptr); ///< As a step.
    void removeWorkPackages(const QList<Mondrel::Node *> &nodes);

    bool loadWorkPackages();
    bool saveWorkPackages();
    bool loadNativeFormatFromStore(const QString &path);

    VyUndoStack *undoStack() const { return m_undoStack; }
    void addCommand(VyUndoCommand *command); ///< Null does nothing.

    // Attached documents
    bool editWorkpackageDocument(const Mondrel::Document *document);
    bool removeDocument(Mondrel::Document *document);
    void viewWorkpackageDocument(const Mondrel::Document *document);

    bool queryClose() override;
    void setModified(bool modified) override;
    bool saveAs(const QUrl &) override { return false; } ///< It has no file of its own.

Q_SIGNALS:
    void changed();
    void workPackageAdded(MondrelWork::WorkPackage *package, int index);
    void workPackageRemoved(MondrelWork::WorkPackage *package, int index);
    void captionChanged(const QString &caption, bool modified);

protected:
    bool openFile() override;
    bool saveFile() override { return false; }

private:
    void setWorkPackage(std::unique_ptr<WorkPackage> package, VyStore *store);
    void setDocumentClean(bool clean);
    void saveModifiedWorkPackages();

    QMap<QString, WorkPackage *> m_packages;
    QSet<QString> m_removedPackages; ///< Ids of those that only the undo stack holds.
    bool m_loadingFromProjectsStore = false;
    VyUndoStack *m_undoStack;
};
}
