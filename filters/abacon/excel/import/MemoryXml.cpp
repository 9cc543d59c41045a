// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MemoryXml.h"

#include <QDebug>
#include <VyGenStyles.h>
#include <VyMarkupShape.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyShapeLoadingContext.h>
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

std::shared_ptr<VyMarkupShape> MemoryXml::finishMarkup(const VyGenStyles &styles)
{
    MemoryXml stylesXml("office:styles");
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, &stylesXml.writer());
    VyOdfStylesReader reader;
    reader.createStyleMap(stylesXml.finish(), false);
    VyOdfLoadingContext odfContext(reader, nullptr);
    VyShapeLoadingContext context(odfContext, nullptr);
    const auto shape = std::make_shared<VyMarkupShape>();
    shape->loadOdf(finish().documentElement(), context);
    return shape;
}
