// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartGroup.h"

#include <KPluginFactory>
#include <VyShapeFactoryBase.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeRegistry.h>
#include <VyXmlNS.h>

/// Takes the frames that hold a chart document, and groups with such frames.
class ChartShapeFactory : public VyShapeFactoryBase
{
    Q_OBJECT
public:
    ChartShapeFactory()
        : VyShapeFactoryBase(ChartShape::Id, QString()) // nothing here makes the document of a new chart
    {
        setXmlElements({{VyXmlNS::draw, {"frame", "g"}}});
        setLoadingPriority(1);
    }

    bool supports(const VyXmlElement &element, VyShapeLoadingContext &context) const override
    {
        return !ChartGroup::chartFrames(element, context).isEmpty();
    }

    VyShape *createShapeFromOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override
    {
        if (!element.is(VyXmlNS::draw, "g"))
            return VyShapeFactoryBase::createShapeFromOdf(element, context);
        auto group = std::make_unique<ChartGroup>();
        return group->loadOdf(element, context) ? group.release() : nullptr;
    }

    VyShape *createDefaultShape(VyDocumentResourceManager *documentResources) const override
    {
        return new ChartShape(documentResources);
    }
};

/// Adds the factory when the plug-in is loaded.
class ChartShapePlugin : public QObject
{
    Q_OBJECT
public:
    ChartShapePlugin(QObject *parent, const QVariantList &)
        : QObject(parent)
    {
        VyShapeRegistry::instance()->add(new ChartShapeFactory);
    }
};

K_PLUGIN_FACTORY_WITH_JSON(ChartShapePluginFactory, "chartshape.json", registerPlugin<ChartShapePlugin>();)
#include "ChartShapeFactory.moc"
