// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "LinkNames.h"
#include "ListNumbers.h"

#include <QSize>
#include <QVector>
#include <VyXmlElement.h>
#include <VyXmlWriter.h>

class BookStyles;

/// An element of the output, open as long as this object lives.
class HtmlElement
{
public:
    HtmlElement(VyXmlWriter &writer, const char *name)
        : m_writer(writer)
    {
        m_writer.startElement(name);
    }
    ~HtmlElement()
    {
        m_writer.addTextNode(""); // browsers take a tag that closes itself for one that stays open
        m_writer.endElement();
    }
    HtmlElement(const HtmlElement &) = delete;
    HtmlElement &operator=(const HtmlElement &) = delete;

private:
    VyXmlWriter &m_writer;
};

/**
 * Walks through a text document and hands each thing that means something in a book to a handler.
 *
 * An element without a handler is passed over, its content is not. Text boxes and
 * the texts of shapes wait until the paragraph around them has ended, since a
 * paragraph can't hold another.
 *
 * Pictures that text flows around come before the text, which would have to make room in the middle of a line.
 *
 * Documents write one list in many parts. Those in a row become one list again,
 * and headings with numbers, which are parts of lists too, stand by themselves.
 */
class OdtTextWalker
{
public:
    /// What only editors see: deleted and hidden text, comments, forms, the recipes of indexes.
    static bool isHidden(const VyXmlElement &element);
    /// As many as the element stands for, and none that breaks a line or vanishes beside another.
    static QString blanks(const VyXmlElement &element);
    /// The text as a title, in one line and without notes.
    static QString titleText(const VyXmlElement &element);

protected:
    struct ListStart {
        QString styleName;
        ListLevel level;
        bool isCounted; ///< By the reader; otherwise the items bring their numbers.
        uint first; ///< The number of the first item.
        int skipped; ///< The number of levels above without an item.
        bool isRightToLeft;
    };

    struct Note {
        QString id; ///< "note1"
        QString citation;
        VyXmlElement body;
        bool isAtEnd; ///< Of the book.
        QString citedIn; ///< The page, where there are several.
    };

    explicit OdtTextWalker(const BookStyles &styles);
    virtual ~OdtTextWalker();

    void handleInside(const VyXmlElement &element);
    void handleNode(const VyXmlNode &node);
    void writeWaitingLabel();
    enum Order {
        AboveText,
        BesideText,
        BelowText,
    };
    /// The pictures of this paragraph that don't stand in its text.
    void writeFloating(Order order);
    void handleElement(const VyXmlElement &element);

    /// The label stands in the first line of what `element` holds.
    void handleLabelled(const QString &label, const VyXmlElement &element);
    virtual void writeLabel(const QString &label);
    virtual void writeItemLabel(const QString &label); ///< Before the text of a list item that nobody counts.

    virtual VyXmlWriter &writer() = 0;
    virtual void handleParagraph(const VyXmlElement &element) = 0;
    virtual void handleHeading(const VyXmlElement &element) = 0;
    virtual void handleSpan(const VyXmlElement &element) = 0;
    virtual void handleLink(const VyXmlElement &element) = 0; ///< References inside the text, too.
    virtual void handleBookmark(const VyXmlElement &element) = 0; ///< And whatever else references lead to.
    /// Writes the mark in the text, and notes what the note needs to lead back there.
    virtual void cite(Note &note) = 0;
    void writeNotes(QVector<Note> &notes);
    virtual void startNote(const Note &note) = 0;
    virtual void handleTable(const VyXmlElement &element) = 0;
    virtual void handleSection(const VyXmlElement &element) = 0;
    virtual void handleTab(const VyXmlElement &element) = 0;
    virtual void handleLineBreak(const VyXmlElement &element);
    /// Opens what a picture outside of lines needs around it; false if that is nothing.
    virtual bool startPlace(const VyXmlElement &frame) = 0;
    /// `images` are different forms of the same picture, the best one first.
    virtual void handlePicture(const VyXmlElement &frame, const QVector<VyXmlElement> &images) = 0;
    /// False if there is nothing to be seen.
    virtual bool handleDrawing(const QVector<VyXmlElement> &shapes) = 0;
    /// Each opens an element, which may still get attributes.
    virtual void startBox(const VyXmlElement &box);
    virtual void startList(const ListStart &list) = 0;
    virtual void startItem(bool isCounted);
    /// Whether readers number such a list by themselves; otherwise the numbers are part of the text.
    virtual bool areCounted(const ListLevel &level, uint first) const = 0;
    void endElement();

    /// What links may call the next heading.
    static QStringList namesOf(const VyXmlElement &heading, HeadingNames &names);
    static bool hasContent(const VyXmlElement &element);
    /// What a list begins with; any other element is that itself.
    static VyXmlElement firstBlock(const VyXmlElement &element);
    /// The rows in and below `element`, those that stand on each page apart.
    static void collectRows(const VyXmlElement &element, QVector<VyXmlElement> &headRows, QVector<VyXmlElement> &rows);
    /// How often a row, column or cell is to be written. Tables in repeated cells may repeat theirs, so all copies together have a limit.
    int copies(const VyXmlElement &element, const char *attribute);
    static QVector<VyXmlElement> columnsOf(const VyXmlElement &table);
    /// Those that others cover give way.
    static QVector<VyXmlElement> cellsOf(const VyXmlElement &row);
    void addSpans(const VyXmlElement &cell);
    /// Of its width, in percent, by column; empty if the document leaves them open.
    QVector<double> columnShares(const VyXmlElement &table);
    /// Whether readers write the numbers of the list as the document does: "1." and not "(1)".
    static bool hasPlainNumbers(const ListLevel &level);
    /// Whether all text of a paragraph stands in spans with a value of their own for the CSS property.
    bool partsDecide(const VyXmlElement &paragraph, const QString &property) const;
    struct Joints {
        bool above = false, below = false;
    };
    /// On which sides the document leaves out the space of the paragraph, as in lists. To be asked once for each, in their order.
    Joints jointsOf(const VyXmlElement &paragraph);
    static QSize pixelSize(const VyXmlElement &frame);

    enum Place {
        InText,
        AtLeft,
        AtRight,
        Alone, ///< Without text on either side.
    };
    static bool isTextBox(const VyXmlElement &frame);
    Place placeOf(const VyXmlElement &frame) const;
    /// Where a picture stands that is alone: "left", "center" or "right".
    QString sideOf(const VyXmlElement &frame) const;
    /// Such as an arrow from one cell of a table to another: it takes no room.
    bool liesOverCells(const VyXmlElement &shape) const;
    PictureLook lookOf(const VyXmlElement &frame) const;

    /// An address that leads to the same place from everywhere; empty if `href` is none.
    static QString webAddress(const QString &href);

    const BookStyles &m_styles;
    QVector<Note> m_footnotes; ///< That wait for their place.
    QVector<Note> m_endnotes;

private:
    using Handler = void (OdtTextWalker::*)(const VyXmlElement &);
    struct HandlerOfElement;
    static const HandlerOfElement *findHandler(const VyXmlElement &element);

    void handleStyled(const VyXmlElement &element, Handler handler);
    void handleBlock(const VyXmlElement &element, Handler handler);
    void handleAnyParagraph(const VyXmlElement &element);
    void handleAnyHeading(const VyXmlElement &element);
    void handleAnySpan(const VyXmlElement &element);
    void handleNote(const VyXmlElement &element);
    void handleNumber(const VyXmlElement &element);
    void handleBlank(const VyXmlElement &element);
    void handleReading(const VyXmlElement &element);
    struct OpenLevel;
    struct OpenList;
    void handleList(const VyXmlElement &list);
    void writeItems(OpenList &output, const VyXmlElement &list, const QString &aroundStyle, int level);
    void openItem(OpenList &output, const VyXmlElement &item, const QString &styleName, int level);
    void openLevel(QVector<OpenLevel> &levels, const VyXmlElement &item, uint number, const QString &styleName, int level);
    void closeLevels(OpenList &output, int level);
    void handleFrame(const VyXmlElement &frame);
    void handleShape(const VyXmlElement &shape);
    void collectFloating(const VyXmlElement &element);
    Order orderOf(const VyXmlElement &frame) const;
    void handleGroup(const VyXmlElement &group);
    void writeLeading(const VyXmlElement &paragraph);
    struct Boxes;
    void collectBoxes(const VyXmlElement &element, Boxes &boxes) const;
    void writeBoxes(const QVector<VyXmlElement> &boxes);
    void writeBox(const VyXmlElement &box);
    static void collectTitleText(const VyXmlElement &element, QString &title);

    bool m_inParagraph = false;
    bool m_isInvisible = false; // the text here
    QString m_font; // of it
    QVector<VyXmlElement> m_waitingBoxes;
    QVector<VyXmlElement> m_floating; // pictures of this paragraph that don't stand in its text
    bool m_isFloating = false; // what is written now
    QVector<VyXmlElement> m_leading; // boxes of this paragraph that are written already
    VyXmlElement m_joined; // the next paragraph, if it has no space above
    ListNumbers m_listNumbers;
    int m_joinedLists = 0; // that follow and are written already
    struct Label {
        QString text;
        bool isOfItem = false;
    };
    Label m_label; // for the next text
    int m_noteCount = 0;
    qint64 m_roomForCopies = 1000000;
};
