// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QBuffer>
#include <QHash>
#include <QSet>
#include <QSize>
#include <VyOdfExporter.h>

class QImage;

namespace REVAZIV
{
class RevaZivReader;
class RevaZivReaderContext;
class RevaZivRelationships;

/**
 * Base of the filters that read OOXML packages: opens the package, finds its parts by type, has readers
 * read them and copies pictures over.
 *
 * Every part is checked before a reader sees it: document types are refused, and so is nesting that
 * would exhaust the readers' recursion. Parts may be used again and again, but not without end.
 */
class RevaZivImport : public VyOdfExporter
{
    Q_OBJECT
public:
    using Status = VyFilter::ConversionStatus;
    using Context = RevaZivReaderContext;

    RevaZivImport(const QString &bodyContentElement, QObject *parent);
    ~RevaZivImport() override;

    /// Those that the package holds, without leading "/". Plain main types also find the parts of documents with macros.
    QList<QByteArray> partNames(const QByteArray &contentType) const;
    /// The part that is the document, as the package says: others may be inserted into it. Empty after an error.
    QString mainPart(const QList<QByteArray> &contentTypes, const char *rootElement, const char *schema, RevaZivRelationships &relationships, QString &error) const;

    Status loadAndParseDocument(const QByteArray &contentType, RevaZivReader *reader, VyOdfWriters *writers, QString &error,
                                Context *context = nullptr);
    Status loadAndParseDocument(RevaZivReader *reader, const QString &part, QString &error, Context *context = nullptr);
    Status loadAndParseDocument(RevaZivReader *reader, const QString &part, Context *context);
    // A part that isn't there is no failure for these.
    Status loadAndParseDocumentIfExists(const QByteArray &contentType, RevaZivReader *reader, VyOdfWriters *writers,
                                        QString &error, Context *context = nullptr);
    Status loadAndParseDocumentFromFileIfExists(const QString &part, RevaZivReader *reader, VyOdfWriters *writers,
                                                QString &error, Context *context = nullptr);

    /// Those of the document and those that its user has made up.
    Status readProperties(VyOdfWriters *writers, QString &error);

    bool hasPart(const QString &part) const;
    /// The name under which the package holds the part: programs differ in capitals and encoded characters.
    QString storedName(const QString &part) const;
    QByteArray partData(const QString &part) const;
    Status copyFile(const QString &source, const QString &destination, bool = false);
    Status createImage(const QImage &image, const QString &destination); ///< A PNG.
    Status imageFromFile(const QString &source, QImage &image);
    Status imageSize(const QString &source, QSize &size);
    /// A name in the output for what `key` stands for: always the same, and nobody else's.
    QString freeName(const QString &key, const QString &wanted);
    /// The same for a PNG made from a picture of the package; `key` says how.
    QString nameOfDerivedPicture(const QString &source, const QString &key, const QString &suffix);

    /// Whether the document may use so many bytes of its parts again. A small one could else grow to any size.
    bool takeRoom(qint64 bytes);

    int nextNumber() { return ++m_lastNumber; } ///< Never the same in one document, for ids.

    VyStore *outputStore() const { return m_output; }
    void reportProgress(int percent);

    const QHash<QString, QString> &presetShapeEquations() const;
    const QHash<QString, QString> &presetShapePaths() const;
    const QHash<QString, QString> &presetShapeTextAreas() const;

protected:
    virtual Status parseParts(VyOdfWriters *writers, RevaZivRelationships *relationships, QString &error) = 0;
    Status openInput() override;
    Status createDocument(VyStore *output, VyOdfWriters *writers) override;

private:
    void readContentTypes(const QByteArray &data);

    QBuffer m_decrypted; ///< The package, if the file needed a password.
    std::unique_ptr<VyStore> m_package;
    VyStore *m_output = nullptr;
    QHash<QByteArray, QList<QByteArray>> m_partsByType;
    QHash<QString, QString> m_written; // by name in the output: where it came from
    QHash<QString, QString> m_names; // by key
    int m_lastNumber = 0;
    QSet<QString> m_readParts;
    qint64 m_room = 0; ///< Bytes that may still be used again; each part brings some.
};
}
