// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDocument.h"

#include "AutosaveFile.h"
#include "VyAsk.h"
#include "VyDocumentInfo.h"
#include "VyProgressUpdater.h"

#include <EncryptedPackage.h>
#include <KBackup>
#include <KLocalizedString>
#include <QDomDocument>
#include <QFileInfo>
#include <QPointer>
#include <QScopedValueRollback>
#include <QTimer>
#include <QUrl>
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
constexpr const char *nativeEntry = "root";

bool isOdfType(const QByteArray &type)
{
    return type.startsWith("application/vnd.oasis.opendocument.");
}
}

struct VyDocument::Private {
    VyPart *part;
    std::unique_ptr<VyUndoStack> undoStack;
    VyDocumentInfo info;
    QPointer<VyProgressUpdater> progressUpdater;

    QUrl url;
    QString errorMessage;
    VyUnit unit{VyUnit::Centimeter};
    QByteArray nativeType;
    QByteArray outputType;
    int specialFlag = 0;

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
    static int count = 0;
    setObjectName("Document" + QString::number(++count));

    d->part = part;
    d->undoStack.reset(undoStack);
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
    d->undoStack->disconnect(this);
    d->undoStack.reset();
    d->autosaveFile.removeWritten();
}

void VyDocument::setReadWrite(bool readWrite)
{
    d->readWrite = readWrite;
}

int VyDocument::supportedSpecialFormats() const
{
    return 0;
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
    if (modified)
        d->undoStack->resetClean();
    else
        d->undoStack->setClean();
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

// ---- Opening

bool VyDocument::openUrl(const QUrl &url)
{
    if (!url.isLocalFile()) {
        setErrorMessage(i18n("%1 is not on this computer.", url.toDisplayString()));
        return false;
    }
    // Formulas and headers show the name while the document is still being read.
    const QUrl before = d->url;
    setUrl(url);
    if (openFile(url.toLocalFile()))
        return true;
    setUrl(before);
    return false;
}

bool VyDocument::openFile(const QString &path)
{
    if (openAutosaved(path))
        return true;
    if (!d->errorMessage.isEmpty())
        return false;
    {
        const QScopedValueRollback<bool> loading(d->loading, true);
        if (!load(path))
            return false;
    }
    d->undoStack->clear();
    setModified(false);
    return true;
}

bool VyDocument::load(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        setErrorMessage(i18n("The file cannot be read: %1", file.errorString()));
        return false;
    }
    if (!file.peek(2).startsWith("PK"))
        return loadPlainXml(file);

    const std::unique_ptr<VyStore> store(VyStore::createStore(&file, VyStore::Read));
    if (store->bad()) {
        setErrorMessage(store->errorString());
        return false;
    }
    if (!(store->hasFile("content.xml") ? loadOdfPackage(store.get()) : loadNativePackage(store.get())))
        return false;
    return completeLoading(store.get());
}

bool VyDocument::loadOdfPackage(VyStore *store)
{
    if (isEncryptedPackage(*store)) {
        setErrorMessage(i18n("The file is protected by a password."));
        return false;
    }
    QString message;
    VyXmlDocument meta;
    if (store->hasFile("meta.xml") && VyOdfReadStore::loadAndParse(store, "meta.xml", meta, message))
        d->info.loadOdf(meta);

    VyOdfReadStore odfStore(store);
    if (!odfStore.loadAndParse(message)) {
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
    const bool whole = store->close();
    return parsed && whole && loadXML(document, store);
}

bool VyDocument::loadPlainXml(QIODevice &file)
{
    VyXmlDocument document;
    return parse(document, &file) && loadXML(document, nullptr) && completeLoading(nullptr);
}

bool VyDocument::parse(VyXmlDocument &document, QIODevice *device)
{
    QString message;
    int line = 0;
    int column = 0;
    // Without namespaces: native documents never declared the prefixes they use.
    if (document.setContent(device, false, &message, &line, &column))
        return true;
    setErrorMessage(i18n("The file cannot be read: line %1, column %2: %3", line, column, message));
    return false;
}

// ---- Saving

bool VyDocument::saveNativeFormat(const QString &path)
{
    d->errorMessage.clear();
    finishEditing();
    const bool saved = save(path);
    setModified(!saved);
    if (saved && path == d->url.toLocalFile()) // in a copy elsewhere the changes are not yet safe
        d->autosaveFile.removeWritten();
    return saved;
}

bool VyDocument::save(const QString &path)
{
    const QScopedValueRollback<bool> saving(d->saving, true);
    const QByteArray type = d->outputType.isEmpty() ? d->nativeType : d->outputType;
    if (d->specialFlag != 0) {
        setErrorMessage(i18n("Documents cannot be saved with a password."));
        return false;
    }

    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write, type));
    bool saved = !store->bad() && (isOdfType(type) ? saveOdfPackage(store.get(), type) : saveNativePackage(store.get()));
    if (saved && d->keepBackup && !d->autosaving && QFileInfo::exists(path))
        KBackup::simpleBackupFile(path);
    saved = saved && store->finalize();
    if (!saved && d->errorMessage.isEmpty()) {
        const QString reason = store->errorString();
        setErrorMessage(reason.isEmpty() ? i18n("The file cannot be written. Is the disk full?") : reason);
    }
    return saved;
}

bool VyDocument::saveOdfPackage(VyStore *store, const QByteArray &type)
{
    VyOdfWriteStore odfStore(store);
    VyXmlWriter *manifest = odfStore.manifestWriter(type);
    VyEmbeddedDocumentSaver embeddedSaver;
    SavingContext context{odfStore, embeddedSaver};
    return manifest && saveOdf(context) && d->info.saveOdf(store, manifest) && completeSaving(store)
        && odfStore.closeManifestWriter();
}

bool VyDocument::saveNativePackage(VyStore *store)
{
    const QByteArray text = saveXMLText();
    return !text.isEmpty() && store->addDataToFile(text, nativeEntry) && completeSaving(store);
}

// ---- Saving by itself, and what remains of a program that died

void VyDocument::setAutoSave(int seconds)
{
    d->offersAutosaved = seconds > 0;
    if (seconds > 0)
        d->autosaveTimer.start(seconds * 1000);
    else
        d->autosaveTimer.stop();
    claimAutosaveFile();
}

/// Documents without a file get their place when there is something to save.
void VyDocument::claimAutosaveFile()
{
    if (!d->autosaveTimer.isActive() || !d->url.isLocalFile()) {
        d->autosaveFile.release();
        return;
    }
    const QString file = AutosaveFile::besideDocument(d->url.toLocalFile());
    if (!d->autosaveFile.claim(file) && !AutosaveFile::belongsToLivingProgram(file))
        d->autosaveFile.claim(AutosaveFile::withoutDocument(objectName())); // nothing can be written beside it
}

void VyDocument::autosave()
{
    if (!d->modified || !d->readWrite || d->loading || d->saving)
        return;
    if (d->url.isEmpty() && d->autosaveFile.path().isEmpty())
        d->autosaveFile.claim(AutosaveFile::withoutDocument(objectName()));
    const QString file = d->autosaveFile.path();
    if (file.isEmpty())
        return; // another program has the document open, too, and keeps its changes there

    const QScopedValueRollback<bool> autosaving(d->autosaving, true);
    if (save(file))
        d->autosaveFile.setWritten(file);
    else
        Q_EMIT statusMessage(i18n("The document could not be saved automatically: %1", d->errorMessage), 10000);
}

bool VyDocument::openAutosaved(const QString &path)
{
    d->errorMessage.clear();
    const QFileInfo autosaved(AutosaveFile::besideDocument(path));
    if (!d->offersAutosaved || !autosaved.exists() || autosaved.lastModified() <= QFileInfo(path).lastModified())
        return false;
    if (autosaved.filePath() != d->autosaveFile.path() && AutosaveFile::belongsToLivingProgram(autosaved.filePath()))
        return false;

    VyAsk::Question question{VyAsk::YesNo};
    question.text = i18n("There are unsaved changes to %1 from a session that ended suddenly. Do you want to open them?",
                         QFileInfo(path).fileName());
    question.unattended = VyAsk::No;
    return VyAsk::ask(question).button == VyAsk::Yes && recover(autosaved.filePath());
}

QStringList VyDocument::lostDocuments()
{
    return AutosaveFile::lost();
}

bool VyDocument::openLostDocument(const QString &autosaved)
{
    d->errorMessage.clear();
    return d->autosaveFile.claim(autosaved) && recover(autosaved);
}

bool VyDocument::recover(const QString &autosaved)
{
    {
        const QScopedValueRollback<bool> loading(d->loading, true);
        if (!load(autosaved))
            return false;
    }
    d->undoStack->clear();
    setModified();
    d->autosaveFile.setWritten(autosaved);
    return true;
}

int VyDocument::defaultAutoSave()
{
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

void VyDocument::setOutputMimeType(const QByteArray &type, int specialFlag)
{
    d->outputType = type;
    d->specialFlag = specialFlag;
}

VyUndoStack *VyDocument::undoStack() const
{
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
    return types.value(tagName, i18n("an unknown kind of document"));
}

QDomDocument VyDocument::createDomDocument(const QString &application, const QString &rootTag, const QString &version)
{
    // The type is only a label for those who look into the file; nothing ever fetches it.
    const QDomDocumentType type = QDomImplementation().createDocumentType(
        rootTag, QString("-//ORVANTA//DTD %1 %2//EN").arg(application, version), QString());
    QDomDocument document(type);
    document.appendChild(document.createElement(rootTag));
    return document;
}
