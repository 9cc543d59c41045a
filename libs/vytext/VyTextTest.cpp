// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyParagraphStyle.h"
#include "VyStyleManager.h"
#include "VyTextDocument.h"
#include "VyTextLoader.h"
#include "VyTextRangeManager.h"
#include "VyTextSharedLoadingData.h"
#include "VyTextWriter.h"

#include <QRegularExpression>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QtTest>
#include <VyEmbeddedDocumentSaver.h>
#include <VyGenStyle.h>
#include <VyGenStyles.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyOdfWriteStore.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeSavingContext.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

namespace
{
/// A document with its styles in front of the text, as content.xml has them.
class Loaded
{
public:
    // Wraps the two fragments in a whole content.xml, parses that and loads the body into
    // `document`, so a test needs to spell out only what it is about. The namespaces come from the
    // root element that createOasisXmlWriter starts.
    Loaded(const QByteArray &styles, const QByteArray &body, bool shareStyles = false)
    {
        QBuffer buffer;
        std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&buffer, "office:document-content"));
        writer->addCompleteElement(
            "<office:automatic-styles>" + styles + "</office:automatic-styles><office:body>" + body + "</office:body>");
        writer->endElement();
        writer->endDocument();
        // The writer goes before the buffer is read, so that nothing it may still hold back is
        // missing from the data.
        writer.reset();
        QString message;
        // Ends the whole test run, so that a misspelt fragment is not mistaken for an empty
        // document.
        if (!m_xml.setContent(buffer.data(), &message))
            qFatal("%s", qUtf8Printable(message));
        m_reader.createStyleMap(m_xml, false);

        VyOdfLoadingContext odfContext(m_reader, nullptr);
        VyShapeLoadingContext context(odfContext, nullptr);
        if (shareStyles) {
            auto *shared = new VyTextSharedLoadingData;
            shared->loadOdfStyles(context, &manager);
            context.addSharedData("VyTextSharedLoadingId", shared);
        }
        VyTextDocument(&document).setStyleManager(&manager);
        QTextCursor cursor(&document);
        VyTextLoader(context).loadBody(VyXml::namedItemNS(m_xml.documentElement(), VyXmlNS::office, "body"), cursor);
    }

    // QTextCursor::charFormat() tells the format of the character before the cursor, hence the
    // step of one: formatAt(0) puts the cursor at 1 and gets the format of the first character.
    QTextCharFormat formatAt(int position)
    {
        QTextCursor cursor(&document);
        cursor.setPosition(position + 1);
        return cursor.charFormat();
    }

    // Declared before the document and so destroyed after it; the document keeps its manager as
    // long as it lives.
    VyStyleManager manager;
    QTextDocument document;

private:
    VyXmlDocument m_xml;
    VyOdfStylesReader m_reader;
};

/// The text as the writer puts it, and the styles it needs.
QPair<QByteArray, QByteArray> written(const QTextDocument &document, int from = 0, int to = -1)
{
    // The pair is in the order of Loaded's arguments, styles and then body, so that a result can
    // be loaded again. `from` and `to` go to the writer as they are, and a negative `to` means up
    // to the end.
    QBuffer body;
    QBuffer styleBuffer;
    VyGenStyles styles;
    {
        // The inner block ends the life of both XML writers before their buffers are read below.
        VyXmlWriter writer(&body);
        VyEmbeddedDocumentSaver saver;
        VyShapeSavingContext context(writer, styles, saver);
        VyTextWriter(context).write(&document, from, to);
        VyXmlWriter styleWriter(&styleBuffer);
        // Comes after the text, as writing the text is what fills `styles`.
        styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, &styleWriter);
    }
    QByteArray inner = styleBuffer.data();
    // Loaded puts its own automatic-styles element around the styles, so this one has to go or
    // they would be nested twice.
    inner.replace("<office:automatic-styles>", "").replace("</office:automatic-styles>", "");
    return {inner, body.data()};
}
}

// Most tests load a fragment with Loaded, save it with written() and look at the result, often by
// loading that again. Qt Test calls the private slots in the order of their declaration, and a
// slot ending in _data supplies the rows for the one named like it.
class VyTextTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void whiteSpace_data();
    void whiteSpace();
    void plainText_data();
    void plainText();
    void characterProperties_data();
    void characterProperties();
    void fontsOfOtherScripts_data();
    void fontsOfOtherScripts();
    void sizeIsClearedForAllScripts();
    void runsSurviveSavingAndLoading();
    void readingsSurvive();
    void fieldsSurvive();
    void paragraphsAndListsSurvive();
    void defaultsOfTheCellAreNotWritten();
    void partOfADocument();
    void onlyWhatWasSetIsSaved();
    void plainFormatHasTheLastWord();
    void hardCodedDefaults();
    void managersOfADocument();
};

void VyTextTest::whiteSpace_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<bool>("leadingSpace");
    QTest::addColumn<QString>("normal");

    // Blank, tab, carriage return, line feed and blank are one run of five characters and leave
    // one blank.
    QTest::newRow("runs of all kinds") << "a \t\r\n b" << false << "a b";
    QTest::newRow("blank at the start stays") << " a" << false << " a";
    // Both blanks at the start go, as one was there before; the one at the end stays, as it
    // follows a letter.
    QTest::newRow("blank after a blank goes") << "  a " << true << "a ";
    // If U+00A0 counted as white space, the three characters in the middle would shrink to a
    // single blank.
    QTest::newRow("non-breaking is no white space")
        << QString("a\u00a0 \u00a0b") << false << QString("a\u00a0 \u00a0b");
}

void VyTextTest::whiteSpace()
{
    QFETCH(QString, text);
    QFETCH(bool, leadingSpace);
    QTEST(VyTextLoader::normalizeWhitespace(text, leadingSpace), "normal");
}

void VyTextTest::plainText_data()
{
    QTest::addColumn<QByteArray>("body");
    QTest::addColumn<QString>("text");

    // The empty paragraph in the middle is a block of its own, which gives two line ends in a row.
    QTest::newRow("paragraphs") << QByteArray("<text:p>a</text:p><text:p/><text:h>b</text:h>") << "a\n\nb";
    // toPlainText() gives a line end for a line separator just as for a new block, so the \n
    // before the d does not tell which of them the loader has put in.
    QTest::newRow("blanks, tab, line break")
        << QByteArray("<text:p>a<text:s text:c=\"3\"/>b<text:tab/>c<text:line-break/>d</text:p>") << "a   b\tc\nd";
    // The literal blank and the one of text:s add up to two; text:s is not swallowed as part of a
    // run of white space.
    QTest::newRow("blank before an element counts") << QByteArray("<text:p>a <text:s/>b</text:p>") << "a  b";
    // The line end at the start of the paragraph goes, the one after the a becomes a blank, and
    // the one that opens the span goes, because that blank came before it. The state of the white
    // space must therefore be carried into the span.
    QTest::newRow("white space over the border of a span")
        << QByteArray("<text:p>\na\n<text:span>\nb</text:span></text:p>") << "a b";
    QTest::newRow("field") << QByteArray("<text:p>on <text:date>1 May</text:date></text:p>") << "on 1 May";
    // The annotation lies beside the paragraph and the frame within it, so both levels of loading
    // have to pass over what they do not know as text.
    QTest::newRow("comments and drawings are no text") << QByteArray(
        "<office:annotation><text:p>x</text:p></office:annotation><text:p>a<draw:frame><draw:text-box><text:p>x</"
        "text:p></draw:text-box></draw:frame></text:p>")
                                                       << "a";
    // The loader stops at 10000 blanks, so that a number in a file cannot make it fill the memory.
    QTest::newRow("two billion blanks") << QByteArray("<text:p><text:s text:c=\"2000000000\"/></text:p>")
                                        << QString(10000, ' ');
}

void VyTextTest::plainText()
{
    QFETCH(QByteArray, body);
    QTEST(Loaded("", body).document.toPlainText(), "text");
}

// The values are spelt as the writer puts them out, since the test looks for the same words in the
// saved styles.
void VyTextTest::characterProperties_data()
{
    QTest::addColumn<QByteArray>("properties");

    QTest::newRow("bold italic") << QByteArray("fo:font-weight=\"bold\" fo:font-style=\"italic\"");
    QTest::newRow("light") << QByteArray("fo:font-weight=\"300\"");
    // A normal weight is a value that was set, not the lack of one, and has to be written.
    QTest::newRow("explicitly not bold") << QByteArray("fo:font-weight=\"normal\"");
    QTest::newRow("family and size") << QByteArray("fo:font-family=\"DejaVu Sans\" fo:font-size=\"10.5pt\"");
    QTest::newRow("colours") << QByteArray("fo:color=\"#12ab00\" fo:background-color=\"#ffff00\"");
    QTest::newRow("no background") << QByteArray("fo:background-color=\"transparent\"");
    QTest::newRow("superscript") << QByteArray("style:text-position=\"super 58%\"");
    QTest::newRow("a little below the line") << QByteArray("style:text-position=\"-10% 80%\"");
    QTest::newRow("line above") << QByteArray("style:text-overline-style=\"solid\" style:text-overline-width=\"auto\"");
    QTest::newRow("double wave under the line")
        << QByteArray("style:text-underline-type=\"double\" style:text-underline-style=\"wave\" "
                      "style:text-underline-color=\"#ff0000\"");
    QTest::newRow("long dashes") << QByteArray(
        "style:text-underline-type=\"single\" style:text-underline-style=\"long-dash\" "
        "style:text-underline-width=\"bold\" style:text-underline-mode=\"skip-white-space\"");
    QTest::newRow("struck out") << QByteArray(
        "style:text-line-through-type=\"single\" style:text-line-through-style=\"solid\"");
    QTest::newRow("small capitals") << QByteArray("fo:font-variant=\"small-caps\"");
    QTest::newRow("capitals") << QByteArray("fo:text-transform=\"uppercase\"");
    QTest::newRow("what Qt does not know")
        << QByteArray("fo:letter-spacing=\"0.1cm\" fo:language=\"de\" fo:country=\"AT\"");
}

/// Each property has to come out as it went in, through styles and through text.
void VyTextTest::characterProperties()
{
    QFETCH(QByteArray, properties);
    // Only the b has the style; the a beside it is a run with nothing set.
    Loaded first("<style:style style:name=\"T1\" style:family=\"text\"><style:text-properties " + properties
                     + "/></style:style>",
                 "<text:p>a<text:span text:style-name=\"T1\">b</text:span></text:p>");
    const auto result = written(first.document);
    // Splitting at the quotes gives names and values in turn, as in fo:font-weight= and bold, and
    // each is looked for on its own. The piece after the last quote is empty and is passed over.
    for (const QByteArray &property : properties.split('"')) {
        if (!property.trimmed().isEmpty())
            QVERIFY2(result.first.contains(property.trimmed()), result.first);
    }
    Loaded second(result.first, result.second);
    // Compares the names of the generated styles as well, so a second round must number them as
    // the first did.
    QCOMPARE(written(second.document), result);
}

// `around` goes into the style of an outer span and `within` into that of a span inside it, which
// holds the text. `saved` is the list of attributes for Asian and complex scripts that are
// expected afterwards, joined by blanks.
void VyTextTest::fontsOfOtherScripts_data()
{
    QTest::addColumn<QByteArray>("around");
    QTest::addColumn<QByteArray>("within");
    QTest::addColumn<QString>("saved");

    const QByteArray western = "style:font-name='F' fo:font-size='20pt' fo:font-weight='bold' fo:font-style='italic'";
    const QByteArray asian = "style:font-name-asian='G' style:font-size-asian='14pt'";
    // The file says G, but what is saved is the family that the font face G stands for, in the
    // font name too.
    const QString savedAsian = "style:font-family-asian=\"Serif\" style:font-name-asian=\"Serif\" style:font-size-asian=\"14pt\"";
    // Western properties alone must not bring forth any for the other scripts.
    QTest::newRow("none said") << QByteArray() << western << "";
    QTest::newRow("one alone") << QByteArray() << asian << savedAsian;
    QTest::newRow("beside another") << QByteArray() << western + ' ' + asian << savedAsian;
    // The default size is 12pt too, as hardCodedDefaults() shows, but an Asian size that was set
    // is still written.
    QTest::newRow("Western ones as in the cell") << QByteArray() << QByteArray("fo:font-size='12pt' style:font-size-asian='12pt'") << "style:font-size-asian=\"12pt\"";
    // The inner span sets only Western properties, and the Asian ones of the outer span have to
    // come through.
    QTest::newRow("said around the word") << asian << western << savedAsian;
    // Here the inner span speaks for both scripts: F and 20pt replace the G and 14pt from around
    // it.
    QTest::newRow("one for all within") << asian << QByteArray("style:font-name='F' style:font-name-asian='F' fo:font-size='20pt' style:font-size-asian='20pt'")
                                        << "style:font-family-asian=\"Sans\" style:font-name-asian=\"Sans\" style:font-size-asian=\"20pt\"";
}

/// Nobody who has only opened a file has chosen a font for Chinese or Arabic.
void VyTextTest::fontsOfOtherScripts()
{
    QFETCH(QByteArray, around);
    QFETCH(QByteArray, within);
    const auto style = [](const QByteArray &name, const QByteArray &properties) {
        return "<style:style style:name='" + name + "' style:family='text'><style:text-properties " + properties + "/></style:style>";
    };
    // The family of G has quotes of its own inside the attribute, and these must not end up in the
    // saved name.
    const Loaded loaded("<style:font-face style:name='F' svg:font-family='Sans'/><style:font-face style:name='G' svg:font-family=\"'Serif'\"/>"
                            + style("T1", around) + style("T2", within),
                        "<text:p><text:span text:style-name='T1'><text:span text:style-name='T2'>a</text:span></text:span></text:p>");
    QStringList saved;
    // Complex scripts are matched too, though no row expects any, so a stray attribute for them
    // fails the test.
    auto attributes = QRegularExpression("style:\\S+-(asian|complex)=\"[^\"]*\"").globalMatch(written(loaded.document).first);
    while (attributes.hasNext())
        saved += attributes.next().captured();
    // The order counts: the attributes have to come in the sequence in which the row lists them.
    QTEST(saved.join(' '), "saved");
}

void VyTextTest::sizeIsClearedForAllScripts()
{
    QTextCharFormat format = Loaded("<style:style style:name='T1' style:family='text'><style:text-properties fo:font-size='20pt' style:font-size-asian='20pt'/></style:style>",
                                    "<text:p><text:span text:style-name='T1'>a</text:span></text:p>")
                                 .formatAt(0);
    // Clearing Qt's one size property has to take the Asian size along; if it stayed, it would be
    // saved and the style below would not be empty.
    VyCharacterStyle::clearProperty(format, QTextFormat::FontPointSize);
    VyCharacterStyle style;
    style.copyProperties(format);
    VyGenStyle saved(VyGenStyle::TextAutoStyle, "text");
    style.saveOdf(saved);
    QVERIFY(saved.isEmpty());
}

void VyTextTest::runsSurviveSavingAndLoading()
{
    QTextDocument document;
    QTextCursor cursor(&document);
    QTextCharFormat bold;
    bold.setFontWeight(QFont::Bold);
    QTextCharFormat link = bold;
    link.setAnchor(true);
    // The ampersand has to be escaped in the XML and come back as a single character.
    link.setAnchorHref("https://example.org/?a&b");
    cursor.insertText("a   ", QTextCharFormat());
    // With the blank at the start of this run there are four in a row across a change of format,
    // and all four must survive the merging of white space on loading.
    cursor.insertText(" b", bold);
    cursor.insertText("link", link);
    cursor.insertBlock();
    // The plain format is given explicitly, as the cursor would otherwise go on with that of the
    // link.
    cursor.insertText(QString("second") + QChar(QChar::LineSeparator) + "line", QTextCharFormat());

    const auto result = written(document);
    // The link is closed before the span, so it lies inside the formatted text.
    QVERIFY2(result.second.contains(">link</text:a></text:span>"), result.second);
    Loaded loaded(result.first, result.second);
    QCOMPARE(loaded.document.toPlainText(), document.toPlainText());
    // The positions are 0 to 3 for the a and its blanks, 4 and 5 for the bold run, 6 to 9 for the
    // link and 10 for the end of the block. So 5 is the b, 7 the i of the link and 12 the e of the
    // second paragraph.
    QCOMPARE(loaded.formatAt(0).fontWeight(), int(QFont::Normal));
    QCOMPARE(loaded.formatAt(5).fontWeight(), int(QFont::Bold));
    QCOMPARE(loaded.formatAt(7).anchorHref(), link.anchorHref());
    QVERIFY(!loaded.formatAt(12).isAnchor());
}

void VyTextTest::readingsSurvive()
{
    const QByteArray ruby = "<text:ruby><text:ruby-base>Tokyo</text:ruby-base><text:ruby-text>to-kyo</text:ruby-text></text:ruby>";
    const Loaded loaded("", "<text:p>" + ruby + "!</text:p>");
    // Only the base is text of the document. The reading must be kept elsewhere, or it would show
    // up here.
    QCOMPARE(loaded.document.toPlainText(), QString("Tokyo!"));
    // The exclamation mark directly behind the element shows that the reading ends with its own
    // run.
    QVERIFY(written(loaded.document).second.contains(ruby + '!'));
}

void VyTextTest::fieldsSurvive()
{
    const Loaded loaded("", "<text:p>Sheet: <text:sheet-name>Data</text:sheet-name>!</text:p>");
    QCOMPARE(loaded.document.toPlainText(), QString("Sheet: Data!"));
    // The field is written with no span around it, since it differs from the default format in
    // nothing that a style could save.
    QVERIFY(written(loaded.document).second.contains("Sheet: <text:sheet-name>Data</text:sheet-name>!"));
}

void VyTextTest::paragraphsAndListsSurvive()
{
    // The list style describes level 2 only, so the letter numbering can come from nowhere but the
    // nested list.
    Loaded first("<style:style style:name=\"P9\" style:family=\"paragraph\"><style:paragraph-properties "
                 "fo:text-align=\"center\" fo:margin-top=\"1cm\" fo:keep-with-next=\"always\"/></style:style>"
                 "<text:list-style style:name=\"L9\"><text:list-level-style-number text:level=\"2\" "
                 "style:num-format=\"a\"/></text:list-style>",
                 "<text:h text:style-name=\"P9\" text:outline-level=\"2\">title</text:h>"
                 "<text:list text:style-name=\"L9\"><text:list-item><text:p>one</text:p>"
                 "<text:list><text:list-item><text:p>deep</text:p></text:list-item></text:list></text:list-item>"
                 "<text:list-item><text:p>two</text:p></text:list-item></text:list><text:p>end</text:p>");
    const auto result = written(first.document);
    QVERIFY(result.first.contains("fo:text-align=\"center\""));
    QVERIFY(result.first.contains("fo:keep-with-next=\"always\""));
    QVERIFY(result.first.contains("style:num-format=\"a\""));
    QVERIFY(result.second.contains("text:outline-level=\"2\""));
    // One item each for one, deep and two. The paragraph after them is outside the list.
    QCOMPARE(result.second.count("<text:list-item>"), 3);
    // The blank after the name keeps text:list-item out of the count. There is the outer list and
    // the nested one; a third would mean that the outer list was opened anew for its second item.
    QCOMPARE(result.second.count("<text:list "), 2);

    Loaded second(result.first, result.second);
    QCOMPARE(written(second.document), result);
}

void VyTextTest::defaultsOfTheCellAreNotWritten()
{
    Loaded loaded("", "<text:p>a</text:p>");
    QTextCharFormat cellFormat;
    cellFormat.setFontWeight(QFont::Bold);
    cellFormat.setFontUnderline(true);
    // Makes bold and underlined the default, as it would be for the text of a cell formatted so.
    loaded.manager.defaultParagraphStyle()->copyProperties(cellFormat);

    QTextCursor cursor(&loaded.document);
    cursor.select(QTextCursor::Document);
    // Replaces the selected text, whose format is now equal to the default, so the paragraph below
    // has no span.
    cursor.insertText("a", cellFormat);
    QCOMPARE(written(loaded.document).second, QByteArray("<text:p>a</text:p>"));

    QTextCharFormat plain;
    // Against a bold and underlined default, a plain run has to say so: leaving the values out
    // would make the b bold and underlined after loading.
    plain.setFontWeight(QFont::Normal);
    plain.setFontUnderline(false);
    cursor.insertText("b", plain);
    const QByteArray styles = written(loaded.document).first;
    QVERIFY2(styles.contains("fo:font-weight=\"normal\""), styles);
    QVERIFY2(styles.contains("style:text-underline-style=\"none\""), styles);
}

void VyTextTest::partOfADocument()
{
    QTextDocument document("first\nsecond\nthird");
    // The range is 2 up to but not including 9. The first block has 0 to 4, of which 2 to 4
    // remain; the second starts at 6 and gives 6 to 8; the third starts at 13 and is not written
    // at all.
    QCOMPARE(written(document, 2, 9).second, QByteArray("<text:p>rst</text:p><text:p>sec</text:p>"));
}

void VyTextTest::onlyWhatWasSetIsSaved()
{
    VyCharacterStyle style;
    VyGenStyle saved(VyGenStyle::TextAutoStyle, "text");
    style.saveOdf(saved);
    QVERIFY(saved.isEmpty());

    // A value that is there already shows that saveOdf() replaces it and does not just fill gaps.
    saved.addProperty("fo:font-size", "99pt");
    style.setFontPointSize(10.5);
    style.setUnderlineType(VyCharacterStyle::SingleLine);
    style.saveOdf(saved);
    QCOMPARE(saved.property("fo:font-size"), QString("10.5pt"));
    QCOMPARE(saved.property("style:text-underline-style"), QString("solid"));
    // The weight was never set, so it must not appear with some default value.
    QCOMPARE(saved.property("fo:font-weight"), QString());
}

void VyTextTest::plainFormatHasTheLastWord()
{
    VyCharacterStyle style;
    style.setUnderlineStyle(VyCharacterStyle::LongDashLine);
    QTextCharFormat format;
    style.applyStyle(format);
    style.copyProperties(format);
    // Qt has no long dashes among its underline styles, so the way through a QTextCharFormat must
    // not turn them into something coarser.
    QCOMPARE(style.underlineStyle(), VyCharacterStyle::LongDashLine);

    // Qt's setter changes only Qt's own property and leaves whatever else applyStyle() put into
    // the format. copyProperties() must heed the plain property here and drop the long dashes.
    format.setUnderlineStyle(QTextCharFormat::NoUnderline);
    style.copyProperties(format);
    QCOMPARE(style.underlineStyle(), VyCharacterStyle::NoLineStyle);
}

void VyTextTest::hardCodedDefaults()
{
    VyStyleManager manager;
    QTextCharFormat format;
    manager.defaultParagraphStyle()->applyStyle(format);
    QCOMPARE(format.fontPointSize(), 12.0);
    manager.defaultParagraphStyle()->removeHardCodedDefaults();
    // Starts from an empty format again, or the 12pt of the first call would still be in it.
    format = QTextCharFormat();
    manager.defaultParagraphStyle()->applyStyle(format);
    QVERIFY(!format.hasProperty(QTextFormat::FontPointSize));
}

void VyTextTest::managersOfADocument()
{
    QTextDocument document;
    {
        VyStyleManager manager;
        VyTextDocument(&document).setStyleManager(&manager);
        QCOMPARE(VyTextDocument(&document).styleManager(), &manager);
        const std::unique_ptr<QTextDocument> clone(document.clone());
        // A clone is a document of its own and must not take over the pointer to a manager it was
        // never given.
        QVERIFY(!VyTextDocument(clone.get()).styleManager());
    }
    // The manager died with the block above. The document has to notice this and answer null, not
    // a dangling pointer.
    QVERIFY(!VyTextDocument(&document).styleManager());
    auto *ranges = new VyTextRangeManager;
    VyTextDocument(&document).setTextRangeManager(ranges);
    // The document becomes the parent and deletes the manager, so the test does not.
    QCOMPARE(ranges->parent(), &document);
}

QTEST_MAIN(VyTextTest)
#include "VyTextTest.moc"
