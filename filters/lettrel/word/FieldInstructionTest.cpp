// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FieldInstruction.h"

#include <MarkupBuffer.h>
#include <QRegularExpression>
#include <QtTest>
#include <VyGenStyles.h>

/// What the instructions of fields mean, whichever file they stand in.
class FieldInstructionTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void links_data();
    void links();
    void elements_data();
    void elements();
    void pageOfAPlace();
    void replacements_data();
    void replacements();
};

// Each row pairs an instruction with the link that it should give. An empty link is expected both
// from a hyperlink that leads nowhere and from a field that is no link at all.
void FieldInstructionTest::links_data()
{
    QTest::addColumn<QString>("instruction");
    QTest::addColumn<QString>("link");

    // The blank in the address becomes %20, while the tip behind \o leaves no trace.
    QTest::newRow("address") << R"( HYPERLINK "http://a.b/c d" \o "tip" )" << "http://a.b/c%20d";
    QTest::newRow("without quotes") << "HYPERLINK http://a.b \\t _blank" << "http://a.b";
    QTest::newRow("place in a file") << R"(HYPERLINK "c.doc" \l "here")" << "c.doc#here";
    QTest::newRow("place in this document") << R"(HYPERLINK \l "here")" << "#here";
    QTest::newRow("switch without a blank") << R"(HYPERLINK \l"here")" << "#here";
    // The raw string holds four backslashes before "server" and two before "file", and half as
    // many are expected. So a doubled backslash of an instruction counts as one before it is
    // encoded as %5C.
    QTest::newRow("file of another computer") << R"(HYPERLINK "\\\\server\\file")" << "%5C%5Cserver%5Cfile";
    // A place that is only "#" must not come out as a link to an unnamed place.
    QTest::newRow("nowhere") << R"(HYPERLINK \l "#")" << "";
    QTest::newRow("button") << "GOTOBUTTON here click" << "#here";
    // PAGEREF names a place as well, but link() has to stay empty for it, even with \h.
    QTest::newRow("no link") << "PAGEREF here \\h" << "";
}

void FieldInstructionTest::links()
{
    QFETCH(QString, instruction);
    QTEST(FieldInstruction(instruction).link(), "link");
}

void FieldInstructionTest::elements_data()
{
    QTest::addColumn<QString>("instruction");
    QTest::addColumn<QString>("markup");

    const auto row = [](const char *name, const QString &instruction, const char *markup) { QTest::newRow(name) << instruction << QString(markup); };
    row("page", " PAGE ", "<text:page-number text:select-page=\"current\">x</text:page-number>");
    // Only the first \* switch shows in the result: "roman" gives the format "i", and MERGEFORMAT
    // adds nothing.
    row("Roman page", "PAGE \\* roman \\* MERGEFORMAT", "<text:page-number style:num-format=\"i\" text:select-page=\"current\">x</text:page-number>");
    row("count of pages", "NUMPAGES", "<text:page-count style:num-format=\"1\">x</text:page-count>");
    row("page of a place", "PAGEREF _Toc1 \\h", "<text:bookmark-ref text:reference-format=\"template\" text:ref-name=\"_Toc1\">x</text:bookmark-ref>");
    row("number of a heading", "REF _Ref1 \\r \\h", "<text:bookmark-ref text:reference-format=\"number\" text:ref-name=\"_Ref1\">x</text:bookmark-ref>");
    // The name N1 comes from the fresh VyGenStyles that elements() makes for each row. The markup
    // only shows that a data style is referred to, not what the date looks like.
    row("date", "DATE \\@ \"d. MMMM yyyy\"", "<text:date style:data-style-name=\"N1\">x</text:date>");
    row("date in French letters", "DATE \\@ jj/MM/aa", "<text:date style:data-style-name=\"N1\">x</text:date>");
    // This date is expected to be fixed, unlike the one of DATE above, which has no such
    // attribute.
    row("date of the file", "SAVEDATE", "<text:modification-date text:fixed=\"true\">x</text:modification-date>");
    row("unknown", "MERGEFIELD name", "");
}

void FieldInstructionTest::elements()
{
    QFETCH(QString, instruction);
    const FieldInstruction field(instruction);
    VyGenStyles styles;
    MarkupBuffer markup;
    // Without an element write() isn't called, so the buffer stays empty, which is what the row
    // "unknown" expects.
    if (field.hasElement())
        field.write(*markup.writer(), "x", styles, false);
    QTEST(markup.text(), "markup");
}

// The reference format depends on the text last shown, not just on the instruction: figures give
// "page", other text gives "template". The "x" in elements() therefore leads to "template" as
// well.
void FieldInstructionTest::pageOfAPlace()
{
    const auto format = [](const QString &text) {
        VyGenStyles styles;
        MarkupBuffer markup;
        FieldInstruction("PAGEREF here").write(*markup.writer(), text, styles, false);
        // Cut at the quotes, piece 1 is the value of the first attribute. This works as long as
        // text:reference-format is written before the others.
        return markup.text().section('"', 1, 1);
    };
    QCOMPARE(format("12"), "page");
    QCOMPARE(format("iv"), "template");
}

void FieldInstructionTest::replacements_data()
{
    QTest::addColumn<QString>("instruction");
    QTest::addColumn<QString>("markup");

    const auto row = [](const char *name, const QString &instruction, const QString &markup) { QTest::newRow(name) << instruction << markup; };
    row("button", "MACROBUTTON Go click <here>", "click &lt;here&gt;");
    row("letter of a symbol font", R"(SYMBOL 97 \f "Symbol" \s 12)", QStringLiteral("\u03B1"));
    // The number may be hexadecimal, and the font's sign is expected as the Unicode character that
    // looks like it.
    row("sign", "SYMBOL 0x4A \\f Wingdings", QStringLiteral("\u263A"));
    // 33 is 0x21, which lands in the private use area at U+F021. Such a character means nothing
    // without its font, hence the span with a style.
    row("sign that only its font has", "SYMBOL 33 \\f \"Wingdings 3\"", QStringLiteral("<span>\uF021</span>"));
    // Without a font the number is a place in Windows-1252, where 150 is the en dash.
    row("place in a code page", "SYMBOL 150", QStringLiteral("\u2013"));
    row("no number", "SYMBOL x", "###");
    row("reading", QStringLiteral("EQ \\* jc0 \\* \"Font:A\" \\* hps12 \\o(\\s\\up 11(\u3068\u3046),\u6771\u4EAC)"),
        QStringLiteral("<ruby><ruby-base>\u6771\u4EAC</ruby-base><ruby-text>\u3068\u3046</ruby-text></ruby>"));
    row("two texts in one line", "eq \\o(\\s\\up 36(ab),\\s\\do 12(cd))", "<span>abcd</span>");
    row("fraction", "EQ \\f(1,2)", "1/2");
    // A blank has to part the number from its fraction, or 2 and 1/4 would read as 21/4.
    row("number with a fraction", "EQ 2\\f(1,4)", "2 1/4");
    // Arguments may be parted by a semicolon as well as by a comma, as in \f(b;c).
    row("nested", "EQ x = \\b\\bc\\{(\\a\\al(\\r(3,a),\\f(b;c)))", QStringLiteral("x = (3\u221Aa b/c)"));
    row("text behind its functions", "EQ x=(\\f(1,2))+3", "x=(1/2)+3");
    // The comma within the inner parentheses doesn't part arguments, so the numerator is all of
    // "(a+b,c)".
    row("parentheses of an argument", "EQ \\f((a+b,c),2)", "(a+b,c)/2");
    // Reading has to stop at the end of the text, although the parenthesis and the second argument
    // are missing.
    row("equation that never ends", "EQ \\f(1", "1/");
    row("field with a result of its own", "TOC \\o \"1-3\"", "");
}

void FieldInstructionTest::replacements()
{
    QFETCH(QString, instruction);
    VyGenStyles styles;
    MarkupBuffer markup;
    FieldInstruction(instruction).writeReplacement(*markup.writer(), styles, false);
    // The prefix goes first, since the expression looks for "style-name" right behind a blank.
    // Names of styles are made up while writing, so the rows leave them out.
    QTEST(markup.text().remove("text:").remove(QRegularExpression(" style-name=\"\\w+\"")), "markup");
}

QTEST_GUILESS_MAIN(FieldInstructionTest)
#include "FieldInstructionTest.moc"
