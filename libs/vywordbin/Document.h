// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <optional>
#include <QSet>
#include <QStringList>
#include "FormattedPages.h"
#include "ListTable.h"
#include "PieceTable.h"
#include "StyleTable.h"

namespace WordBin
{
/// Text between two characters, counted through all parts.
struct Range {
    quint32 start = 0, end = 0;
    bool isEmpty() const { return start >= end; }
    quint32 length() const { return isEmpty() ? 0 : end - start; }
};

/// Something that is told between two characters. They are sorted by `key`, twice the character they stand before, less 1 for ends.
struct BookmarkEvent {
    enum Kind {
        Start,
        End,
        Annotation,
    };
    qint64 key;
    int number; ///< Of the bookmark or annotation.
    Kind kind;
};

/// A document's text with the properties and tables that belong to it; whoever reads the text asks here.
class Document
{
public:
    /// Null when the file is not one that can be read.
    static std::unique_ptr<Document> open(std::unique_ptr<WordFile> file);

    const WordFile &file() const { return *m_file; }
    const QString &text() const { return m_pieces.text(); }
    const StyleTable &styles() const { return m_styles; }
    bool doSpacesAddUp() const { return m_doSpacesAddUp; } ///< Those below and above neighbours; else the larger one counts, as on web pages.
    /// Without a name for an unknown number.
    Word97::FFN font(int ftc) const { return m_fonts.value(ftc); }

    /// A part's text as far as the file really has it.
    Range part(Part part) const;
    /// The text number `i` of a part that holds many, as its table divides it.
    Range textOf(Part part, const Plc &texts, int i) const;

    /// The properties that the paragraph mark at `cp` gives to its paragraph.
    ParagraphState paragraph(quint32 cp) const;
    /// Whether properties of paragraphs change behind `cp`, whatever stands there.
    bool endsParagraph(quint32 cp) const;
    /// With its place in a list, if it has one; `mark` are the properties of the paragraph's mark.
    /// `picture` becomes the number of the picture that is its bullet.
    SharedPtr<ListInfo> listInfo(const ParagraphState &paragraph, const CharacterState &mark, int *picture = nullptr) const;

    struct Run {
        quint32 end;
        CharacterState properties;
    };
    /// The properties at `cp`, in a paragraph of style `istd`, and how far they reach.
    Run characters(quint32 cp, int istd) const;

    /// The row that ends with the mark at `cp`.
    Word97::TAP row(quint32 cp, const RowPlace &place) const;

    int sectionCount() const { return m_sections.count(); }
    Range section(int i) const;
    SectionState sectionProperties(int i) const;

    /// The second byte of a field mark's record, 0 without one.
    Word97::FLD fieldMark(Part part, quint32 cp) const;
    const std::vector<BookmarkEvent> &bookmarkEvents() const { return m_bookmarkEvents; }
    const BookmarkData &bookmark(int i) const { return m_bookmarks[std::size_t(i)]; }
    /// Null without one of that name.
    const BookmarkData *findBookmark(const QString &name) const;

    /// Notes and annotations are found by the character that refers to them.
    struct NoteTable {
        Plc references, texts;
    };
    const NoteTable &footnotes() const { return m_footnotes; }
    const NoteTable &endnotes() const { return m_endnotes; }
    const NoteTable &annotations() const { return m_annotations; }
    AnnotationData annotation(int number) const;
    /// The characters that refer to a note by a mark that somebody typed.
    const std::vector<quint32> &notesWithOwnMark() const { return m_notesWithOwnMark; }

    /// Null when there is no picture at this place of the data stream.
    P<Word97::PICF> picture(quint32 offset) const;

private:
    explicit Document(std::unique_ptr<WordFile> file);
    ParagraphState resolveParagraph(const Bytes &stored, const Bytes &pieceModifiers) const;
    void readBookmarks();
    void findAnnotationRanges();
    void findNotesWithOwnMark();

    std::unique_ptr<WordFile> m_file;
    PieceTable m_pieces;
    FormattedPages m_characterPages;
    FormattedPages m_paragraphPages;
    bool m_doSpacesAddUp;
    ListTable m_lists;
    StyleTable m_styles;
    QVector<Word97::FFN> m_fonts;
    Plc m_sections;

    /// The last answer of `paragraph`: neighbours mostly share their properties, and several ask for the same one.
    struct KnownParagraph {
        Bytes stored, pieceModifiers;
        ParagraphState state;
    };
    mutable std::optional<KnownParagraph> m_knownParagraph;

    Plc m_fields[PartCount];
    NoteTable m_footnotes, m_endnotes, m_annotations;
    QStringList m_annotationAuthors;
    QSet<int> m_annotationsWithRange;
    std::vector<quint32> m_notesWithOwnMark;
    std::vector<BookmarkData> m_bookmarks;
    QHash<QString, int> m_bookmarkNumbers; ///< By name.
    std::vector<BookmarkEvent> m_bookmarkEvents;
};
}
