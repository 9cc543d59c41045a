// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"

class VyEmbeddedDocumentSaver;
class VyOdfReadStore;
class VyOdfWriteStore;

/// What can be read from and written into an OpenDocument package.
class VYMAIN_EXPORT VyOdfDocument
{
public:
    struct SavingContext {
        VyOdfWriteStore &odfStore;
        VyEmbeddedDocumentSaver &embeddedSaver;
    };

    virtual ~VyOdfDocument();
    virtual bool loadOdf(VyOdfReadStore &odfStore) = 0;
    virtual bool saveOdf(SavingContext &context) = 0;
};
