// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ParagraphReader.h"

namespace WordBin
{
/// Hands over a text with its paragraphs and tables: a section, a note, a header, the text of a box.
class StoryReader
{
public:
    /// `depth` tells in how many tables the text stands.
    StoryReader(Reading &reading, Part part, const P<Word97::SEP> &section, int depth = 0);

    void read(const Range &story);

private:
    struct Row {
        quint32 mark = 0;
        quint32 bookmarksFrom = 0;
        QVector<Range> cells;
    };
    void readText(const Range &text);
    quint32 paragraphEnd(quint32 cp, quint32 storyEnd) const;
    ParagraphState propertiesOf(quint32 paragraphEnd) const { return m_reading.document.paragraph(paragraphEnd - 1); }
    void readParagraph(const Range &paragraph, ParagraphState properties, const Range &story);
    bool isOnlySectionEnd(quint32 cp) const;
    bool endsCell(quint32 mark, const ParagraphState &properties) const;
    bool endsRow(const ParagraphState &properties) const;
    bool findRow(const Range &from, Row &row) const;
    void handOverRow(const Row &row, quint32 storyEnd);
    void readRow(const Row &row, const P<Word97::TAP> &tap);
    void endTable();
    void tellProgress(quint32 cp);

    Reading &m_reading;
    Part m_part;
    P<Word97::SEP> m_section;
    int m_depth;
    ParagraphReader m_paragraphs;
    P<Word97::TAP> m_lastRow; ///< Null outside tables.
    int m_progress = -1;
};
}
