// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <QByteArray>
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
    virtual bool isLocked(const VyShape *shape) const; ///< Nobody can take it: clicks go through it.
    virtual VyDocumentResourceManager *resourceManager() const = 0;
    /// A drawing with only these shapes, for another document or for other places in this one; empty if there can be none.
    virtual QByteArray packageOf(const QList<VyShape *> &shapes, bool isForElsewhere = true) const;
};
