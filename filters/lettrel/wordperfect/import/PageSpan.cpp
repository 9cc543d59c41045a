// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageSpan.h"

namespace
{
// Indexed by PageSpan::Part, so the order here has to be that of the enum.
constexpr const char *partNames[] = {"style:header", "style:header-left", "style:footer", "style:footer-left"};

/// The first two names belong to the fixed styles.
QString layoutName(int number)
{
    // Number 0 becomes "PM2". A layout and the master pages that refer to it find each other only
    // if both are written with the same number.
    return "PM" + QString::number(number + 2);
}
}

PageSpan::PageSpan(const Properties &properties, int firstPage)
    : m_properties(properties)
    , m_firstPage(firstPage)
{
}

int PageSpan::pageCount() const
{
    // A missing or zero count reads as 0 and is raised to 1, so that a span has at least one page.
    return qMax(1, int(m_properties.number("librevenge:num-pages")));
}

QString PageSpan::masterPageName(int page)
{
    return "Page_Style_" + QString::number(page);
}

Markup &PageSpan::content(Part part)
{
    // The earlier markup is destroyed here, and references to it from a former call for the same
    // part go with it.
    m_contents[part] = std::make_unique<Markup>();
    return *m_contents[part];
}

void PageSpan::writePageLayout(Markup &output, int number) const
{
    const Properties usual{{"style:writing-mode", "lr-tb"}, {"style:footnote-max-height", "0in"}};
    output.start("style:page-layout", {{"style:name", layoutName(number)}});
    // The properties of the span win over the usual ones where both name the same attribute.
    output.start("style:page-layout-properties", usual.with(m_properties));
    // clang-format off
    output.empty("style:footnote-sep",
        {{"style:width", "0.0071in"}, {"style:distance-before-sep", "0.0398in"}, {"style:distance-after-sep", "0.0398in"},
         {"style:adjustment", "left"}, {"style:rel-width", "25%"}, {"style:color", "#000000"}});
    // clang-format on
    output.end();
    output.end();
}

void PageSpan::writeMasterPages(Markup &output, int layoutNumber, bool isLastSpan) const
{
    // A span of 2 pages from page 3 ends before 5: page 3 leads on to Page_Style_4, and that to
    // Page_Style_5, with which the next span has to begin. The last span needs a single master
    // page, since one without a next style goes on for all the pages that follow.
    const int end = m_firstPage + (isLastSpan ? 1 : pageCount());
    for (int page = m_firstPage; page < end; ++page) {
        Properties attributes{{"style:name", masterPageName(page)},
                              {"style:display-name", "Page Style " + QString::number(page)},
                              {"style:page-layout-name", layoutName(layoutNumber)}};
        if (!isLastSpan)
            attributes.set("style:next-style-name", masterPageName(page + 1));
        output.start("style:master-page", attributes);
        writeParts(output, Header, HeaderLeft);
        writeParts(output, Footer, FooterLeft);
        output.end();
    }
}

/// Left pages can have a text of their own only if there is one for the others, be it empty.
void PageSpan::writeParts(Markup &output, Part right, Part left) const
{
    if (!m_contents[right] && !m_contents[left])
        return;
    for (Part part : {right, left}) {
        // Only the left part may be left out. If the right one is missing, its element is still
        // written, but empty.
        if (part == left && !m_contents[left])
            continue;
        output.start(partNames[part]);
        if (m_contents[part])
            output.add(m_contents[part]->take());
        output.end();
    }
}
