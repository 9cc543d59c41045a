// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QSize>

class QPainter;

namespace Libsvm
{
/// Where a StarView metafile is painted: from (0, 0) to `size`.
class SvmPainterBackend
{
public:
    SvmPainterBackend(QPainter *painter, const QSize &size)
        : m_painter(painter)
        , m_size(size)
    {
    }

private:
    friend class SvmParser;
    QPainter *m_painter;
    QSize m_size;
};

class SvmParser
{
public:
    void setBackend(SvmPainterBackend *backend) { m_backend = backend; }
    /// Paints the file. False when it is none or its actions do not fit into it.
    bool parse(const QByteArray &data);

private:
    SvmPainterBackend *m_backend = nullptr;
};
}
