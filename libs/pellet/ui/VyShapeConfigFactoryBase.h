// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <QString>

class VyShape;
class VyShapeConfigWidgetBase;

/// Makes a page that sets up shapes.
class PELLETUI_EXPORT VyShapeConfigFactoryBase
{
public:
    /// Also leaves the option panels of all kinds of shapes.
    virtual ~VyShapeConfigFactoryBase();

    virtual VyShapeConfigWidgetBase *createPage(VyShape *shape) = 0; ///< Belongs to the caller.
    virtual QString pageName() const = 0;
    virtual int pageOrder() const = 0;
    virtual bool showForShapeType(const QString &shapeId) const = 0;
};
