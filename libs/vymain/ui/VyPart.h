// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <functional>
#include <KParts/ReadWritePart>
#include <memory>

class QGraphicsItem;
class QMimeType;
class VyComponentData;
class VyDocument;
class VyMainWindow;
class VyView;

/**
 * Brings a document and its file together and makes the views that show it.
 *
 * Its views die before the document: they still hand over what is being typed.
 * So must its canvas items, which belong to whoever asked for them.
 */
class VYMAINUI_EXPORT VyPart : public KParts::ReadWritePart
{
    Q_OBJECT
public:
    explicit VyPart(QObject *parent = nullptr);
    ~VyPart() override;

    VyDocument *document() const;
    void setDocument(VyDocument *document);
    void setComponent(const VyComponentData &component);
    VyComponentData component() const;
    /// `VyComponentData` finds the templates under this type.
    void setTemplateType(const QString &resourceType);
    QString templateType() const;

    /// In the order in which they were added.
    QList<VyView *> views() const;
    VyView *createView(QWidget *parent);

    void setReadWrite(bool readWrite = true) override;
    bool queryClose() override;
    bool openUrl(const QUrl &url) override;
    /// A new document without a name that begins like this file.
    bool openAsTemplate(const QUrl &url);
    /// Takes up a document that a dead program never saved in a file.
    bool openLostDocument(const QString &autosaved);

    /// Asks for a name if there is none yet, or none of a type that is written here.
    bool saveDocument();
    bool saveDocumentAs();
    /// By somebody else, since it was read or written here.
    bool isFileChanged() const;
    /// What to call the document in captions and questions.
    QString documentName() const;

protected:
    virtual void openTemplate(const QUrl &url);
    bool saveFile() override;

public:
    virtual void addView(VyView *view);

protected:
    virtual VyView *createViewInstance(QWidget *parent) = 0;
    /// A sentence about what people can do with files of a type that they can't open; empty if nothing.
    virtual QString adviceFor(const QMimeType &type) const;

public:
    virtual QGraphicsItem *createCanvasItem();
    /// Without `alwaysShow` only if the user wants to see it.
    virtual void showStartUpWidget(VyMainWindow *window, bool alwaysShow = false);

private:
    bool read(const QString &path, const std::function<bool()> &readNative);
    bool ended(bool opened);
    bool canWriteTo(const QString &path) const;

    struct Private;
    std::unique_ptr<Private> d;
};
