// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlDocumentReader.h"

#include "DocxPageFlow.h"
#include "DocxReader.h"

#include <KLocalizedString>
#include <QScopedValueRollback>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

// Walks through the main part's body and hands each element to the method that reads it, writing
// the result as ODF text section by section. Text is gathered in a buffer until its section ends,
// since only then are the section's properties known. Headers, notes and comments use the same
// content reading, but get their text back as markup. Nested texts each have their own m_text,
// which is put back afterwards.
DocxXmlDocumentReader::DocxXmlDocumentReader(VyOdfWriters *writers)
    : VmlReader(writers)
{
}

DocxXmlDocumentReader::~DocxXmlDocumentReader() = default;

Status DocxXmlDocumentReader::read(RevaZivReaderContext *context)
{
    m_pages = std::make_unique<DocxPageFlow>(*static_cast<DocxXmlDocumentReaderContext *>(context)->filter, *m_mainStyles);
    static constexpr ElementReader readers[] = {
        {"w:body", &DocxXmlDocumentReader::read_body},
        {"w:background", &DocxXmlDocumentReader::read_background},
    };
    // The pages object must exist before this, and is finished only once the whole body has been
    // read.
    const Status status = readRoot(context, "w:document", [this] { return readBy(readers); });
    m_pages->finish();
    // Which notes occur is known only now. A class that was used but never configured gets the
    // usual configuration.
    for (const char *noteClass : {"footnote", "endnote"}) {
        if (m_noteCounts.contains(noteClass) && !m_configuredNotes.contains(noteClass))
            readNoteConfiguration(noteClass, false);
    }
    return status;
}

Status DocxXmlDocumentReader::readTextPart(RevaZivReaderContext *context, const char *element, QString &markup)
{
    m_context = static_cast<DocxXmlDocumentReaderContext *>(context);
    return startPart(element, Schemas::wordprocessingml) ? readText(markup) : failure();
}

Status DocxXmlDocumentReader::readNotes(RevaZivReaderContext *context, const char *element, const char *noteElement,
                                        QMap<QString, QString> DocxDocumentData::*bodies)
{
    return readRoot(context, element, [&] {
        if (!isElement(noteElement))
            return;
        // The id is taken first, as reading the text moves the parser on to other elements.
        const QString id = attribute("w:id");
        QString markup;
        readText(markup);
        if (!id.isEmpty())
            (this->context().data.*bodies)[id] = markup;
    });
}

Status DocxXmlDocumentReader::read_body()
{
    // Progress is reported at the 41st child, the 81st and so on. It maps the position in the file
    // to the range from 45 to 100: halfway through gives 45 + 27 = 72.
    constexpr int reportEvery = 40, firstPercent = 45;
    int children = 0;
    bool isLastSectionEnded = false;
    Utils::XmlWriteBuffer text; // of one section
    Utils::BodyWriterScope scope(text, m_bodyWriter);
    const Status status = readElement("w:body", [&] {
        if (++children > reportEvery) {
            context().filter->reportProgress(firstPercent + int(device()->pos() * (100 - firstPercent) / qMax<qint64>(1, device()->size())));
            children = 1;
        }
        // Set anew for each child, so after the loop it tells whether the very last one was a
        // w:sectPr.
        isLastSectionEnded = isElement("w:sectPr");
        if (isLastSectionEnded) {
            // What still waits for a paragraph belongs to this section and must be in its text
            // before the section ends.
            writePending();
            read_sectPr();
        } else {
            readContent();
        }
        // Checked after every child, as a section can also end inside a paragraph.
        if (m_isSectionEnded)
            writeSection(text);
    });
    if (status != VyFilter::StatusOk || isLastSectionEnded)
        return status;
    // With no closing w:sectPr, the remaining text is still in the buffer. Ending a default
    // section gets it written.
    writePending();
    DocxSection section;
    section.isContinuous = true; // some documents have several bodies
    endSection(section);
    writeSection(text);
    return status;
}

Status DocxXmlDocumentReader::readContent()
{
    using This = DocxXmlDocumentReader;
    // Kept apart from the others because these need a paragraph around them: a run directly in a
    // cell gets one of its own.
    static constexpr ElementReader inlines[] = {
        {"w:r", &This::read_r},
        {"w:hyperlink", &This::read_hyperlink},
        {"w:fldSimple", &This::read_fldSimple},
        {"m:oMath", &This::read_oMath},
        {"m:oMathPara", &This::read_oMathPara},
    };
    static constexpr ElementReader others[] = {
        {"w:p", &This::read_p},
        {"w:tbl", &This::read_tbl},
        {"w:bookmarkStart", &This::read_bookmarkStart},
        {"w:bookmarkEnd", &This::read_bookmarkEnd},
        {"w:sdt", &This::read_sdt},
        {"w:altChunk", &This::read_altChunk},
        {"w:ins", &This::readInsertion},
        {"w:moveTo", &This::readInsertion},
        {"w:del", &This::readDeletion},
        {"w:moveFrom", &This::readDeletion},
        {"w:commentRangeStart", &This::readComment},
        {"w:smartTag", &This::readContainer},
        {"w:customXml", &This::readContainer},
        {"w:dir", &This::readContainer},
        {"w:bdo", &This::readContainer},
        {"mc:AlternateContent", &This::read_AlternateContent},
    };
    const auto isHere = [this](const ElementReader &reader) { return isElement(reader.element); };
    if (std::any_of(std::begin(inlines), std::end(inlines), isHere))
        return m_text.paragraph ? readBy(inlines) : readParagraph([this] { return readBy(inlines); });
    const bool isRow = isElement("w:tr");
    if (!isRow && !isElement("w:tc"))
        return readBy(others);
    // Where no table can stand, rows and cells are only passed through for their text. Elsewhere,
    // one outside any table is skipped.
    if (!canHoldBlocks())
        return readContainer();
    return !m_text.table ? VyFilter::StatusOk : (isRow ? read_tr() : read_tc());
}

Status DocxXmlDocumentReader::read_altChunk()
{
    const auto write = [this] {
        writeText(i18n("[Another document that was inserted here has been left out.]"));
        return VyFilter::StatusOk;
    };
    return m_text.paragraph ? write() : readParagraph(write);
}

Status DocxXmlDocumentReader::readContainer()
{
    // Calls readContent for each child, which may come back here, so containers can be nested in
    // any way. The name is copied because the parser's own changes as it moves on.
    return readElement(qualifiedName().toUtf8(), [this] { return readContent(); });
}

Status DocxXmlDocumentReader::readText(DocxText::Place place)
{
    // The inner text starts with a fresh state, and both values return to the outer text's on
    // every way out. Pending content must therefore be written before this method returns, while
    // m_text is still the inner one.
    const QScopedValueRollback<DocxText> outerText(m_text, DocxText(place));
    const QScopedValueRollback<VyGenStyle> runStyle(m_currentTextStyle);
    const Status status = readContainer();
    if (status == VyFilter::StatusOk)
        writePending();
    return status;
}

Status DocxXmlDocumentReader::readText(QString &markup)
{
    Utils::XmlWriteBuffer buffer;
    Utils::BodyWriterScope scope(buffer, m_bodyWriter);
    const Status status = readText(DocxText::OnPage);
    // After a failure the caller's markup stays as it was.
    if (status == VyFilter::StatusOk)
        buffer.releaseWriter(markup);
    return status;
}

void DocxXmlDocumentReader::writePending()
{
    // The paragraph has no content of its own; it is there to carry what has been waiting.
    if (!m_text.pendingMarkup.isEmpty() || !m_text.pendingFrames.isEmpty() || !m_text.dropCap.text.isEmpty() || !m_text.frame.text.isEmpty())
        readParagraph([] { return VyFilter::StatusOk; });
}

QColor DocxXmlDocumentReader::hexColorToColor(const QString &text)
{
    bool isNumber = false;
    const uint rgb = text.toUInt(&isNumber, 16);
    // "FF8000" gives red 255, green 128, blue 0. "auto" is no number and "FFF" is too short, so
    // both give an invalid colour.
    return isNumber && text.size() == 6 ? QColor(QRgb(rgb)) : QColor();
}

VyGenStyle DocxXmlDocumentReader::automaticStyle(VyGenStyle::Type type, const char *family) const
{
    VyGenStyle style(type, family);
    // Text that ends up in styles.xml, such as that of headers, can use only automatic styles that
    // are stored there too.
    style.setAutoStyleInStylesDotXml(m_moveToStylesXml);
    return style;
}
