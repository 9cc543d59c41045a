// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PackageInbox.h"

#include "Document.h"
#include "Documents.h"
#include "MondrelSettings.h"
#include "Package.h"
#include "PackageHeader.h"
#include "PackageMerge.h"
#include "PlannerFile.h"
#include "Project.h"
#include "Task.h"
#include "WorkPackageMergeDialog.h"
#include "XMLLoaderObject.h"
#include "mndpart.h"
#include "mndview.h"
#include "tarvoDbg.h"

#include <KLocalizedString>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QDir>
#include <QLineEdit>
#include <QPushButton>
#include <QTemporaryFile>
#include <QTextEdit>
#include <QTimer>
#include <VyAsk.h>
#include <VyStore.h>
#include <VyXmlDocument.h>
#include <VyXmlElement.h>
#include <kdebug.h>

namespace Mondrel
{
namespace
{
constexpr int firstCheck = 5000; // ms
constexpr int nextCheck = 10000;
constexpr int answerTime = 5000;

QString fileKey(const QFileInfo &file)
{
    return file.filePath() + QLatin1Char('\n') + QString::number(file.lastModified().toMSecsSinceEpoch());
}

/// A question would come between two words.
bool isTyping()
{
    const QWidget *field = QApplication::focusWidget();
    return qobject_cast<const QLineEdit *>(field) || qobject_cast<const QAbstractSpinBox *>(field) || qobject_cast<const QTextEdit *>(field);
}

bool moveTo(const QString &archive, const QString &path)
{
    const QFileInfo file(path);
    if (!QDir().mkpath(archive))
        return false;
    if (QFile::rename(path, archive + QLatin1Char('/') + file.fileName()))
        return true;
    const QString suffix = file.suffix().isEmpty() ? QString() : QLatin1Char('.') + file.suffix();
    for (int number = 1; number <= 1000; ++number) {
        if (QFile::rename(path, archive + QLatin1Char('/') + file.completeBaseName() + QLatin1Char('-') + QString::number(number) + suffix))
            return true;
    }
    return false;
}

/// Those whose entry is missing are noted: the rest of the package is worth having.
void extractDocuments(VyStore &store, Package &package)
{
    const QList<Document *> documents = package.task->documents().documents();
    for (const Document *document : documents) {
        if (!document->isPackaged() || document->type() != Document::Type_Product)
            continue;
        const QString name = document->url().fileName();
        QTemporaryFile file;
        if (file.open() && store.extractFile(name, file.fileName())) {
            file.setAutoRemove(false);
            package.documents.insert(file.fileName(), document->url());
        } else {
            package.missingDocuments << name;
        }
    }
}
}

PackageInbox::PackageInbox(Part &document)
    : QObject(&document)
    , m_document(document)
{
    auto *timer = new QTimer(this);
    connect(timer, &QTimer::timeout, this, [this, timer] {
        timer->setInterval(nextCheck);
        checkAutomatically();
    });
    timer->start(firstCheck);
}

PackageInbox::~PackageInbox()
{
    delete m_dialog;
}

// ---- Looking for what came back

QString PackageInbox::obstacle() const
{
    const QUrl folder = m_document.config().retrieveUrl();
    if (folder.isEmpty())
        return i18n("The settings name no folder for returned work packages.");
    if (!folder.isLocalFile())
        return i18n("Returned work packages are only taken from folders of this computer, not from %1.", folder.toDisplayString());
    if (!QFileInfo(folder.toLocalFile()).isDir() || !QFileInfo(folder.toLocalFile()).isReadable())
        return i18n("The folder for returned work packages cannot be read: %1", folder.toLocalFile());
    const QFileInfo plan(m_document.url().toLocalFile());
    if (plan.exists() && !plan.isWritable())
        return i18n("This plan cannot be saved in its file, so it takes no work packages.");
    return QString();
}

bool PackageInbox::isChecking() const
{
    return !m_filesToCheck.isEmpty() || m_dialog;
}

void PackageInbox::checkAutomatically()
{
    // A document that nobody sees, or that can't be saved, would take the packages away from the one that can.
    if (m_document.registeredViews().isEmpty() || isChecking() || !obstacle().isEmpty() || isTyping())
        return;
    if (!m_document.isModified())
        releaseMergedFiles();
    m_isAskedFor = false;
    if (m_document.config().checkForWorkPackages())
        check();
}

void PackageInbox::checkNow()
{
    m_isAskedFor = true;
    if (!obstacle().isEmpty())
        answer(obstacle());
    if (m_dialog)
        m_dialog->activateWindow();
    if (isChecking() || !obstacle().isEmpty())
        return;
    m_seen.clear();
    for (auto file = m_mergedFiles.begin(); file != m_mergedFiles.end();)
        file = isKnown(*file) ? std::next(file) : m_mergedFiles.erase(file); // merging it was undone
    check();
}

void PackageInbox::answer(const QString &text)
{
    if (m_isAskedFor)
        Q_EMIT m_document.statusMessage(text, answerTime);
}

void PackageInbox::check()
{
    const QDir folder(m_document.config().retrieveUrl().toLocalFile());
    const QFileInfoList files = folder.entryInfoList({QStringLiteral("*.tarvowork")}, QDir::Files, QDir::Time);
    m_unreadable.clear();
    for (const QFileInfo &file : files) {
        if (!m_seen.contains(fileKey(file)))
            m_filesToCheck.append(file);
    }
    readNext();
}

void PackageInbox::readNext()
{
    if (!m_filesToCheck.isEmpty()) {
        const QFileInfo file = m_filesToCheck.last(); // the oldest first
        m_seen.insert(fileKey(file));
        receive(file.absoluteFilePath());
        m_filesToCheck.removeLast(); // only now: reading may ask, and meanwhile the time for the next check comes
    }
    if (!m_filesToCheck.isEmpty()) {
        QTimer::singleShot(0, this, &PackageInbox::readNext);
        return;
    }
    if (!m_unreadable.isEmpty())
        answer(i18n("These files are no work packages that can be read: %1", m_unreadable.join(QStringLiteral(", "))));
    else if (m_packages.empty())
        answer(i18n("There are no new work packages."));
    if (!m_packages.empty())
        ask();
}

void PackageInbox::receive(const QString &path)
{
    std::unique_ptr<Package> package = read(path);
    if (!package)
        return;
    const auto *task = qobject_cast<const Task *>(m_document.getProject().findNode(package->task->id()));
    const bool isComplete = isTakenOver(task, *package);
    if (!logEntry(task, *package) || (!isComplete && m_isAskedFor)) {
        const auto isLater = [&](const auto &other) { return other->timeTag > package->timeTag; };
        m_packages.insert(std::find_if(m_packages.begin(), m_packages.end(), isLater), std::move(package));
    } else if (isComplete) { // it was merged in an earlier session
        m_mergedFiles.insert(path, identity(*package));
    }
}

// ---- Asking

void PackageInbox::ask()
{
    QList<const Package *> packages;
    for (const auto &package : m_packages)
        packages << package.get();
    const QList<View *> views = m_document.registeredViews();
    m_dialog = new WorkPackageMergeDialog(i18n("New work packages detected. Merge data with existing tasks?"), packages,
                                          views.isEmpty() ? nullptr : views.first()->window());
    connect(m_dialog, &QDialog::finished, this, [this](int result) {
        const QList<int> chosen = m_dialog->checkedList();
        m_dialog->disconnect(this);
        if (result == KDialog::Yes)
            mergeChosen(chosen);
        m_packages.clear();
        m_dialog->deleteLater();
        m_dialog.clear();
    });
    connect(m_dialog, &QObject::destroyed, this, [this] { m_packages.clear(); }); // with its window
    if (!m_isAskedFor) { // the user may be typing: the next Return is not an answer
        m_dialog->setDefaultButton(KDialog::NoDefault);
        for (const KDialog::ButtonCode button : {KDialog::Yes, KDialog::No})
            m_dialog->button(button)->setAutoDefault(false);
        m_dialog->setAttribute(Qt::WA_ShowWithoutActivating);
    }
    m_dialog->show();
    m_dialog->raise();
    if (m_isAskedFor)
        m_dialog->activateWindow();
}

void PackageInbox::mergeChosen(const QList<int> &chosen)
{
    for (int index : chosen) {
        const Package &package = *m_packages.at(index);
        if (mergePackage(m_document, package))
            m_mergedFiles.insert(package.url.toLocalFile(), identity(package));
    }
    for (int index = 0; index < int(m_packages.size()); ++index) {
        if (!chosen.contains(index))
            terminate(m_packages.at(index)->url.toLocalFile(), m_packages.at(index)->checksum);
    }
}

void PackageInbox::terminate(const QString &path, const QString &checksum)
{
    if (Documents::checksum(path) != checksum) // a newer package has the same name
        return;
    const QString archive = MondrelSettings::saveUrl().toLocalFile();
    if (MondrelSettings::deleteFile()) {
        QFile::remove(path);
    } else if (MondrelSettings::saveFile() && !archive.isEmpty() && !moveTo(archive, path) && m_brokenArchive != archive) {
        m_brokenArchive = archive;
        VyAsk::tell(VyAsk::Error, i18n("The work package %1 cannot be moved to the folder %2.", path, archive));
    }
}

// ---- What was merged

PackageInbox::Returned PackageInbox::identity(const Package &package)
{
    return {package.task->id(), package.ownerId, package.checksum, DateTime(package.timeTag)};
}

bool PackageInbox::isKnown(const Returned &package) const
{
    const auto *task = qobject_cast<const Task *>(m_document.getProject().findNode(package.taskId));
    const QList<WorkPackage *> log = task ? task->workPackageLog() : QList<WorkPackage *>();
    return std::any_of(log.begin(), log.end(), [&](const WorkPackage *entry) {
        return entry->cameBackFrom(package.ownerId) && entry->transmissionTime() == package.timeTag;
    });
}

/// The project is saved: what it has taken in needs its file no longer.
void PackageInbox::releaseMergedFiles()
{
    for (auto file = m_mergedFiles.begin(); file != m_mergedFiles.end();) {
        if (!isKnown(*file)) {
            ++file;
            continue;
        }
        const QString path = file.key(), checksum = file->checksum;
        file = m_mergedFiles.erase(file);
        terminate(path, checksum);
    }
}

// ---- Reading a package

std::unique_ptr<Package> PackageInbox::read(const QString &path)
{
    const QString checksum = Documents::checksum(path);
    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Read));
    VyXmlDocument document;
    QString error;
    if (store->bad() || !PlannerFile::readEntry(*store, QStringLiteral("root"), document, &error)) {
        kDebug(tarvoDbg()) << "No work package:" << path << error;
        m_unreadable << path;
        return nullptr;
    }
    const VyXmlElement root = document.documentElement();
    const PlannerFile::Format format = PlannerFile::formatOf(root, PlannerFile::ReturnedPackage, &error);
    if (format == PlannerFile::Unknown) {
        kDebug(tarvoDbg()) << "No work package:" << path << error;
        m_unreadable << path;
        return nullptr;
    }

    auto package = std::make_unique<Package>();
    package->url = QUrl::fromLocalFile(path);
    package->checksum = checksum;
    package->project = new Project;
    XMLLoaderObject context;
    const Project &project = m_document.getProject();
    if (!PlannerFile::loadProject(root, format, *package->project, context) || package->project->id() != project.id())
        return nullptr;
    package->task = qobject_cast<Task *>(package->project->childNode(0));
    if (!package->task || !qobject_cast<Task *>(project.findNode(package->task->id())))
        return nullptr;

    const PackageHeader header = PackageHeader::read(root);
    package->ownerId = header.ownerId;
    package->ownerName = header.owner;
    package->settings = header.settings.value_or(WorkPackageSettings());
    package->timeTag = DateTime::fromString(header.timeTag);
    if (!package->timeTag.isValid()) {
        kDebug(tarvoDbg()) << "Work package is not time tagged:" << package->task->name() << path;
        m_unreadable << path;
        return nullptr;
    }
    const QString key = header.timeTag + QLatin1Char('\n') + package->task->id() + QLatin1Char('\n') + header.ownerId;
    if (m_seen.contains(key))
        return nullptr;
    m_seen.insert(key);

    if (package->ownerId.isEmpty()) // who answers for a task that nobody is booked for
        package->ownerName = package->task->leader();

    const auto log = static_cast<const Task *>(project.findNode(package->task->id()))->workPackageLog();
    package->isOvertaken = std::any_of(log.cbegin(), log.cend(), [&package](const WorkPackage *former) {
        return former->cameBackFrom(package->ownerId) && former->transmissionTime() > package->timeTag;
    });
    WorkPackage &work = package->task->workPackage();
    if (work.ownerId().isEmpty()) {
        work.setOwnerId(header.ownerId);
        work.setOwnerName(package->ownerName);
    }
    if (package->settings.documents)
        extractDocuments(*store, *package);
    return package;
}
}
