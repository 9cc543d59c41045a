// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QStringList>
#include "Parser.h"

namespace WordBin
{
/// Receives a document and writes down what it is told, a line for each call: for tests and for looking into files.
class Transcript : public SubDocumentHandler, public TextHandler, public TableHandler, public GraphicsHandler
{
public:
    /// Of the whole document, or of its visible text alone.
    enum Content {
        // Fills both lines() and text(), and replays deleted paragraphs too.
        Everything,
        // Leaves lines() empty, since tell() drops each line; only text() is of use then.
        VisibleText,
    };
    explicit Transcript(Content content = Everything);

    // False as soon as parse() fails; what was told up to then is kept. Nothing is cleared at the
    // start, so a second call adds to the first one's lines and text.
    bool read(Parser &parser);
    const QStringList &lines() const { return m_lines; }
    // Runs that are neither hidden nor a field's instruction, with a line feed behind each
    // paragraph that was told.
    QString text() const { return m_text; }

    void bodyStart() override { tell("body"); }
    void bodyEnd() override { tell("end of body"); }
    void footnoteStart() override { tell("note text"); }
    void footnoteEnd() override { tell("end of note"); }
    void annotationStart() override { tell("annotation text"); }
    void annotationEnd() override { tell("end of annotation"); }
    // The type is written as its number, which is a bit: HeaderOdd gives "header 2", FooterFirst
    // "header 32".
    void headerStart(HeaderData::Type type) override { tell(QStringLiteral("header %1").arg(type)); }
    void headerEnd() override { tell("end of header"); }

    void sectionStart(P<Word97::SEP> section) override;
    void sectionEnd() override { tell("end of section"); }
    void pageBreakFound() override { tell("page break"); }
    // The headers are told only because the functor is called here; it leads back into this
    // object's other handlers.
    void headersFound(const HeaderFunctor &headers) override { headers(); }
    void paragraphStart(P<ParagraphProperties> properties, P<Word97::CHP> mark) override;
    void paragraphEnd() override;
    void runOfText(const UString &text, P<Word97::CHP> properties) override;
    // Leaves a line but nothing in text(), as do page breaks and the numbers of notes.
    void specialCharacter(int kind, P<Word97::CHP>) override { tell(QStringLiteral("special %1").arg(kind)); }
    void footnoteFound(FootnoteData data, UString characters, P<Word97::SEP>, P<Word97::CHP>, const FootnoteFunctor &note) override;
    void annotationFound(const AnnotationData &data, const AnnotationFunctor &annotation) override;
    void annotationRangeEnd(int) override { tell("end of what the annotation is on"); }
    void deletedParagraph(const ParagraphFunctor &paragraph, const Word97::Revision &) override;
    void footnoteAutoNumber(P<Word97::CHP>) override { tell("number of note"); }
    void fieldStart(const Word97::FLD *field, P<Word97::CHP>) override;
    void fieldSeparator(const Word97::FLD *field, P<Word97::CHP>) override;
    void fieldEnd(const Word97::FLD *field, P<Word97::CHP>) override;
    void msodrawObjectFound(unsigned cp, const PictureData *picture) override;
    void bookmarkStart(const BookmarkData &bookmark) override { tell(QStringLiteral("bookmark ") + bookmark.name); }
    void bookmarkEnd(const BookmarkData &bookmark) override { tell(QStringLiteral("end of bookmark ") + bookmark.name); }
    // Replays the row on the spot; its properties aren't needed here, as tableRowStart() gets
    // them.
    void tableRowFound(const TableRowFunctor &row, P<Word97::TAP>) override { row(); }
    void tableEndFound() override { tell("end of table"); }

    void tableRowStart(P<Word97::TAP> row) override;
    void tableRowEnd() override { tell("end of row"); }
    void tableCellStart() override { tell("cell"); }
    void tableCellEnd() override { tell("end of cell"); }

private:
    // For plain literals; it goes through the other overload, so that the check of m_content
    // stands in one place.
    void tell(const char *line) { tell(QString::fromLatin1(line)); }
    void tell(const QString &line);

    Content m_content;
    QStringList m_lines;
    // Grows whatever m_content says, unlike m_lines.
    QString m_text;
    // The innermost field is the last.
    QVector<bool> m_fields; ///< Of each open field, whether its result has begun.
};
}
