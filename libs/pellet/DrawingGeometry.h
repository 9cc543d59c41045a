// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QDomDocument>
#include <QLineF>
#include <QRectF>

/// Where drawing elements say that they stand, in points.
namespace DrawingGeometry
{
/// A frame around a picture file of the document, at its beginning.
QDomDocument pictureFrame(const QString &link, const QSizeF &size);

/// The drawing itself, inside the link that may surround it.
QDomElement drawing(const QDomElement &element);

/// The upright box around the drawing, rotated as it may be; around all its parts if it is a group.
QRectF box(const QDomElement &drawing);

/**
 * Moves and stretches everything that stands in `from` so that it stands in `to`.
 *
 * What has no width (or height) in `from` is moved, never stretched; but a frame
 * that never said how large it is gets the size of `to`.
 */
void fit(const QDomElement &drawing, const QRectF &from, const QRectF &to);

/// Of a line or connector.
QLineF ends(const QDomElement &line);

/// Takes one end of a connector elsewhere. Its level and upright parts stay so.
enum class End { Start,
                 Finish };
void moveEnd(const QDomElement &connector, End end, const QPointF &to);
}
