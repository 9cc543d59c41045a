// SPDX-License-Identifier: LGPL-2.0-or-later
#include "InsertMenu.h"

#include "PageShapeFactories.h"
#include "ShapeCollection.h"
#include "VyCanvasBase.h"
#include "VyShapeController.h"
#include "VyToolProxy.h"

#include <KLocalizedString>
#include <QMenu>
#include <QPainter>
#include <QToolButton>
#include <VyComponentData.h>
#include <VyShapeBasedDocumentBase.h>
#include <VyShapeFactoryBase.h>
#include <VyShapePaintingContext.h>
#include <VyShapeRegistry.h>
#include <VyViewConverter.h>

namespace
{
QIcon iconOf(VyShape &shape)
{
    constexpr int extent = 32;
    constexpr int margin = 2;
    QPixmap pixmap(extent, extent);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.setRenderHint(QPainter::Antialiasing);
    const QSizeF size = shape.size();
    const qreal scale = (extent - 2 * margin) / qMax(qreal(1), qMax(size.width(), size.height()));
    painter.translate((extent - size.width() * scale) / 2, (extent - size.height() * scale) / 2);
    VyShapePaintingContext context{};
    shape.paint(painter, VyViewConverter(scale, scale), context);
    return pixmap;
}
}

InsertMenu::InsertMenu(VyCanvasBase *canvas, QObject *parent, const QStringList &without)
    : KActionMenu(i18n("&Insert"), parent)
    , m_canvas(canvas)
{
    setPopupMode(QToolButton::InstantPopup); // a click in the toolbar shall open it, too
    addPageShapeFactories();
    addFactories(without);
    VyComponentData::addResourceType("app_shape_collections", "vessa/stencils/");
    const QStringList collections = VyComponentData::findAllResources("app_shape_collections", "*.odg");
    for (const QString &file : collections)
        addCollection(file);
}

void InsertMenu::addFactories(const QStringList &without)
{
    const auto factories = VyShapeRegistry::instance()->values();
    for (const VyShapeFactoryBase *factory : factories) {
        if (factory->name().isEmpty() || without.contains(factory->id()))
            continue;
        QAction *action = addShape(QIcon::fromTheme(factory->iconName()), factory->name(),
                                   [factory](VyDocumentResourceManager *resources) { return factory->createDefaultShape(resources); });
        action->setToolTip(factory->toolTip());
    }
}

void InsertMenu::addCollection(const QString &file)
{
    const auto items = ShapeCollection::load(file, nullptr);
    if (!items.empty())
        menu()->addSeparator();
    for (size_t i = 0; i < items.size(); ++i) {
        const QString name = items[i].name.isEmpty() ? i18n("Shape %1", i + 1) : items[i].name;
        addShape(iconOf(*items[i].shape), name, [file, i](VyDocumentResourceManager *resources) -> VyShape * {
            auto fresh = ShapeCollection::load(file, resources);
            return i < fresh.size() ? fresh[i].shape.release() : nullptr; // the file may have changed
        });
    }
}

QAction *InsertMenu::addShape(const QIcon &icon, const QString &name, const Make &make)
{
    QAction *action = menu()->addAction(icon, QString(name).replace('&', "&&"));
    connect(action, &QAction::triggered, this, [this, name, make] {
        const VyShapeBasedDocumentBase *document = m_canvas->shapeController()->shapeControllerBase();
        std::vector<std::unique_ptr<VyShape>> shapes;
        shapes.emplace_back(document ? make(document->resourceManager()) : nullptr);
        if (shapes.front())
            m_canvas->toolProxy()->insertShapes(std::move(shapes), i18nc("(qtundo-format)", "Insert %1", name));
    });
    return action;
}
