// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <KService>
#include <QDateTime>
#include <QObject>
#include <QProcess>

class VyStore;

namespace Mondrel
{
class Document;
}

namespace MondrelWork
{
class WorkPackage;

/**
 * A document of a package that the user edits in another program.
 *
 * Its file is watched, also after that program has ended: whatever is saved
 * there gets back into the package.
 */
class DocumentChild : public QObject
{
    Q_OBJECT
public:
    enum Type {
        Type_None = 0,
        Type_External = 3,
    };

    explicit DocumentChild(WorkPackage *package);
    ~DocumentChild() override;

    bool setDoc(const Mondrel::Document *document); ///< Finds its file; false after a message.
    bool editDoc(); ///< Starts the program for it; false after a message.

    const Mondrel::Document *doc() const { return m_document; }
    QString filePath() const { return m_path; }
    int type() const { return m_type; }
    bool isOpen() const { return m_process; }
    bool isCopy() const { return m_isCopy; } ///< It belongs into the package, and not just its address.
    bool isFileModified() const { return m_fileModified; }

    bool saveToStore(VyStore &store); ///< The file as it is on disk.
    void setSaved(); ///< The package with that file is safe.

Q_SIGNALS:
    void fileModified(bool modified);

private:
    bool startProcess(const KService::Ptr &service);
    void ended(const QProcess *process);
    void slotDirty(const QString &path);

    WorkPackage *m_package;
    const Mondrel::Document *m_document = nullptr;
    QString m_path;
    int m_type = Type_None;
    bool m_isCopy = false;
    bool m_fileModified = false;
    QDateTime m_storedTime; ///< Of the file, when it was last put into a package.
    QProcess *m_process = nullptr; ///< Never deleted while it runs: that would end the program.
};
}
