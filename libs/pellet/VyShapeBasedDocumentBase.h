// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <QList>

class VyDocumentResourceManager;
class VyShape;
class VyUndoCommand;

/// A document that shapes can be put into.
class PELLET_EXPORT VyShapeBasedDocumentBase
{
public:
    virtual ~VyShapeBasedDocumentBase();
    virtual void addShape(VyShape *shape) = 0;
    virtual void removeShape(VyShape *shape) = 0;
    virtual void shapesRemoved(const QList<VyShape *> &shapes, VyUndoCommand *command);
    virtual bool canChangeShapes() const; ///< True here.
    virtual VyDocumentResourceManager *resourceManager() const = 0;
};
