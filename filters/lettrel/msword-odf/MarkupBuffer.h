// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QBuffer>
#include <VyXmlWriter.h>

/// Markup that is written now and placed later.
class MarkupBuffer
{
public:
    MarkupBuffer()
        : m_writer(&m_buffer)
    {
    }

    VyXmlWriter *writer() { return &m_writer; }
    QByteArray bytes() const
    {
        m_writer.device(); // flushes
        return m_buffer.data();
    }
    QString text() const { return QString::fromUtf8(bytes()); }

private:
    QBuffer m_buffer;
    VyXmlWriter m_writer;
};
