// SPDX-License-Identifier: LGPL-2.0-or-later
#include "XmlWriteBuffer.h"

#include <VyXmlWriter.h>

namespace REVAZIV::Utils
{
XmlWriteBuffer::XmlWriteBuffer() = default;
XmlWriteBuffer::~XmlWriteBuffer() = default;

VyXmlWriter *XmlWriteBuffer::setWriter(VyXmlWriter *original)
{
    clear();
    m_original = original;
    m_buffer.open(QIODevice::WriteOnly);
    m_writer = std::make_unique<VyXmlWriter>(&m_buffer);
    return m_writer.get();
}

QByteArray XmlWriteBuffer::take()
{
    if (m_writer)
        m_writer->device(); // everything written is in the buffer now
    const QByteArray content = m_buffer.data();
    clear();
    return content;
}

VyXmlWriter *XmlWriteBuffer::releaseWriter()
{
    VyXmlWriter *original = m_original;
    const QByteArray content = take();
    if (original && !content.isEmpty())
        original->addCompleteElement(content);
    return original;
}

VyXmlWriter *XmlWriteBuffer::releaseWriter(QString &text)
{
    VyXmlWriter *original = m_original;
    text += QString::fromUtf8(take());
    return original;
}

void XmlWriteBuffer::clear()
{
    m_writer.reset();
    m_buffer.close();
    m_buffer.setData(QByteArray());
    m_original = nullptr;
}

bool XmlWriteBuffer::isEmpty() const
{
    if (m_writer)
        m_writer->device();
    return m_buffer.data().isEmpty();
}

BodyWriterScope::BodyWriterScope(XmlWriteBuffer &buffer, VyXmlWriter *&bodyWriter)
    : m_bodyWriter(bodyWriter)
    , m_original(bodyWriter)
{
    bodyWriter = buffer.setWriter(bodyWriter);
}
}
