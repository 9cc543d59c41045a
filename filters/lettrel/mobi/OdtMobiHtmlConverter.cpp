// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdtMobiHtmlConverter.h"

#include <BookStyles.h>
#include <OdfParser.h>
#include <QScopedValueRollback>
#include <VyUnit.h>
#include <numeric>
#include <VyXml.h>
#include <VyXmlNS.h>
#include <utility>

/// The elements that give a text its look, open as long as this object lives.
class OdtMobiHtmlConverter::Formatting
{
public:
    // Turns the parsed text into the HTML of a MOBI book. OdtTextWalker supplies the walk, and the
    // handlers here write to one writer as the elements come. Attributes must be written before
    // any content, because content ends the start tag. Some state passes between handlers: the
    // space below the last block, the columns of the current block, the colour of the cell around
    // and whether a link is open. Links and anchors are noted as byte positions on the way, and
    // the links are put in once the whole text is written.
    Formatting(VyXmlWriter &writer, const StyleInfo *style)
        : m_writer(writer)
    {
        if (!style)
            return;
        // A background of the text itself wins over that of the style, and "transparent" counts as
        // none.
        const QString fill = style->textBackground.isEmpty() ? style->properties.value("background-color") : style->textBackground;
        const QString background = fill == "transparent" ? QString() : fill;
        const QString color = style->properties.value("color");
        const QString position = style->properties.value("vertical-align");
        const QString line = style->properties.value("text-decoration");
        if (line.contains("underline"))
            start("u");
        if (line.contains("line-through"))
            start("strike");
        if (style->properties.value("font-style") == "italic")
            start("i");
        if (style->properties.value("font-weight") == "bold")
            start("b");
        if (position == "super" || position == "sub")
            start(position == "super" ? "sup" : "sub");
        if (!background.isEmpty())
            start("span", "bgcolor", background);
        // Text on a background gets black if it names no colour, so that it doesn't take one from
        // the elements around it.
        if (!color.isEmpty() || !background.isEmpty())
            start("font", "color", color.isEmpty() ? QStringLiteral("#000") : color);
    }
    ~Formatting()
    {
        // This ends whatever is innermost, so elements started during the life of this object must
        // be ended before it goes. The empty text ends the start tag if nothing was written
        // inside.
        for (int i = 0; i < m_open; ++i) {
            m_writer.addTextNode("");
            m_writer.endElement();
        }
    }
    // A copy would end the same elements a second time.
    Formatting(const Formatting &) = delete;
    Formatting &operator=(const Formatting &) = delete;

private:
    void start(const char *name, const char *attribute = nullptr, const QString &value = QString())
    {
        m_writer.startElement(name);
        if (attribute)
            m_writer.addAttribute(attribute, value);
        ++m_open;
    }

    VyXmlWriter &m_writer;
    int m_open = 0;
};

namespace
{
/// Text begins where its letters do, if nothing says otherwise.
QString alignment(const BookStyles &styles, const StyleInfo &style)
{
    return style.properties.value("text-align", styles.isRightToLeft(&style) ? "right" : "left");
}
}

VyFilter::ConversionStatus OdtMobiHtmlConverter::convertContent(OdfParser &document, PictureCollector &pictures,
                                                                QByteArray &html)
{
    VyXmlElement text;
    BookStyles styles;
    const VyFilter::ConversionStatus status = document.parseText(text, styles);
    // On failure html stays as it was. The converter is given styles and pictures by reference and
    // is gone after this statement.
    if (status == VyFilter::StatusOk)
        html = OdtMobiHtmlConverter(styles, pictures).convertBody(text);
    return status;
}

OdtMobiHtmlConverter::OdtMobiHtmlConverter(const BookStyles &styles, PictureCollector &pictures)
    : OdtTextWalker(styles)
    , m_pictures(pictures)
    , m_writer(&m_html)
{
}

QByteArray OdtMobiHtmlConverter::convertBody(const VyXmlElement &body)
{
    {
        const HtmlElement html(m_writer, "html");
        {
            const HtmlElement head(m_writer, "head");
            const HtmlElement guide(m_writer, "guide");
        }
        const HtmlElement output(m_writer, "body");
        for (VyXmlElement element = body.firstChildElement(); !element.isNull(); element = element.nextSiblingElement()) {
            if (element.is(VyXmlNS::text, "p") || element.is(VyXmlNS::text, "h") || element.is(VyXmlNS::text, "list")
                || element.is(VyXmlNS::text, "section") || element.is(VyXmlNS::table, "table")) {
                handleElement(element);
            } else if (element.hasChildNodes() && !isHidden(element)) {
                const HtmlElement wrapper(m_writer, "div");
                handleElement(element);
            }
        }
        // Footnotes are written and cleared before the end notes, so that the list then holds only
        // what the end notes add, and no footnote appears twice.
        if (!m_footnotes.isEmpty()) {
            writeEmpty("mbp:pagebreak");
            writeNotes(m_footnotes);
            m_footnotes.clear();
        }
        if (!m_endnotes.isEmpty()) {
            writeEmpty("mbp:pagebreak");
            {
                const HtmlElement heading(m_writer, "h1");
                m_writer.addTextNode("End Notes");
                writeEmpty("br");
            }
            writeNotes(m_endnotes);
        }
        if (!m_footnotes.isEmpty()) // those in end notes
            writeNotes(m_footnotes);
        writeEmpty("mbp:pagebreak");
        writeEmpty("mbp:pagebreak");
    }
    // All elements have been ended by the block above, so the text is complete. Any change to it
    // before this call would shift the noted positions.
    return m_links.insertInto(m_html.data());
}

/// No bookmark is called like that.
static QString anchorOf(const QString &noteId)
{
    // Notes and bookmarks share one table of anchors. The sign keeps them apart: a note with the
    // id ftn1 becomes |ftn1, and a bookmark ftn1 stays as it is.
    return '|' + noteId;
}

void OdtMobiHtmlConverter::startNote(const Note &note)
{
    // The target of the link that cite() wrote. The note may follow long after its citation, as
    // links are resolved at the very end.
    addAnchor(anchorOf(note.id));
}

void OdtMobiHtmlConverter::writeEmpty(const char *name)
{
    m_writer.startElement(name);
    m_writer.endElement();
}

/// In the text so far.
int OdtMobiHtmlConverter::position()
{
    // Counted in bytes, not letters, because filepos names a byte.
    return int(m_writer.device()->pos());
}

// Call it before an element is started or after its last attribute: it ends an open start tag, and
// no attribute can follow then. That is why sections and tables note their bookmark before they
// open.
void OdtMobiHtmlConverter::addAnchor(const QString &anchor)
{
    m_writer.addTextNode(""); // ends the start tag, so that nobody jumps into it
    m_links.addAnchor(position(), anchor);
}

// The look of the block is split in two. What holds for all of it is opened once around the
// content. What some span sets for itself is left to writeParts(), which opens it around each part
// that doesn't. In a bold paragraph with one span of normal weight, the bold goes around every
// other part.
void OdtMobiHtmlConverter::writeBlock(const char *name, const VyXmlElement &element)
{
    const StyleInfo *style = m_styles.find(element.attributeNS(VyXmlNS::text, "style-name"));
    const HtmlElement block(m_writer, name);
    // Space and alignment are attributes of the block, so they come before Formatting opens
    // elements inside it.
    addSpace(style, jointsOf(element));
    if (style)
        m_writer.addAttribute("align", alignment(m_styles, *style));
    StyleInfo look = style ? *style : StyleInfo();
    StyleInfo ofParts; // what some part has otherwise: nothing could switch it off that is open around it
    for (const char *property : {"text-decoration", "font-style", "font-weight"}) {
        if (look.properties.contains(property) && hasPartWith(element, property))
            ofParts.properties.insert(property, look.properties.take(property));
    }
    // The colour of the cell reaches the text only here, and a colour of the paragraph's own wins
    // over it.
    if (!m_cellColor.isEmpty() && !look.properties.contains("color"))
        look.properties.insert("color", m_cellColor);
    const Formatting formatting(m_writer, &look);
    // Tabs take their columns from this list one after another, so the count starts anew with each
    // block.
    m_columns = textColumns(element, m_styles);
    m_column = 0;
    if (ofParts.properties.isEmpty())
        handleInside(element);
    else
        writeParts(element, ofParts);
    m_columns.clear();
}

bool OdtMobiHtmlConverter::hasPartWith(const VyXmlElement &block, const QString &property) const
{
    for (VyXmlElement part = block.firstChildElement(); !part.isNull(); part = part.nextSiblingElement()) {
        const StyleInfo *style = m_styles.find(part.attributeNS(VyXmlNS::text, "style-name"));
        // It matters only that the span names the property, not the value: a bold span in a bold
        // block splits the look too. Spans without content don't count.
        if (part.is(VyXmlNS::text, "span") && style && style->properties.contains(property) && hasContent(part))
            return true;
    }
    return false;
}

/// Each has what it doesn't say itself.
void OdtMobiHtmlConverter::writeParts(const VyXmlElement &block, const StyleInfo &ofParts)
{
    // Written before the first part, so the label gets nothing of the look in ofParts.
    writeWaitingLabel();
    for (VyXmlNode node = block.firstChild(); !node.isNull(); node = node.nextSibling()) {
        StyleInfo look = ofParts;
        const VyXmlElement part = node.toElement();
        // Bare text is no element and has no style, so it keeps all of ofParts.
        const StyleInfo *own = part.isNull() ? nullptr : m_styles.find(part.attributeNS(VyXmlNS::text, "style-name"));
        // Walks ofParts but removes from look, a copy, so the iterator stays valid.
        for (auto property = ofParts.properties.cbegin(); own && property != ofParts.properties.cend(); ++property) {
            if (own->properties.contains(property.key()))
                look.properties.remove(property.key());
        }
        // Ends with each turn of the loop, so the look of one part never reaches the next.
        const Formatting formatting(m_writer, &look);
        handleNode(node);
    }
}

/// Above the paragraph, and before its first line, which these readers indent if nobody says otherwise.
void OdtMobiHtmlConverter::addSpace(const StyleInfo *style, const Joints &joints)
{
    // Negative lengths count as 0, so a hanging indent gives a width of 0pt.
    const auto length = [style](const char *property) {
        return style ? qMax(0, qRound(VyUnit::parseValue(style->properties.value(property)))) : 0;
    };
    // Adjoining margins overlap and don't add up: with 12 below the last block and 6 above this
    // one, the height is 12pt. The exchange also keeps this block's own space below for the next
    // call. Sides that the joints mark as joined count as 0.
    const int above = qMax(std::exchange(m_spaceBelow, joints.below ? 0 : length("margin-bottom")), joints.above ? 0 : length("margin-top"));
    m_writer.addAttribute("height", QString::number(above) + "pt");
    m_writer.addAttribute("width", QString::number(length("text-indent")) + "pt");
}

/// In steps of these readers, which know no margins. Lists and cells have places of their own.
int OdtMobiHtmlConverter::indentOf(const VyXmlElement &paragraph) const
{
    constexpr double step = 28; // a centimetre
    constexpr int mostSteps = 3; // screens are small
    const StyleInfo *style = m_styles.find(paragraph.attributeNS(VyXmlNS::text, "style-name"));
    const VyXmlElement around = paragraph.parentElement();
    if (!style || !hasContent(paragraph) || !(around.is(VyXmlNS::office, "text") || around.is(VyXmlNS::text, "section")))
        return 0;
    const auto length = [style](const char *property) { return VyUnit::parseValue(style->properties.value(property)); };
    const char *start = m_styles.isRightToLeft(style) ? "margin-right" : "margin-left";
    // A hanging first line sets the place, while a first line that is moved in doesn't count. A
    // margin of 56 with an indent of -28 gives one step, and a margin of 200 gives seven, cut to
    // three.
    return qBound(0, qRound((length(start) + qMin(0.0, length("text-indent"))) / step), mostSteps);
}

void OdtMobiHtmlConverter::handleParagraph(const VyXmlElement &element)
{
    // Frames above and beside the text both go before it, and outside the quotes, so that they
    // aren't indented with the paragraph.
    writeFloating(AboveText);
    writeFloating(BesideText);
    const int depth = indentOf(element);
    for (int i = 0; i < depth; ++i)
        m_writer.startElement("blockquote");
    writeBlock("p", element);
    for (int i = 0; i < depth; ++i)
        m_writer.endElement();
    writeFloating(BelowText);
}

void OdtMobiHtmlConverter::handleHeading(const VyXmlElement &element)
{
    constexpr const char *names[] = {"h1", "h2", "h3", "h4", "h5", "h6"};
    // The anchors stand before the floating frames, so a jump to the heading shows these too.
    for (const QString &name : namesOf(element, m_headingNames))
        addAnchor(name);
    const int level = element.attributeNS(VyXmlNS::text, "outline-level", "1").toInt();
    writeFloating(AboveText);
    writeFloating(BesideText);
    // Level 9 becomes h6. A level that is no number reads as 0 and becomes h1.
    writeBlock(names[qBound(1, level, int(std::size(names))) - 1], element);
    writeFloating(BelowText);
}

void OdtMobiHtmlConverter::handleSpan(const VyXmlElement &element)
{
    const Formatting formatting(m_writer, m_styles.find(element.attributeNS(VyXmlNS::text, "style-name")));
    handleInside(element);
}

void OdtMobiHtmlConverter::handleSection(const VyXmlElement &element)
{
    handleBookmark(element);
    const HtmlElement output(m_writer, "div");
    addBackground(m_styles.find(element.attributeNS(VyXmlNS::text, "style-name")));
    handleInside(element);
}

void OdtMobiHtmlConverter::handleTab(const VyXmlElement &)
{
    // Past the last column value() gives an empty one, and the tab still writes one sign. Ten
    // blanks become ten dots for a dotted leader, five underscores for other leaders and ten
    // blanks that don't collapse for none.
    const TextColumn column = m_columns.value(m_column++);
    const QChar sign = column.leader.isEmpty() ? QChar(QChar::Nbsp) : (column.leader == "dotted" ? QChar('.') : QChar('_'));
    m_writer.addTextNode(QString(qMax(1, column.blanks / (sign == '_' ? 2 : 1)), sign)); // which is as wide as two
}

void OdtMobiHtmlConverter::handleLineBreak(const VyXmlElement &element)
{
    // A break moves on in m_columns as a tab does, so that the next tab reads the entry behind it.
    ++m_column;
    OdtTextWalker::handleLineBreak(element);
}

void OdtMobiHtmlConverter::handleLink(const VyXmlElement &element)
{
    if (m_inLink) { // no link can hold another
        handleInside(element);
        return;
    }
    // Set back on leaving, so that the next link is written as one again.
    const QScopedValueRollback<bool> inLink(m_inLink, true);
    const HtmlElement link(m_writer, "a");
    const QString href = linkOf(element);
    const QString address = webAddress(href);
    // The position must be taken while the start tag is open and has no attribute yet, since
    // insertInto() puts filepos right there. A target that is neither a name inside the text nor a
    // web address leaves an element without attributes around the content.
    if (href.startsWith('#'))
        m_links.addLink(position(), linkedNames(href));
    else if (!address.isEmpty())
        m_writer.addAttribute("href", address);
    handleInside(element);
}

void OdtMobiHtmlConverter::handleBookmark(const VyXmlElement &element)
{
    if (const QString name = linkedName(element); !name.isEmpty())
        addAnchor(name);
}

void OdtMobiHtmlConverter::cite(Note &note)
{
    const HtmlElement raised(m_writer, "sup");
    // Inside a link the citation stays plain raised text, because links can't be nested.
    if (m_inLink) {
        m_writer.addTextNode(note.citation);
        return;
    }
    const HtmlElement link(m_writer, "a");
    // Must come before the citation, which ends the start tag.
    m_links.addLink(position(), {anchorOf(note.id)});
    m_writer.addTextNode(note.citation);
}

void OdtMobiHtmlConverter::handleTable(const VyXmlElement &element)
{
    QVector<VyXmlElement> headRows;
    QVector<VyXmlElement> rows;
    collectRows(element, headRows, rows);

    handleBookmark(element);
    const HtmlElement table(m_writer, "table");
    const StyleInfo *style = m_styles.find(element.attributeNS(VyXmlNS::table, "style-name"));
    const double width = style ? VyUnit::parseValue(style->properties.value("width")) : 0;
    m_writer.addAttribute("border", "1");
    // A share of the text width in percent: 240 of 480 gives 50%. Wider tables are cut to 100%,
    // very narrow ones get 1%, and those without a width take it all.
    m_writer.addAttribute("width", QString::number(width > 0 ? qBound(1, qRound(100 * width / m_styles.textWidth()), 100) : 100) + '%');
    addBackground(style);
    QVector<double> shares = columnShares(element);
    for (const VyXmlElement &row : headRows + rows) {
        // The exchange empties shares at the first call, so even copies of a repeated first row
        // get no widths.
        for (int i = copies(row, "number-rows-repeated"); i > 0; --i)
            writeRow(row, std::exchange(shares, {})); // the first row is enough
    }
}

void OdtMobiHtmlConverter::writeRow(const VyXmlElement &row, const QVector<double> &shares)
{
    const HtmlElement outputRow(m_writer, "tr");
    const StyleInfo *style = m_styles.find(row.attributeNS(VyXmlNS::table, "style-name"));
    // From points to pixels: 36 becomes 48.
    if (const double height = style ? VyUnit::parseValue(style->properties.value("height")) : 0; height > 0)
        m_writer.addAttribute("height", qRound(height * 96 / 72));
    addBackground(style);
    int column = 0;
    for (const VyXmlElement &cell : cellsOf(row)) {
        // The span is cut to the columns that are left, so a huge number can't carry the sum away.
        // With shares of 20, 30 and 50, a cell that spans two from the second column gets 80. Rows
        // without shares count one column a cell and get a sum of 0, so no width is written.
        const int spanned = qBound(1, cell.attributeNS(VyXmlNS::table, "number-columns-spanned", "1").toInt(), qMax(1, shares.size() - column));
        for (int i = copies(cell, "number-columns-repeated"); i > 0; --i) {
            const QVector<double> own = shares.mid(column, spanned);
            writeCell(cell, std::accumulate(own.begin(), own.end(), 0.0));
            column += spanned;
        }
    }
}

void OdtMobiHtmlConverter::writeCell(const VyXmlElement &cell, double share)
{
    const StyleInfo *style = m_styles.find(cell.attributeNS(VyXmlNS::table, "style-name"));
    const HtmlElement output(m_writer, "td");
    if (share > 0)
        m_writer.addAttribute("width", QString::number(qRound(share)) + '%');
    addSpans(cell);
    addBackground(style);
    // Space left by a paragraph before the cell must not push its first line down, and the reset
    // at the end keeps the cell's own from the text behind.
    m_spaceBelow = 0;
    // Kept for tables inside cells: an inner cell without a colour uses the outer one, which is
    // back in force afterwards.
    const QString aroundColor = m_cellColor;
    if (style && style->properties.contains("color"))
        m_cellColor = style->properties["color"];
    handleInside(cell);
    m_cellColor = aroundColor;
    m_spaceBelow = 0;
}

void OdtMobiHtmlConverter::addBackground(const StyleInfo *style)
{
    const QString color = style ? style->properties.value("background-color") : QString();
    if (!color.isEmpty() && color != "transparent")
        m_writer.addAttribute("bgcolor", color);
}

/// These readers let no text flow around a picture.
bool OdtMobiHtmlConverter::startPlace(const VyXmlElement &frame)
{
    // A text box gets no paragraph around it. In the other case true says that a paragraph was
    // opened, which is still open on return.
    if (isTextBox(frame))
        return false;
    const Place place = placeOf(frame);
    m_writer.startElement("p");
    // As in addSpace(), width is the indent of the first line, which would move the picture.
    m_writer.addAttribute("width", "0pt");
    m_writer.addAttribute("align", place == AtRight ? QStringLiteral("right") : (place == AtLeft ? QStringLiteral("left") : sideOf(frame)));
    return true;
}

void OdtMobiHtmlConverter::handlePicture(const VyXmlElement &frame, const QVector<VyXmlElement> &images)
{
    const QSize size = pixelSize(frame);
    const StoredPicture picture = m_pictures.store(images, size, lookOf(frame));
    // Number 0 means that no picture was stored, and nothing is written then.
    if (picture.number > 0)
        writePicture(picture, size);
}

bool OdtMobiHtmlConverter::handleDrawing(const QVector<VyXmlElement> &shapes)
{
    QSize size;
    const StoredPicture picture = m_pictures.storeDrawing(shapes, size);
    // Nothing has been written up to here, so the caller can still treat the shapes in another
    // way.
    if (picture.number == 0)
        return false;
    const HtmlElement output(m_writer, "div");
    writePicture(picture, size);
    return true;
}

void OdtMobiHtmlConverter::writePicture(const StoredPicture &picture, const QSize &size)
{
    m_writer.startElement("img");
    // Counts the pictures of the book from 1, beginning at the first picture record that the
    // header names.
    m_writer.addAttribute("recindex", picture.number);
    m_writer.addAttribute("align", "baseline");
    // Without a usable size both attributes are left out.
    if (!size.isEmpty()) {
        m_writer.addAttribute("height", size.height());
        m_writer.addAttribute("width", size.width());
    }
    m_writer.endElement();
}

void OdtMobiHtmlConverter::startList(const ListStart &list)
{
    const bool hasBullets = list.level.numbers.isEmpty();
    // The choice must agree with startItem(): li belongs in ul and ol, div in blockquote.
    m_writer.startElement(!list.isCounted ? "blockquote" : (hasBullets ? "ul" : "ol"));
    if (list.isCounted && !hasBullets && list.first != 1)
        m_writer.addAttribute("start", list.first);
}

void OdtMobiHtmlConverter::startItem(bool isCounted)
{
    m_writer.startElement(isCounted ? "li" : "div");
}

/// These readers know plain digits only.
bool OdtMobiHtmlConverter::areCounted(const ListLevel &level, uint) const
{
    // Letters and Roman numerals are refused here at any level, and so are decimal levels whose
    // numbers aren't plain.
    return level.numbers == "decimal" && hasPlainNumbers(level);
}
