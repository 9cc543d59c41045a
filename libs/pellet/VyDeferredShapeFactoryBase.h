// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <QObject>

class VyDocumentResourceManager;
class VyShape;

/// The part of a shape factory that lies in a library of its own, loaded with the first shape.
class PELLET_EXPORT VyDeferredShapeFactoryBase : public QObject
{
    Q_OBJECT
public:
    explicit VyDeferredShapeFactoryBase(QObject *parent = nullptr);
    ~VyDeferredShapeFactoryBase() override;

    virtual QString deferredTypeId() const = 0;
    virtual VyShape *createShape(VyDocumentResourceManager *documentResources) const = 0;
};
