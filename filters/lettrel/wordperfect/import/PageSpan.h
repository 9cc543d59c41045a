// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Markup.h"

#include <memory>

/// Pages in a row that share their size, margins, headers and footers.
class PageSpan
{
public:
    /// Pages are counted through the document, from 1.
    PageSpan(const Properties &properties, int firstPage);

    int firstPage() const { return m_firstPage; }
    int pageCount() const;
    static QString masterPageName(int page);

    /// The text of a header or footer, to be written. A second one takes the place of the first.
    enum Part {
        Header,
        HeaderLeft,
        Footer,
        FooterLeft,
    };
    Markup &content(Part part);

    void writePageLayout(Markup &output, int number) const;
    void writeMasterPages(Markup &output, int layoutNumber, bool isLastSpan) const;

private:
    void writeParts(Markup &output, Part right, Part left) const;

    Properties m_properties;
    int m_firstPage;
    std::unique_ptr<Markup> m_contents[4];
};
