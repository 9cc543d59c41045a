// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QBuffer>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

class VyGenStyles;
class VyMarkupShape;

/// Writes a document into memory, to be read again at once: whatever loads ODF takes elements.
class MemoryXml
{
public:
    explicit MemoryXml(const char *rootElement);

    VyXmlWriter &writer() { return m_writer; }
    VyXmlDocument finish();
    /// As a drawing that the workbook writes back as it stands; it names these styles.
    std::shared_ptr<VyMarkupShape> finishMarkup(const VyGenStyles &styles);

private:
    QBuffer m_buffer;
    VyXmlWriter m_writer;
};
