// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ListStyle.h"
#include "PageSpan.h"
#include "TextStyles.h"

#include <vector>

/**
 * Writes an ODF text while libwpd reads a WordPerfect document to it.
 *
 * Styles, pages and text come in turns, but stand apart in the package: each
 * grows in a piece of markup of its own, and the entries are put together once
 * the document has ended.
 */
class OdtGenerator : public librevenge::RVNGTextInterface
{
public:
    OdtGenerator();
    ~OdtGenerator() override;

    // WPDReader asks for these only once the parser has returned: flatXml() alone when it prints,
    // or else stylesXml(), contentXml() and metaXml(), in that order.
    QByteArray metaXml();
    QByteArray stylesXml();
    QByteArray contentXml();
    QByteArray flatXml(); ///< All of them in one.

    // The document
    void setDocumentMetaData(const librevenge::RVNGPropertyList &list) override;
    // Nothing is left to set up here: m_current and the bottom entry of m_contexts are in place
    // from construction on.
    void startDocument(const librevenge::RVNGPropertyList &) override { }
    // Nothing is put together here. The reader calls the functions above after the parser has come
    // back without an error.
    void endDocument() override { }
    void openPageSpan(const librevenge::RVNGPropertyList &list) override;
    void closePageSpan() override { }
    void openHeader(const librevenge::RVNGPropertyList &list) override;
    void closeHeader() override;
    void openFooter(const librevenge::RVNGPropertyList &list) override;
    void closeFooter() override;
    void openSection(const librevenge::RVNGPropertyList &list) override;
    void closeSection() override;

    // Running text
    void openParagraph(const librevenge::RVNGPropertyList &list) override;
    void closeParagraph() override;
    void openSpan(const librevenge::RVNGPropertyList &list) override;
    void closeSpan() override;
    void insertTab() override;
    void insertSpace() override;
    void insertText(const librevenge::RVNGString &text) override;
    void insertLineBreak() override;
    void insertField(const librevenge::RVNGPropertyList &list) override;

    // Lists
    void openOrderedListLevel(const librevenge::RVNGPropertyList &list) override;
    void openUnorderedListLevel(const librevenge::RVNGPropertyList &list) override;
    void closeOrderedListLevel() override;
    void closeUnorderedListLevel() override;
    void openListElement(const librevenge::RVNGPropertyList &list) override;
    void closeListElement() override;

    // Tables
    void openTable(const librevenge::RVNGPropertyList &list) override;
    void openTableRow(const librevenge::RVNGPropertyList &list) override;
    void closeTableRow() override;
    void openTableCell(const librevenge::RVNGPropertyList &list) override;
    void closeTableCell() override;
    void insertCoveredTableCell(const librevenge::RVNGPropertyList &list) override;
    void closeTable() override;

    // Notes, frames and what is in them
    void openFootnote(const librevenge::RVNGPropertyList &list) override;
    void closeFootnote() override;
    void openEndnote(const librevenge::RVNGPropertyList &list) override;
    void closeEndnote() override;
    void openComment(const librevenge::RVNGPropertyList &list) override;
    void closeComment() override;
    void openFrame(const librevenge::RVNGPropertyList &list) override;
    void closeFrame() override;
    void openTextBox(const librevenge::RVNGPropertyList &list) override;
    void closeTextBox() override;
    void insertBinaryObject(const librevenge::RVNGPropertyList &list) override;

    // What WordPerfect documents don't have or ODF doesn't need
    void definePageStyle(const librevenge::RVNGPropertyList &) override { }
    // The interface declares its callbacks pure virtual, so even those without a use need an empty
    // body, or no OdtGenerator could be created.
    void defineEmbeddedFont(const librevenge::RVNGPropertyList &) override { }
    void defineParagraphStyle(const librevenge::RVNGPropertyList &) override { }
    void defineCharacterStyle(const librevenge::RVNGPropertyList &) override { }
    void defineSectionStyle(const librevenge::RVNGPropertyList &) override { }
    // The words of a link still arrive through insertText(), so leaving this empty loses the
    // target but not the text.
    void openLink(const librevenge::RVNGPropertyList &) override { }
    void closeLink() override { }
    void insertEquation(const librevenge::RVNGPropertyList &) override { }
    void openGroup(const librevenge::RVNGPropertyList &) override { }
    void closeGroup() override { }
    void defineGraphicStyle(const librevenge::RVNGPropertyList &) override { }
    void drawRectangle(const librevenge::RVNGPropertyList &) override { }
    void drawEllipse(const librevenge::RVNGPropertyList &) override { }
    void drawPolygon(const librevenge::RVNGPropertyList &) override { }
    void drawPolyline(const librevenge::RVNGPropertyList &) override { }
    void drawPath(const librevenge::RVNGPropertyList &) override { }
    void drawConnector(const librevenge::RVNGPropertyList &) override { }

private:
    // Tells what the innermost text stands in. Of these, Note has a say in ignoresTables()
    // whatever tables are open.
    enum Place {
        Body,
        Cell,
        Note,
        Frame,
        TextBox,
    };
    /// Text inside text starts afresh: its lists are not those around it.
    struct Context {
        explicit Context(Place place)
            : place(place)
        {
        }

        Place place;
        // An index and not a pointer, since m_listStyles may move its elements when it grows. -1
        // lies outside the vector and means that no list style has been chosen yet.
        int listStyle = -1; // of m_listStyles
        bool continuesNumbering = false;
        bool listParagraphIsOpen = false;
        QVector<bool> listItemIsOpen; // for each open level
    };
    struct Table {
        QString name;
        int rows = 0;
        int cells = 0;
        bool inHeaderRow = false;
    };

    // Calling back() on an empty vector is undefined, so the Body entry from construction has to
    // stay and each leave() needs its enter(). Don't keep the reference across enter(): the vector
    // may move its elements when it grows.
    Context &context() { return m_contexts.back(); }
    // The new context starts from the defaults: no list style, no numbering to continue and no
    // open list items. Whatever the outer text had open waits untouched below it.
    void enter(Place place) { m_contexts.emplace_back(place); }
    void leave(Place place);
    QString masterPageToStart();
    void openPageText(const librevenge::RVNGPropertyList &list, PageSpan::Part part, PageSpan::Part leftPart);

    void defineListLevel(ListStyle::Kind kind, const Properties &properties);
    void openListLevel(ListStyle::Kind kind, const Properties &properties);
    void closeListLevel();
    void closeListItem();

    // m_tables is shared by all contexts, so a note inside a cell still finds the table around it
    // there. With one table open, this is false in the Cell context and true once a Note is
    // entered. Only the innermost context counts: in a TextBox within that note, m_tables decides
    // again.
    bool ignoresTables() const { return m_contexts.back().place == Note || m_tables.empty(); }
    void openNote(const char *noteClass, const char *idPrefix, const Properties &properties);
    void closeNote();

    void writeCommonStyles(VyXmlWriter &xml);
    void writeMasterPages(VyXmlWriter &xml);
    void writeText(VyXmlWriter &xml);
    QByteArray automaticStyles();
    QByteArray fontFaces();

    Markup m_metadata;
    Markup m_body;
    // For a header or footer it points to markup that a PageSpan owns through a unique_ptr, so it
    // stays valid when m_pageSpans grows. It dangles once content() is called again for the same
    // part of that span, as this destroys the earlier markup. At first it points into this very
    // object, so a plain copy of the generator would write to the body of the other one.
    Markup *m_current = &m_body; // or a header or footer
    Markup m_homeless; // headers and footers without a page

    std::vector<PageSpan> m_pageSpans;
    bool m_startsPageSpan = false;
    QVector<bool> m_sectionIsWritten; // for each open section
    std::vector<Context> m_contexts{Context(Body)};

    // One for the whole document, because names are counted from its own maps. A second TextStyles
    // would give out S0 and Span0 again for different looks.
    TextStyles m_textStyles;
    Markup m_frameStyles; // common ones
    Markup m_styles; // automatic ones
    // Contexts refer to these by index, so entries must not be removed or reordered while a
    // context is open.
    std::vector<ListStyle> m_listStyles;
    std::vector<Table> m_tables; // those open
    // m_tables shrinks as tables are closed, so its size can't serve as a running number; this
    // count is kept apart from it.
    int m_tableCount = 0;
    int m_sectionCount = 0;
    int m_frameCount = 0;
};
