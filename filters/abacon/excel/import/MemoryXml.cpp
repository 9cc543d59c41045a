// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MemoryXml.h"

#include <QDebug>
#include <VyXmlNS.h>

MemoryXml::MemoryXml(const char *rootElement)
    : m_writer((m_buffer.open(QIODevice::ReadWrite), &m_buffer))
{
    m_writer.startDocument(rootElement);
    m_writer.startElement(rootElement);
    VyXmlNS::declare(m_writer);
}

VyXmlDocument MemoryXml::finish()
{
    m_writer.endElement();
    m_writer.endDocument();
    m_buffer.seek(0);
    VyXmlDocument document;
    QString error;
    int line = 0, column = 0;
    if (!document.setContent(&m_buffer, true, &error, &line, &column))
        qDebug() << error << line << column;
    return document;
}
