// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookDocument.h"

#include <KLocalizedString>
#include <QFileInfo>
#include <QUrl>
#include <VyFilterManager.h>
#include <VyOdf.h>
#include <VyOdfReadStore.h>
#include <VyStore.h>

namespace
{
/// Entry by entry, since the file itself may be a template or come out of a filter.
bool copyPackage(VyStore &from, const QString &file)
{
    const std::unique_ptr<VyStore> to(VyStore::createStore(file, VyStore::Write, VyOdf::mimeType(VyOdf::Text)));
    const QStringList names = from.fileNames();
    for (const QString &name : names) {
        QByteArray data;
        if (name != "mimetype" && !(from.extractFile(name, data) && to->addDataToFile(data, name)))
            return false;
    }
    return to->finalize();
}
}

BookDocument::BookDocument(VyPart *part)
    : VyDocument(part)
{
    setNativeMimeType(VyOdf::mimeType(VyOdf::Text));
    // After an attempt to save it there is still nothing to lose.
    connect(this, &VyDocument::modified, this, [this] { setModified(false); }, Qt::QueuedConnection);
}

QString BookDocument::webPage() const
{
    return m_folder.filePath("page.html");
}

bool BookDocument::exportTo(const QString &file)
{
    return convert(file, QByteArray());
}

bool BookDocument::convert(const QString &file, const QByteArray &type)
{
    VyFilterManager manager;
    const bool isDone = manager.convert(m_manuscript, file, nativeMimeType(), type) == VyFilter::StatusOk;
    setErrorMessage(manager.errorMessage());
    return isDone;
}

bool BookDocument::loadOdf(VyOdfReadStore &odfStore)
{
    // A book without a title is called like its file.
    const QString name = QFileInfo(url().toLocalFile()).completeBaseName();
    m_manuscript = m_folder.filePath((name.isEmpty() ? i18n("Book") : name) + ".odt");
    if (!copyPackage(*odfStore.store(), m_manuscript)) {
        setErrorMessage(i18n("The file cannot be copied. Is it damaged, or the disk full?"));
        return false;
    }
    return convert(webPage(), "text/html");
}

bool BookDocument::saveOdf(SavingContext &)
{
    setErrorMessage(i18n("Manuscripts are not changed here. \"Export\" in the File menu makes a book of them."));
    return false;
}
