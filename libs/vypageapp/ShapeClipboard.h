// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QList>
#include <VyShape.h>

#include <memory>
#include <vector>

class VyDocumentResourceManager;
class VyPADocument;

/// Shapes on their way to another place, page or window. They travel as a drawing of their own.
namespace ShapeClipboard
{
void copy(const VyPADocument &document, const QList<VyShape *> &shapes);
bool hasShapes();
/// New ones each time, for the document with these resources.
std::vector<std::unique_ptr<VyShape>> shapes(VyDocumentResourceManager *resources);
}
