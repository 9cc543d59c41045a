// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PropertyTranscript.h"
#include "SymbolFonts.h"
#include "WordFileWriter.h"

#include <QtTest>

// Writes small Word files piece by piece, has the parser read them and compares what it tells with
// what is expected. Some tests compare the lines of a transcript, others look at the property
// objects collected on the way or ask the parser directly. Files go through parserOf(), which
// takes the same way by a file name as a program would. The writer is declared to Qt's meta types
// because rows of test data carry whole files in a column.
Q_DECLARE_METATYPE(WordBin::WordFileWriter)

using namespace WordBin;
using namespace WordBin::Word97;

namespace
{
// The factory wants a file name, so the content takes the way over a temporary file. It is closed
// first so that the bytes are written out. The file is removed on return, hence the parser must by
// then hold whatever it will need.
SharedPtr<Parser> parserOf(const QByteArray &content)
{
    QTemporaryFile file;
    file.open();
    file.write(content);
    file.close();
    return ParserFactory::createParser(file.fileName().toStdString());
}

/// What the document's text causes, without the lines around every body.
QStringList transcriptOf(const WordFileWriter &file)
{
    const auto parser = parserOf(file.write());
    if (!parser)
        return {QStringLiteral("no parser")};
    Transcript transcript;
    transcript.read(*parser);
    // Two opening lines are dropped and the rest is cut at the first "end of section". Rows that
    // use this function therefore compare the first section only.
    return transcript.lines().mid(2, transcript.lines().indexOf(QStringLiteral("end of section")) - 2);
}

/// "|" stands for a line break inside a text.
QStringList lines(const char *text)
{
    // The split has to come first. A "|" turned into a line break before it would tear one
    // expected line in two.
    QStringList lines = QString::fromUtf8(text).split(QLatin1Char('\n'));
    return lines.replaceInStrings(QStringLiteral("|"), QStringLiteral("\n"));
}

QByteArray style(int number, const QByteArray &modifiers = {})
{
    // The parameter hides the function of the same name, which is why the call is qualified. A
    // paragraph's entry is the style in two bytes and then the modifiers.
    return WordBin::number(quint32(number), 2) + modifiers;
}

const QByteArray bold = modifier(0x0835, 1), notBold = modifier(0x0835, 0), special = modifier(0x0855, 1);
// The mark that ends a row is itself a paragraph in the table, so it carries both modifiers.
const QByteArray inTable = modifier(0x2416, 1), rowEnd = inTable + modifier(0x2417, 1);

// Builds the modifier that defines a row: the count of cells, the edges, then 20 bytes for each
// cell that start with its flags. Cells have one edge more than their number, so edges must not be
// empty. For {0, 1000, 3000} and two flags the operand takes 1 + 3 * 2 + 2 * 20 = 47 bytes.
QByteArray cells(const QVector<int> &edges, const QVector<int> &flags)
{
    QByteArray operand = number(quint32(edges.size() - 1), 1);
    for (const int edge : edges)
        operand += number(quint32(edge), 2);
    for (const int flag : flags)
        operand += number(quint32(flag), 2) + QByteArray(18, 0);
    return modifier(0xD608, operand);
}
}

// Qt Test runs the private slots as tests. A slot whose name ends in _data fills the table of rows
// for the slot it is named after, which then runs once for each row.
class ParserTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void files_data();
    void files();
    void text_data();
    void text();
    void signs_data();
    void signs();
    void boldness_data();
    void boldness();
    void paragraphProperties();
    void spaceBetweenAlikes();
    void automaticSpace_data();
    void automaticSpace();
    void lists();
    void rows();
    void rowProperties();
    void sections();
    void headers_data();
    void headers();
    void textBoxes();
    void objectInTextBox();
    void documentRecords();
    void styles();
    void damagedFilesEnd();
};

void ParserTest::files_data()
{
    QTest::addColumn<int>("version");
    QTest::addColumn<int>("flags");
    QTest::addColumn<bool>("isRead");
    // The version and the flags alone make the difference, as the text is the same in all three
    // rows.
    QTest::newRow("Word 97") << 0xC1 << 0 << true;
    QTest::newRow("an older format") << 0x68 << 0 << false;
    QTest::newRow("encrypted") << 0xC1 << 0x0100 << false;
}

void ParserTest::files()
{
    QFETCH(int, version);
    QFETCH(int, flags);
    WordFileWriter file;
    file.text = QStringLiteral("a\r");
    file.version = quint16(version);
    file.flags = quint16(flags);
    QTEST(!parserOf(file.write()).isNull(), "isRead");
    // These bytes are no OLE storage, so the factory has to give up before it looks for streams.
    QVERIFY(!parserOf("a text with the wrong name"));
}

void ParserTest::text_data()
{
    QTest::addColumn<WordFileWriter>("file");
    QTest::addColumn<QStringList>("expected");

    // The pieces cover 5, 4 and 3 of the twelve characters: "café ", then "Ж", the mark and "ne"
    // in wide characters, then "xt" with its mark. Bold by the characters' own table begins at 2
    // and ends with the first mark; "xt" is bold through the modifier of its piece. Text is told
    // apart where a piece ends, even if both sides look the same.
    WordFileWriter pieces;
    pieces.text = QStringLiteral("caf\u00E9 \u0416\rnext\r");
    pieces.pieces = {{5, false}, {4, true}, {3, false, 0x0100 | 0x55 << 1}};
    pieces.characters = {{2, {}}, {5, bold}};
    QTest::newRow("narrow and wide pieces out of order, one with a modifier")
        << pieces << lines("paragraph of style 0\ntext \"ca\"\ntext \"f\u00E9 \" bold\ntext \"\u0416\" bold\nend of paragraph\n"
                           "paragraph of style 0\ntext \"ne\"\ntext \"xt\" bold\nend of paragraph");

    // The table of pieces is filled with one senseless byte, yet the text has to come out. The
    // sections start at 5 instead of 0, and the five characters before that must still be told as
    // part of the first section.
    WordFileWriter damaged;
    damaged.text = QStringLiteral("caf\u00E9\rnext\r");
    damaged.tables[Table::Pieces] = QByteArray(21, '\x7F');
    damaged.tables[Table::Sections] = plc({5, 10}, {number(0, 2) + number(0xFFFFFFFF, 4) + number(0, 6)});
    QTest::newRow("damaged tables of pieces and sections")
        << damaged << lines("paragraph of style 0\ntext \"caf\u00E9\"\nend of paragraph\nparagraph of style 0\ntext \"next\"\nend of paragraph");

    // Codes 0x93 and 0x94 become curly quotes, 0x0B a line break and 0x1E a hyphen, while the tab
    // and the space that does not break stay as they are.
    WordFileWriter quotes;
    quotes.text = QStringLiteral("\u0093a\u0094\tb\u000Bc\u001Ed\u00A0e\r");
    QTest::newRow("quotes of the Western code page and replaced characters")
        << quotes << lines("paragraph of style 0\ntext \"\u201Ca\u201D\tb|c-d\u00A0e\"\nend of paragraph");

    // A page break is told as an event of its own between two paragraphs. The break 0x0E splits
    // the paragraph as well but stays in the text, at the start of the second part. A mark right
    // after a page break makes an empty paragraph on the new page.
    WordFileWriter breaks;
    breaks.text = QStringLiteral("a\fb\u000Ec\r\f\rd\f\r");
    QTest::newRow("breaks split a paragraph, its mark stands on the new page")
        << breaks << lines("paragraph of style 0\ntext \"a\"\nend of paragraph\npage break\n"
                           "paragraph of style 0\ntext \"b\"\nend of paragraph\n"
                           "paragraph of style 0\ntext \"\u000Ec\"\nend of paragraph\n"
                           "page break\nparagraph of style 0\nend of paragraph\n"
                           "paragraph of style 0\ntext \"d\"\nend of paragraph\n"
                           "page break\nparagraph of style 0\nend of paragraph");

    // Here each break is the last character of a paragraph's entry, so the next part takes the
    // next style and no empty paragraph comes in between.
    WordFileWriter ownLooks;
    ownLooks.text = QStringLiteral("a\u000Eb\fc\r");
    ownLooks.paragraphs = {{2, style(1)}, {2, style(2)}, {2, style(3)}};
    QTest::newRow("a break may be the end of a paragraph with a look of its own")
        << ownLooks << lines("paragraph of style 1\ntext \"a\"\nend of paragraph\nparagraph of style 2\ntext \"\u000Eb\"\nend of paragraph\n"
                             "page break\nparagraph of style 3\ntext \"c\"\nend of paragraph");

    // Sections are given by where they end, 3 and 5, unlike pieces, paragraphs and characters,
    // which are given by their length. The page break at 2 closes the first section and must yield
    // neither a page break nor an empty paragraph. The "b" belongs to the second section and is
    // not compared.
    WordFileWriter sectionMark;
    sectionMark.text = QStringLiteral("a\r\fb\r");
    sectionMark.sections = {{3, {}}, {5, {}}};
    QTest::newRow("the mark of a section takes no line")
        << sectionMark << lines("paragraph of style 0\ntext \"a\"\nend of paragraph");

    // The modifier stands on the first paragraph of the second row. The table has to be closed
    // before the page break can be told, and a new one begins after it.
    WordFileWriter newPage;
    newPage.text = QStringLiteral("a\u0007\u0007b\u0007\u0007");
    const QByteArray breaksPage = modifier(0x2407, 1);
    newPage.paragraphs = {{2, style(0, inTable)}, {1, style(0, rowEnd)}, {2, style(0, inTable + breaksPage)}, {1, style(0, rowEnd)}};
    QTest::newRow("a page begins with a row")
        << newPage << lines("row 0 8640\ncell\nparagraph of style 0\ntext \"a\"\nend of paragraph\nend of cell\nend of row\nend of table\npage break\n"
                            "row 0 8640\ncell\nparagraph of style 0\ntext \"b\"\nend of paragraph\nend of cell\nend of row\nend of table");

    // The marks stand at 0, 2 and 4, and a last position closes the table, so there is one more
    // position than entries. The second byte of the first entry, 0x58, is the field's type 88.
    // Entries that contain a zero byte need their length given, or they would be cut there.
    WordFileWriter field;
    field.text = QStringLiteral("\u0013A\u0014B\u0015\r");
    field.characters = {{1, special}, {1, {}}, {1, special}, {1, {}}, {1, special}};
    field.tables[Table::BodyFields] = plc({0, 2, 4, 6}, {"\x13\x58", QByteArray("\x14\0", 2), QByteArray("\x15\x80", 2)});
    QTest::newRow("a field") << field
                             << lines("paragraph of style 0\nfield 88\ntext \"A\"\nresult of field\ntext \"B\"\nend of field\nend of paragraph");

    // The name takes 14 bytes, which with the 39 before it gives the 53 in the entry's length. The
    // runs name no font and so use the first, Symbol, in which "a" shows as alpha. The "(" only
    // holds a place: its modifier says which sign is shown.
    WordFileWriter marks;
    marks.characters = {{1, modifier(0x0800, 1)}, {1, {}}, {1, modifier(0x6A09, 0xF0B70000)}};
    marks.text = QStringLiteral("a?(\r");
    marks.tables[Table::Fonts] = number(1, 2) + number(0, 2) + number(53, 1) + QByteArray(39, 0) + QByteArray("S\0y\0m\0b\0o\0l\0\0\0", 14);
    QTest::newRow("deleted text is told like other text, a symbol becomes everybody's") << marks << lines("paragraph of style 0\ntext \"\u03B1\"\ntext \"?\"\ntext \"\u2022\"\nend of paragraph");

    // Uses the fonts of the row before. The private place 0xF071 and the letter "q", 0x71, mean
    // the same sign, so both must become theta, and the space between them stays a space.
    WordFileWriter greek = marks;
    greek.text = QStringLiteral("a\uF071 q\r");
    greek.pieces = {{5, true}};
    greek.characters = {{1, {}}, {3, modifier(0x4A4F, 0)}};
    QTest::newRow("text in a font of signs") << greek << lines("paragraph of style 0\ntext \"\u03B1\"\ntext \"\u03B8 \u03B8\"\nend of paragraph");

    // The three deleted characters are "bc" and its mark, which makes the whole paragraph deleted.
    // The empty one after it keeps its own mark and must not be taken along.
    WordFileWriter deleted;
    deleted.text = QStringLiteral("a\rbc\r\rd\r");
    deleted.characters = {{2, {}}, {3, modifier(0x0800, 1)}};
    QTest::newRow("a paragraph deleted with its mark is told as a whole")
        << deleted << lines("paragraph of style 0\ntext \"a\"\nend of paragraph\ndeleted\nparagraph of style 0\ntext \"bc\"\nend of paragraph\n"
                            "paragraph of style 0\nend of paragraph\n"
                            "paragraph of style 0\ntext \"d\"\nend of paragraph");

    // The nine deleted characters are everything but the mark, so the paragraph itself stays. The
    // first field leaves its result "b". The second has no separator and thus no result, so its
    // "C" disappears, and "c" is ordinary text behind it.
    WordFileWriter deletedField;
    deletedField.text = QStringLiteral("\u0013A\u0014b\u0015\u0013C\u0015c\r");
    deletedField.characters = {{9, modifier(0x0800, 1)}};
    QTest::newRow("of a deleted field the result is told")
        << deletedField << lines("paragraph of style 0\ntext \"bc\"\nend of paragraph");

    // Only the mark after "b" is deleted. The paragraph of "b" is told as joined with the next;
    // that of "a", which ends at the page break, is not.
    WordFileWriter deletedMark;
    deletedMark.text = QStringLiteral("a\fb\rc\r");
    deletedMark.characters = {{3, {}}, {1, modifier(0x0800, 1)}};
    QTest::newRow("a deleted mark joins what stands right before it, not what a page break ends")
        << deletedMark << lines("paragraph of style 0\ntext \"a\"\nend of paragraph\npage break\nparagraph of style 0, joined with the next\ntext \"b\"\nend of paragraph\n"
                                "paragraph of style 0\ntext \"c\"\nend of paragraph");

    // The deletion covers the cell, its mark and the end of the row, and still no line of the
    // transcript differs from those of the second row.
    WordFileWriter deletedRow;
    deletedRow.text = QStringLiteral("a\u0007\u0007b\u0007\u0007");
    deletedRow.paragraphs = {{2, style(0, inTable)}, {1, style(0, rowEnd)}, {2, style(0, inTable)}, {1, style(0, rowEnd)}};
    deletedRow.characters = {{3, modifier(0x0800, 1)}, {3, {}}};
    QTest::newRow("a deleted row is told like others")
        << deletedRow << lines("row 0 8640\ncell\nparagraph of style 0\ntext \"a\"\nend of paragraph\nend of cell\nend of row\n"
                               "row 0 8640\ncell\nparagraph of style 0\ntext \"b\"\nend of paragraph\nend of cell\nend of row\nend of table");

    // The text is one string: 5 characters of body, 10 of footnotes and 4 of endnotes. References
    // count from the start of the body, the positions of texts from the start of their own part.
    // An entry of 1 asks for a number and 0 for a mark in the text, so the "*" goes to the note
    // instead of the body. The special character at the start of the first note becomes its
    // number.
    WordFileWriter notes;
    notes.text = QStringLiteral("a\u0002*\u0002\r\u0002one\r*two\rend\r");
    notes.partLengths = {{Body, 5}, {Footnotes, 10}, {Endnotes, 4}};
    notes.characters = {{1, {}}, {1, special}, {1, {}}, {1, special}, {1, {}}, {1, special}};
    notes.tables[Table::FootnoteReferences] = plc({1, 2, 5}, {number(1, 2), number(0, 2)});
    notes.tables[Table::FootnoteTexts] = plc({0, 5, 10});
    notes.tables[Table::EndnoteReferences] = plc({3, 5}, {number(1, 2)});
    notes.tables[Table::EndnoteTexts] = plc({0, 4});
    QTest::newRow("notes, one with its own mark")
        << notes << lines("paragraph of style 0\ntext \"a\"\n"
                          "note of kind 0\nnote text\nparagraph of style 0\nnumber of note\ntext \"one\"\nend of paragraph\nend of note\n"
                          "note of kind 0 marked *\nnote text\nparagraph of style 0\ntext \"*two\"\nend of paragraph\nend of note\n"
                          "note of kind 1\nnote text\nparagraph of style 0\ntext \"end\"\nend of paragraph\nend of note\nend of paragraph");

    // The mark of a note goes through the same replacement as text. The "(" in the body must reach
    // the note as the bullet that its modifier names. The fonts come from the copied file.
    WordFileWriter sign = marks;
    sign.text = QStringLiteral("(\r1\r");
    sign.partLengths = {{Body, 2}, {Footnotes, 2}};
    sign.characters = {{1, modifier(0x6A09, 0xF0B70000)}};
    sign.tables[Table::FootnoteReferences] = plc({0, 2}, {number(0, 2)});
    sign.tables[Table::FootnoteTexts] = plc({0, 2});
    QTest::newRow("a sign as the mark of a note")
        << sign << lines("paragraph of style 0\nnote of kind 0 marked •\nnote text\nparagraph of style 0\ntext \"1\"\nend of paragraph\nend of note\nend of paragraph");

    // The number after the first 20 bytes of the entry picks the author, counted from 0. Each name
    // is stored behind its length, so 1 skips "B" and finds "Ann".
    WordFileWriter comment;
    comment.text = QStringLiteral("a\u0005\rn\r");
    comment.partLengths = {{Body, 3}, {Annotations, 2}};
    comment.characters = {{1, {}}, {1, special}, {3, {}}};
    comment.tables[Table::AnnotationReferences] = plc({1, 3}, {QByteArray(20, 0) + number(1, 2) + QByteArray(8, 0)});
    comment.tables[Table::AnnotationTexts] = plc({0, 2});
    comment.tables[Table::AnnotationAuthors] = number(1, 2) + QByteArray("B\0", 2) + number(3, 2) + QByteArray("A\0n\0n\0", 6);
    QTest::newRow("a comment and who wrote it")
        << comment << lines("paragraph of style 0\ntext \"a\"\nannotation by Ann\nannotation text\nparagraph of style 0\ntext \"n\"\nend of paragraph\nend of annotation\nend of paragraph");

    // The row above has its own copy of the file, so the object can be changed and used again; the
    // authors and the comment's text stay. The 7 at the end of the reference is found again in the
    // table of ranges and ties the two together. The range starts at 1, so the comment is told
    // before "b" although its reference stands after it.
    comment.text = QStringLiteral("ab\u0005\rn\r");
    comment.partLengths = {{Body, 4}, {Annotations, 2}};
    comment.characters = {{2, {}}, {1, special}, {3, {}}};
    comment.tables[Table::AnnotationReferences] = plc({2, 4}, {number(1, 2) + QByteArray("i\0", 2) + QByteArray(16, 0) + number(1, 2) + QByteArray(4, 0) + number(7, 4)});
    comment.tables[Table::AnnotationRanges] = number(0xFFFF, 2) + number(1, 2) + number(10, 2) + QByteArray(4, 0) + number(7, 4) + QByteArray(4, 0);
    comment.tables[Table::AnnotationStarts] = plc({1, 4}, {number(0, 4)});
    QTest::newRow("a comment on one letter")
        << comment << lines("paragraph of style 0\ntext \"a\"\nannotation by Ann\nannotation text\nparagraph of style 0\ntext \"n\"\nend of paragraph\nend of annotation\n"
                            "text \"b\"\nend of what the annotation is on\nend of paragraph");

    // The number with each start picks an end: "word" runs from 1 to ends[1] = 4, "place" from 2
    // to ends[0] = 2 and is empty. Position 4 lies behind the paragraph's mark, yet the end of
    // "word" has to be told before the paragraph closes.
    WordFileWriter bookmarks;
    bookmarks.text = QStringLiteral("abc\rd\r");
    bookmarks.tables[Table::BookmarkNames] = strings({QStringLiteral("word"), QStringLiteral("place")});
    bookmarks.tables[Table::BookmarkStarts] = plc({1, 2, 6}, {number(1, 4), number(0, 4)});
    bookmarks.tables[Table::BookmarkEnds] = plc({2, 4, 6});
    QTest::newRow("a bookmark up to the paragraph's end ends inside it")
        << bookmarks << lines("paragraph of style 0\ntext \"a\"\nbookmark word\ntext \"b\"\nbookmark place\nend of bookmark place\ntext \"c\"\n"
                              "end of bookmark word\nend of paragraph\nparagraph of style 0\ntext \"d\"\nend of paragraph");

    // Both characters 0x01 point at offset 10 of the data. There stands a header of 68 bytes, so
    // the picture itself is at 10 + 68 = 78. The second one is marked as form data and must not be
    // told as a picture. The drawing is named by its position in the text, 2, and the hidden one
    // after it is left out.
    WordFileWriter objects;
    objects.text = QStringLiteral("\u0001\u0001\u0008\u0008\r");
    const QByteArray picture = modifier(0x6A03, 10);
    objects.characters = {{1, picture}, {1, picture + modifier(0x0806, 1)}, {1, special}, {1, special + modifier(0x083C, 1)}};
    objects.data = QByteArray(10, 0) + number(100, 4) + number(68, 2) + QByteArray(22, 0) + number(300, 2) + number(200, 2) + QByteArray(60, 0);
    QTest::newRow("a picture, form data, a drawing and a hidden one")
        << objects << lines("paragraph of style 0\npicture at 78, 300 x 200\ndrawing at 2\nend of paragraph");

    // The separator carries the number 7, which is told ahead of the picture inside the field. The
    // same picture after the field has no such object. There is no table of fields, hence type 0.
    WordFileWriter embedded = objects;
    embedded.text = QStringLiteral("\u0013\u0014\u0001\u0015\u0001\r");
    embedded.characters = {{1, special}, {1, modifier(0x6A03, 7) + modifier(0x080A, 1)}, {1, picture}, {1, special}, {1, picture}};
    QTest::newRow("the field around a picture names the file that it stands for")
        << embedded << lines("paragraph of style 0\nfield 0\nresult of field\nobject 7\npicture at 78, 300 x 200\nend of field\npicture at 78, 300 x 200\nend of paragraph");

    // The two lowest bits give the kind of field and the bits above them its result. The first box
    // has result 0 and stays empty although it is checked at first. The second has 25, which means
    // nobody touched it, so what it was at first counts. The list has result 1, its second entry
    // "b".
    constexpr int checkBox = 1, dropDown = 2, second = 1 << 2, untouched = 25 << 2;
    const QByteArray name = number(0, 4) + number(1, 2) + number('n', 2) + number(0, 2);
    const QByteArray checkedAtFirst = number(1, 2);
    WordFileWriter form;
    for (const QByteArray &field : {number(checkBox, 2) + name + checkedAtFirst, number(checkBox | untouched, 2) + name + checkedAtFirst,
                                    number(dropDown | second, 2) + name + number(0, 22) + strings({QStringLiteral("a"), QStringLiteral("b")})}) {
        form.text += QChar(1);
        // The offset has to be taken before the data grows, for it points at the start of the
        // entry that the next statement appends.
        form.characters += {1, modifier(0x6A03, quint32(form.data.size())) + modifier(0x0806, 1)};
        form.data += number(200, 4) + number(68, 2) + QByteArray(62, 0) + number(0xFFFFFFFF, 4) + field;
    }
    form.text += QLatin1Char('\r');
    QTest::newRow("what forms were filled in with") << form << lines("paragraph of style 0\ntext \"☐\"\ntext \"☒\"\ntext \"b\"\nend of paragraph");
}

void ParserTest::text()
{
    QFETCH(WordFileWriter, file);
    QTEST(transcriptOf(file), "expected");
}

void ParserTest::signs_data()
{
    QTest::addColumn<QString>("font");
    QTest::addColumn<int>("place");
    QTest::addColumn<QString>("sign");

    // A font of signs may be asked by a plain letter or by its private place at 0xF000 and above.
    // Where nothing is known, or the font has ordinary letters, the answer is a null character,
    // shown here as an empty string.
    QTest::newRow("a letter of Symbol") << "Symbol" << 0x61 << QString("α");
    QTest::newRow("a private place") << "Wingdings" << 0xF0FC << QString("✓");
    QTest::newRow("a check mark") << "Monotype Sorts" << 0xF033 << QString("✓");
    QTest::newRow("a star that had a place before") << "Monotype Sorts" << 0x48 << QString("★");
    QTest::newRow("a number in a circle") << "Monotype Sorts" << 0xF0AE << QString("③");
    QTest::newRow("an arrow") << "Monotype Sorts" << 0xF0E8 << QString("➨");
    QTest::newRow("nothing there") << "Monotype Sorts" << 0xF0F0 << QString();
    QTest::newRow("a letter that is one") << "Arial" << 0x61 << QString();
}

void ParserTest::signs()
{
    QFETCH(QString, font);
    QFETCH(int, place);
    const QChar sign = lookAlike(QChar(place), font);
    // A string made of a null character has length 1 and would not equal the empty one that is
    // expected.
    QTEST(sign.isNull() ? QString() : QString(sign), "sign");
}

void ParserTest::boldness_data()
{
    QTest::addColumn<int>("paragraphStyle");
    QTest::addColumn<QByteArray>("run");
    QTest::addColumn<bool>("isBold");
    // The operand is the place of "Strong" in the style sheet of boldness().
    const QByteArray strong = modifier(0x4A30, 2);
    QTest::newRow("by the style") << 1 << QByteArray() << true;
    QTest::newRow("cleared by hand") << 1 << notBold << false;
    // With the operand 0x80 the style decides, with 0x81 its opposite. The style includes a
    // character style: "Strong" on a plain paragraph gives bold, and 0x81 on top turns it off
    // again.
    QTest::newRow("as the style") << 1 << modifier(0x0835, 0x80) << true;
    QTest::newRow("other than the style") << 1 << modifier(0x0835, 0x81) << false;
    QTest::newRow("by a character style") << 0 << strong << true;
    // Two bold styles cancel each other, so that the word still differs from its surroundings.
    // Bold set by hand is not weighed against them, as the row after next shows.
    QTest::newRow("in both styles: the word stands out") << 1 << strong << false;
    QTest::newRow("other than the character style") << 0 << strong + modifier(0x0835, 0x81) << false;
    QTest::newRow("by hand over both styles") << 1 << strong + bold << true;
    // The reset takes away what came before it in the same run, here the cleared bold, and the
    // paragraph's style shows again.
    QTest::newRow("back to the style") << 1 << notBold + modifier(0x2A33, 0) << true;
    QTest::newRow("a style that rests on itself") << 3 << QByteArray() << true;
}

void ParserTest::boldness()
{
    QFETCH(int, paragraphStyle);
    QFETCH(QByteArray, run);
    WordFileWriter file;
    file.text = QStringLiteral("a\r");
    file.characters = {{1, run}};
    file.paragraphs = {{2, style(paragraphStyle)}};
    // The numbers after a name are its identity, the kind (1 for paragraphs, 2 for characters) and
    // the place of the base, with 4095 for none. "Ring" stands at place 3 and names 3 as its base,
    // so following the bases without a limit would never end.
    file.tables[Table::Styles] = styleSheet({{QStringLiteral("Normal"), 0, 1, 4095, {}, {}},
                                             {QStringLiteral("Heading"), 1, 1, 0, {}, bold},
                                             {QStringLiteral("Strong"), 87, 2, 4095, {}, bold},
                                             {QStringLiteral("Ring"), 4094, 1, 3, {}, bold}});
    const PropertyTranscript properties(parserOf(file.write()));
    QCOMPARE(properties.runs.size(), 1);
    QTEST(properties.runs.first()->fBold, "isBold");
}

void ParserTest::paragraphProperties()
{
    WordFileWriter file;
    file.text = QStringLiteral("a\r");
    // First the number of tabs to remove and their places, then the number to add, their places
    // and their kinds. Places take two bytes, the lower first: 0x2C and 1 make 300.
    const QByteArray tabs = QByteArray("\1\x64\0\2\x2C\1\xC8\0\2\1", 10); // away with 100; 300 right, 200 centred
    // clang-format off
    file.paragraphs = {{2, style(0, modifier(0x2403, 0) + modifier(0x2441, 1) + modifier(0x840F, 0xFFF0) + modifier(0xC60D, tabs)
                                        + modifier(0x6412, 0x00010168) + modifier(0x6424, 0x05060108))}};
    // clang-format on
    file.characters = {{1, modifier(0x6870, 0x000000FF) + modifier(0x4A43, 48)}};
    // The style sets the tab at 100 that the paragraph removes, so the removal must work on what
    // the style left behind.
    file.tables[Table::Styles] = styleSheet({{QStringLiteral("Normal"), 0, 1, 4095, modifier(0xC60D, QByteArray("\0\1\x64\0\0", 5)), {}}});
    const PropertyTranscript properties(parserOf(file.write()));
    QCOMPARE(properties.paragraphs.size(), 1);
    const PAP &pap = properties.paragraphs.first()->pap();
    QVERIFY2(pap.jc == 2, "physically left is the end of text that runs from right to left");
    // The operand 0xFFF0 is a signed number of 16 bits: 65520 - 65536 = -16. Indents may reach
    // into the margin.
    QCOMPARE(pap.dxaLeft, -16);
    // Only 200 and 300 remain. They come in rising order although 300 was stored first, and each
    // keeps its own kind.
    QCOMPARE(pap.itbdMac(), 2);
    QCOMPARE(pap.rgtbd[0].dxaTab, 200);
    QCOMPARE(int(pap.rgtbd[0].jc), 1);
    // The operand 0x00010168 holds two numbers of 16 bits. The lower one, 0x168, is the distance
    // of 360.
    QCOMPARE(int(pap.lspd.dyaLine), 360);
    // The operand 0x05060108 reads from the lowest byte up: width 8, type 1, colour 6, distance 5.
    // Colour 6 is a place in a palette and has to come out as the same red that the text gives in
    // full.
    QCOMPARE(int(pap.brcTop.dptLineWidth), 8);
    QCOMPARE(pap.brcTop.cv, 0xFF0000u);
    QCOMPARE(int(pap.brcTop.dptSpace), 5);
    QVERIFY2(properties.runs.first()->cv == 0xFF0000u, "red, not blue");
    QCOMPARE(int(properties.runs.first()->hps), 48);
}

void ParserTest::spaceBetweenAlikes()
{
    WordFileWriter file;
    file.text = QStringLiteral("a\rb\rc\r");
    const QByteArray spaced = modifier(0xA413, 100) + modifier(0xA414, 200) + modifier(0x246D, 1);
    // The first entry covers two paragraphs of style 1, the second one paragraph of style 2. Space
    // falls away between neighbours of one style, after "a" and before "b". Between "b" and "c"
    // the styles differ, so 200 and 100 both stay.
    file.paragraphs = {{4, style(1, spaced)}, {2, style(2, spaced)}};
    const PropertyTranscript properties(parserOf(file.write()));
    QVector<int> spaces;
    for (const auto &paragraph : properties.paragraphs)
        spaces << paragraph->pap().dyaBefore << paragraph->pap().dyaAfter;
    QCOMPARE(spaces, QVector<int>({100, 0, 0, 200, 100, 200}));
}

void ParserTest::automaticSpace_data()
{
    QTest::addColumn<int>("size"); // of the document's properties
    QTest::addColumn<QVector<int>>("expected");
    // Each pair is the space before and after one paragraph. Nothing separates the two paragraphs
    // of the list in either row. The longer record also takes the space away before the first and
    // after the last paragraph, while the short one leaves 100 there.
    QTest::newRow("measured as on web pages, none at the edges of the text") << 600 << QVector<int>{0, 280, 280, 0, 0, 280, 280, 0};
    QTest::newRow("of documents that know no web pages") << 84 << QVector<int>{100, 100, 100, 0, 0, 100, 100, 100};
}

void ParserTest::automaticSpace()
{
    QFETCH(int, size);
    WordFileWriter file;
    file.text = QStringLiteral("a\rb\rc\rd\r"); // the two in the middle are a list
    // The record holds zeros in both rows, so its length alone tells the parser which measure
    // applies.
    file.tables[Table::DocumentProperties] = QByteArray(size, 0);
    file.tables[Table::ListOverrides] = number(1, 4) + number(1, 4) + QByteArray(12, 0) + number(0xFFFFFFFF, 4);
    file.tables[Table::Lists] = number(1, 2) + number(1, 4) + QByteArray(22, 0) + number(1, 2);
    file.behindLists = number(1, 4) + QByteArray(24, 0);
    // The number of a list counts entries of the overrides from 1; this is the first, which leads
    // to the list with identity 1.
    const QByteArray automatic = modifier(0x245B, 1) + modifier(0x245C, 1), inList = modifier(0x460B, 1);
    file.paragraphs = {{2, style(0, automatic)}, {4, style(0, automatic + inList)}, {2, style(0, automatic)}};
    const PropertyTranscript properties(parserOf(file.write()));
    QVector<int> spaces;
    for (const auto &paragraph : properties.paragraphs)
        spaces << paragraph->pap().dyaBefore << paragraph->pap().dyaAfter;
    QTEST(spaces, "expected");
}

void ParserTest::lists()
{
    const auto level = [](int start, int format, const QByteArray &paragraph, const QString &text) {
        // A level is stored as its start, its format, the sizes of its modifiers, the modifiers
        // and last the text behind its length. The length counts characters, each of which takes
        // two bytes.
        QByteArray stored = number(quint32(start), 4) + number(quint32(format), 1) + QByteArray(19, 0) + number(0, 1) + number(quint32(paragraph.size()), 1)
            + QByteArray(2, 0) + paragraph + number(quint32(text.size()), 2);
        for (const QChar character : text)
            stored += number(character.unicode(), 2);
        return stored;
    };
    // The two tables meet in the identity: a list is stored under it, and a reference names it to
    // say which list is meant.
    const auto list = [](int id) { return number(quint32(id), 4) + QByteArray(22, 0) + number(1, 2); };
    const auto reference = [](int id, int overrides) { return number(quint32(id), 4) + QByteArray(8, 0) + number(quint32(overrides), 4); };

    WordFileWriter file;
    file.text = QStringLiteral("a\rb\rc\rd\re\rf\rg\r");
    file.tables[Table::Lists] = number(2, 2) + list(77) + list(0);
    // Levels follow in the order of the lists, one for each here. The first belongs to list 77,
    // starts at 3 and indents by 720. Format 23 makes the second a bullet. The character 0 in the
    // text stands where the number goes.
    file.behindLists = level(3, 0, modifier(0x840F, 720), QStringLiteral("\u0000.")) + level(1, 23, {}, QStringLiteral("x"));
    // Behind the three references comes one part for each, beginning with 0xFFFFFFFF. Only the
    // second reference announces an override, and so the 9 that follows its part is its new start.
    file.tables[Table::ListOverrides] = number(3, 4) + reference(77, 0) + reference(77, 1) + reference(0, 0) + number(0xFFFFFFFF, 4)
        + number(0xFFFFFFFF, 4) + number(9, 4) + number(0x10, 4) + number(0xFFFFFFFF, 4);
    const auto inList = [](int number) { return modifier(0x460B, quint32(number)); };
    // Modifiers work in the order they are stored. The second paragraph sets its indent after it
    // joins the list, the last one leaves the list it has just joined.
    file.paragraphs = {{2, style(0, inList(1))},
                       {2, style(0, inList(1) + modifier(0x840F, 100))},
                       {2, style(0, inList(2))},
                       {2, style(0, inList(3))},
                       {2, style(0, inList(-1))},
                       {2, style(0, inList(-2047))},
                       {2, style(0, inList(1) + inList(0))}};
    const PropertyTranscript properties(parserOf(file.write()));
    QCOMPARE(properties.paragraphs.size(), 7);
    const auto info = [&](int i) { return properties.paragraphs[i]->listInfo(); };
    const auto indent = [&](int i) { return properties.paragraphs[i]->pap().dxaLeft; };
    QCOMPARE(info(0)->lsid, 77);
    QCOMPARE(info(0)->startAt, 3);
    QCOMPARE(info(0)->text, QStringLiteral("\u0000."));
    QVERIFY2(indent(0) == 720, "the list indents its paragraphs");
    QVERIFY2(indent(1) == 100, "explicit indents win");
    QCOMPARE(info(2)->startAt, 9);
    QVERIFY2(info(2)->lsid == 77 && info(2)->startsAnew && !info(0)->startsAnew, "a new start in the same list");
    // The file has a list with identity 0, which could not be told from no list at all. It gets
    // another that must not collide with 77.
    QVERIFY2(info(3)->lsid != 0 && info(3)->lsid != info(2)->lsid, "0 is no identity");
    QCOMPARE(info(3)->type, int(ListInfo::Bullet));
    // A negative number still names a list, here the first one, but the indent of 720 is not taken
    // over.
    QVERIFY2(info(4) && properties.paragraphs[4]->pap().ilfo == 1 && indent(4) == 0, "in the list, with its own indents");
    // Not every negative number is a list: -2047 leaves the paragraph without one, and the number
    // itself has to become 0.
    QVERIFY2(!info(5) && properties.paragraphs[5]->pap().ilfo == 0, "no longer in a list");
    QVERIFY2(!info(6) && indent(6) == 0, "a list takes its indents along");
}

void ParserTest::rows()
{
    WordFileWriter file;
    // The first row has a second cell with a table inside. The inner cell and the inner row end
    // with ordinary paragraph marks, so only modifiers tell them from text. The last paragraph
    // claims to be in a table, but no end of a row follows.
    file.text = QStringLiteral("a\u0007b\rc\r\rd\u0007\u0007e\u0007\u0007end\rf\u0007");
    const QByteArray inner = inTable + modifier(0x6649, 2);
    file.paragraphs = {{2, style(0, inTable)},
                       {2, style(0, inTable)},
                       {2, style(0, inner + modifier(0x244B, 1))},
                       {1, style(0, inner + modifier(0x244C, 1) + cells({0, 500}, {0}))},
                       {2, style(0, inTable)},
                       {1, style(0, rowEnd + cells({0, 1000, 3000}, {0, 0}))},
                       {2, style(0, inTable)},
                       {1, style(0, rowEnd)},
                       {4, {}},
                       {2, style(0, inTable)}};
    // The second row defines no cells and gets a single one across the text: 10000 - 1000 - 1000 =
    // 8000.
    file.sections = {{20, modifier(0xB01F, 10000) + modifier(0xB021, 1000) + modifier(0xB022, 1000)}};
    // Edges are stored with the mark that ends a row but are told before its first cell, so the
    // parser has to look ahead. The inner table opens and closes inside the second cell, between
    // "b" and "d". The "f" without a row is told as a plain paragraph, and its text is kept.
    QCOMPARE(transcriptOf(file),
             lines("row 0 1000 3000\ncell\nparagraph of style 0\ntext \"a\"\nend of paragraph\nend of cell\n"
                   "cell\nparagraph of style 0\ntext \"b\"\nend of paragraph\n"
                   "row 0 500\ncell\nparagraph of style 0\ntext \"c\"\nend of paragraph\nend of cell\nend of row\nend of table\n"
                   "paragraph of style 0\ntext \"d\"\nend of paragraph\nend of cell\nend of row\n"
                   "row 0 8000\ncell\nparagraph of style 0\ntext \"e\"\nend of paragraph\nend of cell\nend of row\nend of table\n"
                   "paragraph of style 0\ntext \"end\"\nend of paragraph\n"
                   "paragraph of style 0\ntext \"f\"\nend of paragraph"));
}

void ParserTest::rowProperties()
{
    // A restart, 0x60, contains the bit of a continued cell, 0x20. Testing that bit alone does not
    // tell the first cell of a vertical merge from the others.
    constexpr int firstMerged = 1, merged = 2, continued = 0x20, restart = 0x60, middle = 0x80;
    const auto border = [](quint8 width) { return QByteArray(1, char(width)) + QByteArray("\1\1\0", 3); };
    QByteArray tableBorders;
    // Each of the six borders gets a width of its own, so the checks below can tell from the
    // number which border reached a cell: 1 top, 2 left, 3 bottom, 6 between columns.
    for (quint8 width = 1; width <= 6; ++width)
        tableBorders += border(width);
    // The first two bytes are a range of cells whose end is not included: from 1 up to 2 is the
    // second cell alone. The third byte picks the side.
    const QByteArray noLeftBorder = QByteArray("\1\2\2\xFF\xFF\xFF\xFF", 7);
    // These modifiers stand last in the row and describe it before a tracked change. If they were
    // applied, the borders set above would be lost.
    const QByteArray beforeChange = modifier(0x3668, 1) + modifier(0xD605, QByteArray(24, '\x20'));

    WordFileWriter file;
    file.text = QStringLiteral("a\u0007b\u0007c\u0007d\u0007\u0007end\r");
    // clang-format off
    file.paragraphs = {{8, style(0, inTable)},
                       {1, style(0, rowEnd + modifier(0x9602, 108) + modifier(0xD605, tableBorders)
                                        + cells({-108, 892, 892, 3000, 4000}, {firstMerged, merged, restart | middle, continued})
                                        + modifier(0xD620, noLeftBorder) + modifier(0xD612, number(0, 4) + number(0x0000FF, 4) + number(0, 2))
                                        + modifier(0xD632, QByteArray("\0\1\x2\3\x32\0", 6)) + modifier(0x7629, 0x00030201) + beforeChange)}};
    // clang-format on
    const PropertyTranscript properties(parserOf(file.write()));
    QCOMPARE(properties.rows.size(), 1);
    const TAP &row = *properties.rows.first();
    QCOMPARE(row.itcMac, 4);
    // The second cell has no width, 892 to 892, and is given 1. The later edges move along, so the
    // next cell keeps its width: 3001 - 893 = 2108, as 3000 - 892 before.
    QVERIFY2(row.rgdxaCenter == QVector<qint32>({-108, 892, 893, 3001, 4001}), "edges always rise");
    QVERIFY(row.rgtc[0].fFirstMerged && row.rgtc[1].fMerged && !row.rgtc[2].fMerged);
    QVERIFY(row.rgtc[2].fVertRestart && row.rgtc[3].fVertMerge && !row.rgtc[3].fVertRestart);
    QCOMPARE(int(row.rgtc[2].vertAlign), 1);
    // The operand 0x00030201 reads as from cell 1 up to 2, value 3, so the neighbours on both
    // sides must stay at 0.
    QVERIFY(row.rgtc[0].textFlow == 0 && row.rgtc[1].textFlow == 3 && row.rgtc[2].textFlow == 0);
    QCOMPARE(row.rgtc[0].shd.cvBack, 0xFF0000u);
    QVERIFY2(row.rgtc[0].brcTop.dptLineWidth == 1 && row.rgtc[0].brcLeft.dptLineWidth == 2, "outer borders come from the table");
    // Between two cells the inner border of the table counts. This also shows that switching off
    // the left border of the second cell did not reach the third.
    QCOMPARE(int(row.rgtc[2].brcLeft.dptLineWidth), 6);
    QVERIFY2(row.rgtc[1].brcLeft.brcType == 0, "a border switched off stays off");
    QCOMPARE(int(row.rgtc[3].brcBottom.dptLineWidth), 3);
    // The modifier for margins names only the left side of the first cell, with 0x32 = 50. The
    // other sides fall back to the 108 of the row.
    QVERIFY2(row.rgtc[0].dxaLeft == 50 && row.rgtc[0].dxaRight == 108 && row.rgtc[1].dxaLeft == 108, "margins of the cell, then of the row");
}

void ParserTest::sections()
{
    WordFileWriter file;
    file.text = QStringLiteral("a\fb\r");
    file.sections = {{2, {}}, {4, modifier(0x3009, 0) + modifier(0x301D, 2) + modifier(0xB01F, 15840) + modifier(0x500B, 1)}};
    const PropertyTranscript properties(parserOf(file.write()));
    QCOMPARE(properties.sections.size(), 2);
    // The first section stores nothing, so this width and the kind of break are the defaults. The
    // second must start from them too and not from its neighbour.
    QCOMPARE(properties.sections[0]->xaPage, 12240);
    QCOMPARE(int(properties.sections[0]->bkc), 2);
    QCOMPARE(properties.sections[1]->xaPage, 15840);
    QCOMPARE(int(properties.sections[1]->dmOrientPage), 2);
    // The stored number is one less than the number of columns: 1 means two.
    QCOMPARE(int(properties.sections[1]->ccolM1), 1);
    QVERIFY2(!properties.lines().contains(QStringLiteral("page break")), "a section's own break is none of the page");
    QCOMPARE(properties.text(), QStringLiteral("a\nb\n"));
}

void ParserTest::headers_data()
{
    QTest::addColumn<bool>("facingPages");
    QTest::addColumn<QByteArray>("section");
    QTest::addColumn<QStringList>("headers");
    // An entry is the type of a header and its text. The changes apply to the second section only;
    // the first one has the texts, which the second inherits.
    QTest::newRow("inherited by the second section") << false << QByteArray() << QStringList{QStringLiteral("2:odd"), QStringLiteral("2:odd")};
    QTest::newRow("left pages bring their right ones")
        << true << QByteArray() << QStringList{QStringLiteral("1:even"), QStringLiteral("2:odd"), QStringLiteral("1:even"), QStringLiteral("2:odd")};
    // The first section has a text for its first page as well, but without a title page it is not
    // told. The second section asks for it and finds it there.
    QTest::newRow("a title page") << false << modifier(0x300A, 1) << QStringList{QStringLiteral("2:odd"), QStringLiteral("2:odd"), QStringLiteral("16:first")};
    // No title page is set, yet borders for the first page alone make it stand out. It must then
    // get the odd header and not the stored text "first".
    QTest::newRow("borders on the first page only") << false << modifier(0x522F, 1)
                                                    << QStringList{QStringLiteral("2:odd"), QStringLiteral("2:odd"), QStringLiteral("16:odd")};
}

void ParserTest::headers()
{
    QFETCH(bool, facingPages);
    QFETCH(QByteArray, section);
    WordFileWriter file;
    file.text = QStringLiteral("a\fb\reven\r\rodd\r\rfirst\r\r");
    file.partLengths = {{Body, 4}, {Headers, 18}};
    file.sections = {{2, {}}, {4, section}};
    file.tables[Table::DocumentProperties] = number(facingPages, 2) + QByteArray(500, 0);
    // Twenty positions bound nineteen texts. The six for notes are empty; text 6 is the even
    // header, 0 to 6, text 7 the odd one, 6 to 11, and text 10 that of the first page, 11 to 18.
    // Texts 12 to 17 belong to the second section and are empty, so it has to look back.
    file.tables[Table::HeaderTexts] = plc({0, 0, 0, 0, 0, 0, 0, 6, 11, 11, 11, 18, 18, 18, 18, 18, 18, 18, 18, 18});

    const auto parser = parserOf(file.write());
    QVERIFY(parser);
    Transcript transcript;
    transcript.read(*parser);
    QStringList found;
    for (int i = 0; i < transcript.lines().size(); ++i) {
        const QString &line = transcript.lines().at(i);
        if (line.startsWith(QLatin1String("header ")))
            found += line.mid(7) + QLatin1Char(':') + transcript.lines().value(i + 2).section(QLatin1Char('"'), 1, 1);
    }
    QTEST(found, "headers");
}

void ParserTest::textBoxes()
{
    struct Nested : TextHandler {
        Parser *parser = nullptr;
        QStringList texts;
        int paragraphs = 0;
        void paragraphEnd() override { ++paragraphs; }
        void runOfText(const UString &text, P<CHP>) override
        {
            texts += text;
            // The box is still being read at this point, so the parser has to refuse. If it did
            // not, the handler would call itself without end.
            if (parser->parseTextBox(0, false))
                texts += QStringLiteral("the box in itself");
        }
    } handler;
    WordFileWriter file;
    file.text = QStringLiteral("a\rbox\r\r\r");
    file.partLengths = {{Body, 2}, {TextBoxes, 6}};
    // The box covers five of the six characters, "box" and two marks. The last of the two only
    // guards the text, which is why one paragraph is counted. The entry needs the 22 bytes that
    // the parser expects for each box.
    file.tables[Table::TextBoxTexts] = plc({0, 5}, {QByteArray(22, 0)});
    const auto parser = parserOf(file.write());
    QVERIFY(parser);
    handler.parser = parser.data();
    parser->setTextHandler(&handler);
    // parse() has not run. A box can be read on its own, with the handler set after construction.
    QVERIFY(parser->parseTextBox(0, false));
    QCOMPARE(handler.texts, QStringList(QStringLiteral("box")));
    QCOMPARE(handler.paragraphs, 1);
    QVERIFY(!parser->parseTextBox(1, false));
    QVERIFY(!parser->parseTextBox(0, true));
    // This is the largest index there is. It must be refused while still unsigned, because as an
    // int it would be -1.
    QVERIFY(!parser->parseTextBox(uint(-1), false));
}

void ParserTest::objectInTextBox()
{
    WordFileWriter file;
    file.text = QStringLiteral("a\rbox\r\u0013\u0014\u0015\r\r\r");
    // The eighth character, at 7, is the separator of the field and carries the number 5 together
    // with the mark of an embedded object.
    file.characters = {{7, {}}, {1, modifier(0x6A03, 5) + modifier(0x080A, 1)}};
    file.partLengths = {{Body, 2}, {TextBoxes, 10}};
    file.tables[Table::TextBoxTexts] = plc({0, 4, 9}, {QByteArray(22, 0), QByteArray(22, 0)});
    const auto parser = parserOf(file.write());
    QVERIFY(parser);
    // The first box ends at 6 and the separator stands at 7, in the second box. A search from the
    // first box finds it nevertheless, so the limit has to be checked.
    QCOMPARE(parser->objectInTextBox(0, false), 0u);
    QCOMPARE(parser->objectInTextBox(1, false), 5u);
    QCOMPARE(parser->objectInTextBox(uint(-1), false), 0u);
}

void ParserTest::documentRecords()
{
    WordFileWriter file;
    file.text = QStringLiteral("a\r");
    // The place in the list decides the meaning: 2 is the title and 6 the author. Empty strings
    // must be stored too, or the others would move up.
    file.tables[Table::AssociatedStrings] = strings({{}, {}, QStringLiteral("Title"), {}, QStringLiteral("key"), {}, QStringLiteral("Ann"), {}});
    // Several values share two bytes. The number of the first footnote, 5, stands above two other
    // bits, 5 << 2 | 1 = 21. In the last pair the format of footnotes begins at bit 2 and that of
    // endnotes at bit 6: 3 << 2 | 4 << 6 = 268.
    file.tables[Table::DocumentProperties] = number(0x21, 2) + number(5 << 2 | 1, 2) + QByteArray(6, 0) + number(700, 2) + QByteArray(40, 0)
        + number(2 << 2, 2) + number(3 << 2 | 4 << 6, 2);
    file.tables[Table::BodyShapes] = plc({1, 2}, {number(1025, 4) + number(10, 4) + number(20, 4) + number(30, 4) + number(40, 4) + number(0x4000 | 3 << 5 | 1 << 1, 2) + number(0, 4)});
    // The name fills the entry up to its end with no zero behind it, so reading must stop at the
    // length of 41. The family is in the upper half of 0x26, which gives 2.
    file.tables[Table::Fonts] = number(1, 2) + number(0, 2) + number(41, 1) + number(0x26, 1) + QByteArray(2, 0) + number(2, 1) + QByteArray(35, 0) + QByteArray("S\0", 2);
    const auto parser = parserOf(file.write());
    QVERIFY(parser);
    const FFN font = parser->font(0);
    QVERIFY(font.name == "S" && font.ff == 2 && font.chs == 2);
    // A font that the table does not have gives an empty record, so callers can ask for any number
    // a damaged text contains.
    QVERIFY(parser->font(1).name.isEmpty());
    QCOMPARE(parser->associatedStrings().title, QStringLiteral("Title"));
    QCOMPARE(parser->associatedStrings().author, QStringLiteral("Ann"));
    QVERIFY(parser->dop().fFacingPages);
    QCOMPARE(int(parser->dop().nFtn), 5);
    QCOMPARE(int(parser->dop().dxaTab), 700);
    QCOMPARE(int(parser->dop().nfcFtnRef), 3);
    QCOMPARE(int(parser->dop().nfcEdnRef), 4);
    // The file has shapes in its body only, so the pointer for headers stays null and callers must
    // check each one.
    QVERIFY(parser->drawings() && parser->drawings()->body && !parser->drawings()->header);
    const FSPA place = parser->drawings()->body->fspa.value(0);
    QCOMPARE(place.spid, 1025);
    QCOMPARE(place.yaBottom, 40);
    QVERIFY(place.wr == 3 && place.bx == 1 && place.fBelowText);
}

void ParserTest::styles()
{
    WordFileWriter file;
    file.text = QStringLiteral("a\r");
    // The bases are out of order on purpose of the checks below: place 1 rests on 2, which is
    // stored after it, and 5 and 6 rest on each other. Place 0 has no name, and two styles are
    // both called "Base".
    file.tables[Table::Styles] = styleSheet({{{}, 0, 0, 0, {}, {}},
                                             {QStringLiteral("heading 1,Title"), 1, 1, 2, modifier(0x840F, 5), {}},
                                             {QStringLiteral("Base"), 4094, 1, 4095, modifier(0x840E, 7), bold},
                                             {QStringLiteral("toc 2"), 20, 1, 4095, {}, {}},
                                             {QStringLiteral("Base"), 4094, 1, 4095, {}, {}},
                                             {QStringLiteral("Child"), 4094, 1, 6, {}, {}},
                                             {QStringLiteral("Parent"), 4094, 1, 5, {}, {}}});
    const auto parser = parserOf(file.write());
    QVERIFY(parser);
    const StyleSheet &styles = parser->styleSheet();
    QCOMPARE(styles.styleByIndex(1)->name(), QStringLiteral("heading 1"));
    // The first part comes from the base's modifiers for characters, the 7 from those for
    // paragraphs. Neither is stored with the heading itself.
    QVERIFY2(styles.styleByIndex(1)->chp().fBold && styles.styleByIndex(1)->paragraphProperties().pap().dxaRight == 7, "complete with what its base says");
    QCOMPARE(int(styles.styleByIndex(1)->baseStyle()), 2);
    QCOMPARE(styles.styleByID(20)->name(), QStringLiteral("TOC 2"));
    QVERIFY2(styles.styleByIndex(4)->name() != styles.styleByIndex(2)->name(), "each style can be told from the others");
    // The circle is cut at one point: 5 keeps 6 as its base and 6 is left without one, so a walk
    // along the bases ends.
    QVERIFY2(styles.styleByIndex(5)->baseStyle() == 6 && styles.styleByIndex(6)->baseStyle() == Style::noBase, "nobody is his own grandparent");
    QVERIFY2(styles.styleByID(0) && styles.styleByID(65), "every document has these two");
    QVERIFY(!styles.styleByIndex(styles.size()) && !styles.styleByIndex(-1));
}

void ParserTest::damagedFilesEnd()
{
    // One small file brings together a table, a footnote, two styles with one resting on the
    // other, and a section with properties of its own.
    WordFileWriter file;
    file.text = QStringLiteral("a\u0007\u0007b\u0002\rnote\r");
    file.partLengths = {{Body, 6}, {Footnotes, 5}};
    file.characters = {{4, bold}, {1, special}};
    file.paragraphs = {{2, style(1, inTable)}, {1, style(0, rowEnd + cells({0, 1000}, {0}))}, {3, style(1)}};
    file.tables[Table::Styles] = styleSheet({{QStringLiteral("Normal"), 0, 1, 4095, {}, {}}, {QStringLiteral("One"), 1, 1, 0, modifier(0x840F, 5), bold}});
    file.tables[Table::FootnoteReferences] = plc({4, 6}, {number(1, 2)});
    file.tables[Table::FootnoteTexts] = plc({0, 5});
    file.sections = {{6, modifier(0xB01F, 10000)}};
    const QByteArray good = file.write();
    // The whole file must be good to begin with, and the parser is made anew through parserOf()
    // for the content it is given. The expected -1 says that no damaged form kept the reading from
    // coming to an end.
    QCOMPARE(endlessWhenDamaged(good, parserOf), -1);
}

// Only a core application is set up, so the tests run without a display. The include below is
// needed because a class with Q_OBJECT is defined in a source file.
QTEST_GUILESS_MAIN(ParserTest)
#include "ParserTest.moc"
