// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QSizeF>
#include <VyDocument.h>
#include <VyDocumentResourceManager.h>
#include <VyShape.h>
#include <VyShapeBasedDocumentBase.h>

// Joins a document that can be loaded and saved with the interface through which shapes come and
// go, and announces both so that canvases can follow.
class VyShapeContainer;

/// One page of shapes: the least document that has everything a window deals with.
class DrawingDocument : public VyDocument, public VyShapeBasedDocumentBase
{
    Q_OBJECT
public:
    explicit DrawingDocument(VyPart *part);
    ~DrawingDocument() override;

    static QSizeF pageSize(); ///< In points.
    QList<VyShape *> shapes() const;

    void addShape(VyShape *shape) override;
    void removeShape(VyShape *shape) override;
    VyDocumentResourceManager *resourceManager() const override;

    void initEmpty() override;
    bool loadOdf(VyOdfReadStore &odfStore) override;
    bool saveOdf(SavingContext &context) override;

Q_SIGNALS:
    void shapeAdded(VyShape *shape);
    // The shape has left the page but isn't deleted by the document, so receivers can still use
    // the pointer to forget it.
    void shapeRemoved(VyShape *shape);

private:
    std::unique_ptr<VyDocumentResourceManager> m_resources;
    // Declared after the resources and thus destroyed before them.
    std::unique_ptr<VyShapeContainer> m_page;
};
