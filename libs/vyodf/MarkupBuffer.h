// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyXmlWriter.h"

#include <QBuffer>

/// Markup that is written now and placed later.
class MarkupBuffer
{
public:
    VyXmlWriter *writer() { return &m_writer; }
    QByteArray bytes() const
    {
        m_writer.device(); // brings everything into the buffer
        return m_buffer.data();
    }
    QString text() const { return QString::fromUtf8(bytes()); }

private:
    QBuffer m_buffer;
    VyXmlWriter m_writer{&m_buffer};
};
