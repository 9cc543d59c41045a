// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HtmlFile.h"

#include <memory>
#include <QFileInfo>
#include <VyStore.h>

HtmlFile::HtmlFile(const QString &fileName)
    : m_fileName(fileName)
{
    const QString name = QFileInfo(fileName).fileName();
    const int dot = name.indexOf('.');
    setStorePrefix("./");
    setFolder(name + ".files/"); // else they would replace whatever has their names
    setNamePrefix(name.left(dot));
    setNameSuffix(dot < 0 ? QString() : name.mid(dot));
}

VyFilter::ConversionStatus HtmlFile::writeHtml() const
{
    const std::unique_ptr<VyStore> store(
        VyStore::createStore(m_fileName, VyStore::Write, QByteArray(), VyStore::Directory));
    if (store->bad())
        return VyFilter::StatusFileNotFound;
    const VyFilter::ConversionStatus status = writeFiles(*store);
    return status == VyFilter::StatusOk && !store->finalize() ? VyFilter::StatusWriteFailed : status;
}
