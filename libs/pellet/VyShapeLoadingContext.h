// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <memory>
#include <QString>
#include <QVector>

class VyDocumentResourceManager;
class VyOdfLoadingContext;
class VySharedLoadingData;

/// What shapes need to read themselves from an OpenDocument package.
class PELLET_EXPORT VyShapeLoadingContext
{
public:
    /// The manager may be null.
    VyShapeLoadingContext(VyOdfLoadingContext &context, VyDocumentResourceManager *documentResources);
    ~VyShapeLoadingContext();

    VyOdfLoadingContext &odfLoadingContext();
    VyDocumentResourceManager *documentResourceManager() const;

    /// The document writes its common styles back itself, and its shapes go on to call them by their names.
    void setCommonStylesStay(bool stay);
    bool commonStylesStay() const;

    void addSharedData(const QString &id, VySharedLoadingData *data); ///< Owned.
    VySharedLoadingData *sharedData(const QString &id) const;

    /// An attribute that every shape keeps, since it belongs to the place where the shape stands.
    struct AdditionalAttribute {
        QString ns, localName, qualifiedName;
    };
    static void addAdditionalAttributeData(const AdditionalAttribute &attribute); ///< For the whole process.
    static QVector<AdditionalAttribute> additionalAttributeData();

private:
    struct Private;
    std::unique_ptr<Private> d;
};
