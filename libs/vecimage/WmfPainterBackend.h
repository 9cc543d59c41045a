// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QRectF>
#include <QSizeF>

class QPainter;

namespace Libwmf
{
/// Plays a Windows metafile into the area from (0, 0) to `size`.
class WmfPainterBackend
{
public:
    WmfPainterBackend(QPainter *painter, const QSizeF &size);

    /// False when this is no metafile or its records do not fit into it.
    bool load(const QByteArray &data);
    bool play();
    QRectF frame() const; ///< What is seen, in the file's own units.

private:
    QPainter *m_painter;
    QSizeF m_size;
    QByteArray m_records;
    QRectF m_frame; // as the file's first header gives it
};
}
