// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxSection.h"

#include <QColor>
#include <QVector>

class DocxReader;
class VyGenStyles;

/**
 * Which block of the text begins which pages.
 *
 * What the pages of a section look like stands at its end, and one that begins in the middle of a page changes the
 * headers from the next page on. So a block that may begin pages gets a style of its own, which is told their name later.
 */
class DocxPageFlow
{
public:
    DocxPageFlow(DocxReader &filter, VyGenStyles &styles);

    void setBackground(const QColor &color, const QString &image);

    /// The next block opens a section.
    bool isSectionDue() const { return m_isSectionDue; }
    /// Before each block, a paragraph or table. Gives what its style has to name as its master page; empty for most.
    QString startBlock(bool hasPageBreak);
    /// The style of the block that has just been given a name.
    void setBlockStyle(const QString &name);
    /// The block went over so many ends of pages when it was last laid out.
    void reachPages(int count) { m_reachedPages += count; }

    /// Gives the columns that only the section's text has, not its whole pages.
    QString endSection(DocxSection section, bool isLast);
    void finish(); ///< No section follows.

private:
    struct Block {
        QString style;
        bool hasPageBreak = false;
        int pagesBefore = 0; ///< Of those that its section has reached.
    };
    struct Pages {
        DocxSection section;
        int count; ///< Until others follow; 0: the next page will be the first.
    };

    void setMasterPage(const Block &block, const QString &name);
    void setPageNumber(const Block &block, const DocxSection &section, int pagesBefore);
    QString insertPage(const DocxSection &section, bool isFirst, const QString &next);
    VyGenStyle pageLayout(const DocxSection &section, bool hasHeader, bool hasFooter);

    DocxReader &m_filter;
    VyGenStyles &m_styles;
    QColor m_backgroundColor;
    QString m_backgroundImage;

    bool m_isSectionDue = true;
    Block m_first, m_later; ///< Of the section being read: the one that opens it, and the first of a page after that.
    Block *m_started = nullptr; ///< One of them, while its style has no name.
    int m_reachedPages = 0, m_pageBreaks = 0; ///< By the section being read.

    Block m_block; ///< The one that the present pages begin with.
    QVector<Pages> m_pages; ///< They follow each other, and look different.
    bool m_hasPagesBefore = false;
    int m_blockCount = 0;
};
