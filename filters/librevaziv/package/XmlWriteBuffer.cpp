// SPDX-License-Identifier: LGPL-2.0-or-later
#include "XmlWriteBuffer.h"

#include <MarkupBuffer.h>

namespace REVAZIV::Utils
{
XmlWriteBuffer::XmlWriteBuffer() = default;
XmlWriteBuffer::~XmlWriteBuffer() = default;

VyXmlWriter *XmlWriteBuffer::setWriter(VyXmlWriter *original)
{
    m_original = original;
    m_markup = std::make_unique<MarkupBuffer>();
    return m_markup->writer();
}

QByteArray XmlWriteBuffer::take()
{
    const QByteArray content = m_markup ? m_markup->bytes() : QByteArray();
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
    m_markup.reset();
    m_original = nullptr;
}

bool XmlWriteBuffer::isEmpty() const
{
    return !m_markup || m_markup->bytes().isEmpty();
}

BodyWriterScope::BodyWriterScope(XmlWriteBuffer &buffer, VyXmlWriter *&bodyWriter)
    : m_bodyWriter(bodyWriter)
    , m_original(bodyWriter)
{
    bodyWriter = buffer.setWriter(bodyWriter);
}
}
