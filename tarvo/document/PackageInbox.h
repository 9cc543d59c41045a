// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DateTime.h"
#include "tarvoprivate_export.h"

#include <QFileInfo>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QSet>
#include <QStringList>

#include <memory>
#include <vector>

namespace Mondrel
{
struct Package;
class Part;
class WorkPackageMergeDialog;

/**
 * Takes in the work packages that come back to a document.
 *
 * It looks into the folder for them, now and then or when asked, lets the user choose which are to be merged,
 * and lets their files go once the project that holds them is saved.
 */
class TARVOPRIVATE_EXPORT PackageInbox : public QObject
{
    Q_OBJECT
public:
    explicit PackageInbox(Part &document);
    ~PackageInbox() override;

    void checkAutomatically(); ///< Offers nothing twice, and only what the settings want.
    void checkNow(); ///< The user gets an answer, and what was refused is offered again.

    /// Null for anything but a package of this project that was not yet seen.
    std::unique_ptr<Package> read(const QString &path);

private:
    /// A returned package: which task it is of, who sent it, and when.
    struct Returned {
        QString taskId, ownerId, checksum;
        DateTime timeTag;
    };
    static Returned identity(const Package &package);
    bool isKnown(const Returned &package) const; ///< It stands in its task's log.

    void answer(const QString &text);
    QString obstacle() const; ///< Why no package can be taken in; empty if it can.
    bool isChecking() const;
    void check();
    void readNext();
    void receive(const QString &path);
    void ask();
    void mergeChosen(const QList<int> &chosen);
    void releaseMergedFiles();
    void terminate(const QString &path, const QString &checksum); ///< Removes or archives the file of a package, as the settings say.

    Part &m_document;
    bool m_isAskedFor = false;
    QList<QFileInfo> m_filesToCheck;
    QSet<QString> m_seen; ///< Files and packages that are not offered again automatically.
    std::vector<std::unique_ptr<Package>> m_packages; ///< Those the user is being asked about, the oldest first.
    QPointer<WorkPackageMergeDialog> m_dialog;
    QStringList m_unreadable; ///< Files of the last check.
    QString m_brokenArchive; ///< Which has been told.
    QMap<QString, Returned> m_mergedFiles; ///< They stay until the project that took them in is saved.
};
}
