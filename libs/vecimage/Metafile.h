// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QSize>

class QImage;
class QPainter;
class QRectF;

/// Pictures made of drawing commands, which Qt can't read: SVM, EMF, WMF.
namespace Metafile
{
enum Kind {
    None,
    Svm,
    Emf,
    Wmf,
};

Kind kindOf(const QByteArray &data);
/// In points; empty when the file doesn't say how large it is.
QSizeF sizeOf(const QByteArray &data);
/// False when the file can't be played.
bool paint(QPainter &painter, const QByteArray &data, const QRectF &rect);
/// Empty when the file can't be played. The size is in pixels.
QByteArray toSvg(const QByteArray &data, const QSize &size);
/// Null when the file can't be played.
QImage toImage(const QByteArray &data, const QSize &size);
}
