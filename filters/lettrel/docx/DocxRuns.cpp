// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxPageFlow.h"
#include "DocxPieces.h"
#include "DocxTable.h"
#include "DocxWords.h"

#include <QRegularExpression>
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
    m_text.borders = DocxBorders();
    const QString link = m_text.openLink.isEmpty() ? linkOfText() : QString();

    Utils::XmlWriteBuffer content;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        const Status status = readElement("w:r", [this] { return readRunChild(); });
        if (status != VyFilter::StatusOk)
            return status;
        if (!m_text.note.id.isEmpty())
            writeNote(QString());
    }
    const bool isLost = m_isInShape && m_currentTextStyle.property("text:display") == "none"; // readers can't hide text there
    const bool isFieldText = m_text.fields.finishRun();
    if (isLost || (content.isEmpty() && !isFieldText))
        return VyFilter::StatusOk;

    const QString styleName = insertRunStyle();
    if (isFieldText)
        m_text.fields.innermost().textStyle = styleName;
    if (content.isEmpty())
        return VyFilter::StatusOk;
    if (!link.isEmpty() && !hasLinksInSpans())
        startLink(link);
    if (!styleName.isEmpty()) {
        m_bodyWriter->startElement("text:span");
        m_bodyWriter->addAttribute("text:style-name", styleName);
    }
    if (!link.isEmpty() && hasLinksInSpans())
        startLink(link);
    if (m_openBoxes == 0 && !m_notesInBoxes.isEmpty()) // some readers lose a box that a note follows
        m_bodyWriter->addCompleteElement(std::exchange(m_notesInBoxes, QString()));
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
    static constexpr ElementReader readers[] = {
        {"w:rPr", &This::read_rPr},
        {"w:t", &This::read_t},
        {"w:tab", &This::writeTab},
        {"w:br", &This::read_br},
        {"w:cr", &This::writeLineBreak},
        {"w:noBreakHyphen", &This::writeNoBreakHyphen},
        {"w:softHyphen", &This::writeSoftHyphen},
        {"w:sym", &This::read_sym},
        {"w:ptab", &This::writeTab},
        {"w:ruby", &This::read_ruby},
        {"w:delText", &This::read_t},
        {"w:fldChar", &This::read_fldChar},
        {"w:instrText", &This::read_instrText},
        {"w:footnoteReference", &This::read_footnoteReference},
        {"w:endnoteReference", &This::read_endnoteReference},
        {"w:commentReference", &This::readComment},
        {"w:lastRenderedPageBreak", &This::read_lastRenderedPageBreak},
        {"w:object", &This::read_object},
        {"mc:AlternateContent", &This::read_AlternateContent},
    };
    const bool isPicture = name() == QLatin1String("pict"), isDrawing = isPicture || isElement("w:drawing");
    if (m_isComment && (isPicture || isElement("w:object")))
        return readDrawnText();
    if (!isDrawing)
        return readBy(readers);

    ++m_drawingCount;
    const QScopedValueRollback<VmlShapePropertySet> properties(m_currentVmlProperties);
    if (!m_memberText.isMember)
        return isPicture ? read_pict() : read_drawing();
    Utils::XmlWriteBuffer picture;
    Utils::BodyWriterScope scope(picture, m_bodyWriter);
    const Status status = isPicture ? read_pict() : read_drawing();
    picture.releaseWriter(m_memberText.pictures);
    return status;
}

Status DocxXmlDocumentReader::readDrawnText()
{
    return readElement(qualifiedName().toUtf8(), [this] { return isElement("w:txbxContent") ? readContainer() : readDrawnText(); });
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
    if (!m_shapeTextColor.isEmpty() && style.property("fo:color").isEmpty() && !isInherited("fo:color"))
        style.addProperty("fo:color", m_shapeTextColor);
    addRevisionFormatting();
    return style.isEmpty() && style.parentName().isEmpty() ? QString() : m_mainStyles->insert(style);
}

void DocxXmlDocumentReader::read_t()
{
    static const QRegularExpression outerBlanks("^[ \t\r\n]+|[ \t\r\n]+$");
    const QString space = attribute("xml:space");
    const bool keepsBlanks = space.isEmpty() ? m_keepsBlanks : space == "preserve";
    QString text = readElementText(SkipChildElements);
    if (!keepsBlanks && !text.isEmpty() && (text[0] <= ' ' || text.back() <= ' '))
        text.remove(outerBlanks);
    writeText(text);
}

void DocxXmlDocumentReader::writeText(const QString &text)
{
    if (!m_text.note.id.isEmpty()) {
        writeNote(text);
        return;
    }
    DocxFieldStack &fields = m_text.fields;
    if (fields.takeText(text))
        return;
    const bool isLink = m_text.openLink.isEmpty() && !fields.isEmpty() && fields.innermost().isSeparatedInRun && fields.innermost().kind == DocxField::Link;
    if (isLink)
        startLink(fields.innermost().instruction.link());
    m_bodyWriter->addTextSpan(text);
    if (isLink)
        m_bodyWriter->endElement();
}

/// One that stands between the parts of an instruction belongs to it, such as the tab between the words of an index and their pages.
void DocxXmlDocumentReader::writeSign(QChar sign)
{
    DocxFieldStack &fields = m_text.fields;
    if (!fields.isEmpty() && !fields.innermost().hasResult && !fields.innermost().instructionText.isEmpty())
        fields.innermost().instructionText += sign;
    else
        writeText(sign);
}

void DocxXmlDocumentReader::read_br()
{
    const QString type = attribute("w:type");
    if (type != "page" && type != "column")
        return writeLineBreak();
    m_text.paragraph->hasBreak = true;
    m_bodyWriter->addCompleteElement(DocxPiece::mark(type));
}

void DocxXmlDocumentReader::read_sym()
{
    const QString font = attribute("w:font");
    const uint code = attribute("w:char").toUInt(nullptr, 16);
    if (code == 0 || code > 0xFFFF)
        return;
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

/// A row ends a page once, though each of its cells may say so.
void DocxXmlDocumentReader::read_lastRenderedPageBreak()
{
    if (m_text.place == DocxText::OnPage)
        ++m_text.paragraph->reachedPages;
    else if (m_text.place == DocxText::InCell && std::exchange(m_text.table->brokenRow, m_text.table->row) != m_text.table->row)
        ++m_text.table->reachedPages;
    m_bodyWriter->startElement("text:soft-page-break");
    m_bodyWriter->endElement();
}

/// A text with its pronunciation above it.
Status DocxXmlDocumentReader::read_ruby()
{
    const QScopedValueRollback<VyGenStyle> runStyle(m_currentTextStyle);
    QString base, pronunciation;
    const Status status = readElement("w:ruby", [&] {
        if (isElement("w:rubyBase")) {
            Utils::XmlWriteBuffer text;
            Utils::BodyWriterScope scope(text, m_bodyWriter);
            readContainer();
            text.releaseWriter(base);
        } else if (isElement("w:rt")) {
            // It has no formatting in ODF: only its characters are collected, like those of a field.
            DocxField text;
            text.kind = DocxField::Computed;
            text.hasResult = true;
            const QScopedValueRollback<DocxFieldStack> fields(m_text.fields, DocxFieldStack(text));
            readContainer();
            pronunciation = m_text.fields.isEmpty() ? QString() : m_text.fields.begin()->text;
        }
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

Status DocxXmlDocumentReader::read_oMathPara()
{
    static constexpr DocxWord aligns[] = {{"", nullptr}, {"center", "center"}, {"centerGroup", "center"}, {"right", "right"}, {nullptr, "left"}};
    const auto readProperty = [this] {
        const char *const align = isElement("m:jc") ? meaningOf(attribute("m:val"), aligns) : nullptr;
        if (align)
            m_currentParagraphStyle.addProperty("fo:text-align", align, VyGenStyle::ParagraphType);
    };
    return readElement("m:oMathPara", [&] {
        if (isElement("m:oMath"))
            read_oMath();
        else if (isElement("m:oMathParaPr"))
            readElement("m:oMathParaPr", readProperty);
    });
}

Status DocxXmlDocumentReader::read_oMath()
{
    const auto readProperties = [this] {
        m_currentTextStyle = automaticStyle(VyGenStyle::TextAutoStyle, "text");
        read_rPr();
        return m_currentTextStyle;
    };
    DocxFormula formula(*this, readProperties, m_change);
    formula.read();
    for (const DocxFormula::Run &run : formula.runs()) {
        m_currentTextStyle = run.style.value_or(VyGenStyle(VyGenStyle::TextAutoStyle, "text"));
        m_currentTextStyle.setAutoStyleInStylesDotXml(m_moveToStylesXml);
        const QScopedValueRollback<DocxChange> change(m_change, run.change);
        addRevisionFormatting();
        const bool hasSpan = run.style || run.change != DocxChange::None;
        if (hasSpan) {
            m_bodyWriter->startElement("text:span");
            m_bodyWriter->addAttribute("text:style-name", m_mainStyles->insert(m_currentTextStyle));
        }
        writeText(run.text);
        if (hasSpan)
            m_bodyWriter->endElement();
    }
    return failure();
}
