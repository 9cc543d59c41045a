// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include "Bytes.h"

namespace Ole2
{
class Storage;
}

namespace WordBin
{
/// The texts of a document, which follow each other in one count of characters.
enum Part {
    Body,
    Footnotes,
    Headers,
    Macros,
    Annotations,
    Endnotes,
    TextBoxes,
    HeaderTextBoxes,
    PartCount,
};

/// The tables of a document by their place in the file information block.
enum class Table {
    Styles = 1,
    FootnoteReferences = 2,
    FootnoteTexts = 3,
    AnnotationReferences = 4,
    AnnotationTexts = 5,
    Sections = 6,
    HeaderTexts = 11,
    CharacterBins = 12,
    ParagraphBins = 13,
    Fonts = 15,
    BodyFields = 16,
    HeaderFields = 17,
    FootnoteFields = 18,
    AnnotationFields = 19,
    BookmarkNames = 21,
    BookmarkStarts = 22,
    BookmarkEnds = 23,
    DocumentProperties = 31,
    AssociatedStrings = 32,
    Pieces = 33,
    AnnotationAuthors = 36,
    AnnotationRanges = 37,
    OldBodyDrawings = 38, ///< Those of Word 6 and 95.
    OldHeaderDrawings = 39,
    BodyShapes = 40,
    HeaderShapes = 41,
    AnnotationStarts = 42,
    EndnoteReferences = 46,
    EndnoteTexts = 47,
    EndnoteFields = 48,
    Drawings = 50,
    RevisionAuthors = 51,
    TextBoxTexts = 56,
    TextBoxFields = 57,
    HeaderTextBoxTexts = 58,
    HeaderTextBoxFields = 59,
    Lists = 73,
    ListOverrides = 74,
    AnnotationDates = 112,
};

/// What holds the text of a Word file and all that belongs to it, in the form of Word 97.
struct Streams {
    QByteArray text, tables, data;
};

enum class FileState {
    Readable,
    Damaged, ///< Or no such file at all.
    Encrypted,
    TooOld,
};

FileState readStreams(Ole2::Storage &storage, Streams &streams);

/// The streams of a Word file and the block that says where everything lies in them.
class WordFile
{
public:
    /// Null when the file is not one that can be read.
    static std::unique_ptr<WordFile> open(const Streams &streams);

    Bytes text() const { return Bytes(m_streams.text); }
    Bytes data() const { return Bytes(m_streams.data); }

    /// Empty when the file doesn't have it.
    Bytes table(Table table) const;
    /// What lies behind a table, up to the end of the stream.
    Bytes behind(Table table) const;
    quint32 offsetOf(Table table) const;

    quint16 version() const { return m_version; }
    quint32 partStart(Part part) const { return m_partStarts[part]; }
    quint32 partEnd(Part part) const { return m_partStarts[part + 1]; }

private:
    WordFile() = default;
    bool readInformation();
    struct Place {
        quint32 offset, length;
    };
    Place place(Table table) const;

    Streams m_streams;
    quint16 m_version = 0;
    quint16 m_tableCount = 0;
    quint32 m_partStarts[PartCount + 1] = {};
};
}
