// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

class QDomElement;
class QPainterPath;
class QRectF;
class QSizeF;

class VYODF_EXPORT VyEnhancedPath
{
public:
    /// The outline that a `draw:enhanced-geometry` describes, in a box of `size`.
    static QPainterPath path(const QDomElement &enhancedGeometry, const QSizeF &size);
    /// Where in the box its text has to stay: the whole box if it doesn't say.
    static QRectF textArea(const QDomElement &enhancedGeometry, const QSizeF &size);
};
