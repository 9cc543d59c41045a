// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxReader.h"
#include "DocxXmlDocumentReader.h"

#include <MarkupBuffer.h>
#include <QScopedValueRollback>
#include <VyGenStyles.h>
#include <VyOdf.h>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

// Turns fields, links, bookmarks, comments, notes and tracked changes into markup of the text
// body. A begin mark pushes a field on m_text.fields, the separate mark has its instruction
// parsed, and the end mark pops it and lets writeField() write it, unless a field around it takes
// its text. Links and notes depend on state in m_text: openLink and linkOfRuns say which link the
// text is in, and note holds a reference until writeNote() writes it. Marks met outside a
// paragraph wait in pendingMarkup.
Status DocxXmlDocumentReader::read_fldChar()
{
    const QString type = attribute("w:fldCharType");
    DocxFieldStack &fields = m_text.fields;
    if (type == "begin") {
        fields.push(DocxField());
        fields.innermost().isLocked = readBooleanAttr("w:fldLock");
        return readFormField(fields.innermost().text);
    }
    if (type == "separate" && !fields.isEmpty()) {
        separate(fields.innermost());
        fields.innermost().isSeparatedInRun = true;
    } else if (type == "end" && !fields.isEmpty()) {
        endField();
    }
    return VyFilter::StatusOk;
}

/// What a form was filled in with, where that is no text: a box that is ticked or not, or one of a list.
Status DocxXmlDocumentReader::readFormField(QString &text)
{
    bool isChecked = false, isFilled = false; // else with what it usually is
    int chosen = 0;
    QStringList entries;
    // Calls itself for the elements that hold others, so settings are found at whatever depth they
    // stand.
    const std::function<void()> readChild = [&] {
        const bool isBox = isElement("w:checkBox");
        if (isBox || isElement("w:ddList") || isElement("w:ffData")) {
            // The children come first, because the box can be drawn only once its state is known.
            readElement(qualifiedName().toUtf8(), readChild);
            if (isBox)
                text = QChar(isChecked ? 0x2612 : 0x2610);
        } else if (isElement("w:checked") || isElement("w:result") || (isElement("w:default") && !isFilled)) {
            // Once a real value has been seen, a default that follows is no longer looked at; a
            // default that came before is overwritten.
            isFilled = !isElement("w:default");
            // A w:checked without a value means ticked. The same elements serve lists, where the
            // value is the index of an entry.
            isChecked = readBooleanAttr("w:val", true);
            chosen = value().toInt();
        } else if (isElement("w:listEntry")) {
            entries << value();
        }
    };
    const Status status = readElement("w:fldChar", readChild);
    // An index outside the list gives an empty text. With the entries "Yes" and "No", a result of
    // 1 gives "No", and no result at all gives "Yes".
    if (!entries.isEmpty())
        text = entries.value(chosen);
    return status;
}

void DocxXmlDocumentReader::read_instrText()
{
    // Read even when no field wants it, so that the parser gets past the element.
    const QString text = readElementText(SkipChildElements);
    // One instruction may be split over several of these elements, so each piece is appended.
    // After the separate mark it is complete and takes no more.
    if (!m_text.fields.isEmpty() && !m_text.fields.innermost().hasResult)
        m_text.fields.innermost().instructionText += text;
}

/// A reference to a place that isn't there is as good as its text.
void DocxXmlDocumentReader::separate(DocxField &field)
{
    field.separate();
    // Has to follow field.separate(), which would set the kind to Computed again. The ending
    // covers REF itself as well as kinds such as PAGEREF.
    if (field.kind == DocxField::Computed && field.instruction.kind().endsWith("REF") && !context().filter->hasBookmark(field.instruction.argument()))
        field.kind = DocxField::Plain;
}

void DocxXmlDocumentReader::endField()
{
    // Taken off the stack before it is written, so that writeField() asks only the fields around
    // it and the field can't take its own text.
    DocxField field = m_text.fields.pop();
    // A field without a separate mark has no result, and its instruction is parsed only here.
    if (!field.hasResult)
        separate(field);
    writeField(field);
}

void DocxXmlDocumentReader::writeField(const DocxField &field)
{
    // The text has three sources: what a computed field has gathered, what a form was filled in
    // with, or else the replacement that the instruction offers.
    const bool isComputed = field.kind == DocxField::Computed;
    const bool isForm = !isComputed && !field.text.isEmpty();
    QString text = isComputed || isForm ? field.text : field.instruction.replacement();
    // The result of such a field has already gone into the document as it was read; writing a
    // replacement too would show it twice.
    if (!isComputed && field.isFilled)
        text.clear();
    // takeText() comes last because it changes the fields around this one: it marks them as filled
    // and may add the text to a computed one. It must not run for a field that shows nothing.
    if (!m_text.fields.isShown() || (!isComputed && text.isEmpty()) || m_text.fields.takeText(text))
        return;
    if (!field.textStyle.isEmpty()) {
        m_bodyWriter->startElement("text:span");
        m_bodyWriter->addAttribute("text:style-name", field.textStyle);
    }
    // Links can't be nested in the output, so inside an open one the field writes its text without
    // its own.
    const QString target = isComputed || !m_text.openLink.isEmpty() ? QString() : field.instruction.link();
    if (!target.isEmpty())
        startLink(target);
    if (isComputed)
        field.instruction.write(*m_bodyWriter, text, *m_mainStyles, m_moveToStylesXml);
    else if (isForm)
        m_bodyWriter->addTextSpan(text);
    else
        field.instruction.writeReplacement(*m_bodyWriter, *m_mainStyles, m_moveToStylesXml);
    if (!target.isEmpty())
        m_bodyWriter->endElement();
    if (!field.textStyle.isEmpty())
        m_bodyWriter->endElement();
}

/// A field whose end mark is missing must not swallow the paragraphs that follow.
void DocxXmlDocumentReader::closeParagraphFields()
{
    for (DocxField &field : m_text.fields) {
        const bool isWaiting = !field.hasResult;
        // Links and plain fields with a result may go on over several paragraphs, and so may a
        // computed one that has no text yet.
        if (!isWaiting && (field.kind != DocxField::Computed || field.text.isEmpty()))
            continue;
        // The field stays on the stack, since its end mark may still come. It is copied and reset
        // before writeField() runs; otherwise takeText() would find it still computed and give it
        // its own text back. Whatever follows in its result is then plain text of the document.
        const DocxField finished = field;
        field = DocxField();
        field.hasResult = true;
        if (!isWaiting)
            writeField(finished);
    }
}

QString DocxXmlDocumentReader::linkOfText() const
{
    // An element that is already open goes first, then the hyperlink whose runs carry the link
    // themselves, then the nearest link field.
    if (!m_text.openLink.isEmpty())
        return m_text.openLink;
    return m_text.linkOfRuns.isEmpty() ? m_text.fields.link() : m_text.linkOfRuns;
}

// Leaves the element open: the caller writes the content and ends it.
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
    field.instructionText = attribute("w:instr");
    // Has to be set before separate(), which treats a locked date as plain text.
    field.isLocked = readBooleanAttr("w:fldLock");
    separate(field);
    m_text.fields.push(field);
    // Taken after the push, so it counts this field too. If it is 2 and the content leaves a begin
    // mark without an end, the depth is 3 afterwards and popTo() cuts it back to 2, so that
    // endField() ends this field and not the stray one. A lower depth means that a surplus end
    // mark inside has already ended it.
    const int depth = m_text.fields.depth();
    const Status status = readContainer();
    if (status == VyFilter::StatusOk && m_text.fields.depth() >= depth) {
        m_text.fields.popTo(depth);
        endField();
    }
    return status;
}

Status DocxXmlDocumentReader::read_hyperlink()
{
    // Drops the path of the part and the slash behind it: five characters when the path is "word".
    const QString target = relationshipTarget(attribute("r:id")).mid(m_context->path.size() + 1);
    const QString anchor = attribute("w:anchor");
    QString link = target.isEmpty() || target == "NULL" ? QString() : encodedUrl(target);
    // With no target, the anchor alone makes a link within the document, such as "#name".
    if (!anchor.isEmpty())
        link += '#' + anchor;

    // A hyperlink inside an open one is read for its content alone.
    const bool isLink = !link.isEmpty() && m_text.openLink.isEmpty();
    // Here no element is opened around the content; the runs get the link through linkOfText()
    // instead.
    if (isLink && hasLinksInSpans()) {
        const QScopedValueRollback<QString> linkOfRuns(m_text.linkOfRuns, link);
        return readContainer();
    }
    // The content is held back, because a link element is wanted only if there is something to put
    // in it.
    Utils::XmlWriteBuffer content;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        // Set while the content is read, so that fields and hyperlinks inside don't open links of
        // their own; the old value is back before startLink() runs.
        const QScopedValueRollback<QString> openLink(m_text.openLink, isLink ? link : m_text.openLink);
        const Status status = readContainer();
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

void DocxXmlDocumentReader::read_bookmarkStart()
{
    const QString id = attribute("w:id"), name = attribute("w:name");
    if (id.isEmpty() || name.isEmpty())
        return;
    // The end mark carries just the id, so the name is kept for it.
    m_bookmarkNames[id] = name;
    // Escaped by hand, since the markup is inserted as it is.
    writeMark("<text:bookmark-start text:name=\"" + name.toHtmlEscaped() + "\"/>");
}

void DocxXmlDocumentReader::read_bookmarkEnd()
{
    // Taking the name out makes a second end mark with the same id write nothing.
    const QString name = m_bookmarkNames.take(attribute("w:id"));
    if (!name.isEmpty())
        writeMark("<text:bookmark-end text:name=\"" + name.toHtmlEscaped() + "\"/>");
}

/// Between paragraphs there is no place for it: the next one takes it.
void DocxXmlDocumentReader::writeMark(const QString &markup)
{
    if (m_text.paragraph)
        m_bodyWriter->addCompleteElement(markup);
    else
        m_text.pendingMarkup += markup;
}

/// A comment stands where its range starts, or at its mark when it has no range.
void DocxXmlDocumentReader::readComment()
{
    const QString id = attribute("w:id");
    if (m_isNote || m_writtenComments.contains(id))
        return;
    // Remembered by id, so whichever of the two marks is read first places the comment and the
    // other is ignored.
    m_writtenComments.insert(id);
    writeMark("<office:annotation>" + context().data.comments.value(id) + "</office:annotation>");
}

void DocxXmlDocumentReader::read_footnoteReference()
{
    readNoteReference("footnote", "ftn", context().data.footnotes);
}

void DocxXmlDocumentReader::read_endnoteReference()
{
    readNoteReference("endnote", "endn", context().data.endnotes);
}

void DocxXmlDocumentReader::readNoteReference(const char *noteClass, const char *idPrefix, const QMap<QString, QString> &bodies)
{
    if (m_isNote) // notes that held each other's text would grow without end
        return;
    const QString id = attribute("w:id");
    m_text.note = {noteClass, idPrefix + id, bodies.value(id)};
    // A custom mark is text that is still to come, so the note waits in m_text.note until its mark
    // is known.
    if (!readBooleanAttr("w:customMarkFollows"))
        writeNote(QString());
}

/// The text of a note repeats a typed mark, which readers put in front of it themselves.
static QString withoutMark(QString body, const QString &mark)
{
    // The pattern steps over the tags at the very start and removes the mark right behind them,
    // while the same characters further on stay. With the mark "*", a paragraph that begins "*
    // See" keeps " See". The mark is escaped as markup first, because the body is markup.
    if (!mark.isEmpty())
        body.replace(QRegularExpression("^((?:<[^>]*>)*)" + QRegularExpression::escape(mark.toHtmlEscaped())), QStringLiteral("\\1"));
    return body;
}

void DocxXmlDocumentReader::writeNote(const QString &mark)
{
    // Leaves the pending note empty, so it can't be written twice.
    const DocxNote note = std::exchange(m_text.note, DocxNote());
    if (m_writtenNotes.contains(note.id)) { // several marks may lead to one text
        m_bodyWriter->startElement("text:note-ref");
        m_bodyWriter->addAttribute("text:ref-name", note.id);
        m_bodyWriter->addAttribute("text:note-class", note.noteClass);
        m_bodyWriter->addAttribute("text:reference-format", "text");
        m_bodyWriter->addTextNode(mark.isEmpty() ? m_writtenNotes.value(note.id) : mark);
        m_bodyWriter->endElement();
        return;
    }
    // Must come before noteMarkup(), which looks the citation up here. Only notes without a typed
    // mark are counted, each class for itself: an automatic one, one marked "*" and another
    // automatic one show 1, * and 2.
    m_writtenNotes.insert(note.id, mark.isEmpty() ? QString::number(++m_noteCounts[note.noteClass]) : mark);
    const QString markup = noteMarkup(note, mark);
    // Inside a box the note itself is set aside in m_notesInBoxes, and a raised citation takes its
    // place in the text.
    if (m_openBoxes == 0) {
        m_bodyWriter->addCompleteElement(markup);
        return;
    }
    m_notesInBoxes += markup;
    VyGenStyle raised(VyGenStyle::TextAutoStyle, "text");
    raised.setAutoStyleInStylesDotXml(m_moveToStylesXml);
    raised.addProperty("style:text-position", "super 58%");
    m_bodyWriter->startElement("text:span");
    m_bodyWriter->addAttribute("text:style-name", m_mainStyles->insert(raised));
    m_bodyWriter->addTextNode(m_writtenNotes.value(note.id));
    m_bodyWriter->endElement();
}

QString DocxXmlDocumentReader::noteMarkup(const DocxNote &note, const QString &mark)
{
    MarkupBuffer markup;
    VyXmlWriter &writer = *markup.writer();
    writer.startElement("text:note");
    writer.addAttribute("text:id", note.id);
    writer.addAttribute("text:note-class", note.noteClass);
    writer.startElement("text:note-citation");
    // The label is set for a typed mark alone; a counted note has just its number as text.
    if (!mark.isEmpty())
        writer.addAttribute("text:label", mark);
    writer.addTextNode(m_writtenNotes.value(note.id));
    writer.endElement();
    writer.startElement("text:note-body");
    writer.addCompleteElement(withoutMark(note.body, mark));
    writer.endElement();
    writer.endElement();
    return markup.text();
}

Status DocxXmlDocumentReader::readInsertion()
{
    return readChange(DocxChange::Inserted);
}

Status DocxXmlDocumentReader::readDeletion()
{
    return readChange(DocxChange::Deleted);
}

Status DocxXmlDocumentReader::readChange(DocxChange change)
{
    // The innermost change decides how the text looks; the outer one applies again after it.
    const QScopedValueRollback<DocxChange> outer(m_change, change);
    return readContainer();
}

/// Changes are shown, not tracked.
void DocxXmlDocumentReader::addRevisionFormatting()
{
    if (m_change == DocxChange::None)
        return;
    // The two kinds share the colour and differ in the line. For a deletion, "mode" completes the
    // name to "style:text-line-through-mode".
    const QByteArray line = m_change == DocxChange::Deleted ? "style:text-line-through-" : "style:text-underline-";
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
    // Of the children, only the content is read as text; the others, such as the properties of the
    // control, add nothing.
    return readElement("w:sdt", [this] { return isElement("w:sdtContent") ? readContainer() : VyFilter::StatusOk; });
}
