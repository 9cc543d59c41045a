// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Markup.h"

Markup::Markup()
    : m_xml(&m_buffer)
{
}

void Markup::start(const char *name, const Properties &attributes)
{
    m_xml.startElement(name);
    const QMap<QByteArray, QString> &values = attributes.values();
    for (auto value = values.begin(); value != values.end(); ++value) {
        if (!Properties::isInternal(value.key()))
            m_xml.addAttribute(value.key().constData(), value.value());
    }
    ++m_depth;
}

void Markup::end()
{
    if (m_depth > 0) {
        m_xml.endElement();
        --m_depth;
    }
}

void Markup::empty(const char *name, const Properties &attributes)
{
    start(name, attributes);
    end();
}

QByteArray Markup::take()
{
    while (m_depth > 0)
        end();
    m_xml.device(); // brings everything into the buffer
    return m_buffer.data();
}
