// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

class VyGenStyles;
class VyXmlWriter;

/// Where the parts of one document go while it is written. Nothing is owned.
struct VYODF_EXPORT VyOdfWriters {
    VyXmlWriter *bodyWriter = nullptr;
    VyGenStyles *mainStyles = nullptr;
    VyXmlWriter *manifestWriter = nullptr;
    VyXmlWriter *metaWriter = nullptr;

    VyOdfWriters() = default;
    explicit VyOdfWriters(const VyOdfWriters *other);
};
