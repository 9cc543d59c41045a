// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QMap>
#include <QTemporaryDir>
#include <VyFilter.h>
#include <VyFilterChain.h>
#include <VyStore.h>
#include <VyXmlNS.h>

/// A text document for tests of the exports, made of the few parts that a test is about.
class OdtFixture
{
public:
    QByteArray body;
    QByteArray automaticStyles;
    QByteArray styles;
    QByteArray metadata;
    QMap<QString, QByteArray> files; ///< Instead of, or besides, the usual ones. A null one is left out.

    /// Writes the document, lets `Writer` turn it into `output` and gives the status.
    template<class Writer> VyFilter::ConversionStatus convert(const QByteArray &mimeType, const QString &output)
    {
        VyFilterChain chain(write(), path(output));
        Writer writer;
        writer.setChain(&chain);
        return writer.convert("application/vnd.oasis.opendocument.text", mimeType);
    }
    QString path(const QString &name) const { return m_folder.filePath(name); }

private:
    static QByteArray document(const QByteArray &root, const QByteArray &content)
    {
        QByteArray namespaces;
        for (const char *prefix : {"office", "style", "text", "table", "draw", "fo", "svg", "xlink", "dc", "meta"})
            namespaces += QByteArray(" xmlns:") + prefix + "=\"" + VyXmlNS::uri(prefix)->toUtf8() + '"';
        return "<office:" + root + namespaces + '>' + content + "</office:" + root + '>';
    }

    QString write() const
    {
        QMap<QString, QByteArray> entries{
            // clang-format off
            {"META-INF/manifest.xml", "<manifest/>"},
            {"meta.xml", document("document-meta", "<office:meta>" + metadata + "</office:meta>")},
            {"styles.xml", document("document-styles", "<office:styles>" + styles + "</office:styles>")},
            {"content.xml", document("document-content",
                 "<office:automatic-styles>" + automaticStyles + "</office:automatic-styles><office:body><office:text>"
                     + body + "</office:text></office:body>")},
        };
        // clang-format on
        for (auto file = files.begin(); file != files.end(); ++file)
            entries.insert(file.key(), file.value());
        const QString package = path("book.odt");
        const std::unique_ptr<VyStore> store(
            VyStore::createStore(package, VyStore::Write, "application/vnd.oasis.opendocument.text"));
        for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
            if (!entry->isNull())
                store->addDataToFile(*entry, entry.key());
        }
        store->finalize();
        return package;
    }

    QTemporaryDir m_folder;
};
