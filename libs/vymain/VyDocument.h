// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"
#include "VyOdfDocument.h"

#include <memory>
#include <QObject>
#include <VyUndoStack.h>

class QDomDocument;
class QIODevice;
class QPainter;
class QRect;
class QUrl;
class VyDocumentInfo;
class VyPart;
class VyProgressUpdater;
class VyStore;
class VyUndoCommand;
class VyUnit;
class VyXmlDocument;
class VyXmlWriter;

/**
 * A document without part, view or window.
 *
 * It reads and writes its file, owns its undo stack, and is modified as long as
 * that stack is away from its clean point.
 */
class VYMAIN_EXPORT VyDocument : public QObject, public VyOdfDocument
{
    Q_OBJECT
public:
    /// The part may be null; the stack passes into the document's hands.
    explicit VyDocument(VyPart *part, VyUndoStack *undoStack = new VyUndoStack);
    ~VyDocument() override;

    virtual void setReadWrite(bool readWrite = true);
    virtual int supportedSpecialFormats() const; ///< 2: can be saved with a password.
    virtual void paintContent(QPainter &painter, const QRect &rect);
    virtual bool loadXML(const VyXmlDocument &document, VyStore *store);
    virtual QDomDocument saveXML();
    virtual QByteArray saveXMLText(); ///< The same as text, or nothing. Large documents can write it without a tree.

public Q_SLOTS:
    virtual void initEmpty();
    /// Runs the command before it returns; the undo stack keeps it.
    void addCommand(VyUndoCommand *command);
    void setModified(bool modified = true);

public:
    virtual bool completeLoading(VyStore *store);
    virtual bool completeSaving(VyStore *store);
    /// Takes over what is still being typed; called before the document is saved or asked whether it has changed.
    virtual void finishEditing();
    /// The same before undo and redo: these would take back what other windows enter now, so people go on typing there.
    virtual void finishEditingHere();

    /// False leaves the reason in `errorMessage`; such a document must not be shown.
    bool openFile(const QString &path);
    bool openUrl(const QUrl &url);
    /// Offers newer changes of a program that died. False without an error message: open the file itself.
    bool openAutosaved(const QString &path);
    /// Autosaved documents of this application that had no file yet and whose program died.
    static QStringList lostDocuments();
    /// Opens one of them as what it was: a changed document without a file.
    bool openLostDocument(const QString &autosaved);
    /// Whatever goes wrong, the old file stays and the changes count as not yet saved.
    bool saveNativeFormat(const QString &path);

    bool isLoading() const;
    void setLoading(bool loading);
    bool isModified() const;

    QUrl url() const;
    void setUrl(const QUrl &url);
    void resetUrl();
    QString errorMessage() const;
    void setErrorMessage(const QString &message);
    VyUnit unit() const;
    void setUnit(const VyUnit &unit);
    void saveUnitOdf(VyXmlWriter &settings) const;

    QByteArray nativeMimeType() const;
    void setNativeMimeType(const QByteArray &type);
    void setOutputMimeType(const QByteArray &type);

    /// What opened the file closes all that is made of it; empty for a document that everybody may read.
    QString password() const;
    void setPassword(const QString &password);

    VyUndoStack *undoStack() const;
    void beginMacro(const QString &text);
    void endMacro();

    VyDocumentInfo *documentInfo() const; ///< Never null.
    VyPart *documentPart() const; ///< May be null.
    VyProgressUpdater *progressUpdater() const; ///< May be null.
    void setProgressUpdater(VyProgressUpdater *updater);

    /// 0 turns it off; then `openFile` offers nothing of a program that died either.
    void setAutoSave(int seconds);
    static int defaultAutoSave();
    bool isAutosaving() const;
    void setBackupFile(bool keep);

    /// "a text document" for "text".
    static QString tagNameToDocumentType(const QString &tagName);
    static QDomDocument createDomDocument(const QString &application, const QString &rootTag, const QString &version);

Q_SIGNALS:
    void modified(bool modified);
    void statusMessage(const QString &message, int timeout);

private:
    bool load(const QString &path, const QString &name);
    bool loadOdfPackage(VyStore *store);
    bool loadNativePackage(VyStore *store);
    bool loadPlainXml(QIODevice &file);
    bool parse(VyXmlDocument &document, QIODevice *device);
    bool save(const QString &path);
    bool saveAside(const QString &path);
    QByteArray typeToWrite() const;
    bool fill(VyStore &store);
    bool failedToSave(const QString &reason);
    bool saveOdfPackage(VyStore *store, const QByteArray &type);
    bool saveThumbnail(VyStore *store, VyXmlWriter *manifest);
    bool saveNativePackage(VyStore *store);
    bool recover(const QString &autosaved, const QString &name);
    void claimAutosaveFile();
    void autosave();

    struct Private;
    std::unique_ptr<Private> d;
};
