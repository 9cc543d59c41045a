// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include <QByteArray>
#include <QSize>
#include <QString>

class QPainter;

/**
 * A picture as it came in a document, without what it would fetch from elsewhere.
 *
 * SVG may name any file of whoever looks at it, and Qt would open them. Whoever shows or keeps pictures that others have made
 * asks here first. Other kinds of pictures stay as they are.
 */
QByteArray selfContained(const QByteArray &picture);

/// What `paint` paints, as books may hold it; empty when that fails. The size is in pixels.
QByteArray svgPicture(const QSize &size, const QString &description, const std::function<bool(QPainter &painter)> &paint);
