// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Documents.h"

#include "Document.h"
#include "Project.h"

#include <QCryptographicHash>
#include <QFile>
#include <QFileInfo>
#include <QSet>
#include <VyStore.h>

namespace Mondrel
{
Documents::Documents(Node *node)
    : m_node(node)
{
}

Documents::Documents(const Documents &other)
    : m_node(nullptr)
{
    for (const Document *document : other.m_documents)
        addDocument(new Document(*document));
}

Documents::~Documents()
{
    qDeleteAll(m_documents);
}

Document *Documents::findDocument(const QUrl &url) const
{
    for (Document *document : m_documents) {
        if (document->url() == url)
            return document;
    }
    return nullptr;
}

void Documents::addDocument(Document *document, int index)
{
    if (index < 0)
        index = m_documents.count();
    document->m_list = this;
    m_documents.insert(index, document);
    if (m_node && m_node->isInProject()) {
        Project *const project = m_node->projectNode();
        Q_EMIT project->documentAdded(m_node, document, index);
        project->touch();
    }
}

Document *Documents::takeDocument(Document *document)
{
    const int index = indexOf(document);
    if (index < 0)
        return nullptr;
    m_documents.removeAt(index);
    document->m_list = nullptr;
    if (m_node && m_node->isInProject()) {
        Project *const project = m_node->projectNode();
        Q_EMIT project->documentRemoved(m_node, document, index);
        project->touch();
    }
    return document;
}

QMap<QUrl, QString> Documents::checksums() const
{
    QMap<QUrl, QString> checksums;
    for (const Document *document : m_documents) {
        if (document->isPackaged())
            checksums.insert(document->url(), checksum(document->url().toLocalFile()));
    }
    return checksums;
}

QString Documents::checksum(const QString &path)
{
    return QFileInfo(path).isFile() ? checksum(QFile(path)) : QString();
}

QString Documents::checksum(QIODevice &&file)
{
    QCryptographicHash hash(QCryptographicHash::Sha256);
    return file.open(QIODevice::ReadOnly) && hash.addData(&file) ? QString::fromLatin1(hash.result().toHex()) : QString();
}

bool Documents::saveToStore(VyStore *store) const
{
    bool complete = true;
    QSet<QString> names;
    for (const Document *document : m_documents) {
        if (!document->isPackaged())
            continue;
        const QString name = document->url().fileName();
        if (names.contains(name) || !store->addLocalFile(document->url().toLocalFile(), name))
            complete = false;
        names.insert(name);
    }
    return complete;
}
}
