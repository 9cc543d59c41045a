// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StoryReader.h"

namespace WordBin
{
namespace
{
constexpr int mostCells = 63;
constexpr char16_t cellMark = 0x07, paragraphMark = 0x0D;

bool isSameTable(const Word97::TAP &a, const Word97::TAP &b)
{
    return a.dxaAbs == b.dxaAbs && a.dyaAbs == b.dyaAbs && a.pcHorz == b.pcHorz && a.pcVert == b.pcVert && a.fBiDi == b.fBiDi;
}
}

StoryReader::StoryReader(Reading &reading, Part part, const P<Word97::SEP> &section)
    : m_reading(reading)
    , m_part(part)
    , m_section(section)
    , m_paragraphs(reading, part, section)
{
}

void StoryReader::read(const Range &story)
{
    m_paragraphs.setReportedUntil(story.start);
    quint32 plainUntil = story.start; // behind cells that have no row end
    for (quint32 cp = story.start; cp < story.end;) {
        const quint32 next = paragraphEnd(cp, story.end);
        ParagraphState properties = propertiesOf(next);
        if (properties.fInTable && cp >= plainUntil) {
            Row row;
            if (findRow({cp, story.end}, row)) {
                if (!m_reading.document.characters(row.mark, 0).properties.fDeleted)
                    handOverRow(row, story.end);
                cp = row.mark + 1;
                continue;
            }
            plainUntil = row.mark;
        }
        endTable();
        tellProgress(cp);
        properties.fInTable = false;
        readParagraph({cp, next}, properties, story);
        cp = next;
    }
    endTable();
}

/// Takes away the space between neighbours of one style where they ask for it, as lists mostly do.
void StoryReader::readParagraph(const Range &paragraph, ParagraphState properties, const Range &story)
{
    if (properties.fContextualSpacing) {
        if (paragraph.start > story.start && propertiesOf(paragraph.start).istd == properties.istd) {
            properties.dyaBefore = 0;
            properties.fDyaBeforeAuto = false;
        }
        if (paragraph.end < story.end && propertiesOf(paragraphEnd(paragraph.end, story.end)).istd == properties.istd) {
            properties.dyaAfter = 0;
            properties.fDyaAfterAuto = false;
        }
    }
    m_paragraphs.read(paragraph, properties);
}

/// The place behind the paragraph's mark, or the story's end.
quint32 StoryReader::paragraphEnd(quint32 cp, quint32 storyEnd) const
{
    const QString &text = m_reading.document.text();
    while (cp < storyEnd) {
        const QChar character = text.at(int(cp++));
        if (character == cellMark || character == paragraphMark)
            break;
    }
    return cp;
}

/// Collects cells up to the mark of the row. Without one `mark` is where plain text goes on.
bool StoryReader::findRow(const Range &from, Row &row) const
{
    const QString &text = m_reading.document.text();
    quint32 cellStart = from.start;
    for (quint32 cp = from.start; cp < from.end;) {
        const quint32 next = paragraphEnd(cp, from.end);
        row.mark = next - 1;
        const ParagraphState properties = propertiesOf(next);
        if (!properties.fInTable) {
            row.mark = cp;
            return false;
        }
        if (text.at(int(next - 1)) == cellMark && properties.tableDepth() == 1) {
            if (properties.fRowEnd)
                return !row.cells.isEmpty();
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
    place.last = behind >= storyEnd || !propertiesOf(paragraphEnd(behind, storyEnd)).fInTable;
    place.cellCount = found.cells.size();
    place.textWidth = m_section->xaPage - m_section->dxaLeft - m_section->dxaRight;
    Word97::TAP properties = document.row(found.mark, place);
    const Range firstCell = found.cells.first();
    const bool startsPage = m_part == Body && propertiesOf(paragraphEnd(firstCell.start, firstCell.end)).fPageBreakBefore;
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
    const TableRowFunctor replay([&reading = m_reading, part = m_part, section = m_section, row, tap] {
        StoryReader(reading, part, section).readRow(row, tap);
    });
    m_lastRow = tap;
    m_reading.text->tableRowFound(replay, tap);
    m_paragraphs.setReportedUntil(found.mark);
}

void StoryReader::readRow(const Row &row, const P<Word97::TAP> &tap)
{
    m_paragraphs.setReportedUntil(row.bookmarksFrom);
    m_reading.table->tableRowStart(tap);
    for (int cell = 0; cell < tap->itcMac; ++cell) {
        m_reading.table->tableCellStart();
        const Range range = row.cells.value(cell);
        for (quint32 cp = range.start; cp < range.end;) {
            const quint32 next = paragraphEnd(cp, range.end);
            const ParagraphState properties = propertiesOf(next);
            const bool isInnerRowEnd = properties.fInnerRowEnd && next == cp + 1;
            if (!isInnerRowEnd)
                readParagraph({cp, next}, properties, range);
            cp = next;
        }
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
    if (m_part != Body || body.isEmpty())
        return;
    const int percent = int(quint64(cp) * 100 / body.end);
    if (percent != m_progress)
        m_reading.subDocument->setProgress(percent);
    m_progress = percent;
}
}
