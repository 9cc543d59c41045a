// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartShape.h"

#include <KLocalizedString>
#include <KPluginFactory>
#include <VyOdfLoadingContext.h>
#include <VyShapeFactoryBase.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeRegistry.h>
#include <VyXml.h>
#include <VyXmlNS.h>

/// Takes the frames that hold a chart document.
class ChartShapeFactory : public VyShapeFactoryBase
{
    Q_OBJECT
public:
    ChartShapeFactory()
        : VyShapeFactoryBase(ChartShape::Id, i18n("Chart"))
    {
        setToolTip(i18n("A chart of cells"));
        setIconName("office-chart-bar");
        setXmlElements({{VyXmlNS::draw, {"frame"}}});
        setLoadingPriority(1);
    }

    bool supports(const VyXmlElement &frame, VyShapeLoadingContext &context) const override
    {
        const VyXmlElement object = VyXml::namedItemNS(frame, VyXmlNS::draw, "object");
        const QString path = object.attributeNS(VyXmlNS::xlink, "href");
        return !path.isEmpty() && context.odfLoadingContext().mimeTypeForPath(path) == "application/vnd.oasis.opendocument.chart";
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
