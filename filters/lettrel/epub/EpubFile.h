// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FileCollector.h"

class OdfParser;

/// The files of an EPUB 2 book, and the package around them.
class EpubFile : public FileCollector
{
public:
    VyFilter::ConversionStatus writeEpub(const QString &fileName, const QByteArray &mimeType,
                                         const OdfParser &document) const;

private:
    /// What tells the book from others, on the shelf and in the contents.
    struct Identity {
        QString title;
        QString author;
        QString language;
        QString identifier;
    };
    static Identity identityOf(const OdfParser &document);
    QString hrefOf(const CollectedFile &file) const;

    VyFilter::ConversionStatus writeMetaInf(VyStore &store) const;
    VyFilter::ConversionStatus writeOpf(VyStore &store, const Identity &identity) const;
    VyFilter::ConversionStatus writeNcx(VyStore &store, const Identity &identity) const;
};
