// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyScriptingStore.h"

#include "VyScriptingModule.h"

#include <QFileInfo>
#include <QUrl>
#include <VyDocument.h>
#include <VyStore.h>

namespace
{
/// Null for a document without a file.
std::unique_ptr<VyStore> open(const VyDocument *document)
{
    // A missing document and a remote address both give an empty path, which isFile() turns down,
    // so no store is created.
    const QString path = document ? document->url().toLocalFile() : QString();
    std::unique_ptr<VyStore> store(QFileInfo(path).isFile() ? VyStore::createStore(path, VyStore::Read) : nullptr);
    return store && !store->bad() ? std::move(store) : nullptr;
}
}

VyScriptingStore::VyScriptingStore(VyScriptingModule &module)
    : QObject(&module)
    , m_module(module)
{
}

QStringList VyScriptingStore::fileNames()
{
    // The package is opened anew for each call and closed on return, so scripts see the latest
    // save and the file isn't kept open.
    const std::unique_ptr<VyStore> store = open(m_module.part());
    return store ? store->fileNames() : QStringList();
}

QString VyScriptingStore::content(const QString &fileName)
{
    const std::unique_ptr<VyStore> store = open(m_module.part());
    QByteArray content;
    // The bytes are taken as UTF-8, so binary entries don't survive the conversion.
    return store && store->extractFile(fileName, content) ? QString::fromUtf8(content) : QString();
}
