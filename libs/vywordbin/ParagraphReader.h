// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Reading.h"

namespace WordBin
{
/// Hands over paragraphs of one part of the document: runs, fields, notes, objects and bookmarks in their order.
class ParagraphReader
{
public:
    ParagraphReader(Reading &reading, Part part, const P<Word97::SEP> &section);

    /// From where on bookmarks still have to be reported; text that has no paragraph of its own leaves them to the next one.
    quint32 reportedUntil() const { return m_reportedUntil; }
    void setReportedUntil(quint32 cp) { m_reportedUntil = cp; }

    /// `paragraph` includes the mark. Breaks inside split it; one that was deleted with its mark leaves nothing.
    void read(const Range &paragraph, const ParagraphState &properties);

private:
    bool isDeleted(const Range &text, int style) const;
    void readDeleted(const Range &range, const ParagraphState &properties, CharacterState mark);
    QString deletedText(const Range &run, const CharacterState &properties);
    void readPiece(const Range &piece, quint32 end, const ParagraphProperties &properties, const CharacterState &mark);
    void readRun(const Range &run, const CharacterState &properties, int style);
    void tellText(QString text, const CharacterState &properties, int style);
    void readSpecial(quint32 cp, const CharacterState &properties);
    void readObject(quint32 cp, const CharacterState &properties);
    void readNoteReference(quint32 cp, const CharacterState &properties);
    void readAnnotationReference(quint32 cp);
    void readAnnotation(int number);
    bool isNoteWithOwnMark(quint32 cp) const;
    QChar replaced(QChar character) const;
    SharedPtr<const ListInfo> listInfo(const ParagraphState &properties, const CharacterState &mark);
    QString bulletPicture(int number);

    /// Up to the character at `key` / 2.
    void reportBookmarks(qint64 key);
    quint32 nextBookmark() const;

    Reading &m_reading;
    Part m_part;
    P<Word97::SEP> m_section;
    quint32 m_reportedUntil = 0;
    std::size_t m_nextEvent = 0;
    std::vector<bool> m_deletedFields; // open ones, and whether their results have begun
    quint32 m_object = 0; // that the open field shows
};
}
