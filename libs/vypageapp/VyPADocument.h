// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vypageapp_export.h"

#include <VyDocument.h>
#include <VyShapeBasedDocumentBase.h>

#include <functional>

class VyOdfStylesReader;
class VyPAPage;
class VyShapeSavingContext;
class VySharedContent;
class VyXmlDocument;

/// A document of pages with shapes. Whatever nobody here understands is written back as it was read.
class VYPAGEAPP_EXPORT VyPADocument : public VyDocument, public VyShapeBasedDocumentBase
{
    Q_OBJECT
public:
    explicit VyPADocument(VyPart *part);
    ~VyPADocument() override;

    virtual QString bodyElementName(bool withNamespace) const = 0;
    virtual int documentKind() const = 0; ///< A `VyOdf::DocumentType`.

    QList<VyPAPage *> pages() const;
    VyPAPage *pageOf(const VyShape *shape) const; ///< Null if it stands on none.
    /// The shapes of a page that people see, the undermost first.
    QList<VyShape *> visibleShapes(const VyPAPage *page, bool onPaper = false) const;

    void addShape(VyShape *shape) override; ///< On the first page, if it stands on none.
    void removeShape(VyShape *shape) override;
    bool canChangeShapes() const override;
    bool isLocked(const VyShape *shape) const override;
    VyDocumentResourceManager *resourceManager() const override;

    void setReadWrite(bool readWrite = true) override;
    void finishEditing() override;
    void paintContent(QPainter &painter, const QRect &rect) override; ///< The first page.
    void initEmpty() override;
    bool loadOdf(VyOdfReadStore &odfStore) override;
    bool saveOdf(SavingContext &context) override;
    QByteArray packageOf(const QList<VyShape *> &shapes, bool isForElsewhere = true) const override; ///< They stand on one page.

Q_SIGNALS:
    void shapeAdded(VyShape *shape);
    void shapeRemoved(VyShape *shape);
    void replaceActivePage(VyPAPage *page, VyPAPage *newPage);

private:
    QList<VySharedContent *> sharedContents() const;
    void saveBody(VyShapeSavingContext &context) const;
    bool saveDrawing(SavingContext &context, const std::function<void(VyShapeSavingContext &)> &savePages) const;
    bool load(const VyXmlDocument &content, const VyXmlDocument &styles, VyOdfStylesReader &reader, VyStore *store);

    struct Private;
    std::unique_ptr<Private> d;
};
