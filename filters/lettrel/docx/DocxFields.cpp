// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlDocumentReader.h"

#include <NumberFormatConverter.h>
#include <VyGenStyles.h>
#include <VyOdf.h>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

namespace
{
enum Change {
    Inserted = 0,
    Deleted,
};
}

Status DocxXmlDocumentReader::read_fldChar()
{
    const QString type = attribute("w:fldCharType");
    if (type == "begin") {
        m_fields.push(DocxField());
    } else if (type == "separate" && !m_fields.isEmpty()) {
        m_fields.innermost().separate();
        m_fields.innermost().isSeparatedInRun = true;
    } else if (type == "end" && !m_fields.isEmpty()) {
        endField();
    }
    return type == "begin" ? readFormField(m_fields.innermost().text) : VyFilter::StatusOk;
}

/// What a form was filled in with, where that is no text: a box that is ticked or not, or one of a list.
Status DocxXmlDocumentReader::readFormField(QString &text)
{
    bool isChecked = false;
    int chosen = 0;
    QStringList entries;
    const std::function<Status()> readChild = [&] {
        const bool isBox = isElement("w:checkBox");
        if (isBox || isElement("w:ddList") || isElement("w:ffData")) {
            const Status status = readElement(qualifiedName().toUtf8(), readChild);
            if (isBox)
                text = QChar(isChecked ? 0x2612 : 0x2610);
            return status;
        }
        if (isElement("w:default") || isElement("w:checked") || isElement("w:result")) {
            isChecked = readBooleanAttr("w:val", true);
            chosen = value().toInt();
        } else if (isElement("w:listEntry")) {
            entries << value();
        }
        return VyFilter::StatusOk;
    };
    const Status status = readElement("w:fldChar", readChild);
    if (!entries.isEmpty())
        text = entries.value(chosen);
    return status;
}

Status DocxXmlDocumentReader::read_instrText()
{
    const QString text = readElementText(SkipChildElements);
    if (!m_fields.isEmpty() && !m_fields.innermost().hasResult)
        m_fields.innermost().instruction += text;
    return VyFilter::StatusOk;
}

void DocxXmlDocumentReader::endField()
{
    DocxField field = m_fields.pop();
    if (!field.hasResult)
        field.separate();
    writeField(field);
}

void DocxXmlDocumentReader::writeField(const DocxField &field)
{
    if (!m_fields.isShown() || (field.kind != DocxField::Computed && field.kind != DocxField::Button) || m_fields.takeText(field.text))
        return;
    if (!field.textStyle.isEmpty()) {
        m_bodyWriter->startElement("text:span");
        m_bodyWriter->addAttribute("text:style-name", field.textStyle);
    }
    if (field.kind == DocxField::Computed) {
        m_bodyWriter->startElement(field.element);
        if (field.format) {
            m_bodyWriter->addAttribute("text:reference-format", field.format);
            m_bodyWriter->addAttribute("text:ref-name", field.target);
        } else if (qstrcmp(field.element, "text:page-number") == 0) {
            m_bodyWriter->addAttribute("text:select-page", "current");
        } else if (qstrcmp(field.element, "text:file-name") == 0) {
            m_bodyWriter->addAttribute("text:display", field.instruction.contains("\\p") ? "full" : "name-and-extension");
        } else if (!field.picture.isEmpty()) {
            VyGenStyle style = NumberFormatConverter::convert(QString(field.picture).replace('\'', '"'), m_mainStyles, VyGenStyle::DateStyle);
            style.setAutoStyleInStylesDotXml(m_moveToStylesXml);
            if (style.type() == VyGenStyle::DateStyle || style.type() == VyGenStyle::TimeStyle)
                m_bodyWriter->addAttribute("style:data-style-name", m_mainStyles->insert(style, "N"));
        }
        m_bodyWriter->addTextNode(field.text);
        m_bodyWriter->endElement();
    } else {
        const bool isLink = !field.target.isEmpty() && m_openLinks == 0;
        if (isLink)
            startLink(field.target);
        m_bodyWriter->addTextSpan(field.text);
        if (isLink)
            m_bodyWriter->endElement();
    }
    if (!field.textStyle.isEmpty())
        m_bodyWriter->endElement();
}

/// A field whose end mark is missing must not swallow the paragraphs that follow.
void DocxXmlDocumentReader::closeParagraphFields()
{
    for (DocxField &field : m_fields) {
        const bool isWaiting = !field.hasResult;
        if (!isWaiting && (field.kind != DocxField::Computed || field.text.isEmpty()))
            continue;
        const DocxField finished = field;
        field = DocxField();
        field.hasResult = true;
        if (!isWaiting)
            writeField(finished);
    }
}

void DocxXmlDocumentReader::startLink(const QString &target)
{
    m_bodyWriter->startElement("text:a");
    m_bodyWriter->addAttribute("xlink:type", "simple");
    m_bodyWriter->addAttribute("xlink:href", VyOdf::linkFromPackage(target));
    // Without a style readers take their own for links; here the runs inside say how they look.
    QString style = context().data.defaultStyles.value("text");
    if (style.isEmpty())
        style = m_mainStyles->insert(VyGenStyle(VyGenStyle::TextStyle, "text"), "LinkedText", VyGenStyles::KeepName);
    m_bodyWriter->addAttribute("text:style-name", style);
    m_bodyWriter->addAttribute("text:visited-style-name", style);
}

Status DocxXmlDocumentReader::read_fldSimple()
{
    DocxField field;
    field.instruction = attribute("w:instr");
    field.separate();
    m_fields.push(field);
    const int depth = m_fields.depth();
    const Status status = readContainer();
    if (status == VyFilter::StatusOk && m_fields.depth() >= depth) {
        m_fields.popTo(depth);
        endField();
    }
    return status;
}

Status DocxXmlDocumentReader::read_hyperlink()
{
    const QString target = relationshipTarget(attribute("r:id")).mid(m_context->path.size() + 1);
    const QString anchor = attribute("w:anchor");
    QString link = target.isEmpty() || target == "NULL" ? QString() : encodedUrl(target);
    if (!anchor.isEmpty())
        link += '#' + anchor;

    const bool isLink = !link.isEmpty() && m_openLinks == 0;
    Utils::XmlWriteBuffer content;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        m_openLinks += isLink;
        const Status status = readContainer();
        m_openLinks -= isLink;
        if (status != VyFilter::StatusOk)
            return status;
    }
    if (content.isEmpty())
        return VyFilter::StatusOk;
    if (isLink)
        startLink(link);
    content.releaseWriter();
    if (isLink)
        m_bodyWriter->endElement();
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_bookmarkStart()
{
    const QString id = attribute("w:id"), name = attribute("w:name");
    if (!id.isEmpty() && !name.isEmpty()) {
        m_bookmarkNames[id] = name;
        writeMark("text:bookmark-start", name);
    }
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_bookmarkEnd()
{
    const QString name = m_bookmarkNames.take(attribute("w:id"));
    if (!name.isEmpty())
        writeMark("text:bookmark-end", name);
    return VyFilter::StatusOk;
}

/// Between paragraphs there is no place for it: the next one takes it.
void DocxXmlDocumentReader::writeMark(const char *element, const QString &name)
{
    Utils::XmlWriteBuffer buffer;
    VyXmlWriter *writer = m_paragraph ? m_bodyWriter : buffer.setWriter(m_bodyWriter);
    writer->startElement(element);
    writer->addAttribute("text:name", name);
    writer->endElement();
    if (!m_paragraph)
        buffer.releaseWriter(m_pendingMarkup);
}

Status DocxXmlDocumentReader::read_commentRangeStart()
{
    QString id;
    if (!requireAttribute("w:id", id))
        return VyFilter::StatusWrongElement;
    writeComment(id);
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_commentReference()
{
    writeComment(attribute("w:id"));
    return VyFilter::StatusOk;
}

/// A comment stands where its range starts, or at its mark when it has no range.
void DocxXmlDocumentReader::writeComment(const QString &id)
{
    if (m_isNote || m_writtenComments.contains(id))
        return;
    m_writtenComments.insert(id);
    const QString markup = "<office:annotation>" + context().data.comments.value(id) + "</office:annotation>";
    if (m_paragraph)
        m_bodyWriter->addCompleteElement(markup);
    else
        m_pendingMarkup += markup;
}

Status DocxXmlDocumentReader::read_footnoteReference()
{
    return readNoteReference("footnote", "ftn", context().data.footnotes);
}

Status DocxXmlDocumentReader::read_endnoteReference()
{
    return readNoteReference("endnote", "endn", context().data.endnotes);
}

Status DocxXmlDocumentReader::readNoteReference(const char *noteClass, const char *idPrefix, const QMap<QString, QString> &bodies)
{
    QString id;
    if (!requireAttribute("w:id", id))
        return VyFilter::StatusWrongElement;
    if (!m_isNote) { // notes that held each other's text would grow without end
        m_note = {noteClass, idPrefix + id, bodies.value(id)};
        if (!readBooleanAttr("w:customMarkFollows"))
            writeNote(QString());
    }
    return VyFilter::StatusOk;
}

/// The text of a note repeats a typed mark, which readers put in front of it themselves.
static QString withoutMark(QString body, const QString &mark)
{
    if (!mark.isEmpty())
        body.replace(QRegularExpression("^((?:<[^>]*>)*)" + QRegularExpression::escape(mark.toHtmlEscaped())), QStringLiteral("\\1"));
    return body;
}

void DocxXmlDocumentReader::writeNote(const QString &mark)
{
    const Note note = std::exchange(m_note, Note());
    if (m_writtenNotes.contains(note.id)) { // several marks may lead to one text
        m_bodyWriter->startElement("text:note-ref");
        m_bodyWriter->addAttribute("text:ref-name", note.id);
        m_bodyWriter->addAttribute("text:note-class", note.noteClass);
        m_bodyWriter->addAttribute("text:reference-format", "text");
        m_bodyWriter->addTextNode(mark.isEmpty() ? m_writtenNotes.value(note.id) : mark);
        m_bodyWriter->endElement();
        return;
    }
    const QString citation = mark.isEmpty() ? QString::number(++m_noteCounts[note.noteClass]) : mark;
    m_writtenNotes.insert(note.id, citation);
    m_bodyWriter->startElement("text:note");
    m_bodyWriter->addAttribute("text:id", note.id);
    m_bodyWriter->addAttribute("text:note-class", note.noteClass);
    m_bodyWriter->startElement("text:note-citation");
    if (!mark.isEmpty())
        m_bodyWriter->addAttribute("text:label", mark);
    m_bodyWriter->addTextNode(citation);
    m_bodyWriter->endElement();
    m_bodyWriter->startElement("text:note-body");
    m_bodyWriter->addCompleteElement(withoutMark(note.body, mark));
    m_bodyWriter->endElement();
    m_bodyWriter->endElement();
}

Status DocxXmlDocumentReader::read_ins()
{
    return readRevision(Inserted);
}

Status DocxXmlDocumentReader::read_del()
{
    return readRevision(Deleted);
}

Status DocxXmlDocumentReader::readRevision(int change)
{
    m_changeTrackingStack.append(change);
    const Status status = readContainer();
    m_changeTrackingStack.removeLast();
    return status;
}

/// Changes are shown, not tracked.
void DocxXmlDocumentReader::addRevisionFormatting()
{
    if (m_changeTrackingStack.isEmpty())
        return;
    const QByteArray line = m_changeTrackingStack.last() == Deleted ? "style:text-line-through-" : "style:text-underline-";
    const auto add = [&](const char *property, const char *value) {
        m_currentTextStyle.addProperty((line + property).constData(), value, VyGenStyle::TextType);
    };
    add("mode", "continuous");
    add("style", "solid");
    add("type", "single");
    add("width", "auto");
    constexpr char color[] = "#800080";
    m_currentTextStyle.addProperty("style:text-underline-color", color, VyGenStyle::TextType);
    m_currentTextStyle.addProperty("fo:color", color, VyGenStyle::TextType);
}

Status DocxXmlDocumentReader::read_sdt()
{
    return readElement("w:sdt", [this] { return isElement("w:sdtContent") ? readContainer() : VyFilter::StatusOk; });
}
