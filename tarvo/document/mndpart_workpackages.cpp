// SPDX-License-Identifier: LGPL-2.0-or-later
// Sends tasks to the people who do them; `PackageInbox` takes in what comes back
#include "Document.h"
#include "PackageHeader.h"
#include "PackageInbox.h"
#include "PackageMerge.h"
#include "Project.h"
#include "Resource.h"
#include "SentFiles.h"
#include "fileformat.h"
#include "mndpart.h"
#include "tarvoDbg.h"

#include <KLocalizedString>
#include <QApplication>
#include <QFileInfo>
#include <VyStore.h>
#include <VyStoreDevice.h>
#include <VyXml.h>
#include <kdebug.h>

namespace Mondrel
{
bool Part::saveWorkPackageUrl(const QUrl &url, const Node *node, long scheduleId, Resource *resource)
{
    QApplication::setOverrideCursor(Qt::WaitCursor);
    Q_EMIT statusMessage(i18n("Saving..."), 0);
    const bool saved = saveWorkPackageFormat(url.toLocalFile(), node, scheduleId, resource);
    QApplication::restoreOverrideCursor();
    Q_EMIT statusMessage(QString(), 0);
    return saved;
}

namespace
{
/// The names of two documents that would overwrite each other in a package; empty if all have a name of their own.
QStringList clashingDocuments(const Documents &documents)
{
    QMap<QString, QString> byFileName;
    const QList<Document *> all = documents.documents();
    for (const Document *document : all) {
        if (!document->isPackaged())
            continue;
        QString &there = byFileName[document->url().fileName()];
        if (!there.isEmpty())
            return {there, document->url().toDisplayString(QUrl::PreferLocalFile)};
        there = document->url().toDisplayString(QUrl::PreferLocalFile);
    }
    return {};
}

QStringList unreadableDocuments(const Documents &documents)
{
    QStringList names;
    const QList<Document *> all = documents.documents();
    for (const Document *document : all) {
        const QString path = document->url().toLocalFile();
        if (document->isPackaged() && !QFileInfo(path).isReadable())
            names.append(path);
    }
    return names;
}
}

bool Part::saveWorkPackageFormat(const QString &path, const Node *node, long scheduleId, Resource *resource)
{
    const QStringList clash = clashingDocuments(node->documents());
    if (!clash.isEmpty()) {
        setErrorMessage(i18n("A work package cannot hold two documents of the same name: %1 and %2", clash.first(), clash.last()));
        return false;
    }

    kDebug(tarvoDbg()) << "Saving to store" << "MimeType=" << workPackageMimeType;
    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write, workPackageMimeType, VyStore::Zip));
    if (store->bad()) {
        setErrorMessage(i18n("Could not create the workpackage file for saving: %1", path));
        return false;
    }
    store->disallowNameExpansion();
    if (!store->open(QStringLiteral("root"))) {
        setErrorMessage(i18n("Not able to write '%1'. Partition full?", QStringLiteral("maindoc.xml")));
        return false;
    }
    VyStoreDevice device(store.get());
    const bool written = saveWorkPackageToStream(&device, node, scheduleId, resource);
    if (!store->close() || !written) {
        kDebug(tarvoDbg()) << "saveToStream failed";
        setErrorMessage(store->errorString());
        return false;
    }
    if (!node->documents().saveToStore(store.get())) {
        setErrorMessage(i18n("These documents cannot be read: %1", unreadableDocuments(node->documents()).join(QStringLiteral(", "))));
        return false;
    }
    if (!store->finalize()) {
        setErrorMessage(store->errorString());
        return false;
    }
    SentFiles::add(node->documents().checksums());
    kDebug(tarvoDbg()) << "Saving done of url:" << path;
    return true;
}

bool Part::saveWorkPackageToStream(QIODevice *device, const Node *node, long scheduleId, Resource *resource)
{
    const QByteArray text = VyXml::toXml(saveWorkPackageXML(node, scheduleId, resource).documentElement());
    if (!device->isOpen())
        device->open(QIODevice::WriteOnly);
    const qint64 written = device->write(text);
    if (written != text.size())
        kDebug(tarvoDbg()) << "wrote:" << written << "- expected:" << text.size();
    return written == text.size();
}

QDomDocument Part::saveWorkPackageXML(const Node *node, long scheduleId, Resource *resource) const
{
    QDomDocument document = newXmlDocument(QStringLiteral("tarvo"));
    QDomElement root = appendRoot(document, QStringLiteral("tarvowork"), workPackageMimeType, QLatin1String(fileVersion));
    root.setAttribute(QStringLiteral("tarvo-version"), QLatin1String(fileVersion));
    PackageHeader::forOwner(resource ? resource->name() : QString(), resource ? resource->id() : QString()).write(root);
    m_project->saveWorkPackageXML(root, node, scheduleId);
    root.firstChildElement(QStringLiteral("project")).setAttribute(QStringLiteral("leader"), m_project->mailAddress(m_project->leader())); // to send it back
    return document;
}

bool Part::mergeWorkPackage(const Package *package)
{
    return mergePackage(*this, *package);
}

void Part::checkForWorkPackages()
{
    m_packageInbox->checkNow();
}
}
