// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdtHtmlConverter.h"

#include "BookStyles.h"
#include "OdfParser.h"
#include "PictureCollector.h"
#include "TextLanguage.h"

#include <algorithm>
#include <iterator>
#include <KLocalizedString>
#include <QRegularExpression>
#include <QUrl>
#include <VyUnit.h>
#include <VyXml.h>
#include <VyXmlNS.h>

namespace
{
// Indexed by level minus one. handleHeading takes the highest level from the size of this array,
// so the two can't drift apart.
constexpr const char *headingNames[] = {"h1", "h2", "h3", "h4", "h5", "h6"};

// Goes down the tree in document order and stops at each paragraph or heading, whose whole title
// text becomes one entry. A hidden element is left out with all that it holds.
void collectTexts(const VyXmlElement &element, QStringList &texts)
{
    if (OdtTextWalker::isHidden(element))
        return;
    if (element.is(VyXmlNS::text, "p") || element.is(VyXmlNS::text, "h"))
        texts.append(OdtTextWalker::titleText(element));
    else
        for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
            collectTexts(child, texts);
}

/// In words, for those who don't see the picture.
QString textOf(const QVector<VyXmlElement> &shapes)
{
    QStringList texts;
    for (const VyXmlElement &shape : shapes)
        collectTexts(shape, texts);
    // Blocks without text would otherwise leave stray commas: "Start", "", "End" becomes "Start,
    // End".
    texts.removeAll(QString());
    return texts.join(", ");
}

// The margin is 15px on the side where the text flows past and 0 at the outer edge, so the picture
// lines up with the edge of the page.
QString floatTo(bool left)
{
    return left ? QStringLiteral("float: left; margin: 5px 15px 5px 0") : QStringLiteral("float: right; margin: 5px 0 5px 15px");
}

// Decides whether a name from the document can serve as an id as it is. "part-2" can; "2nd" fails
// by its first letter and "my place" by the space. The test for an empty name has to come first,
// since name[0] is read next.
bool isXmlName(const QString &name)
{
    const auto isPart = [](QChar letter) {
        return letter.isLetterOrNumber() || letter == '_' || letter == '-' || letter == '.';
    };
    return !name.isEmpty() && (name[0].isLetter() || name[0] == '_') && std::all_of(name.begin(), name.end(), isPart);
}
}

// Nothing reaches the collector unless the whole text could be parsed. The converter lives just
// for this one call and keeps references to the styles and to all the arguments, which outlive it
// here.
VyFilter::ConversionStatus OdtHtmlConverter::convertContent(OdfParser &document, const ConversionOptions &options,
                                                            FileCollector &collector, PictureCollector &pictures)
{
    VyXmlElement text;
    BookStyles styles;
    const VyFilter::ConversionStatus status = document.parseText(text, styles);
    if (status == VyFilter::StatusOk)
        OdtHtmlConverter(document, styles, options, collector, pictures).convertBody(text);
    return status;
}

// The CSS is built once, since it is the same for the whole book: it goes either into one file or
// into the head of each page.
OdtHtmlConverter::OdtHtmlConverter(const OdfParser &document, const BookStyles &styles, const ConversionOptions &options,
                                   FileCollector &collector, PictureCollector &pictures)
    : OdtTextWalker(styles)
    , m_document(document)
    , m_options(options)
    , m_collector(collector)
    , m_pictures(pictures)
    , m_css(styles.buildCss())
{
}

// Goes over the elements twice. The first pass finds out on which page each link target will
// stand, the second writes the pages. Both count chapters with startsChapter and m_chapter, so a
// change to how one of them counts has to be made in the other too, or links lead to the wrong
// page.
void OdtHtmlConverter::convertBody(const VyXmlElement &body)
{
    if (m_options.cssToFile)
        m_collector.addFile("stylesheet", m_collector.storePrefix() + "styles.css", "text/css", m_css);
    QVector<VyXmlElement> elements;
    collectElements(body, elements);
    collectLinkTargets(elements);

    QString title;
    // This page takes what stands before the first chapter. If that is nothing, finishPage drops
    // it, and the pages of the book begin with number 2.
    startPage(chapterId());
    for (const VyXmlElement &element : qAsConst(elements)) {
        // The order matters: the footnotes belong on the old page while it is still open,
        // finishPage needs the title of the old chapter, and chapterId() gives the new name only
        // after m_chapter has gone up.
        if (startsChapter(element)) {
            writeFootnotes();
            finishPage(title);
            ++m_chapter;
            // A chapter that starts with a plain paragraph, by the outline level of its style,
            // gets no label.
            title = element.is(VyXmlNS::text, "p") ? QString() : titleText(firstBlock(element));
            startPage(chapterId());
        }
        const bool isBlock = element.is(VyXmlNS::text, "p") || element.is(VyXmlNS::text, "h") || element.is(VyXmlNS::text, "section")
            || element.is(VyXmlNS::text, "list") || element.is(VyXmlNS::table, "table");
        // Anything else, such as a drawing right in the body, gets a div around it. One without
        // children is skipped, since an empty div would count as content when finishPage looks for
        // an empty page.
        if (isBlock) {
            handleElement(element);
        } else if (element.hasChildNodes() && !isHidden(element)) {
            const HtmlElement wrapper(writer(), "div");
            handleElement(element);
        }
    }
    writeFootnotes();
    finishPage(title);
    // Endnotes pile up over all pages, so they can be written only when the last chapter is
    // closed.
    writeEndnotes();
}

// --- Chapters and links ---

/// What stands in a row in the book: a section that chapters start in gives way to its content.
void OdtHtmlConverter::collectElements(const VyXmlElement &parent, QVector<VyXmlElement> &elements) const
{
    // Works from the inside out. A section with a paragraph, a level 1 heading and another
    // paragraph gives three elements when chapters are split, and so gets no div of its own.
    // Without a chapter start inside, it stays one element for handleSection. A hidden section
    // isn't searched and stays whole as well.
    for (VyXmlElement element = parent.firstChildElement(); !element.isNull(); element = element.nextSiblingElement()) {
        QVector<VyXmlElement> inside;
        if (element.is(VyXmlNS::text, "section") && !isHidden(element))
            collectElements(element, inside);
        const bool holdsChapter = std::any_of(inside.begin(), inside.end(),
                                              [this](const VyXmlElement &each) { return startsChapter(each); });
        elements += holdsChapter ? inside : QVector<VyXmlElement>{element};
    }
}

// The element may be a container, such as a section or a list, whose first block is a heading; a
// paragraph counts just when it is the element itself. Hidden or empty blocks start nothing, or
// there would be chapters without a visible beginning.
bool OdtHtmlConverter::startsChapter(const VyXmlElement &element) const
{
    const VyXmlElement heading = firstBlock(element);
    if (!m_options.splitChapters || !(heading.is(VyXmlNS::text, "h") || element.is(VyXmlNS::text, "p")) || isHidden(heading) || !hasContent(heading))
        return false;
    // The level at the heading itself beats the one of its style: with "2" here the answer is no,
    // even if the style says 1. The style is asked when the attribute is missing.
    const QString level = heading.attributeNS(VyXmlNS::text, "outline-level");
    if (!level.isEmpty())
        return level == "1";
    const StyleInfo *style = m_styles.find(heading.attributeNS(VyXmlNS::text, "style-name"));
    return style && style->defaultOutlineLevel == 1;
}

/// Finds out where each bookmark will stand, before the first link is written.
void OdtHtmlConverter::collectLinkTargets(const QVector<VyXmlElement> &elements)
{
    // True until something visible has been met, which tells whether the page before the first
    // chapter will have content.
    bool isEmpty = true;
    for (const VyXmlElement &element : elements) {
        if (startsChapter(element)) {
            // That page won't be written, so targets found on it are forgotten and the made-up ids
            // count from the start again.
            if (m_chapter == 1 && isEmpty) {
                m_firstChapterIsEmpty = true;
                m_linkTargets.clear();
                m_oddNames = 0;
            }
            ++m_chapter;
        }
        isEmpty = isEmpty && (isHidden(element) || !hasContent(element));
        collectLinkTargets(element, chapterId() + m_collector.nameSuffix());
    }
    // The second pass has to begin in the same state as this one. With the chapter number or the
    // heading names left as they are now, page names and anchors would no longer match the targets
    // gathered here.
    m_chapter = 1;
    m_headingNames = HeadingNames();
    // Waits until all targets are known, because a link may stand before the place that it leads
    // to. Headings and other places that no link reaches can then do without an anchor.
    for (const QString &link : qAsConst(m_links))
        m_linkedNames.insert(targetName(link));
}

// Remembers for each name the file and the id that it will have, and gathers the links on the way.
// Hidden elements are skipped with their children, so a link to a place in them counts as one to
// nowhere.
void OdtHtmlConverter::collectLinkTargets(const VyXmlElement &element, const QString &fileName)
{
    if (isHidden(element))
        return;
    if (const QString place = linkedName(element); !place.isEmpty()) {
        m_linkTargets.insert(place, newTarget(place, fileName));
    } else if (element.is(VyXmlNS::text, "h")) {
        // All names of a heading share one target and so one id. A name that is taken already
        // keeps its earlier target, so of two headings with the same name the first one is found.
        const QStringList names = namesOf(element, m_headingNames);
        const Target target = newTarget(names.first(), fileName);
        for (const QString &name : names) {
            if (!m_linkTargets.contains(name))
                m_linkTargets.insert(name, target);
        }
    } else if (const QString link = linkOf(element); element.namespaceURI() != VyXmlNS::table && !link.isEmpty()) {
        m_links.append(link);
    }
    // The text of an endnote ends up on the page of the endnotes, so targets inside it belong to
    // that file, however deep they are.
    const bool isEndnote = element.is(VyXmlNS::text, "note") && element.attributeNS(VyXmlNS::text, "note-class") == "endnote";
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        collectLinkTargets(child, isEndnote ? endnotesFile() : fileName);
}

// Keeps the name as the id where it can. Names that begin like ids made here, such as "h3" from
// writeHeading, could clash with them and are replaced like those that are no XML names. If "my
// place" is the first such name, it becomes "b1".
OdtHtmlConverter::Target OdtHtmlConverter::newTarget(const QString &name, const QString &fileName)
{
    static const QRegularExpression ownId("^(b|h|note)\\d");
    const bool isId = isXmlName(name) && !ownId.match(name).hasMatch();
    return {fileName, isId ? name : 'b' + QString::number(++m_oddNames)};
}

/// Empty for a link to nowhere in the document.
QString OdtHtmlConverter::targetName(const QString &href) const
{
    if (!href.startsWith('#'))
        return QString();
    // An address may stand for several names; the first one that has a target wins. The same
    // choice is made for m_linkedNames and in resolved, so the anchor that gets written is the one
    // that the link asks for.
    for (const QString &name : linkedNames(href)) {
        if (m_linkTargets.contains(name))
            return name;
    }
    return QString();
}

/// As an address in a page beside it.
static QString pathTo(const QString &fileName)
{
    return QString::fromLatin1(QUrl::toPercentEncoding(fileName));
}

// Within the page "#b1" is enough. From another page the file name goes before it,
// percent-encoded, as a name may hold spaces or a '#'.
QString OdtHtmlConverter::linkTo(const QString &fileName, const QString &id) const
{
    const bool isHere = fileName == m_pageId + m_collector.nameSuffix();
    return (isHere ? QString() : pathTo(fileName)) + '#' + id;
}

/// Where a link of the document leads from the page; empty if that is nowhere.
QString OdtHtmlConverter::resolved(const QString &href) const
{
    // An unknown name gives a default target, whose empty id marks a link to nowhere.
    if (href.startsWith('#')) {
        const Target target = m_linkTargets.value(targetName(href));
        return target.id.isEmpty() ? QString() : linkTo(target.fileName, target.id);
    }
    if (!m_options.keepNeighbours || !QUrl(href).isRelative())
        return webAddress(href);
    // Takes off one step: "../other.odt" becomes "other.odt", and "../../other.odt" becomes
    // "../other.odt".
    return href.startsWith("../") ? href.mid(3) : href; // documents count from inside their package
}

// Without split chapters this is the bare prefix, so the whole text goes to one page. Both passes
// build file names from it, and linkTo compares them with the current page.
QString OdtHtmlConverter::chapterId() const
{
    return m_collector.namePrefix() + (m_options.splitChapters ? QString::number(m_chapter) : QString());
}

// --- Pages ---

void OdtHtmlConverter::startPage(const QString &id)
{
    // Ids have to be unique within a page, not within the book, so the set of those in use starts
    // empty each time.
    m_pageId = id;
    m_anchors.clear();
    m_page.setData(QByteArray());
    m_page.open(QIODevice::WriteOnly);
    if (m_options.keepNeighbours)
        m_page.write("<!DOCTYPE html>\n");
    // The html and body elements stay open as members while the page is filled by many methods.
    // They write through m_writer, so finishPage has to close them first, from the inside out.
    m_writer = std::make_unique<VyXmlWriter>(&m_page);
    m_html = std::make_unique<HtmlElement>(writer(), "html");
    writer().addAttribute("xmlns", "http://www.w3.org/1999/xhtml");
    writeLanguage(m_document.metadata().value("language"));
    writeHead();
    m_body = std::make_unique<HtmlElement>(writer(), "body");
    // Taken after the start of the body. If the position is still the same in finishPage, nothing
    // has been written to the page.
    m_emptySize = writer().device()->pos();
}

void OdtHtmlConverter::writeHead()
{
    // Takes the name of the first attribute too, as "http-equiv" and "name" entries are otherwise
    // alike.
    const auto writeMeta = [this](const char *attribute, const QString &name, const QString &content) {
        writer().startElement("meta");
        writer().addAttribute(attribute, name);
        writer().addAttribute("content", content);
        writer().endElement();
    };

    const HtmlElement head(writer(), "head");
    {
        const HtmlElement title(writer(), "title");
        writer().addTextNode(m_document.metadata().value("title"));
    }
    writeMeta("http-equiv", "Content-Type", "text/html; charset=utf-8");
    // Sorted, so the entries come in a fixed order. The title already has its own element above.
    QStringList keys = m_document.metadata().keys();
    keys.sort();
    keys.removeAll("title");
    for (const QString &key : qAsConst(keys))
        writeMeta("name", key, m_document.metadata().value(key));

    if (m_options.cssToFile) {
        writer().startElement("link");
        // The bare name is enough because convertBody stores the styles under the same prefix as
        // the pages.
        writer().addAttribute("href", "styles.css");
        writer().addAttribute("type", "text/css");
        writer().addAttribute("rel", "stylesheet");
        writer().endElement();
    } else {
        const HtmlElement style(writer(), "style");
        writer().addAttribute("type", "text/css");
        writer().addTextNode(m_css);
    }
}

void OdtHtmlConverter::finishPage(const QString &label)
{
    if (writer().device()->pos() == m_emptySize)
        const HtmlElement nothing(writer(), "p"); // a page has to hold something
    // Body, html and writer have to go in this order: each one still writes through the next. The
    // data is complete only after that.
    m_body.reset();
    m_html.reset();
    m_writer.reset();
    m_page.close();
    // Nothing visible stands before the first chapter, so the page opened for it is thrown away
    // instead of giving the book a blank first page.
    if (m_firstChapterIsEmpty && m_pageId == m_collector.namePrefix() + '1')
        return;
    m_collector.addFile(m_pageId, m_collector.storePrefix() + m_pageId + m_collector.nameSuffix(),
                        "application/xhtml+xml", m_page.data(), label, m_headings);
    // These headings went with the page just added; kept longer, they would turn up under the next
    // chapter as well.
    m_headings.clear();
}

// Has to run before finishPage, while the page that cites the notes is still open. The list is
// emptied, so the next page shows just its own notes.
void OdtHtmlConverter::writeFootnotes()
{
    if (m_footnotes.isEmpty())
        return;
    {
        const HtmlElement line(writer(), "p");
        writer().startElement("br");
        writer().endElement();
        writer().addTextNode(QString(43, '_'));
    }
    writeNotes(m_footnotes);
    m_footnotes.clear();
}

void OdtHtmlConverter::writeEndnotes()
{
    if (m_endnotes.isEmpty())
        return;
    startPage(m_collector.endnotesId());
    {
        const HtmlElement heading(writer(), "h1");
        writer().addTextNode("End Notes");
        writer().startElement("br");
        writer().endElement();
    }
    writeNotes(m_endnotes);
    // An endnote can itself cite a footnote, which then belongs at the end of this page.
    writeFootnotes();
    finishPage(i18n("End notes"));
}

// Called when the element of the note has just been started, as an attribute can't follow content.
// The ids come in pairs: 'n' at the note and 't' at its place in the text, each the aim of the
// link at the other. The link back waits in m_labelLink for writeLabel.
void OdtHtmlConverter::startNote(const Note &note)
{
    writer().addAttribute("id", note.id + 'n');
    m_labelLink = linkTo(note.citedIn, note.id + 't');
}

void OdtHtmlConverter::writeLabel(const QString &label)
{
    if (m_labelLink.isEmpty()) {
        OdtTextWalker::writeLabel(label);
        return;
    }
    {
        const HtmlElement link(writer(), "a");
        // Takes the link and clears it in one step. Labels that follow in the same note, such as
        // those of a list, are then written the usual way.
        writer().addAttribute("href", std::exchange(m_labelLink, QString()));
        writer().addTextNode(label);
    }
    writer().addTextNode(" ");
}

/// Where the numbers of other lists stand, so that all lines of the text begin below each other.
void OdtHtmlConverter::writeItemLabel(const QString &label)
{
    const HtmlElement hanging(writer(), "span");
    writer().addAttribute("class", "item-label");
    writer().addTextNode(label + ' ');
}

// --- Elements ---

void OdtHtmlConverter::addClass(const QString &styleName)
{
    // Styles that aren't known get no class. Like everything that adds attributes, this has to
    // come before the content of the element.
    const StyleInfo *style = m_styles.find(styleName);
    if (!style)
        return;
    writer().addAttribute("class", BookStyles::cssClassName(styleName));
}

void OdtHtmlConverter::addTextClass(const VyXmlElement &element)
{
    const QString styleName = element.attributeNS(VyXmlNS::text, "style-name");
    addClass(styleName);
    if (const StyleInfo *style = m_styles.find(styleName)) {
        // A style has a language for each kind of script, so the text itself decides which one
        // counts. It is written where it differs from that of the document, which already stands
        // at the html element.
        const QString &language = style->languages[scriptOf(element.text())];
        if (language != m_document.metadata().value("language"))
            writeLanguage(language);
    }
}

void OdtHtmlConverter::writeLanguage(const QString &language)
{
    // Pages with the HTML doctype from startPage need "lang"; the XHTML pages of a book take
    // "xml:lang".
    if (!language.isEmpty())
        writer().addAttribute(m_options.keepNeighbours ? "lang" : "xml:lang", language);
}

// Gathers what differs from the class of the paragraph into one style attribute, as an element
// can't have two. With a joint on both sides, it is "margin-top: 0; margin-bottom: 0".
void OdtHtmlConverter::addParagraphClass(const VyXmlElement &element)
{
    const QString property = "text-decoration";
    const QString styleName = element.attributeNS(VyXmlNS::text, "style-name");
    const StyleInfo *style = m_styles.find(styleName);
    addTextClass(element);
    QStringList look;
    // No part of a paragraph can take off the line that the paragraph has.
    if (style && style->properties.value(property, "none") != "none" && partsDecide(element, property))
        look.append(property + ": none");
    const Joints joints = jointsOf(element);
    if (joints.above)
        look.append("margin-top: 0");
    if (joints.below)
        look.append("margin-bottom: 0");
    if (!look.isEmpty())
        writer().addAttribute("style", look.join("; "));
}

// Things above and below the text go outside the p; those beside it are written by writeText
// inside the p, before its first letter.
void OdtHtmlConverter::handleParagraph(const VyXmlElement &element)
{
    writeFloating(AboveText);
    {
        const HtmlElement output(writer(), "p");
        addParagraphClass(element);
        writeText(element);
    }
    writeFloating(BelowText);
}

void OdtHtmlConverter::writeText(const VyXmlElement &block)
{
    // Comes before the columns and the coloured span, so that a float starts at the height of the
    // first line and stays out of the colour.
    writeFloating(BesideText);
    const StyleInfo *style = m_styles.find(block.attributeNS(VyXmlNS::text, "style-name"));
    if (!style || style->textBackground.isEmpty() || !hasContent(block)) {
        writeColumns(block);
    } else { // the colour behind the letters of a paragraph ends where they do
        const HtmlElement marked(writer(), "span");
        writer().addAttribute("style", "background-color: " + style->textBackground);
        writeColumns(block);
    }
}

/// Each column is an element of its own, whatever spans and links reach over the tabs.
void OdtHtmlConverter::writeColumns(const VyXmlElement &block)
{
    // m_columns and m_column hold for this one block. handleTab and handleLineBreak move through
    // them while handleInside runs; past the last entry, value() gives a default column.
    m_columns = textColumns(block, m_styles);
    m_column = 0;
    startColumn();
    handleInside(block);
    endColumn();
    m_columns.clear();
}

void OdtHtmlConverter::startColumn()
{
    const TextColumn column = m_columns.value(m_column);
    // A column without a width that isn't at the edge needs no element. m_inColumn keeps that
    // answer, so endColumn closes just what was opened here.
    m_inColumn = column.width > 0 || column.isAtEdge;
    if (!m_inColumn)
        return;
    const auto points = [](double length) { return QString::number(qRound(length)) + "pt"; };
    QString style = column.isRightToLeft ? QStringLiteral("float: left") : QStringLiteral("float: right");
    if (!column.isAtEdge) {
        // An inline-block inherits the indent of the first line and would apply it again, hence
        // the 0. A width of 120.4 with align "center" and a gap of 10 gives min-width: 120pt,
        // text-align: center and margin-right: 10pt.
        style = "display: inline-block; text-indent: 0; min-width: " + points(column.width);
        if (column.align)
            style += QString("; text-align: ") + column.align;
        if (column.gap > 0)
            style += "; margin-right: " + points(column.gap);
    }
    writer().startElement("span");
    writer().addAttribute("style", style);
}

void OdtHtmlConverter::endColumn()
{
    if (m_inColumn)
        endElement();
    m_inColumn = false;
}

/// The line on which somebody writes, or that leads to the next column.
void OdtHtmlConverter::writeLeader(const TextColumn &column)
{
    if (column.leader.isEmpty())
        return;
    const HtmlElement line(writer(), "span");
    writer().addAttribute("style", QString("display: inline-block; max-width: 100%; width: %1pt; border-bottom: 1px %2").arg(qRound(column.leaderWidth)).arg(column.leader));
    // The space gives the span a line of its own height, so that there is something to draw the
    // border under.
    writer().addTextNode(QChar(QChar::Nbsp));
}

// Elements must nest, so a span or link that reaches over the tab is closed before the column and
// opened again in the next one. "a[b TAB c]" with a span in brackets becomes "a[b]" in one column
// and "[c]" in the next.
void OdtHtmlConverter::goToNextColumn(bool isInNewLine)
{
    constexpr int mostParts = 16; // a small file could otherwise make an endless book
    const TextColumn next = m_columns.value(++m_column);
    // With no column element on either side nothing has to be closed. At 16 open parts or more,
    // the text goes on in the column where it is, though m_column still moves on.
    const bool changes = m_openParts.size() < mostParts && (m_inColumn || next.width > 0 || next.isAtEdge);
    if (changes) {
        for (int i = 0; i < m_openParts.size(); ++i)
            endElement();
        endColumn();
    }
    if (isInNewLine)
        OdtTextWalker::handleLineBreak(VyXmlElement());
    if (changes) {
        startColumn();
        // From the outermost part to the innermost, as they were opened at first.
        for (const VyXmlElement &part : qAsConst(m_openParts))
            startPart(part);
    }
}

void OdtHtmlConverter::handleTab(const VyXmlElement &)
{
    // The leader fills the column that is being left, so it has to be written before m_column
    // moves on.
    writeLeader(m_columns.value(m_column));
    if (m_options.keepNeighbours) { // text views know no columns, but tabs
        const HtmlElement tab(writer(), "span");
        // pre-wrap keeps the tab from being folded into a space, and the size 0 keeps it from
        // taking room besides the columns.
        writer().addAttribute("style", "white-space: pre-wrap; tab-size: 0");
        writer().addTextNode("\t");
    } else {
        writer().addTextNode(" "); // parts words where nobody sees the columns
    }
    goToNextColumn(false);
}

void OdtHtmlConverter::handleLineBreak(const VyXmlElement &)
{
    goToNextColumn(true);
}

void OdtHtmlConverter::handleHeading(const VyXmlElement &element)
{
    // A missing level counts as 1. "0" and text that is no number become 1 as well, and "9"
    // becomes 6, so headingNames is read within its bounds.
    const int level = qBound(1, element.attributeNS(VyXmlNS::text, "outline-level", "1").toInt(), int(std::size(headingNames)));
    writeFloating(AboveText);
    writeHeading(element, level);
    writeFloating(BelowText);
}

void OdtHtmlConverter::writeHeading(const VyXmlElement &element, int level)
{
    const HtmlElement output(writer(), headingNames[level - 1]);
    addParagraphClass(element);
    // Headings below level 1 are gathered for finishPage, which hands them over with the page.
    // Those of level 1 are left out here, as a chapter gets its title as the label of its page.
    // The ids h1, h2 and so on count through the whole book.
    const QString title = m_options.splitChapters && level > 1 ? titleText(element) : QString();
    if (!title.isEmpty()) {
        m_headings.push_back({level, title, 'h' + QString::number(++m_headingCount)});
        writer().addAttribute("id", m_headings.back().id);
    }
    // namesOf has to be called for each heading in the order of the first pass, linked or not,
    // since it works on the running state in m_headingNames. The file is compared because the same
    // name may have its target on another page.
    for (const QString &name : namesOf(element, m_headingNames)) {
        if (m_linkedNames.contains(name) && m_linkTargets[name].fileName == m_pageId + m_collector.nameSuffix())
            writeAnchor(name);
    }
    writeText(element);
}

QStringList OdtHtmlConverter::backgroundOf(const VyXmlElement &image)
{
    const StoredPicture picture = m_pictures.store({image}, QSize(), PictureLook());
    // The number 0 means that no picture was stored, so the section gets no background.
    if (picture.number == 0)
        return {};
    QStringList look("background-image: url(" + pathTo(picture.fileName) + ')');
    // Plain repeating is what CSS does by itself, so it adds nothing.
    const QString repeat = image.attributeNS(VyXmlNS::style, "repeat", "repeat");
    if (repeat == "stretch")
        look.append("background-size: 100% 100%");
    else if (repeat == "no-repeat")
        look.append("background-repeat: no-repeat");
    return look;
}

void OdtHtmlConverter::handleSection(const VyXmlElement &element)
{
    const HtmlElement output(writer(), "div");
    addId(element);
    const StyleInfo *style = m_styles.find(element.attributeNS(VyXmlNS::text, "style-name"));
    const StyleInfo *around = m_styles.find(element.parentElement().attributeNS(VyXmlNS::text, "style-name"));
    addClass(element.attributeNS(VyXmlNS::text, "style-name"));
    QStringList look;
    // Nested divs add up their margins in CSS, so the inner one gets the difference: 50pt inside a
    // section with 20pt becomes 30pt. Where the outer margin is 0, the value in the class already
    // fits.
    if (style && around) { // its margins are those to the edges of the page
        for (const char *side : {"margin-left", "margin-right"}) {
            const double aroundIt = VyUnit::parseValue(around->properties.value(side));
            if (aroundIt != 0)
                look.append(QString("%1: %2pt").arg(side).arg(qRound(VyUnit::parseValue(style->properties.value(side)) - aroundIt)));
        }
    }
    if (style && !style->backgroundImage.isNull())
        look += backgroundOf(style->backgroundImage);
    if (!look.isEmpty())
        writer().addAttribute("style", look.join("; "));
    handleInside(element);
}

void OdtHtmlConverter::handleSpan(const VyXmlElement &element)
{
    writePart(element);
}

void OdtHtmlConverter::handleLink(const VyXmlElement &element)
{
    const bool isReference = !element.is(VyXmlNS::text, "a") && !element.is(VyXmlNS::draw, "a");
    // A reference to nowhere leaves just its text. A real link keeps its element even without an
    // address. While m_inLink is set, anchors and citations inside become spans.
    if (m_inLink || (isReference && resolved(linkOf(element)).isEmpty())) { // no link can hold another
        handleInside(element);
        return;
    }
    m_inLink = true;
    writePart(element);
    m_inLink = false;
}

// m_openParts lists the parts that are open right now, which goToNextColumn closes and opens
// again. However often that happens in between, one element is open at the end for endElement to
// close.
void OdtHtmlConverter::writePart(const VyXmlElement &part)
{
    startPart(part);
    m_openParts.append(part);
    handleInside(part);
    m_openParts.removeLast();
    endElement();
}

// Runs again for the same part in each new column, so it writes nothing that has to be unique,
// such as an id.
void OdtHtmlConverter::startPart(const VyXmlElement &part)
{
    if (part.is(VyXmlNS::text, "span")) {
        writer().startElement("span");
        addTextClass(part);
        return;
    }
    writer().startElement("a");
    const QString href = resolved(linkOf(part));
    if (!href.isEmpty())
        writer().addAttribute("href", href);
}

void OdtHtmlConverter::handleBookmark(const VyXmlElement &element)
{
    const QString name = linkedName(element);
    // Bookmarks get their anchor whether a link leads to them or not; other places need a link.
    if (element.localName().startsWith("bookmark") || m_linkedNames.contains(name))
        writeAnchor(name);
}

/// For elements that can bear their name themselves.
void OdtHtmlConverter::addId(const VyXmlElement &place)
{
    const QString name = linkedName(place);
    const QString id = m_linkTargets.value(name).id;
    // The same place can be written twice, for example in a repeated table row, but the id may
    // stand on the page once.
    if (id.isEmpty() || !m_linkedNames.contains(name) || m_anchors.contains(id))
        return;
    m_anchors.insert(id);
    writer().addAttribute("id", id);
}

void OdtHtmlConverter::writeAnchor(const QString &name)
{
    const QString id = m_linkTargets.value(name).id;
    // Names of one heading share an id, so the second of them ends here.
    if (id.isEmpty() || m_anchors.contains(id))
        return;
    m_anchors.insert(id);
    const HtmlElement anchor(writer(), m_inLink ? "span" : "a");
    writer().addAttribute("id", id);
}

// Notes the page of the citation first: startNote needs it for the way back, and a footnote stands
// on that same page. Inside a link the citation becomes a span without an address, but it keeps
// its id, so the note can still lead back to it.
void OdtHtmlConverter::cite(Note &note)
{
    note.citedIn = m_pageId + m_collector.nameSuffix();
    const HtmlElement raised(writer(), "sup");
    const HtmlElement link(writer(), m_inLink ? "span" : "a");
    if (!m_inLink)
        writer().addAttribute("href", linkTo(note.isAtEnd ? endnotesFile() : note.citedIn, note.id + 'n'));
    writer().addAttribute("id", note.id + 't');
    writer().addTextNode(note.citation);
}

void OdtHtmlConverter::handleTable(const VyXmlElement &element)
{
    QVector<VyXmlElement> headRows;
    QVector<VyXmlElement> rows;
    collectRows(element, headRows, rows);
    if (headRows.isEmpty() && rows.isEmpty())
        return;

    const HtmlElement table(writer(), "table");
    addId(element);
    addClass(element.attributeNS(VyXmlNS::table, "style-name"));
    writer().addAttribute("style", "border-collapse: collapse");
    writeColumnWidths(element);
    // With one kind of rows there is nothing to tell apart, so they go straight into the table;
    // one of the two calls then has nothing to write.
    if (headRows.isEmpty() || rows.isEmpty()) {
        writeRows(headRows, "th");
        writeRows(rows, "td");
    } else {
        {
            const HtmlElement head(writer(), "thead");
            writeRows(headRows, "th");
        }
        const HtmlElement body(writer(), "tbody");
        writeRows(rows, "td");
    }
}

/// Columns keep their shares of the width, whatever they hold.
void OdtHtmlConverter::writeColumnWidths(const VyXmlElement &table)
{
    const QVector<double> shares = columnShares(table);
    if (shares.isEmpty())
        return;
    const HtmlElement group(writer(), "colgroup");
    for (const double share : shares) {
        writer().startElement("col");
        // Three digits are enough: a share of 33.3333 becomes "width: 33.3%".
        writer().addAttribute("style", "width: " + QString::number(share, 'g', 3) + '%');
        writer().endElement();
    }
}

void OdtHtmlConverter::writeRows(const QVector<VyXmlElement> &rows, const char *cellName)
{
    for (const VyXmlElement &row : rows) {
        // A row that the document stores once with a count is written out that many times, as HTML
        // can't repeat rows. writeRow does the same for cells.
        for (int i = copies(row, "number-rows-repeated"); i > 0; --i)
            writeRow(row, cellName);
    }
}

void OdtHtmlConverter::writeRow(const VyXmlElement &row, const char *cellName)
{
    const HtmlElement outputRow(writer(), "tr");
    const QString rowStyle = row.attributeNS(VyXmlNS::table, "style-name");
    // The class is given just to rows whose style sets a colour or a height.
    if (const StyleInfo *style = m_styles.find(rowStyle); style && (style->properties.contains("background-color") || style->properties.contains("height")))
        addClass(rowStyle);
    const QVector<VyXmlElement> cells = cellsOf(row);
    for (const VyXmlElement &cell : cells) {
        for (int i = copies(cell, "number-columns-repeated"); i > 0; --i)
            writeCell(cell, cellName);
    }
    if (cells.isEmpty()) { // cells from above cover it all, but a row without cells is no row
        const HtmlElement placeholder(writer(), "td");
        writer().addAttribute("style", "display: none");
    }
}

void OdtHtmlConverter::writeCell(const VyXmlElement &cell, const char *name)
{
    const HtmlElement output(writer(), name);
    addClass(cell.attributeNS(VyXmlNS::table, "style-name"));
    addSpans(cell);
    handleInside(cell);
}

// False means that no picture came of the shapes and nothing has been written. A drawing over
// cells gets a div without height, so the table isn't pushed down.
bool OdtHtmlConverter::handleDrawing(const QVector<VyXmlElement> &shapes)
{
    QSize size;
    const StoredPicture picture = m_pictures.storeDrawing(shapes, size);
    if (picture.number == 0)
        return false;
    const bool takesRoom = !liesOverCells(shapes.first());
    const HtmlElement output(writer(), "div");
    if (!takesRoom)
        writer().addAttribute("style", "height: 0");
    writer().startElement("img");
    writer().addAttribute("src", pathTo(picture.fileName));
    // The margins move the drawing to its place and cancel its width. At 10, 20 with a width of
    // 100 they are "20px -110px 0 10px": 10 on the left plus 100 of picture minus 110 on the right
    // leaves 0.
    writer().addAttribute("style", takesRoom ? QStringLiteral("max-width: 100%") : QString("margin: %1px -%2px 0 %3px").arg(picture.topLeft.y()).arg(picture.topLeft.x() + size.width()).arg(picture.topLeft.x()));
    writer().addAttribute("width", size.width());
    writer().addAttribute("alt", textOf(shapes));
    writer().endElement();
    return true;
}

// Leaves its div open for the content. The box is either the text box in a frame, whose parent
// then has the style and size, or a shape that has them itself.
void OdtHtmlConverter::startBox(const VyXmlElement &box)
{
    const bool isFrame = box.is(VyXmlNS::draw, "text-box");
    const VyXmlElement frame = isFrame ? box.parentElement() : box;
    const StyleInfo *look = m_styles.find(frame.attributeNS(VyXmlNS::draw, "style-name"));
    QStringList style;
    const bool isFloating = isFrame && (placeOf(frame) == AtLeft || placeOf(frame) == AtRight); // in a box as wide as it
    if (const int width = pixelSize(frame).width(); width > 0 && !isFloating)
        style.append("max-width: 100%; width: " + QString::number(width) + "px");
    // Auto margins take up the free room: on both sides they centre the box, on the left alone
    // they push it to the right.
    if (placeOf(frame) == Alone && sideOf(frame) != "left")
        style.append(sideOf(frame) == "center" ? "margin: 0 auto" : "margin: 0 0 0 auto");
    if (!isFrame && look && !look->outline.isEmpty())
        style.append(look->outline + "; padding: 3pt");
    writer().startElement("div");
    if (isFrame)
        addClass(frame.attributeNS(VyXmlNS::draw, "style-name"));
    if (!style.isEmpty())
        writer().addAttribute("style", style.join("; "));
}

// True means that a div was opened and has to be closed. A picture that doesn't stand alone gets
// none, because handlePicture lets the image itself float.
bool OdtHtmlConverter::startPlace(const VyXmlElement &frame)
{
    const Place place = placeOf(frame);
    if (place != Alone && !isTextBox(frame))
        return false;
    QString style = place == Alone ? "text-align: " + sideOf(frame) : floatTo(place == AtLeft);
    if (const int width = pixelSize(frame).width(); width > 0 && place != Alone)
        style += "; max-width: 100%; width: " + QString::number(width) + "px";
    writer().startElement("div");
    writer().addAttribute("style", style);
    return true;
}

void OdtHtmlConverter::handlePicture(const VyXmlElement &frame, const QVector<VyXmlElement> &images)
{
    const QSize size = pixelSize(frame);
    const StoredPicture picture = m_pictures.store(images, size, lookOf(frame));
    if (picture.number == 0)
        return;
    writer().startElement("img");
    addClass(frame.attributeNS(VyXmlNS::draw, "style-name"));
    writer().addAttribute("src", pathTo(picture.fileName));
    QStringList style;
    if (!size.isEmpty()) // the picture itself may have many more pixels than room; some readers measure its class' height by the line, which flattens it
        style.append("width: " + QString::number(size.width()) + "px; max-height: none");
    const Place place = placeOf(frame);
    if (place == AtLeft || place == AtRight)
        style.append(floatTo(place == AtLeft));
    if (!style.isEmpty())
        writer().addAttribute("style", style.join("; "));
    if (!size.isEmpty()) // for those who don't read the style
        writer().addAttribute("width", size.width());
    // The title is the first choice for the words, then the description, then what the stored
    // picture brings along.
    QString words = VyXml::namedItemNS(frame, VyXmlNS::svg, "title").text().simplified();
    if (words.isEmpty())
        words = VyXml::namedItemNS(frame, VyXmlNS::svg, "desc").text().simplified();
    writer().addAttribute("alt", words.isEmpty() ? picture.words : words);
    writer().endElement();
}

void OdtHtmlConverter::startList(const ListStart &list)
{
    constexpr double indent = 2.5; // that browsers give each level
    const QString &numbers = list.level.numbers;
    writer().startElement(numbers.isEmpty() ? "ul" : "ol");
    addClass(list.styleName);
    QStringList style;
    // Lists that aren't counted by the browser show no sign of their own, or it would stand beside
    // a label written as text. "decimal" is what an ol shows anyway, so it is left out.
    const QString sign = list.isCounted ? numbers + list.level.bullet : QStringLiteral("none");
    if (!sign.isEmpty() && sign != "decimal")
        style.append("list-style-type: " + sign);
    // Levels left out in the document have no element here, so their indent is made up for: two
    // skipped levels give 5em, on the side where the lines begin.
    if (list.skipped > 0)
        style.append((list.isRightToLeft ? "margin-right: " : "margin-left: ") + QString::number(list.skipped * indent) + "em");
    if (list.isRightToLeft)
        style.append("direction: rtl");
    if (!style.isEmpty())
        writer().addAttribute("style", style.join("; "));
}

/// Books know no lists that start at another number than 1, nor numbers like 2.1.
bool OdtHtmlConverter::areCounted(const ListLevel &level, uint first) const
{
    // A list that starts at 3 fails by its first number, whatever its level looks like.
    return first == 1 && hasPlainNumbers(level);
}
