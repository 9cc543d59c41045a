// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StoryReader.h"

namespace WordBin
{
namespace
{
// Cuts a text into paragraphs and table rows and hands them over in order. What a paragraph is,
// and how deep in tables it stands, is asked at its mark. Text deeper than the reader's own depth
// is gathered into a row, which goes out as a functor; when run, this makes a reader one level
// deeper that reads the cells with the same loop, so tables within tables need no code of their
// own. `m_lastRow` stands for the table still open, which has to be ended before a plain
// paragraph, another table or the end of the text.
constexpr int mostCells = 63;
constexpr int deepestTable = 30;
constexpr char16_t cellMark = 0x07, paragraphMark = 0x0D;

bool isSameTable(const Word97::TAP &a, const Word97::TAP &b)
{
    return a.dxaAbs == b.dxaAbs && a.dyaAbs == b.dyaAbs && a.pcHorz == b.pcHorz && a.pcVert == b.pcVert && a.fBiDi == b.fBiDi;
}
}

StoryReader::StoryReader(Reading &reading, Part part, const P<Word97::SEP> &section, int depth)
    : m_reading(reading)
    , m_part(part)
    , m_section(section)
    , m_depth(depth)
    , m_paragraphs(reading, part, section)
{
}

void StoryReader::read(const Range &story)
{
    // Bookmarks before this story are not its own. Rows set their own starting place in `readRow`
    // instead.
    m_paragraphs.setReportedUntil(story.start);
    readText(story);
}

void StoryReader::readText(const Range &text)
{
    quint32 plainUntil = text.start; // behind cells that have no row end
    for (quint32 cp = text.start; cp < text.end;) {
        const quint32 next = paragraphEnd(cp, text.end);
        ParagraphState properties = propertiesOf(next);
        // Beyond the deepest level, or inside cells already found to lack a row end, the text is
        // read as plain paragraphs, so nothing of it is lost.
        if (properties.tableDepth() > m_depth && m_depth < deepestTable && cp >= plainUntil) {
            Row row;
            if (findRow({cp, text.end}, row)) {
                handOverRow(row, text.end);
                cp = row.mark + 1;
                continue;
            }
            // Spares the paragraphs up to there a search of their own over the same stretch.
            plainUntil = row.mark;
        }
        if (cp > text.start && next == text.end && next == cp + 1 && isOnlySectionEnd(cp))
            break;
        endTable();
        tellProgress(cp);
        // Cells without a row end come through here too and must not pass for table text at the
        // outermost level.
        properties.fInTable = m_depth > 0;
        readParagraph({cp, next}, properties, text);
        cp = next;
    }
    endTable();
}

/// The mark of a section alone in its paragraph takes no line.
bool StoryReader::isOnlySectionEnd(quint32 cp) const
{
    constexpr char16_t sectionMark = 0x0C;
    if (m_part != Body || m_depth > 0 || m_reading.document.text().at(int(cp)) != sectionMark)
        return false;
    const std::vector<BookmarkEvent> &events = m_reading.document.bookmarkEvents(); // those at the mark need a paragraph
    // Keys count in halves of a place, so a mark at 50 covers 100 to 102. The place is widened
    // before it is doubled, which keeps large ones from overflowing.
    return std::none_of(events.begin(), events.end(), [key = 2 * qint64(cp)](const BookmarkEvent &event) { return event.key >= key && event.key <= key + 2; });
}

/// Takes away the space between neighbours of one style where they ask for it, as lists mostly do. Automatic space
/// keeps no items of a list apart and, where it is measured as on web pages, no text from the edge of its cell or page.
void StoryReader::readParagraph(const Range &paragraph, ParagraphState properties, const Range &story)
{
    const bool isBody = m_part == Body && m_depth == 0; // whose sections may go on in the middle of a page
    const auto isNeedless = [&](bool isAutomatic, bool isAtEdge, quint32 neighbourEnd) {
        // Has to be asked first: at place 0 there is no paragraph before, and `propertiesOf(0)`
        // would wrap round to a huge place.
        if (isAtEdge)
            return isAutomatic && !m_reading.document.doSpacesAddUp();
        if (!isAutomatic && !properties.fContextualSpacing)
            return false;
        const ParagraphState neighbour = propertiesOf(neighbourEnd);
        return (properties.fContextualSpacing && neighbour.istd == properties.istd) || (isAutomatic && properties.ilfo != 0 && neighbour.ilfo == properties.ilfo);
    };
    if (isNeedless(properties.fDyaBeforeAuto, paragraph.start == (isBody ? 0 : story.start), paragraph.start))
        properties.dyaBefore = 0;
    if (isNeedless(properties.fDyaAfterAuto, paragraph.end == story.end, paragraphEnd(paragraph.end, story.end)))
        properties.dyaAfter = 0;
    m_paragraphs.read(paragraph, properties);
}

/// The place behind the paragraph's mark, or the story's end.
quint32 StoryReader::paragraphEnd(quint32 cp, quint32 storyEnd) const
{
    const QString &text = m_reading.document.text();
    // Moves on by at least one character before the end, which the loops of `readText` and
    // `findRow` need in order to finish.
    while (cp < storyEnd) {
        const QChar character = text.at(int(cp++));
        if (character == cellMark || character == paragraphMark)
            break;
    }
    return cp;
}

/// Cells of tables within others end like paragraphs.
bool StoryReader::endsCell(quint32 mark, const ParagraphState &properties) const
{
    // Marks of tables further in belong to the contents of the cell: at depth 0 a mark of depth 2
    // is passed over.
    if (properties.tableDepth() != m_depth + 1)
        return false;
    return m_depth == 0 ? m_reading.document.text().at(int(mark)) == cellMark : properties.fInnerCellEnd || properties.fInnerRowEnd;
}

bool StoryReader::endsRow(const ParagraphState &properties) const
{
    return m_depth == 0 ? properties.fRowEnd : properties.fInnerRowEnd;
}

/// Collects cells up to the mark of the row. Without one `mark` is where plain text goes on.
bool StoryReader::findRow(const Range &from, Row &row) const
{
    quint32 cellStart = from.start;
    for (quint32 cp = from.start; cp < from.end;) {
        const quint32 next = paragraphEnd(cp, from.end);
        row.mark = next - 1;
        const ParagraphState properties = propertiesOf(next);
        if (properties.tableDepth() <= m_depth) {
            row.mark = cp;
            return false;
        }
        if (endsCell(row.mark, properties)) {
            // The paragraph of the row mark is no cell itself. A row mark without cells before it
            // counts as no row.
            if (endsRow(properties))
                return !row.cells.isEmpty();
            // Further cells are joined to the last one, so their text stays: of 65 cells the 63rd
            // takes in the last two.
            if (row.cells.size() < mostCells)
                row.cells.push_back({cellStart, next});
            else
                row.cells.last().end = next;
            cellStart = next;
        }
        cp = next;
    }
    row.mark = from.end;
    return false;
}

void StoryReader::handOverRow(const Row &found, quint32 storyEnd)
{
    const Document &document = m_reading.document;
    const quint32 behind = found.mark + 1;

    RowPlace place;
    place.first = !m_lastRow;
    place.last = behind >= storyEnd || propertiesOf(paragraphEnd(behind, storyEnd)).tableDepth() <= m_depth;
    place.cellCount = found.cells.size();
    place.textWidth = m_section->xaPage - m_section->dxaLeft - m_section->dxaRight;
    Word97::TAP properties = document.row(found.mark, place);
    const Range firstCell = found.cells.first();
    const bool startsPage = m_part == Body && m_depth == 0 && propertiesOf(paragraphEnd(firstCell.start, firstCell.end)).fPageBreakBefore;
    // Whether the row opens a table shows only in its properties, which in turn depend on its
    // place. They are therefore worked out as if the table went on, and once more if it doesn't.
    if (m_lastRow && (startsPage || !isSameTable(*m_lastRow, properties))) {
        endTable();
        place.first = true;
        properties = document.row(found.mark, place);
    }
    if (startsPage)
        m_reading.text->pageBreakFound(); // its paragraph stands in a cell, which can't begin a page

    Row row = found;
    row.bookmarksFrom = m_paragraphs.reportedUntil();
    const P<Word97::TAP> tap = SharedPtr<Word97::TAP>::create(properties);
    // Holds copies of the row, section and depth and nothing of this reader, so it doesn't depend
    // on how far this one has moved on. `reading` is held by reference and has to outlive it.
    const TableRowFunctor replay([&reading = m_reading, part = m_part, section = m_section, depth = m_depth + 1, row, tap] {
        StoryReader(reading, part, section, depth).readRow(row, tap);
    });
    m_lastRow = tap;
    m_reading.text->tableRowFound(replay, tap);
    // Bookmarks inside the row are left to the functor, which starts at `bookmarksFrom`.
    m_paragraphs.setReportedUntil(found.mark);
}

void StoryReader::readRow(const Row &row, const P<Word97::TAP> &tap)
{
    m_paragraphs.setReportedUntil(row.bookmarksFrom);
    m_reading.table->tableRowStart(tap);
    // Goes by the cell count of the properties, not by the cells found: a cell without text still
    // gets its start and end. `readText` closes inner tables before the cell ends.
    for (int cell = 0; cell < tap->itcMac; ++cell) {
        m_reading.table->tableCellStart();
        readText(row.cells.value(cell));
        m_reading.table->tableCellEnd();
    }
    m_reading.table->tableRowEnd();
}

void StoryReader::endTable()
{
    if (!m_lastRow)
        return;
    m_lastRow.clear();
    m_reading.text->tableEndFound();
}

void StoryReader::tellProgress(quint32 cp)
{
    const Range body = m_reading.document.part(Body);
    if (m_part != Body || m_depth > 0 || body.isEmpty())
        return;
    // In 32 bits the product would overflow from about 43 million characters on.
    const int percent = int(quint64(cp) * 100 / body.end);
    if (percent != m_progress)
        m_reading.subDocument->setProgress(percent);
    m_progress = percent;
}
}
