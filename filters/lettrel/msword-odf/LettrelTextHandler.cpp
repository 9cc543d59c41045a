// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LettrelTextHandler.h"

#include "Conversion.h"
#include "Document.h"
#include "Field.h"
#include "LettrelGraphicsHandler.h"
#include "LettrelTableHandler.h"
#include "MasterPages.h"
#include "Paragraph.h"
#include "Table.h"
#include "TableOfContents.h"
#include "TextFrame.h"

#include <algorithm>
#include <SectionColumns.h>
#include <VyGenStyles.h>

using namespace WordBin;
using namespace WordBin::Word97;

namespace
{
// Receives the parser's events for text, fields, notes, tables and marks and writes paragraphs in
// ODF. Each text, be it the body, a cell, a note or a deletion, has its own state in m_texts; the
// last one is current, and NestedText opens and closes it. A paragraph is gathered between
// paragraphStart() and paragraphEnd(), may then be held back until the next one shows what becomes
// of it, and is written by writeParagraph(). What can't stand by itself, such as frames and
// deleted paragraphs, waits in "floats" for a paragraph. Page breaks, sections and note numbers
// are counted for the whole document.
constexpr int columnBreak = 1; // a section that begins in the next column
// Together they mark a paragraph that is in a list just for its outline level; it is written
// without a list.
constexpr int outlineList = 1, noNumber = 255;
constexpr int endnote = 1;
constexpr QChar tab('\t');
// In the estimate of how full a page is, each paragraph adds one line of this length to its
// characters.
constexpr int lineLength = 80;

// Set on the columns of each section and taken off again once a section goes on below them.
constexpr const char *unlevelledColumns = "text:dont-balance-text-columns";

// sectionStart() finds the style of the section before by this name, so it must follow from the
// number alone.
QString sectionStyle(int number)
{
    return QStringLiteral("Sect%1").arg(number);
}

QString annotationName(int number)
{
    return QStringLiteral("comment%1").arg(number);
}
}

// The state of one text. Events apply to the innermost one, so an unfinished paragraph or field
// outside is untouched while, say, a note within it is read.
struct LettrelTextHandler::Text {
    Text(VyXmlWriter &target, bool isInStyles, const QString &color)
        : writer(target)
        , inStylesDotXml(isInStyles)
        , background(color)
    {
    }

    // Belongs to whoever opened the text, and must outlive it.
    VyXmlWriter &writer;
    bool inStylesDotXml;
    bool isCell = false;
    bool isNote = false; // of whose tables readers leave out even the text
    bool isAnnotation = false; // which can hold plain paragraphs only
    bool isInShape = false;
    bool isDeletion = false;
    // The colour behind the text, which paragraphs and the shading of cells are given.
    QString background;

    std::unique_ptr<Paragraph> paragraph;
    P<ParagraphProperties> properties; // of the paragraph
    std::unique_ptr<Paragraph> held; // a large letter, or text with a changed mark, that waits for the next paragraph
    P<ParagraphProperties> heldProperties;
    std::vector<Field> fields; // the innermost last
    // While it is set, writer() leads to its entries instead of the text.
    std::unique_ptr<TableOfContents> contents;
    std::unique_ptr<Lettrel::Table> table; // whose rows are being collected
    std::unique_ptr<TextFrame> frame; // that the next paragraphs may join
    QString noteMark; // that was typed, and that the note's text repeats
    QString floats; // tables, frames and deleted paragraphs that wait for a paragraph to hold them
};

// What is nested in a text for styles.xml stays there. Without a colour of its own the text takes
// that of the body, the first in the list, and not that of the text around it.
NestedText::NestedText(LettrelTextHandler &handler, VyXmlWriter &writer, Kind kind, const QString &background)
    : m_handler(handler)
{
    handler.m_texts.push_back(std::make_unique<LettrelTextHandler::Text>(writer, kind == Header || handler.isInStylesDotXml(),
                                                                         background.isEmpty() ? handler.m_texts.front()->background : background));
    handler.text().isNote = kind == Note;
    handler.text().isAnnotation = kind == Annotation;
    handler.text().isInShape = kind == Shape;
    handler.text().isCell = kind == Cell;
    handler.text().isDeletion = kind == Deletion;
}

// Whatever is still pending gets written now, so the element around the text must still be open.
// Nested texts have to end in the reverse order of their beginning, as the last one is dropped.
NestedText::~NestedText()
{
    m_handler.finishText();
    m_handler.m_texts.pop_back();
}

LettrelTextHandler::LettrelTextHandler(Document &document, VyXmlWriter &body)
    : m_document(document)
    , m_lists(document.parser(), document.styles())
{
    m_texts.push_back(std::make_unique<Text>(body, false, document.graphics().pageColor()));
    // noteCitation() counts up before use, so this is one less than the first number: 1 gives 0
    // here and the first note gets 1. A start of 0 is treated like 1.
    m_footnoteNumber = qMax(document.parser().dop().nFtn - 1, 0);
    m_endnoteNumber = qMax(document.parser().dop().nEdn - 1, 0);
}

LettrelTextHandler::~LettrelTextHandler() = default;

bool LettrelTextHandler::isInStylesDotXml() const
{
    return text().inStylesDotXml;
}

bool LettrelTextHandler::isInCell() const
{
    return text().isCell;
}

// Tracked changes are recorded neither for what goes into styles.xml nor in annotations. There,
// deleted text is dropped and inserted text is written like any other.
bool LettrelTextHandler::keepsChanges() const
{
    return !text().inStylesDotXml && !text().isAnnotation;
}

QString LettrelTextHandler::background() const
{
    return text().background;
}

VyXmlWriter &LettrelTextHandler::writer() const
{
    return text().contents ? text().contents->entries() : text().writer;
}

// A page of 12240 twips with margins of 1800 leaves 8640; two even columns with 720 between them
// have (8640 - 720) / 2 = 3960 each. Of uneven columns the first one counts. Headers go over the
// whole width, whatever the columns.
int LettrelTextHandler::lineWidth() const
{
    if (text().isCell)
        return m_document.tables().cellWidth();
    const int width = m_section->xaPage - m_section->dxaLeft - m_section->dxaRight;
    const int gaps = isInStylesDotXml() ? 0 : m_section->ccolM1;
    return gaps == 0 || m_section->fEvenlySpaced || m_section->rgscol.isEmpty() ? (width - gaps * m_section->dxaColumns) / (gaps + 1) : m_section->rgscol.first().dxaWidth;
}

// Hands a pending page break to the next paragraph or table of the body, through this style. If
// the master pages begin a page here themselves, no break is added. Either way the break is used
// up, and the count of text on the page starts again.
void LettrelTextHandler::startPage(VyGenStyle &style)
{
    if (!isBody())
        return;
    const bool startsPages = m_document.masterPages().startPages(style, m_hasPageBreak);
    if (!startsPages && m_hasPageBreak)
        style.addProperty("fo:break-before", "page");
    if (startsPages || m_hasPageBreak)
        m_textOnPage = 0;
    m_hasPageBreak = false;
}

// The order matters: ending the paragraph may leave it held back, a table writes what was held
// before it, and the contents come last, because until then writer() leads to their entries.
void LettrelTextHandler::finishText()
{
    if (text().paragraph)
        paragraphEnd();
    if (text().table)
        tableEndFound();
    writeHeld();
    writeFloats();
    text().fields.clear();
    finishContents();
}

// Sections

void LettrelTextHandler::sectionStart(P<SEP> section)
{
    // A section that needs no new page, on the same paper as the one before.
    const bool goesOnBelow = m_sectionNumber > 0 && section->bkc <= columnBreak && m_document.masterPages().hasPaperOf(*section);
    // The style exists only if the section above had columns. Those must now be balanced, so that
    // this section can begin right below them.
    if (VyGenStyle *above = goesOnBelow ? m_document.styles().styleForModification(sectionStyle(m_sectionNumber)) : nullptr)
        above->removeProperty(unlevelledColumns);
    ++m_sectionNumber;
    m_section = section;
    const bool goesOnInNextColumn = goesOnBelow && section->bkc == columnBreak && section->ccolM1 > 0;
    // A section that goes on in the next column stays on the same page, so the master pages aren't
    // told of a new one.
    if (!goesOnInNextColumn)
        m_document.masterPages().startSection(*section, m_sectionNumber);
    if (section->ccolM1 > 0)
        openColumns(*section);
    // The exchange sets the flag only when a section with line numbers is met, so the first such
    // section decides for the document.
    if (section->nLnnMod != 0 && !std::exchange(m_hasLineNumbering, true)) // a document has one kind
        numberLines(*section);
}

void LettrelTextHandler::openColumns(const SEP &section)
{
    SectionColumns columns;
    // The field holds one less than the number of columns: 2 means three columns.
    columns.count = section.ccolM1 + 1;
    columns.space = section.dxaColumns;
    columns.hasLines = section.fLBetween;
    if (!section.fEvenlySpaced) {
        for (const SCOL &column : section.rgscol)
            columns.unlike.push_back({column.dxaWidth, column.dxaSpace});
    }

    VyGenStyle style(VyGenStyle::SectionAutoStyle, "section");
    style.addChildElement(QStringLiteral("style:columns"), columns.markup());
    style.addProperty(unlevelledColumns, true); // they are filled one after the other, unless another section goes on below them
    VyXmlWriter &body = text().writer;
    // The element stays open for the text of the section; sectionEnd() closes it, for which the
    // flag below is set.
    body.startElement("text:section");
    body.addAttribute("text:name", QStringLiteral("Section%1").arg(m_sectionNumber));
    body.addAttribute("text:style-name", m_document.styles().insert(style, sectionStyle(m_sectionNumber), VyGenStyles::KeepName));
    m_hasColumns = true;
}

void LettrelTextHandler::numberLines(const SEP &section)
{
    constexpr int newOnEachPage = 0;
    const QString &name = m_document.convertedStyles().lineNumbers;
    MarkupBuffer markup;
    markup.writer()->startElement("text:linenumbering-configuration");
    if (!name.isEmpty())
        markup.writer()->addAttribute("text:style-name", name);
    markup.writer()->addAttribute("style:num-format", "1");
    markup.writer()->addAttribute("text:number-position", "left");
    markup.writer()->addAttribute("text:offset", "0.1965in"); // without it readers show none
    markup.writer()->addAttribute("text:increment", int(section.nLnnMod));
    if (section.lnc == newOnEachPage)
        markup.writer()->addAttribute("text:restart-on-page", "true");
    markup.writer()->endElement();
    m_document.styles().insertRawOdfStyles(VyGenStyles::DocumentStyles, markup.bytes());
}

// Pending text belongs inside the section, so it is finished before the element for the columns is
// closed.
void LettrelTextHandler::sectionEnd()
{
    finishText();
    m_document.masterPages().endSection(*m_section);
    if (m_hasColumns)
        text().writer.endElement();
    m_hasColumns = false;
}

// A paragraph held back comes before the break. Written later, it would take the break for itself.
void LettrelTextHandler::pageBreakFound()
{
    writeHeld();
    m_hasPageBreak = true;
}

// Reading the headers counts their text, too, so the count is restored afterwards. The master
// pages learn whether less than half a page, 20 lines of 80 characters, stood on the page so far.
void LettrelTextHandler::headersFound(const HeaderFunctor &headers)
{
    constexpr int halfPage = 20 * lineLength;
    if (!m_document.masterPages().takesHeaders())
        return;
    const int textOnPage = m_textOnPage;
    headers();
    m_textOnPage = textOnPage;
    m_document.masterPages().endHeaders(textOnPage < halfPage);
}

// Paragraphs

int LettrelTextHandler::outlineLevel(const ParagraphProperties &properties) const
{
    if (text().isAnnotation)
        return 0;
    const ListInfo *list = properties.listInfo();
    // Levels in the list start at 0, outline levels at 1, while 0 means none.
    if (list && list->lsid == outlineList && list->nfc == noNumber)
        return properties.pap().ilvl + 1;
    return ::outlineLevel(m_document.parser().styleSheet(), properties.pap());
}

void LettrelTextHandler::paragraphStart(P<ParagraphProperties> properties, P<CHP> markProperties)
{
    // A paragraph that is still open is finished first, as its state would be overwritten below.
    if (text().paragraph)
        paragraphEnd();
    text().properties = properties;
    text().paragraph = std::make_unique<Paragraph>(m_document.parser(), m_document.styles(), text().background, isInStylesDotXml());
    if (text().contents)
        text().paragraph->setInContents();
    if (text().isDeletion)
        text().paragraph->setSaysAll();
    text().paragraph->setProperties(properties, markProperties);
    if (text().isAnnotation || text().isInShape)
        text().paragraph->setLinksInSpans();
    text().paragraph->setOutlineLevel(outlineLevel(*properties));
    const bool isBesideText = isInStylesDotXml() || text().isNote; // whose lines nobody counts
    if (m_document.parser().dop().hasLineNumbers && (isBesideText || m_section->nLnnMod == 0))
        text().paragraph->setLinesUncounted();
    // A link may go over several paragraphs. paragraphEnd() closed it in the one before, and it
    // starts anew in this one.
    if (const Field *link = openLink())
        text().paragraph->startLink(link->linkStart());
    // Comes before the floats are taken below, so that a frame that ends here is anchored in this
    // very paragraph.
    if (text().frame && !text().frame->holds(properties->pap()))
        finishFrame();
    // Paragraphs in frames don't take them; the floats wait for the next one in the running text.
    if (!TextFrame::isFramed(properties->pap()))
        text().paragraph->addMarkup(std::exchange(text().floats, QString()));
}

void LettrelTextHandler::paragraphEnd()
{
    if (!text().paragraph)
        return;
    m_textOnPage += lineLength;
    for (Field &field : text().fields) {
        // A field that would become one element has to end with the paragraph. What it has
        // gathered so far becomes ordinary text, and the rest of its result in the next paragraph
        // will, too.
        if (field.isInResult() && field.result() == Field::Element) {
            if (!field.text().isEmpty())
                text().paragraph->addText(field.text(), *field.properties());
            field.makePlain(); // no ODF field goes over several paragraphs
        }
    }
    if (openLink())
        text().paragraph->endLink();

    // Taken out of the state before writing, so that nothing is added to it any more.
    std::unique_ptr<Paragraph> paragraph = std::move(text().paragraph);
    const P<ParagraphProperties> properties = text().properties;
    // A large letter is merged with the next paragraph only in the body. Within contents or a list
    // it is written as a paragraph.
    const bool isDropCap = paragraph->isDropCap() && isBody() && !text().contents && !properties->listInfo();
    // Neither a large letter nor a framed paragraph can take in what is held back, so that is
    // written on its own.
    if (isDropCap || TextFrame::isFramed(properties->pap()))
        writeHeld();
    else if (text().held)
        joinHeld(*paragraph);
    // The next paragraph decides what becomes of this one. For "ab" with a deleted mark and then
    // "cd", "ab" waits here and joinHeld() makes one paragraph of both.
    if (isDropCap || hasChangedMark(*paragraph, *properties)) {
        text().held = std::move(paragraph);
        text().heldProperties = properties;
        return;
    }
    writeParagraph(*paragraph, *properties);
    if (text().contents && text().contents->endsWithParagraph())
        finishContents();
}

void LettrelTextHandler::writeParagraph(Paragraph &paragraph, const ParagraphProperties &properties)
{
    const ListInfo *list = properties.listInfo();
    const bool isInList = list && !(list->lsid == outlineList && list->nfc == noNumber);
    const bool isFramed = TextFrame::isFramed(properties.pap()) && !text().isAnnotation && !text().isDeletion && !paragraph.holdsNote(); // frames can't
    // A framed paragraph leaves a pending page break to the next one in the running text, to which
    // its frame will be anchored.
    if (!isFramed)
        startPage(paragraph.style());
    else if (!text().frame)
        text().frame = std::make_unique<TextFrame>(properties.pap(), m_document.styles(), isInStylesDotXml());
    VyXmlWriter &target = isFramed ? text().frame->writer() : writer();
    // The list is opened before the paragraph is written, because its style's name may still have
    // to go into the paragraph's style.
    if (isInList) {
        const QString listStyle = m_lists.open(target, properties, isInStylesDotXml(), text().isDeletion);
        if (paragraph.isHeading()) // to which readers give no other numbers than those of their style
            paragraph.style().addAttribute("style:list-style-name", listStyle);
    }
    paragraph.write(target);
    if (isInList)
        m_lists.close(target, properties);
    const QVector<TBD> &tabs = properties.pap().rgtbd;
    // The last tab of an entry is the one that leads to the page number.
    if (const char *leader = tabs.isEmpty() ? "" : Conversion::tabLeader(tabs.last().tlc); text().contents && *leader)
        text().contents->setTabLeader(QString::fromLatin1(leader));
}

// The finished frame isn't written here but joins the floats, which the next paragraph in the
// running text or writeFloats() puts into the document.
void LettrelTextHandler::finishFrame()
{
    if (const std::unique_ptr<TextFrame> frame = std::move(text().frame))
        text().floats += frame->finish();
}

// A deleted mark counts even where changes aren't recorded, as the two paragraphs have to be
// joined anyway. An inserted one matters only if it can be recorded.
bool LettrelTextHandler::hasChangedMark(const Paragraph &paragraph, const ParagraphProperties &properties) const
{
    if (text().contents || paragraph.isDropCap() || TextFrame::isFramed(properties.pap()))
        return false;
    return paragraph.mark().deleted.isMade || (paragraph.mark().inserted.isMade && keepsChanges());
}

/// A mark that was taken out leaves one paragraph, one that was put in belongs to the text up to the next paragraph.
void LettrelTextHandler::joinHeld(Paragraph &next)
{
    const std::unique_ptr<Paragraph> held = std::move(text().held);
    const CHP &mark = held->mark();
    if (held->isDropCap()) {
        next.takeDropCap(*held);
    } else if (mark.deleted.isMade) {
        // Added at the end of the held text, thus exactly where the two paragraphs meet.
        if (keepsChanges())
            held->addMarkup(m_document.changes().addDeletedMark(next.style().parentName(), mark.deleted));
        next.takeText(*held);
    } else {
        // The insertion begins at the end of the held paragraph and ends at the start of the next,
        // so it contains just the paragraph mark. Both remain paragraphs.
        const auto [start, end] = m_document.changes().addInsertion(mark.inserted);
        held->endWith(start);
        next.beginWith(end);
        writeParagraph(*held, *text().heldProperties);
    }
}

// Empties the place before writing, so the paragraph can't be written twice. It does nothing if
// none is held.
void LettrelTextHandler::writeHeld()
{
    if (const std::unique_ptr<Paragraph> held = std::move(text().held))
        writeParagraph(*held, *text().heldProperties);
}

// For the end of a text or a place before a table, where no paragraph will come to hold the
// floats: they get an empty one.
void LettrelTextHandler::writeFloats()
{
    finishFrame();
    if (text().floats.isEmpty())
        return;
    writer().startElement("text:p");
    writer().addCompleteElement(std::exchange(text().floats, QString()));
    writer().endElement();
}

void LettrelTextHandler::deletedParagraph(const ParagraphFunctor &paragraph, const Revision &revision)
{
    if (!keepsChanges())
        return;
    MarkupBuffer deleted;
    {
        // The block ends the nested text before the buffer is used; until then its last paragraph
        // may be missing.
        const NestedText nested(*this, *deleted.writer(), NestedText::Deletion, background());
        paragraph();
    }
    deleted.writer()->startElement("text:p"); // the mark went, too
    deleted.writer()->endElement();
    // A deletion leaves a marker in the text, which has to stand in a paragraph; it waits for the
    // next one.
    addFloating(m_document.changes().addDeletion(deleted.text(), revision));
}

void LettrelTextHandler::addFloating(const QString &markup)
{
    text().floats += markup;
}

void LettrelTextHandler::runOfText(const UString &run, P<CHP> properties)
{
    m_textOnPage += run.size();
    const auto holdsChanges = [](const Field &field) { return field.isInResult() && field.result() != Field::Element; };
    // A deletion can't be recorded within instructions or in a field that becomes one element, so
    // the run is dropped. Without fields the condition holds for all, and the run goes on.
    if (properties->deleted.isMade && !std::all_of(text().fields.begin(), text().fields.end(), holdsChanges))
        return;
    // A mark is compared with just the next run, as the exchange clears it. For a typed "*" and
    // the run "*[tab]Text" in a note with a hanging indent, "*" is cut off, the tab is expected
    // next and cut off in turn, and "Text" is added.
    if (const QString mark = std::exchange(text().noteMark, QString()); !mark.isEmpty() && run.startsWith(mark)) {
        if (mark != tab)
            text().noteMark = gapBehindNoteNumber();
        if (run.size() > mark.size())
            runOfText(run.mid(mark.size()), properties);
        return;
    }
    // From the innermost field outwards: the first one still in its instructions or gathering an
    // element takes the run. Other fields let it through and just note that they have a result.
    for (auto field = text().fields.rbegin(); field != text().fields.rend(); ++field) {
        if (!field->isInResult()) {
            field->addInstructions(run);
            return;
        }
        if (field->result() == Field::Element) {
            field->addText(run, properties);
            return;
        }
        field->setFilled();
    }
    if (!text().paragraph)
        return;
    if (properties->deleted.isMade) {
        if (keepsChanges()) {
            // The text is stored among the changes with its usual look; the mark of the deletion
            // is taken off first, since the change itself says that.
            CHP look = *properties;
            look.deleted = {};
            text().paragraph->addMarkup(m_document.changes().addDeletion("<text:p>" + text().paragraph->markupOf(run, look) + "</text:p>", properties->deleted));
        }
        return;
    }
    // Both are empty for text that wasn't inserted, and adding them then has no effect on the
    // markup.
    const auto [start, end] = properties->inserted.isMade && keepsChanges() ? m_document.changes().addInsertion(properties->inserted) : QPair<QString, QString>();
    text().paragraph->addMarkup(start);
    text().paragraph->addText(run, *properties);
    text().paragraph->addMarkup(end);
}

// Fields

bool LettrelTextHandler::isInInstructions() const
{
    // Looks at the outer fields, too: a field inside the instructions of another produces nothing
    // in the text.
    for (const Field &field : text().fields) {
        if (!field.isInResult())
            return true;
    }
    return false;
}

const Field *LettrelTextHandler::openLink() const
{
    for (const Field &field : text().fields) {
        if (field.isInResult() && field.result() == Field::Link)
            return &field;
    }
    return nullptr;
}

// Fields are pushed even where no paragraph is open, so that each end finds its own beginning.
void LettrelTextHandler::fieldStart(const FLD *field, P<CHP>)
{
    text().fields.emplace_back(field ? field->flt : 0);
}

void LettrelTextHandler::fieldSeparator(const FLD *, P<CHP>)
{
    if (text().fields.empty() || !text().paragraph)
        return;
    Field &field = text().fields.back();
    // Asked before this field starts its result, or it would find itself and count as a link in a
    // link.
    const bool isInLink = openLink();
    field.startResult();
    const FieldInstruction &instruction = field.instruction();
    const bool isReference = field.result() == Field::Element && instruction.kind().endsWith("REF");
    if (isReference && !m_document.parser().hasBookmark(instruction.argument()))
        field.makePlain(); // readers would show an error
    if (field.result() == Field::Link) {
        // The field is in its result by now, so isInInstructions() answers for the fields around
        // it.
        if (isInLink || isInInstructions())
            field.makePlain(); // links can't hold links
        else
            text().paragraph->startLink(field.linkStart());
    } else if (field.result() == Field::Contents) {
        // There is one table of contents at a time, and none in annotations. Another one inside
        // becomes plain text.
        if (text().contents || isInInstructions() || text().isAnnotation) {
            field.makePlain();
        } else {
            // Must come before the contents are set: from then on writer() leads to their entries,
            // where the held paragraph doesn't belong.
            writeHeld();
            text().contents = std::make_unique<TableOfContents>(++m_contentsNumber, field.instruction(), m_document.convertedStyles().contents);
            // The paragraph was begun before the contents were known, so paragraphStart() couldn't
            // tell it.
            text().paragraph->setInContents();
        }
    }
}

void LettrelTextHandler::fieldEnd(const FLD *mark, P<CHP> properties)
{
    if (text().fields.empty())
        return;
    // Taken off the list first, so that the question about instructions concerns the fields around
    // it.
    Field field = std::move(text().fields.back());
    text().fields.pop_back();
    if (!text().paragraph || isInInstructions())
        return;
    if (!field.isInResult()) {
        // A field without a separator has no stored result; starting it now settles its kind from
        // the instructions.
        field.startResult();
        if (field.result() == Field::Link || field.result() == Field::Contents)
            return; // around nothing
    }
    // Adds no text, but gives the field the properties of its end mark.
    field.addText(QString(), properties);
    // A locked date or time has to stay as it was stored, so its text is written in place of a
    // field.
    if (mark && mark->isLocked && field.instruction().showsNow() && !field.text().isEmpty()) { // readers show today even in fixed ones
        text().paragraph->addText(field.text(), *field.properties());
        fillFields();
    } else {
        finishField(field);
    }
}

void LettrelTextHandler::finishField(const Field &field)
{
    switch (field.result()) {
    case Field::Plain:
    case Field::Element:
        if (const QString markup = field.markup(m_document.styles(), isInStylesDotXml()); !markup.isEmpty()) {
            text().paragraph->addMarkup(markup, field.properties().data());
            fillFields();
        }
        break;
    case Field::Link:
        text().paragraph->endLink();
        break;
    case Field::Contents:
        // If the paragraph already has text, it is the last entry, and paragraphEnd() finishes the
        // contents after it. An empty one belongs to the text behind, so they end at once.
        if (text().contents && !text().paragraph->isEmpty())
            text().contents->endWithParagraph();
        else
            finishContents();
        break;
    }
}

/// Something stands in their results.
void LettrelTextHandler::fillFields()
{
    for (Field &field : text().fields)
        field.setFilled();
}

void LettrelTextHandler::finishContents()
{
    // Written to the text's own writer, as writer() led to the entries while these were collected.
    if (const std::unique_ptr<TableOfContents> contents = std::move(text().contents))
        contents->write(text().writer);
}

// Notes

QString LettrelTextHandler::noteCitation(int type)
{
    const DOP &dop = m_document.parser().dop();
    return type == endnote ? Conversion::noteNumber(++m_endnoteNumber, dop.nfcEdnRef) : Conversion::noteNumber(++m_footnoteNumber, dop.nfcFtnRef);
}

// The note is built in a buffer, so that it enters the paragraph around it in one piece.
void LettrelTextHandler::footnoteFound(FootnoteData data, UString characters, P<SEP>, P<CHP>, const FootnoteFunctor &note)
{
    if (!text().paragraph || isInInstructions())
        return;
    MarkupBuffer markup;
    VyXmlWriter &target = *markup.writer();
    target.startElement("text:note");
    target.addAttribute("text:note-class", data.type == endnote ? "endnote" : "footnote");
    target.startElement("text:note-citation");
    if (!data.autoNumbered)
        target.addAttribute("text:label", characters);
    target.addTextNode(data.autoNumbered ? noteCitation(data.type) : characters);
    target.endElement();
    target.startElement("text:note-body");
    {
        // The inner block finishes the note's last paragraph before the body's element is closed.
        const NestedText nested(*this, target, NestedText::Note);
        // footnoteAutoNumber() is called while the note is read and needs its kind.
        m_noteType = data.type;
        if (!data.autoNumbered)
            text().noteMark = characters;
        note();
    }
    target.endElement();
    target.endElement();
    text().paragraph->addMarkup(markup.text());
    // A frame can't hold a note, so writeParagraph() will keep this paragraph out of one.
    text().paragraph->setHoldsNote();
}

void LettrelTextHandler::footnoteAutoNumber(P<CHP> properties)
{
    constexpr int superscript = 1;
    // The first numbered note of each kind decides for the document whether the numbers are
    // raised.
    if (std::optional<bool> &isRaised = m_isNoteNumberRaised[m_noteType == endnote]; !isRaised)
        isRaised = properties->iss == superscript || properties->hpsPos > 0;
    text().noteMark = gapBehindNoteNumber();
}

/// Readers themselves keep the text from the number where its lines are indented: another tab would move it on.
QString LettrelTextHandler::gapBehindNoteNumber() const
{
    return text().properties && text().properties->pap().dxaLeft1 < 0 ? QString(tab) : QString();
}

void LettrelTextHandler::annotationFound(const AnnotationData &data, const AnnotationFunctor &annotation)
{
    if (!text().paragraph || isInInstructions())
        return;
    MarkupBuffer markup;
    VyXmlWriter &target = *markup.writer();
    target.startElement("office:annotation");
    if (data.hasRange) {
        target.addAttribute("office:name", annotationName(data.number));
        // annotationRangeEnd() writes an end only for numbers kept here, so none appears without
        // its beginning.
        m_openAnnotations.insert(data.number);
    }
    const QPair<const char *, QString> facts[] = {{"dc:creator", data.author}, {"dc:date", Conversion::timeText(data.time)}, {"meta:creator-initials", data.initials}};
    for (const auto &[element, fact] : facts) {
        if (fact.isEmpty())
            continue;
        target.startElement(element);
        target.addTextNode(fact);
        target.endElement();
    }
    {
        const NestedText nested(*this, target, NestedText::Annotation);
        annotation();
    }
    target.endElement();
    text().paragraph->addMarkup(markup.text());
}

void LettrelTextHandler::annotationRangeEnd(int number)
{
    // Removing the number succeeds once, which rules out a second end for the same annotation.
    if (text().paragraph && m_openAnnotations.remove(number))
        text().paragraph->addMarkup(QStringLiteral("<office:annotation-end office:name=\"%1\"/>").arg(annotationName(number)));
}

// Objects and marks

void LettrelTextHandler::msodrawObjectFound(unsigned globalCP, const PictureData *picture)
{
    if (!text().paragraph || isInInstructions())
        return;
    if (text().isAnnotation && !picture) // readers can't open comments with floating drawings
        return;
    MarkupBuffer markup;
    const Field *link = openLink();
    if (link) {
        markup.writer()->startElement("draw:a");
        markup.writer()->addAttribute("xlink:type", "simple");
        markup.writer()->addAttribute("xlink:href", link->target());
    }
    // Compared below to find out whether a drawing was written at all. If not, the link opened
    // around it is thrown away with the buffer, and the fields don't count as filled.
    const QByteArray empty = markup.bytes();
    m_document.graphics().write(*markup.writer(), globalCP, picture);
    if (markup.bytes() == empty)
        return;
    fillFields();
    if (link)
        markup.writer()->endElement();
    text().paragraph->addMarkup(markup.text());
}

void LettrelTextHandler::bookmarkStart(const BookmarkData &bookmark)
{
    // A bookmark that starts and ends at one place is a single element, and bookmarkEnd() then has
    // nothing to add.
    addBookmark(bookmark.startCP == bookmark.endCP ? "text:bookmark" : "text:bookmark-start", bookmark);
}

void LettrelTextHandler::bookmarkEnd(const BookmarkData &bookmark)
{
    if (bookmark.startCP != bookmark.endCP)
        addBookmark("text:bookmark-end", bookmark);
}

void LettrelTextHandler::addBookmark(const char *element, const BookmarkData &bookmark)
{
    if (!text().paragraph || isInInstructions())
        return;
    MarkupBuffer markup;
    markup.writer()->startElement(element);
    markup.writer()->addAttribute("text:name", bookmark.name);
    markup.writer()->endElement();
    text().paragraph->addMarkup(markup.text());
}

// Tables

void LettrelTextHandler::tableRowFound(const TableRowFunctor &row, P<TAP> properties)
{
    // Notes and annotations get the paragraphs of the cells at once, without a table.
    if (text().isAnnotation || text().isNote) {
        m_document.tables().writeTextOnly(row);
        return;
    }
    if (!text().table)
        text().table = std::make_unique<Lettrel::Table>();
    // Rows are only collected here, because the columns follow from the edges of all rows
    // together. tableEndFound() writes them.
    text().table->addRow(row, properties);
}

void LettrelTextHandler::tableEndFound()
{
    // Taken out of the state first, so the table isn't written again when the text is finished.
    const std::unique_ptr<Lettrel::Table> table = std::move(text().table);
    if (!table)
        return;
    // The held paragraph stands before the table; afterwards it could only follow it.
    writeHeld();
    if (!table->isFloating()) {
        writeFloats();
        m_document.tables().write(*table, writer());
        return;
    }
    MarkupBuffer markup;
    m_document.tables().write(*table, *markup.writer());
    // The blank is part of the search, so it finds the beginning of a note and not the elements
    // inside one.
    if (!markup.text().contains("<text:note ")) {
        text().floats += m_document.tables().framed(*table, markup.text());
    } else { // no reader opens a note in a table in a frame
        // Such a table is written in the running text, behind the floats that came before it.
        writeFloats();
        writer().addCompleteElement(markup.text());
    }
}
