// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QTextBlock>
#include <QTextOption>
#include <QVector>

/**
 * The tab stops of a book's page.
 *
 * A page has columns, and tabs between them for those who know no columns, as the text browser. Numbers at the edge of the page
 * move with it.
 */
class PageTabs
{
public:
    PageTabs() = default;
    explicit PageTabs(const QString &html);

    void append(const PageTabs &next) { m_tabs += next.m_tabs; }
    /// Gives all paragraphs their stops.
    void applyTo(QTextDocument &text) const;
    /// `width` is that of a line without margins.
    static void moveEdge(QTextDocument &text, double width);

private:
    static constexpr double atEdge = -1;

    QVector<QTextOption::Tab> m_tabs; // where each tab of the page leads, in pixels from the start of its line
};
