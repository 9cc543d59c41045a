// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageTabs.h"

#include <algorithm>
#include <QRegularExpression>
#include <QTextCursor>
#include <QTextDocument>

namespace
{
// Turns the columns of an HTML page into tab stops of a text document. The constructor records one
// stop for each tab it finds in the HTML, and applyTo deals them out in the same order to the tabs
// of the paragraphs. Stops at the edge of the page are only marked there; moveEdge must give them
// their place once the width of the line is known, and again when it changes.
constexpr double pixelsPerPoint = 96 / 72.0;
constexpr int hasEdge = QTextFormat::UserProperty + 1; // the last stop of the paragraph is at the edge of the page
}

PageTabs::PageTabs(const QString &html)
{
    // A match without any named group is the start of a line, which sets the columns back to 0.
    static const QRegularExpression parts("<(?:p|h[1-6]|br)\\b"
                                          "|min-width: (?<width>\\d+)pt(?:; text-align: (?<align>center|right))?(?:; margin-right: (?<gap>\\d+)pt)?\""
                                          "|<span style=\"(?<edge>float): (?:left|right)\">"
                                          "|(?<tab>\\t)</span>");
    double start = 0, end = 0; // of the column
    for (auto found = parts.globalMatch(html); found.hasNext();) {
        const QRegularExpressionMatch part = found.next();
        if (!part.captured("tab").isEmpty()) {
            // Recorded even at position 0, because applyTo finds a tab's stop by counting.
            m_tabs.append(QTextOption::Tab(end, QTextOption::LeftTab));
            start = end;
        } else if (!part.captured("edge").isEmpty() && !m_tabs.isEmpty()) {
            m_tabs.last() = QTextOption::Tab(atEdge, QTextOption::RightTab);
        } else if (!part.captured("width").isEmpty()) {
            const double width = part.captured("width").toDouble() * pixelsPerPoint;
            const QString align = part.captured("align");
            // The column after a tab decides its kind. With a start of 96 and a width of 72pt,
            // which is 96 pixels, the stop is at 192 for right and at 144 for center.
            if (!align.isEmpty() && !m_tabs.isEmpty())
                m_tabs.last() = align == "right" ? QTextOption::Tab(start + width, QTextOption::RightTab) : QTextOption::Tab(start + width / 2, QTextOption::CenterTab);
            end = start + width + part.captured("gap").toDouble() * pixelsPerPoint;
        } else {
            start = end = 0;
        }
    }
}

void PageTabs::applyTo(QTextDocument &text) const
{
    int first = 0;
    for (QTextBlock block = text.begin(); block.isValid(); block = block.next()) {
        const int count = block.text().count('\t');
        QList<QTextOption::Tab> stops;
        bool isAtEdge = false;
        for (const QTextOption::Tab &tab : m_tabs.mid(first, count)) {
            isAtEdge |= tab.position == atEdge;
            if (tab.position > 0 && !stops.contains(tab))
                stops.append(tab);
        }
        first += count;
        std::sort(stops.begin(), stops.end(), [](const QTextOption::Tab &a, const QTextOption::Tab &b) { return a.position < b.position; });
        // Added after sorting: its -1 would come first, but moveEdge takes the last stop for the
        // edge.
        if (isAtEdge)
            stops.append(QTextOption::Tab(atEdge, QTextOption::RightTab));
        if (stops.isEmpty())
            continue;
        QTextBlockFormat format = block.blockFormat();
        format.setTabPositions(stops);
        format.setProperty(hasEdge, isAtEdge);
        QTextCursor(block).setBlockFormat(format);
    }
}

void PageTabs::moveEdge(QTextDocument &text, double width)
{
    for (QTextBlock block = text.begin(); block.isValid(); block = block.next()) {
        QTextBlockFormat format = block.blockFormat();
        if (!format.boolProperty(hasEdge))
            continue;
        QList<QTextOption::Tab> stops = format.tabPositions();
        // Stops count from where the text starts. A line of 640 with a left margin of 20 gets its
        // stop at 619.
        stops.last().position = width - format.leftMargin() - format.rightMargin() - format.textIndent() - 1;
        format.setTabPositions(stops);
        QTextCursor(block).setBlockFormat(format);
    }
}
