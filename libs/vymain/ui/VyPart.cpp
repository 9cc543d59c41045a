// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPart.h"

#include "StartUpWidget.h"
#include "VyMainWindow.h"
#include "VyView.h"

#include <KConfigGroup>
#include <KLocalizedString>
#include <LargePages.h>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QMimeDatabase>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyDocument.h>
#include <VyDocumentInfo.h>
#include <VyFilterManager.h>
#include <VyProgressUpdater.h>
#include <VyUpdater.h>

namespace
{
/// A file as it was when it was last read or written here.
struct KnownFile {
    QString path;
    QDateTime changed;
    qint64 size = 0;

    KnownFile() = default;
    explicit KnownFile(const QString &file)
        : path(file)
        , changed(QFileInfo(file).lastModified())
        , size(QFileInfo(file).size())
    {
    }

    // A file that has gone does not count as changed, since there is nothing that saving could
    // overwrite. The size is compared as well, for changes that leave the time as it was.
    bool hasChanged() const
    {
        const QFileInfo now(path);
        return now.exists() && (now.lastModified() != changed || now.size() != size);
    }
};

// "USER_CANCELED" is no text for people but the mark for something the user has stopped, and he
// needs no message about that.
void tellError(const QString &message)
{
    if (message != "USER_CANCELED")
        VyAsk::tell(VyAsk::Error, message);
}

// False if no password came, and then nothing may be saved. An empty one confirmed with Ok gets an
// explanation; whoever cancels knows why.
bool askForNewPassword(const QString &name, QString &password)
{
    VyAsk::Question question{VyAsk::NewPassword};
    question.caption = i18n("Save With Password");
    question.text = i18n("Only with this password can %1 be opened. Nobody can help whoever forgets it.", name);
    const VyAsk::Answer answer = VyAsk::ask(question);
    password = answer.text;
    if (answer.button == VyAsk::Ok && password.isEmpty())
        tellError(i18n("%1 was not saved: an empty password protects nothing.", name));
    return !password.isEmpty();
}

// A file that doesn't exist yet counts as replaceable. Whether its folder can be written to shows
// only on saving.
bool isReplaceable(const QFileInfo &file)
{
    return !file.exists() || file.isWritable();
}

// Goes by the name alone, without reading the file, and only by the first type found for it.
bool isTemplate(const QString &path)
{
    const QList<QByteArray> types = VyFilterManager::typesOfName(path);
    return !types.isEmpty() && types.first().endsWith("-template");
}
}

struct VyPart::Private {
    VyComponentData component;
    QString templateType;
    std::unique_ptr<VyDocument> document;
    QList<VyView *> views;
    // State of the file at the last successful openUrl() or saveFile(), for isFileChanged().
    KnownFile file;
    bool isForeign = false; // the file holds another type than the one that is written here
    // Set by read() when it knows more than the document does; ended() prefers it to the
    // document's own message.
    QString errorMessage;
    // Result of the last opening, for openAsTemplate().
    bool isOpened = false;
};

VyPart::VyPart(QObject *parent)
    : KParts::ReadWritePart(parent)
    , d(new Private)
{
}

VyPart::~VyPart()
{
    // Works on a copy, because a view that goes away may take itself out of d->views through
    // addView()'s connection. The views go before the document they show.
    qDeleteAll(QList<VyView *>(d->views));
    d->document.reset();
    returnFreeMemory(); // other windows may stay open for long
}

VyDocument *VyPart::document() const
{
    return d->document.get();
}

// Takes ownership and deletes a document set before. From here on the part's modified state
// follows that of the document.
void VyPart::setDocument(VyDocument *document)
{
    d->document.reset(document);
    document->setAutoSave(VyDocument::defaultAutoSave());
    connect(document, &VyDocument::modified, this, QOverload<bool>::of(&VyPart::setModified));
}

void VyPart::setComponent(const VyComponentData &component)
{
    d->component = component;
    setComponentName(component.aboutData().componentName(), component.aboutData().displayName());
}

VyComponentData VyPart::component() const
{
    return d->component;
}

void VyPart::setTemplateType(const QString &resourceType)
{
    d->templateType = resourceType;
}

QString VyPart::templateType() const
{
    return d->templateType;
}

// ---- Views

QList<VyView *> VyPart::views() const
{
    return d->views;
}

// The view is told at once whether it may edit, because it was not there when setReadWrite() went
// through the others.
VyView *VyPart::createView(QWidget *parent)
{
    VyView *view = createViewInstance(parent);
    addView(view);
    view->updateReadWrite(isReadWrite());
    return view;
}

void VyPart::addView(VyView *view)
{
    d->views.append(view);
    // Keeps views() free of views that are no longer valid, whoever deletes them.
    connect(view, &VyView::invalidated, this, [this, view] { d->views.removeOne(view); });
}

QGraphicsItem *VyPart::createCanvasItem()
{
    return nullptr;
}

// Needs a document, so setDocument() comes first. The views are told last, when part and document
// agree already.
void VyPart::setReadWrite(bool readWrite)
{
    KParts::ReadWritePart::setReadWrite(readWrite);
    d->document->setReadWrite(readWrite);
    for (VyView *view : qAsConst(d->views))
        view->updateReadWrite(readWrite);
}

void VyPart::showStartUpWidget(VyMainWindow *window, bool alwaysShow)
{
    StartUpWidget::show(this, window, alwaysShow);
}

// ---- Opening

bool VyPart::openUrl(const QUrl &url)
{
    // Must come before closeUrl(): a template begins a new document and never becomes the file
    // that saving writes to.
    if (url.isLocalFile() && isTemplate(url.toLocalFile()))
        return openAsTemplate(url);
    if (!closeUrl())
        return false;

    setUrl(url);
    setLocalFilePath(url.toLocalFile());
    d->document->setUrl(url);
    Q_EMIT started(nullptr);
    // Taken before reading. If the file is replaced meanwhile, the older state is kept, and the
    // file counts as changed; taken afterwards, the change would go unnoticed.
    const KnownFile file(localFilePath()); // somebody may replace it while it is read
    const bool opened = url.isLocalFile() ? read(url.toLocalFile(), [&] { return d->document->openUrl(url); })
                                          : d->document->openUrl(url);
    if (opened) {
        d->file = file;
    } else {
        // The part must not keep the name of a file it doesn't show, or a later save would write
        // there.
        setUrl(QUrl());
        setLocalFilePath(QString());
        d->document->resetUrl();
    }
    return ended(opened);
}

bool VyPart::openAsTemplate(const QUrl &url)
{
    // openTemplate() returns nothing, so the result comes back through ended(). Clearing it first
    // keeps the result of an earlier opening from being taken for this one.
    d->isOpened = false;
    openTemplate(url);
    return d->isOpened;
}

// Sets no URL, so a new document stays "Untitled" and the first save asks for a name.
void VyPart::openTemplate(const QUrl &url)
{
    const QString path = url.toLocalFile();
    Q_EMIT started(nullptr);
    ended(read(path, [&] { return d->document->openFile(path); }));
}

bool VyPart::openLostDocument(const QString &autosaved)
{
    return ended(d->document->openLostDocument(autosaved));
}

/// Tells those who wait for it how opening went.
bool VyPart::ended(bool opened)
{
    d->isOpened = opened;
    if (opened) {
        Q_EMIT completed();
        return true;
    }
    QString message = d->errorMessage.isEmpty() ? d->document->errorMessage() : d->errorMessage;
    if (message.isEmpty())
        message = i18n("The file holds no document that this program can read.");
    Q_EMIT canceled(message == "USER_CANCELED" ? QString() : message);
    return false;
}

QString VyPart::adviceFor(const QMimeType &) const
{
    return QString();
}

/// Reads files of other types through a filter, and what no filter knows like one of our own.
bool VyPart::read(const QString &path, const std::function<bool()> &readNative)
{
    // A message from an earlier attempt would otherwise hide the document's own in ended().
    d->errorMessage.clear();
    const QList<QByteArray> types = VyFilterManager::typesOfFile(path);
    if (types.contains(d->document->nativeMimeType()))
        return readNative();
    if (d->document->openAutosaved(path))
        return true;
    // Without a message there was just nothing to open there, and the filters get their turn. With
    // one, the attempt has failed for good.
    if (!d->document->errorMessage().isEmpty())
        return false;

    VyFilterManager manager;
    if (VyProgressUpdater *progress = d->document->progressUpdater()) {
        // The connection ends with the updater or the manager, whichever goes first.
        const QPointer<VyUpdater> updater = progress->startSubtask();
        connect(&manager, &VyFilterManager::progress, updater, &VyUpdater::setProgress);
    }
    const VyFilter::ConversionStatus status = manager.importInto(d->document.get(), path);
    // No filter wants the file, perhaps only because its type was not recognised, so our own
    // reader tries it before anything is reported.
    if (status == VyFilter::StatusNotHandled) {
        if (readNative())
            return true;
        const QMimeType type = QMimeDatabase().mimeTypeForName(types.value(0));
        // Only a type that says something is named to the user. Archives and XML are mere
        // wrappings that our own files may have as well, so there the document's message is used
        // instead.
        if (type.isValid() && !type.inherits("application/zip") && !type.inherits("application/xml"))
            d->errorMessage = (i18n("This program cannot open files of the type \"%1\".", VyFilterManager::nameOfType(type)) + ' ' + adviceFor(type)).trimmed();
        return false;
    }
    if (status != VyFilter::StatusOk) {
        d->errorMessage = manager.errorMessage();
        return false;
    }
    if (!manager.losses().isEmpty())
        VyAsk::tell(VyAsk::Notice, manager.losses().join('\n'));
    // Makes saveDocument() ask for a name, so that the original is not overwritten with our type.
    d->isForeign = true;
    // Filling the document is not something the user did: he must not be able to undo it, nor be
    // asked to save it on closing.
    d->document->undoStack()->clear();
    d->document->setModified(false);
    return true;
}

// ---- Saving

QString VyPart::documentName() const
{
    return url().isEmpty() ? i18n("Untitled") : url().fileName();
}

// Compares the paths first. While saving under another name the local path is already the new one,
// and what is known of the old file says nothing about it.
bool VyPart::isFileChanged() const
{
    return localFilePath() == d->file.path && d->file.hasChanged();
}

/// Only what holds our own type may be replaced by it: a workbook named "budget.xls" opens nowhere.
bool VyPart::canWriteTo(const QString &path) const
{
    const QList<QByteArray> types = VyFilterManager::typesOfName(path);
    // A name that belongs to no known type may be used, such as one without a suffix.
    return types.isEmpty() || types.contains(d->document->nativeMimeType());
}

bool VyPart::saveDocument()
{
    const QFileInfo file(localFilePath());
    // Without a URL, with a file of another type or with a name of another type there is nothing
    // that may be overwritten, so the user chooses a new name.
    if (url().isEmpty() || d->isForeign || !canWriteTo(file.filePath()))
        return saveDocumentAs();
    if (isReplaceable(file))
        return save();
    VyAsk::Question notice{VyAsk::Information};
    notice.text = i18n("%1 is write-protected. Please choose another name or folder for your version.", file.fileName());
    return VyAsk::ask(notice).button == VyAsk::Ok && saveDocumentAs();
}

bool VyPart::saveDocumentAs()
{
    const QString type = d->document->nativeMimeType();
    const QString suffix = QMimeDatabase().mimeTypeForName(type).preferredSuffix();
    const QFileInfo present(url().isEmpty() ? documentName() : localFilePath());
    VyAsk::Question question{VyAsk::SaveFile};
    question.caption = i18n("Save Document As");
    question.mimeTypes = QStringList{type};
    // If the name is not fit for our type or lacks a suffix, it gets ours. With the suffix "odg",
    // "Untitled" becomes "Untitled.odg" and "plan.v2.xls" becomes "plan.v2.odg", as only the last
    // suffix is replaced.
    const bool hasOurName = canWriteTo(present.filePath()) && !present.suffix().isEmpty();
    const QString name = hasOurName || suffix.isEmpty() ? present.fileName() : present.completeBaseName() + '.' + suffix;
    // A name alone is proposed in the user's own folder.
    question.preset = url().isEmpty() || !isReplaceable(present) ? name : present.dir().filePath(name);
    question.offersPassword = d->document->supportedSpecialFormats() & 2;
    question.withPassword = !d->document->password().isEmpty();
    const VyAsk::Answer answer = VyAsk::ask(question);
    if (answer.text.isEmpty())
        return false;

    const QUrl target = QUrl::fromLocalFile(answer.text);
    // Kept because the new password has to be set before saving, and saving may fail.
    const QString before = d->document->password();
    QString password;
    if (answer.withPassword && !askForNewPassword(target.fileName(), password))
        return false;
    // If the user asked for no password, this one is empty and takes away the one the document
    // had.
    d->document->setPassword(password);
    if (saveAs(target))
        return true;
    // The file on disk still has the former password, so the document has to go on with it.
    d->document->setPassword(before);
    Q_EMIT urlChanged(url()); // meanwhile the windows have seen the other name
    return false;
}

// KParts calls this from save() and saveAs() with url() and localFilePath() already set to the
// target. False leaves the known file, the foreign mark and the document's URL as they were.
bool VyPart::saveFile()
{
    const QString path = localFilePath();
    // The name may also come from a caller of saveAs() that never went through saveDocumentAs().
    if (!canWriteTo(path)) {
        const QMimeType type = QMimeDatabase().mimeTypeForName(d->document->nativeMimeType());
        tellError(i18n("%1 was not saved: its name belongs to another type of file. This program writes the type \"%2\" (*.%3).",
                       QFileInfo(path).fileName(), VyFilterManager::nameOfType(type), type.preferredSuffix()));
        return false;
    }
    if (isFileChanged()) {
        VyAsk::Question question{VyAsk::ContinueCancel};
        question.text = i18n("%1 has been changed by somebody else since you opened it. Do you want to replace it by your version?",
                             QFileInfo(path).fileName());
        question.okText = i18n("Replace");
        question.dangerous = true;
        if (VyAsk::ask(question).button != VyAsk::Continue)
            return false;
    }

    const KConfigGroup author = VyComponentData().config()->group("Author");
    // Without a creator the document keeps the author it has. With one, all three entries are
    // replaced, and a missing one becomes empty.
    if (!author.readEntry("creator", QString()).isEmpty()) {
        for (const char *key : {"creator", "email", "company"})
            d->document->documentInfo()->setAuthorInfo(key, author.readEntry(key, QString()));
    }
    // The document needs the new URL while it writes and gets the old one back if that fails.
    const QUrl before = d->document->url();
    d->document->setUrl(url());
    if (d->document->saveNativeFormat(path)) {
        // Our own writing changes time and size too. Without this the next save would blame
        // somebody else for it.
        d->file = KnownFile(path);
        d->isForeign = false;
        return true;
    }
    d->document->setUrl(before);
    // Has to be checked here, since tellError() knows the mark only when it stands alone, not
    // inside a sentence.
    if (d->document->errorMessage() != "USER_CANCELED")
        tellError(i18n("%1 was not saved. %2", QFileInfo(path).fileName(), d->document->errorMessage()));
    return false;
}

bool VyPart::queryClose()
{
    // Comes first, so that isModified() is asked about the finished edit.
    d->document->finishEditing();
    if (!isReadWrite() || !d->document->isModified())
        return true;

    VyAsk::Question question{VyAsk::YesNoCancel};
    question.text = i18n("Do you want to save the changes to %1?", documentName());
    question.caption = i18n("Close Document");
    question.okText = i18n("Save");
    question.noText = i18n("Discard");
    const VyAsk::Button answer = VyAsk::ask(question).button;
    // Yes allows closing only if saving worked: a failed save or a cancelled file dialog keeps the
    // document open, as Cancel does.
    return answer == VyAsk::No || (answer == VyAsk::Yes && saveDocument());
}
