// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Markup.h"

// Writes elements into a buffer and counts in m_depth how many are open. Thanks to the count, an
// end() too many does nothing, and take() can close what was left open.
void Markup::start(const char *name, const Properties &attributes)
{
    m_xml.startElement(name);
    const QMap<QByteArray, QString> &values = attributes.values();
    for (auto value = values.begin(); value != values.end(); ++value) {
        // Internal properties only carry information between parts of the program and are no
        // attributes of ODF.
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
    return m_buffer.bytes();
}
