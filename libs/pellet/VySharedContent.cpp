// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VySharedContent.h"

#include "VyDocumentResourceManager.h"

// Makes the resource manager the QObject parent, so the content is deleted along with it.
VySharedContent::VySharedContent(VyDocumentResourceManager *documentResources)
    : QObject(documentResources)
{
}

VySharedContent::~VySharedContent() = default;
