// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocumentChild.h"

#include "Document.h"
#include "workpackage.h"

#include <KApplicationTrader>
#include <KDirWatch>
#include <KIO/DesktopExecParser>
#include <KLocalizedString>
#include <QFileInfo>
#include <QMimeDatabase>
#include <VyAsk.h>
#include <VyStore.h>

namespace MondrelWork
{
namespace
{
/// The preferred program of such files runs them, and they come from outside.
bool isProgram(const QMimeType &type)
{
    static const char *const programs[] = {"application/x-executable", "application/x-sharedlib", "application/x-ms-dos-executable",
                                           "application/x-java-archive", "application/x-desktop", "application/x-msi"};
    // A type that merely derives from a listed one counts as well, because inherits() follows the
    // parents of a type.
    return std::any_of(std::begin(programs), std::end(programs), [&](const char *program) { return type.inherits(QLatin1String(program)); });
}

QString address(const Mondrel::Document *document)
{
    return document->url().toDisplayString(QUrl::PreferLocalFile).toHtmlEscaped();
}
}

DocumentChild::DocumentChild(WorkPackage *package)
    : QObject(package)
    , m_package(package)
{
    // Editors that save by renaming a new file over the old one make it "created".
    connect(KDirWatch::self(), &KDirWatch::dirty, this, &DocumentChild::slotDirty);
    // KDirWatch::self() is shared by the whole program, so slotDirty may also hear of files that
    // others watch and has to compare the path.
    connect(KDirWatch::self(), &KDirWatch::created, this, &DocumentChild::slotDirty);
}

DocumentChild::~DocumentChild()
{
    // setDoc leaves a path behind only where it also got as far as addFile, so the two calls stay
    // paired.
    if (!m_path.isEmpty())
        KDirWatch::self()->removeFile(m_path);
}

bool DocumentChild::setDoc(const Mondrel::Document *document)
{
    m_document = document;
    m_isCopy = document->isPackaged();
    if (m_isCopy) {
        // This child isn't in the package's list yet, so extractFile doesn't find it there and
        // goes on to the copy in the cache folder.
        m_path = m_package->extractFile(document).toLocalFile();
        if (m_path.isEmpty())
            return false;
        // A copy newer than the package file holds edits that were not stored yet. No signal tells
        // of them here; WorkPackage::watch() asks for the flag afterwards.
        m_fileModified = m_package->isNewer(m_path);
    } else {
        m_path = document->url().toLocalFile();
        if (m_path.isEmpty()) {
            VyAsk::tellHtml(VyAsk::Error, i18n("Invalid URL:<br>%1", address(document)));
            return false;
        }
    }
    KDirWatch::self()->addFile(m_path);
    return true;
}

bool DocumentChild::editDoc()
{
    if (isOpen()) {
        VyAsk::tellHtml(VyAsk::Error, i18n("Document is already open:<br> %1", address(m_document)));
        return false;
    }
    if (!QFileInfo::exists(m_path)) {
        VyAsk::tellHtml(VyAsk::Error, i18n("File does not exist:<br>%1", m_path.toHtmlEscaped()));
        return false;
    }
    const QMimeType type = QMimeDatabase().mimeTypeForFile(m_path);
    // A null service makes startProcess ask the user for a program. The same happens when no
    // application is preferred for the type.
    if (!startProcess(isProgram(type) ? KService::Ptr() : KApplicationTrader::preferredService(type.name())))
        return false;
    m_type = Type_External;
    return true;
}

bool DocumentChild::startProcess(const KService::Ptr &service)
{
    QStringList command;
    if (service) {
        command = KIO::DesktopExecParser(*service, {QUrl::fromLocalFile(m_path)}).resultingArguments();
    } else {
        VyAsk::Question question{VyAsk::Text};
        question.text = i18n("Edit with:");
        const VyAsk::Answer answer = VyAsk::ask(question);
        if (answer.button == VyAsk::Ok && !answer.text.isEmpty())
            command = QStringList{answer.text, m_path};
    }
    if (command.isEmpty())
        return false;

    // It gets no parent, so deleting this object leaves the program running. The process then
    // deletes itself when it has finished, while the connection to ended() goes away with this
    // object.
    m_process = new QProcess;
    QProcess *const process = m_process;
    process->setProcessChannelMode(QProcess::ForwardedChannels);
    process->setStandardInputFile(QProcess::nullDevice());
    connect(process, qOverload<int, QProcess::ExitStatus>(&QProcess::finished), process, &QObject::deleteLater);
    connect(process, qOverload<int, QProcess::ExitStatus>(&QProcess::finished), this, [this, process] { ended(process); });
    // QProcess doesn't emit finished() for a program that failed to start, so that case is cleaned
    // up here. After a crash finished() does come, and doing it here too would be twice.
    connect(process, &QProcess::errorOccurred, this, [this, process](QProcess::ProcessError error) {
        if (error != QProcess::FailedToStart)
            return;
        VyAsk::tell(VyAsk::Error, i18n("Could not start %1", process->program()));
        process->deleteLater();
        ended(process);
    });
    // The list is passed by reference, so takeFirst() has already removed the program from it when
    // start() reads the arguments.
    process->start(command.takeFirst(), command);
    return true;
}

void DocumentChild::ended(const QProcess *process)
{
    if (m_process == process)
        m_process = nullptr;
}

void DocumentChild::slotDirty(const QString &path)
{
    const QFileInfo file(m_path);
    // A file time equal to m_storedTime means that this state was already put into a package, so a
    // late notice of it is ignored.
    if (path != m_path || m_fileModified || !file.exists() || file.lastModified() == m_storedTime)
        return;
    m_fileModified = true;
    Q_EMIT fileModified(true);
}

bool DocumentChild::saveToStore(VyStore &store)
{
    // The time is read before the file is copied. If an editor saves during the copying, the file
    // gets a later time than this one, and slotDirty sees the difference.
    m_storedTime = QFileInfo(m_path).lastModified();
    return store.addLocalFile(m_path, m_document->url().fileName());
}

void DocumentChild::setSaved()
{
    if (!m_fileModified)
        return;
    if (!m_isCopy) // the package holds only its address
        m_storedTime = QFileInfo(m_path).lastModified();
    // The flag has to fall before slotDirty is called below, since that returns at once while it
    // is set.
    m_fileModified = false;
    Q_EMIT fileModified(false);
    slotDirty(m_path); // it may have been saved again meanwhile
}
}
