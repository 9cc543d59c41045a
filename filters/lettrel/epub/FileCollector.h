// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QString>
#include <vector>
#include <VyFilter.h>

class VyStore;

/// A place inside a page that the table of contents leads to.
struct BookHeading {
    int level; ///< From 2: those of the first level begin a page.
    QString label;
    QString id;
};

struct CollectedFile {
    QString id;
    QString fileName; ///< In the output store, with the store prefix.
    QByteArray mimeType;
    QByteArray contents;
    QString label; ///< In the table of contents; empty for files that don't stand there.
    std::vector<BookHeading> headings;
};

/// Gathers the files of a book before anything is written, and knows how they are called.
class FileCollector
{
public:
    virtual ~FileCollector() = default;

    QString namePrefix() const { return m_namePrefix; }
    void setNamePrefix(const QString &prefix) { m_namePrefix = prefix; }
    /// Of the page with the end notes.
    virtual QString endnotesId() const { return m_namePrefix + "-endnotes"; }
    /// Whether a file that doesn't belong to the book has the name of one with these contents.
    virtual bool isTaken(const QString &, const QByteArray &) const { return false; }
    QString nameSuffix() const { return m_nameSuffix; }
    void setNameSuffix(const QString &suffix) { m_nameSuffix = suffix; }
    QString storePrefix() const { return m_storePrefix; }
    void setStorePrefix(const QString &prefix) { m_storePrefix = prefix; }

    void addFile(const QString &id, const QString &fileName, const QByteArray &mimeType, const QByteArray &contents,
                 const QString &label = QString(), const std::vector<BookHeading> &headings = {});
    const std::vector<CollectedFile> &files() const { return m_files; }

    VyFilter::ConversionStatus writeFiles(VyStore &store) const;

private:
    QString m_namePrefix = QStringLiteral("chapter");
    QString m_nameSuffix = QStringLiteral(".xhtml");
    QString m_storePrefix = QStringLiteral("OEBPS/");
    std::vector<CollectedFile> m_files;
};
