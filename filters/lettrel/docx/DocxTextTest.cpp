// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestDocument.h"

#include <QRandomGenerator>
#include <QTest>

using namespace TestDocument;

/// What text says, and in which order, whatever is wrapped around it.
class DocxTextTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Qt Test calls a slot named like another plus _data first, to fill the rows that the other
    // then runs once each. Rename both together, or the test finds no data.
    void text_data();
    void text();
    void nested();
    void whatHoldsLess_data();
    void whatHoldsLess();
    void notesAndComments();
    void noteMarks();
    void listNumbers();
    void clauses();
    void waysToCount();
    void labels_data();
    void labels();
    void headings();
    void contents();
    void dates();
    void breaks_data();
    void breaks();
    void breakBeforeTheEnd();
    void textBoxInList();
};

// In the expected text a bar ends each paragraph, braces hold an element's name and content, and
// angle brackets hold a link's target and its text. A missing or additional bar therefore means
// that a paragraph was lost, joined or split.
void DocxTextTest::text_data()
{
    QTest::addColumn<QByteArray>("body");
    QTest::addColumn<QString>("text");

    // A field runs from begin to end. What precedes separate is its instruction, and what follows
    // is the result that was last shown.
    const QByteArray begin = "<w:fldChar w:fldCharType=\"begin\"/>", separate = "<w:fldChar w:fldCharType=\"separate\"/>",
                     end = "<w:fldChar w:fldCharType=\"end\"/>";
    const auto instruction = [](const QByteArray &text) { return "<w:instrText>" + text + "</w:instrText>"; };
    const auto inParagraph = [](const QByteArray &content) { return "<w:p>" + content + "</w:p>"; };
    const auto inRun = [](const QByteArray &content) { return "<w:r>" + content + "</w:r>"; };
    // Only the marks and the instruction get runs here. The result has to bring its own, so that a
    // row can pass several runs or another whole field.
    const auto field = [&](const QByteArray &text, const QByteArray &result) {
        return inRun(begin) + inRun(instruction(text)) + inRun(separate) + result + inRun(end);
    };

    // Inserted and moved text counts as ordinary text, and neither wrapper may begin a paragraph
    // of its own.
    QTest::newRow("moved and inserted text inside a content control")
        << inParagraph("<w:sdt><w:sdtContent><w:ins>" + run("a") + "</w:ins><w:moveTo>" + run("b") + "</w:moveTo></w:sdtContent></w:sdt>") << "ab|";
    QTest::newRow("paragraphs inside custom XML") << "<w:customXml>" + paragraph("a") + "</w:customXml>" + paragraph("b") << "a|b|";
    // Tables belong between paragraphs, not in them. The text of the cell survives, but it joins
    // the paragraph around it, hence one bar instead of two.
    QTest::newRow("table inside a paragraph")
        << inParagraph(run("a") + "<w:tbl><w:tr><w:tc>" + paragraph("b") + "</w:tc></w:tr></w:tbl>") << "ab|";
    // The hyphen becomes U+2011, the tab and the line end stay single characters, and the symbol
    // keeps its private code F028.
    QTest::newRow("special characters")
        << inParagraph(inRun("<w:t>1</w:t><w:noBreakHyphen/><w:t>2</w:t><w:tab/><w:t>3</w:t><w:cr/><w:sym w:font=\"Wingdings\" w:char=\"F028\"/>"))
        << QStringLiteral("1\u20112\t3\n\uF028|");
    // Both runs ask for their blanks to be preserved, so two of them stand between the letters.
    QTest::newRow("blanks between runs")
        << inParagraph("<w:r><w:t xml:space=\"preserve\">a </w:t></w:r><w:r><w:t xml:space=\"preserve\"> b</w:t></w:r>") << "a  b|";
    // Hidden text isn't dropped. The value 0 in the second run turns the property off, so the mere
    // presence of the element doesn't decide. Only the text is compared here, not whether it is
    // hidden.
    QTest::newRow("hidden, and visible by name")
        << inParagraph("<w:r><w:rPr><w:vanish/></w:rPr><w:t>a</w:t></w:r><w:r><w:rPr><w:vanish w:val=\"0\"/></w:rPr><w:t>b</w:t></w:r>") << "ab|";
    // Without xml:space the blanks and the line end at the edges of each w:t go, but the no-break
    // space, written here as its two UTF-8 bytes, has to stay.
    QTest::newRow("blanks that count for nothing") << inParagraph("<w:r><w:t>a: </w:t></w:r><w:r><w:t>\n b\xC2\xA0</w:t></w:r>") << QStringLiteral("a:b\u00A0|");

    // White space or an unknown child in an element that is usually empty must not upset the
    // reading of what follows. The bookmark comes after the last paragraph, so it gets an empty
    // one to stand in: the second bar.
    QTest::newRow("blanks and strangers in empty elements")
        << inParagraph("<w:r><w:rPr><w:b>\n</w:b><w:i><w:x/></w:i></w:rPr><w:t>a</w:t></w:r>") + "<w:bookmarkStart w:id=\"1\" w:name=\"b\"> </w:bookmarkStart>" << "a||";

    // All the parts of a field may share one run, so the state of the field has to change within a
    // run, not just between runs.
    QTest::newRow("page number in one run") << inParagraph(inRun(begin + instruction(" PAGE ") + separate + "<w:t>7</w:t>" + end)) << "{page-number:7}|";
    // The two runs of the result become one field with the text 12, not two fields. The run after
    // the end mark is outside it.
    QTest::newRow("page number in pieces") << inParagraph(field("PAGE", run("1") + run("2")) + run("x")) << "{page-number:12}x|";
    // The field is written even where there is no result to show.
    QTest::newRow("page number without result") << inParagraph("<w:fldSimple w:instr=\" PAGE \"/>" + run("x")) << "{page-number:}x|";
    // The instruction is cut inside its quoted address, so its pieces must be joined before it is
    // split into words. The address then has its blank encoded as %20, and the place given by \l
    // follows after a #.
    QTest::newRow("link with place and tip, instruction in pieces")
        << inParagraph(inRun(begin) + inRun(instruction("HYPERLINK \"http://a.b/c")) + inRun(instruction(" d\" \\l \"e\" \\o \"f\"")) + inRun(separate)
                       + run("g") + inRun(end))
        << "<http://a.b/c%20d#e:g>|";
    // The inner field belongs to the instruction of the outer one, so its result 1 isn't text.
    // Only the result of the outer field appears.
    QTest::newRow("reference inside the instruction of another field")
        << inParagraph(inRun(begin) + inRun(instruction("IF ")) + field("PAGE", run("1")) + inRun(instruction("= 1 a b")) + inRun(separate) + run("a")
                       + inRun(end))
        << "a|";
    // A tab before the separate mark is part of the instruction and must not reach the text.
    QTest::newRow("tab inside the instruction of an index")
        << inParagraph(inRun(begin) + inRun(instruction("INDEX \\e \"") + "<w:tab/>" + instruction("\"")) + inRun(separate) + run("a") + inRun(end)) << "a|";
    // The data of a form field stands inside its begin mark. There is no result between separate
    // and end, so what is expected has to come from that data.
    const auto form = [&](const QByteArray &text, const QByteArray &data) {
        return inRun("<w:fldChar w:fldCharType=\"begin\"><w:ffData>" + data + "</w:ffData></w:fldChar>" + instruction(text) + separate + end);
    };
    // No bookmark has this name, so the result stays as plain text. The table of contents below
    // has a bookmark for its reference and does get a bookmark-ref.
    QTest::newRow("reference to a place that isn't there") << inParagraph(field("PAGEREF _c \\h", run("3"))) << "3|";
    // The first box has the default 0, but w:checked without a value means on and wins. The second
    // has only its default and stays empty. The result 1 of the list counts from 0 and wins over
    // its default, which gives the second entry, b.
    QTest::newRow("form") << inParagraph(form("FORMCHECKBOX", "<w:checkBox><w:default w:val=\"0\"/><w:checked/></w:checkBox>")
                                         + form(" FORMCHECKBOX ", "<w:checkBox><w:default w:val=\"0\"/></w:checkBox>")
                                         + form("FORMDROPDOWN", "<w:ddList><w:result w:val=\"1\"/><w:default w:val=\"0\"/><w:listEntry w:val=\"a\"/><w:listEntry w:val=\"b\"/></w:ddList>"))
                          << QStringLiteral("\u2612\u2610b|");
    // Without separate or end, the instruction doesn't show and its paragraph stays empty. The
    // open field must not swallow the paragraph after it.
    QTest::newRow("field that never ends") << inParagraph(inRun(begin) + inRun(instruction("PAGE"))) + paragraph("a") << "|a|";
    // The field begins in one paragraph and ends in the next, with another field inside its
    // result. Its state must therefore outlive a paragraph and be kept per level of nesting.
    QTest::newRow("table of contents over paragraphs")
        << inParagraph("<w:bookmarkStart w:id=\"1\" w:name=\"_b\"/>" + inRun(begin) + inRun(instruction("TOC")) + inRun(separate) + run("a") + field("PAGEREF _b \\h", run("3"))) + inParagraph(inRun(end))
        << "a{bookmark-ref:3}||";

    const auto math = [](const QByteArray &name, const QByteArray &content) { return "<m:" + name + ">" + content + "</m:" + name + ">"; };
    // A child such as m:e or m:num with a single run in it. In the next row the numerator a+b gets
    // parentheses because the fraction is written in one line, the degree 3 stands before the root
    // sign, and the brackets, of which only the opening one is given, close with the usual
    // parenthesis.
    const auto part = [&](const QByteArray &name, const QByteArray &text) { return math(name, math("r", math("t", text))); };
    // clang-format off
    QTest::newRow("formula")
        << inParagraph("<m:oMathPara xmlns:m=\"math\">"
                       + math("oMath", math("sSup", part("e", "x") + part("sup", "2")) + math("r", math("t", "=")) + math("f", part("num", "a+b") + part("den", "2"))
                                  + math("rad", part("deg", "3") + part("e", "y")) + math("d", "<m:dPr><m:begChr m:val=\"{\"/></m:dPr>" + part("e", "z")))
                       + "</m:oMathPara>")
        // clang-format on
        << QStringLiteral("x2=(a+b)/23\u221Ay{z)|");
    // Inside a formula the text of w:ins and of w:del both stay.
    QTest::newRow("changed formula")
        << inParagraph(math("oMath", "<w:ins>" + math("r", math("t", "a")) + "</w:ins><w:del>" + math("r", math("t", "b")) + "</w:del>")) << "ab|";
    // Plain text has no equations below each other, so a semicolon and a blank separate them.
    QTest::newRow("equations below each other") << inParagraph(math("oMath", math("eqArr", part("e", "x=1") + part("e", "y=2")))) << "x=1; y=2|";
    // Code 97 is the letter a, which the Symbol font shows as alpha, U+03B1. The second field has
    // neither a separate mark nor a result, so 1/2 has to be worked out from its instruction.
    QTest::newRow("sign, and an equation without a result")
        << inParagraph(inRun(begin + instruction("SYMBOL 97 \\f Symbol") + separate + end) + inRun(begin + instruction("EQ \\f(1,2)") + end))
        << QStringLiteral("\u03B11/2|");
    // The body holds no address here: r:id names a relationship, which has the target. The next
    // row links to a bookmark by name and needs none.
    QTest::newRow("link out") << inParagraph("<w:hyperlink r:id=\"web\">" + run("a") + "</w:hyperlink>") << "<http://example.org/a%20b:a>|";
    QTest::newRow("link inside") << inParagraph("<w:hyperlink w:anchor=\"b\">" + run("a") + "</w:hyperlink>") << "<#b:a>|";
    // The letter has a paragraph of its own in the source, but it must end up in the one after it,
    // so there is one bar and no frame.
    QTest::newRow("drop cap and its paragraph") << paragraph("O", "<w:framePr w:dropCap=\"drop\" w:lines=\"3\"/>") + paragraph("nce") << "Once|";
    // Neighbouring paragraphs can share a frame, but these differ in their place and so need one
    // each. Both frames wait for the next paragraph without one, and stand at its start in their
    // old order.
    QTest::newRow("frames beside each other") << paragraph("left", "<w:framePr w:x=\"10\"/>") + paragraph("right", "<w:framePr w:x=\"20\"/>") + paragraph("text")
                                              << "{frame:{text-box:left|}}{frame:{text-box:right|}}text|";
    // The value none means an ordinary paragraph, and no other attribute asks for a frame. Nothing
    // may be joined to the next paragraph.
    QTest::newRow("frame that is no drop cap") << paragraph("O", "<w:framePr w:dropCap=\"none\"/>") + paragraph("nce") << "O|nce|";
    // The choice requires something that the converter doesn't know, so the fallback is read.
    // Exactly one of the two may appear, or the text would be doubled.
    QTest::newRow("fallback of a newer drawing")
        << inParagraph(inRun("<mc:AlternateContent><mc:Choice Requires=\"new\">" + run("a") + "</mc:Choice><mc:Fallback>" + run("b")
                             + "</mc:Fallback></mc:AlternateContent>"))
        << "b|";
}

// The names in QFETCH have to match those of the columns. The error is compared first, so that a
// failed conversion reports its reason and not just a missing text.
void DocxTextTest::text()
{
    QFETCH(QByteArray, body);
    QFETCH(QString, text);
    const Result result = convert(body);
    QCOMPARE(result.error, QString());
    QCOMPARE(result.text(), text);
}

namespace
{
/// A text with all that can hold text, in each other. No word stands there twice.
class NestedTexts
{
public:
    // Within one build the same seed gives the same document, so the seed in a failure message is
    // enough to get it again.
    explicit NestedTexts(quint32 seed)
        : m_random(seed)
    {
        // The body must be made first: building it fills m_notes and m_comments, which the next
        // two lines put into their parts. It also adds the headers to the parts as it goes.
        document.body = blocks(deepest, true) + blocks(deepest, true) + section(1);
        document.parts["footnotes.xml"] = element("w:footnotes", m_notes);
        document.parts["comments.xml"] = element("w:comments", m_comments);
    }

    Document document;
    // Also the number of the last word. Words run from w1 to this without gaps, so a test can look
    // for each of them by counting.
    int wordCount = 0;

private:
    // Besides limiting the depth, this marks the top level: blocks() puts a section break only
    // into paragraphs at exactly this depth.
    static constexpr int deepest = 4;

    // True once in count calls on average. The random number runs from 0 to count - 1, so count
    // must be at least 1.
    bool isOneIn(int count) { return m_random.bounded(count) == 0; }

    // The properties of a section, with its own header in half of the cases. The depth limits what
    // the header can hold.
    QByteArray section(int depth)
    {
        QByteArray header;
        // Each header adds a part, so the count of parts gives a number that no earlier header
        // has.
        if (const QByteArray id = "header" + QByteArray::number(document.parts.size()); isOneIn(2)) {
            document.parts[id + ".xml"]; // the number is taken
            // Passing false keeps notes, comments and further section breaks out of the header,
            // and so ends the recursion between section() and blocks().
            document.parts[id + ".xml"] = element("w:hdr", blocks(depth, false));
            header = "<w:headerReference w:type=\"default\" r:id=\"" + id + "\"/>";
        }
        return "<w:sectPr>" + header + "</w:sectPr>";
    }

    // One to three tables or paragraphs. Each nesting lowers the depth, which may fall below 0: a
    // box or note made at depth 1 asks for blocks at -1 and gets plain paragraphs with one word
    // each. The flag isBody allows notes, comments and section breaks, and is passed on into cells
    // and boxes.
    QByteArray blocks(int depth, bool isBody)
    {
        QByteArray all;
        // The upper limit is exclusive, so this gives 1, 2 or 3 and the result is never empty.
        for (int i = m_random.bounded(1, 4); i > 0; --i) {
            if (depth > 0 && isOneIn(3)) {
                // One table in three floats. The empty paragraph at the end is needed because a
                // cell must end with a paragraph, while the random blocks may end with a table.
                const QByteArray place = isOneIn(3) ? "<w:tblpPr w:tblpX=\"1000\"/>" : "", cell = "<w:tc>" + blocks(depth - 1, isBody) + "<w:p/></w:tc>";
                all += "<w:tbl><w:tblPr>" + place + "</w:tblPr><w:tr>" + cell + "</w:tr></w:tbl>";
                continue;
            }
            const QByteArray frame = isOneIn(8) ? "<w:framePr w:x=\"500\"/>" : "";
            // Cells and boxes are built with a smaller depth, so the comparison with deepest lets
            // only paragraphs that stand directly in the body end a section.
            all += "<w:p><w:pPr>" + frame + (isBody && depth == deepest && isOneIn(4) ? section(1) : "") + "</w:pPr>" + runs(depth, isBody) + "</w:p>";
        }
        return all;
    }

    // The content of a paragraph or link: a word of its own, then by chance a link, a box, and a
    // note or comment.
    QByteArray runs(int depth, bool isBody)
    {
        // The dot ends the word, so that a search for w1. doesn't find w12. instead. It has its
        // own run, so the test also notices when neighbouring runs are torn apart.
        QByteArray all = run("w" + QByteArray::number(++wordCount)) + run(".");
        if (depth <= 0)
            return all;
        // The inner runs may contain a link again, which ODF doesn't allow. The words in it must
        // survive all the same.
        if (isOneIn(4))
            all += "<w:hyperlink w:anchor=\"a\">" + runs(depth - 1, isBody) + "</w:hyperlink>";
        // Kind of shape, place and rotation vary independently, which gives eight combinations of
        // boxes. None of them may lose its text.
        if (isOneIn(4)) {
            const QByteArray shape = isOneIn(2) ? "v:rect" : "v:oval", place = isOneIn(2) ? "position:absolute;" : "", turn = isOneIn(3) ? "rotation:30;" : "";
            all += "<w:r><w:pict><" + shape + " style=\"width:90pt;height:20pt;" + place + turn + "\"><v:textbox><w:txbxContent>" + blocks(depth - 2, isBody)
                + "</w:txbxContent></v:textbox></" + shape + "></w:pict></w:r>";
        }
        // Each call that gets here takes a number, used or not. Notes and comments thus never
        // share an id, though the ids have gaps. The number is taken before the nested blocks take
        // theirs.
        if (const QByteArray id = QByteArray::number(++m_lastId); isBody && isOneIn(4)) {
            // With false, a note holds no further notes or comments, so nothing is added to
            // m_notes while this entry is being built.
            m_notes += "<w:footnote w:id=\"" + id + "\">" + blocks(depth - 2, false) + "</w:footnote>";
            all += "<w:r><w:footnoteReference w:id=\"" + id + "\"/></w:r>";
        } else if (isBody && isOneIn(6)) {
            // This is reached only if no note was chosen: 3/4 times 1/6, so one call in eight in
            // the body gets a comment.
            m_comments += "<w:comment w:id=\"" + id + "\">" + blocks(depth - 2, false) + "</w:comment>";
            all += "<w:r><w:commentReference w:id=\"" + id + "\"/></w:r>";
        }
        return all;
    }

    QRandomGenerator m_random;
    QByteArray m_notes, m_comments;
    int m_lastId = 1;
};
}

// Checks that no word is lost, whatever nests in what. Neither the order of the words nor how
// often they appear is compared.
void DocxTextTest::nested()
{
    for (quint32 seed = 0; seed < 50; ++seed) {
        const NestedTexts texts(seed);
        const Result result = convert(texts.document);
        QCOMPARE(result.error, QString());
        // Both files are searched, because ODF keeps headers with the page styles in styles.xml,
        // while the body, notes and comments are in content.xml.
        const QString all = result.content.documentElement().text() + result.styles.documentElement().text();
        for (int word = 1; word <= texts.wordCount; ++word)
            QVERIFY2(all.contains(QStringLiteral("w%1.").arg(word)), qPrintable(QStringLiteral("word %1 of text %2 is lost").arg(word).arg(seed)));
    }
}

// Each row nests something where the result can't keep it as it is. The text has to survive in
// another place or with less around it.
void DocxTextTest::whatHoldsLess_data()
{
    QTest::addColumn<QByteArray>("body");
    QTest::addColumn<QString>("text");
    // A paragraph with nothing but a floating box, whose single paragraph holds the content.
    const auto box = [](const QByteArray &style, const QByteArray &content) {
        return "<w:p><w:r><w:pict><v:rect style=\"position:absolute;" + style + "\"><v:textbox><w:txbxContent><w:p>" + content
            + "</w:p></w:txbxContent></v:textbox></v:rect></w:pict></w:r></w:p>";
    };
    const QByteArray note = "<w:r><w:footnoteReference w:id=\"1\"/></w:r>";
    // The note moves out of the box to the paragraph that the box hangs on, and just its mark, the
    // 1 after the a, stays inside. The table of the note gets a text box around it.
    QTest::newRow("a note of a box stands beside it") << box("", run("a") + note) << "{note:{note-body:b|{frame:{text-box:{table:{table-row:{table-cell:cell|}}}}}|}}{frame:{text-box:a1|}}|";
    // Here the frame gives way to the note: the paragraph stands in the text as if it had no
    // w:framePr.
    QTest::newRow("a paragraph with a note has no frame") << "<w:p><w:pPr><w:framePr w:x=\"10\"/></w:pPr>" + run("a") + note + "</w:p>" << "a{note:{note-body:b|{frame:{text-box:{table:{table-row:{table-cell:cell|}}}}}|}}|";
    // The drawing itself is gone, but its text follows the link in the paragraph of the comment.
    QTest::newRow("a comment has the text of its drawing") << QByteArray("<w:p><w:r><w:commentReference w:id=\"1\"/></w:r></w:p>") << "{annotation:<#x:link>drawn|}|";
}

/// Readers leave out, or can't open, what the original has in some places.
void DocxTextTest::whatHoldsLess()
{
    QFETCH(QByteArray, body);
    Document document;
    document.body = body;
    // The table after the paragraph is there to be wrapped in a box, as the rows expect. Rows
    // without a reference to this note don't show it.
    document.parts["footnotes.xml"] = element("w:footnotes", "<w:footnote w:id=\"1\">" + paragraph("b") + "<w:tbl><w:tr><w:tc>" + paragraph("cell") + "</w:tc></w:tr></w:tbl></w:footnote>");
    // clang-format off
    document.parts["comments.xml"] = element("w:comments", "<w:comment w:id=\"1\"><w:p><w:hyperlink w:anchor=\"x\"><w:r><w:rPr><w:b/></w:rPr><w:t>link</w:t></w:r></w:hyperlink>"
                                                               "<w:r><w:pict><v:rect><v:textbox><w:txbxContent>" + paragraph("drawn") + "</w:txbxContent></v:textbox></v:rect></w:pict></w:r>"
                                                               "</w:p></w:comment>");
    // clang-format on
    const Result result = convert(document);
    QTEST(result.text(), "text");
    // The run inside the link of the comment is bold, which would normally call for a span in the
    // link. The text alone wouldn't reveal one, hence this check of the elements.
    for (const QDomElement &link : result.all("text:a"))
        QVERIFY2(link.firstChildElement().isNull(), "readers lose spans of links in comments");
}

void DocxTextTest::notesAndComments()
{
    Document document;
    // This reference stands in the body and also inside note 2 itself. Reading the note again at
    // that place would never end, so the inner reference has to yield nothing.
    const QByteArray noteTwo = "<w:r><w:footnoteReference w:id=\"2\"/></w:r>";
    // clang-format off
    document.parts["footnotes.xml"] = element("w:footnotes", "<w:footnote w:id=\"1\">" + paragraph("one") + "</w:footnote><w:footnote w:id=\"2\"><w:p>"
                                                                 + noteTwo + run("two") + "</w:p></w:footnote>");
    document.parts["comments.xml"] =
        element("w:comments", "<w:comment w:id=\"5\" w:author=\"A &amp; B\" w:date=\"2012-01-15T10:20:00Z\">" + paragraph("why") + "</w:comment>");
    // clang-format on
    document.body = "<w:p><w:commentRangeStart w:id=\"5\"/>" + run("a") + noteTwo + "<w:r><w:commentReference w:id=\"5\"/></w:r></w:p>";
    const Result result = convert(document);
    QCOMPARE(result.error, QString());
    // The comment stands where its range starts, before the a, and not at its reference. The date
    // loses its Z, and note 1, to which nothing refers, doesn't appear.
    QCOMPARE(result.text(), "{annotation:{creator:A & B}{date:2012-01-15T10:20:00}why|}a{note:{note-body:two|}}|");
}

void DocxTextTest::noteMarks()
{
    Document document;
    // The first run repeats the mark of the note and has to go. The asterisk of the second run is
    // text and stays, so the body is *b and not b.
    const QByteArray notes = "<w:endnote w:id=\"2\"><w:p>" + run("*") + run("*b") + "</w:p></w:endnote><w:endnote w:id=\"3\"><w:p/></w:endnote>";
    document.parts["endnotes.xml"] = element("w:endnotes", notes);
    // With w:customMarkFollows the text after the reference is the mark. It must go into the
    // citation and not appear in the paragraph as well.
    document.body = "<w:p><w:r><w:endnoteReference w:id=\"2\" w:customMarkFollows=\"1\"/><w:t>*</w:t></w:r>" + run("a")
        + "<w:r><w:endnoteReference w:id=\"3\"/></w:r></w:p>";
    const Result result = convert(document);
    QCOMPARE(result.text(), "{note:{note-body:*b|}}a{note:{note-body:|}}|");
    const QList<QDomElement> marks = result.all("text:note-citation");
    // The first mark gives an asterisk as label and another as text, which makes the two in front
    // of the blank. The second note is number 1, since one with its own mark isn't counted.
    QCOMPARE(marks[0].attribute("text:label") + marks[0].text() + ' ' + marks[1].text(), "** 1");
    const QDomNodeList configurations = result.styles.elementsByTagName("text:notes-configuration");
    QCOMPARE(configurations.size(), 1);
    // The document sets no format, so endnotes get their usual small Roman numbers.
    QCOMPARE(configurations.at(0).toElement().attribute("style:num-format"), "i");
}

/// What a reader of ODF puts before each paragraph: the numbers of all levels that the list has counted.
static QStringList numbers(const Result &result)
{
    QMap<QString, QVector<int>> counts; // by the id of the last list
    QStringList labels;
    for (const QDomElement &paragraph : result.all("text:p")) {
        QDomElement list = paragraph.parentNode().parentNode().toElement();
        int level = 0;
        // Climbs from the innermost list to the outermost, which has the ids. A paragraph two
        // lists deep ends with level 1.
        for (; list.parentNode().nodeName() == "text:list-item"; ++level)
            list = list.parentNode().parentNode().toElement();
        if (list.tagName() != "text:list") {
            labels << "-";
            continue;
        }
        // A list that names an earlier one goes on from its counts. This is a copy, so the counts
        // stored for the earlier list stay as they were.
        QVector<int> count = counts.value(list.attribute("text:continue-list"));
        // Shortening drops the deeper levels, so that they start again: after 1.2 an item of the
        // first level leaves just the 1, which becomes 2. Lengthening fills skipped levels with 0.
        count.resize(level + 1);
        const QString start = paragraph.parentNode().toElement().attribute("text:start-value");
        // A start value replaces the count; otherwise the item counts one further.
        count[level] = start.isEmpty() ? count[level] + 1 : start.toInt();
        counts[list.attribute("xml:id")] = count;
        QStringList label;
        for (const int number : count)
            label << QString::number(number);
        labels << label.join('.');
    }
    return labels;
}

void DocxTextTest::listNumbers()
{
    Document document;
    QByteArray levels;
    // All three levels get the same text, an opening bracket and two numbers, so that prefix,
    // suffix and count of shown levels can be told apart below.
    for (int i = 0; i < 3; ++i)
        levels += "<w:lvl w:ilvl=\"" + QByteArray::number(i) + "\"><w:start w:val=\"1\"/><w:numFmt w:val=\"decimal\"/><w:lvlText w:val=\"(%1.%2\"/></w:lvl>";
    // clang-format off
    document.parts["numbering.xml"] = element("w:numbering", "<w:abstractNum w:abstractNumId=\"0\">" + levels + "</w:abstractNum>"
                                                                 "<w:num w:numId=\"1\"><w:abstractNumId w:val=\"0\"/></w:num>"
                                                                 "<w:num w:numId=\"2\"><w:abstractNumId w:val=\"0\"/></w:num>"
                                                                 "<w:num w:numId=\"3\"><w:abstractNumId w:val=\"0\"/><w:lvlOverride w:ilvl=\"0\">"
                                                                 "<w:startOverride w:val=\"1\"/></w:lvlOverride></w:num>");
    // Child comes before the style it is based on, so numbering can be inherited only once all
    // styles are known.
    document.parts["styles.xml"] =
        element("w:styles", "<w:style w:type=\"paragraph\" w:styleId=\"Child\"><w:basedOn w:val=\"Item\"/></w:style><w:style w:type=\"paragraph\""
                            " w:styleId=\"Item\"><w:pPr><w:numPr><w:numId w:val=\"1\"/></w:numPr></w:pPr></w:style>");
    // clang-format on
    const auto item = [](const QByteArray &level, const QByteArray &id) {
        return paragraph("x", "<w:numPr><w:ilvl w:val=\"" + level + "\"/><w:numId w:val=\"" + id + "\"/></w:numPr>");
    };
    // The second and third numbering share the abstract one of the first, but only the third has a
    // start of its own. The last paragraph uses the number 0 to switch off what its style would
    // give it.
    document.body = item("0", "1") + item("1", "1") + item("1", "1") + paragraph("plain") + "<w:tbl><w:tr><w:tc>" + item("0", "1") + "</w:tc></w:tr></w:tbl>"
        + item("0", "2") + item("2000000000", "1") + item("0", "3") + paragraph("x", "<w:pStyle w:val=\"Child\"/>")
        + paragraph("x", "<w:pStyle w:val=\"Child\"/><w:numPr><w:numId w:val=\"0\"/></w:numPr>");
    const Result result = convert(document);
    QCOMPARE(result.error, QString());
    // The list goes on after plain text, into a cell and, with 3, into the second numbering. The
    // absurd level is cut to the ninth, with eight zeros above it. The third numbering starts at 1
    // again, and the style Child counts on to 2.
    QCOMPARE(numbers(result).join(' '), "1 1.1 1.2 - 2 3 0.0.0.0.0.0.0.0.1 1 2 -");
    const QDomElement level = result.all("text:list-level-style-number").value(1);
    QCOMPARE(level.attribute("style:num-prefix"), "(");
    QCOMPARE(level.attribute("style:num-suffix"), QString());
    QCOMPARE(level.attribute("text:display-levels"), "2");
}

/// The third level of this contract counts on through all of it, and the second has figures only.
void DocxTextTest::clauses()
{
    // What is passed as more has to stand before w:lvlText, where the schema expects w:isLgl and
    // w:lvlRestart.
    const auto level = [](const QByteArray &index, const QByteArray &format, const QByteArray &text, const QByteArray &more = "") {
        return "<w:lvl w:ilvl=\"" + index + "\"><w:start w:val=\"1\"/><w:numFmt w:val=\"" + format + "\"/>" + more + "<w:lvlText w:val=\"" + text + "\"/></w:lvl>";
    };
    Document document;
    // w:isLgl shows the numbers of upper levels as figures, so 1.1 instead of I.1. The 0 in
    // w:lvlRestart means that the third level never starts again.
    const QByteArray levels = level("0", "upperRoman", "%1") + level("1", "decimal", "%1.%2", "<w:isLgl/>") + level("2", "decimal", "(%3)", "<w:lvlRestart w:val=\"0\"/>");
    const QByteArray numberings = "<w:abstractNum w:abstractNumId=\"0\">" + levels + "</w:abstractNum><w:num w:numId=\"1\"><w:abstractNumId w:val=\"0\"/></w:num>";
    document.parts["numbering.xml"] = element("w:numbering", numberings);
    for (const QByteArray index : {"0", "1", "2", "2", "0", "1", "2", "2"})
        document.body += paragraph("x", "<w:numPr><w:ilvl w:val=\"" + index + "\"/><w:numId w:val=\"1\"/></w:numPr>");
    const Result result = convert(document);
    const QList<QDomElement> paragraphs = result.all("text:p");
    QStringList starts;
    for (const QDomElement &paragraph : paragraphs)
        starts << paragraph.parentNode().toElement().attribute("text:start-value", "-");
    // The third level has counted 1 and 2 under the first clause. ODF would begin again under the
    // second, so the seventh item needs the start value 3, and the eighth reaches 4 by itself.
    QCOMPARE(starts.join(' '), "- - - - - - 3 -");
    // Finds the list style of a paragraph by name and returns what stands before the number of its
    // second level. Without a match it is empty, which fails the comparison.
    const auto prefix = [&](const QDomElement &paragraph) {
        for (const QDomElement &style : result.all("text:list-style")) {
            if (style.attribute("style:name") == result.property(paragraph, "style:list-style-name"))
                return style.elementsByTagName("text:list-level-style-number").at(1).toElement().attribute("style:num-prefix");
        }
        return QString();
    };
    // ODF would show the upper number in its own Roman format. It is therefore written as fixed
    // text, which needs a different list style under each clause.
    QCOMPARE(prefix(paragraphs[1]) + ' ' + prefix(paragraphs[5]), "1. 2.");
}

void DocxTextTest::waysToCount()
{
    QByteArray levels;
    // The index of each level is the number of levels already in the string, so the five formats
    // take the levels 0 to 4.
    for (const QByteArray word : {"upperRoman", "russianLower", "chicago", "cardinalText", "hex"})
        levels += "<w:lvl w:ilvl=\"" + QByteArray::number(levels.count("<w:lvl ")) + "\"><w:numFmt w:val=\"" + word + "\"/><w:lvlText w:val=\"%1.\"/></w:lvl>";
    Document document;
    // clang-format off
    document.parts["numbering.xml"] = element("w:numbering", "<w:abstractNum w:abstractNumId=\"0\">" + levels + "</w:abstractNum>"
                                                                 "<w:num w:numId=\"1\"><w:abstractNumId w:val=\"0\"/></w:num>");
    // clang-format on
    document.body = paragraph("x", "<w:numPr><w:numId w:val=\"1\"/></w:numPr>");
    QString formats;
    const Result result = convert(document);
    // One character per level is enough to tell the formats apart. A level too many or too few
    // changes the length of the string.
    for (const QDomElement &level : result.all("text:list-level-style-number"))
        formats += level.attribute("style:num-format").at(0);
    QCOMPARE(formats, QStringLiteral("I\u0430*O1")); // a Cyrillic letter
}

void DocxTextTest::labels_data()
{
    QTest::addColumn<QByteArray>("level");
    QTest::addColumn<QStringList>("written");
    const auto level = [](const QByteArray &format, const QByteArray &text, const QByteArray &font = QByteArray()) {
        return "<w:numFmt w:val=\"" + format + "\"/><w:lvlText w:val=\"" + text + "\"/><w:rPr><w:rFonts w:ascii=\"" + font + "\"/></w:rPr>";
    };
    // Signs from symbol fonts are replaced by Unicode characters, and this font goes with them.
    const QString sign = "fo:font-family=\"OpenSymbol\"";
    QTest::newRow("box to tick") << level("bullet", "\uF0A8", "Wingdings") << QStringList{QStringLiteral("text:bullet-char=\"\u25FB\""), sign};
    QTest::newRow("arrow") << level("bullet", "\uF0DE", "Symbol") << QStringList{QStringLiteral("text:bullet-char=\"\u21D2\""), sign};
    // A code without a known counterpart becomes a plain bullet, U+2022, instead of a sign that
    // another font would show as something else.
    QTest::newRow("unknown sign") << level("bullet", "\uF021", "Wingdings 3") << QStringList{QStringLiteral("text:bullet-char=\"\u2022\""), sign};
    // A fixed word is written as a number without a format, whose prefix is the word. The next row
    // does the same for two characters, since a bullet in ODF is a single one.
    QTest::newRow("word") << level("none", "Note:") << QStringList{"<text:list-level-style-number", "style:num-format=\"\"", "style:num-prefix=\"Note:\""};
    QTest::newRow("bullet of two characters") << level("bullet", "=&gt;") << QStringList{"<text:list-level-style-number", "style:num-prefix=\"=&gt;\""};
    QTest::newRow("on the right") << level("lowerRoman", "%2.") + "<w:lvlJc w:val=\"right\"/>" << QStringList{"fo:text-align=\"end\""};
    // The count of shown levels can't say what stands between the numbers, so the pattern with the
    // hyphen is written too.
    QTest::newRow("numbers with a hyphen") << level("decimal", "%1-%2") << QStringList{"loext:num-list-format=\"%1%-%2%\"", "text:display-levels=\"2\""};
    // The second level shows just the number of the first. Counting shown levels can't express
    // that, as they include the level itself, so it takes the pattern.
    QTest::newRow("number of the level above") << level("decimal", "%1.") << QStringList{"loext:num-list-format=\"%1%.\""};
}

/// What stands in front of the items of a second level.
void DocxTextTest::labels()
{
    QFETCH(QByteArray, level);
    QFETCH(QStringList, written);
    Document document;
    // clang-format off
    document.parts["numbering.xml"] = element("w:numbering", "<w:abstractNum w:abstractNumId=\"0\"><w:lvl w:ilvl=\"1\">" + level + "</w:lvl></w:abstractNum>"
                                                                 "<w:num w:numId=\"1\"><w:abstractNumId w:val=\"0\"/></w:num>");
    // clang-format on
    document.body = paragraph("x", "<w:numPr><w:ilvl w:val=\"1\"/><w:numId w:val=\"1\"/></w:numPr>");
    // The raw file is searched, not the parsed one, so the expected parts must match its quotes
    // and escapes, such as the one in the bullet of two characters.
    const QString content = QString::fromUtf8(convert(document).files.value("content.xml"));
    for (const QString &part : written)
        QVERIFY2(content.contains(part), qPrintable(content));
}

void DocxTextTest::headings()
{
    Document document;
    // In some languages the id of the style is no name for ODF.
    document.parts["styles.xml"] = element("w:styles", "<w:style w:type=\"paragraph\" w:styleId=\"1\"><w:pPr><w:outlineLvl w:val=\"1\"/></w:pPr></w:style>");
    // Levels count from 0 here and from 1 in ODF, so the 1 of the style gives 2. The value 9
    // stands for body text and overrides the style, which makes the second paragraph an ordinary
    // one.
    document.body = paragraph("a", "<w:pStyle w:val=\"1\"/>") + paragraph("b", "<w:pStyle w:val=\"1\"/><w:outlineLvl w:val=\"9\"/>");
    const Result result = convert(document);
    QCOMPARE(result.all("text:h").size(), 1);
    QCOMPARE(result.all("text:h").first().attribute("text:outline-level"), "2");
    QVERIFY(result.files.value("styles.xml").contains("style:default-outline-level=\"2\""));
    QCOMPARE(result.all("text:p").size(), 1);
}

/// Its entries are links that don't look like links.
void DocxTextTest::contents()
{
    Document document;
    document.parts["styles.xml"] = element("w:styles", "<w:style w:type=\"character\" w:styleId=\"a3\"><w:name w:val=\"Hyperlink\"/></w:style>");
    const auto link = [](const QByteArray &text) {
        return "<w:hyperlink w:anchor=\"x\"><w:r><w:rPr><w:rStyle w:val=\"a3\"/></w:rPr><w:t>" + text + "</w:t></w:r></w:hyperlink>";
    };
    // The field covers the first two paragraphs and ends after the second link, so that link is
    // still an entry while the third is not. All three use the same character style.
    document.body = "<w:p><w:r><w:fldChar w:fldCharType=\"begin\"/><w:instrText> TOC \\h</w:instrText><w:fldChar w:fldCharType=\"separate\"/></w:r>"
        + link("entry") + "</w:p><w:p>" + link("entry") + "<w:r><w:fldChar w:fldCharType=\"end\"/></w:r></w:p><w:p>" + link("link") + "</w:p>";
    const Result result = convert(document);
    QCOMPARE(result.text(), "<#x:entry>|<#x:entry>|<#x:link>|");
    // Only the link outside the field keeps its character style and so has a span.
    QCOMPARE(result.all("text:span").size(), 1);
    QCOMPARE(result.all("text:span").first().text(), "link");
}

/// They keep their look when they change.
void DocxTextTest::dates()
{
    // The instruction has a picture of the date, with four letters M for a month in words. It must
    // become a date style that the field refers to, or the date would change its look when
    // updated.
    const Result result = convert("<w:p><w:fldSimple w:instr=\" DATE \\@ &quot;d. MMMM yyyy&quot;  \\* MERGEFORMAT \">" + run("3. May 2020") + "</w:fldSimple></w:p>");
    const QDomElement style = result.all("number:date-style").value(0);
    QVERIFY(!style.isNull());
    QCOMPARE(result.all("text:date").first().attribute("style:data-style-name"), style.attribute("style:name"));
    QCOMPARE(style.firstChildElement("number:month").attribute("number:textual"), "true");

    // A locked field must not change, so its result stays as plain text and no date field is
    // written.
    const Result locked = convert("<w:p><w:fldSimple w:instr=\"DATE\" w:fldLock=\"1\">" + run("3. May 2020") + "</w:fldSimple></w:p>");
    QCOMPARE(locked.text(), "3. May 2020|");
}

// The expected string has the text of each paragraph with its break directly after it, and a blank
// between paragraphs: bpage is the paragraph b, which begins a new page.
void DocxTextTest::breaks_data()
{
    QTest::addColumn<QByteArray>("body");
    QTest::addColumn<QString>("paragraphs");

    const QByteArray page = "<w:br w:type=\"page\"/>", column = "<w:br w:type=\"column\"/>";
    // The run is bold, so a break inside it also has to close the formatting and open it again in
    // the new paragraph.
    const auto inRun = [](const QByteArray &content) { return "<w:p><w:r><w:rPr><w:b/></w:rPr>" + content + "</w:r></w:p>"; };
    const auto text = [](const QByteArray &text) { return "<w:t>" + text + "</w:t>"; };
    // ODF has breaks before paragraphs, so one at the end moves to the next paragraph, and no
    // empty one is left between them.
    QTest::newRow("at the end") << inRun(text("a") + page) + paragraph("b") << "a bpage";
    QTest::newRow("at the beginning") << inRun(page + text("a")) << "apage";
    // The paragraph with nothing but the break stays, empty, which is why the expected string
    // begins with a blank.
    QTest::newRow("alone") << inRun(page) + paragraph("a") << " apage";
    // Each break splits the paragraph, and each piece has its own kind of break. The last one must
    // not reach the paragraph d.
    QTest::newRow("inside") << inRun(text("a") + column + text("b") + page + text("c")) + paragraph("d") << "a bcolumn cpage d";
    // The link has to be closed before the split and opened again after it.
    QTest::newRow("inside a link") << "<w:p><w:hyperlink w:anchor=\"x\"><w:r>" + text("a") + page + text("b") + "</w:r></w:hyperlink></w:p>" << "a bpage";
    // In a cell the text is still split at the break, but no page begins, and the break at the end
    // leaves nothing behind.
    QTest::newRow("in a cell") << "<w:tbl><w:tr><w:tc>" + inRun(text("a") + page + text("b")) + inRun(text("c") + page) + "</w:tc></w:tr></w:tbl>" << "a b c";
}

void DocxTextTest::breaks()
{
    QFETCH(QByteArray, body);
    const Result result = convert(body);
    QCOMPARE(result.error, QString());
    QStringList breaks;
    for (const QDomElement &paragraph : result.all("text:p"))
        breaks << paragraph.text() + result.property(paragraph, "fo:break-before");
    QTEST(breaks.join(' '), "paragraphs");
}

/// The end of the paragraph may stand on the new page, in a line of its own.
void DocxTextTest::breakBeforeTheEnd()
{
    Document document;
    // With this setting the end mark of the paragraph goes to the new page, which gives the empty
    // paragraph in the result. Without it, the same body gives only two paragraphs.
    document.parts["settings.xml"] = element("w:settings", "<w:compat><w:splitPgBreakAndParaMark/></w:compat>");
    document.body = "<w:p><w:r><w:t>a</w:t><w:br w:type=\"page\"/></w:r></w:p>" + paragraph("b");
    QCOMPARE(convert(document).text(), "a||b|");
}

void DocxTextTest::textBoxInList()
{
    Document document;
    // clang-format off
    document.parts["numbering.xml"] =
        element("w:numbering", "<w:abstractNum w:abstractNumId=\"0\"><w:lvl w:ilvl=\"0\"><w:numFmt w:val=\"decimal\"/><w:lvlText w:val=\"%1\"/></w:lvl>"
                               "</w:abstractNum><w:num w:numId=\"1\"><w:abstractNumId w:val=\"0\"/></w:num>");
    // clang-format on
    document.body = "<w:p><w:pPr><w:numPr><w:numId w:val=\"1\"/></w:numPr></w:pPr><w:r><w:rPr><w:b/></w:rPr><w:pict><v:rect><v:textbox><w:txbxContent><w:p>"
                    "<w:r><w:rPr><w:vanish/></w:rPr><w:t>no</w:t></w:r></w:p><w:tbl><w:tr><w:tc>"
        + paragraph("cell") + "</w:tc></w:tr></w:tbl></w:txbxContent></v:textbox></v:rect></w:pict><w:t>outside</w:t></w:r></w:p>";
    const Result result = convert(document);
    QCOMPARE(result.error, QString());
    // The table in the box must not end the paragraph outside, whose text goes on after the frame.
    QCOMPARE(result.text(), "{frame:{text-box:no|{table:{table-row:{table-cell:cell|}}}}}outside|");
    // Neither the paragraph nor the table in the box may open a list or end the one of the item
    // around it.
    QCOMPARE(result.all("text:list").size(), 1);
    // The hidden run in the box has properties of its own. They must not replace the bold of the
    // run that holds the box.
    QCOMPARE(result.property(result.all("text:span").first(), "fo:font-weight"), "bold");
}

// Provides main() without a graphical application, so the test needs no display.
QTEST_GUILESS_MAIN(DocxTextTest)
#include "DocxTextTest.moc"
