// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TableShape.h"
#include "TableTool.h"

#include <KLocalizedString>
#include <KPluginFactory>
#include <Map.h>
#include <VyDeferredShapeFactoryBase.h>
#include <VyDocumentResourceManager.h>
#include <VyShapeFactoryBase.h>
#include <VyToolFactoryBase.h>
#include <VyToolRegistry.h>
#include <VyUndoCommand.h>
#include <VyUndoStack.h>

namespace Orvanta::Abacon
{
namespace
{
/// Under this key a document keeps the workbook of its tables.
constexpr int workbookKey = 65227211;

void addWorkbook(VyDocumentResourceManager *resources)
{
    if (resources->hasResource(workbookKey))
        return;
    auto *map = new Map(nullptr, 1);
    map->setParent(resources);
    resources->setResource(workbookKey, QVariant::fromValue<void *>(map));
    QObject::connect(map, &Map::commandAdded, resources, [resources](VyUndoCommand *command) {
        if (resources->undoStack())
            resources->undoStack()->push(command);
    });
}
}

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
            addWorkbook(manager);
        auto *shape = new TableShape(2, 8);
        if (documentResources)
            shape->attachToMap(static_cast<Map *>(documentResources->resource(workbookKey).value<void *>()));
        return shape;
    }

private:
    VyShapeFactoryBase *const m_realFactory;
};
}

using Orvanta::Abacon::TableDeferredShapeFactory;
K_PLUGIN_FACTORY_WITH_JSON(TableShapePluginFactory, "abaconshape.json", registerPlugin<TableDeferredShapeFactory>();)
#include "TableShapePlugin.moc"
