// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TableShape.h"
#include "TableTool.h"
#include "TableWorkbook.h"

#include <KLocalizedString>
#include <KPluginFactory>
#include <VyDeferredShapeFactoryBase.h>
#include <VyShapeFactoryBase.h>
#include <VyToolFactoryBase.h>
#include <VyToolRegistry.h>

namespace Orvanta::Abacon
{
class TableToolFactory : public VyToolFactoryBase
{
    Q_OBJECT
public:
    TableToolFactory()
        : VyToolFactoryBase("TableToolFactoryId")
    {
        setToolTip(i18n("Table editing tool"));
        setIconName("table");
        setToolType(dynamicToolType());
        setPriority(1);
        setActivationShapeId(TableShape::Id);
    }

    VyToolBase *createTool(VyCanvasBase *canvas) override { return new TableTool(canvas); }
};

class TableDeferredShapeFactory : public VyDeferredShapeFactoryBase
{
    Q_OBJECT
public:
    TableDeferredShapeFactory(QObject *parent, const QVariantList &)
        : VyDeferredShapeFactoryBase(parent)
        , m_realFactory(qobject_cast<VyShapeFactoryBase *>(parent))
    {
        VyToolRegistry::instance()->addDeferred(new TableToolFactory);
    }

    QString deferredTypeId() const override { return "abaconshape"; }

    VyShape *createShape(VyDocumentResourceManager *documentResources) const override
    {
        const auto managers = m_realFactory ? m_realFactory->documentResourceManagers() : QList<VyDocumentResourceManager *>();
        for (VyDocumentResourceManager *manager : managers)
            TableWorkbook::addTo(manager);
        auto *shape = new TableShape(2, 8);
        if (documentResources)
            shape->attachToMap(TableWorkbook::mapOf(documentResources));
        return shape;
    }

private:
    VyShapeFactoryBase *const m_realFactory;
};
}

using Orvanta::Abacon::TableDeferredShapeFactory;
K_PLUGIN_FACTORY_WITH_JSON(TableShapePluginFactory, "abaconshape.json", registerPlugin<TableDeferredShapeFactory>();)
#include "TableShapePlugin.moc"
