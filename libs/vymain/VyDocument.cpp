// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDocument.h"

#include "AutosaveFile.h"
#include "VyAsk.h"
#include "VyDocumentInfo.h"
#include "VyProgressUpdater.h"

#include <filesystem>
#include <KLocalizedString>
#include <QDomDocument>
#include <QFileInfo>
#include <QPainter>
#include <QPointer>
#include <QScopedValueRollback>
#include <QTemporaryFile>
#include <QTimer>
#include <QUrl>
#include <VyAhead.h>
#include <VyEmbeddedDocumentSaver.h>
#include <VyOdfReadStore.h>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyUnit.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

namespace
{
// The entry of a native package that holds the document's XML. Loading and saving must agree on
// it.
constexpr const char *nativeEntry = "root";

// Decides how a package is written. An empty type is not ODF and leads to the native format.
bool isOdfType(const QByteArray &type)
{
    return type.startsWith("application/vnd.oasis.opendocument.");
}

/// Takes no room: the former version only goes on under a second name. Where files can't have two, it is copied if that works.
void keepAsBackup(const QString &path)
{
    const QString backup = path + '~';
    // Neither the link nor the copy below would replace a file that is already there.
    QFile::remove(backup);
    std::error_code error;
    // The canonical path matters if `path` is a symbolic link: the backup must hold on to the file
    // itself, not to the link.
    std::filesystem::create_hard_link(QFile::encodeName(QFileInfo(path).canonicalFilePath()).toStdString(), QFile::encodeName(backup).toStdString(), error);
    if (error)
        QFile::copy(path, backup);
}
}

struct VyDocument::Private {
    VyPart *part;
    std::unique_ptr<VyUndoStack> undoStack;
    VyDocumentInfo info;
    // Becomes null by itself when the updater is deleted, so it has to be tested before each use.
    QPointer<VyProgressUpdater> progressUpdater;

    QUrl url;
    // Why the last operation failed. Several methods clear it first and later take an empty text
    // to mean that nothing went wrong.
    QString errorMessage;
    VyUnit unit{VyUnit::Centimeter};
    QByteArray nativeType;
    QByteArray outputType;
    // Empty for a document without protection. Otherwise every save encrypts with it, automatic
    // ones included.
    QString password;

    bool readWrite = true;
    bool modified = false;
    bool loading = false;
    bool saving = false;
    bool autosaving = false;
    bool keepBackup = true;
    bool offersAutosaved = true;
    QTimer autosaveTimer;
    AutosaveFile autosaveFile;
};

VyDocument::VyDocument(VyPart *part, VyUndoStack *undoStack)
    : d(new Private)
{
    // Gives "Document1", "Document2" and so on. The name must differ within the program, because
    // the autosave file of a document without a usable place of its own is derived from it.
    static int count = 0;
    setObjectName("Document" + QString::number(++count));

    d->part = part;
    d->undoStack.reset(undoStack);
    // Undoing back to the saved state makes the document unmodified again. The comparison keeps
    // `setModified`, which changes the stack too, from announcing the same change twice.
    connect(undoStack, &VyUndoStack::cleanChanged, this, [this](bool clean) {
        if (d->modified != !clean) {
            d->modified = !clean;
            Q_EMIT modified(d->modified);
        }
    });
    connect(&d->autosaveTimer, &QTimer::timeout, this, &VyDocument::autosave);
}

VyDocument::~VyDocument()
{
    // While the stack goes, it must no longer reach the slot above, which uses `d` and emits a
    // signal. The commands are deleted next, while the rest of the document still exists.
    d->undoStack->disconnect(this);
    d->undoStack.reset();
    // A document that is closed in the regular way leaves nothing to recover.
    d->autosaveFile.removeWritten();
}

void VyDocument::setReadWrite(bool readWrite)
{
    d->readWrite = readWrite;
    claimAutosaveFile();
}

int VyDocument::supportedSpecialFormats() const
{
    return 2;
}

void VyDocument::paintContent(QPainter &, const QRect &)
{
}

bool VyDocument::loadXML(const VyXmlDocument &, VyStore *)
{
    return false;
}

QDomDocument VyDocument::saveXML()
{
    return QDomDocument();
}

QByteArray VyDocument::saveXMLText()
{
    const QDomDocument document = saveXML();
    // A null document becomes an empty text, which `saveNativePackage` treats as a failure.
    return document.isNull() ? QByteArray() : VyXml::toXml(document.documentElement());
}

void VyDocument::initEmpty()
{
    setModified(false);
}

void VyDocument::addCommand(VyUndoCommand *command)
{
    if (command)
        d->undoStack->push(command);
}

void VyDocument::setModified(bool modified)
{
    if (d->saving)
        return; // only the outcome counts
    // After this no undo step counts as the saved state any more, so undoing everything doesn't
    // make the document look saved.
    if (modified)
        d->undoStack->resetClean();
    else
        d->undoStack->setClean();
    // Needed where the stack was already in the wanted state and so reported no change.
    if (d->modified != modified) {
        d->modified = modified;
        Q_EMIT this->modified(modified);
    }
}

bool VyDocument::completeLoading(VyStore *)
{
    return true;
}

bool VyDocument::completeSaving(VyStore *)
{
    return true;
}

void VyDocument::finishEditing()
{
}

void VyDocument::finishEditingHere()
{
    finishEditing();
}

// ---- Opening

bool VyDocument::openUrl(const QUrl &url)
{
    if (!url.isLocalFile()) {
        setErrorMessage(i18n("%1 is not on this computer.", url.toDisplayString()));
        return false;
    }
    // Formulas and headers show the name while the document is still being read.
    const QUrl before = d->url;
    // This also claims the autosave file beside the document, which `openAutosaved` takes into
    // account when it looks for remains.
    setUrl(url);
    if (openFile(url.toLocalFile()))
        return true;
    // Claims the autosave place of the former document again, too.
    setUrl(before);
    return false;
}

bool VyDocument::openFile(const QString &path)
{
    // False has two meanings here: with an empty error message there was nothing to recover and
    // the document itself is read; with a message the recovery failed or was cancelled, and
    // opening ends.
    if (openAutosaved(path))
        return true;
    if (!d->errorMessage.isEmpty())
        return false;
    {
        // Ends with the block, also on failure, so the document no longer counts as loading when
        // its state is reset below.
        const QScopedValueRollback<bool> loading(d->loading, true);
        if (!load(path, QFileInfo(path).fileName()))
            return false;
    }
    // What loading may have put on the stack can't be undone by the user, and the fresh document
    // counts as unmodified.
    d->undoStack->clear();
    setModified(false);
    return true;
}

/// Whoever must be asked for the password knows the document by this name.
bool VyDocument::load(const QString &path, const QString &name)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        setErrorMessage(i18n("The file cannot be read: %1", file.errorString()));
        return false;
    }
    // Without this an empty file would go to the XML parser and be called damaged.
    if (file.size() == 0) {
        setErrorMessage(i18n("The file is empty."));
        return false;
    }
    // Zip packages begin with "PK"; anything else is read as bare XML. Peeking leaves the position
    // at the start for whoever reads next. Bare XML has no password, and one left from before
    // would encrypt the next save.
    if (!file.peek(2).startsWith("PK")) {
        d->password.clear();
        return loadPlainXml(file);
    }

    const std::unique_ptr<VyStore> store(VyStore::createStore(&file, VyStore::Read));
    if (store->bad()) {
        setErrorMessage(store->errorString());
        return false;
    }
    // A password that is already known is tried before anybody is asked, so loading the same
    // document again needs no question.
    if (!store->needsPassword()) {
        d->password.clear();
    } else if (!VyAsk::password(name, d->password, [&](const QString &password) { return store->unlock(password); })) {
        // A fixed marker, not a text for users: `autosave` compares with it. It must not be
        // translated.
        setErrorMessage("USER_CANCELED");
        return false;
    }
    // The content decides, not the file name or a type: a package with "content.xml" is ODF.
    if (!(store->hasFile("content.xml") ? loadOdfPackage(store.get()) : loadNativePackage(store.get())))
        return false;
    return completeLoading(store.get());
}

bool VyDocument::loadOdfPackage(VyStore *store)
{
    QString message;
    VyXmlDocument meta;
    // The metadata are optional: if they are missing or can't be read, the document is opened all
    // the same.
    if (store->hasFile("meta.xml") && VyOdfReadStore::loadAndParse(store, "meta.xml", meta, message))
        d->info.loadOdf(meta);

    VyOdfReadStore odfStore(store);
    const auto showProgress = [this] {
        if (d->progressUpdater)
            d->progressUpdater->mayGoOn();
    };
    if (!answerOf([&] { return odfStore.loadAndParse(message); }, showProgress)) {
        setErrorMessage(message);
        return false;
    }
    return loadOdf(odfStore);
}

bool VyDocument::loadNativePackage(VyStore *store)
{
    if (!store->open(nativeEntry)) {
        setErrorMessage(i18n("The file holds no document of this program."));
        return false;
    }
    VyXmlDocument document;
    const bool parsed = parse(document, store->device());
    // Closed even if parsing failed, which a single chain of conditions would skip. `loadXML` then
    // finds no entry open and can open others from the store.
    const bool whole = store->close();
    return parsed && whole && loadXML(document, store);
}

bool VyDocument::loadPlainXml(QIODevice &file)
{
    VyXmlDocument document;
    // There is no package here, so both `loadXML` and `completeLoading` must cope with a null
    // store.
    return parse(document, &file) && loadXML(document, nullptr) && completeLoading(nullptr);
}

bool VyDocument::parse(VyXmlDocument &document, QIODevice *device)
{
    // Without namespaces: native documents never declared the prefixes they use.
    if (document.setContent(device, false))
        return true;
    setErrorMessage(i18n("The file is damaged, or no document of this program."));
    return false;
}

// ---- Saving

bool VyDocument::saveNativeFormat(const QString &path)
{
    // `failedToSave` keeps a message that is already set, so one from an earlier attempt would
    // hide the new reason.
    d->errorMessage.clear();
    // Comes before anything is written, so that whatever it still changes gets into the file.
    finishEditing();
    if (!save(path))
        return false;
    // Must wait until `save` is done, since `setModified` does nothing while `saving` is set.
    setModified(false);
    if (path == d->url.toLocalFile()) // in a copy elsewhere the changes are not yet safe
        d->autosaveFile.removeWritten();
    return true;
}

bool VyDocument::save(const QString &path)
{
    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write, typeToWrite()));
    if (!fill(*store))
        return false;
    const bool isProtected = !d->password.isEmpty();
    // The former version may be unprotected, so a document with a password leaves none behind.
    const bool keepsFormer = d->keepBackup && !isProtected && QFileInfo::exists(path);
    // The backup is made from within `finalize`, thus only after the store has been filled. If
    // filling fails, the backup from an earlier save is still there.
    if (!store->finalize([&] { if (keepsFormer) keepAsBackup(path); }))
        return failedToSave(store->errorString());
    if (isProtected)
        QFile::remove(path + '~'); // the backup of former days, which everybody can read
    return true;
}

QByteArray VyDocument::typeToWrite() const
{
    // The output type goes first; without one the document is saved in its native type.
    return d->outputType.isEmpty() ? d->nativeType : d->outputType;
}

bool VyDocument::fill(VyStore &store)
{
    // Meanwhile `setModified` has no effect and `autosave` doesn't start a second save. Reset on
    // every way out.
    const QScopedValueRollback<bool> saving(d->saving, true);
    const QByteArray type = typeToWrite();
    // Set before the first entry is added, so that it is known for all of them.
    if (!d->password.isEmpty())
        store.encrypt(d->password);
    const bool isFilled = !store.bad() && (isOdfType(type) ? saveOdfPackage(&store, type) : saveNativePackage(&store));
    return isFilled || failedToSave(store.errorString());
}

/// The document may know better why.
bool VyDocument::failedToSave(const QString &reason)
{
    // The first reason is kept, as it is closest to the cause. The result is always false, so
    // callers can return it directly.
    if (d->errorMessage.isEmpty())
        setErrorMessage(reason.isEmpty() ? i18n("The file cannot be written. Is the disk full?") : reason);
    return false;
}

bool VyDocument::saveOdfPackage(VyStore *store, const QByteArray &type)
{
    VyOdfWriteStore odfStore(store);
    VyXmlWriter *manifest = odfStore.manifestWriter(type);
    VyEmbeddedDocumentSaver embeddedSaver;
    SavingContext context{odfStore, embeddedSaver};
    // The order counts: each step may still add entries, so the manifest is closed last. The chain
    // stops at the first failure, and `fill` then reports it.
    return manifest && saveOdf(context) && d->info.saveOdf(store, manifest) && completeSaving(store)
        && saveThumbnail(store, manifest) && odfStore.closeManifestWriter();
}

/// File managers show it. Documents that paint nothing have none, nor do those that not everybody may see.
bool VyDocument::saveThumbnail(VyStore *store, VyXmlWriter *manifest)
{
    // True, because a missing thumbnail is no failure. Automatic saves are spared the painting.
    if (d->autosaving || !d->password.isEmpty())
        return true;
    constexpr int size = 256, largestPainted = 100; // which is as large as documents paint it
    QImage image(size, size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    // Compared with the painted image below to find out whether `paintContent` drew anything.
    const QImage empty = image;
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    // The factor is 256 / 100 = 2.56, so the square of 100 units handed to `paintContent` fills
    // the whole image.
    painter.scale(double(size) / largestPainted, double(size) / largestPainted);
    paintContent(painter, QRect(0, 0, largestPainted, largestPainted));
    // The painter has to let go of the image before it is compared and encoded.
    painter.end();
    QBuffer png;
    if (image == empty || !image.save(&png, "PNG"))
        return true;
    constexpr const char *entry = "Thumbnails/thumbnail.png";
    manifest->addManifestEntry(entry, "image/png");
    // From here on a failure does count: the manifest already names the entry, so the package
    // would be incomplete without it.
    return store->addDataToFile(png.data(), entry);
}

bool VyDocument::saveNativePackage(VyStore *store)
{
    const QByteArray text = saveXMLText();
    // An empty text stops the save before an entry is written, so a document that can't express
    // itself as XML never yields an empty file.
    return !text.isEmpty() && store->addDataToFile(text, nativeEntry) && completeSaving(store);
}

// ---- Saving by itself, and what remains of a program that died

void VyDocument::setAutoSave(int seconds)
{
    // Zero or less turns off both the timer and the offer to open what an earlier session left.
    d->offersAutosaved = seconds > 0;
    if (seconds > 0)
        d->autosaveTimer.start(seconds * 1000);
    else
        d->autosaveTimer.stop();
    // Comes after the timer was started or stopped, since `claimAutosaveFile` asks whether it is
    // active.
    claimAutosaveFile();
}

/// Documents without a file get their place when there is something to save.
void VyDocument::claimAutosaveFile()
{
    // Called whenever one of these three conditions may have changed. A document that can't be
    // changed, isn't saved automatically or has no local file holds no place.
    if (!d->readWrite || !d->autosaveTimer.isActive() || !d->url.isLocalFile()) {
        d->autosaveFile.release();
        return;
    }
    // Another program may have the document open, too, and keep its changes there; or nothing can be written beside it.
    if (!d->autosaveFile.claim(AutosaveFile::besideDocument(d->url.toLocalFile())))
        d->autosaveFile.claim(AutosaveFile::withoutDocument(objectName()));
}

void VyDocument::autosave()
{
    // A document that is half read or being written is left alone until the next timeout. Success
    // doesn't reset `modified`, as the changes are not yet in the document's own file.
    if (!d->modified || !d->readWrite || d->loading || d->saving)
        return;
    if (!d->autosaveFile.isFree())
        d->autosaveFile.claim(AutosaveFile::withoutDocument(objectName()));

    // Tells `saveThumbnail`, and through `isAutosaving` others, that this is no save by the user.
    const QScopedValueRollback<bool> autosaving(d->autosaving, true);
    const QString file = d->autosaveFile.path();
    d->errorMessage.clear();
    if (file.isEmpty())
        setErrorMessage(i18n("There is no folder for it."));
    else if (saveAside(file))
        d->autosaveFile.setWritten(file);
    if (d->errorMessage.isEmpty() || d->errorMessage == "USER_CANCELED")
        return;
    Q_EMIT statusMessage(i18n("The document could not be saved automatically: %1", d->errorMessage), 10000);
}

/// As a file that only its owner can read, whatever rights new files get.
bool VyDocument::saveAside(const QString &path)
{
    // Made beside its destination, so that the rename below stays within one file system and
    // replaces the former autosave in one step. A failure before that leaves the former one
    // intact.
    QTemporaryFile file(path + "-XXXXXX");
    if (!file.open())
        return failedToSave(file.errorString());
    // Declared after `file`, and therefore destroyed before the device it writes to.
    const std::unique_ptr<VyStore> store(VyStore::createStore(&file, VyStore::Write, typeToWrite()));
    if (!fill(*store))
        return false;
    if (!store->finalize())
        return failedToSave(store->errorString());
    std::error_code error;
    std::filesystem::rename(QFile::encodeName(file.fileName()).toStdString(), QFile::encodeName(path).toStdString(), error);
    // After a successful rename the temporary name is gone and the file must stay. After a failed
    // one it is still there and gets removed.
    file.setAutoRemove(bool(error));
    return !error || failedToSave(QString::fromStdString(error.message()));
}

bool VyDocument::openAutosaved(const QString &path)
{
    // `openFile` reads an empty message after a false result as nothing to recover.
    d->errorMessage.clear();
    const QFileInfo document(path), autosaved(AutosaveFile::besideDocument(path));
    if (!d->offersAutosaved || !autosaved.isReadable())
        return false;
    // The file that this document has claimed itself, as `openUrl` does through `setUrl`, is no
    // sign of another program at work.
    if (autosaved.filePath() != d->autosaveFile.path() && AutosaveFile::belongsToLivingProgram(autosaved.filePath()))
        return false;

    VyAsk::Question question{VyAsk::YesNo};
    question.text = i18n("There are unsaved changes to %1 from a session that ended suddenly. Do you want to open them?", document.fileName());
    if (document.lastModified() > autosaved.lastModified()) {
        question.text = i18n("There are unsaved changes to %1 from a session that ended suddenly. But the document has been changed since "
                             "then, and what is newer in it is missing in them. Do you want to open them all the same?",
                             document.fileName());
    }
    // With `Yes` the changes are opened, with `No` they are given up and the document itself is
    // read. Any other answer reads the document but keeps the changes for next time. That is also
    // what happens when nobody can be asked, since `unattended` is left at `Cancel`.
    const VyAsk::Button answer = VyAsk::ask(question).button;
    if (answer == VyAsk::No)
        d->autosaveFile.giveUp(autosaved.filePath());
    return answer == VyAsk::Yes && recover(autosaved.filePath(), document.fileName());
}

QStringList VyDocument::lostDocuments()
{
    return AutosaveFile::lost();
}

bool VyDocument::openLostDocument(const QString &autosaved)
{
    d->errorMessage.clear();
    // Claimed first, so nothing is read if the claim fails. The name given here is what a question
    // for the password shows.
    return d->autosaveFile.claim(autosaved) && recover(autosaved, i18n("The unsaved document"));
}

bool VyDocument::recover(const QString &autosaved, const QString &name)
{
    {
        const QScopedValueRollback<bool> loading(d->loading, true);
        if (!load(autosaved, name))
            return false;
    }
    // The order matters: clearing leaves the stack clean, and only then can the document be marked
    // as modified. It has to be, since what was recovered is not in its own file.
    d->undoStack->clear();
    setModified();
    // From now on the recovered file counts as this document's autosave, to be removed after a
    // save to its own path or when it is closed.
    d->autosaveFile.setWritten(autosaved);
    return true;
}

int VyDocument::defaultAutoSave()
{
    // In seconds, as `setAutoSave` takes it: five minutes.
    return 300;
}

bool VyDocument::isAutosaving() const
{
    return d->autosaving;
}

void VyDocument::setBackupFile(bool keep)
{
    d->keepBackup = keep;
}

// ---- What belongs to a document

bool VyDocument::isLoading() const
{
    return d->loading;
}

void VyDocument::setLoading(bool loading)
{
    // For loading that doesn't go through `openFile`. As long as it is set, `autosave` does
    // nothing.
    d->loading = loading;
}

bool VyDocument::isModified() const
{
    return d->modified;
}

QUrl VyDocument::url() const
{
    return d->url;
}

void VyDocument::setUrl(const QUrl &url)
{
    // Set before the claim, which derives the place of the autosave file from it.
    d->url = url;
    claimAutosaveFile();
}

void VyDocument::resetUrl()
{
    setUrl(QUrl());
}

QString VyDocument::errorMessage() const
{
    return d->errorMessage;
}

void VyDocument::setErrorMessage(const QString &message)
{
    d->errorMessage = message;
}

VyUnit VyDocument::unit() const
{
    return d->unit;
}

void VyDocument::setUnit(const VyUnit &unit)
{
    d->unit = unit;
}

void VyDocument::saveUnitOdf(VyXmlWriter &settings) const
{
    settings.addConfigItem("unit", d->unit.symbol());
}

void VyDocument::setNativeMimeType(const QByteArray &type)
{
    d->nativeType = type;
}

QByteArray VyDocument::nativeMimeType() const
{
    return d->nativeType;
}

void VyDocument::setOutputMimeType(const QByteArray &type)
{
    d->outputType = type;
}

QString VyDocument::password() const
{
    return d->password;
}

void VyDocument::setPassword(const QString &password)
{
    // Takes effect with the next save; an empty one makes that save unprotected.
    d->password = password;
}

VyUndoStack *VyDocument::undoStack() const
{
    // The document keeps the ownership, and the pointer is valid only as long as it lives.
    return d->undoStack.get();
}

void VyDocument::beginMacro(const QString &text)
{
    d->undoStack->beginMacro(text);
}

void VyDocument::endMacro()
{
    d->undoStack->endMacro();
}

VyDocumentInfo *VyDocument::documentInfo() const
{
    return &d->info;
}

VyPart *VyDocument::documentPart() const
{
    return d->part;
}

VyProgressUpdater *VyDocument::progressUpdater() const
{
    // Null if none was set or the updater has been deleted meanwhile.
    return d->progressUpdater;
}

void VyDocument::setProgressUpdater(VyProgressUpdater *updater)
{
    d->progressUpdater = updater;
}

QString VyDocument::tagNameToDocumentType(const QString &tagName)
{
    const QHash<QString, QString> types{
        {"text", i18n("a text document")},
        {"spreadsheet", i18n("a spreadsheet")},
        {"presentation", i18n("a presentation")},
        {"drawing", i18n("a drawing")},
        {"chart", i18n("a chart")},
        {"image", i18n("an image")},
        {"database", i18n("a database")},
    };
    // The names carry their article to fit into a sentence: "chart" gives "a chart", and a tag
    // that isn't listed gets the general wording.
    return types.value(tagName, i18n("an unknown kind of document"));
}

QDomDocument VyDocument::createDomDocument(const QString &application, const QString &rootTag, const QString &version)
{
    // The type is only a label for those who look into the file; nothing ever fetches it.
    const QDomDocumentType type = QDomImplementation().createDocumentType(
        rootTag, QString("-//ORVANTA//DTD %1 %2//EN").arg(application, version), QString());
    QDomDocument document(type);
    // The document type only names the root element; without this line `documentElement` would be
    // null for callers that append to it.
    document.appendChild(document.createElement(rootTag));
    return document;
}
