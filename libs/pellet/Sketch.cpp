// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDeferredShapeFactoryBase.h"
#include "VyMarkupShape.h"

#include <KPluginFactory>

/// Makes shapes that only their identifier tells from others.
class Sketch : public VyDeferredShapeFactoryBase
{
    Q_OBJECT
public:
    // Plugin registration needs this pair of parameters, though the list goes unused.
    Sketch(QObject *parent, const QVariantList &)
        : VyDeferredShapeFactoryBase(parent)
    {
    }

    QString deferredTypeId() const override { return "sketch"; }
    VyShape *createShape(VyDocumentResourceManager *) const override
    {
        auto *shape = new VyMarkupShape;
        // The class is shared, so the identifier has to be set on each new shape.
        shape->setShapeId("SketchShape");
        return shape;
    }
};

// The macro and Sketch both need moc's output, hence the include below.
K_PLUGIN_FACTORY_WITH_JSON(SketchFactory, "sketch.json", registerPlugin<Sketch>();)
#include "Sketch.moc"
