// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QList>
#include <QMap>
#include <QUrl>

class QIODevice;
class VyStore;

namespace Mondrel
{
class Document;
class Node;

/// The documents of one node; it owns them.
class MONDRELKERNEL_EXPORT Documents
{
public:
    explicit Documents(Node *node = nullptr);
    Documents(const Documents &other); ///< Copies the documents, belongs to no node.
    ~Documents();
    Documents &operator=(const Documents &) = delete;

    Node *node() const { return m_node; }
    int count() const { return m_documents.count(); }
    Document *value(int index) const { return m_documents.value(index); }
    int indexOf(const Document *document) const { return m_documents.indexOf(const_cast<Document *>(document)); }
    bool contains(const Document *document) const { return indexOf(document) >= 0; }
    Document *findDocument(const QUrl &url) const;
    QList<Document *> documents() const { return m_documents; }

    void addDocument(Document *document, int index = -1);
    Document *takeDocument(Document *document); ///< The caller owns it from then on.

    QMap<QUrl, QString> checksums() const; ///< Of the files that work packages hold.
    static QString checksum(const QString &path); ///< Empty if it can't be read, or has no end, as a pipe.
    static QString checksum(QIODevice &&file);

    /**
     * Adds the local files that are sent as copies, under the last part of their URL.
     * False if a name comes twice or a file can't be read; the others are written all the same.
     */
    bool saveToStore(VyStore *store) const;

private:
    friend class Document;
    friend class Task;

    Node *m_node;
    QList<Document *> m_documents;
};
}
