// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <QObject>

class VyDocumentResourceManager;
class VyShapeSavingContext;
class VyXmlElement;

/**
 * What the shapes of one kind share in a drawing, such as the workbook of its tables, as far as no page holds it.
 *
 * Drawings find it among the children of their resource manager.
 */
class PELLET_EXPORT VySharedContent : public QObject
{
    Q_OBJECT
public:
    explicit VySharedContent(VyDocumentResourceManager *documentResources);
    ~VySharedContent() override;

    virtual bool isInUse() const = 0; ///< Otherwise the drawing has no such shapes.
    /// Elements of this namespace that stand beside the pages are all its own.
    virtual QString elementNamespace() const = 0;
    /// Reads them once all shapes are there.
    virtual void loadOdf(const VyXmlElement &body) = 0;
    virtual void saveOdfBeforePages(VyShapeSavingContext &context) const = 0; ///< Also the styles that the shapes will name.
    virtual void saveOdfBehindPages(VyShapeSavingContext &context) const = 0;
};
