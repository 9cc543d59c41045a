// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <QList>
#include <VyShape.h>

#include <memory>
#include <vector>

class QMimeData;
class VyDocumentResourceManager;
class VyShapeBasedDocumentBase;

/// Shapes on their way to another place, page or window. They travel as a drawing of their own.
namespace ShapeClipboard
{
void copy(const VyShapeBasedDocumentBase &document, const QList<VyShape *> &shapes);

/// Whether there are shapes, or pictures from elsewhere.
PELLETUI_EXPORT bool hasShapes(const QMimeData *data);
/// For another place in the same document.
PELLETUI_EXPORT std::vector<std::unique_ptr<VyShape>> copies(const VyShapeBasedDocumentBase &document, const QList<VyShape *> &shapes);
/// New ones each time, for the document with these resources.
std::vector<std::unique_ptr<VyShape>> shapes(const QMimeData *data, VyDocumentResourceManager *resources);
}
