// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QString>
#include <vector>
#include <VyShape.h>

class VyDocumentResourceManager;
class VyStore;

/// The shapes of a drawing file, to be put into other documents.
namespace ShapeCollection
{
struct Item {
    QString name; ///< Empty for nameless shapes.
    std::unique_ptr<VyShape> shape;
};

/// In the order of the file, a package or a single XML text; none if it can't be read.
std::vector<Item> load(const QString &file, VyDocumentResourceManager *resources);
std::vector<Item> load(VyStore *store, VyDocumentResourceManager *resources);
}
