// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QString>

namespace Orvanta::Abacon
{
class Region;

/// What cells show, with tabs and line breaks between them, each row up to its last content. Of very many cells nothing.
ABACONCOMMON_EXPORT QString saveRegionAsPlainText(const Region &region);
}
