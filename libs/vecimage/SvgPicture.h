// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include <QByteArray>
#include <QSize>
#include <QString>

class QPainter;

/// What `paint` paints, as books may hold it; empty when that fails. The size is in pixels.
QByteArray svgPicture(const QSize &size, const QString &description, const std::function<bool(QPainter &painter)> &paint);
