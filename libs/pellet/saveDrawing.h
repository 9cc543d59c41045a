// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <functional>

class VyEmbeddedDocumentSaver;
class VyOdfWriteStore;
class VyShapeSavingContext;

/// The content of a drawing with its styles and files, but for the manifest's end. `writeBody` writes "office:body" and all in it.
PELLET_EXPORT bool saveDrawing(VyOdfWriteStore &odfStore, VyEmbeddedDocumentSaver &embeddedSaver,
                               const std::function<void(VyShapeSavingContext &)> &writeBody);
