// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShapeClipboard.h"

#include "ShapeCollection.h"
#include "VyPADocument.h"

#include <QApplication>
#include <QBuffer>
#include <QClipboard>
#include <QDomDocument>
#include <QMimeData>
#include <QUuid>
#include <VyMarkupShape.h>
#include <VyOdf.h>
#include <VyStore.h>

namespace
{
/// Connectors find their shapes by these; a copy must not take those of the shape that it was made of.
void renameIds(QDomElement element, const QString &suffix)
{
    for (const char *name : {"draw:id", "xml:id", "draw:start-shape", "draw:end-shape"}) {
        if (element.hasAttribute(name))
            element.setAttribute(name, element.attribute(name) + suffix);
    }
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        renameIds(child, suffix);
}
}

void ShapeClipboard::copy(const VyPADocument &document, const QList<VyShape *> &shapes)
{
    const QByteArray package = document.packageOf(shapes);
    if (package.isEmpty())
        return;
    auto *data = new QMimeData;
    data->setData(VyOdf::mimeType(VyOdf::Graphics), package);
    QApplication::clipboard()->setMimeData(data);
}

bool ShapeClipboard::hasShapes()
{
    const QMimeData *data = QApplication::clipboard()->mimeData();
    return data && data->hasFormat(VyOdf::mimeType(VyOdf::Graphics));
}

std::vector<std::unique_ptr<VyShape>> ShapeClipboard::shapes(VyDocumentResourceManager *resources)
{
    std::vector<std::unique_ptr<VyShape>> shapes;
    if (!hasShapes())
        return shapes;
    QBuffer buffer;
    buffer.setData(QApplication::clipboard()->mimeData()->data(VyOdf::mimeType(VyOdf::Graphics)));
    const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Read));
    const QString suffix = '-' + QUuid::createUuid().toString(QUuid::Id128).left(8);
    for (ShapeCollection::Item &item : ShapeCollection::load(store.get(), resources)) {
        if (auto *shape = dynamic_cast<VyMarkupShape *>(item.shape.get())) {
            const QDomDocument markup = shape->markup().cloneNode().toDocument();
            renameIds(markup.documentElement(), suffix);
            shape->setMarkup(markup);
        }
        shapes.push_back(std::move(item.shape));
    }
    return shapes;
}
