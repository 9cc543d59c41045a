// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <MarkupBuffer.h>
#include <memory>
#include <Parser.h>
#include <vector>
#include <VyGenStyle.h>

class VyGenStyles;

/**
 * Turns sections into master pages with their page layouts, headers and footers.
 *
 * A section that goes on in the middle of a page stays on the master page that is there. Its own headers begin with the next page.
 */
class MasterPages
{
public:
    MasterPages(VyGenStyles &styles, bool areMarginsMirrored);
    ~MasterPages();

    /// For all pages; both may be empty.
    void setBackground(const QString &color, const QString &picturePath);

    void startSection(const WordBin::Word97::SEP &section, int number);
    bool hasPaperOf(const WordBin::Word97::SEP &section) const; ///< Whether the present pages do.
    void endSection(const WordBin::Word97::SEP &section);

    /// Whether the present section has pages of its own to put headers on.
    bool takesHeaders() const { return !m_pages.empty(); }
    VyXmlWriter &startHeader(WordBin::HeaderData::Type type);
    void endHeader();
    /// To be called behind the headers of a section; `isOnFirstPage` says that the pages before it are surely only one.
    void endHeaders(bool isOnFirstPage);

    /// Lets a paragraph or table of the body begin the pages that are due, some only with a new page; false when there are none.
    bool startPages(VyGenStyle &style, bool isNewPage);

private:
    struct Page {
        QString name;
        VyGenStyle layout, master;
        bool hasHeader = false, hasFooter = false;
        QString headers = {};
    };

    void addPage(const WordBin::Word97::SEP &section, const QString &name, const QString &next, bool isFirst);
    VyGenStyle pageLayout(const WordBin::Word97::SEP &section, bool isFirst) const;

    VyGenStyles &m_styles;
    bool m_areMarginsMirrored;
    QString m_background, m_backgroundPicture;
    std::vector<Page> m_pages; // the one of all pages, then that of the first page if it differs
    WordBin::Word97::SEP m_lastSection;
    bool m_isMidPage = false; // where the present section begins
    QString m_pendingName, m_nameFromNextPage, m_presentName;
    QString m_presentHeaders;
    std::unique_ptr<MarkupBuffer> m_header;
    WordBin::HeaderData::Type m_headerType = WordBin::HeaderData::HeaderOdd;
    QString m_evenHeader; // waits for that of the odd pages, behind which it belongs
    int m_headerCount = 0;
};
