// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingDocument.h"
#include "DrawingView.h"

#include <KPluginFactory>
#include <VyComponentData.h>
#include <VyPart.h>

/// Puts the drawing into windows, the way every part does it.
class DrawingPart : public VyPart
{
    Q_OBJECT
public:
    // The parameters are those the plugin factory passes; the widget and the arguments aren't
    // needed.
    DrawingPart(QWidget *, QObject *parent, const QVariantList &)
        : VyPart(parent)
    {
        setComponent(VyComponentData());
        setTemplateType("drawing_template");
        auto *document = new DrawingDocument(this);
        setDocument(document);
    }

protected:
    VyView *createViewInstance(QWidget *parent) override
    {
        // The cast holds because the constructor sets a DrawingDocument.
        return new DrawingView(this, static_cast<DrawingDocument *>(document()), parent);
    }
};

// Defines the factory that creates the part when the plugin is loaded, with its description from
// the JSON file.
K_PLUGIN_FACTORY_WITH_JSON(DrawingPartFactory, "drawingpart.json", registerPlugin<DrawingPart>();)
#include "DrawingPart.moc"
