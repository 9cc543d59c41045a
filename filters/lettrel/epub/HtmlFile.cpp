// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HtmlFile.h"

#include <memory>
#include <QDir>
#include <QUrl>
#include <VyStore.h>

// Names the files that accompany a web page after the page, finds out which names are taken at its
// destination, and writes them all into a directory. Names are checked against the destination,
// while writing goes to the output file name. The id of the end notes is settled last in the
// constructor, because it depends on the prefix, the suffix and the destination.
HtmlFile::HtmlFile(const QString &fileName, const QString &destination)
    : m_fileName(fileName)
    , m_destination(destination)
{
    const QString name = QFileInfo(fileName).fileName();
    // The first dot divides the name: "book.html" gives "book" and ".html". Without a dot,
    // left(-1) returns the whole name.
    const int dot = name.indexOf('.');
    setStorePrefix("./");
    setNamePrefix(name.left(dot));
    setNameSuffix(dot < 0 ? QString() : name.mid(dot));
    m_endnotesId = freeEndnotesId();
}

static QByteArray read(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// A file with the very same contents does not count as taken. exists() follows links, so a link
// whose target is gone is asked for separately. Comparing sizes first saves reading most files
// that differ.
bool HtmlFile::isTaken(const QString &name, const QByteArray &contents) const
{
    const QFileInfo present(m_destination.dir().filePath(name));
    return (present.exists() || present.isSymLink()) && (present.size() != contents.size() || read(present.filePath()) != contents);
}

/// End notes from the last time may go: each leads back to this page.
QString HtmlFile::freeEndnotesId() const
{
    const QByteArray linkBack = "href=\"" + QUrl::toPercentEncoding(m_destination.fileName()) + "#note";
    const QString usual = FileCollector::endnotesId();
    QString id = usual;
    // Tries "book-endnotes", then "book-endnotes-2", "book-endnotes-3" and so on. Comparing with
    // empty contents makes a file with anything in it count as taken, unless it holds the link
    // back to this page.
    for (int i = 2; isTaken(id + nameSuffix(), {}) && !read(m_destination.dir().filePath(id + nameSuffix())).contains(linkBack); ++i)
        id = usual + '-' + QString::number(i);
    return id;
}

VyFilter::ConversionStatus HtmlFile::writeHtml() const
{
    const std::unique_ptr<VyStore> store(
        VyStore::createStore(m_fileName, VyStore::Write, QByteArray(), VyStore::Directory));
    if (store->bad())
        return VyFilter::StatusFileNotFound;
    const VyFilter::ConversionStatus status = writeFiles(*store);
    return status == VyFilter::StatusOk && !store->finalize() ? VyFilter::StatusWriteFailed : status;
}
