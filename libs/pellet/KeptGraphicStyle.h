// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "KeptParts.h"

class VyGenStyle;
class VyXmlElement;

/// The look of a shape that edits only a part of it: the rest is written back as it was.
class KeptGraphicStyle
{
public:
    void load(const VyXmlElement &element, VyShapeLoadingContext &context);
    /// Adds what the style does not set itself.
    void save(VyGenStyle &style, VyShapeSavingContext &context) const;

private:
    std::shared_ptr<KeptParts> m_parts;
    QString m_name;
};
