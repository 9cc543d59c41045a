// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdtTextWalker.h"

#include "BookStyles.h"

#include <numeric>
#include <QUrl>
#include <SymbolFonts.h>
#include <VyUnit.h>
#include <VyXml.h>
#include <VyXmlNS.h>
#include <utility>

namespace
{
// Walks the XML of a text document and passes its content to handlers, which a derived class
// overrides to write markup. handleElement drops what is hidden or already written, finds a
// handler in a table, and falls back on handleInside, which walks the children. handleBlock sorts
// out the pictures and boxes of a paragraph first, because a block can't stand inside one: some
// are written before its text, others wait until it is closed. The label of a heading, list item
// or note waits in m_label for the next handleInside. Notes are gathered on the way, for
// writeNotes to write later.
const QChar noBreakSpace(0xA0);
constexpr double lineHeight = 14; // of usual text, in points

/// Roughly what it takes to write all of this.
qint64 sizeOf(const VyXmlElement &element)
{
    // An element counts as one even when it is empty, so the result is at least 1 and copies() can
    // divide by it. An element with the text "abc" and one empty child has the size 1 + 3 + 1 = 5.
    qint64 size = 1;
    for (VyXmlNode node = element.firstChild(); !node.isNull(); node = node.nextSibling()) {
        const VyXmlElement child = node.toElement();
        size += child.isNull() ? node.text().size() : sizeOf(child);
    }
    return size;
}
}

struct OdtTextWalker::HandlerOfElement {
    // A reference, so the namespace strings must live as long as the static table below.
    const QString &ns;
    const char *name; // null for all others of the namespace
    Handler handler; // null for elements whose content counts, but not they themselves
};

const OdtTextWalker::HandlerOfElement *OdtTextWalker::findHandler(const VyXmlElement &element)
{
    // The first match wins, so the nameless entry for shapes has to stay behind "frame", "a" and
    // "g", which it would otherwise take as well. Virtual handlers are still dispatched through
    // these pointers, so the overrides of a derived class are the ones that run.
    static const HandlerOfElement handlers[] = {
        {VyXmlNS::text, "span", &OdtTextWalker::handleAnySpan},
        {VyXmlNS::text, "p", &OdtTextWalker::handleAnyParagraph},
        {VyXmlNS::text, "h", &OdtTextWalker::handleAnyHeading},
        {VyXmlNS::text, "s", &OdtTextWalker::handleBlank},
        {VyXmlNS::text, "tab", &OdtTextWalker::handleTab},
        {VyXmlNS::text, "line-break", &OdtTextWalker::handleLineBreak},
        {VyXmlNS::text, "a", &OdtTextWalker::handleLink},
        {VyXmlNS::text, "bookmark", &OdtTextWalker::handleBookmark},
        {VyXmlNS::text, "bookmark-start", &OdtTextWalker::handleBookmark},
        {VyXmlNS::text, "bookmark-ref", &OdtTextWalker::handleLink},
        {VyXmlNS::text, "reference-mark", &OdtTextWalker::handleBookmark},
        {VyXmlNS::text, "reference-mark-start", &OdtTextWalker::handleBookmark},
        {VyXmlNS::text, "reference-ref", &OdtTextWalker::handleLink},
        {VyXmlNS::text, "sequence", &OdtTextWalker::handleNumber},
        {VyXmlNS::text, "sequence-ref", &OdtTextWalker::handleLink},
        {VyXmlNS::text, "note", &OdtTextWalker::handleNote},
        {VyXmlNS::text, "note-ref", &OdtTextWalker::handleLink},
        {VyXmlNS::text, "ruby-text", &OdtTextWalker::handleReading},
        {VyXmlNS::text, "list", &OdtTextWalker::handleList},
        {VyXmlNS::text, "section", &OdtTextWalker::handleSection},
        {VyXmlNS::table, "table", &OdtTextWalker::handleTable},
        {VyXmlNS::draw, "frame", &OdtTextWalker::handleFrame},
        {VyXmlNS::draw, "a", &OdtTextWalker::handleLink},
        {VyXmlNS::draw, "g", &OdtTextWalker::handleGroup},
        {VyXmlNS::draw, nullptr, &OdtTextWalker::handleShape},
    };
    for (const HandlerOfElement &candidate : handlers) {
        if (candidate.name ? element.is(candidate.ns, candidate.name) : element.namespaceURI() == candidate.ns)
            return &candidate;
    }
    // Not an error: handleElement then walks through the content of the element.
    return nullptr;
}

OdtTextWalker::OdtTextWalker(const BookStyles &styles)
    : m_styles(styles)
    , m_listNumbers(styles)
{
}

OdtTextWalker::~OdtTextWalker() = default;

void OdtTextWalker::endElement()
{
    writer().addTextNode(""); // browsers take a tag that closes itself for one that stays open
    writer().endElement();
}

void OdtTextWalker::startItem(bool)
{
    writer().startElement("li");
}

void OdtTextWalker::handleInside(const VyXmlElement &element)
{
    // Handlers open their own element before they come here, so the label lands inside the
    // paragraph or heading and not in front of it.
    writeWaitingLabel();
    for (VyXmlNode node = element.firstChild(); !node.isNull(); node = node.nextSibling())
        handleNode(node);
}

void OdtTextWalker::writeWaitingLabel()
{
    // Emptied before it is written, so that it appears once, however deep the elements inside are
    // nested.
    const Label label = std::exchange(m_label, Label());
    if (!label.text.isEmpty())
        label.isOfItem ? writeItemLabel(label.text) : writeLabel(label.text);
}

void OdtTextWalker::handleNode(const VyXmlNode &node)
{
    if (!node.isText())
        return handleElement(node.toElement());
    // Hidden words are replaced by nothing, but the walk goes on, because a style further inside
    // may make its own text visible again.
    QString text = m_isInvisible ? QString() : node.text();
    replaceSigns(text, m_font); // readers have no symbol fonts
    writer().addTextNode(text);
}

void OdtTextWalker::writeLabel(const QString &label)
{
    writer().addTextNode(label + ' ');
}

void OdtTextWalker::writeItemLabel(const QString &label)
{
    writeLabel(label);
}

void OdtTextWalker::handleLabelled(const QString &label, const VyXmlElement &element)
{
    // A label for a paragraph waits until that paragraph is open. Before anything else, such as a
    // list, or when the element is empty, no paragraph would take it up in time, so it is written
    // at once.
    const VyXmlElement first = element.firstChildElement();
    if (first.is(VyXmlNS::text, "p"))
        m_label = {label};
    else
        writeLabel(label);
    for (VyXmlElement child = first; !child.isNull(); child = child.nextSiblingElement())
        handleElement(child);
}

/// A box to be ticked, in forms of text documents.
static QString checkBox(const VyXmlElement &fieldMark)
{
    if (!fieldMark.attributeAnyNS("type").endsWith("FORMCHECKBOX"))
        return QString();
    bool isChecked = false;
    // One parameter that has both the name and the value is enough, wherever it stands. Without it
    // the box counts as empty.
    for (VyXmlElement parameter = fieldMark.firstChildElement(); !parameter.isNull(); parameter = parameter.nextSiblingElement())
        isChecked |= parameter.attributeAnyNS("name") == "Checkbox_Checked" && parameter.attributeAnyNS("value") == "true";
    return QChar(isChecked ? 0x2612 : 0x2610);
}

void OdtTextWalker::handleElement(const VyXmlElement &element)
{
    // Other field marks give an empty text here. In either case the element then takes the usual
    // way, so its content is kept.
    if (element.localName() == "fieldmark" && !m_isInvisible)
        writer().addTextNode(checkBox(element));
    // Floating pictures pass only while m_isFloating is set, as writeFloating does; those in
    // m_leading have been written in front of the paragraph. Without this test both would appear a
    // second time in the text.
    const bool isWritten = (!m_isFloating && m_floating.contains(element)) || m_leading.contains(element);
    if (isWritten)
        return;
    if (isHidden(element)) {
        if (element.is(VyXmlNS::text, "h"))
            m_listNumbers.countHeading(element); // as programs do: the next ones keep their numbers
        return;
    }
    const HandlerOfElement *known = findHandler(element);
    if (known && known->handler)
        (this->*known->handler)(element);
    else
        handleInside(element);
}

/// Text that its style hides stays out of the book, not only out of sight.
void OdtTextWalker::handleStyled(const VyXmlElement &element, Handler handler)
{
    // A style that says nothing of visibility or font leaves those around it in force. One that
    // does replaces them until its element ends, so a visible span in a hidden paragraph is shown.
    const bool aroundIsInvisible = m_isInvisible;
    const StyleInfo *style = m_styles.find(element.attributeNS(VyXmlNS::text, "style-name"));
    if (style && style->properties.contains("visibility"))
        m_isInvisible = style->properties["visibility"] == "hidden";
    const QString aroundFont = m_font;
    if (style && style->properties.contains("font-family"))
        m_font = QString(style->properties.value("font-family")).remove('"').remove('\'');
    (this->*handler)(element);
    m_isInvisible = aroundIsInvisible;
    m_font = aroundFont;
}

void OdtTextWalker::handleBlock(const VyXmlElement &element, Handler handler)
{
    // It may stand in a box at the side of another paragraph.
    QVector<VyXmlElement> boxes, floating, leading;
    // The lists of the paragraph around, if there is one, are put aside in the local variables, so
    // that this block starts with empty ones and can't write or lose what belongs to the other.
    m_waitingBoxes.swap(boxes);
    m_floating.swap(floating);
    m_leading.swap(leading);
    const bool wasInParagraph = std::exchange(m_inParagraph, false), wasFloating = std::exchange(m_isFloating, false);
    // Must come before writeLeading, since collectBoxes leaves out what is in m_floating. Both run
    // while m_inParagraph is false, so shapes met inside a leading box are written at once and
    // don't wait.
    collectFloating(element);
    writeLeading(element);
    // From here to the end of the handler, handleShape puts boxes into m_waitingBoxes, because the
    // paragraph is open and can't hold a block.
    m_inParagraph = true;
    handleStyled(element, handler);
    m_inParagraph = false;
    m_floating = floating;
    m_leading = leading;
    // After this swap `boxes` has what waited in this paragraph, and the member has the boxes of
    // the paragraph around again. They can be written now that the handler has closed its element.
    m_waitingBoxes.swap(boxes);
    writeBoxes(boxes);
    m_inParagraph = wasInParagraph;
    m_isFloating = wasFloating;
}

void OdtTextWalker::handleAnyParagraph(const VyXmlElement &element)
{
    handleBlock(element, &OdtTextWalker::handleParagraph);
}

void OdtTextWalker::handleAnyHeading(const VyXmlElement &element)
{
    // Counted before the block is written, while the label waits for the text of the heading.
    // Headings in lists don't come this way: writeItems counts them with their list, and counting
    // them here too would skip a number.
    m_label = {m_listNumbers.countHeading(element)};
    handleBlock(element, &OdtTextWalker::handleHeading);
}

/// Documents raise the mark of a note by a style around it, books by the mark itself.
void OdtTextWalker::handleAnySpan(const VyXmlElement &element)
{
    const VyXmlNode content = element.firstChild();
    // Only a note that is alone in its span loses the style. With text beside it the span is kept,
    // since the style is then meant for that text as well.
    if (content.toElement().is(VyXmlNS::text, "note") && content.nextSibling().isNull())
        handleInside(element);
    else
        handleStyled(element, &OdtTextWalker::handleSpan);
}

// --- Notes ---

void OdtTextWalker::handleNote(const VyXmlElement &element)
{
    const QString kind = element.attributeNS(VyXmlNS::text, "note-class");
    // A note of any other class is dropped together with its text.
    if (kind != "footnote" && kind != "endnote")
        return;
    QVector<Note> &notes = kind == "endnote" ? m_endnotes : m_footnotes;
    const QString citation = VyXml::namedItemNS(element, VyXmlNS::text, "note-citation").text();
    // The id counts both kinds of notes together, so a footnote and an endnote can't share one. A
    // missing citation is replaced by the place among notes of the same kind: after two footnotes,
    // the next one gets "3".
    Note note{"note" + QString::number(++m_noteCount), citation.isEmpty() ? QString::number(notes.size() + 1) : citation,
              VyXml::namedItemNS(element, VyXmlNS::text, "note-body"), kind == "endnote", QString()};
    // The target is set in front of the mark, so that references to the note find the place where
    // it is cited.
    handleBookmark(element);
    cite(note);
    // Stored after cite(), which may have changed it.
    notes.append(note);
}

void OdtTextWalker::writeNotes(QVector<Note> &notes)
{
    for (int i = 0; i < notes.size(); ++i) { // notes in notes are added to the end meanwhile
        // A copy, since a note inside this one appends to the same vector, which may then move its
        // contents and leave a reference dangling.
        const Note note = notes[i];
        const HtmlElement output(writer(), "div");
        startNote(note);
        handleLabelled(note.citation, note.body);
    }
}

// --- Lists ---

struct OdtTextWalker::OpenLevel {
    bool isWritten = false; // those that hold nothing but other lists are not
    // The number format, empty for bullets. Items with another format need a new list.
    QString numbers;
    // Set when the list element itself shows the number or bullet, so that no label has to be
    // written.
    bool isCounted = false;
    // The number that the following item gets if the list simply goes on.
    uint next = 1;
};

// The counter follows the numbers of the document, the levels what is open in the book. levels[0]
// belongs to level 1, and there may be fewer of them than the document has lists around the item.
struct OdtTextWalker::OpenList {
    ListNumbers::Counter counter;
    QVector<OpenLevel> levels; // each with its last item open
};

VyXmlElement OdtTextWalker::firstBlock(const VyXmlElement &element)
{
    VyXmlElement block = element;
    // Two steps down for each list, past its first item. An empty list gives a null element, which
    // also ends the loop.
    while (block.is(VyXmlNS::text, "list"))
        block = block.firstChildElement().firstChildElement();
    return block;
}

void OdtTextWalker::handleList(const VyXmlElement &list)
{
    // These lists were written together with an earlier one, but the walk through the siblings
    // still comes to them.
    if (m_joinedLists > 0) {
        --m_joinedLists;
        return;
    }
    QSet<QString> styles;
    // Documents often cut one list into several that follow each other directly. They are joined
    // if the style has occurred before, or if the next one starts with a deeper level and so
    // continues an item. A list that starts with a heading stays apart, since headings are not
    // written inside lists.
    const auto isJoined = [&styles](const VyXmlElement &next) {
        const QString style = next.attributeNS(VyXmlNS::text, "style-name");
        const bool startsDeeper = next.firstChildElement().firstChildElement().is(VyXmlNS::text, "list");
        return next.is(VyXmlNS::text, "list") && !style.isEmpty() && (styles.contains(style) || startsDeeper)
            && !firstBlock(next).is(VyXmlNS::text, "h");
    };
    OpenList output;
    int count = 0;
    VyXmlElement part = list;
    do {
        styles.insert(part.attributeNS(VyXmlNS::text, "style-name"));
        output.counter = m_listNumbers.counterOf(part);
        writeItems(output, part, QString(), 1);
        part = part.nextSiblingElement();
        ++count;
    } while (isJoined(part));
    closeLevels(output, 0);
    // With three joined lists the count is 3, and the next two calls return at once. Set only at
    // the end, because lists in a box or table within the items use the same member.
    m_joinedLists = count - 1;
}

void OdtTextWalker::writeItems(OpenList &output, const VyXmlElement &list, const QString &aroundStyle, int level)
{
    const QString own = list.attributeNS(VyXmlNS::text, "style-name");
    // Inner lists often name no style and then take that of the list around them.
    const QString styleName = own.isEmpty() ? aroundStyle : own;
    for (VyXmlElement item = list.firstChildElement(); !item.isNull(); item = item.nextSiblingElement()) {
        const bool isHeader = item.is(VyXmlNS::text, "list-header"); // has neither number nor bullet
        // Becomes true with the first block written for this item. Later blocks go into the same
        // item and don't count it again.
        bool isOpen = false;
        for (VyXmlElement block = item.firstChildElement(); !block.isNull(); block = block.nextSiblingElement()) {
            if (block.is(VyXmlNS::text, "list")) {
                // No item is opened here for the list inside. An outer item that holds nothing
                // else is thus neither counted nor written, and its level stays unwritten.
                writeItems(output, block, styleName, level + 1);
                continue;
            }
            if (block.is(VyXmlNS::text, "soft-page-break"))
                continue;
            if (isHidden(block)) {
                const VyXmlElement next = block.nextSiblingElement();
                // Counted here only if no visible block of the item follows directly. If a
                // paragraph comes next, it opens the item and counts it there; doing both would
                // make the number jump by two.
                if (!isOpen && !isHeader && (next.isNull() || next.is(VyXmlNS::text, "list")))
                    m_listNumbers.count(output.counter, item, styleName, level); // though nobody sees the item
                continue;
            }
            if (block.is(VyXmlNS::text, "h")) {
                // A heading must stand outside of any list, so all levels are closed, and the
                // number that the list would show becomes a label of the heading.
                closeLevels(output, 0);
                if (!isOpen && !isHeader) {
                    m_listNumbers.count(output.counter, item, styleName, level);
                    m_label = {m_listNumbers.fullLabel(output.counter, styleName, level)};
                }
                handleBlock(block, &OdtTextWalker::handleHeading);
            } else {
                if (isHeader)
                    closeLevels(output, level - 1);
                else if (isOpen)
                    closeLevels(output, level);
                else
                    openItem(output, item, styleName, level);
                handleElement(block);
            }
            isOpen = true;
        }
        // An item without content still shows its number or bullet, and the ones behind it keep
        // theirs.
        if (!item.hasChildNodes())
            openItem(output, item, styleName, level);
    }
}

void OdtTextWalker::openItem(OpenList &output, const VyXmlElement &item, const QString &styleName, int level)
{
    const ListLevel info = m_styles.listLevel(styleName, level);
    const uint number = m_listNumbers.count(output.counter, item, styleName, level);
    // Lists deeper than this item belong to the one before it and end with it.
    closeLevels(output, level);
    QVector<OpenLevel> &levels = output.levels;
    if (levels.size() == level) {
        const OpenLevel &here = levels.last();
        // Bullets go on in any case. Numbers do so only without a gap: after item 4, `next` is 5,
        // so an item numbered 7 closes the list and opens another that starts at 7.
        const bool goesOn = info.numbers.isEmpty()
            || (here.next == number && (!here.isCounted || areCounted(info, 1)));
        // Ending one element closes just the previous item, and the list stays open for this one.
        // Otherwise the list has to go as well.
        if (here.isWritten && here.numbers == info.numbers && goesOn)
            endElement();
        else
            closeLevels(output, level - 1);
    }
    if (levels.size() < level)
        openLevel(levels, item, number, styleName, level);
    startItem(levels.last().isCounted);
    // Taken from the number in the document, not from a count of items in the book, so that the
    // next comparison notices any jump.
    levels.last().next = number + 1;
    if (levels.last().isCounted)
        m_label = {};
    else if (areCounted(info, 1)) // as readers write it elsewhere in such a list
        m_label = {ListNumbers::label(number, info.numbers), true};
    else
        m_label = {m_listNumbers.fullLabel(output.counter, styleName, level), true};
}

/// Starts a list with `item`, which is still to be written.
void OdtTextWalker::openLevel(QVector<OpenLevel> &levels, const VyXmlElement &item, uint number,
                              const QString &styleName, int level)
{
    const ListLevel info = m_styles.listLevel(styleName, level);
    // Bullets need no number, so the list element can show them whatever the number is.
    const bool isCounted = info.numbers.isEmpty() || areCounted(info, number);
    // Levels passed over on the way down are added as unwritten ones. If level 1 is written and an
    // item of level 3 follows, level 2 is added unwritten, and `skipped` becomes 1, as the loop
    // stops at level 1.
    levels.resize(level);
    levels.last() = {true, info.numbers, isCounted, number};
    int skipped = 0;
    while (skipped < level - 1 && !levels[level - 2 - skipped].isWritten)
        ++skipped;

    const StyleInfo *text = m_styles.find(item.firstChildElement().attributeNS(VyXmlNS::text, "style-name"));
    // The first block of the item tells the direction of the whole list, since it decides on which
    // side numbers and bullets stand.
    startList({styleName, info, isCounted, number, skipped, text && text->properties.value("direction") == "rtl"});
}

void OdtTextWalker::closeLevels(OpenList &output, int level)
{
    while (output.levels.size() > level) {
        // Levels that were only passed over have no elements to end. For written ones two are
        // ended, the last item and the list around it.
        if (output.levels.takeLast().isWritten) {
            // Nothing took up this label, for instance because its item was empty. If it stayed,
            // the next paragraph after the list would get it.
            m_label = {};
            endElement();
            endElement();
        }
    }
}

// --- Pictures and boxes ---

/// A picture may stand in a link of its own.
static VyXmlElement frameIn(const VyXmlElement &element)
{
    // A text link counts only if it holds nothing but this one node. With words beside the picture
    // it is an ordinary link in the text.
    const bool isLink = element.is(VyXmlNS::draw, "a") || (element.is(VyXmlNS::text, "a") && element.childNodesCount() == 1);
    return isLink ? element.firstChildElement() : element;
}

/// A chart or drawing, in the package or whole inside the text, and often without a picture of it.
static bool holdsDrawing(const VyXmlElement &object)
{
    return object.is(VyXmlNS::draw, "object") && (object.firstChildElement().is(VyXmlNS::office, "document") || object.hasAttributeNS(VyXmlNS::xlink, "href"));
}

/// What can be shown for the frame, the best first.
static QVector<VyXmlElement> imagesOf(const VyXmlElement &frame)
{
    QVector<VyXmlElement> images, drawings;
    // Anything but a frame gives an empty list, so callers may pass any element.
    for (VyXmlElement child = frame.firstChildElement(); frame.is(VyXmlNS::draw, "frame") && !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::draw, "image"))
            images.append(child);
        else if (holdsDrawing(child))
            drawings.append(child);
    }
    // Images go first even if the document has them behind the object, and drawings serve when
    // there is no image.
    return images + drawings;
}

bool OdtTextWalker::isTextBox(const VyXmlElement &frame)
{
    return frame.is(VyXmlNS::draw, "frame") && frame.firstChildElement().is(VyXmlNS::draw, "text-box");
}

void OdtTextWalker::handleFrame(const VyXmlElement &frame)
{
    const QVector<VyXmlElement> images = imagesOf(frame);
    if (!images.isEmpty())
        handlePicture(frame, images);
    for (VyXmlElement child = frame.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        // Boxes of text go the way of shapes, so inside a paragraph they wait for its end.
        if (child.is(VyXmlNS::draw, "text-box"))
            handleShape(child);
    }
}

void OdtTextWalker::writeFloating(Order order)
{
    const Label label = std::exchange(m_label, Label()); // which belongs to the text
    // Lets the pictures through in handleElement, and makes handleShape write a box at once
    // instead of letting it wait.
    m_isFloating = true;
    // A copy, because a paragraph inside a floating box swaps m_floating for its own list while
    // this loop runs.
    const QVector<VyXmlElement> pictures = m_floating;
    for (const VyXmlElement &picture : pictures) {
        if (orderOf(frameIn(picture)) != order)
            continue;
        const bool isInside = startPlace(frameIn(picture));
        handleElement(picture);
        if (isInside)
            endElement();
    }
    m_isFloating = false;
    m_label = label;
}

void OdtTextWalker::collectFloating(const VyXmlElement &element)
{
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        const VyXmlElement frame = frameIn(child);
        const Place place = placeOf(frame);
        // The child is stored and not the frame in it, so a link around the picture is kept. Text
        // boxes are taken only if they stand at a side; others are left to collectBoxes.
        if ((!imagesOf(frame).isEmpty() && place != InText) || (isTextBox(frame) && (place == AtLeft || place == AtRight)))
            m_floating.append(child);
        else if (child.is(VyXmlNS::text, "span"))
            collectFloating(child);
    }
}

OdtTextWalker::Order OdtTextWalker::orderOf(const VyXmlElement &frame) const
{
    if (placeOf(frame) != Alone)
        return isTextBox(frame) ? AboveText : BesideText; // it is a block, which no paragraph holds
    // A picture with no text beside it goes above or below the whole paragraph, as the text isn't
    // split. One that starts 10 points down is within the first line and goes above; at 20 points
    // it goes below.
    return VyUnit::parseValue(frame.attributeNS(VyXmlNS::svg, "y")) > lineHeight ? BelowText : AboveText;
}

OdtTextWalker::Place OdtTextWalker::placeOf(const VyXmlElement &frame) const
{
    const StyleInfo *style = m_styles.find(frame.attributeNS(VyXmlNS::draw, "style-name"));
    // A frame without an anchor type counts as a character of the text, and so does one whose
    // style is unknown.
    if (frame.attributeNS(VyXmlNS::text, "anchor-type", "as-char") == "as-char" || !style)
        return InText;
    // The wrap says where text stands, not where the picture does.
    if (style->wrap == "left" || style->wrap == "right")
        return style->wrap == "left" ? AtRight : AtLeft;
    const QString side = sideOf(frame);
    // Other wraps name no side, so the position decides: a centred picture has no clear side and
    // stands alone, the others go left or right.
    if (style->wrap == "none" || style->wrap == "run-through" || side == "center")
        return Alone;
    return side == "right" ? AtRight : AtLeft;
}

PictureLook OdtTextWalker::lookOf(const VyXmlElement &frame) const
{
    const StyleInfo *style = m_styles.find(frame.attributeNS(VyXmlNS::draw, "style-name"));
    return style ? style->look : PictureLook();
}

QString OdtTextWalker::sideOf(const VyXmlElement &frame) const
{
    const StyleInfo *style = m_styles.find(frame.attributeNS(VyXmlNS::draw, "style-name"));
    if (style && (style->side == "left" || style->side == "center" || style->side == "right"))
        return style->side;
    const auto length = [&frame](const char *name) { return VyUnit::parseValue(frame.attributeNS(VyXmlNS::svg, name)); };
    // A position on the page includes the margin, which must be taken off before it is compared
    // with the width of the text. With x = 300, a margin of 60, a picture 100 wide and text 450
    // wide, there are 240 points before it and 110 behind, so it stands at the right. Equal room
    // gives left.
    const double roomBefore = length("x") - (style && style->isOnPage ? m_styles.leftMargin() : 0);
    const double roomBehind = m_styles.textWidth() - roomBefore - length("width");
    return roomBefore > roomBehind ? QStringLiteral("right") : QStringLiteral("left");
}

static bool isShape(const VyXmlElement &element)
{
    // Groups and frames are missing here because callers ask for them separately.
    static const QSet<QString> names{"rect", "line", "polyline", "polygon", "regular-polygon", "path", "circle",
                                     "ellipse", "connector", "caption", "measure", "custom-shape"};
    return element.namespaceURI() == VyXmlNS::draw && names.contains(element.localName());
}

static bool holdsShape(const VyXmlElement &group)
{
    for (VyXmlElement child = group.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (isShape(child) || (child.is(VyXmlNS::draw, "g") && holdsShape(child)))
            return true;
    }
    return false;
}

/// Of the highest part, in points from the top of its paragraph.
static double topOf(const VyXmlElement &shape)
{
    // Lines have no y but the ends y1 and y2, so y1 takes its place.
    if (!shape.is(VyXmlNS::draw, "g"))
        return VyUnit::parseValue(shape.attributeNS(VyXmlNS::svg, "y", shape.attributeNS(VyXmlNS::svg, "y1")));
    // Starts from the first child, since 0 would win over parts that are all further down: with
    // tops of 30 and 20 points the result is 20. An empty group gives 0.
    double top = shape.firstChildElement().isNull() ? 0 : topOf(shape.firstChildElement());
    for (VyXmlElement child = shape.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        top = qMin(top, topOf(child));
    return top;
}

/// What a paragraph holds besides its text.
struct OdtTextWalker::Boxes {
    // While collectBoxes runs, this means text up to the current place; afterwards, anywhere in
    // the paragraph.
    bool paragraphHasText = false;
    QVector<VyXmlElement> first; // text boxes before the text or at its top
    QVector<VyXmlElement> shapes; // that may be parts of one drawing
    // If one shape comes first, they all do, because they may belong to the same drawing.
    bool isDrawingFirst = false;
    // Shapes without text that lie across a table cell. They are written first even if the
    // paragraph has no text.
    QVector<VyXmlElement> overCells;
};

/// Boxes that stand before the first text or at the top of the paragraph come first, as on paper.
void OdtTextWalker::writeLeading(const VyXmlElement &paragraph)
{
    Boxes boxes;
    collectBoxes(paragraph, boxes);
    QVector<VyXmlElement> leading;
    // Without text there is nothing that the boxes could come before, so they take the usual way
    // and follow the paragraph.
    if (boxes.paragraphHasText)
        leading = boxes.first + (boxes.isDrawingFirst ? boxes.shapes : QVector<VyXmlElement>());
    if (leading.isEmpty() && boxes.overCells.isEmpty())
        return;
    const Label label = std::exchange(m_label, Label()); // which belongs to the text
    writeBoxes(boxes.overCells);
    QVector<VyXmlElement> contents;
    // The frame is taken off its text box. Written as it is, it would become one box around
    // another.
    for (const VyXmlElement &box : qAsConst(leading))
        contents.append(isTextBox(box) ? box.firstChildElement() : box);
    writeBoxes(contents);
    // The frames themselves are noted, not the contents taken out of them, because handleElement
    // compares the elements it meets on its way through the paragraph.
    m_leading = leading + boxes.overCells;
    m_label = label;
}

bool OdtTextWalker::liesOverCells(const VyXmlElement &shape) const
{
    const StyleInfo *style = m_styles.find(shape.attributeNS(VyXmlNS::draw, "style-name"));
    if (!style || style->wrap != "run-through" || hasContent(shape) || !(isShape(shape) || shape.is(VyXmlNS::draw, "g")))
        return false;
    // Climbs through spans and paragraphs only, so a shape in a link or list in the cell doesn't
    // count.
    VyXmlElement around = shape.parentElement();
    while (around.is(VyXmlNS::text, "span") || around.is(VyXmlNS::text, "p"))
        around = around.parentElement();
    return around.is(VyXmlNS::table, "table-cell");
}

void OdtTextWalker::collectBoxes(const VyXmlElement &element, Boxes &boxes) const
{
    for (VyXmlNode node = element.firstChild(); !node.isNull(); node = node.nextSibling()) {
        const VyXmlElement child = node.toElement();
        if (child.isNull()) {
            // Blanks and line ends between elements are no text.
            boxes.paragraphHasText |= !node.text().trimmed().isEmpty();
        } else if (isHidden(child) || m_floating.contains(child)) {
            continue;
        } else if (liesOverCells(child)) {
            boxes.overCells.append(child);
        } else if (isTextBox(child) || isShape(child) || (child.is(VyXmlNS::draw, "g") && holdsShape(child))) {
            const bool isInLine = child.attributeNS(VyXmlNS::text, "anchor-type", "as-char") == "as-char";
            // A box in the line is first if no text came before it. Any other is judged by its
            // height: one that starts 10 points down is first even if words precede it in the
            // file, at 20 points it isn't. A box without content can't be first.
            const bool isFirst = hasContent(child) && (isInLine ? !boxes.paragraphHasText : topOf(child) <= lineHeight);
            // All shapes are kept, first or not, as writeBoxes may need them together for one
            // drawing.
            if (!isTextBox(child))
                boxes.shapes.append(child);
            else if (isFirst)
                boxes.first.append(child);
            boxes.isDrawingFirst |= isFirst && !isTextBox(child);
        } else if (child.is(VyXmlNS::text, "span") || child.is(VyXmlNS::text, "a")) {
            // The same `boxes` is passed on, so text in front of the span is remembered inside it
            // and text within it counts afterwards.
            collectBoxes(child, boxes);
        } else {
            boxes.paragraphHasText |= hasContent(child);
        }
    }
}

void OdtTextWalker::handleGroup(const VyXmlElement &group)
{
    // A group of nothing but pictures or text boxes is no drawing, and its members are handled one
    // by one.
    if (holdsShape(group))
        handleShape(group);
    else
        handleInside(group);
}

void OdtTextWalker::handleShape(const VyXmlElement &shape)
{
    // An empty text box would leave an empty block. Shapes and groups pass even without text,
    // since their lines may be drawn.
    if (!hasContent(shape) && !isShape(shape) && !shape.is(VyXmlNS::draw, "g"))
        return;
    if (m_inParagraph && !m_isFloating)
        m_waitingBoxes.append(shape);
    else
        writeBoxes({shape});
}

/// What can't be told in words becomes a picture: lines, and boxes that stand beside each other.
void OdtTextWalker::writeBoxes(const QVector<VyXmlElement> &boxes)
{
    constexpr int longText = 400; // is to be read, not looked at
    QVector<VyXmlElement> drawing;
    int textSize = 0;
    for (const VyXmlElement &box : boxes) {
        if (!isShape(box) && !box.is(VyXmlNS::draw, "g"))
            continue;
        drawing.append(box);
        textSize += box.text().size();
    }
    // A single shape with text in it is a box of text with a border, and is better written as text
    // than drawn.
    const bool isBoxOfText = drawing.size() == 1 && isShape(drawing.first()) && hasContent(drawing.first());
    // handleDrawing comes last in the chain, so it isn't called for text that is too long. A total
    // of 400 characters may still be drawn, 401 may not.
    const bool isPicture = !drawing.isEmpty() && !isBoxOfText && textSize <= longText && handleDrawing(drawing);
    for (const VyXmlElement &box : boxes) {
        if (!isPicture || !drawing.contains(box))
            writeBox(box);
    }
}

void OdtTextWalker::writeBox(const VyXmlElement &box)
{
    // Reached when no picture was made of the group. Its parts are written one after another;
    // shapes without text leave nothing behind.
    if (box.is(VyXmlNS::draw, "g")) {
        for (VyXmlElement child = box.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            if (isShape(child) || child.is(VyXmlNS::draw, "g"))
                writeBox(child);
            else
                handleElement(child);
        }
    } else if (hasContent(box)) {
        startBox(box);
        handleInside(box);
        endElement();
    }
}

void OdtTextWalker::startBox(const VyXmlElement &)
{
    writer().startElement("div");
}

/// Of a picture or table, to which references lead.
void OdtTextWalker::handleNumber(const VyXmlElement &element)
{
    handleBookmark(element);
    handleInside(element);
}

void OdtTextWalker::handleBlank(const VyXmlElement &element)
{
    writer().addTextNode(blanks(element));
}

/// How a word is said, which documents write above it. Not all readers can.
void OdtTextWalker::handleReading(const VyXmlElement &element)
{
    // The brackets are written directly and not through handleNode, so in hidden text or without a
    // reading they would remain alone.
    if (m_isInvisible || !hasContent(element))
        return;
    // The full-width brackets of East Asian text, behind the word that the reading belongs to.
    writer().addTextNode(QChar(0xFF08));
    handleInside(element);
    writer().addTextNode(QChar(0xFF09));
}

QString OdtTextWalker::blanks(const VyXmlElement &element)
{
    constexpr int mostBlanks = 200; // a line has no room for more
    // Plain blanks in a row would shrink to one in a browser. A missing, zero or unreadable count
    // gives one blank, and 5000 gives 200.
    return QString(qBound(1, element.attributeNS(VyXmlNS::text, "c", "1").toInt(), mostBlanks), noBreakSpace);
}

void OdtTextWalker::handleLineBreak(const VyXmlElement &)
{
    writer().startElement("br");
    // Not through this class's own endElement(), whose empty text would turn the break into a pair
    // of tags.
    writer().endElement();
}

/// A field in the text may take its whole paragraph away.
static bool hidesParagraph(const VyXmlElement &part)
{
    for (VyXmlElement child = part.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        // Searches spans and links, but not notes or boxes, whose fields concern their own
        // paragraphs.
        if (child.is(VyXmlNS::text, "hidden-paragraph") ? qstrcmp(child.rawAttributeNS(VyXmlNS::text, "is-hidden"), "true") == 0
                                                        : (child.is(VyXmlNS::text, "span") || child.is(VyXmlNS::text, "a")) && hidesParagraph(child))
            return true;
    }
    return false;
}

bool OdtTextWalker::isHidden(const VyXmlElement &element)
{
    const QString &name = element.localName();
    const auto isAt = [&](const char *attribute, const char *value) { return qstrcmp(element.rawAttributeNS(VyXmlNS::text, attribute), value) == 0; };
    if (element.is(VyXmlNS::text, "p") || element.is(VyXmlNS::text, "h"))
        return hidesParagraph(element);
    if (element.namespaceURI() == VyXmlNS::text)
        return (isAt("is-hidden", "true") && (isAt("display", "condition") || name == QLatin1String("hidden-text"))) || name == QLatin1String("tracked-changes") || name == QLatin1String("script") || name.endsWith(QLatin1String("-source"))
            || name.endsWith(QLatin1String("-decls")) || qstrcmp(element.rawAttributeNS(VyXmlNS::text, "display"), "none") == 0;
    if (element.namespaceURI() == VyXmlNS::office)
        return name == "annotation" || name == "forms";
    return element.namespaceURI() == VyXmlNS::svg; // titles and descriptions of shapes
}

void OdtTextWalker::collectTitleText(const VyXmlElement &element, QString &title)
{
    for (VyXmlNode node = element.firstChild(); !node.isNull(); node = node.nextSibling()) {
        const VyXmlElement child = node.toElement();
        if (child.isNull())
            title += node.text();
        else if (child.is(VyXmlNS::text, "s") || child.is(VyXmlNS::text, "tab") || child.is(VyXmlNS::text, "line-break"))
            title += ' ';
        else if (!child.is(VyXmlNS::text, "note") && !child.is(VyXmlNS::text, "ruby-text") && !isHidden(child))
            collectTitleText(child, title);
    }
}

QString OdtTextWalker::titleText(const VyXmlElement &element)
{
    QString title;
    collectTitleText(element, title);
    // Joins runs of blanks and trims the ends, so a tab between two words and the line ends of the
    // file come down to single spaces.
    return title.simplified();
}

QStringList OdtTextWalker::namesOf(const VyXmlElement &heading, HeadingNames &names)
{
    // A heading without a level counts as one of level 1.
    return names.next(heading.attributeNS(VyXmlNS::text, "outline-level", "1").toInt(), titleText(heading));
}

bool OdtTextWalker::hasContent(const VyXmlElement &element)
{
    for (VyXmlNode node = element.firstChild(); !node.isNull(); node = node.nextSibling()) {
        const VyXmlElement child = node.toElement();
        // A picture or drawing counts although it has no text. Hidden elements don't, so a
        // paragraph with nothing but a comment is empty.
        if (child.isNull() ? !node.text().trimmed().isEmpty()
                           : child.is(VyXmlNS::draw, "image") || holdsDrawing(child) || (!isHidden(child) && hasContent(child)))
            return true;
    }
    return false;
}

void OdtTextWalker::collectRows(const VyXmlElement &element, QVector<VyXmlElement> &headRows, QVector<VyXmlElement> &rows)
{
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::table, "table-row"))
            rows.append(child);
        else if (child.is(VyXmlNS::table, "table-header-rows"))
            collectRows(child, headRows, headRows);
        else if (child.is(VyXmlNS::table, "table-rows") || child.is(VyXmlNS::table, "table-row-group"))
            collectRows(child, headRows, rows);
    }
}

int OdtTextWalker::copies(const VyXmlElement &element, const char *attribute)
{
    constexpr int mostCopies = 64; // whatever number the file says
    const int wanted = qBound(1, element.attributeNS(VyXmlNS::table, attribute, "1").toInt(), mostCopies);
    if (wanted == 1)
        return 1;
    const qint64 size = sizeOf(element);
    // m_roomForCopies is shared by all calls, so small files can't grow into huge ones through
    // repeated rows or cells. With room for 1000, a size of 300 and 10 wanted, 3 extra copies fit:
    // the result is 4, and 100 is left. The element itself is granted even when no room remains.
    const int extra = int(qMin<qint64>(wanted - 1, m_roomForCopies / size));
    m_roomForCopies -= extra * size;
    return 1 + extra;
}

QVector<VyXmlElement> OdtTextWalker::columnsOf(const VyXmlElement &table)
{
    QVector<VyXmlElement> columns;
    for (VyXmlElement child = table.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::table, "table-column"))
            columns.append(child);
        else if (child.is(VyXmlNS::table, "table-columns") || child.is(VyXmlNS::table, "table-header-columns") || child.is(VyXmlNS::table, "table-column-group"))
            columns += columnsOf(child);
    }
    return columns;
}

QVector<VyXmlElement> OdtTextWalker::cellsOf(const VyXmlElement &row)
{
    QVector<VyXmlElement> cells;
    for (VyXmlElement cell = row.firstChildElement(); !cell.isNull(); cell = cell.nextSiblingElement()) {
        // Cells covered by a neighbour that spans them have another name and are left out, since
        // in HTML the span alone makes room for them.
        if (cell.is(VyXmlNS::table, "table-cell"))
            cells.append(cell);
    }
    return cells;
}

void OdtTextWalker::addSpans(const VyXmlElement &cell)
{
    const QString rows = cell.attributeNS(VyXmlNS::table, "number-rows-spanned");
    const QString columns = cell.attributeNS(VyXmlNS::table, "number-columns-spanned");
    // Attributes can be added only while the start tag is open, so this must be called before the
    // cell gets any content.
    if (!rows.isEmpty())
        writer().addAttribute("rowspan", rows);
    if (!columns.isEmpty())
        writer().addAttribute("colspan", columns);
}

QVector<double> OdtTextWalker::columnShares(const VyXmlElement &table)
{
    QVector<double> widths;
    for (const VyXmlElement &column : columnsOf(table)) {
        const StyleInfo *style = m_styles.find(column.attributeNS(VyXmlNS::table, "style-name"));
        const double width = style ? VyUnit::parseValue(style->properties.value("width")) : 0;
        for (int i = copies(column, "number-columns-repeated"); i > 0; --i)
            widths.append(width);
    }
    const double whole = std::accumulate(widths.begin(), widths.end(), 0.0);
    // One column needs no share, and known widths mixed with unknown ones tell nothing useful. If
    // all are unknown, the columns are made equal.
    if (widths.size() < 2 || (whole > 0 && widths.contains(0)))
        return {};
    for (double &width : widths)
        width = whole > 0 ? 100 * width / whole : 100.0 / widths.size();
    return widths;
}

bool OdtTextWalker::hasPlainNumbers(const ListLevel &level)
{
    if (level.shownLevels != 1)
        return false;
    // Accepts "1" and "1.", but not "(1)" or "1)". A label pattern passes if it begins with a
    // placeholder and ends with one and a dot, such as "%1%.".
    return level.label.isEmpty() ? level.prefix.isEmpty() && (level.suffix.isEmpty() || level.suffix == ".") : level.label.startsWith('%') && level.label.endsWith("%.");
}

// True if each part that shows something is a span whose style sets the property, so that the
// value of the paragraph itself has no effect. Words directly in the paragraph make it false, and
// so does an empty paragraph.
bool OdtTextWalker::partsDecide(const VyXmlElement &paragraph, const QString &property) const
{
    bool haveParts = false;
    for (VyXmlNode node = paragraph.firstChild(); !node.isNull(); node = node.nextSibling()) {
        const VyXmlElement part = node.toElement();
        if (part.isNull() ? node.text().trimmed().isEmpty() : !hasContent(part))
            continue;
        const StyleInfo *style = m_styles.find(part.attributeNS(VyXmlNS::text, "style-name"));
        if (!part.is(VyXmlNS::text, "span") || !style || !style->properties.contains(property))
            return false;
        haveParts = true;
    }
    return haveParts;
}

/// Also in the next item of a list, or in the next list; null before anything else.
static VyXmlElement nextParagraph(VyXmlElement element)
{
    const auto isPartOfList = [](const VyXmlElement &part) {
        return part.is(VyXmlNS::text, "list") || part.is(VyXmlNS::text, "list-item") || part.is(VyXmlNS::text, "list-header");
    };
    // Climbs out of the list as long as nothing follows at this level, so the last paragraph of an
    // item finds the first one of the next item.
    while (element.nextSiblingElement().isNull() && isPartOfList(element.parentElement()))
        element = element.parentElement();
    VyXmlElement next = element.nextSiblingElement();
    while (next.is(VyXmlNS::text, "soft-page-break"))
        next = next.nextSiblingElement();
    while (isPartOfList(next))
        next = next.firstChildElement();
    return next.is(VyXmlNS::text, "p") ? next : VyXmlElement();
}

OdtTextWalker::Joints OdtTextWalker::jointsOf(const VyXmlElement &paragraph)
{
    Joints joints;
    // The answer was prepared by the call for the paragraph before, so this has to be called once
    // for each paragraph and in their order. Comparing the element makes sure that nothing came in
    // between.
    joints.above = !m_joined.isNull() && m_joined == paragraph;
    m_joined = VyXmlElement();
    const StyleInfo *style = m_styles.find(paragraph.attributeNS(VyXmlNS::text, "style-name"));
    const VyXmlElement next = style ? nextParagraph(paragraph) : VyXmlElement();
    const StyleInfo *nextStyle = next.isNull() ? nullptr : m_styles.find(next.attributeNS(VyXmlNS::text, "style-name"));
    // Only neighbours with the same common style are joined; a missing style on either side ends
    // it.
    if (!nextStyle || nextStyle->commonName != style->commonName)
        return joints;
    // The two sides are independent. If this style is close and the next isn't, this paragraph
    // loses the space below it, but the next keeps its own above.
    joints.below = style->isClose;
    if (nextStyle->isClose)
        m_joined = next;
    return joints;
}

QSize OdtTextWalker::pixelSize(const VyXmlElement &frame)
{
    const auto toPixels = [](const QString &length) {
        // From points to pixels: 72 points are 96 pixels. The upper bound is applied before
        // rounding, as a huge number wouldn't fit into an int.
        const double pixels = qBound(0.0, VyUnit::parseValue(length) * 96 / 72, 1e6);
        // A line of 0.2 points has 0.27 pixels and would round to nothing, so it gets 1. Zero is
        // kept for lengths that are missing or not positive.
        return pixels > 0 ? qMax(1, qRound(pixels)) : 0; // thin lines are some, too
    };
    return {toPixels(frame.attributeNS(VyXmlNS::svg, "width")), toPixels(frame.attributeNS(VyXmlNS::svg, "height"))};
}

QString OdtTextWalker::webAddress(const QString &href)
{
    const QUrl url(href); // mends blanks and the like
    // QUrl gives the scheme in lower case, so "HTTP" passes too. A relative link has none and
    // gives an empty result, as does a web address without a host.
    const QString scheme = url.scheme();
    const bool isPage = scheme == "http" || scheme == "https";
    const bool leadsSomewhere = isPage ? !url.host().isEmpty() : scheme == "mailto" || scheme == "ftp"; // others run scripts, or open the reader's files
    // The encoded form is pure ASCII, so nothing is lost in the conversion.
    return leadsSomewhere ? QString::fromLatin1(url.toEncoded()) : QString();
}
