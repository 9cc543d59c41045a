// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QSize>

class QImage;

/// Pictures made of drawing commands, which no book reader shows: SVM, EMF, WMF.
namespace Metafile
{
enum Kind { None, Svm, Emf, Wmf };

Kind kindOf(const QByteArray &data);
/// Empty when the file can't be played. The size is in pixels.
QByteArray toSvg(const QByteArray &data, const QSize &size);
/// Null when the file can't be played.
QImage toImage(const QByteArray &data, const QSize &size);
}
