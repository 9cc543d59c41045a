// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <KParts/ReadWritePart>

class QGraphicsItem;
class VyComponentData;
class VyDocument;
class VyMainWindow;
class VyView;

/**
 * Brings a document and its file together and makes the views that show it.
 *
 * It owns document, views and canvas items, and lets the document go last:
 * dying views still hand over what is being typed.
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
    /// Under this type `VyComponentData` finds the templates.
    void setTemplateType(const QString &resourceType);
    QString templateType() const;

    /// In the order in which they were added.
    QList<VyView *> views() const;
    VyView *createView(QWidget *parent);

    void setReadWrite(bool readWrite = true) override;
    bool queryClose() override;
    bool openUrl(const QUrl &url) override;

protected:
    /// Opens the file as a new document without a name.
    virtual void openTemplate(const QUrl &url);
    bool saveFile() override;

public:
    virtual void addView(VyView *view);

protected:
    virtual VyView *createViewInstance(QWidget *parent) = 0;

public:
    virtual QGraphicsItem *createCanvasItem();
    /// Without `alwaysShow` only if the user wants to see it.
    virtual void showStartUpWidget(VyMainWindow *window, bool alwaysShow = false);

private:
    struct Private;
    std::unique_ptr<Private> d;
};
