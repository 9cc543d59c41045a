// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EpubWriter.h"
#include "HtmlWriter.h"
#include "OdtFixture.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QtTest>
#include <testing/FullDisk.h>

namespace
{
constexpr const char *epub = "application/epub+zip";

// Encoded anew at each call with the same result, so an entry of the book can be compared with it
// byte by byte.
QByteArray picture()
{
    QImage image(4, 2, QImage::Format_RGB32); // as wide as the frame below
    image.fill(Qt::red);
    QBuffer png;
    image.save(&png, "PNG");
    return png.data();
}

/// A rectangle from (0, 0) to (50, 50).
QByteArray windowsMetafile()
{
    // fromHex passes over the blanks, so the fields can stand apart.
    return QByteArray::fromHex("0100 0900 0003 17000000 0000 07000000 0000"
                               "07000000 1b04 3200 3200 0000 0000"
                               "03000000 0000");
}

// Several paths, parted by blanks, become several images in one frame. In ODF these are
// alternatives for the same picture, of which a reader shows one that it can use.
QByteArray frame(const QByteArray &paths)
{
    QByteArray images;
    for (const QByteArray &path : paths.split(' '))
        images += "<draw:image xlink:href=\"" + path + "\"/>";
    return "<draw:frame svg:width=\"2in\" svg:height=\"1in\">" + images + "</draw:frame>";
}
}

// Each test fills the fixture with a body, styles, files or metadata, converts it, and looks into
// the book that was written. Nothing is asked of the writers themselves but their status and, in
// one test, the losses they report.
class BookExportTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Qt Test calls this before each test function and before each row of its data. Styles, files
    // and metadata set by one row are therefore gone in the next.
    void init() { m_odt = std::make_unique<OdtFixture>(); }

    // A slot whose name ends in _data fills a table, and the slot without that ending runs once
    // for each row of it. The two must keep their names in step.
    void text_data();
    void text();
    void styles_data();
    void styles();
    void pagesFromRightToLeft();
    void chapters();
    void linksBetweenChapters();
    void linksToHeadings_data();
    void linksToHeadings();
    void linkIntoAnEndNote();
    void notes();
    void pictures();
    void stretchedPictures_data();
    void stretchedPictures();
    void unreadablePictures();
    void cutOffPartsStayPrivate();
    void backgroundsOfSections();
    void drawings();
    void drawingsWithinTheText();
    void charts();
    void placesOfPictures_data();
    void placesOfPictures();
    void identity();
    void language_data();
    void language();
    void htmlStandsBesideItsPictures();
    void repeatedTablesInEachOther();
    void badDocuments_data();
    void badDocuments();
    void fullDisk();

private:
    // Opens the book again at each call, so it shows what the last conversion left. An entry that
    // can't be found comes back empty, and the comparison in the test fails on that.
    QByteArray entry(const QString &name) const
    {
        const std::unique_ptr<VyStore> store(VyStore::createStore(m_odt->path("book.epub"), VyStore::Read));
        QByteArray data;
        store->extractFile("OEBPS/" + name, data);
        return data;
    }
    // The names come without their folder, in the form that `entry` and `page` take.
    QStringList entries() const
    {
        const std::unique_ptr<VyStore> store(VyStore::createStore(m_odt->path("book.epub"), VyStore::Read));
        return store->fileNames("OEBPS").replaceInStrings("OEBPS/", "");
    }
    // Leaves out the head, whose title and language have tests of their own. The 6 is the length
    // of the opening body tag, and the end is searched from behind.
    QByteArray page(const QString &name) const
    {
        const QByteArray html = entry(name);
        const int start = html.indexOf("<body>") + 6;
        return html.mid(start, html.lastIndexOf("</body>") - start);
    }
    // Replaces the body alone; what a test has put into the fixture besides stays for the
    // conversion. If that fails, the word "failed" stands in for the page, so that a comparison
    // shows it.
    QByteArray firstPage(const QByteArray &body)
    {
        m_odt->body = body;
        return m_odt->convert<EpubWriter>(epub, "book.epub") == VyFilter::StatusOk ? page("chapter1.xhtml") : "failed";
    }

    // A pointer, because `init` replaces the whole fixture.
    std::unique_ptr<OdtFixture> m_odt;
};

// Each row has the children of the document's text and, beside them, what must stand in the body
// of the first page, to the letter. The styles that rows name are defined in `text`.
void BookExportTest::text_data()
{
    QTest::addColumn<QByteArray>("odt");
    QTest::addColumn<QByteArray>("html");
    const auto row = [](const char *name, const char *odt, const char *html) {
        QTest::newRow(name) << QByteArray(odt) << QByteArray(html);
    };
    // The blank belongs to neither span, and a reader that skips white space between elements
    // would join the two words.
    row("white space between spans stays",
        "<text:p><text:span>a</text:span> <text:span>b</text:span></text:p>", "<p><span>a</span> <span>b</span></p>");
    // ODF writes repeated blanks as one element with a count, 1 if there is none. HTML would fold
    // plain blanks into one, hence the no-break spaces. The expected text is cut into pieces
    // because a "b" or "c" right behind \xA0 would be read as part of the hexadecimal number.
    row("blanks keep their number, and don't break", "<text:p>a<text:s text:c=\"3\"/>b<text:s/>c<text:line-break/></text:p>",
        "<p>a\xC2\xA0\xC2\xA0\xC2\xA0"
        "b\xC2\xA0"
        "c<br/></p>");
    // The style has stops at 3 and 8 cm. The first column is 3 cm, or 85 points, wide, and the
    // second reaches over the remaining 5 cm, 142 points. After the line break counting starts
    // again at the left edge, so "d" gets 85 points once more.
    row("columns made with tabs, over the end of a span and in a new line",
        "<text:p text:style-name=\"Columns\"><text:span>a<text:tab/>b</text:span><text:tab/>c<text:line-break/>d<text:tab/>e</text:p>",
        "<p class=\"Columns\"><span style=\"display: inline-block; text-indent: 0; min-width: 85pt\"><span>a </span></span>"
        "<span style=\"display: inline-block; text-indent: 0; min-width: 142pt\"><span>b</span> </span>c<br/>"
        "<span style=\"display: inline-block; text-indent: 0; min-width: 85pt\">d </span>e</p>");
    row("a first line that begins before the others", "<text:p text:style-name=\"Hanging\">2019<text:tab/>b</text:p>",
        "<p class=\"Hanging\"><span style=\"display: inline-block; text-indent: 0; min-width: 113pt\">2019 </span>b</p>");
    // This right-aligned stop is at 17 cm, and what follows it floats to the edge. The one in
    // "Prices" is of the same kind but at 10 cm, and gives columns of a fixed width.
    row("a number at the edge of the page", "<text:p text:style-name=\"Contents\">One<text:tab/>7</text:p>",
        "<p class=\"Contents\">One <span style=\"float: right\">7</span></p>");
    // Five hundred characters reach far beyond the first stop at 3 cm, so they get no box. The tab
    // after them still uses up that stop: "b" is given the 142 points between 3 and 8 cm. The row
    // is written without the helper because its texts are put together at run time.
    QTest::newRow("a text that breaks lines is no column, what follows is one")
        << "<text:p text:style-name=\"Columns\">" + QByteArray("word ").repeated(100) + "<text:tab/>b<text:tab/>c</text:p>"
        << "<p class=\"Columns\">" + QByteArray("word ").repeated(100) + " <span style=\"display: inline-block; text-indent: 0; min-width: 142pt\">b </span>c</p>";
    // The stop is at 10 cm, about 283 points. The 258 before the price and the 26 for it add up to
    // that but for rounding, and the dotted leader fills what the word "Tea" leaves of the first
    // box.
    row("a price ends where its tab stop is, and so does the line before it", "<text:p text:style-name=\"Prices\">Tea<text:tab/>2.50</text:p>",
        "<p class=\"Prices\"><span style=\"display: inline-block; text-indent: 0; min-width: 258pt\">Tea<span style=\"display: inline-block; max-width: 100%; width: 233pt; border-bottom: 1px dotted\">\xc2\xa0</span> </span>"
        "<span style=\"display: inline-block; text-indent: 0; min-width: 26pt; text-align: right\">2.50</span></p>");
    // Expected is an end tag of its own. Read as HTML, a self-closing p element counts as an
    // opening one, and would take in what follows.
    row("an empty paragraph doesn't swallow the rest", "<text:p/>", "<p></p>");
    // A book needs something to open, so even a document without content gives one paragraph.
    row("an empty document is a page", "", "<p></p>");
    row("a soft page break is no break", "<text:p>a<text:soft-page-break/>b</text:p>", "<p>ab</p>");
    // Deleted paragraphs are kept in a list of changes in front of the text, with markup like that
    // of the text. The list has to be skipped as a whole.
    row("deleted text stays deleted",
        "<text:tracked-changes><text:changed-region><text:deletion><text:p>x</text:p></text:deletion>"
        "</text:changed-region></text:tracked-changes><text:p>a</text:p>",
        "<p>a</p>");
    row("comments are for editors", "<text:p>a<office:annotation><text:p>x</text:p></office:annotation>b</text:p>",
        "<p>ab</p>");
    // In CSS an inner element can't take off a line that its parent draws. When each piece of text
    // in the paragraph is without it, the paragraph itself must lose it; the empty span doesn't
    // count as text. In the second paragraph "b" still needs the line, so it stays.
    row("a part takes off the line of its paragraph",
        "<text:p text:style-name=\"Lined\"><text:span text:style-name=\"Plain\">a</text:span><text:span/></text:p>"
        "<text:p text:style-name=\"Lined\"><text:span text:style-name=\"Plain\">a</text:span>b</text:p>",
        "<p class=\"Lined\" style=\"text-decoration: none\"><span class=\"Plain\">a</span><span></span></p>"
        "<p class=\"Lined\"><span class=\"Plain\">a</span>b</p>");
    // Hiding the p element by CSS would hide the visible span as well. So the paragraph stays, and
    // only its hidden text is left out. A hidden section goes with all its content.
    row("hidden text stays hidden",
        "<text:p text:style-name=\"Hidden\">x<text:span text:style-name=\"Shown\">a</text:span></text:p>"
        "<text:section text:display=\"none\"><text:p>x</text:p></text:section>",
        "<p class=\"Hidden\"><span class=\"Shown\">a</span></p>");
    // The hidden heading at level 2 has used up "i", so the next is "ii". In the same way the item
    // after the hidden one is number 2, which a list that starts with it has to write out as a
    // label.
    row("what a field hides stays hidden, but counts",
        "<text:p>a<text:hidden-text text:is-hidden=\"true\">x</text:hidden-text><text:hidden-text text:is-hidden=\"false\">b</text:hidden-text></text:p>"
        "<text:p><text:span><text:hidden-paragraph text:is-hidden=\"true\"/></text:span>x</text:p><text:p><text:hidden-paragraph text:is-hidden=\"false\"/>c</text:p>"
        "<text:h text:outline-level=\"2\"><text:hidden-paragraph text:is-hidden=\"true\"/>x</text:h><text:h text:outline-level=\"2\">d</text:h>"
        "<text:list text:style-name=\"N\"><text:list-item><text:p><text:hidden-paragraph text:is-hidden=\"true\"/>x</text:p></text:list-item>"
        "<text:list-item><text:p>e</text:p></text:list-item></text:list>",
        "<p>ab</p><p>c</p><h2 id=\"h1\">ii d</h2><ol style=\"list-style-type: none\"><li><p><span class=\"item-label\">2. </span>e</p></li></ol>");
    // The source of an index holds templates with text in them. The finished entries are in the
    // index body, and it alone is shown.
    row("contents without their recipe",
        "<text:table-of-content><text:table-of-content-source><text:index-title-template>x</text:index-title-template>"
        "</text:table-of-content-source><text:index-body><text:index-title><text:p>Contents</text:p></text:index-title>"
        "<text:p>One</text:p></text:index-body></text:table-of-content>",
        "<div><p>Contents</p><p>One</p></div>");
    // Level 1 of the style counts in digits, as HTML does without being told. Level 2 counts in
    // letters, which has to be said. The inner list names no style and goes on with the one around
    // it.
    row("a list in a list keeps its numbers",
        "<text:list text:style-name=\"N\"><text:list-item><text:p>a</text:p>"
        "<text:list><text:list-item><text:p>b</text:p></text:list-item></text:list></text:list-item></text:list>",
        "<ol><li><p>a</p><ol style=\"list-style-type: lower-alpha\"><li><p>b</p></li></ol></li></ol>");
    // A square and a round bullet have names in CSS. Other characters, such as the dash at level
    // 2, are given as a string, with a blank to keep them off the text.
    row("a list with signs of its own",
        "<text:list text:style-name=\"S\"><text:list-item><text:p>a</text:p><text:list><text:list-item><text:p>b</text:p><text:list><text:list-item>"
        "<text:p>c</text:p></text:list-item></text:list></text:list-item></text:list></text:list-item></text:list>",
        "<ul style=\"list-style-type: square\"><li><p>a</p><ul style=\"list-style-type: &quot;\xE2\x80\x93 &quot;\"><li><p>b</p>"
        "<ul style=\"list-style-type: disc\"><li><p>c</p></li></ul></li></ul></li></ul>");
    // In HTML the margins of nested elements add up, which would push the inner section in twice.
    // So the inner one takes its margin back.
    row("a section in a section keeps its look",
        "<text:section text:style-name=\"Inset\"><text:section text:style-name=\"Inset\"><text:p>a</text:p></text:section></text:section>",
        "<div class=\"Inset\"><div class=\"Inset\" style=\"margin-left: 0pt\"><p>a</p></div></div>");
    row("bullets", "<text:list><text:list-item><text:p>a</text:p></text:list-item></text:list>",
        "<ul><li><p>a</p></li></ul>");
    // The second list names the first by id, and its only item holds nothing but a deeper list.
    // That one therefore goes into the item "a", which is still open, and the third list adds the
    // next item.
    row("a list written in parts is one",
        "<text:list text:style-name=\"N\" xml:id=\"i1\"><text:list-item><text:p>a</text:p></text:list-item></text:list>"
        "<text:list text:style-name=\"N\" xml:id=\"i2\" text:continue-list=\"i1\"><text:list-item><text:list><text:list-item><text:p>b</text:p>"
        "</text:list-item></text:list></text:list-item></text:list>"
        "<text:list text:style-name=\"N\" text:continue-list=\"i2\"><text:list-item><text:p>c</text:p></text:list-item></text:list>",
        "<ol><li><p>a</p><ol style=\"list-style-type: lower-alpha\"><li><p>b</p></li></ol></li><li><p>c</p></li></ol>");
    // No style called "M" is defined, so its list has bullets. It stands at level 2 and is put
    // into the item "a" above; the first list then goes on with "c" as if nothing had come
    // between.
    row("a list of another style stands in the item above it",
        "<text:list text:style-name=\"N\"><text:list-item><text:p>a</text:p></text:list-item></text:list>"
        "<text:list text:style-name=\"M\"><text:list-item><text:list><text:list-item><text:p>b</text:p>"
        "</text:list-item></text:list></text:list-item></text:list>"
        "<text:list text:style-name=\"N\" text:continue-numbering=\"true\"><text:list-item><text:p>c</text:p></text:list-item></text:list>",
        "<ol><li><p>a</p><ul><li><p>b</p></li></ul></li><li><p>c</p></li></ol>");
    // There is no item to put the inner list into, and an empty one would show a bullet without
    // text. The level left out shows as a margin of 2.5em.
    row("a deeper list without one above it",
        "<text:list text:style-name=\"M\"><text:list-item><text:list><text:list-item><text:p>a</text:p>"
        "</text:list-item></text:list></text:list-item></text:list>",
        "<ul style=\"margin-left: 2.5em\"><li><p>a</p></li></ul>");
    // Level 2 of the style shows two levels, so its label is "A.1:" and not "1:". HTML lists don't
    // number like that by themselves, so the lists have no sign and the labels are written as
    // text.
    row("items with the numbers above them",
        "<text:list text:style-name=\"H\"><text:list-item><text:p>a</text:p><text:list><text:list-item><text:p>b</text:p></text:list-item>"
        "<text:list-item><text:p>c</text:p></text:list-item></text:list></text:list-item></text:list>",
        "<ol style=\"list-style-type: none\"><li><p><span class=\"item-label\">Part A </span>a</p><ol style=\"list-style-type: none\"><li><p><span class=\"item-label\">A.1: </span>b</p></li>"
        "<li><p><span class=\"item-label\">A.2: </span>c</p></li></ol></li></ol>");
    // The reading follows its word in full-width brackets, U+FF08 and U+FF09, as plain text.
    row("how a word is said", "<text:p><text:ruby><text:ruby-base>T</text:ruby-base><text:ruby-text>to</text:ruby-text></text:ruby></text:p>", "<p>T\xef\xbc\x88to\xef\xbc\x89</p>");
    // The condition is not worked out anew. The attribute that keeps its last result decides.
    row("a section that a condition hides", "<text:section text:display=\"condition\" text:condition=\"ooow:1\" text:is-hidden=\"true\"><text:p>a</text:p></text:section><text:p>b</text:p>", "<p>b</p>");
    // The stop is at 8 cm, which is 227 points. The line is drawn by an inner box with a lower
    // border, and its 193 points are what "Name:" leaves over.
    row("a line to write on", "<text:p text:style-name=\"Form\">Name:<text:tab/></text:p>",
        "<p class=\"Form\"><span style=\"display: inline-block; text-indent: 0; min-width: 227pt\">Name:<span style=\"display: inline-block; max-width: 100%; width: 193pt; border-bottom: 1px solid\">\xc2\xa0</span> </span></p>");
    // ODF gives the direction to the paragraph, but the bullet belongs to the list, which must
    // therefore be told too.
    row("a list from right to left",
        "<text:list text:style-name=\"M\"><text:list-item><text:p text:style-name=\"Hebrew\">a</text:p></text:list-item></text:list>",
        "<ul style=\"direction: rtl\"><li><p class=\"Hebrew\">a</p></li></ul>");
    // A header of a list has no number, so it comes out as a paragraph ahead of the list.
    row("what heads a list is no item",
        "<text:list text:style-name=\"N\"><text:list-header><text:p>a</text:p></text:list-header><text:list-item><text:p>b</text:p>"
        "</text:list-item></text:list>",
        "<p>a</p><ol><li><p>b</p></li></ol>");
    // The paragraph closes the first list. Those after it can't rely on the reader's counting, so
    // "2." and "7." are written out, and the item with a start value begins a list of its own.
    row("a list goes on behind other text",
        "<text:list text:style-name=\"N\"><text:list-item><text:p>a</text:p></text:list-item></text:list><text:p>b</text:p>"
        "<text:list text:style-name=\"N\" text:continue-numbering=\"true\"><text:list-item><text:p>c</text:p></text:list-item>"
        "<text:list-item text:start-value=\"7\"><text:p>d</text:p></text:list-item></text:list>",
        "<ol><li><p>a</p></li></ol><p>b</p><ol style=\"list-style-type: none\"><li><p><span class=\"item-label\">2. </span>c</p></li></ol>"
        "<ol style=\"list-style-type: none\"><li><p><span class=\"item-label\">7. </span>d</p></li></ol>");
    // Contextual spacing drops the space between neighbours of the same style. "OwnItem" is an
    // automatic style with "Item" as its parent and counts as the same, so both margins between
    // the two items go. The one below "b" stays, since another kind of paragraph follows.
    row("items from Word stand close together",
        "<text:list text:style-name=\"N\"><text:list-item><text:p text:style-name=\"Item\">a</text:p></text:list-item></text:list>"
        "<text:list text:style-name=\"N\" text:continue-numbering=\"true\"><text:list-item><text:p text:style-name=\"OwnItem\">b</text:p></text:list-item></text:list><text:p>c</text:p>",
        "<ol><li><p class=\"Item\" style=\"margin-bottom: 0\">a</p></li><li><p class=\"OwnItem\" style=\"margin-top: 0\">b</p></li></ol><p>c</p>");
    // Numbered headings are often wrapped into a list for the sake of the number. The number
    // becomes text in the heading, and no list element is left around it.
    row("a heading with a number is no list",
        "<text:list text:style-name=\"N\"><text:list-item><text:h>a</text:h></text:list-item></text:list>", "<h1>1 a</h1>");
    // The first item has no text at level 1, but it counts as A, so its child is "A.1:" and the
    // next item is B. As in a deeper list without one above it, the margin stands in for the
    // missing level.
    row("a level that an item skips counts as if it had one",
        "<text:list text:style-name=\"H\"><text:list-item><text:list><text:list-item><text:p>a</text:p></text:list-item></text:list></text:list-item>"
        "<text:list-item><text:p>b</text:p><text:list><text:list-item><text:p>c</text:p></text:list-item></text:list></text:list-item></text:list>",
        "<ol style=\"list-style-type: none; margin-left: 2.5em\"><li><p><span class=\"item-label\">A.1: </span>a</p></li></ol>"
        "<ol style=\"list-style-type: none\"><li><p><span class=\"item-label\">Part B </span>b</p><ol style=\"list-style-type: none\"><li><p><span class=\"item-label\">B.1: </span>c</p></li></ol></li></ol>");
    // A start value of 3 gives C in letters. The second list continues the first and is still
    // below C, hence "C.1:". The third doesn't continue anything, so its numbers begin anew with
    // A.
    row("a heading tells the numbers above it",
        "<text:list text:style-name=\"H\"><text:list-item text:start-value=\"3\"><text:h>a</text:h></text:list-item></text:list>"
        "<text:list text:style-name=\"H\" text:continue-numbering=\"true\"><text:list-item><text:list><text:list-item><text:h>b</text:h>"
        "</text:list-item></text:list></text:list-item></text:list>"
        "<text:list text:style-name=\"H\"><text:list-item><text:list><text:list-item><text:h>c</text:h>"
        "</text:list-item></text:list></text:list-item></text:list>",
        "<h1>Part C a</h1><h1>C.1: b</h1><h1>A.1: c</h1>");
    // The outline style numbers level 2 with small Roman numerals and says nothing for level 3. A
    // list header shows no number, and "Unlisted" loses its number through its parent, whose list
    // name is empty.
    row("headings in no list count by themselves",
        "<text:h text:outline-level=\"2\">a</text:h><text:h text:outline-level=\"2\">b</text:h>"
        "<text:h text:outline-level=\"2\" text:is-list-header=\"true\">c</text:h><text:h text:outline-level=\"3\">d</text:h>"
        "<text:h text:style-name=\"Unlisted\" text:outline-level=\"2\">e</text:h>",
        "<h2 id=\"h1\">i a</h2><h2 id=\"h2\">ii b</h2><h2 id=\"h3\">c</h2><h3 id=\"h4\">d</h3><h2 class=\"Unlisted\" id=\"h5\">e</h2>");
    // The style shows two levels, but its format string names the second alone. The format wins:
    // the label is "Chapter 1:" without the number of level 1.
    row("a heading with a number among words",
        "<text:list text:style-name=\"L\"><text:list-item><text:list><text:list-item><text:h>a</text:h>"
        "</text:list-item></text:list></text:list-item></text:list>",
        "<h1>Chapter 1: a</h1>");
    // Cells in header rows become th elements. Once there is a head, the rows after it are put
    // into a body.
    row("rows after a head stand in a body",
        "<table:table><table:table-column/><table:table-header-rows><table:table-row><table:table-cell><text:p>h</text:p>"
        "</table:table-cell></table:table-row></table:table-header-rows><table:table-row><table:table-cell/></table:table-row>"
        "</table:table>",
        "<table style=\"border-collapse: collapse\"><thead><tr><th><p>h</p></th></tr></thead>"
        "<tbody><tr><td></td></tr></tbody></table>");
    // The covered cell in the first row is left out, because the span already takes its place. The
    // second row has only covered cells; it keeps a hidden one, so that the row which the span
    // reaches into is still there.
    row("a covered cell gives way, a covered row stays",
        "<table:table><table:table-row><table:table-cell table:number-columns-spanned=\"2\" table:number-rows-spanned=\"2\"/>"
        "<table:covered-table-cell/></table:table-row><table:table-row><table:covered-table-cell/></table:table-row></table:table>",
        "<table style=\"border-collapse: collapse\"><tr><td rowspan=\"2\" colspan=\"2\"></td></tr>"
        "<tr><td style=\"display: none\"></td></tr></table>");
    row("a coloured row",
        "<table:table><table:table-row table:style-name=\"Row\"><table:table-cell/></table:table-row></table:table>",
        "<table style=\"border-collapse: collapse\"><tr class=\"Row\"><td></td></tr></table>");
    // Each column has the same relative width, 32767, so each gets half.
    row("columns that know their shares only",
        "<table:table><table:table-column table:style-name=\"Share\"/><table:table-column table:style-name=\"Share\"/><table:table-row><table:table-cell/></table:table-row></table:table>",
        "<table style=\"border-collapse: collapse\"><colgroup><col style=\"width: 50%\"/><col style=\"width: 50%\"/></colgroup><tr><td></td></tr></table>");
    // The widths are 6, 3 and 3 cm, of 12 in all, which gives 50, 25 and 25 percent. The narrow
    // column is written once with a count of 2, as are the last two cells and the whole row.
    row("columns keep their shares, and repeated cells and rows come as often as they say",
        "<table:table><table:table-column table:style-name=\"Wide\"/><table:table-column table:style-name=\"Narrow\" table:number-columns-repeated=\"2\"/>"
        "<table:table-row table:number-rows-repeated=\"2\"><table:table-cell/><table:table-cell table:number-columns-repeated=\"2\"/></table:table-row></table:table>",
        "<table style=\"border-collapse: collapse\"><colgroup><col style=\"width: 50%\"/><col style=\"width: 25%\"/><col style=\"width: 25%\"/></colgroup>"
        "<tr><td></td><td></td><td></td></tr><tr><td></td><td></td><td></td></tr></table>");
    // The box with a parameter that says true is crossed, U+2612. The one without any parameter
    // counts as empty, U+2610.
    row("boxes to be ticked",
        "<text:p xmlns:field=\"urn:field\"><field:fieldmark field:type=\"vnd.oasis.opendocument.field.FORMCHECKBOX\"><field:param field:name=\"Checkbox_Checked\" field:value=\"true\"/>"
        "</field:fieldmark><field:fieldmark field:type=\"vnd.oasis.opendocument.field.FORMCHECKBOX\"/></text:p>",
        "<p>\xE2\x98\x92\xE2\x98\x90</p>");
    // The style names French for Western letters and Hebrew for complex scripts. The letter
    // decides which of the two holds, here against the name of the style.
    row("a Hebrew word among others", "<text:p>abc<text:span text:style-name=\"French\">\xD7\x90</text:span></text:p>",
        "<p>abc<span class=\"French\" xml:lang=\"he\">\xD7\x90</span></p>");
    // Symbol fonts keep their letters in the private range, here U+F071. A device without that
    // font would show nothing useful, so the real Greek theta is written.
    row("a letter of a symbol font", "<text:p>a<text:span text:style-name=\"Symbols\">\xEF\x81\xB1</text:span></text:p>", "<p>a<span class=\"Symbols\">\xCE\xB8</span></p>");
    row("text in another language", "<text:p>a<text:span text:style-name=\"French\">b</text:span></text:p>",
        "<p>a<span class=\"French\" xml:lang=\"fr\">b</span></p>");
    // Put on the p element, the colour would fill the whole width of the page. An inner span keeps
    // it behind the letters.
    row("the colour behind the letters of a paragraph ends with them", "<text:p text:style-name=\"Marked\">a</text:p>",
        "<p class=\"Marked\"><span style=\"background-color: #ffff00\">a</span></p>");
    // HTML allows no div inside a p. The box is therefore moved behind the paragraph, whose text
    // closes up to "ab".
    row("a caption follows the paragraph that holds it",
        "<text:p>a<draw:frame><draw:text-box><text:p>Figure 1</text:p></draw:text-box></draw:frame>b</text:p>",
        "<p>ab</p><div><p>Figure 1</p></div>");
    // A box that comes before any text goes ahead of the paragraph, and so does one at height 0
    // even though text precedes it. The one 2 cm further down comes behind.
    row("a box before the text, or at its top, comes first",
        "<text:p><draw:frame><draw:text-box><text:p>a</text:p></draw:text-box></draw:frame>b</text:p>"
        "<text:p>c<draw:rect text:anchor-type=\"char\" svg:y=\"0cm\"><text:p>d</text:p></draw:rect></text:p>"
        "<text:p>e<draw:rect text:anchor-type=\"char\" svg:y=\"2cm\"><text:p>f</text:p></draw:rect></text:p>",
        "<div><p>a</p></div><p>b</p><div><p>d</p></div><p>c</p><p>e</p><div><p>f</p></div>");
    // The wrap "left" means that the text runs at the left of the frame, so the frame floats
    // right. Its 3 inches are 288 pixels at 96 to the inch.
    row("a captioned picture at the side of its text",
        "<text:p>a<draw:frame draw:style-name=\"AtRight\" text:anchor-type=\"paragraph\" svg:width=\"3in\"><draw:text-box><text:p>Figure 1</text:p></draw:text-box></draw:frame>b</text:p>",
        "<div style=\"float: right; margin: 5px 0 5px 15px; max-width: 100%; width: 288px\"><div class=\"AtRight\"><p>Figure 1</p></div></div><p>ab</p>");
    // The same as the row before but without a width, so none is written.
    row("a box that is as wide as its text",
        "<text:p>a<draw:frame draw:style-name=\"AtRight\" text:anchor-type=\"paragraph\"><draw:text-box><text:p>b</text:p></draw:text-box></draw:frame></text:p>",
        "<div style=\"float: right; margin: 5px 0 5px 15px\"><div class=\"AtRight\"><p>b</p></div></div><p>a</p>");
    row("text in a shape, but not its description",
        "<text:p><draw:rect><svg:title>x</svg:title><text:p>a</text:p></draw:rect></text:p>", "<p></p><div><p>a</p></div>");
    // The range of a bookmark could cross other elements. An empty anchor at its start is enough
    // as a target, and its end leaves no trace.
    row("a bookmark holds nothing, so that a note can follow",
        "<text:p><text:bookmark-start text:name=\"here\"/>a<text:bookmark-end text:name=\"here\"/></text:p>",
        "<p><a id=\"here\"></a>a</p>");
    // An id can't begin with a digit. The bookmark gets a made-up one, and links must use that
    // instead of the name.
    row("a name that can't be an id", "<text:p><text:bookmark text:name=\"1.Kapitel\"/><text:a xlink:href=\"#1.Kapitel\">a</text:a></text:p>",
        "<p><a id=\"b1\"></a><a href=\"#b1\">a</a></p>");
    // The first span holds a note and nothing else, and is not written at all. The second has text
    // and stays.
    row("the mark of a note is raised once",
        "<text:p><text:span><text:note text:note-class=\"x\"/></text:span><text:span>a<text:note text:note-class=\"x\"/></text:span></text:p>",
        "<p><span>a</span></p>");
    row("a link to nowhere", "<text:p><text:a xlink:href=\"#gone\">a</text:a></text:p>", "<p><a>a</a></p>");
    // A relative address that leaves the package means a file beside the document, which the book
    // doesn't take along. A web page does keep such links; see `htmlStandsBesideItsPictures`.
    row("a neighbour of the document is none of the book", "<text:p><text:a xlink:href=\"../b.pdf\">a</text:a></text:p>", "<p><a>a</a></p>");
    row("an address with a blank", "<text:p><text:a xlink:href=\"http://example.org/a b\">a</text:a></text:p>",
        "<p><a href=\"http://example.org/a%20b\">a</a></p>");
    // The element and its text stay, but without a target.
    row("a script is no address", "<text:p><text:a xlink:href=\"javascript:alert(1)\">a</text:a></text:p>", "<p><a>a</a></p>");
    row("a list without a sign", "<text:list text:style-name=\"Mute\"><text:list-item><text:p>a</text:p></text:list-item></text:list>",
        "<ul style=\"list-style-type: disc\"><li><p>a</p></li></ul>");
    // The first level has no number format and shows nothing. The second has none either, but a
    // suffix, which is shown in place of a number.
    row("a list without numbers or with words in their place",
        "<text:list text:style-name=\"Words\"><text:list-item><text:p>a</text:p><text:list><text:list-item><text:p>b</text:p></text:list-item></text:list></text:list-item></text:list>",
        "<ul style=\"list-style-type: none\"><li><p>a</p><ul style=\"list-style-type: &quot;Note: &quot;\"><li><p>b</p></li></ul></li></ul>");
    // A bookmark and a reference mark may have the same name, so each kind is looked up by itself:
    // "x" is one target and "b1" another. The mark that nothing refers to gets no anchor, and a
    // reference to a missing name leaves its text without a link.
    row("references lead to bookmarks, marks, numbers and notes",
        "<text:p><text:bookmark text:name=\"x\"/><text:reference-mark-start text:name=\"x\"/><text:reference-mark text:name=\"unused\"/>"
        "<text:sequence text:ref-name=\"refTable0\">1</text:sequence><text:note text:id=\"ftn1\" text:note-class=\"x\"/></text:p>"
        "<text:p><text:bookmark-ref text:ref-name=\"x\">a</text:bookmark-ref><text:reference-ref text:ref-name=\"x\">b</text:reference-ref>"
        "<text:sequence-ref text:ref-name=\"refTable0\">1</text:sequence-ref><text:bookmark-ref text:ref-name=\"gone\">c</text:bookmark-ref></text:p>",
        "<p><a id=\"x\"></a><a id=\"b1\"></a><a id=\"b3\"></a>1</p><p><a href=\"#x\">a</a><a href=\"#b1\">b</a><a href=\"#b3\">1</a>c</p>");
    // Links into the document end with the kind of their target behind a bar, which may be encoded
    // as %7C. The second table isn't linked to and has no id, and its row without cells gets a
    // hidden one.
    row("links to a section and its table",
        "<text:section text:name=\"S\"><table:table table:name=\"T\"><table:table-row><table:table-cell/></table:table-row></table:table></text:section>"
        "<text:p><text:a xlink:href=\"#T|table\">a</text:a><text:a xlink:href=\"#S%7Cregion\">b</text:a><text:a xlink:href=\"#gone\"/></text:p><table:table><table:table-row/></table:table>",
        "<div id=\"b1\"><table id=\"b2\" style=\"border-collapse: collapse\"><tr><td></td></tr></table></div><p><a href=\"#b2\">a</a><a href=\"#b1\">b</a><a></a></p>"
        "<table style=\"border-collapse: collapse\"><tr><td style=\"display: none\"></td></tr></table>");
    // HTML forbids an a element inside another, so a bookmark within a link becomes a span that
    // carries the id.
    row("no link in a link", "<text:p><text:a xlink:href=\"https://example.org\"><text:bookmark text:name=\"x\"/>a</text:a></text:p>",
        "<p><a href=\"https://example.org\"><span id=\"x\"></span>a</a></p>");
}

// Each row is converted with the whole set of styles below. A style added for one row must
// therefore not change what others get without naming it; the outline style at the end, for
// example, concerns each heading that stands in no list.
void BookExportTest::text()
{
    QFETCH(QByteArray, odt);
    // "N" counts 1, 2 and a, b below it. "H" writes "Part A", and at its second level shows both
    // numbers, as in "A.1:".
    m_odt->automaticStyles = "<text:list-style style:name=\"N\"><text:list-level-style-number text:level=\"1\" style:num-format=\"1\"/>"
                             "<text:list-level-style-number text:level=\"2\" style:num-format=\"a\"/></text:list-style>"
                             "<text:list-style style:name=\"H\"><text:list-level-style-number text:level=\"1\" style:num-format=\"A\" style:num-prefix=\"Part \"/>"
                             "<text:list-level-style-number text:level=\"2\" style:num-format=\"1\" style:num-suffix=\":\" text:display-levels=\"2\"/></text:list-style>";
    m_odt->automaticStyles += "<text:list-style style:name=\"S\"><text:list-level-style-bullet text:level=\"1\" text:bullet-char=\"\xE2\x96\xA0\"/>"
                              "<text:list-level-style-bullet text:level=\"2\" text:bullet-char=\"\xE2\x80\x93\"/>"
                              "<text:list-level-style-bullet text:level=\"3\" text:bullet-char=\"\xE2\x80\xA2\"/></text:list-style>"
                              "<text:list-style style:name=\"Mute\"><text:list-level-style-bullet text:level=\"1\" text:bullet-char=\"\"/></text:list-style>"
                              "<text:list-style style:name=\"Words\"><text:list-level-style-number text:level=\"1\" style:num-format=\"\"/>"
                              "<text:list-level-style-number text:level=\"2\" style:num-format=\"\" style:num-suffix=\"Note:\"/></text:list-style>";
    m_odt->automaticStyles += "<text:list-style style:name=\"L\"><text:list-level-style-number text:level=\"1\" style:num-format=\"1\"/>"
                              "<text:list-level-style-number text:level=\"2\" style:num-format=\"1\" text:display-levels=\"2\" "
                              "style:num-list-format=\"Chapter %2%:\"/></text:list-style>";
    // Automatic styles stand for formatting done by hand. Its parent is among the named styles,
    // which lie in another part of the package.
    m_odt->automaticStyles += "<style:style style:name=\"OwnItem\" style:family=\"paragraph\" style:parent-style-name=\"Item\"/>";
    m_odt->styles = "<style:style style:name=\"Item\" style:family=\"paragraph\"><style:paragraph-properties fo:margin-bottom=\"10pt\" style:contextual-spacing=\"true\"/></style:style>"
                    "<style:style style:name=\"Listless\" style:family=\"paragraph\" style:list-style-name=\"\"/>"
                    "<style:style style:name=\"Unlisted\" style:family=\"paragraph\" style:parent-style-name=\"Listless\"/>"
                    "<style:style style:name=\"Hidden\" style:family=\"paragraph\"><style:text-properties text:display=\"none\"/></style:style>"
                    "<style:style style:name=\"Shown\" style:family=\"text\"><style:text-properties text:display=\"true\"/></style:style>"
                    "<style:style style:name=\"Lined\" style:family=\"paragraph\"><style:text-properties style:text-underline-style=\"solid\"/></style:style>"
                    "<style:style style:name=\"Plain\" style:family=\"text\"><style:text-properties style:text-underline-style=\"none\"/></style:style>"
                    "<style:style style:name=\"Row\" style:family=\"table-row\"><style:table-row-properties fo:background-color=\"#ff0000\"/></style:style>"
                    "<style:style style:name=\"Hebrew\" style:family=\"paragraph\"><style:paragraph-properties style:writing-mode=\"rl-tb\"/></style:style>"
                    "<style:style style:name=\"AtRight\" style:family=\"graphic\"><style:graphic-properties style:wrap=\"left\"/></style:style>"
                    "<style:style style:name=\"Symbols\" style:family=\"text\"><style:text-properties fo:font-family=\"Symbol\"/></style:style>"
                    "<style:style style:name=\"Share\" style:family=\"table-column\"><style:table-column-properties style:rel-column-width=\"32767*\"/></style:style>"
                    "<style:style style:name=\"Wide\" style:family=\"table-column\"><style:table-column-properties style:column-width=\"6cm\"/></style:style>"
                    "<style:style style:name=\"Narrow\" style:family=\"table-column\"><style:table-column-properties style:column-width=\"3cm\"/></style:style>"
                    "<style:style style:name=\"French\" style:family=\"text\"><style:text-properties fo:language=\"fr\" fo:country=\"none\" style:language-complex=\"he\"/></style:style>"
                    "<style:style style:name=\"Columns\" style:family=\"paragraph\"><style:paragraph-properties><style:tab-stops>"
                    "<style:tab-stop style:position=\"3cm\"/><style:tab-stop style:position=\"8cm\"/></style:tab-stops></style:paragraph-properties></style:style>"
                    "<style:style style:name=\"Hanging\" style:family=\"paragraph\"><style:paragraph-properties fo:margin-left=\"4cm\" fo:text-indent=\"-4cm\"/></style:style>"
                    "<style:style style:name=\"Form\" style:family=\"paragraph\"><style:paragraph-properties><style:tab-stops>"
                    "<style:tab-stop style:position=\"8cm\" style:leader-style=\"solid\" style:leader-text=\"_\"/></style:tab-stops></style:paragraph-properties></style:style>"
                    "<style:style style:name=\"Prices\" style:family=\"paragraph\"><style:paragraph-properties><style:tab-stops>"
                    "<style:tab-stop style:position=\"10cm\" style:type=\"right\" style:leader-style=\"dotted\"/></style:tab-stops></style:paragraph-properties></style:style>"
                    "<style:style style:name=\"Contents\" style:family=\"paragraph\"><style:paragraph-properties><style:tab-stops>"
                    "<style:tab-stop style:position=\"17cm\" style:type=\"right\"/></style:tab-stops></style:paragraph-properties></style:style>"
                    "<style:style style:name=\"Inset\" style:family=\"section\"><style:section-properties fo:margin-left=\"1cm\"/></style:style>"
                    "<style:style style:name=\"Marked\" style:family=\"paragraph\"><style:text-properties fo:background-color=\"#ffff00\"/></style:style>"
                    "<text:outline-style><text:outline-level-style text:level=\"1\" style:num-format=\"\"/>"
                    "<text:outline-level-style text:level=\"2\" style:num-format=\"i\"/></text:outline-style>";
    // QTEST compares with the column "html" of the current row.
    QTEST(firstPage(odt), "html");
}

// Each row has the named styles of a document and the rules that must come of them. The family "x"
// is no real one: it stands for properties that are turned into CSS in the same way for each kind
// of element.
void BookExportTest::styles_data()
{
    QTest::addColumn<QByteArray>("style");
    QTest::addColumn<QByteArray>("css");
    const auto row = [](const char *name, const char *style, const char *css) {
        QTest::newRow(name) << QByteArray(style) << QByteArray(css);
    };
    // A dot in a selector would begin a second class, so it is spelled out.
    row("characters that no class has", "<style:style style:name=\"Table1.A1\" style:family=\"x\"/>", ".Table1_sc_A1{\n}\n");
    // CSS has no default styles in this sense, so the red colour is copied into the rule of "P".
    // Its own 12 points win over the 9 of the default.
    row("a default style gives its properties and has no rule",
        "<style:default-style style:family=\"x\"><style:text-properties fo:color=\"#ff0000\" fo:font-size=\"9pt\"/></style:default-style>"
        "<style:style style:name=\"P\" style:family=\"x\"><style:text-properties fo:font-size=\"12pt\"/></style:style>",
        ".P{\ncolor:#ff0000;\nfont-size:12pt;\n}\n");
    // If the default for text were copied as for other families, each span would fall back to 9
    // points, even in a heading. So nothing is written, and the span inherits from its paragraph.
    row("text looks like its paragraph, not like a default",
        "<style:default-style style:family=\"text\"><style:text-properties fo:font-size=\"9pt\"/></style:default-style>"
        "<style:style style:name=\"T\" style:family=\"text\"/>",
        ".T{\n}\n");
    // Following the parents must end even here, and both styles still get a rule.
    row("styles that inherit from each other",
        "<style:style style:name=\"A\" style:family=\"x\" style:parent-style-name=\"B\"/>"
        "<style:style style:name=\"B\" style:family=\"x\" style:parent-style-name=\"A\"/>",
        ".A{\n}\n.B{\n}\n");
    // The second style has a drop cap without lines, which means none. It must end the inheritance
    // of the first, so no rule for a first letter follows.
    row("a first letter over three lines, which a style below takes back",
        "<style:style style:name=\"P\" style:family=\"paragraph\"><style:paragraph-properties><style:drop-cap style:lines=\"3\"/></style:paragraph-properties></style:style>"
        "<style:style style:name=\"Q\" style:family=\"paragraph\" style:parent-style-name=\"P\"><style:paragraph-properties><style:drop-cap/></style:paragraph-properties></style:style>",
        ".P{\n}\n.P:first-letter{\nfloat:left;\nfont-size:4.43em;\nline-height:0.81;\npadding-right:0.05em;\n}\n.Q{\n}\n");
    row("a font that is quoted already",
        "<style:style style:name=\"P\" style:family=\"x\"><style:text-properties fo:font-family=\"'My Font'\"/></style:style>",
        ".P{\nfont-family:'My Font';\n}\n");
    row("a font by its bare name",
        "<style:style style:name=\"P\" style:family=\"x\"><style:text-properties fo:font-family=\"My Font\"/></style:style>",
        ".P{\nfont-family:\"My Font\";\n}\n");
    // A brace inside a value would close the rule early and let the rest be read as CSS. Only that
    // property is dropped; the size behind it stays.
    row("a value that would end the style",
        "<style:style style:name=\"P\" style:family=\"x\"><style:text-properties fo:color=\"red}\" fo:font-size=\"9pt\"/></style:style>",
        ".P{\nfont-size:9pt;\n}\n");
    // CSS has one property for both lines, so the two must be joined. Written one after the other,
    // the second would replace the first.
    row("several lines",
        "<style:style style:name=\"P\" style:family=\"x\"><style:text-properties style:text-underline-style=\"solid\" "
        "style:text-line-through-style=\"solid\"/></style:style>",
        ".P{\ntext-decoration:underline line-through;\n}\n");
    // ODF's percentage refers to the height of a line in the font, CSS's number to the size of the
    // letters. The difference is a factor of 1.2 here: 1.5 times 1.2 is 1.8.
    row("lines that make room for larger letters",
        "<style:style style:name=\"P\" style:family=\"x\"><style:paragraph-properties fo:line-height=\"150%\"/></style:style>",
        ".P{\nline-height:1.8;\n}\n");
    row("lines as high as they are told to be",
        "<style:style style:name=\"P\" style:family=\"x\"><style:paragraph-properties fo:line-height=\"14pt\"/></style:style>",
        ".P{\nline-height:14pt;\n}\n");
    row("raised letters",
        "<style:style style:name=\"P\" style:family=\"x\"><style:text-properties style:text-position=\"super 58%\"/></style:style>",
        ".P{\nfont-size:58%;\nvertical-align:super;\n}\n");
    // The size is given as well as the share of it, so the result can be worked out: 60 percent of
    // 10 points are 6. A negative position means lowered.
    row("lowered letters with a size of their own",
        "<style:style style:name=\"P\" style:family=\"x\"><style:text-properties fo:font-size=\"10pt\" style:text-position=\"-20% 60%\"/></style:style>",
        ".P{\nfont-size:6pt;\nvertical-align:sub;\n}\n");
    // This is written out although it looks like nothing, since it may have to take back a raised
    // position.
    row("letters on the line",
        "<style:style style:name=\"P\" style:family=\"x\"><style:text-properties style:text-position=\"0% 100%\"/></style:style>",
        ".P{\nvertical-align:baseline;\n}\n");
    // Each rule has to state the whole result. "B" switches off one line and must name the other,
    // which it has from "A"; "C" switches off the last one, and that needs "none", not silence.
    row("a style switches off one line of its parent",
        "<style:style style:name=\"A\" style:family=\"x\"><style:text-properties style:text-underline-style=\"solid\" "
        "style:text-line-through-style=\"solid\"/></style:style>"
        "<style:style style:name=\"B\" style:family=\"x\" style:parent-style-name=\"A\"><style:text-properties "
        "style:text-line-through-style=\"none\"/></style:style>"
        "<style:style style:name=\"C\" style:family=\"x\" style:parent-style-name=\"B\"><style:text-properties "
        "style:text-underline-style=\"none\"/></style:style>",
        ".A{\ntext-decoration:underline line-through;\n}\n.B{\ntext-decoration:underline;\n}\n.C{\ntext-decoration:none;\n}\n");
    // On paper such text reaches into the margin, but on a screen it would be cut off at the left.
    // A small negative distance above does no harm and stays.
    row("text that reaches into the margin of the paper",
        "<style:style style:name=\"P\" style:family=\"x\"><style:paragraph-properties fo:margin-left=\"-1in\" fo:margin-top=\"-1pt\"/></style:style>",
        ".P{\nmargin-left:0;\nmargin-top:-1pt;\n}\n");
    // Without a colour of its own the text would come out in the reader's, mostly black. On dark
    // blue it is made white.
    row("letters without a colour on a dark background",
        "<style:style style:name=\"P\" style:family=\"x\"><style:table-cell-properties fo:background-color=\"#000080\"/></style:style>",
        ".P{\nbackground-color:#000080;\ncolor:#ffffff;\n}\n");
    // The relative width wins over the absolute one, since the screen is not the paper. Margins
    // that are both automatic put the table in the middle.
    row("a table in the middle",
        "<style:style style:name=\"P\" style:family=\"x\"><style:table-properties style:width=\"5in\" style:rel-width=\"80%\" table:align=\"center\"/></style:style>",
        ".P{\nmargin-left:auto;\nmargin-right:auto;\nwidth:80%;\n}\n");
    // ODF keeps a second font size for complex scripts. "P" is written from left to right and uses
    // 9 points; "Q" inherits both sizes, but its direction makes the 14 count.
    row("Hebrew letters with a size of their own",
        "<style:style style:name=\"P\" style:family=\"x\"><style:text-properties fo:font-size=\"9pt\" style:font-size-complex=\"14pt\"/></style:style>"
        "<style:style style:name=\"Q\" style:family=\"x\" style:parent-style-name=\"P\"><style:paragraph-properties style:writing-mode=\"rl-tb\"/></style:style>",
        ".P{\nfont-size:9pt;\n}\n.Q{\ndirection:rtl;\nfont-size:14pt;\n}\n");
    row("capitals that nobody typed",
        "<style:style style:name=\"P\" style:family=\"x\"><style:text-properties fo:text-transform=\"uppercase\"/></style:style>",
        ".P{\ntext-transform:uppercase;\n}\n");
    // The margin at the beginning of the line changes sides with the direction.
    row("text from right to left",
        "<style:style style:name=\"P\" style:family=\"paragraph\"><style:paragraph-properties style:writing-mode=\"rl-tb\" fo:text-align=\"end\" fo:margin-left=\"1cm\"/></style:style>",
        ".P{\ndirection:rtl;\nmargin-right:1cm;\ntext-align:right;\n}\n");
}

void BookExportTest::styles()
{
    QFETCH(QByteArray, style);
    m_odt->styles = style;
    // The body is of no interest here, but without a conversion there is no style sheet.
    firstPage("<text:p/>");
    const QByteArray css = entry("styles.css");
    // Finds the first rule that begins with a class. The 2 steps over the brace and the line break
    // before it and leaves the dot, with which the expected texts begin.
    QTEST(css.mid(css.indexOf("}\n.") + 2), "css"); // behind the rules that every book has
}

void BookExportTest::pagesFromRightToLeft()
{
    // The whole part is supplied, with "o" and "s" in place of the usual prefixes. Names are thus
    // recognised by their namespace alone.
    const QByteArray styles
        = "<o:document-styles xmlns:o=\"urn:oasis:names:tc:opendocument:xmlns:office:1.0\" xmlns:s=\"urn:oasis:names:tc:opendocument:xmlns:style:1.0\">"
          "<o:automatic-styles><s:page-layout s:name=\"1\"><s:page-layout-properties s:writing-mode=\"lr-tb\"/></s:page-layout>"
          "<s:page-layout s:name=\"2\"><s:page-layout-properties s:writing-mode=\"rl-tb\"/></s:page-layout></o:automatic-styles>"
          "<o:master-styles><s:master-page s:name=\"Standard\" s:page-layout-name=\"1\"/>"
          "<s:master-page s:name=\"Hebrew\" s:page-layout-name=\"2\"/></o:master-styles></o:document-styles>";
    m_odt->files = {{"styles.xml", styles}};
    firstPage("<text:p/>");
    // A page style from right to left exists, but nothing uses it, so the book keeps its
    // direction.
    QVERIFY(!entry("styles.css").contains("rtl"));
    // The page style is named by the style of the first paragraph, as ODF has it for the page that
    // a paragraph begins. Now the whole body turns round.
    m_odt->automaticStyles = "<style:style style:name=\"P\" style:family=\"paragraph\" style:master-page-name=\"Hebrew\"/>";
    firstPage("<text:p text:style-name=\"P\"/>");
    QVERIFY(entry("styles.css").contains("body{\ndirection:rtl;\n}"));
}

void BookExportTest::chapters()
{
    // Chapters begin at headings of level 1, wherever they stand: after other text, in a list or
    // in a section. "Two" is an ordinary paragraph whose style gives it that level. "deeper" is at
    // level 2 and stays in the chapter of "One".
    m_odt->body = "<text:sequence-decls><text:sequence-decl/></text:sequence-decls><text:p/>"
                  "<text:h text:outline-level=\"1\">One<text:note text:note-class=\"footnote\"><text:note-citation>1"
                  "</text:note-citation><text:note-body><text:p>n</text:p></text:note-body></text:note></text:h>"
                  "<text:h text:outline-level=\"2\">deeper</text:h>"
                  "<text:p text:style-name=\"Title\">Two</text:p>"
                  "<text:list><text:list-item><text:h text:outline-level=\"1\">Three</text:h></text:list-item></text:list>"
                  "<text:section><text:p/><text:h text:outline-level=\"1\">Four</text:h></text:section>";
    m_odt->styles = "<style:style style:name=\"Title\" style:family=\"paragraph\" style:default-outline-level=\"1\"/>";
    QCOMPARE(m_odt->convert<EpubWriter>(epub, "book.epub"), VyFilter::StatusOk);
    // The empty first one is left out.
    QCOMPARE(entries().filter("chapter"), QStringList({"chapter2.xhtml", "chapter3.xhtml", "chapter4.xhtml", "chapter5.xhtml"}));
    const QByteArray contents = entry("toc.ncx");
    // The heading holds a note, whose mark and text must not get into the contents.
    QVERIFY(contents.contains("<text>One</text></navLabel><content src=\"chapter2.xhtml\"/>"));
    QVERIFY(contents.contains("<text>Four</text></navLabel><content src=\"chapter5.xhtml\"/>"));
    QVERIFY(contents.contains("#h1\"/></navPoint></navPoint>")); // inside the chapter that it belongs to
    QCOMPARE(contents.count("<navPoint "), 4);
}

void BookExportTest::linksBetweenChapters()
{
    // Both links come before their targets, which go into another file, so the writer has to know
    // the targets beforehand. The second names a heading by number and text: "7.1." is its
    // supposed number, and the two blanks count as one.
    m_odt->body = "<text:p><text:a xlink:href=\"#My Mark\">a</text:a><text:a xlink:href=\"#7.1.2020 &amp;  b|outline\">b</text:a></text:p>"
                  "<text:h text:outline-level=\"1\"><text:bookmark text:name=\"My Mark\"/>2020 &amp; b</text:h>";
    QCOMPARE(m_odt->convert<EpubWriter>(epub, "book.epub"), VyFilter::StatusOk);
    // "My Mark" has a blank and can't be an id, so it gets a made-up one, as the heading does.
    // Across files the name of the chapter goes in front.
    QCOMPARE(page("chapter1.xhtml"), QByteArray("<p><a href=\"chapter2.xhtml#b2\">a</a><a href=\"chapter2.xhtml#b1\">b</a></p>"));
    QCOMPARE(page("chapter2.xhtml"), QByteArray("<h1><a id=\"b1\"></a><a id=\"b2\"></a>2020 &amp; b</h1>"));
}

// The links name a heading by number and text. The headings in `linksToHeadings` are One, Summary,
// Two, Summary and "3. Results", with the ids b1 to b5. Chapter 1 is the paragraph with the link,
// so One begins chapter 2 and Two chapter 3.
void BookExportTest::linksToHeadings_data()
{
    QTest::addColumn<QByteArray>("link");
    QTest::addColumn<QByteArray>("target");
    // Both headings called Summary have the right text. 2.1 is the one below Two, the fourth
    // heading.
    QTest::newRow("the one with this number") << QByteArray("#2.1.Summary|outline") << QByteArray("chapter3.xhtml#b4");
    // There is no fifth chapter. The text alone decides then, and its first match is the second
    // heading.
    QTest::newRow("the first where no number is right") << QByteArray("#5.Summary|outline") << QByteArray("chapter2.xhtml#b2");
    // The text itself begins with "3.", so just the 7 may be taken off as a number. Taking off all
    // digits in front would leave "Results", which no heading is called.
    QTest::newRow("one whose text begins with a number") << QByteArray("#7.3. Results|outline") << QByteArray("chapter4.xhtml#b5");
    QTest::newRow("in an address") << QByteArray("#3.3.%20Results%7Coutline") << QByteArray("chapter4.xhtml#b5");
    QTest::newRow("none") << QByteArray("#1.Summaries|outline") << QByteArray();
}

void BookExportTest::linksToHeadings()
{
    QFETCH(QByteArray, link);
    const QByteArray html = firstPage("<text:p><text:a xlink:href=\"" + link + "\">a</text:a></text:p>"
                                                                               "<text:h text:outline-level=\"1\">One</text:h><text:h text:outline-level=\"2\">Summary</text:h>"
                                                                               "<text:h text:outline-level=\"1\">Two</text:h><text:h text:outline-level=\"2\">Summary</text:h>"
                                                                               "<text:h text:outline-level=\"1\">3. Results</text:h>");
    QFETCH(QByteArray, target);
    // A row without a target expects a link that has lost its address but not its text.
    QCOMPARE(html, target.isEmpty() ? QByteArray("<p><a>a</a></p>") : "<p><a href=\"" + target + "\">a</a></p>");
    // The address alone proves little, so the file it names must also have the anchor.
    if (!target.isEmpty())
        QVERIFY(page(target.split('#').first()).contains("<a id=\"" + target.split('#').last() + "\">"));
}

void BookExportTest::linkIntoAnEndNote()
{
    // The note stands in the first chapter, but its text is moved to a file for the end notes. A
    // link to a bookmark in it must lead there and not to where the note was written.
    const QByteArray html = firstPage("<text:p><text:a xlink:href=\"#x\"/><text:note text:note-class=\"endnote\"><text:note-body><text:p>"
                                      "<text:bookmark text:name=\"x\"/></text:p></text:note-body></text:note></text:p>");
    QVERIFY(html.startsWith("<p><a href=\"chapter-endnotes.xhtml#x\">"));
    QVERIFY(page("chapter-endnotes.xhtml").contains("<a id=\"x\">"));
    // The text has no heading, but the contents lead to it all the same.
    QVERIFY(entry("toc.ncx").contains("<text>book</text></navLabel><content src=\"chapter1.xhtml\"/>"));
}

void BookExportTest::notes()
{
    // The class decides between the foot of the page and the file for end notes. The citation is a
    // star for each, so the marks don't tell the notes apart.
    const auto note = [](const QByteArray &kind, const QByteArray &text) {
        return "<text:note text:note-class=\"" + kind + "\"><text:note-citation>*</text:note-citation><text:note-body><text:p>"
            + text + "</text:p></text:note-body></text:note>";
    };
    // None has an id of its own.
    m_odt->body = "<text:p>" + note("footnote", "x") + note("endnote", "y") + note("footnote", "z") + "</text:p>";
    // Footnotes and end notes share one count: x, y and z are 1, 2 and 3, though y goes to another
    // file. Each has two ids, with "t" for the place in the text and "n" for the note, so that one
    // can go there and back.
    QCOMPARE(m_odt->convert<EpubWriter>(epub, "book.epub"), VyFilter::StatusOk);
    // clang-format off
    QCOMPARE(page("chapter1.xhtml"),
             "<p><sup><a href=\"#note1n\" id=\"note1t\">*</a></sup><sup><a href=\"chapter-endnotes.xhtml#note2n\" id=\"note2t\">*</a>"
             "</sup><sup><a href=\"#note3n\" id=\"note3t\">*</a></sup></p><p><br/>" + QByteArray(43, '_') + "</p>"
             "<div id=\"note1n\"><p><a href=\"#note1t\">*</a> x</p></div><div id=\"note3n\"><p><a href=\"#note3t\">*</a> z</p></div>");
    // clang-format on
    QCOMPARE(page("chapter-endnotes.xhtml"),
             QByteArray("<h1>End Notes<br/></h1><div id=\"note2n\"><p><a href=\"chapter1.xhtml#note2t\">*</a> y</p></div>"));
}

void BookExportTest::pictures()
{
    // clang-format off
    m_odt->files = {{"Pictures/a.png", picture()}, {"Pictures/b.wmf", windowsMetafile()}, {"Object 1/a.png", picture()},
                    {"broken.emf", QByteArray("nothing")}};
    // clang-format on
    const QByteArray html = firstPage("<text:p>" + frame("Pictures/a.png") + frame("broken.emf missing.png Pictures/b.wmf")
                                      + frame("./Pictures/a.png") + frame("Object%201/a.png") + frame("https://example.org/x.png")
                                      + "<draw:frame><svg:desc>A &amp; B</svg:desc><draw:image><office:binary-data>\n" + picture().toBase64()
                                      + "</office:binary-data></draw:image></draw:frame></text:p>");
    // Of the six frames the one with a web address gives no picture, since a book must bring its
    // pictures along. The second frame gives its third image, because the first two can't be used.
    QCOMPARE(html.count("<img"), 5);
    // A picture inside the document has no file name to take over and is called "picture".
    QVERIFY(html.contains("src=\"chapterpicture.png\" alt=\"A &amp; B\""));
    // The other four have no description, but the attribute must be there all the same.
    QCOMPARE(html.count("alt=\"\""), 4);
    // The same file is named twice, once with "./" in front, and is stored once. At 96 pixels to
    // the inch the frame is 192 wide.
    QCOMPARE(html.count("src=\"chaptera.png\" style=\"width: 192px; max-height: none\" width=\"192\""), 2); // 2 inches
    // The old vector format becomes SVG. Another folder has a picture of the same name, which gets
    // a number so as not to replace the first.
    QVERIFY(html.contains("src=\"chapterb.svg\"") && html.contains("src=\"chaptera-2.png\""));
    QCOMPARE(entry("chaptera.png"), picture());
    QVERIFY(entry("chapterb.svg").contains("version=\"1.1\""));

    const QByteArray package = entry("content.opf");
    // The package must list the picture with the type of what was written, not of what was read.
    QVERIFY(package.contains("href=\"chapterb.svg\" media-type=\"image/svg+xml\""));
    QCOMPARE(package.count("<itemref"), 1); // a picture is no page
}

// The picture has 4 by 2 pixels. A size other than that means that it was redrawn with the
// proportions of its frame.
void BookExportTest::stretchedPictures_data()
{
    QTest::addColumn<QByteArray>("frame");
    QTest::addColumn<QSize>("size");

    QTest::newRow("a thin line") << QByteArray("svg:width=\"100pt\" svg:height=\"0.3pt\"") << QSize(266, 2);
    // The frame is twice as high as wide. The width of 4 is kept, and the height becomes 8.
    QTest::newRow("a tall one") << QByteArray("svg:width=\"1in\" svg:height=\"2in\"") << QSize(4, 8);
    // 2 to 1.01 is so close to the picture's own 2 to 1 that it is left as it is.
    QTest::newRow("nearly as it is") << QByteArray("svg:width=\"2in\" svg:height=\"1.01in\"") << QSize(4, 2);
    QTest::newRow("without a frame's size") << QByteArray() << QSize(4, 2);
}

/// Readers give a picture its width, and a height by its own proportions.
void BookExportTest::stretchedPictures()
{
    QFETCH(QByteArray, frame);
    // The SVG has the same 4 by 2 as the other picture, so one expected size serves for both. Its
    // version 1.2 has to be changed in each row.
    m_odt->files = {{"a.png", picture()}, {"b.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" version=\"1.2\" width=\"4\" height=\"2\"><rect width=\"4\" height=\"2\"/></svg>"}};
    const auto shown = [&frame](const QByteArray &file) { return "<draw:frame " + frame + "><draw:image xlink:href=\"" + file + "\"/></draw:frame>"; };
    // The first picture is shown twice in the same shape.
    firstPage("<text:p>" + shown("a.png") + shown("a.png") + shown("b.svg") + "</text:p>");
    // The three are the page, the PNG and the SVG. The stretched copy of the picture used twice is
    // stored only once.
    QCOMPARE(entries().filter("chapter").size(), 3);
    QFETCH(QSize, size);
    QCOMPARE(QImage::fromData(entry("chaptera.png")).size(), size);
    const QByteArray svg = entry("chapterb.svg");
    QVERIFY2(svg.contains("version=\"1.1\""), svg); // the only one that books may hold
    // An SVG is stretched by its attributes: the old size becomes the view box, and the
    // proportions are let go. Both must be there exactly when the expected size differs from 4 by
    // 2.
    QCOMPARE(svg.contains("preserveAspectRatio=\"none\"") && svg.contains("viewBox=\"0 0 4 2\""), size != QSize(4, 2));
}

void BookExportTest::unreadablePictures()
{
    m_odt->files = {{"a.png", "nothing"}, {"b.png", picture()}};
    // The first frame has a broken picture, the last names one that isn't there. The middle one
    // has a broken picture too, but also one that can be read, so nothing is lost.
    m_odt->body = "<text:p>" + frame("a.png") + frame("a.png b.png") + frame("gone.png") + "</text:p>";
    m_odt->convert<EpubWriter>(epub, "book.epub"); // writes the document
    // The fixture makes its writer itself, which leaves no chance to listen to it. So the document
    // it has written is converted again by a writer made here.
    VyFilterChain chain(m_odt->path("book.odt"), m_odt->path("book.epub"));
    EpubWriter writer;
    writer.setChain(&chain);
    QStringList losses;
    connect(&writer, &VyFilter::sigLoss, this, [&losses](const QString &loss) { losses.append(loss); });
    QCOMPARE(writer.convert("application/vnd.oasis.opendocument.text", epub), VyFilter::StatusOk);
    // Two losses make one message with a count.
    QCOMPARE(losses, QStringList("2 pictures cannot be read, and are missing."));
}

void BookExportTest::backgroundsOfSections()
{
    m_odt->files = {{"Pictures/a.png", picture()}};
    // Dark blue behind the picture shows while it loads, or where it doesn't reach.
    m_odt->automaticStyles = "<style:style style:name=\"S\" style:family=\"section\"><style:section-properties fo:background-color=\"#000080\">"
                             "<style:background-image xlink:href=\"Pictures/a.png\" style:repeat=\"no-repeat\"/></style:section-properties></style:style>";
    // The colour stays with the class. The picture is named at the element, where its name in the
    // book is known.
    QCOMPARE(firstPage("<text:section text:style-name=\"S\"><text:p>a</text:p></text:section>"),
             QByteArray("<div class=\"S\" style=\"background-image: url(chaptera.png); background-repeat: no-repeat\"><p>a</p></div>"));
    QCOMPARE(entry("chaptera.png"), picture());
    QVERIFY(entry("styles.css").contains(".S{\nbackground-color:#000080;"));
}

void BookExportTest::drawings()
{
    // The box lies at 0 to 2 cm. The line follows it from 2 to 4 cm at half its height, so that
    // the two together are 4 by 1 cm.
    const QByteArray box = "<draw:rect draw:style-name=\"Box\" svg:width=\"2cm\" svg:height=\"1cm\"><text:p>a</text:p></draw:rect>";
    const QByteArray line = "<draw:line draw:style-name=\"Box\" svg:x1=\"2cm\" svg:y1=\"5mm\" svg:x2=\"4cm\" svg:y2=\"5mm\"/>";
    m_odt->styles = "<style:style style:name=\"Box\" style:family=\"graphic\"><style:graphic-properties draw:stroke=\"solid\" "
                    "svg:stroke-color=\"#ff0000\" draw:fill=\"solid\" draw:fill-color=\"#000080\"/></style:style>";
    // A box alone can be told in CSS, where its text stays text: 2 cm are 76 pixels. The text has
    // no colour and turns white on the dark fill.
    QCOMPARE(firstPage("<text:p>" + box + "</text:p>"),
             QByteArray("<p></p><div style=\"max-width: 100%; width: 76px; border: 1pt solid #ff0000; background-color: #000080; color: #ffffff; padding: 3pt\"><p>a</p></div>"));
    // CSS has no means for a line, so both shapes are drawn into one picture. The text of the box
    // would be lost to those who can't see it and becomes the description.
    QVERIFY(firstPage("<text:p>b" + box + line + "</text:p>").startsWith("<p>b</p><div><img src=\"chapterdrawing.svg\" "));
    QVERIFY(page("chapter1.xhtml").endsWith(" alt=\"a\"/></div>"));
    const QImage drawing = QImage::fromData(entry("chapterdrawing.svg"));
    // This point lies at 3 cm, halfway down, where only the line is.
    QVERIFY(drawing.pixelColor(drawing.width() * 3 / 4, drawing.height() / 2).green() < 200); // a thin red line
    // A point within the box, which must have the fill of its style.
    QCOMPARE(drawing.pixelColor(10, 6), QColor("#000080"));
    // Text between the shapes in the markup doesn't part them. As the box comes before the text,
    // the picture does too.
    QVERIFY(firstPage("<text:p>" + box + "b" + line + "</text:p>").startsWith("<div><img ")); // together

    // Changes the style in place: text now runs through the shapes, which therefore take up no
    // room.
    m_odt->styles.replace("<style:graphic-properties", "<style:graphic-properties style:wrap=\"run-through\"");
    const QByteArray table = firstPage("<table:table><table:table-row><table:table-cell><text:p>a" + line + "</text:p></table:table-cell><table:table-cell/></table:table-row></table:table>");
    QVERIFY2(table.contains("<td><div style=\"height: 0\"><img ") && table.contains("</div><p>a</p></td>"), table); // else the cell would swell
}

/// Some programs write them whole into the text, without a picture.
void BookExportTest::drawingsWithinTheText()
{
    // The page is 4 by 2 cm, and the box covers its right half. The drawing brings its own styles
    // and page size, which have nothing to do with those of the text around it.
    const QByteArray drawing = "<office:document><office:automatic-styles>"
                               "<style:page-layout style:name=\"P\"><style:page-layout-properties fo:page-width=\"4cm\" fo:page-height=\"2cm\"/></style:page-layout>"
                               "<style:style style:name=\"Box\" style:family=\"graphic\"><style:graphic-properties draw:stroke=\"none\" draw:fill=\"solid\" draw:fill-color=\"#000080\"/></style:style>"
                               "</office:automatic-styles><office:master-styles><style:master-page style:name=\"M\" style:page-layout-name=\"P\"/></office:master-styles>"
                               "<office:body><office:drawing><draw:page draw:master-page-name=\"M\">"
                               "<draw:rect draw:style-name=\"Box\" svg:x=\"2cm\" svg:width=\"2cm\" svg:height=\"2cm\"/></draw:page></office:drawing></office:body></office:document>";
    const QByteArray object = "<draw:object>" + drawing + "</draw:object>";
    // The frame is twice as large as the page in both directions, so the drawing is scaled and not
    // cut.
    const QByteArray frame = "<text:p><draw:frame text:anchor-type=\"as-char\" svg:width=\"8cm\" svg:height=\"4cm\">";
    QVERIFY(firstPage(frame + object + "</draw:frame></text:p>").contains("<img src=\"chapterdrawing.svg\" "));
    const QImage picture = QImage::fromData(entry("chapterdrawing.svg"));
    // A third of the width is left of the box and must be transparent. Two thirds are within it
    // and have its colour. Had the page size been ignored, the box would fill the picture.
    QCOMPARE(picture.pixelColor(picture.width() / 3, picture.height() / 2).alpha(), 0);
    QCOMPARE(picture.pixelColor(picture.width() * 2 / 3, picture.height() / 2), QColor("#000080"));
}

/// Other programs store a picture beside each; imports don't.
void BookExportTest::charts()
{
    // The chart is a document of its own, so it has to declare its namespaces with their real
    // addresses.
    const QByteArray namespaces = QString("xmlns:office=\"%1\" xmlns:chart=\"%2\" xmlns:text=\"%3\" xmlns:table=\"%4\"")
                                      .arg(*VyXmlNS::uri("office"), *VyXmlNS::uri("chart"), *VyXmlNS::uri("text"), *VyXmlNS::uri("table"))
                                      .toUtf8();
    // The figures are in a table inside the chart, and the series below refers to its cells A1 and
    // B1.
    const QByteArray cells = "<table:table table:name=\"local-table\"><table:table-rows><table:table-row><table:table-cell office:value-type=\"float\" office:value=\"3\"/>"
                             "<table:table-cell office:value-type=\"float\" office:value=\"4\"/></table:table-row></table:table-rows></table:table>";
    // The manifest says what kind of document the folder holds, which its name doesn't tell.
    m_odt->files = {{"Chart1/content.xml",
                     "<office:document-content " + namespaces + "><office:body><office:chart><chart:chart chart:class=\"chart:bar\"><chart:title><text:p>Trees</text:p></chart:title>"
                                                                "<chart:plot-area><chart:axis chart:dimension=\"x\"/><chart:axis chart:dimension=\"y\"/>"
                                                                "<chart:series chart:values-cell-range-address=\"local-table.A1:.B1\" chart:class=\"chart:bar\"/></chart:plot-area>"
                         + cells + "</chart:chart></office:chart></office:body></office:document-content>"},
                    {"META-INF/manifest.xml",
                     "<manifest:manifest xmlns:manifest=\"" + VyXmlNS::uri("manifest")->toUtf8()
                         + "\"><manifest:file-entry manifest:full-path=\"Chart1/\" manifest:media-type=\"application/vnd.oasis.opendocument.chart\"/></manifest:manifest>"}};
    // The frame has the object but no image beside it, so the chart must be drawn by the writer.
    const QByteArray html = firstPage("<text:p><draw:frame text:anchor-type=\"as-char\" svg:width=\"8cm\" svg:height=\"4cm\"><draw:object xlink:href=\"./Chart1\"/></draw:frame></text:p>");
    // The title serves as the description for those who can't see the chart.
    QVERIFY2(html.contains("<img src=\"chapterdrawing.svg\" ") && html.contains("alt=\"Trees\""), html);
    QVERIFY(entry("chapterdrawing.svg").contains("Trees"));
}

void BookExportTest::cutOffPartsStayPrivate()
{
    // The left half is red and the right one blue, so the colours show which part is left.
    QImage halves(20, 10, QImage::Format_RGB32);
    halves.fill(Qt::red);
    // The painter is a temporary and ends with this statement. It must be done before the picture
    // is saved.
    QPainter(&halves).fillRect(10, 0, 10, 10, Qt::blue);
    // A thousand dots to the metre are 10 to the centimetre, so the picture is 2 by 1 cm.
    halves.setDotsPerMeterX(1000);
    halves.setDotsPerMeterY(1000);
    QBuffer png;
    halves.save(&png, "PNG");
    m_odt->files = {{"Pictures/a.png", png.data()}};
    // The four lengths are cut from the top, right, bottom and left. 1 cm from the left is just
    // the red half.
    m_odt->automaticStyles = "<style:style style:name=\"cut\" style:family=\"graphic\"><style:graphic-properties fo:clip=\"rect(0cm, 0cm, 0cm, 1cm)\"/></style:style>";
    // The first frame is made square, like the part that is left. The second shows the same file
    // uncut.
    const QByteArray html = firstPage("<text:p>" + frame("Pictures/a.png").replace("<draw:frame", "<draw:frame draw:style-name=\"cut\"").replace("2in", "1in") + frame("Pictures/a.png") + "</text:p>");
    QCOMPARE(html.count("<img"), 2);
    const QImage seen = QImage::fromData(entry("chaptera.png"));
    // The hidden half must be gone from the file, not just covered by the page: whoever opens the
    // picture would see it otherwise.
    QCOMPARE(seen.size(), QSize(10, 10));
    QCOMPARE(seen.pixelColor(0, 5), QColor(Qt::blue));
    // The same source gives two files, since the uncut one can't share the other's.
    QCOMPARE(QImage::fromData(entry("chaptera-2.png")).size(), halves.size());
}

void BookExportTest::placesOfPictures_data()
{
    QTest::addColumn<QByteArray>("style");
    QTest::addColumn<QByteArray>("frame");
    QTest::addColumn<QByteArray>("css");
    // The wider margin is on the side where the text runs.
    const QByteArray atLeft = "float: left; margin: 5px 15px 5px 0", atRight = "float: right; margin: 5px 0 5px 15px";

    QTest::newRow("at the left edge") << QByteArray("style:horizontal-pos=\"from-left\"") << QByteArray("svg:x=\"0cm\"") << atLeft;
    // Both rows measure from the left edge. At 12 cm the picture is so far over that the text has
    // its room at the left.
    QTest::newRow("further right") << QByteArray("style:horizontal-pos=\"from-left\"") << QByteArray("svg:x=\"12cm\"") << atRight;
    // The wrap decides against the position: text at the left means a picture at the right.
    QTest::newRow("text at its left") << QByteArray("style:horizontal-pos=\"left\" style:wrap=\"left\"") << QByteArray() << atRight;
    // This frame names "Heir", which has no wrap of its own but gets "none" from its parent. The
    // picture then stands alone in its line and must not float. The first column has no effect
    // here, as nothing uses "P".
    QTest::newRow("no text beside it, as the parent style says") << QByteArray("style:horizontal-pos=\"from-left\" style:wrap=\"\"") << QByteArray("svg:x=\"0cm\" draw:style-name=\"Heir\"")
                                                                 << QByteArray("text-align: left");
    QTest::newRow("in the middle") << QByteArray("style:horizontal-pos=\"center\"") << QByteArray() << QByteArray("text-align: center");
}

void BookExportTest::placesOfPictures()
{
    QFETCH(QByteArray, style);
    QFETCH(QByteArray, frame);
    QFETCH(QByteArray, css);
    m_odt->files = {{"a.png", picture()}};
    m_odt->styles = "<style:style style:name=\"Lonely\" style:family=\"graphic\"><style:graphic-properties style:wrap=\"none\"/></style:style>"
                    "<style:style style:name=\"Heir\" style:family=\"graphic\" style:parent-style-name=\"Lonely\"><style:graphic-properties style:horizontal-pos=\"from-left\"/></style:style>"
                    "<style:style style:name=\"P\" style:family=\"graphic\"><style:graphic-properties "
        + style + "/></style:style>";
    // A row may name another style. Two attributes of the same name would make the XML invalid.
    if (!frame.contains("style-name"))
        frame += " draw:style-name=\"P\"";
    const QByteArray html = firstPage("<text:p>Word<draw:frame text:anchor-type=\"char\" svg:width=\"3cm\" " + frame + "><draw:image xlink:href=\"a.png\"/></draw:frame>s</text:p>");
    // The frame is anchored in the middle of "Words". Left there, it would tear the word apart.
    QVERIFY2(html.indexOf("<img ") < html.indexOf("Words"), html); // in no word
    // The quotation mark makes sure that nothing follows in the style attribute.
    QVERIFY2(html.contains(css + '"'), html);
}

void BookExportTest::identity()
{
    // The title has an escaped character, which must come out escaped once, not twice. There are
    // two names; the creator in ODF is the last to have changed the document, so the book names
    // the initial one.
    m_odt->metadata = "<dc:title>R&amp;D</dc:title><dc:creator>Editor</dc:creator>"
                      "<meta:initial-creator>Author</meta:initial-creator><dc:language>de-CH</dc:language>";
    firstPage("<text:p>a</text:p>");
    const QByteArray first = entry("content.opf");
    QVERIFY(first.contains("<dc:title>R&amp;D</dc:title><dc:creator>Author</dc:creator><dc:language>de-CH</dc:language>"));
    // Without any heading the title of the book leads to its text.
    QVERIFY(entry("toc.ncx").contains("<navLabel><text>R&amp;D</text></navLabel><content src=\"chapter1.xhtml\"/>"));

    firstPage("<text:p>a</text:p>");
    // The same document must give the same package, identifier included. Shelves know a book by it
    // and would show each export as a new one.
    QCOMPARE(entry("content.opf"), first);
    m_odt->metadata.clear();
    firstPage("<text:p>a</text:p>");
    // The prefix has 9 characters and the identifier itself 36, together 45.
    const auto identifier = [](const QByteArray &package) { return package.mid(package.indexOf("urn:uuid:"), 45); };
    // The text is the same as before, but a document that says something else about itself is
    // another book.
    QVERIFY(identifier(entry("content.opf")) != identifier(first));
    // Without a title the name of the file has to serve.
    QVERIFY(entry("content.opf").contains("<dc:title>book</dc:title>")); // no shelf takes a book without a name
}

void BookExportTest::language_data()
{
    QTest::addColumn<QByteArray>("body");
    QTest::addColumn<QByteArray>("ofDocument");
    QTest::addColumn<QString>("language");

    const QByteArray english = "<text:p>Some words</text:p>", german = "<text:p text:style-name=\"German\">Einige Worte</text:p>";
    const QByteArray hebrew = "<text:p text:style-name=\"German\">\xD7\x90\xD7\x91\xD7\x92</text:p>";
    // The German paragraph has twelve characters and the other four, so German prevails although
    // the document's default is English.
    QTest::newRow("that of most text, not of the program") << german + "<text:p>Note</text:p>" << QByteArray() << "de-DE";
    // Twenty characters of English stand against twelve of German.
    QTest::newRow("one foreign paragraph among others") << english + english + german << QByteArray() << "en-US";
    QTest::newRow("the text knows better than what is said about it") << german << QByteArray("fr") << "de-DE";
    // The English here is just the default style, which a program fills in unasked. What the
    // metadata says counts for more than that.
    QTest::newRow("what is said about it, not that of the program") << english << QByteArray("fr") << "fr";
    // The style is the German one, but Hebrew letters use its language for complex scripts.
    QTest::newRow("letters that have a language of their own") << hebrew << QByteArray() << "he-IL";
    // With the deleted paragraphs German would have the greater part.
    QTest::newRow("deleted text doesn't count")
        << "<text:tracked-changes>" + german + german + "</text:tracked-changes>" + english << QByteArray() << "en-US";
}

void BookExportTest::language()
{
    QFETCH(QByteArray, ofDocument);
    QFETCH(QByteArray, body);
    m_odt->metadata = "<dc:language>" + ofDocument + "</dc:language>";
    // The default is what a program sets for each new document. "German" is a style that somebody
    // chose, with a second language for complex scripts.
    m_odt->styles = "<style:default-style style:family=\"paragraph\"><style:text-properties fo:language=\"en\" fo:country=\"US\"/></style:default-style>"
                    "<style:style style:name=\"German\" style:family=\"paragraph\"><style:text-properties fo:language=\"de\" fo:country=\"DE\" "
                    "style:language-complex=\"he\" style:country-complex=\"IL\"/></style:style>";
    firstPage(body);
    QFETCH(QString, language);
    QVERIFY(entry("content.opf").contains("<dc:language>" + language.toUtf8() + "</dc:language>"));
    // The page says it as well as the package, since a page is read by itself.
    QVERIFY(entry("chapter1.xhtml").contains("<html xmlns=\"http://www.w3.org/1999/xhtml\" xml:lang=\"" + language.toUtf8() + '"'));
}

void BookExportTest::htmlStandsBesideItsPictures()
{
    m_odt->files = {{"Pictures/a.png", picture()}};
    // Picture and link stand both in the text and in an end note. The note goes into a second
    // file, so both files must reach the same picture and the same neighbour.
    m_odt->body = "<text:p><text:a xlink:href=\"../b.pdf\"/>" + frame("Pictures/a.png")
        + "<text:note text:note-class=\"endnote\"><text:note-body><text:p><text:a xlink:href=\"../b.pdf\">b</text:a>" + frame("Pictures/a.png")
        + "</text:p></text:note-body></text:note></text:p><text:h text:outline-level=\"1\">b</text:h>";
    m_odt->styles = "<style:style style:name=\"P\" style:family=\"x\"><style:text-properties fo:font-family=\"My Font\"/></style:style>";
    QCOMPARE(m_odt->convert<HtmlWriter>("text/html", "my book.html"), VyFilter::StatusOk);
    // Lists what the export left in the folder. The document is called "book.odt" and doesn't
    // match.
    const auto files = [this] { return QDir(m_odt->path("")).entryList({"my*"}, QDir::AllEntries, QDir::Name); };
    // The heading of level 1 makes no second page here: apart from the end notes, the text is one
    // file. The picture is stored once for both.
    QCOMPARE(files(), QStringList({"my book-endnotes.html", "my book.html", "my booka.png"}));
    const auto read = [this](const char *name) {
        QFile file(m_odt->path(name));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    };
    const QByteArray html = read("my book.html"), notes = read("my book-endnotes.html");
    // The blank in the name of the file has to be encoded in each address that is made from it.
    QVERIFY(html.contains("src=\"my%20booka.png\"") && html.contains("href=\"my%20book-endnotes.html#note1n\""));
    // "../b.pdf" starts inside the package, where the document itself counts as a folder. For a
    // page beside the document it becomes "b.pdf".
    QVERIFY2(notes.contains("src=\"my%20booka.png\"") && notes.contains("href=\"my%20book.html#note1t\"") && notes.contains("href=\"b.pdf\""), notes);
    QVERIFY(html.contains("<a href=\"b.pdf\">"));
    QVERIFY(html.startsWith("<!DOCTYPE html>") && html.contains("<title>book</title>"));
    QVERIFY(html.contains("font-family:\"My Font\""));

    // Once more it replaces its own files, but nobody else's.
    m_odt->body.replace(">b<", ">c<");
    QCOMPARE(m_odt->convert<HtmlWriter>("text/html", "my book.html"), VyFilter::StatusOk);
    // The body has changed, but the names are the same and no copies have piled up.
    QCOMPARE(files().size(), 3);
    for (const char *name : {"my book-endnotes.html", "my booka.png"}) {
        // Changes two of the files from outside, which makes them somebody's own.
        QFile file(m_odt->path(name));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write("mine") == 4);
    }
    QCOMPARE(m_odt->convert<HtmlWriter>("text/html", "my book.html"), VyFilter::StatusOk);
    // The changed files stay, and the new ones get a number. The page itself is what the user
    // asked to write, and is replaced.
    QCOMPARE(files(), QStringList({"my book-endnotes-2.html", "my book-endnotes.html", "my book.html", "my booka-2.png", "my booka.png"}));
    QCOMPARE(read("my book-endnotes.html") + read("my booka.png"), QByteArray("minemine"));
    // The page must lead to the new picture, not to the file it left alone.
    QVERIFY(read("my book.html").contains("src=\"my%20booka-2.png\""));
}

/// A small file could otherwise make an endless book.
void BookExportTest::repeatedTablesInEachOther()
{
    m_odt->body = "a";
    // Each turn wraps the body into a table of 64 by 64 repeated cells, 4096 copies. Eight turns
    // would make 2 to the power of 96 from a few lines of text.
    for (int depth = 0; depth < 8; ++depth)
        m_odt->body = "<table:table><table:table-row table:number-rows-repeated=\"64\"><table:table-cell table:number-columns-repeated=\"64\">" + m_odt->body
            + "</table:table-cell></table:table-row></table:table>";
    // The conversion has to succeed with fewer repetitions, not give up.
    QCOMPARE(m_odt->convert<HtmlWriter>("text/html", "book.html"), VyFilter::StatusOk);
    QVERIFY(QFileInfo(m_odt->path("book.html")).size() < 100000000);
}

// Each row replaces one part of the package. The number is the status as an integer, where 0 is
// success.
void BookExportTest::badDocuments_data()
{
    QTest::addColumn<QString>("entry");
    QTest::addColumn<QByteArray>("data");
    QTest::addColumn<int>("status");

    // The text can't be done without, while styles and metadata can, as the last two rows show.
    // Broken XML is an error in each of the three.
    QTest::newRow("no text") << "content.xml" << QByteArray() << 4;
    // Well-formed, but without the elements of a text document, which gives another status than
    // broken XML.
    QTest::newRow("a spreadsheet") << "content.xml" << QByteArray("<a/>") << 9;
    QTest::newRow("half a text") << "content.xml" << QByteArray("<office:document-content><office:body>") << 11;
    // Code that calls itself for each level would run out of stack here. An error is expected, not
    // a crash.
    QTest::newRow("a hundred thousand spans in each other") << "content.xml" << QByteArray("<x>").repeated(100000) << 11;
    QTest::newRow("broken styles") << "styles.xml" << QByteArray("<a></b>") << 11;
    QTest::newRow("broken metadata") << "meta.xml" << QByteArray("<a></b>") << 11;
    QTest::newRow("no styles") << "styles.xml" << QByteArray() << 0;
    QTest::newRow("no metadata") << "meta.xml" << QByteArray() << 0;
}

void BookExportTest::badDocuments()
{
    QFETCH(QString, entry);
    QFETCH(QByteArray, data);
    m_odt->files = {{entry, data}};
    QTEST(int(m_odt->convert<EpubWriter>(epub, "book.epub")), "status");
    QFETCH(int, status);
    // After an error there must be no book, not even half a one.
    QCOMPARE(QFile::exists(m_odt->path("book.epub")), status == 0);
}

void BookExportTest::fullDisk()
{
    m_odt->body = "<text:p>a</text:p>";
    // Done before the disk is full, because the fixture needs room for the document.
    m_odt->convert<EpubWriter>(epub, "book.epub"); // writes the document
    VyFilterChain chain(m_odt->path("book.odt"), m_odt->path("full.epub"));
    EpubWriter writer;
    writer.setChain(&chain);
    // Works as long as it lives, so it comes last, when everything else is ready.
    const FullDisk disk;
    QCOMPARE(writer.convert("application/vnd.oasis.opendocument.text", epub), VyFilter::StatusWriteFailed);
    // What was written until the disk was full must be removed again.
    QVERIFY(!QFile::exists(m_odt->path("full.epub")));
}

// Makes the main function. The class is declared in a source file and not in a header, so the code
// that moc makes for it has to be included at the end.
QTEST_MAIN(BookExportTest)
#include "BookExportTest.moc"
