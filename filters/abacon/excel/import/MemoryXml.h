// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QBuffer>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

/// Writes a document into memory, to be read again at once: whatever loads ODF takes elements.
class MemoryXml
{
public:
    explicit MemoryXml(const char *rootElement);

    VyXmlWriter &writer() { return m_writer; }
    VyXmlDocument finish();

private:
    QBuffer m_buffer;
    VyXmlWriter m_writer;
};
