// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QPainterPath>
#include <QVector>

class QDomElement;
class QSizeF;

class VYODF_EXPORT VyEnhancedPath
{
public:
    /// What is painted at a time, on top of the parts before it: a lid on a can, the eyes in a face.
    struct Part {
        QPainterPath path;
        bool isFilled = true;
        bool isStroked = true;
    };
    static QVector<Part> parts(const QDomElement &enhancedGeometry, const QSizeF &size);
    /// The outline that a `draw:enhanced-geometry` describes, in a box of `size`.
    static QPainterPath path(const QDomElement &enhancedGeometry, const QSizeF &size);
    /// Where in the box its text has to stay: the whole box if it doesn't say.
    static QRectF textArea(const QDomElement &enhancedGeometry, const QSizeF &size);
};
