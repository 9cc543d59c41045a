// SPDX-License-Identifier: LGPL-2.0-or-later
#include "workpackage.h"

#include "DocumentChild.h"
#include "DocumentCommands.h"
#include "MainSchedule.h"
#include "PackageHeader.h"
#include "Project.h"
#include "ScheduleManager.h"
#include "Task.h"
#include "UndoText.h"
#include "XMLLoaderObject.h"
#include "fileformat.h"
#include "part.h"

#include <KLocalizedString>
#include <QBuffer>
#include <QCryptographicHash>
#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyStore.h>
#include <VyXml.h>
#include <VyXmlElement.h>

using Mondrel::Document;

namespace MondrelWork
{
namespace
{
/// A part of a path that can't leave its folder, and isn't too long for one.
QString safeName(QString name, int length = 60)
{
    // For example, "a/b c" becomes "a_bc" and "../x" becomes "___x". An empty name stays empty, so
    // callers have to cope with that.
    name.remove(QLatin1Char(' '));
    for (QChar &character : name) {
        if (character == QLatin1Char('/') || character.category() == QChar::Other_Control)
            character = QLatin1Char('_');
    }
    // Only the dots at the start are replaced; that is enough to rule out "." and ".." as well as
    // hidden files.
    for (int i = 0; i < name.size() && name.at(i) == QLatin1Char('.'); ++i)
        name[i] = QLatin1Char('_');
    name.truncate(length);
    // Cutting may leave a dot at the end, or the first half of a character that takes two UTF-16
    // units; that one unit is dropped.
    if (name.endsWith(QLatin1Char('.')) || (!name.isEmpty() && name.at(name.size() - 1).isHighSurrogate()))
        name.chop(1);
    return name;
}

QString projectsFolder()
{
    return VyComponentData::saveLocation("projects");
}

bool isInProjects(const QString &path)
{
    // The slash keeps a neighbour folder such as "projects2" from passing as "projects". Both
    // sides are cleaned so that they compare as plain text.
    return QDir::cleanPath(path).startsWith(QDir::cleanPath(projectsFolder()) + QLatin1Char('/'));
}
}

// The path is cleaned because it is later compared as text, in Part::isPathOfOther() and in
// saveToProjects().
WorkPackage::WorkPackage(const QString &filePath)
    : m_project(new Mondrel::Project)
    , m_filePath(QDir::cleanPath(filePath))
{
}

WorkPackage::~WorkPackage()
{
    qDeleteAll(m_children); // before the documents they speak of
    // The project is reference counted, so it is given back here and not deleted directly.
    m_project->deref();
}

Mondrel::Node *WorkPackage::node() const
{
    // A package holds its task as the first child of its project. The result is null as long as
    // nothing has been loaded.
    return m_project->childNode(0);
}

Mondrel::Task *WorkPackage::task() const
{
    // Null if the first node isn't a task. load() fails for such a package, which is why saving
    // and the log use the result unchecked.
    return qobject_cast<Mondrel::Task *>(node());
}

QString WorkPackage::id() const
{
    // Part uses this as the key of its map; it is empty before loading.
    return node() ? m_project->id() + node()->id() : QString();
}

void WorkPackage::setSettings(const Mondrel::WorkPackageSettings &settings)
{
    if (m_settings == settings)
        return;
    m_settings = settings;
    m_modified = true;
}

bool WorkPackage::isModified() const
{
    // An edited document counts only while it still belongs to the task. Once it has been removed,
    // its changes no longer make the package modified; after an undo they do again.
    return m_modified || std::any_of(m_children.begin(), m_children.end(), [this](const DocumentChild *child) { return child->isFileModified() && contains(child->doc()); });
}

// ---- Reading

bool WorkPackage::load(const VyXmlElement &root, Mondrel::PlannerFile::Format format)
{
    Mondrel::XMLLoaderObject context;
    if (!Mondrel::PlannerFile::loadProject(root, format, *m_project, context) || !task()) {
        VyAsk::tell(VyAsk::Error, i18n("Failed to load project: %1", m_project->name()));
        return false;
    }
    const Mondrel::PackageHeader header = Mondrel::PackageHeader::read(root);
    // The owner stands in the header of the file and not in the project, so it is carried over by
    // hand, just as saveXML() writes it back.
    task()->workPackage().setOwnerName(header.owner);
    task()->workPackage().setOwnerId(header.ownerId);
    m_settings = header.settings.value_or(Mondrel::WorkPackageSettings());
    Mondrel::PlannerFile::tellWarnings(context);
    // Only the first schedule manager is looked at; without one the current schedule stays as
    // loading left it.
    if (const Mondrel::ScheduleManager *manager = m_project->scheduleManagers().value(0))
        m_project->setCurrentSchedule(shownSchedule(manager));
    return true;
}

// ---- Writing

QDomDocument WorkPackage::saveXML() const
{
    QDomDocument document = Mondrel::newXmlDocument(QStringLiteral("tarvo-workpackage"));
    QDomElement root = Mondrel::appendRoot(document, QStringLiteral("tarvowork"), Mondrel::workPackageMimeType, QLatin1String(Mondrel::fileVersion));
    root.setAttribute(QStringLiteral("editor"), QStringLiteral("TarvoWork"));
    root.setAttribute(QStringLiteral("tarvo-version"), QLatin1String(Mondrel::fileVersion));
    const Mondrel::WorkPackage &work = task()->workPackage();
    Mondrel::PackageHeader header = Mondrel::PackageHeader::forOwner(work.ownerName(), work.ownerId());
    header.settings = m_settings;
    header.write(root);
    m_project->save(root);
    return document;
}

QString WorkPackage::fileName(const Part &part) const
{
    if (!node())
        return QString();
    const QString folder = QDir::cleanPath(projectsFolder() + safeName(m_project->name())); // it may have no name
    QDir().mkpath(folder);
    const QString name = folder + QLatin1Char('/') + safeName(node()->name()) + QLatin1Char('_') + safeName(node()->id(), 40);
    // Project "Bridge" and task "Lay stones" with the id "x7" give
    // "Bridge/Laystones_x7.tarvowork". If another package has that path, part of the project's id
    // is added before the extension.
    const QString path = name + QStringLiteral(".tarvowork");
    // Projects and tasks may be called alike.
    return part.isPathOfOther(path, this) ? name + QLatin1Char('_') + safeName(m_project->id(), 20) + QStringLiteral(".tarvowork") : path;
}

bool WorkPackage::saveToProjects(const Part &part)
{
    // The path follows the present names, so it can differ from m_filePath after a renaming or
    // when the package was opened from elsewhere.
    const QString path = fileName(part);
    QString error;
    if (!write(path, Keeper, &error)) {
        VyAsk::tell(VyAsk::Error, i18n("Cannot save to projects store:\n%1", path) + QLatin1Char('\n') + error);
        return false;
    }
    // The former file goes only after the new one is complete, because write() copies entries out
    // of it. removeFile() spares a file outside the projects folder, such as the one the user
    // opened.
    if (path != m_filePath)
        removeFile(); // task or project have got another name
    // This has to follow removeFile(), which deletes whatever m_filePath names.
    m_filePath = path;
    m_modified = false;
    // The received documents are inside the package file now, so their temporary files are no
    // longer needed.
    for (const QString &file : qAsConst(m_newDocuments))
        QFile::remove(file);
    m_newDocuments.clear();
    // setSaved() may find a document changed again and, through its signal, start another save
    // from within this loop. Path, flag and received documents are therefore settled before it.
    for (DocumentChild *child : qAsConst(m_children)) {
        if (contains(child->doc())) // a removed one was not, but may come back
            child->setSaved();
    }
    return true;
}

bool WorkPackage::saveForSending(const QString &path)
{
    QString error;
    // Neither m_filePath nor the modified state changes here: what is sent is a copy, and the
    // package in the projects folder stays the one in use.
    const bool written = write(path, Planner, &error);
    if (!written)
        VyAsk::tell(VyAsk::Error, error);
    return written;
}

/// Beside the package as it came; of those that went back only the last counts.
void WorkPackage::rememberSent()
{
    // The loop runs over a copy of the log, since entries are taken out of it meanwhile. Taking
    // one out hands it over, so it is deleted here.
    const QList<Mondrel::WorkPackage *> log = task()->workPackageLog();
    for (Mondrel::WorkPackage *former : log) {
        if (former->transmissionStatus() == Mondrel::WorkPackage::Status_Received)
            delete task()->takeWorkPackageLog(former);
    }
    auto *returned = new Mondrel::WorkPackage(task()->workPackage());
    returned->setTransmissionTime(Mondrel::DateTime(QDateTime::currentDateTime()));
    returned->setTransmissionStatus(Mondrel::WorkPackage::Status_Received);
    // hasNews() later compares the documents with these checksums.
    returned->setDocuments(checksums());
    task()->addWorkPackageLog(returned);
}

bool WorkPackage::hasNews() const
{
    const QList<Mondrel::WorkPackage *> log = task()->workPackageLog();
    // With nothing logged there is nothing to compare with, so recorded progress counts as news.
    if (log.isEmpty()) // of a former version
        return !task()->completion().entries().isEmpty();
    // The last entry is what both sides know. A document that was changed or added since has
    // another checksum or none in it, and so counts as news; one that was removed is not noticed
    // by this comparison.
    const QMap<QUrl, QString> sent = log.last()->documents(), held = checksums();
    return log.last()->completion() != task()->completion()
        || std::any_of(held.keyBegin(), held.keyEnd(), [&](const QUrl &url) { return held.value(url) != sent.value(url); });
}

/// Of the documents that the user is to work on.
QMap<QUrl, QString> WorkPackage::checksums() const
{
    QMap<QUrl, QString> checksums;
    const std::unique_ptr<VyStore> store(VyStore::createStore(m_filePath, VyStore::Read));
    const QList<Document *> documents = node()->documents().documents();
    for (const Document *document : documents) {
        if (!document->isPackaged() || document->type() != Document::Type_Product)
            continue;
        const DocumentChild *child = findChild(document);
        QByteArray content;
        // The file being edited goes before the entry in the package, so edits count even before
        // they are stored. A document that can be read from neither place is left out.
        if (child && child->isCopy())
            checksums.insert(document->url(), Mondrel::Documents::checksum(child->filePath()));
        else if (!store->bad() && store->extractFile(document->url().fileName(), content))
            checksums.insert(document->url(), Mondrel::Documents::checksum(QBuffer(&content)));
    }
    return checksums;
}

bool WorkPackage::write(const QString &path, Receiver receiver, QString *error)
{
    // Until it is finalized, the file that was there stays as it is.
    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write, Mondrel::workPackageMimeType, VyStore::Zip));
    if (store->bad()) {
        *error = i18n("Could not create the file for saving");
        return false;
    }
    // The part reads the project back under the same name, "root"; the two have to agree.
    if (!store->addDataToFile(VyXml::toXml(saveXML().documentElement()), QStringLiteral("root"))) {
        *error = i18n("Not able to write '%1'. Partition full?", QStringLiteral("maindoc.xml"));
        return false;
    }
    // The order decides which content wins: copyPreviousEntries() skips names that the store
    // already has, so new and edited documents replace the old entries.
    if (!addDocuments(*store, receiver, error) || !copyPreviousEntries(*store, receiver, error))
        return false;
    if (store->finalize())
        return true;
    *error = store->errorString();
    return false;
}

bool WorkPackage::addDocuments(VyStore &store, Receiver receiver, QString *error)
{
    const QList<Document *> documents = node()->documents().documents();
    for (const Document *document : documents) {
        const QString name = document->url().fileName();
        // Entries are named by file name alone. Of two documents with the same file name, the
        // first one provides the entry.
        if (!document->isPackaged() || store.hasFile(name))
            continue;
        DocumentChild *child = findChild(document);
        const QString received = m_newDocuments.value(document);
        // This stays true if neither a received nor an edited file exists, because
        // copyPreviousEntries() then brings the document over from the old package. It is an error
        // only when sending with no old package to copy from.
        bool added = true;
        if (!received.isEmpty())
            added = store.addLocalFile(received, name);
        else if (child && child->isCopy() && QFileInfo(child->filePath()).isReadable())
            added = child->saveToStore(store);
        else if (receiver == Planner && !QFileInfo::exists(m_filePath))
            added = false;
        if (!added) {
            *error = i18n("Failed write file:\n %1", name);
            return false;
        }
    }
    return true;
}

/// Those that no document names any more, too: undo may bring the document back.
bool WorkPackage::copyPreviousEntries(VyStore &store, Receiver receiver, QString *error)
{
    // Without a former file there is nothing to carry over.
    if (!QFileInfo::exists(m_filePath))
        return true;
    const std::unique_ptr<VyStore> previous(VyStore::createStore(m_filePath, VyStore::Read));
    if (previous->bad()) {
        *error = i18n("Failed to open store:\n %1", m_filePath);
        return false;
    }
    // The planner gets these two entries and the documents that the task still has, and nothing
    // else from the old package.
    QStringList sent{QStringLiteral("documentinfo.xml"), QStringLiteral("preview.png")};
    const QList<Document *> documents = node()->documents().documents();
    for (const Document *document : documents) {
        if (document->isPackaged())
            sent.append(document->url().fileName());
    }
    // These entries belong to the new file itself and must not come from the old one.
    const QStringList own{QStringLiteral("mimetype"), QStringLiteral("maindoc.xml")};
    const QStringList names = previous->fileNames();
    for (const QString &name : names) {
        // If the document "old.odt" has been removed, its entry stays in the package kept here but
        // is left out of the one for the planner.
        if (own.contains(name) || store.hasFile(name) || (receiver == Planner && !sent.contains(name)))
            continue;
        QByteArray content;
        if (!previous->extractFile(name, content)) {
            VyAsk::tell(VyAsk::Error, i18n("Failed read file:\n %1", name)); // the rest is worth saving
        } else if (!store.addDataToFile(content, name)) {
            *error = i18n("Failed write file:\n %1", name);
            return false;
        }
    }
    return true;
}

void WorkPackage::removeFile()
{
    // A package that was opened from another folder, perhaps a mail attachment, is the user's own
    // file and is left alone.
    if (isInProjects(m_filePath))
        QFile::remove(m_filePath);
}

// ---- Attached documents

bool WorkPackage::contains(const Document *document) const
{
    return node() && node()->documents().contains(document);
}

DocumentChild *WorkPackage::findChild(const Document *document) const
{
    const auto child = std::find_if(m_children.begin(), m_children.end(), [=](const DocumentChild *each) { return each->doc() == document; });
    return child == m_children.end() ? nullptr : *child;
}

bool WorkPackage::editDocument(const Document *document)
{
    // A document keeps its child after the program has ended, so opening it again uses the same
    // file and the same watch.
    DocumentChild *child = findChild(document);
    if (!child)
        child = watch(document);
    return child && child->editDoc();
}

DocumentChild *WorkPackage::watch(const Document *document)
{
    auto created = std::make_unique<DocumentChild>(this);
    // On failure the child is destroyed again, and the document can be tried anew later.
    if (!created->setDoc(document))
        return nullptr;
    DocumentChild *child = created.release();
    m_children.append(child);
    connect(child, &DocumentChild::fileModified, this, &WorkPackage::slotChildModified);
    // setDoc() may have found unsaved edits before the signal was connected, so they are reported
    // here. The child is already in the list, so the save that follows includes its file.
    if (child->isFileModified())
        slotChildModified(true);
    return child;
}

void WorkPackage::resumeEditing()
{
    const QList<Document *> documents = node()->documents().documents();
    for (const Document *document : documents) {
        const QString path = documentPath(document);
        // isFile() rules out a document without a file name, whose path is the folder itself.
        // Copies that aren't newer hold nothing that the package lacks and need no watching.
        if (document->isPackaged() && QFileInfo(path).isFile() && isNewer(path))
            watch(document);
    }
}

void WorkPackage::slotChildModified(bool isModified)
{
    // The state of the whole package is sent, not that of the child: after one document has been
    // stored, another may still be modified.
    Q_EMIT modified(this->isModified());
    if (isModified)
        Q_EMIT saveWorkPackage(this);
}

bool WorkPackage::removeDocument(Part &part, Document *document)
{
    if (!contains(document))
        return false;
    // The removal goes through the undo stack, and the entry in the package file is kept, so undo
    // can bring the document back with its content.
    part.addCommand(new Mondrel::DocumentRemoveCmd(node()->documents(), document, Mondrel::UndoText::removeDocument()));
    return true;
}

/// In a folder of the package's own, which outlives the program: an editor may go on saving there.
QString WorkPackage::documentPath(const Document *document) const
{
    // The hash turns an id of any length and with any characters into a folder name of 40
    // hexadecimal digits, the same in each run.
    const QByteArray name = QCryptographicHash::hash(id().toUtf8(), QCryptographicHash::Sha1).toHex();
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::CacheLocation) + QStringLiteral("/packages/") + QLatin1String(name);
    QDir().mkpath(folder);
    // "my plan.odt" becomes "myplan.odt" here, while the entry in the package keeps its name with
    // the space.
    return folder + QLatin1Char('/') + safeName(document->url().fileName(), 80);
}

bool WorkPackage::isNewer(const QString &path) const
{
    // Equal times count as not newer. extractFile() relies on that when it gives a fresh copy the
    // time of the package.
    return QFileInfo(path).lastModified() > QFileInfo(m_filePath).lastModified();
}

QUrl WorkPackage::extractFile(const Document *document)
{
    if (const DocumentChild *child = findChild(document))
        return QUrl::fromLocalFile(child->filePath());

    const QString path = documentPath(document);
    // A copy that was edited but not stored yet is used as it is; extracting over it would lose
    // the edits.
    if (QFileInfo::exists(path) && isNewer(path))
        return QUrl::fromLocalFile(path);
    const QString name = document->url().fileName();
    const std::unique_ptr<VyStore> store(VyStore::createStore(m_filePath, VyStore::Read));
    if (store->bad() || name.isEmpty() || !store->extractFile(name, path)) {
        VyAsk::tellHtml(VyAsk::Error, i18n("<p>Work package <b>'%1'</b></p><p>Could not extract file:</p><p>%2</p>", node()->name().toHtmlEscaped(), name.toHtmlEscaped()));
        return QUrl();
    }
    QFile file(path);
    // With a package of 9:00 extracted at 11:00, the copy is set back to 9:00 and isn't newer;
    // saved by an editor at 11:05, it is.
    if (file.open(QIODevice::ReadWrite)) // from now on, newer means edited
        file.setFileTime(QFileInfo(m_filePath).lastModified(), QFileDevice::FileModificationTime);
    return QUrl::fromLocalFile(path);
}

void WorkPackage::receiveDocument(const Document *document, VyStore *store)
{
    // The suffix keeps the new content apart from the copy that an editor may have open at this
    // moment.
    const QString path = documentPath(document) + QStringLiteral(".received");
    if (!store || !store->extractFile(document->url().fileName(), path)) {
        VyAsk::tellHtml(VyAsk::Error, i18n("Could not extract document from storage:<br>%1", document->url().toDisplayString(QUrl::PreferLocalFile).toHtmlEscaped()));
        return;
    }
    // addDocuments() prefers this file to an edited copy, and saveToProjects() deletes it once it
    // is stored.
    m_newDocuments.insert(document, path);
    DocumentChild *child = findChild(document);
    // The next use then extracts the document anew. While its program still runs the child stays,
    // since isOpen() and the watching depend on it.
    if (child && !child->isOpen()) { // what it watches is out of date
        m_children.removeOne(child);
        delete child;
    }
}

// ---- Closing

VyAsk::Button WorkPackage::queryClose(const Part &part)
{
    QStringList open;
    // Documents of which the package holds just the address don't count: their files lie
    // elsewhere, and closing takes nothing from them.
    for (const DocumentChild *child : qAsConst(m_children)) {
        if (child->isOpen() && child->isCopy())
            open.append(QFileInfo(child->filePath()).fileName());
    }
    const QString name = node()->name().toHtmlEscaped();
    if (!open.isEmpty()) {
        VyAsk::Question question{VyAsk::ContinueCancel};
        question.richText = true;
        question.text = i18np("<p>The work package <b>'%2'</b> has an open document.</p><p>Data may be lost if you continue.</p>",
                              "<p>The work package <b>'%2'</b> has open documents.</p><p>Data may be lost if you continue.</p>", open.count(), name)
            + QStringLiteral("<p>%1</p>").arg(open.join(QStringLiteral(", ")).toHtmlEscaped());
        // With nobody to ask, an open document doesn't hold up the closing.
        question.unattended = VyAsk::Continue;
        if (VyAsk::ask(question).button != VyAsk::Continue)
            return VyAsk::Cancel;
    }
    if (!isModified())
        return VyAsk::Yes;

    VyAsk::Question question{VyAsk::YesNoCancel};
    question.richText = true;
    question.text = i18n("<p>The work package <b>'%1'</b> has been modified.</p><p>Do you want to save it?</p>", name);
    question.okText = i18n("Save");
    question.noText = i18n("Discard");
    const VyAsk::Button answer = VyAsk::ask(question).button;
    // A failed save turns into Cancel, so the program stays open and the changes aren't lost. No
    // is passed on, and the part then drops the changes.
    return answer == VyAsk::Yes && !saveToProjects(part) ? VyAsk::Cancel : answer;
}
}
