// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlDocumentReader.h"

#include <QScopedValueRollback>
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
        const char *align = word.startsWith("center") ? "center" : (word == "right" ? "right" : "left");
        m_currentParagraphStyle.addProperty("fo:text-align", align, VyGenStyle::ParagraphType);
    }
    return VyFilter::StatusOk;
}

/// A formula becomes a line of text: "x²=(a+b)/2".
Status DocxXmlDocumentReader::read_oMath()
{
    m_paragraph->hasOutput = true;
    return readElement("m:oMath", [this] { return readMath(); });
}

/// A part of a formula: a run, or a structure with operands such as a fraction.
Status DocxXmlDocumentReader::readMath()
{
    struct Structure {
        const char *name, *begin, *separator, *end;
    };
    // clang-format off
    static constexpr Structure structures[] = {
        {"d", "(", "|", ")"}, {"f", "", "/", ""}, {"func", "", " ", ""}, {"mr", "[", " ", "]"}, {"nary", "\u222B", "", ""}, {"rad", "\u221A", "", ""},
    };
    // clang-format on
    static const QStringList operands{"e", "num", "den", "sup", "sub", "deg", "lim", "fName"};
    if (isElement("m:r"))
        return read_r_m();
    if (isElement("w:ins") || isElement("w:del"))
        return readContent();
    const QString kind = name().toString();
    if (prefix() != "m" || kind.endsWith("Pr"))
        return VyFilter::StatusOk;

    QString begin, separator, end;
    for (const Structure &each : structures) {
        if (kind == each.name) {
            begin = QString::fromUtf8(each.begin);
            separator = each.separator;
            end = each.end;
        }
    }
    const auto readProperty = [&] {
        const QString character = attribute("m:val");
        if (isElement("m:begChr") || (isElement("m:chr") && kind == "nary"))
            begin = character;
        else if (isElement("m:sepChr"))
            separator = character;
        else if (isElement("m:endChr"))
            end = character;
        return VyFilter::StatusOk;
    };
    bool hasBegun = false;
    const Status status = readElement(qualifiedName().toUtf8(), [&] {
        if (name() == kind + "Pr")
            return readElement(qualifiedName().toUtf8(), readProperty);
        if (!operands.contains(name()))
            return readMath();
        if (!isElement("m:deg")) // that of a root stands before its sign
            writeMathText(std::exchange(hasBegun, true) ? separator : begin);
        return readMathOperand(kind == "f" || kind == "rad");
    });
    writeMathText(end);
    return status;
}

/// `isWrapped`: more than one character needs brackets, to stay together in the line.
Status DocxXmlDocumentReader::readMathOperand(bool isWrapped)
{
    const char *position = isElement("m:sup") || isElement("m:deg") ? "super 58%" : (isElement("m:sub") || isElement("m:lim") ? "sub 58%" : nullptr);
    const QScopedValueRollback<const char *> script(m_mathPosition, m_mathPosition ? m_mathPosition : position);
    const int lengthBefore = m_mathLength;
    Utils::XmlWriteBuffer content;
    Status status;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        status = readElement(qualifiedName().toUtf8(), [this] { return readMath(); });
    }
    const bool hasBrackets = isWrapped && !position && m_mathLength - lengthBefore > 1;
    if (hasBrackets)
        writeMathText("(");
    content.releaseWriter();
    if (hasBrackets)
        writeMathText(")");
    return status;
}

void DocxXmlDocumentReader::writeMathText(const QString &text)
{
    m_mathLength += text.size();
    if (!text.isEmpty())
        writeText(text);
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
    if (m_mathPosition)
        m_currentTextStyle.addProperty("style:text-position", m_mathPosition, VyGenStyle::TextType);
    m_bodyWriter->startElement("text:span");
    m_bodyWriter->addAttribute("text:style-name", m_mainStyles->insert(m_currentTextStyle));
    content.releaseWriter();
    m_bodyWriter->endElement();
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_t_m()
{
    writeMathText(readElementText(SkipChildElements));
    return VyFilter::StatusOk;
}
