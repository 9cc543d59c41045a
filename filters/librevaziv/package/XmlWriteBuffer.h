// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QString>

class MarkupBuffer;
class VyXmlWriter;

namespace REVAZIV::Utils
{
/// Collects what is written until it is known where it belongs. Buffers nest; what is not released is gone.
class XmlWriteBuffer
{
public:
    XmlWriteBuffer();
    ~XmlWriteBuffer();

    /// From now on writing goes to the writer returned; it ends any earlier collection.
    VyXmlWriter *setWriter(VyXmlWriter *original);
    /// Writes the content to the original writer and returns that.
    VyXmlWriter *releaseWriter();
    /// Appends the content to `text` instead.
    VyXmlWriter *releaseWriter(QString &text);

    VyXmlWriter *originalWriter() const { return m_original; }
    void clear();
    bool isEmpty() const;

private:
    QByteArray take();

    std::unique_ptr<MarkupBuffer> m_markup;
    VyXmlWriter *m_original = nullptr;
};

/// Makes a reader write into a buffer and gives it back its own writer on every way out.
class BodyWriterScope
{
public:
    BodyWriterScope(XmlWriteBuffer &buffer, VyXmlWriter *&bodyWriter);
    ~BodyWriterScope() { m_bodyWriter = m_original; }
    BodyWriterScope(const BodyWriterScope &) = delete;
    BodyWriterScope &operator=(const BodyWriterScope &) = delete;

private:
    VyXmlWriter *&m_bodyWriter;
    VyXmlWriter *m_original;
};
}
