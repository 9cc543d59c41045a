// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookDocument.h"

#include <KLocalizedString>
#include <QDirIterator>
#include <QMimeDatabase>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QUrl>
#include <VyAsk.h>
#include <VyFilterManager.h>
#include <VyOdf.h>
#include <VyOdfReadStore.h>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyXmlWriter.h>

namespace
{
/// Entry by entry, since the file itself may be a template, encrypted, or come out of a filter.
QByteArray copyOf(VyStore &from)
{
    QBuffer copy;
    const std::unique_ptr<VyStore> to(VyStore::createStore(&copy, VyStore::Write, VyOdf::mimeType(VyOdf::Text)));
    const QStringList names = from.fileNames();
    for (const QString &name : names) {
        QByteArray data;
        // The new store was given its type when it was created, so the old "mimetype" is left out:
        // a template's copy becomes a plain text document. One entry that fails makes the whole
        // result empty, which loadOdf reports as damage.
        if (name != "mimetype" && !(from.extractFile(name, data) && to->addDataToFile(data, name)))
            return QByteArray();
    }
    // The archive is complete only after finalize, so the bytes are taken after it.
    return to->finalize() ? copy.data() : QByteArray();
}

bool write(const QString &path, const QByteArray &data)
{
    QFile file(path);
    // A full disk may show only when the buffer is written out, hence the flush; a short write
    // counts as a failure, too.
    return file.open(QIODevice::WriteOnly) && file.write(data) == data.size() && file.flush();
}

QByteArray read(const QString &path)
{
    QFile file(path);
    // A file that cannot be opened looks the same as an empty one.
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}
}

BookDocument::BookDocument(VyPart *part)
    : VyDocument(part)
{
    setNativeMimeType(VyOdf::mimeType(VyOdf::Text));
}

QString BookDocument::webPage()
{
    return "page.html";
}

QString BookDocument::notesPage() const
{
    const QStringList names = m_webFiles.keys();
    // The first page besides the main one is taken. The keys of a hash have no fixed order, so
    // this relies on there being one such page at most.
    const auto notes = std::find_if(names.begin(), names.end(), [](const QString &name) { return name != webPage() && name.endsWith(".html"); });
    return notes == names.end() ? QString() : *notes;
}

QByteArray BookDocument::webFile(const QString &name) const
{
    return m_webFiles.value(name);
}

int BookDocument::supportedSpecialFormats() const
{
    return 0;
}

QStringList BookDocument::kindsOfBooks()
{
    return {"application/epub+zip", "application/x-mobipocket-ebook", "text/html"};
}

bool BookDocument::exportTo(const QString &file)
{
    const QList<QByteArray> types = VyFilterManager::typesOfName(file);
    // Checked before anything is converted, so "book.pdf" is refused without a file being written.
    if (std::none_of(types.cbegin(), types.cend(), [](const QByteArray &type) { return kindsOfBooks().contains(type); })) {
        setErrorMessage(i18n("Books can be EPUB, MOBI or HTML: end the name with .epub, .mobi or .html."));
        return false;
    }
    QStringList losses;
    // With no type given, the manager goes by the name of the file.
    if (!convert(file, QByteArray(), &losses))
        return false;
    if (!losses.isEmpty())
        VyAsk::tell(VyAsk::Notice, losses.join('\n'));
    return true;
}

/// What needs a password never reaches the disk: that place is in memory, too.
QString BookDocument::folderForFilters() const
{
    const QString place = password().isEmpty() ? QDir::tempPath() : QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
    return place + "/penlow-XXXXXX";
}

/// The filters want a file, which stays no longer than they need it.
bool BookDocument::convert(const QString &file, const QByteArray &type, QStringList *losses)
{
    // The folder and the manuscript in it vanish when this method returns, whichever way it does.
    const QTemporaryDir folder(folderForFilters());
    // A book without a title is called like its file.
    const QString name = QFileInfo(url().toLocalFile()).completeBaseName();
    // "story.odt" keeps its name; a document without an address, as from a template, becomes the
    // translated "Book" with ".odt".
    const QString manuscript = folder.filePath((name.isEmpty() ? i18n("Book") : name) + ".odt");
    if (!write(manuscript, m_manuscript)) {
        setErrorMessage(i18n("The file cannot be copied. Is the disk full?"));
        return false;
    }
    VyFilterManager manager;
    const bool isDone = manager.convert(manuscript, file, nativeMimeType(), type) == VyFilter::StatusOk;
    // Fetched before the manager goes out of scope, for callers that see only the false.
    setErrorMessage(manager.errorMessage());
    if (losses)
        *losses = manager.losses();
    return isDone;
}

bool BookDocument::loadOdf(VyOdfReadStore &odfStore)
{
    // No address is the mark of a template, as in BookPart. It is noted at loading because the
    // document may have an address by the time saveOdf asks.
    m_isFromTemplate = url().isEmpty();
    m_manuscript = copyOf(*odfStore.store());
    if (m_manuscript.isEmpty()) {
        setErrorMessage(i18n("The file is damaged."));
        return false;
    }
    // Apart from the folder that convert makes for the manuscript, so that the search below finds
    // only what the filter wrote. It has to live until those files are read.
    const QTemporaryDir folder(folderForFilters());
    if (!convert(folder.filePath(webPage()), "text/html"))
        return false;
    QDirIterator files(folder.path(), QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString file = files.next();
        // Names relative to the folder are what the page uses for its pictures, and what
        // BookBrowser asks webFile for.
        m_webFiles.insert(QDir(folder.path()).relativeFilePath(file), read(file));
    }
    return true;
}

bool BookDocument::saveOdf(SavingContext &context)
{
    if (!m_isFromTemplate) {
        setErrorMessage(i18n("Manuscripts are not changed here. \"Export\" in the File menu makes a book of them."));
        return false;
    }
    // The store reads straight from the copy made by loadOdf, so what is saved is the template's
    // content, entry by entry.
    QBuffer copy(&m_manuscript);
    const std::unique_ptr<VyStore> from(VyStore::createStore(&copy, VyStore::Read));
    VyStore &to = *context.odfStore.store();
    const QStringList names = from->fileNames();
    for (const QString &name : names) {
        QByteArray data;
        if (name == "mimetype" || name == "meta.xml" || name.startsWith("META-INF/") || name.startsWith("Thumbnails/"))
            continue; // which are written for each file anew
        if (!from->extractFile(name, data) || !to.addDataToFile(data, name))
            return false;
        // Qt's database would call these files "application/xml", while the manifest of an ODF
        // package uses "text/xml". Other entries are judged by name and content.
        const QString type = name.endsWith(".xml") ? "text/xml" : QMimeDatabase().mimeTypeForFileNameAndData(name, data).name();
        // Each copied entry has to be listed, since the old manifest was left out above.
        context.odfStore.manifestWriter()->addManifestEntry(name, type);
    }
    return true;
}
