// SPDX-License-Identifier: LGPL-2.0-or-later
// Sends tasks to the people who do them, and takes in what comes back
#include "CompletionCommands.h"
#include "Document.h"
#include "MacroCommand.h"
#include "MondrelXmlLoader.h"
#include "MondrelSettings.h"
#include "Package.h"
#include "Project.h"
#include "Resource.h"
#include "Task.h"
#include "WorkPackageMergeDialog.h"
#include "fileformat.h"
#include "mndpart.h"
#include "mndview.h"
#include "tarvoDbg.h"

#include <KBackup>
#include <KLocalizedString>
#include <QApplication>
#include <QDir>
#include <QSaveFile>
#include <QTemporaryFile>
#include <QTimer>
#include <VyAsk.h>
#include <VyStore.h>
#include <VyStoreDevice.h>
#include <VyXml.h>
#include <kdebug.h>

namespace Mondrel
{
namespace
{
constexpr int nextCheck = 10000; // ms
constexpr int answerTime = 5000;

void tell(VyAsk::Kind kind, const QString &text)
{
    VyAsk::Question message{kind};
    message.text = text;
    VyAsk::ask(message);
}
}

// ---- Out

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
        if (document->sendAs() != Document::SendAs_Copy || !document->isValid())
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
        if (document->sendAs() == Document::SendAs_Copy && !path.isEmpty() && !QFileInfo(path).isReadable())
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
    QDomElement header = document.createElement(QStringLiteral("workpackage"));
    if (resource) {
        header.setAttribute(QStringLiteral("owner"), resource->name());
        header.setAttribute(QStringLiteral("owner-id"), resource->id());
    }
    header.setAttribute(QStringLiteral("time-tag"), DateTime(QDateTime::currentDateTime()).toXml());
    root.appendChild(header);
    m_project->saveWorkPackageXML(root, node, scheduleId);
    return document;
}

void Part::terminateWorkPackage(const Package *package)
{
    const QString path = package->url.toLocalFile();
    if (!QFile::exists(path))
        return;
    if (MondrelSettings::deleteFile()) {
        QFile::remove(path);
        return;
    }
    const QString archive = MondrelSettings::saveUrl().toLocalFile();
    if (!MondrelSettings::saveFile() || archive.isEmpty())
        return;
    if (!QDir().mkpath(archive)) {
        kDebug(tarvoDbg()) << "Could not create directory:" << archive;
        return;
    }
    const QFileInfo file(path);
    if (QFile::rename(path, archive + QLatin1Char('/') + file.fileName()))
        return;
    const QString suffix = file.suffix().isEmpty() ? QString() : QLatin1Char('.') + file.suffix();
    for (int number = 1; number <= 1000; ++number) {
        if (QFile::rename(path, archive + QLatin1Char('/') + file.completeBaseName() + QLatin1Char('-') + QString::number(number) + suffix))
            return;
    }
    kDebug(tarvoDbg()) << "terminateWorkPackage: Failed to save" << file.fileName();
}

// ---- Looking for what came back

void Part::autoCheckForWorkPackages()
{
    // A document that nobody sees, or that can't be saved, would take the packages away from the one that can.
    if (!registeredViews().isEmpty() && m_config.readWrite()) {
        if (!isModified())
            releaseMergedFiles();
        if (m_config.checkForWorkPackages())
            checkForWorkPackages(true);
    }
    QTimer::singleShot(nextCheck, this, &Part::autoCheckForWorkPackages);
}

bool Part::isKnown(const Returned &package) const
{
    const auto *task = qobject_cast<const Task *>(m_project->findNode(package.taskId));
    const QList<WorkPackage *> log = task ? task->workPackageLog() : QList<WorkPackage *>();
    return std::any_of(log.begin(), log.end(), [&](const WorkPackage *entry) {
        return entry->ownerId() == package.ownerId && entry->transmissionTime() == package.timeTag;
    });
}

/// The project is saved: what it has taken in needs its file no longer.
void Part::releaseMergedFiles()
{
    const QMap<QString, Returned> files = m_mergedFiles;
    for (auto file = files.begin(); file != files.end(); ++file) {
        if (!isKnown(*file))
            continue;
        Package package;
        package.url = QUrl::fromLocalFile(file.key());
        terminateWorkPackage(&package);
        m_mergedFiles.remove(file.key());
    }
}

namespace
{
QString fileKey(const QFileInfo &file)
{
    return file.filePath() + QLatin1Char('\n') + QString::number(file.lastModified().toMSecsSinceEpoch());
}
}

void Part::checkForWorkPackages(bool keep)
{
    const QUrl folder = m_config.retrieveUrl();
    if (!keep && folder.isEmpty())
        Q_EMIT statusMessage(i18n("The settings name no folder for returned work packages."), answerTime);
    if (m_checkingForWorkPackages || folder.isEmpty() || m_project->numChildren() == 0)
        return;
    m_checkingForWorkPackages = true;
    m_isCheckAskedFor = !keep;
    if (!keep) {
        m_seenPackages.clear();
        for (auto file = m_mergedFiles.begin(); file != m_mergedFiles.end();)
            file = isKnown(*file) ? std::next(file) : m_mergedFiles.erase(file); // merging it was undone
    }
    m_filesToCheck.clear();
    const QFileInfoList files = QDir(folder.toLocalFile()).entryInfoList({QStringLiteral("*.tarvowork")}, QDir::Files | QDir::Readable, QDir::Time);
    for (const QFileInfo &file : files) {
        if (!m_seenPackages.contains(fileKey(file)) && !m_mergedFiles.contains(file.filePath()))
            m_filesToCheck.append(file);
    }
    checkForWorkPackage();
}

void Part::checkForWorkPackage()
{
    if (!m_filesToCheck.isEmpty()) {
        const QFileInfo file = m_filesToCheck.takeLast(); // the oldest first
        m_seenPackages.insert(fileKey(file));
        loadWorkPackage(*m_project, QUrl::fromLocalFile(file.absoluteFilePath()));
    }
    if (!m_filesToCheck.isEmpty()) {
        QTimer::singleShot(0, this, &Part::checkForWorkPackage);
        return;
    }
    if (m_workPackages.isEmpty()) {
        m_checkingForWorkPackages = false;
        if (m_isCheckAskedFor)
            Q_EMIT statusMessage(i18n("There are no new work packages."), answerTime);
        return;
    }
    const QList<View *> views = registeredViews();
    m_mergeDialog = new WorkPackageMergeDialog(i18n("New work packages detected. Merge data with existing tasks?"), m_workPackages,
                                               views.isEmpty() ? nullptr : views.first()->window());
    connect(m_mergeDialog, &QDialog::finished, this, &Part::workPackageMergeDialogFinished);
    connect(m_mergeDialog, &QObject::destroyed, this, [this] { // with its window
        clearWorkPackages();
        m_checkingForWorkPackages = false;
    });
    m_mergeDialog->show();
    m_mergeDialog->raise();
    m_mergeDialog->activateWindow();
}

void Part::workPackageMergeDialogFinished(int result)
{
    auto *dialog = qobject_cast<WorkPackageMergeDialog *>(sender());
    if (!dialog)
        return;
    dialog->disconnect(this);
    dialog->deleteLater();
    if (result == KDialog::Yes) {
        const QList<Package *> packages = m_workPackages.values();
        const QList<int> checked = dialog->checkedList();
        for (int index : checked) {
            const Package *package = packages.at(index);
            if (mergeWorkPackage(package))
                m_mergedFiles.insert(package->url.toLocalFile(), {package->task->id(), package->ownerId, DateTime(package->timeTag)});
        }
        for (int index = 0; index < packages.count(); ++index) {
            if (!checked.contains(index))
                terminateWorkPackage(packages.at(index));
        }
    }
    clearWorkPackages();
    m_checkingForWorkPackages = false;
}

void Part::clearWorkPackages()
{
    for (Package *package : qAsConst(m_workPackages)) {
        const QStringList temporaryFiles = package->documents.keys();
        for (const QString &file : temporaryFiles)
            QFile::remove(file);
        package->project->deref();
        delete package;
    }
    m_workPackages.clear();
}

// ---- Reading a package

namespace
{
void deletePackage(Package *package)
{
    package->project->deref();
    delete package;
}

bool isDeliverable(const Task *task, const QUrl &url)
{
    const Document *document = task ? task->documents().findDocument(url) : nullptr;
    return document && document->type() == Document::Type_Product;
}

/// Documents of the package that the project's task doesn't have. They exist nowhere else.
QStringList foreignDocuments(const Task *task, const Package &package)
{
    QStringList names;
    for (const QUrl &url : package.documents) {
        if (!isDeliverable(task, url))
            names.append(url.fileName());
    }
    return names;
}
}

bool Part::loadWorkPackage(Project &project, const QUrl &url)
{
    if (!url.isLocalFile()) {
        kDebug(tarvoDbg()) << "The package is not on this computer:" << url;
        return false;
    }
    const std::unique_ptr<VyStore> store(VyStore::createStore(url.toLocalFile(), VyStore::Read));
    if (store->bad()) {
        kDebug(tarvoDbg()) << "bad store" << url;
        return false;
    }
    if (!store->open(QStringLiteral("root"))) {
        kDebug(tarvoDbg()) << "No root" << url;
        return false;
    }
    VyXmlDocument document;
    QString message;
    int line = 0, column = 0;
    const bool parsed = document.setContent(store->device(), false, &message, &line, &column);
    if (!store->close() || !parsed) {
        kError(tarvoDbg()) << "Parsing error in " << url << "! Aborting!\n In line: " << line << ", column: " << column << "\n Error message: " << message;
        return false;
    }
    Package *package = loadWorkPackageXML(project, document, url);
    if (!package)
        return false;
    const bool whole = !package->settings.documents || extractFiles(store.get(), package);
    const Returned returned{package->task->id(), package->ownerId, DateTime(package->timeTag)};
    if (whole && isKnown(returned) && foreignDocuments(package->toTask, *package).isEmpty()) {
        m_mergedFiles.insert(url.toLocalFile(), returned); // it was merged in an earlier session
    } else if (whole) {
        QDateTime key = package->timeTag;
        while (m_workPackages.contains(key))
            key = key.addMSecs(1);
        m_workPackages.insert(key, package);
        Q_EMIT workPackageLoaded();
        return true;
    }
    const QStringList temporaryFiles = package->documents.keys();
    for (const QString &file : temporaryFiles)
        QFile::remove(file);
    deletePackage(package);
    return false;
}

Package *Part::loadWorkPackageXML(Project &project, const VyXmlDocument &document, const QUrl &url)
{
    const VyXmlElement root = document.documentElement();
    const QString type = root.attribute(QStringLiteral("mime"));
    const QString version = root.attribute(QStringLiteral("version"), QStringLiteral("0.0.0"));
    Package *package = nullptr;
    QString timeTag;
    bool loaded = true;
    m_loader.setWorkVersion(version);
    if (type.isEmpty()) {
        kError(tarvoDbg()) << "No mime type specified!";
        setErrorMessage(i18n("Invalid document. No mimetype specified."));
        return nullptr;
    }
    if (type == QLatin1String(formerWorkPackageMimeType)) {
        m_loader.setMimetype(type);
        MondrelXmlLoader loader(m_loader, &project);
        if (!loader.loadWorkpackage(root)) {
            setErrorMessage(loader.errorMessage());
            return nullptr;
        }
        package = loader.package();
        timeTag = loader.timeTag();
    } else if (type != QLatin1String(workPackageMimeType)) {
        kError(tarvoDbg()) << "Unknown mime type " << type;
        setErrorMessage(i18n("Invalid document. Expected mimetype application/x-vnd.kde.tarvo.work, got %1", type));
        return nullptr;
    } else {
        if (version > QLatin1String(fileVersion)
            && !mayLoseInformation(i18n("File-Format Mismatch"),
                                   i18n("This document was created with a newer version of TarvoWork (syntax version: %1)\n"
                                        "Opening it in this version of TarvoWork will lose some information.",
                                        version))) {
            setErrorMessage(QStringLiteral("USER_CANCELED"));
            return nullptr;
        }
        m_loader.setVersion(root.attribute(QStringLiteral("tarvo-version"), QLatin1String(fileVersion)));
        m_loader.startLoad();
        package = new Package;
        package->project = new Project;
        for (VyXmlElement child = root.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            if (child.tagName() == QLatin1String("project")) {
                m_loader.setProject(package->project);
                if (!package->project->load(child, m_loader)) {
                    loaded = false;
                    m_loader.addMsg(XMLLoaderObject::Errors, QStringLiteral("Loading of work package failed"));
                }
            } else if (child.tagName() == QLatin1String("workpackage")) {
                timeTag = readPackageHeader(child, *package);
            }
        }
        takeTaskOfProject(*package);
        m_loader.stopLoad();
        m_loader.setProject(nullptr);
    }

    package->url = url;
    package->timeTag = DateTime::fromString(timeTag);
    package->toTask = package->task ? qobject_cast<Task *>(project.findNode(package->task->id())) : nullptr;
    const QString key = timeTag + QLatin1Char('\n') + (package->task ? package->task->id() : QString()) + QLatin1Char('\n') + package->ownerId;
    if (!package->timeTag.isValid())
        kDebug(tarvoDbg()) << "Work package is not time tagged:" << (package->task ? package->task->name() : QString()) << url;
    if (!loaded || package->project->id() != project.id() || !package->toTask || !package->timeTag.isValid() || m_seenPackages.contains(key)) {
        deletePackage(package);
        return nullptr;
    }
    m_seenPackages.insert(key);
    return package;
}

bool Part::extractFiles(VyStore *store, Package *package)
{
    const QList<Document *> documents = package->task->documents().documents();
    for (const Document *document : documents) {
        if (document->isValid() && document->type() == Document::Type_Product && document->sendAs() == Document::SendAs_Copy
            && !extractFile(store, package, document))
            return false;
    }
    return true;
}

bool Part::extractFile(VyStore *store, Package *package, const Document *document)
{
    QTemporaryFile file;
    if (!file.open()) {
        kDebug(tarvoDbg()) << "Failed to open temporary file";
        return false;
    }
    const QString name = document->url().fileName();
    if (!store->extractFile(name, file.fileName())) {
        kDebug(tarvoDbg()) << "Failed to extract file:" << name << "to:" << file.fileName();
        return false;
    }
    file.setAutoRemove(false);
    package->documents.insert(file.fileName(), document->url());
    kDebug(tarvoDbg()) << "extracted:" << name << "->" << file.fileName();
    return true;
}

// ---- Merging

void Part::mergeWorkPackages()
{
    for (const Package *package : qAsConst(m_workPackages))
        mergeWorkPackage(package);
}

bool Part::mergeWorkPackage(const Package *package)
{
    if (package->project->id() != m_project->id() || !package->task)
        return false;
    auto *to = qobject_cast<Task *>(m_project->findNode(package->task->id()));
    if (!to) {
        tell(VyAsk::Sorry, i18n("The task '%1' is no longer in this project. Its work package is kept.", package->task->name()));
        return false;
    }
    return mergeWorkPackage(to, package->task, package);
}

namespace
{
/// The owner's own hours: day by day what the totals grew, without what the package records for others.
Completion::UsedEffort effortOfOwner(const Completion &completion, const QString &ownerId)
{
    Completion::UsedEffort record;
    const QStringList resources = completion.usedEffortResources();
    const QMap<QDate, Completion::Entry> entries = completion.entries();
    Duration before;
    for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
        Duration used = entry->totalPerformed - before;
        before = entry->totalPerformed;
        for (const QString &resource : resources) {
            const Completion::Effort effort = completion.usedEffort(resource).value(entry.key());
            if (resource != ownerId)
                used = used - effort.normal - effort.overtime;
        }
        record.insert(entry.key(), {used, Duration()});
    }
    return record;
}

Duration sumUntil(const Completion::UsedEffort &record, const QDate &date)
{
    Duration sum;
    for (auto day = record.begin(); day != record.end() && day.key() <= date; ++day)
        sum = sum + day->normal + day->overtime;
    return sum;
}

/// Others work on the task, too: their entries stay, and totals change only by what the owner did.
void addSharedEntries(MacroCommand &macro, Completion &to, const Completion &from, const QString &ownerId)
{
    const Completion::UsedEffort record = effortOfOwner(from, ownerId);
    const Completion::UsedEffort former = to.usedEffort(ownerId);
    QMap<QDate, Completion::Entry> entries = to.entries();
    const QMap<QDate, Completion::Entry> returned = from.entries();
    for (auto entry = returned.begin(); entry != returned.end(); ++entry)
        entries.insert(entry.key(), *entry);
    for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
        const QDate date = entry.key();
        entry->totalPerformed = to.actualEffort(date) + sumUntil(record, date) - sumUntil(former, date);
        if (!to.contains(date) || to.entry(date) != *entry)
            macro.addCommand(new ModifyCompletionEntryCmd(to, date, *entry));
    }
}

void addEntries(MacroCommand &macro, Completion &to, const Completion &from)
{
    const QList<QDate> dates = to.entries().keys();
    for (const QDate &date : dates) {
        if (!from.contains(date)) {
            kDebug(tarvoDbg()) << "remove entry" << date;
            macro.addCommand(new RemoveCompletionEntryCmd(to, date));
        }
    }
    const QMap<QDate, Completion::Entry> returned = from.entries();
    for (auto entry = returned.begin(); entry != returned.end(); ++entry) {
        if (!to.contains(entry.key()) || to.entry(entry.key()) != *entry)
            macro.addCommand(new ModifyCompletionEntryCmd(to, entry.key(), *entry));
    }
}

bool haveOthersWorked(const Completion &completion, const QString &ownerId)
{
    QStringList others = completion.usedEffortResources();
    others.removeAll(ownerId);
    return !others.isEmpty();
}

void addProgress(MacroCommand &macro, Completion &to, const Completion &from, const QString &ownerId)
{
    if (to.started() != from.started())
        macro.addCommand(new ModifyCompletionStartedCmd(to, from.started()));
    if (to.finished() != from.finished())
        macro.addCommand(new ModifyCompletionFinishedCmd(to, from.finished()));
    if (to.startTime() != from.startTime())
        macro.addCommand(new ModifyCompletionStartTimeCmd(to, from.startTime()));
    if (to.finishTime() != from.finishTime())
        macro.addCommand(new ModifyCompletionFinishTimeCmd(to, from.finishTime()));
    if (haveOthersWorked(to, ownerId))
        addSharedEntries(macro, to, from, ownerId);
    else
        addEntries(macro, to, from);
}

bool haveEqualContent(const QString &path, const QString &otherPath)
{
    QFile file(path), other(otherPath);
    return file.size() == other.size() && file.open(QIODevice::ReadOnly) && other.open(QIODevice::ReadOnly) && file.readAll() == other.readAll();
}

bool replaceFile(const QString &path, const QString &newContent)
{
    if (QFile::exists(path) && !KBackup::numberedBackupFile(path))
        return false;
    QFile from(newContent);
    QSaveFile to(path);
    if (!from.open(QIODevice::ReadOnly) || !to.open(QIODevice::WriteOnly))
        return false;
    while (!from.atEnd()) {
        const QByteArray piece = from.read(1 << 20);
        if (piece.isEmpty() || to.write(piece) != piece.size())
            return false;
    }
    return to.commit();
}
}

/// Only documents that the project's own task has are written: the package may name any file. False if one couldn't be saved.
bool Part::receiveDocuments(Task *to, const Package *package)
{
    for (auto document = package->documents.begin(); document != package->documents.end(); ++document) {
        const QString path = document->toLocalFile();
        if (!isDeliverable(to, *document) || haveEqualContent(path, document.key()))
            continue;
        if (path.isEmpty() || !replaceFile(path, document.key())) {
            tell(VyAsk::Error, i18n("The document %1 cannot be saved. The work package is kept.", document->toDisplayString(QUrl::PreferLocalFile)));
            return false;
        }
        kDebug(tarvoDbg()) << "Moved file:" << document.key() << path;
    }
    return true;
}

bool Part::mergeWorkPackage(Task *to, const Task *from, const Package *package)
{
    const Resource *owner = m_project->findResource(package->ownerId);
    if (!owner) {
        tell(VyAsk::Error, i18n("The package owner '%1' is not a resource in this project. You must handle this manually.", package->ownerName));
        return false;
    }
    if (package->settings.documents && !receiveDocuments(to, package))
        return false;

    auto macro = std::make_unique<MacroCommand>(QStringLiteral("Merge workpackage"));
    if (package->settings.progress)
        addProgress(*macro, to->completion(), from->completion(), owner->id());
    // Without the record, the owner's next package would add the same hours to the shared totals again.
    if (package->settings.usedEffort || (package->settings.progress && haveOthersWorked(to->completion(), owner->id())))
        macro->addCommand(new AddCompletionUsedEffortCmd(to->completion(), owner, effortOfOwner(from->completion(), owner->id())));
    if (macro->isEmpty() && package->documents.isEmpty())
        tell(VyAsk::Information, i18n("Nothing to save from this package"));

    auto *entry = new WorkPackage(from->workPackage());
    entry->setParentTask(to);
    entry->setOwnerId(package->ownerId);
    entry->setTransmissionTime(DateTime(package->timeTag));
    entry->setTransmissionStatus(WorkPackage::Status_Received);
    macro->addCommand(new WorkPackageAddCmd(m_project, to, entry));
    addCommand(macro.release());

    const QStringList foreign = foreignDocuments(to, *package);
    if (foreign.isEmpty())
        return true;
    // clang-format off
    tell(VyAsk::Sorry, i18n("The task '%1' has no such documents: %2. They stay in the work package %3.", to->name(), foreign.join(QStringLiteral(", ")),
                            package->url.toLocalFile()));
    // clang-format on
    return false;
}
}
