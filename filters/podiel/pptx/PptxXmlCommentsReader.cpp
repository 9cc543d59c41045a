// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxXmlCommentsReader.h"

#include <Units.h>
#include <VyXmlWriter.h>

// Turns the comments part of a slide into annotations in the body. All comments are first
// collected in m_comments and written once the whole list has been read without error, so a part
// that breaks off midway leaves no half of its annotations behind. The context has to bring the
// author names, as a comment refers to its author by id.
VyFilter::ConversionStatus PptxXmlCommentsReader::read(REVAZIV::RevaZivReaderContext *context)
{
    m_context = static_cast<PptxXmlCommentsReaderContext *>(context);
    readNextStartElement();
    if (read_cmLst() == VyFilter::StatusOk)
        writeAnnotations();
    return VyFilter::StatusOk;
}

VyFilter::ConversionStatus PptxXmlCommentsReader::read_cmLst()
{
    return readElement("p:cmLst", [this] { return isElement("p:cm") ? read_cm() : VyFilter::StatusOk; });
}

VyFilter::ConversionStatus PptxXmlCommentsReader::read_cm()
{
    Comment comment;
    // An id without an author gives an empty name, and writeAnnotations() then writes no
    // dc:creator.
    comment.author = m_context->authors.value(attributes().value("authorId").toInt());
    comment.date = attributes().value("dt").toString();
    const auto readChild = [&] {
        if (isElement("p:pos")) {
            const QXmlStreamAttributes attributes = this->attributes();
            if (requireAttribute(attributes, "x") && requireAttribute(attributes, "y"))
                comment.position = QPoint(attributes.value("x").toInt(), attributes.value("y").toInt());
        } else if (isElement("p:text")) {
            // Elements inside the text are skipped, where the default behaviour would raise an
            // error.
            comment.text = readElementText(SkipChildElements);
        }
    };
    const VyFilter::ConversionStatus status = readElement("p:cm", readChild);
    m_comments.append(comment);
    return status;
}

void PptxXmlCommentsReader::writeAnnotations()
{
    // A position of 240 is 360000 EMU and becomes "1.000cm".
    const auto centimetres = [](int position) { return QString::number(position * 1500 / REVAZIV::emuPerCm, 'f', 3) + "cm"; };
    const auto writeInfo = [this](const char *element, const QString &text) {
        if (text.isEmpty())
            return;
        m_bodyWriter->startElement(element);
        m_bodyWriter->addTextNode(text);
        m_bodyWriter->endElement();
    };
    for (const Comment &comment : qAsConst(m_comments)) {
        m_bodyWriter->startElement("office:annotation");
        // Attributes have to be added before the first child element, which ends the start tag.
        m_bodyWriter->addAttribute("svg:x", centimetres(comment.position.x()));
        m_bodyWriter->addAttribute("svg:y", centimetres(comment.position.y()));
        writeInfo("dc:creator", comment.author);
        writeInfo("dc:date", comment.date);
        m_bodyWriter->startElement("text:p");
        m_bodyWriter->addTextSpan(comment.text);
        m_bodyWriter->endElement();
        m_bodyWriter->endElement();
    }
}
