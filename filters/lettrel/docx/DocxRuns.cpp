// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlDocumentReader.h"

#include <QScopedValueRollback>
#include <VyFontFace.h>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

Status DocxXmlDocumentReader::read_r()
{
    m_currentTextStyle = automaticStyle(VyGenStyle::TextAutoStyle, "text");
    m_borders.clear();
    m_paddings.clear();
    const QString link = m_openLinks > 0 ? QString() : m_fields.link();

    Utils::XmlWriteBuffer content;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        const Status status = readElement("w:r", [this] { return readRunChild(); });
        if (status != VyFilter::StatusOk)
            return status;
        if (!m_note.id.isEmpty())
            writeNote(QString());
    }
    const bool isHidden = m_currentTextStyle.property("text:display") == "none";
    const bool isFieldText = m_fields.finishRun();
    if (isHidden || (content.isEmpty() && !isFieldText))
        return VyFilter::StatusOk;

    const QString styleName = insertRunStyle();
    if (isFieldText)
        m_fields.innermost().textStyle = styleName;
    if (content.isEmpty())
        return VyFilter::StatusOk;
    if (!link.isEmpty())
        startLink(link);
    if (!styleName.isEmpty()) {
        m_bodyWriter->startElement("text:span");
        m_bodyWriter->addAttribute("text:style-name", styleName);
    }
    content.releaseWriter();
    if (!styleName.isEmpty())
        m_bodyWriter->endElement();
    if (!link.isEmpty())
        m_bodyWriter->endElement();
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::readRunChild()
{
    using This = DocxXmlDocumentReader;
    static constexpr ElementReader output[] = {
        {"w:t", &This::read_t},
        {"w:tab", &This::read_tabCharacter},
        {"w:delText", &This::read_delText},
        {"w:object", &This::read_object},
        {"w:footnoteReference", &This::read_footnoteReference},
        {"w:endnoteReference", &This::read_endnoteReference},
        {"w:cr", &This::read_cr},
        {"w:noBreakHyphen", &This::read_noBreakHyphen},
        {"w:softHyphen", &This::read_softHyphen},
        {"w:sym", &This::read_sym},
        {"w:ptab", &This::read_ptab},
        {"w:ruby", &This::read_ruby},
        {"mc:AlternateContent", &This::read_AlternateContent},
    };
    static constexpr ElementReader others[] = {
        {"w:rPr", &This::read_rPr},
        {"w:fldChar", &This::read_fldChar},
        {"w:instrText", &This::read_instrText},
        {"w:br", &This::read_br},
        {"w:lastRenderedPageBreak", &This::read_lastRenderedPageBreak},
        {"w:commentReference", &This::read_commentReference},
    };
    for (const ElementReader &reader : others) {
        if (isElement(reader.element))
            return (this->*reader.read)();
    }
    for (const ElementReader &reader : output) {
        if (isElement(reader.element)) {
            m_paragraph->hasOutput = true;
            return (this->*reader.read)();
        }
    }
    const bool isDrawing = isElement("w:drawing");
    if (!isDrawing && name() != QLatin1String("pict"))
        return VyFilter::StatusOk;
    m_paragraph->hasOutput = true;
    const QScopedValueRollback<VmlShapePropertySet> properties(m_currentVmlProperties);
    if (!m_memberText.isMember)
        return isDrawing ? read_drawing() : read_pict();
    Utils::XmlWriteBuffer picture;
    Utils::BodyWriterScope scope(picture, m_bodyWriter);
    const Status status = isDrawing ? read_drawing() : read_pict();
    picture.releaseWriter(m_memberText.pictures);
    return status;
}

QString DocxXmlDocumentReader::insertRunStyle()
{
    VyGenStyle &style = m_currentTextStyle;
    if (style.parentName().isEmpty())
        style.setParentName(context().data.defaultStyles.value("text"));
    inheritTableStyle(style, VyGenStyle::TextType);
    if (m_isInShape) {
        addNamedStyle(style.parentName(), style, VyGenStyle::TextType);
        addNamedStyle(m_currentParagraphStyle.parentName(), style, VyGenStyle::TextType);
    }
    const auto isColored = [this](const QString &named) { return !namedProperty(named, "fo:color", VyGenStyle::TextType).isEmpty(); };
    if (!m_shapeTextColor.isEmpty() && style.property("fo:color").isEmpty() && !isColored(style.parentName())
        && !isColored(m_currentParagraphStyle.parentName()))
        style.addProperty("fo:color", m_shapeTextColor);
    addRevisionFormatting();
    return style.isEmpty() && style.parentName().isEmpty() ? QString() : m_mainStyles->insert(style);
}

Status DocxXmlDocumentReader::read_t()
{
    writeText(readElementText(SkipChildElements));
    return VyFilter::StatusOk;
}

void DocxXmlDocumentReader::writeText(const QString &text)
{
    if (!m_note.id.isEmpty()) {
        writeNote(text);
        return;
    }
    if (m_fields.takeText(text))
        return;
    const bool isLink = m_openLinks == 0 && !m_fields.isEmpty() && m_fields.innermost().isSeparatedInRun && m_fields.innermost().kind == DocxField::Hyperlink;
    if (isLink)
        startLink(m_fields.innermost().target);
    m_bodyWriter->addTextSpan(text);
    if (isLink)
        m_bodyWriter->endElement();
}

Status DocxXmlDocumentReader::read_br()
{
    const QString type = attribute("w:type");
    if (type != "page" && type != "column") {
        m_paragraph->hasOutput = true;
        writeText("\n");
    } else if (m_paragraph->isInFlow) {
        m_paragraph->breakWord = type;
        m_paragraph->hasOutputBeforeBreak = m_paragraph->hasOutputBeforeBreak || m_paragraph->hasOutput;
        m_paragraph->hasOutput = false;
    }
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_cr()
{
    writeText("\n");
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_tabCharacter()
{
    writeText("\t");
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_ptab()
{
    writeText("\t");
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_noBreakHyphen()
{
    writeText(QChar(0x2011));
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_softHyphen()
{
    writeText(QChar(0xAD));
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_sym()
{
    const QString font = attribute("w:font");
    const uint code = attribute("w:char").toUInt(nullptr, 16);
    if (code > 0 && code <= 0xFFFF) {
        VyGenStyle style = automaticStyle(VyGenStyle::TextAutoStyle, "text");
        if (!font.isEmpty()) {
            VyFontFace face(font);
            face.setSymbol((code & 0xFF00) == 0xF000); // where such fonts have their characters
            m_mainStyles->insertFontFace(face);
            style.addProperty("style:font-name", font);
            style.addProperty("style:font-name-asian", font);
            style.addProperty("style:font-name-complex", font);
        }
        m_bodyWriter->startElement("text:span");
        m_bodyWriter->addAttribute("text:style-name", m_mainStyles->insert(style));
        m_bodyWriter->addTextSpan(QChar(ushort(code)));
        m_bodyWriter->endElement();
    }
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_lastRenderedPageBreak()
{
    m_paragraph->reachesNextPage = m_paragraph->isInFlow;
    m_bodyWriter->startElement("text:soft-page-break");
    m_bodyWriter->endElement();
    return VyFilter::StatusOk;
}

/// A text with its pronunciation above it.
Status DocxXmlDocumentReader::read_ruby()
{
    const QScopedValueRollback<VyGenStyle> runStyle(m_currentTextStyle);
    QString base, pronunciation;
    const Status status = readElement("w:ruby", [&] {
        if (isElement("w:rubyBase"))
            return readText(base);
        if (!isElement("w:rt"))
            return VyFilter::StatusOk;
        // It has no formatting in ODF: only its characters are collected, like those of a field.
        DocxField text;
        text.kind = DocxField::Computed;
        text.hasResult = true;
        const QScopedValueRollback<DocxFieldStack> fields(m_fields, DocxFieldStack(text));
        const Status result = readContainer();
        pronunciation = m_fields.isEmpty() ? QString() : m_fields.begin()->text;
        return result;
    });
    m_bodyWriter->startElement("text:ruby");
    m_bodyWriter->startElement("text:ruby-base");
    m_bodyWriter->addCompleteElement(base);
    m_bodyWriter->endElement();
    m_bodyWriter->startElement("text:ruby-text");
    m_bodyWriter->addTextNode(pronunciation);
    m_bodyWriter->endElement();
    m_bodyWriter->endElement();
    return status;
}
