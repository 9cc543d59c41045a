// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BuiltInPlugins.h"

#include "DesignerItems.h"
#include "ScriptObjects.h"
#include "VyReportPluginInterface.h"

#include <KLocalizedString>

namespace
{
// Puts the classes for one kind of item, the item itself, its form in the designer and its script
// object, behind the plugin interface. The constructor fills in the info that describes the kind,
// and the create methods only choose which class to construct. createBuiltInPlugins() makes one
// plugin for each alias below and supplies tag, icon, caption and priority.
template<class Item, class InDesigner, class InScripts> class BuiltInPlugin : public VyReportPluginInterface
{
public:
    BuiltInPlugin(QObject *parent, const char *className, const char *icon, const QString &name, int priority)
        : VyReportPluginInterface(parent)
    {
        const auto info = new VyReportPluginInfo;
        info->setClassName(className);
        info->setIcon(QIcon::fromTheme(icon));
        info->setName(name);
        info->setPriority(priority);
        setInfo(info);
    }

    QObject *createDesignerInstance(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene) override
    {
        return new InDesigner(element, designer, scene);
    }
    // For a new item placed by the user; the overload above restores one from its element.
    QObject *createDesignerInstance(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position) override
    {
        return new InDesigner(designer, scene, position);
    }
    // No parent is passed on, so the caller must take ownership, as the reading of sections does.
    QObject *createRendererInstance(const QDomNode &element) override { return new Item(element); }
    QObject *createScriptInstance(VyReportItemBase *item) override
    {
        // An item of another class, or a null one, gets no script object but null.
        const auto known = qobject_cast<Item *>(item);
        return known ? new InScripts(known) : nullptr;
    }
};

using VyReportLabelPlugin = BuiltInPlugin<VyReportItemLabel, VyReportDesignerItemLabel, Scripting::Label>;
using VyReportFieldPlugin = BuiltInPlugin<VyReportItemField, VyReportDesignerItemField, Scripting::Field>;
using VyReportTextPlugin = BuiltInPlugin<VyReportItemText, VyReportDesignerItemText, Scripting::Text>;
using VyReportImagePlugin = BuiltInPlugin<VyReportItemImage, VyReportDesignerItemImage, Scripting::Image>;
using VyReportCheckPlugin = BuiltInPlugin<VyReportItemCheck, VyReportDesignerItemCheck, Scripting::Check>;
}

QList<VyReportPluginInterface *> createBuiltInPlugins(QObject *parent)
{
    // The class names are the element tags of a definition, so changing one affects the reading of
    // existing reports.
    return {
        new VyReportLabelPlugin(parent, "report:label", "label", i18n("Label"), 1),
        new VyReportFieldPlugin(parent, "report:field", "edit-rename", i18n("Field"), 2),
        new VyReportTextPlugin(parent, "report:text", "insert-text", i18n("Text"), 3),
        new VyReportImagePlugin(parent, "report:image", "insert-image", i18n("Image"), 4),
        new VyReportCheckPlugin(parent, "report:check", "checkbox", i18n("Check"), 5),
    };
}
