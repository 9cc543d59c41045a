// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Properties.h"

#include <MarkupBuffer.h>

/// A piece of a document that is written while others are, and put into its place at the end.
class Markup
{
public:
    void start(const char *name, const Properties &attributes = {});
    void end();
    void empty(const char *name, const Properties &attributes = {});
    void text(const QString &text) { m_xml.addTextNode(text); }
    void add(const QByteArray &markup) { m_xml.addCompleteElement(markup); }

    /// Ends what is still open.
    QByteArray take();

private:
    MarkupBuffer m_buffer;
    VyXmlWriter &m_xml = *m_buffer.writer();
    int m_depth = 0;
};
