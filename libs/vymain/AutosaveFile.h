// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QStringList>

class QLockFile;

/**
 * The file that keeps the unsaved changes of a document in case the program dies.
 *
 * A lock beside it tells the changes of living programs from those that somebody has lost.
 */
class AutosaveFile
{
public:
    AutosaveFile();
    ~AutosaveFile();

    static QString besideDocument(const QString &path);
    /// For a document that has no file yet.
    static QString withoutDocument(const QString &documentName);
    /// Those of documents without a file that this application has lost.
    static QStringList lost();
    static bool belongsToLivingProgram(const QString &file);

    /// Gives up the place before. False if a living program keeps its changes there.
    bool claim(const QString &file);
    void release();
    QString path() const; ///< Empty without a place.
    /// False without a place, or as long as changes stand there that nobody has decided about.
    bool isFree() const;
    /// Nobody wants the changes in this file any more.
    void giveUp(const QString &file);

    /// This file holds the changes now, and any before is of no use.
    void setWritten(const QString &file);
    void removeWritten();

private:
    std::unique_ptr<QLockFile> m_lock;
    QString m_path;
    QString m_written; // stays where it was until the document is saved in its new place
    QString m_givenUp;
};
