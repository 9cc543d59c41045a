// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QHash>
#include <VyFilter.h>
#include <VyStore.h>

class BookStyles;
class VyXmlDocument;
class VyXmlElement;

/**
 * The text document that becomes a book: its package and the two tables that tell about it.
 *
 * Whatever can't be read leaves a message for the person who converts.
 */
class OdfParser
{
public:
    /// Also reads both tables.
    VyFilter::ConversionStatus open(const QString &path);

    VyFilter::ConversionStatus parseText(VyXmlElement &text, BookStyles &styles);

    VyStore &store() const { return *m_store; }
    QString fileName() const { return m_fileName; }
    /// Local element name to text: "title", "keyword"; and "author". A document without a title is called as its file,
    /// and its text knows its language best.
    const QHash<QString, QString> &metadata() const { return m_metadata; }
    /// Path in the package to media type.
    const QHash<QString, QString> &manifest() const { return m_manifest; }
    QString errorMessage() const { return m_errorMessage; }

private:
    VyFilter::ConversionStatus parse(const QString &entry, VyXmlDocument &document);
    /// For entries that a package may lack: the document stays null then.
    VyFilter::ConversionStatus parseIfThere(const QString &entry, VyXmlDocument &document);
    VyFilter::ConversionStatus parseMetadata();
    VyFilter::ConversionStatus parseManifest();

    std::unique_ptr<VyStore> m_store;
    QString m_fileName;
    QHash<QString, QString> m_metadata;
    QHash<QString, QString> m_manifest;
    QString m_errorMessage;
};
