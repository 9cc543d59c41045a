// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ListWriter.h"

#include <memory>
#include <optional>
#include <Parser.h>
#include <vector>

class Document;
class Field;
class LettrelTextHandler;
class Paragraph;
class VyGenStyle;
class VyXmlWriter;

/**
 * Text within text: a cell, a note, a header.
 *
 * As long as it lives, whatever the parser tells is written there. In the end everything is closed that was
 * left open, so that no damaged file can spoil the text around.
 */
class NestedText
{
public:
    enum Kind {
        Cell,
        Note,
        Annotation,
        Box,
        Shape, ///< Less than a box can hold.
        Header,
        Deletion, ///< What was taken out, with the look that it had.
    };

    /// An empty background is that of the page.
    NestedText(LettrelTextHandler &handler, VyXmlWriter &writer, Kind kind, const QString &background = QString());
    ~NestedText();
    NestedText(const NestedText &) = delete;
    NestedText &operator=(const NestedText &) = delete;

private:
    LettrelTextHandler &m_handler;
};

/// Turns the text that the parser tells into paragraphs, lists, fields and notes of ODF.
class LettrelTextHandler : public WordBin::TextHandler
{
public:
    LettrelTextHandler(Document &document, VyXmlWriter &body);
    ~LettrelTextHandler() override;

    bool isInStylesDotXml() const;
    bool isInCell() const;
    QString background() const; ///< The colour behind the present text; empty for that of the page.
    int lineWidth() const; ///< Of the present column or cell, in twips.
    /// Lets a paragraph or table of the body begin a page, where one is due.
    void startPage(VyGenStyle &style);
    /// ODF has one look for the numbers in front of all notes: that of the first one.
    bool isNoteNumberRaised(bool ofEndnotes) const { return m_isNoteNumberRaised[ofEndnotes].value_or(true); }
    /// The next paragraph holds this.
    void addFloating(const QString &markup);
    /// Closes what is open in the present text.
    void finishText();

    void sectionStart(WordBin::P<WordBin::Word97::SEP> section) override;
    void sectionEnd() override;
    void pageBreakFound() override;
    void headersFound(const WordBin::HeaderFunctor &headers) override;
    void paragraphStart(WordBin::P<WordBin::ParagraphProperties> properties, WordBin::P<WordBin::Word97::CHP> markProperties) override;
    void paragraphEnd() override;
    void deletedParagraph(const WordBin::ParagraphFunctor &paragraph, const WordBin::Word97::Revision &revision) override;
    void runOfText(const WordBin::UString &text, WordBin::P<WordBin::Word97::CHP> properties) override;
    void footnoteFound(WordBin::FootnoteData data, WordBin::UString characters, WordBin::P<WordBin::Word97::SEP> section,
                       WordBin::P<WordBin::Word97::CHP> properties, const WordBin::FootnoteFunctor &note) override;
    void footnoteAutoNumber(WordBin::P<WordBin::Word97::CHP> properties) override;
    void annotationFound(const WordBin::AnnotationData &data, const WordBin::AnnotationFunctor &annotation) override;
    void annotationRangeEnd(int number) override;
    void fieldStart(const WordBin::Word97::FLD *field, WordBin::P<WordBin::Word97::CHP> properties) override;
    void fieldSeparator(const WordBin::Word97::FLD *field, WordBin::P<WordBin::Word97::CHP> properties) override;
    void fieldEnd(const WordBin::Word97::FLD *field, WordBin::P<WordBin::Word97::CHP> properties) override;
    void msodrawObjectFound(unsigned globalCP, const WordBin::PictureData *picture) override;
    void bookmarkStart(const WordBin::BookmarkData &bookmark) override;
    void bookmarkEnd(const WordBin::BookmarkData &bookmark) override;
    void tableRowFound(const WordBin::TableRowFunctor &row, WordBin::P<WordBin::Word97::TAP> properties) override;
    void tableEndFound() override;

private:
    friend class NestedText;
    struct Text;

    Text &text() const { return *m_texts.back(); }
    bool isBody() const { return m_texts.size() == 1; }
    bool keepsChanges() const; ///< Headers and comments show what holds now.
    VyXmlWriter &writer() const; ///< Where finished paragraphs go.

    int outlineLevel(const WordBin::ParagraphProperties &properties) const;
    void writeParagraph(Paragraph &paragraph, const WordBin::ParagraphProperties &properties);
    bool hasChangedMark(const Paragraph &paragraph, const WordBin::ParagraphProperties &properties) const;
    void joinHeld(Paragraph &next);
    void writeHeld();
    void finishFrame();
    void writeFloats();

    void addBookmark(const char *element, const WordBin::BookmarkData &bookmark);
    bool isInInstructions() const;
    const Field *openLink() const;
    void finishField(const Field &field);
    void fillFields();
    void finishContents();

    void openColumns(const WordBin::Word97::SEP &section);
    void numberLines(const WordBin::Word97::SEP &section);
    QString noteCitation(int type);
    QString gapBehindNoteNumber() const;

    Document &m_document;
    ListWriter m_lists;
    std::vector<std::unique_ptr<Text>> m_texts; // the body, and what is nested in it
    WordBin::P<WordBin::Word97::SEP> m_section;
    QSet<int> m_openAnnotations;
    int m_textOnPage = 0; // in characters, at least since the last page began
    int m_sectionNumber = 0;
    int m_contentsNumber = 0;
    int m_footnoteNumber = 0;
    int m_endnoteNumber = 0;
    int m_noteType = 0; // of the last one
    std::optional<bool> m_isNoteNumberRaised[2]; // in front of the first footnote and endnote
    bool m_hasPageBreak = false; // due before the next paragraph of the body
    bool m_hasColumns = false;
    bool m_hasLineNumbering = false;
};
