// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FileCollector.h"

#include <VyStore.h>

// Keeps the files of a book in memory in the order they were added, and writes them to a store
// when asked.
void FileCollector::addFile(const QString &id, const QString &fileName, const QByteArray &mimeType,
                            const QByteArray &contents, const QString &label, const std::vector<BookHeading> &headings)
{
    m_files.push_back({id, fileName, mimeType, contents, label, headings});
}

VyFilter::ConversionStatus FileCollector::writeFiles(VyStore &store) const
{
    for (const CollectedFile &file : m_files) {
        // A name that the store already has is skipped without an error, so the first of two files
        // with one name wins.
        if (!store.hasFile(file.fileName) && !store.addDataToFile(file.contents, file.fileName))
            return VyFilter::StatusWriteFailed;
    }
    return VyFilter::StatusOk;
}
