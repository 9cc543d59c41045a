// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"
#include "VyGenericRegistry.h"

#include <QObject>

class VyShape;
class VyShapeFactoryBase;
class VyShapeLoadingContext;
class VyXmlElement;

/// All kinds of shapes; those that come as plug-ins are there from the start.
class PELLET_EXPORT VyShapeRegistry : public QObject, public VyGenericRegistry<VyShapeFactoryBase *>
{
    Q_OBJECT
public:
    static VyShapeRegistry *instance();
    ~VyShapeRegistry() override;

    void add(VyShapeFactoryBase *factory); ///< Owned.

    /// A drawing that no factory takes becomes a `VyMarkupShape`; null for anything that is no drawing.
    VyShape *createShapeFromOdf(const VyXmlElement &element, VyShapeLoadingContext &context) const;

private:
    VyShapeRegistry();
    void loadPlugins();
};
