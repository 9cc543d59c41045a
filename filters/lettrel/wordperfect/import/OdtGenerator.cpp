// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdtGenerator.h"

#include "FixedStyles.h"
#include "OdgGenerator.h"

#include <functional>
#include <VyOdf.h>
#include <VyOdfWriteStore.h>

using librevenge::RVNGPropertyList;
using librevenge::RVNGString;

namespace
{
// Runs write between the start and the end of the root element, which createOasisXmlWriter() has
// already opened. write must therefore close whatever it opens, or the endElement() below would
// end the wrong element. It is called before this function returns, so the lambdas may capture
// this.
QByteArray package(const char *root, const std::function<void(VyXmlWriter &)> &write)
{
    QBuffer buffer;
    const std::unique_ptr<VyXmlWriter> xml(VyOdfWriteStore::createOasisXmlWriter(&buffer, root));
    write(*xml);
    xml->endElement();
    xml->endDocument();
    return buffer.data();
}

// The content must be finished markup, since it goes in without escaping. When it is empty, the
// element is still written.
void writeElement(VyXmlWriter &xml, const char *name, const QByteArray &content)
{
    xml.startElement(name);
    xml.addCompleteElement(content);
    xml.endElement();
}
}

OdtGenerator::OdtGenerator() = default;
OdtGenerator::~OdtGenerator() = default;

// --- The entries of the package ---

QByteArray OdtGenerator::metaXml()
{
    return package("office:document-meta", [this](VyXmlWriter &xml) {
        writeElement(xml, "office:meta", m_metadata.take());
    });
}

QByteArray OdtGenerator::stylesXml()
{
    return package("office:document-styles", [this](VyXmlWriter &xml) {
        writeElement(xml, "office:font-face-decls", fontFaces());
        writeCommonStyles(xml);
        // The fixed page layouts go only where master pages are written as well, because those are
        // what refer to them; contentXml() does without.
        writeElement(xml, "office:automatic-styles", FixedStyles::pageLayouts + automaticStyles());
        writeMasterPages(xml);
    });
}

QByteArray OdtGenerator::contentXml()
{
    return package("office:document-content", [this](VyXmlWriter &xml) {
        writeElement(xml, "office:font-face-decls", fontFaces());
        writeElement(xml, "office:automatic-styles", automaticStyles());
        writeText(xml);
    });
}

QByteArray OdtGenerator::flatXml()
{
    return package("office:document", [this](VyXmlWriter &xml) {
        // Attributes of the root must come before its first child. A single file has no mimetype
        // entry as a package does, so the type is stated here. The elements below follow the order
        // that the ODF schema prescribes.
        xml.addAttribute("office:mimetype", VyOdf::mimeType(VyOdf::Text));
        writeElement(xml, "office:meta", m_metadata.take());
        writeElement(xml, "office:font-face-decls", fontFaces());
        writeCommonStyles(xml);
        writeElement(xml, "office:automatic-styles", FixedStyles::pageLayouts + automaticStyles());
        writeMasterPages(xml);
        writeText(xml);
    });
}

void OdtGenerator::writeCommonStyles(VyXmlWriter &xml)
{
    // The frame styles belong here and not among the automatic ones, because openFrame() names
    // them as parents, and in ODF a parent has to be a common style.
    writeElement(xml, "office:styles", FixedStyles::styles + m_frameStyles.take());
}

void OdtGenerator::writeMasterPages(VyXmlWriter &xml)
{
    // The index passed for a span is the one automaticStyles() passes to writePageLayout(), which
    // is how a master page and its layout find each other. Both loops must go on counting alike.
    Markup pages;
    for (std::size_t i = 0; i < m_pageSpans.size(); ++i)
        m_pageSpans[i].writeMasterPages(pages, int(i), i + 1 == m_pageSpans.size());
    writeElement(xml, "office:master-styles", FixedStyles::masterPages + pages.take());
}

void OdtGenerator::writeText(VyXmlWriter &xml)
{
    xml.startElement("office:body");
    writeElement(xml, "office:text", m_body.take());
    xml.endElement();
}

QByteArray OdtGenerator::fontFaces()
{
    return m_textStyles.takeFonts() + FixedStyles::fontFaces;
}

QByteArray OdtGenerator::automaticStyles()
{
    // List styles and page layouts are turned into markup only now, because they can still change
    // while the document is read: defineListLevel() also updates styles that were made earlier,
    // and headers are added to a span after it was opened.
    Markup lists;
    for (const ListStyle &style : m_listStyles)
        style.write(lists);
    Markup pages;
    for (std::size_t i = 0; i < m_pageSpans.size(); ++i)
        m_pageSpans[i].writePageLayout(pages, int(i));
    return m_styles.take() + m_textStyles.takeStyles() + lists.take() + pages.take();
}

// --- The document ---

void OdtGenerator::setDocumentMetaData(const RVNGPropertyList &list)
{
    Properties properties(list);
    // Done before the loop, so that the descriptive name is written as the title along with the
    // other values.
    if (properties.has("librevenge:descriptive-name"))
        properties.set("dc:title", properties.text("librevenge:descriptive-name"));
    const QMap<QByteArray, QString> &values = properties.values();
    for (auto value = values.begin(); value != values.end(); ++value) {
        // The remaining keys serve as element names just as they are, so what has no place in
        // office:meta must be sorted out first.
        if (Properties::isInternal(value.key()) || value.key().startsWith("dcterms"))
            continue;
        m_metadata.start(value.key().constData());
        m_metadata.text(value.value());
        m_metadata.end();
    }
}

void OdtGenerator::openPageSpan(const RVNGPropertyList &list)
{
    // Pages are counted from one across all spans. If the first span has 3 pages, the second
    // begins at 1 + 3 = 4, and if that one has 2, the third begins at 6.
    const int firstPage = m_pageSpans.empty() ? 1 : m_pageSpans.back().firstPage() + m_pageSpans.back().pageCount();
    m_pageSpans.emplace_back(Properties(list), firstPage);
    // A span writes nothing to the body itself. The next paragraph, list item or table there picks
    // up the master page through masterPageToStart().
    m_startsPageSpan = true;
}

/// The pages that begin with what is written next; mostly none begin there.
QString OdtGenerator::masterPageToStart()
{
    // Text of headers, cells, notes and frames can come before the first body text of a span. It
    // gets no master page and leaves the flag set for the paragraph or table that does start the
    // page.
    if (!m_startsPageSpan || m_current != &m_body || context().place != Body)
        return QString();
    // Cleared at once, since a second paragraph with this master page would begin another new
    // page.
    m_startsPageSpan = false;
    return PageSpan::masterPageName(m_pageSpans.back().firstPage());
}

void OdtGenerator::openPageText(const RVNGPropertyList &list, PageSpan::Part part, PageSpan::Part leftPart)
{
    const bool isLeft = Properties(list).text("librevenge:occurrence") == "even";
    // Only "even" selects the left part; other values, or none, select the normal one. Until the
    // header or footer is closed, all text goes to the chosen buffer. Without a page span it goes
    // to m_homeless, so that the calls that follow still have somewhere to write.
    m_current = m_pageSpans.empty() ? &m_homeless : &m_pageSpans.back().content(isLeft ? leftPart : part);
}

void OdtGenerator::openHeader(const RVNGPropertyList &list)
{
    openPageText(list, PageSpan::Header, PageSpan::HeaderLeft);
}

void OdtGenerator::closeHeader()
{
    m_current = &m_body;
}

void OdtGenerator::openFooter(const RVNGPropertyList &list)
{
    openPageText(list, PageSpan::Footer, PageSpan::FooterLeft);
}

void OdtGenerator::closeFooter()
{
    m_current = &m_body;
}

void OdtGenerator::openSection(const RVNGPropertyList &list)
{
    const Properties properties(list);
    const QVector<Properties> columns = Properties::children(list, "style:columns");
    // A section with at most one column and no side margins looks like the text around it and gets
    // no element.
    const bool isPlain = columns.size() <= 1 && properties.number("fo:margin-left") == 0
        && properties.number("fo:margin-right") == 0;
    // Recorded for plain sections too, so that closeSection() can tell whether there is an element
    // to end, even when sections are nested.
    m_sectionIsWritten.append(!isPlain);
    if (isPlain)
        return;

    const QString name = "Section" + QString::number(m_sectionCount++);
    m_styles.start("style:style", {{"style:name", name}, {"style:family", "section"}});
    m_styles.start("style:section-properties", properties);
    // A section can be here for its margins alone and have no columns listed; it then counts as
    // one column. Widths are only worth writing for two or more.
    m_styles.start("style:columns", {{"fo:column-count", QString::number(qMax(1, columns.size()))}});
    if (columns.size() > 1) {
        for (const Properties &column : columns)
            m_styles.empty("style:column", column);
    }
    // Ends the columns, the section properties and the style, in that order.
    m_styles.end();
    m_styles.end();
    m_styles.end();
    m_current->start("text:section", {{"text:style-name", name}, {"text:name", name}});
}

void OdtGenerator::closeSection()
{
    // takeLast() has to run for plain sections as well, to keep the record in step. A close
    // without an open is ignored.
    if (!m_sectionIsWritten.isEmpty() && m_sectionIsWritten.takeLast())
        m_current->end();
}

// --- Running text ---

void OdtGenerator::openParagraph(const RVNGPropertyList &list)
{
    Properties properties(list);
    // ODF has no element for a page break to another kind of page: the style of the first
    // paragraph names the master page, so it must be set before the style is made.
    const QString masterPage = masterPageToStart();
    if (!masterPage.isEmpty())
        properties.set("style:master-page-name", masterPage);
    // The place is checked as well as the table, so a paragraph in a note or frame inside a cell
    // still gets the Standard parent.
    const bool isInTable = context().place == Cell && !m_tables.empty();
    const char *parent = !isInTable ? "Standard" : (m_tables.back().inHeaderRow ? "Table_Heading" : "Table_Contents");
    properties.set("style:parent-style-name", parent);
    // Tab stops are a nested list in the librevenge properties, so they are fetched separately and
    // handed over beside the plain values.
    const QString style = m_textStyles.paragraph(properties, Properties::children(list, "style:tab-stops"));
    m_current->start("text:p", {{"text:style-name", style}});
}

void OdtGenerator::closeParagraph()
{
    m_current->end();
}

void OdtGenerator::openSpan(const RVNGPropertyList &list)
{
    m_current->start("text:span", {{"text:style-name", m_textStyles.span(Properties(list))}});
}

void OdtGenerator::closeSpan()
{
    m_current->end();
}

void OdtGenerator::insertTab()
{
    m_current->empty("text:tab");
}

void OdtGenerator::insertSpace()
{
    m_current->empty("text:s");
}

void OdtGenerator::insertText(const RVNGString &text)
{
    m_current->text(QString::fromUtf8(text.cstr()));
}

void OdtGenerator::insertLineBreak()
{
    m_current->empty("text:line-break");
}

void OdtGenerator::insertField(const RVNGPropertyList &list)
{
    const Properties properties(list);
    // The field type is itself the name of the element, such as text:page-number. It is kept in a
    // variable because constData() points into it.
    const QByteArray type = properties.text("librevenge:field-type").toLatin1();
    if (type.isEmpty())
        return;
    Properties attributes = properties.only({"style:num-format"});
    if (type == "text:page-number")
        attributes.set("text:select-page", "current");
    m_current->empty(type.constData(), attributes);
}

// --- Lists ---

void OdtGenerator::defineListLevel(ListStyle::Kind kind, const Properties &properties)
{
    const int id = int(properties.number("librevenge:list-id"));
    const int level = int(properties.number("librevenge:level"));
    // listStyle is an index into m_listStyles and negative as long as this context has had no
    // list.
    const bool isSameList = context().listStyle >= 0 && m_listStyles[context().listStyle].id() == id;
    // A first level that counts from elsewhere is a new list, whatever its id; a deeper one goes on there.
    const bool countsFromElsewhere = kind == ListStyle::Ordered && properties.has("text:start-value")
        && properties.number("text:start-value") != 1;
    if (isSameList && !(level == 1 && countsFromElsewhere)) {
        // For the same id, a first level goes on counting, and so does a deeper one whose start
        // value isn't 1. A second level that starts at 1 or gives no start begins afresh. A first
        // level starting at 5 doesn't get here but makes a new list below.
        context().continuesNumbering = level == 1 || countsFromElsewhere;
    } else {
        // The number of styles so far makes the name unique, whatever the kind: OL0 may be
        // followed by UL1.
        const QString name = (kind == ListStyle::Ordered ? "OL" : "UL") + QString::number(m_listStyles.size());
        context().listStyle = int(m_listStyles.size());
        m_listStyles.emplace_back(kind, name, id);
        context().continuesNumbering = false;
    }
    if (!properties.has("librevenge:level"))
        return;
    // Several styles can share an id when a numbering was started anew, and all of them get the
    // level. Levels come counted from one but are stored from zero, so level 1 is passed as 0.
    for (ListStyle &style : m_listStyles) {
        if (style.id() == id)
            style.updateListLevel(level - 1, properties);
    }
}

void OdtGenerator::openListLevel(ListStyle::Kind kind, const Properties &properties)
{
    // Must come first, as it chooses the list style and the numbering used below. Then the open
    // paragraph is ended, because a list can't stand inside one.
    defineListLevel(kind, properties);
    closeListElement();
    QVector<bool> &levels = context().listItemIsOpen;
    if (!levels.isEmpty() && !levels.last()) {
        m_current->start("text:list-item"); // a list can stand in another only inside an item
        levels.last() = true;
    }
    // One entry for each open list, telling whether an item is open in it. Opening a second level
    // right after the first turns [false] into [true] for the helper item and then into [true,
    // false].
    levels.append(false);

    Properties attributes;
    // Only the outermost list names the style; nested lists inherit it and take the level that
    // fits their depth.
    if (levels.size() == 1)
        attributes.set("text:style-name", m_listStyles[context().listStyle].name());
    if (kind == ListStyle::Ordered && context().continuesNumbering)
        attributes.set("text:continue-numbering", "true");
    m_current->start("text:list", attributes);
}

void OdtGenerator::closeListItem()
{
    QVector<bool> &levels = context().listItemIsOpen;
    if (!levels.isEmpty() && levels.last()) {
        m_current->end();
        levels.last() = false;
    }
}

void OdtGenerator::closeListLevel()
{
    if (context().listItemIsOpen.isEmpty())
        return;
    // Ended from the inside out: paragraph, item, list. The item of the outer list stays open,
    // since this list stands in it, and is ended by the next item or the end of that list.
    closeListElement();
    closeListItem();
    m_current->end();
    context().listItemIsOpen.removeLast();
}

void OdtGenerator::openOrderedListLevel(const RVNGPropertyList &list)
{
    openListLevel(ListStyle::Ordered, Properties(list));
}

void OdtGenerator::openUnorderedListLevel(const RVNGPropertyList &list)
{
    openListLevel(ListStyle::Unordered, Properties(list));
}

void OdtGenerator::closeOrderedListLevel()
{
    closeListLevel();
}

void OdtGenerator::closeUnorderedListLevel()
{
    closeListLevel();
}

void OdtGenerator::openListElement(const RVNGPropertyList &list)
{
    Context &here = context();
    if (here.listItemIsOpen.isEmpty()) { // an item of no list is a paragraph
        openParagraph(list);
        here.listParagraphIsOpen = true;
        return;
    }
    // The previous item was kept open until now in case a nested list followed it.
    closeListItem();
    Properties properties(list);
    const QString masterPage = masterPageToStart();
    if (!masterPage.isEmpty())
        properties.set("style:master-page-name", masterPage);
    properties.set("style:parent-style-name", "Standard");
    // The index is valid here, because an open level means that defineListLevel() has chosen a
    // style in this context.
    properties.set("style:list-style-name", m_listStyles[here.listStyle].name());
    const QString style = m_textStyles.paragraph(properties, Properties::children(list, "style:tab-stops"));
    m_current->start("text:list-item");
    m_current->start("text:p", {{"text:style-name", style}});
    here.listItemIsOpen.last() = true;
    here.listParagraphIsOpen = true;
    here.continuesNumbering = false;
}

void OdtGenerator::closeListElement()
{
    // Ends the paragraph but not the item, as a deeper list that comes next has to go inside that
    // item.
    if (context().listParagraphIsOpen)
        m_current->end();
    context().listParagraphIsOpen = false;
}

// --- Tables ---

void OdtGenerator::openTable(const RVNGPropertyList &list)
{
    if (context().place == Note)
        return; // notes can't hold tables, only their text
    const Properties properties(list);
    const QString name = "Table" + QString::number(m_tableCount++);
    // A stack, because a cell can hold another table; rows and cells belong to the last entry.
    m_tables.push_back({name});

    Properties attributes{{"style:name", name}, {"style:family", "table"}};
    // A table that begins a page carries the master page in its own style, as there is no
    // paragraph before it that could.
    const QString masterPage = masterPageToStart();
    if (!masterPage.isEmpty())
        attributes.set("style:master-page-name", masterPage);
    m_styles.start("style:style", attributes);
    m_styles.empty("style:table-properties",
                   properties.only({"table:align", "fo:margin-left", "fo:margin-right", "style:width", "fo:break-before"}));
    m_styles.end();

    m_current->start("table:table", {{"table:name", name}, {"table:style-name", name}});
    int number = 0;
    for (const Properties &column : Properties::children(list, "librevenge:table-columns")) {
        // Columns count from one and rows from zero, so the first ones are Table0.Column1 and
        // Table0.Row0. The names only need to be unique.
        const QString columnName = name + ".Column" + QString::number(++number);
        m_styles.start("style:style", {{"style:name", columnName}, {"style:family", "table-column"}});
        m_styles.empty("style:table-column-properties", column);
        m_styles.end();
        m_current->empty("table:table-column", {{"table:style-name", columnName}});
    }
}

void OdtGenerator::openTableRow(const RVNGPropertyList &list)
{
    if (ignoresTables())
        return;
    const Properties properties(list);
    const QString name = m_tables.back().name + ".Row" + QString::number(m_tables.back().rows++);
    // Only one height is written, and the minimum wins when both are given, which lets the row
    // grow with its text.
    const char *height = properties.has("style:min-row-height") ? "style:min-row-height" : "style:row-height";
    m_styles.start("style:style", {{"style:name", name}, {"style:family", "table-row"}});
    // The value auto allows a row to be split between two pages.
    m_styles.empty("style:table-row-properties", properties.only({height}).with({{"fo:keep-together", "auto"}}));
    m_styles.end();

    // Also read by openParagraph() for the parent style and by closeTableRow() for the number of
    // elements to end, so it must hold until the row is closed.
    m_tables.back().inHeaderRow = properties.flag("librevenge:is-header-row");
    if (m_tables.back().inHeaderRow)
        m_current->start("table:table-header-rows");
    m_current->start("table:table-row", {{"table:style-name", name}});
}

void OdtGenerator::closeTableRow()
{
    if (ignoresTables())
        return;
    m_current->end();
    if (m_tables.back().inHeaderRow)
        m_current->end();
}

void OdtGenerator::openTableCell(const RVNGPropertyList &list)
{
    if (ignoresTables())
        return;
    const Properties properties(list);
    // Cells are numbered through the whole table and not anew for each row: after two rows of
    // three cells, the next is Cell6.
    const QString name = m_tables.back().name + ".Cell" + QString::number(m_tables.back().cells++);
    Properties look;
    const QMap<QByteArray, QString> &values = properties.values();
    for (auto value = values.begin(); value != values.end(); ++value) {
        // Only the formatting keys belong in the cell style. The spans are attributes of the cell
        // element and are picked out below.
        if (value.key().startsWith("fo:"))
            look.set(value.key().constData(), value.value());
    }
    look.set("fo:padding", "0.0382in");
    m_styles.start("style:style", {{"style:name", name}, {"style:family", "table-cell"}});
    m_styles.empty("style:table-cell-properties", look);
    m_styles.end();

    // clang-format off
    m_current->start("table:table-cell", properties.only({"table:number-columns-spanned", "table:number-rows-spanned"})
                                             .with({{"table:style-name", name}}));
    // clang-format on
    enter(Cell);
}

void OdtGenerator::closeTableCell()
{
    if (ignoresTables())
        return;
    // Puts the outer context back in force, with the state of a list that may be open around the
    // table.
    leave(Cell);
    m_current->end();
}

void OdtGenerator::insertCoveredTableCell(const RVNGPropertyList &)
{
    // ODF wants a placeholder wherever a spanning cell covers the grid. A cell two columns wide is
    // followed by one of these, or later cells would shift.
    if (!ignoresTables())
        m_current->empty("table:covered-table-cell");
}

void OdtGenerator::closeTable()
{
    if (ignoresTables())
        return;
    m_current->end();
    // After an inner table, the last entry is the outer one again, so its rows and cells go on
    // with their own counts.
    m_tables.pop_back();
}

// --- Notes, frames and what is in them ---

void OdtGenerator::leave(Place place)
{
    // Removes a context only if it is of the kind being closed, so an unmatched close changes
    // nothing. The outermost one stays, because context() needs an entry.
    if (context().place == place && m_contexts.size() > 1)
        m_contexts.pop_back();
}

void OdtGenerator::openNote(const char *noteClass, const char *idPrefix, const Properties &properties)
{
    const QString number = properties.text("librevenge:number");
    Properties attributes{{"text:note-class", noteClass}};
    // A note without a number gets no id, since the bare prefix would be the same for all such
    // notes. Number 3 of the footnotes becomes ftn3. The citation is written in either case.
    if (!number.isEmpty())
        attributes.set("text:id", idPrefix + number);
    m_current->start("text:note", attributes);
    m_current->start("text:note-citation");
    m_current->text(number);
    m_current->end();
    m_current->start("text:note-body");
    // The note's text gets a context of its own, so a list around the note isn't continued in it,
    // and openTable() knows to refuse tables.
    enter(Note);
}

void OdtGenerator::closeNote()
{
    leave(Note);
    // Ends the body and then the note; the citation was already ended in openNote().
    m_current->end();
    m_current->end();
}

void OdtGenerator::openFootnote(const RVNGPropertyList &list)
{
    openNote("footnote", "ftn", Properties(list));
}

void OdtGenerator::closeFootnote()
{
    closeNote();
}

void OdtGenerator::openEndnote(const RVNGPropertyList &list)
{
    openNote("endnote", "edn", Properties(list));
}

void OdtGenerator::closeEndnote()
{
    closeNote();
}

void OdtGenerator::openComment(const RVNGPropertyList &)
{
    m_current->start("office:annotation");
    // Treated as a note, so tables are refused here too. An annotation has no separate body
    // element, hence the single end() in closeComment().
    enter(Note);
}

void OdtGenerator::closeComment()
{
    leave(Note);
    m_current->end();
}

void OdtGenerator::openFrame(const RVNGPropertyList &list)
{
    // Anchoring to the paragraph is only the default; an anchor type in the list replaces it.
    const Properties properties = Properties{{"text:anchor-type", "paragraph"}}.with(Properties(list));
    // One number ties the names together: the first frame has the styles GraphicFrame_0 and fr0
    // and is called Object0.
    const QString number = QString::number(m_frameCount++);
    const QString commonName = "GraphicFrame_" + number;
    const QString name = "fr" + number;

    m_frameStyles.start("style:style", {{"style:name", commonName}, {"style:family", "graphic"}});
    m_frameStyles.empty("style:graphic-properties",
                        properties.only({"text:anchor-type", "text:anchor-page-number", "svg:x", "svg:y", "svg:width", "svg:height",
                                         "style:rel-width", "style:rel-height", "fo:max-width", "fo:max-height", "style:wrap"}));
    m_frameStyles.end();

    // clang-format off
    const Properties usualPlace{{"style:horizontal-pos", "left"}, {"style:horizontal-rel", "paragraph"},
                                {"style:vertical-pos", "top"}, {"style:vertical-rel", "page-content"},
                                {"draw:ole-draw-aspect", "1"}};
    // clang-format on
    m_styles.start("style:style",
                   {{"style:name", name}, {"style:family", "graphic"}, {"style:parent-style-name", commonName}});
    // Values from the list replace the usual ones singly. If it only gives "right" as the
    // horizontal position, the frame is still placed relative to the paragraph and at the top of
    // the page content.
    m_styles.empty("style:graphic-properties",
                   usualPlace.with(properties.only({"style:horizontal-pos", "style:horizontal-rel", "style:vertical-pos",
                                                    "style:vertical-rel", "fo:max-width", "fo:max-height"})));
    m_styles.end();

    // Anchor, position and size are repeated on the frame element, in addition to the common
    // style.
    const Properties place = properties.only({"text:anchor-type", "text:anchor-page-number", "svg:x", "svg:y",
                                              "svg:width", "svg:height", "style:rel-width", "style:rel-height"});
    m_current->start("draw:frame", place.with({{"draw:style-name", name}, {"draw:name", "Object" + number}}));
    enter(Frame);
}

void OdtGenerator::closeFrame()
{
    leave(Frame);
    m_current->end();
}

void OdtGenerator::openTextBox(const RVNGPropertyList &)
{
    // A text box is written only directly in a frame, the one place where draw:text-box may stand.
    if (context().place != Frame)
        return;
    m_current->start("draw:text-box");
    enter(TextBox);
}

void OdtGenerator::closeTextBox()
{
    if (context().place != TextBox)
        return;
    leave(TextBox);
    m_current->end();
}

void OdtGenerator::insertBinaryObject(const RVNGPropertyList &list)
{
    const Properties properties(list);
    const QString base64 = properties.text("office:binary-data");
    // Needs a frame directly around it, some data and a known type; otherwise nothing is inserted.
    if (context().place != Frame || base64.isEmpty() || !properties.has("librevenge:mime-type"))
        return;
    if (properties.text("librevenge:mime-type") == "image/x-wpg") {
        // WordPerfect graphics are turned into an ODF drawing, because office programs can't be
        // expected to show the format itself. If the conversion gives nothing, the frame stays
        // without content.
        const QByteArray drawing = OdgGenerator::convert(QByteArray::fromBase64(base64.toLatin1()));
        if (drawing.isEmpty())
            return;
        m_current->start("draw:object");
        // The drawing is finished markup and is added as such, whereas the base64 below is written
        // as text, without being decoded first.
        m_current->add(drawing);
        m_current->end();
    } else {
        m_current->start("draw:image");
        m_current->start("office:binary-data");
        m_current->text(base64);
        m_current->end();
        m_current->end();
    }
}
