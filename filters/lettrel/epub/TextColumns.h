// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>
#include <QVector>

class BookStyles;
class VyXmlElement;

/// What a line has between two tabs, before the first or behind the last one.
struct TextColumn {
    double width = 0; ///< That it takes at least, in points; 0 for text that just goes on.
    double gap = 0; ///< Behind that.
    const char *align = nullptr; ///< Null for text that begins where its column does.
    bool isAtEdge = false; ///< Such as the page numbers of a table of contents.
    bool isRightToLeft = false;
    int blanks = 0; ///< That fill it roughly where nothing else can.
    QString leader; ///< The line on the rest of it, as CSS calls it; empty for none.
    double leaderWidth = 0; ///< In points.
};

/**
 * The columns that a paragraph makes with tabs, for each line one behind the other.
 *
 * Where text ends depends on the reader's letters. Here it is estimated, only to know which tab stop is the next; so
 * columns stand in line as long as the text is shorter than its column.
 */
QVector<TextColumn> textColumns(const VyXmlElement &paragraph, const BookStyles &styles);
