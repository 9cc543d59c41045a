// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlDocumentReader.h"

#include <VyGenStyles.h>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

Status DocxXmlDocumentReader::read_oMathPara()
{
    return readElement("m:oMathPara", [this] {
        if (isElement("m:oMath"))
            return read_oMath();
        if (isElement("m:oMathParaPr"))
            return read_oMathParaPr();
        return VyFilter::StatusOk;
    });
}

Status DocxXmlDocumentReader::read_oMathParaPr()
{
    return readElement("m:oMathParaPr", [this] { return isElement("m:jc") ? read_jc_m() : VyFilter::StatusOk; });
}

Status DocxXmlDocumentReader::read_jc_m()
{
    const QString word = attribute("m:val");
    if (!word.isEmpty()) {
        const char *align = word.startsWith("center") ? "center" : word == "right" ? "right" : "left";
        m_currentParagraphStyle.addProperty("fo:text-align", align, VyGenStyle::ParagraphType);
    }
    return endOfLeaf("m:jc");
}

/// A formula becomes its characters; what has no place in a line, such as a fraction, is left out.
Status DocxXmlDocumentReader::read_oMath()
{
    m_paragraph->hasOutput = true;
    return readElement("m:oMath", [this] {
        if (isElement("m:r"))
            return read_r_m();
        if (isElement("w:ins") || isElement("w:del"))
            return readContent();
        return VyFilter::StatusOk;
    });
}

Status DocxXmlDocumentReader::read_r_m()
{
    m_currentTextStyle = automaticStyle(VyGenStyle::TextAutoStyle, "text");
    Utils::XmlWriteBuffer content;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        const Status status = readElement("m:r", [this] {
            if (isElement("w:rPr"))
                return read_rPr();
            if (isElement("m:t"))
                return read_t_m();
            return VyFilter::StatusOk;
        });
        if (status != VyFilter::StatusOk)
            return status;
    }
    m_bodyWriter->startElement("text:span", false);
    m_bodyWriter->addAttribute("text:style-name", m_mainStyles->insert(m_currentTextStyle));
    content.releaseWriter();
    m_bodyWriter->endElement();
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_t_m()
{
    writeText(readElementText(SkipChildElements));
    return VyFilter::StatusOk;
}
