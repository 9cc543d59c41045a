// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxBorders.h"
#include "DocxFieldStack.h"
#include "DocxLists.h"
#include "DocxSection.h"
#include "DocxXmlDocumentReaderContext.h"

struct DocxTable;

/// A letter that hangs into the paragraph after its own.
struct DocxDropCap {
    QString text; ///< Markup; empty: there is none.
    int lines = 0;
    qreal distance = 0; ///< Points.
};

/// The paragraph being read.
struct DocxParagraph {
    QString pendingMarkup; ///< What was waiting for a paragraph.
    DocxDropCap dropCap;
    bool isDropCap = false; ///< It is that letter.

    bool isListItem = false;
    bool hasNumbering = false; ///< Its own, if only to say that it has none.
    QString numId;
    int listLevel = 0; ///< From 0.
    int outlineLevel = -1;
    DocxTabStops tabStops;
    DocxAutomaticSpaces automaticSpaces;
    DocxFrame frame;

    std::optional<DocxSection> section; ///< The one that ends with it.
    int reachedPages = 0; ///< As far as the program that wrote it could tell.
    bool hasBreak = false; ///< Of a page or column, inside it.
};

/// A note that waits for its mark, which is the next text.
struct DocxNote {
    const char *noteClass = nullptr;
    QString id, body;
};

/// Where a w:drawing stands. Lengths are EMU.
struct DocxDrawingPlace {
    bool isInline = false;
    QString name, title, description;
    int zIndex = 0;
    QString relativeX, relativeY, alignX, alignY;
    int offsetX = 0, offsetY = 0;

    QString textAbove; ///< Markup: what the text of a shape can't hold, such as page numbers, stands in a box above it.
    VyGenStyle styleOfText{VyGenStyle::GraphicAutoStyle, "graphic"};
};

/**
 * A text that stands by itself: that of the pages, or what a cell, box, note, header or comment holds.
 *
 * All that is open or waiting in one is a member here, so that nothing of it reaches into another.
 */
struct DocxText {
    enum Place {
        OnPage, ///< It has frames, breaks and drop caps.
        InCell,
        InBox,
    };

    DocxText(Place place = OnPage)
        : place(place)
    {
    }

    Place place;
    DocxParagraph *paragraph = nullptr; ///< Null between paragraphs.
    DocxTable *table = nullptr; ///< The one that is being read, or whose cell this is; null outside tables.

    DocxFieldStack fields;
    QString openLink; ///< The one around the text being read, which can't stand in another; empty: none.
    QString linkOfRuns; ///< That each run has to write itself.
    DocxNote note;
    DocxBorders borders; ///< Of the paragraph or run being read: they frame its drawings.
    DocxDrawingPlace drawing;

    QString pendingMarkup; ///< Bookmarks and the like, for the start of the next paragraph.
    QString pendingFrames; ///< Also floating tables: for the next paragraph that doesn't stand in one itself.
    QString pendingBreak; ///< Before the next block: page or column.
    DocxDropCap dropCap;
    struct Frame {
        DocxFrame place;
        QString text;
        DocxListEnds listsBefore;
    } frame; ///< It may get more paragraphs.
    struct Neighbour {
        bool isEdge = true; ///< There is no paragraph above: a page, cell or box begins.
        QString numId;
        qreal space = 0; ///< Below it, if another paragraph follows.
    } neighbour;
};
