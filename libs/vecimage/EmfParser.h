// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QSize>

class QPainter;

namespace Libemf
{
/// Where an enhanced metafile is painted: from (0, 0) to `size`.
class OutputPainterStrategy
{
public:
    OutputPainterStrategy(QPainter &painter, QSize &size, bool keepAspectRatio);

private:
    friend class Parser;
    QPainter &m_painter;
    QSize m_size;
    bool m_keepAspectRatio;
};

class Parser
{
public:
    void setOutput(OutputPainterStrategy *output) { m_output = output; }
    /// Paints the file. False when it is none or its records do not fit into it.
    bool load(const QByteArray &data);

private:
    OutputPainterStrategy *m_output = nullptr;
};
}
