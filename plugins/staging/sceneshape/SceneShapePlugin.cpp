// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SceneShapeFactory.h"

#include <KPluginFactory>
#include <VyShapeRegistry.h>

// Creating the plugin object hands a new SceneShapeFactory to the shape registry, and the macro
// below lets the plugin loader create that object.
class SceneShapePlugin : public QObject
{
    Q_OBJECT
public:
    SceneShapePlugin(QObject *parent, const QVariantList &)
        : QObject(parent)
    {
        VyShapeRegistry::instance()->add(new SceneShapeFactory);
    }
};

K_PLUGIN_FACTORY_WITH_JSON(SceneShapePluginFactory, "sceneshape.json", registerPlugin<SceneShapePlugin>();)
#include "SceneShapePlugin.moc"
