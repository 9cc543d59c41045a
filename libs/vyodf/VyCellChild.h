// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

class VyGenStyles;
class VyXmlWriter;

/// Something inside a table cell.
class VYODF_EXPORT VyCellChild
{
public:
    virtual ~VyCellChild();
    virtual void saveOdf(VyXmlWriter &writer, VyGenStyles &styles) const = 0;
};
