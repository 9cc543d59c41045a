// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShapeClipboard.h"

#include "PageShapeFactories.h"
#include "ShapeCollection.h"

#include <algorithm>
#include <QApplication>
#include <QBuffer>
#include <QClipboard>
#include <QImage>
#include <QMimeData>
#include <QMimeDatabase>
#include <QUrl>
#include <QUuid>
#include <VyDocumentResourceManager.h>
#include <VyMarkupShape.h>
#include <VyOdf.h>
#include <VyShapeBasedDocumentBase.h>
#include <VyStore.h>

namespace
{
// Shapes travel as a drawing package in two forms: one under the general type, and one under a
// type that carries an id of the source document. On the way back shapes() prefers the second if
// the id is that of the target, then the general one, then picture files, then bare picture data.
// Whatever comes out of a package passes through shapesOf(), which gives it new ids; copies()
// takes the same path without touching the clipboard.
QString drawingType()
{
    return VyOdf::mimeType(VyOdf::Graphics);
}

/// For shapes that come back to the document they were copied from, and find there what they name.
QString typeAtHome(VyDocumentResourceManager *resources)
{
    constexpr const char *id = "clipboardId";
    // The id is made on first use and kept with the resources, so copying and pasting in one
    // document arrive at the same type.
    if (resources && !resources->property(id).isValid())
        resources->setProperty(id, QUuid::createUuid().toString(QUuid::Id128));
    return drawingType() + ";document=" + (resources ? resources->property(id).toString() : QString());
}

/// Those that a file manager hands over.
QStringList pictureFiles(const QMimeData &data)
{
    QStringList files;
    const QList<QUrl> urls = data.urls();
    for (const QUrl &url : urls) {
        if (url.isLocalFile() && QMimeDatabase().mimeTypeForFile(url.toLocalFile()).name().startsWith("image/"))
            files.append(url.toLocalFile());
    }
    return files;
}

/// As the other program offers it, if that is a file that can stay as it is.
QByteArray pictureIn(const QMimeData &data)
{
    for (const char *type : {"image/svg+xml", "image/png", "image/jpeg"}) {
        if (data.hasFormat(type))
            return data.data(type);
    }
    // Any other image is encoded anew as PNG.
    QByteArray png;
    QBuffer buffer(&png);
    data.imageData().value<QImage>().save(&buffer, "PNG");
    return png;
}

/// A copy must not take the ids of the shape that it was made of, or connectors would be torn back to that.
void renameIds(const std::vector<std::unique_ptr<VyShape>> &copies)
{
    // Each batch gets its own random beginning, as in "id1a2b3c4d-1", so pasting twice gives
    // different ids.
    const QString begin = "id" + QUuid::createUuid().toString(QUuid::Id128).left(8) + '-';
    QHash<QString, QString> newIds;
    for (const auto &copy : copies) {
        const QSet<QString> ids = copy->ids();
        for (const QString &id : ids)
            newIds.insert(id, begin + QString::number(newIds.size() + 1));
    }
    // Only after the ids of all copies are known, so that a connector copied along with its shapes
    // can be pointed to their copies.
    for (const auto &copy : copies)
        copy->renameIds(newIds);
}

std::vector<std::unique_ptr<VyShape>> shapesOf(const QByteArray &package, VyDocumentResourceManager *resources)
{
    std::vector<std::unique_ptr<VyShape>> shapes;
    // Declared before the store, which reads from it and so has to be destroyed first.
    QBuffer buffer;
    buffer.setData(package);
    const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Read));
    for (ShapeCollection::Item &item : ShapeCollection::load(store.get(), resources))
        shapes.push_back(std::move(item.shape));
    renameIds(shapes);
    return shapes;
}
}

void ShapeClipboard::copy(const VyShapeBasedDocumentBase &document, const QList<VyShape *> &shapes)
{
    const QByteArray package = document.packageOf(shapes, true);
    // Nothing to copy leaves the clipboard with what it had.
    if (package.isEmpty())
        return;
    auto *data = new QMimeData;
    data->setData(drawingType(), package);
    data->setData(typeAtHome(document.resourceManager()), document.packageOf(shapes, false));
    // The clipboard takes ownership of the data.
    QApplication::clipboard()->setMimeData(data);
}

std::vector<std::unique_ptr<VyShape>> ShapeClipboard::copies(const VyShapeBasedDocumentBase &document, const QList<VyShape *> &shapes)
{
    return shapesOf(document.packageOf(shapes, false), document.resourceManager());
}

bool ShapeClipboard::hasShapes(const QMimeData *data)
{
    // Asks for the same three sources that shapes() reads.
    return data && (data->hasFormat(drawingType()) || data->hasImage() || !pictureFiles(*data).isEmpty());
}

std::vector<std::unique_ptr<VyShape>> ShapeClipboard::shapes(const QMimeData *data, VyDocumentResourceManager *resources)
{
    std::vector<std::unique_ptr<VyShape>> shapes;
    if (!data)
        return shapes;
    if (data->hasFormat(drawingType())) {
        const QString home = typeAtHome(resources);
        return shapesOf(data->data(data->hasFormat(home) ? home : drawingType()), resources);
    }
    const QStringList files = pictureFiles(*data);
    for (const QString &file : files)
        shapes.push_back(readPicture(file));
    // Only without files, since a program may offer an image along with the file, and that would
    // insert the picture twice.
    if (files.isEmpty())
        shapes.emplace_back(VyMarkupShape::fromPicture(pictureIn(*data)));
    // Unreadable pictures are null. They go before the places are given, so that they leave no gap
    // in the row.
    shapes.erase(std::remove(shapes.begin(), shapes.end(), nullptr), shapes.end());
    // The first lies at (0, 0), the third at (40, 40).
    for (size_t i = 0; i < shapes.size(); ++i)
        shapes[i]->setPosition(QPointF(20, 20) * i); // each can be seen and taken
    return shapes;
}
