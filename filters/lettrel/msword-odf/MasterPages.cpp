// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MasterPages.h"

#include "Conversion.h"

#include <NumberFormat.h>
#include <VyGenStyles.h>
#include <WordLayoutRules.h>

using namespace WordBin;
using namespace WordBin::Word97;
using Conversion::twipsToPoints;

namespace
{
// Builds ODF master pages from Word sections. startSection() sets up one page, or two when the
// first page differs, and startHeader() with endHeader() fills them, each even header before its
// odd one. endHeaders() then decides whether a section that begins within a page needs a master
// page of its own. endSection() adds the room for headers and hands layouts and pages to the style
// collection. startPages() gives the name of the page that is due to the next paragraph or table,
// so the names are fixed before the pages themselves are stored.
constexpr int continuous = 0, evenPage = 3, oddPage = 4; // where a section begins
constexpr int allPages = 0, firstPageOnly = 1, allButFirstPage = 2; // where page borders apply
constexpr int fromPageEdge = 1;
constexpr int landscape = 2;
constexpr double leastText = 2; // points of a header that aren't margin

// Pairs Word's fields for one side of the page with the ODF attributes they become, so that
// pageLayout() can treat the four sides in one loop.
struct PageSide {
    BRC SEP::*border;
    qint32 SEP::*margin;
    const char *name, *special, *marginName, *padding;
};
// The order matters: endSection() takes the top side as pageSides[1] and the bottom side as
// pageSides[3].
constexpr PageSide pageSides[] = {
    {&SEP::brcLeft, &SEP::dxaLeft, "fo:border-left", "orvanta:specialborder-left", "fo:margin-left", "fo:padding-left"},
    {&SEP::brcTop, &SEP::dyaTop, "fo:border-top", "orvanta:specialborder-top", "fo:margin-top", "fo:padding-top"},
    {&SEP::brcRight, &SEP::dxaRight, "fo:border-right", "orvanta:specialborder-right", "fo:margin-right", "fo:padding-right"},
    {&SEP::brcBottom, &SEP::dyaBottom, "fo:border-bottom", "orvanta:specialborder-bottom", "fo:margin-bottom", "fo:padding-bottom"},
};

bool samePaper(const SEP &a, const SEP &b)
{
    // Margins and borders don't count here: a continuous section that changes nothing but those
    // still goes on within the page.
    return a.xaPage == b.xaPage && a.yaPage == b.yaPage && a.dmOrientPage == b.dmOrientPage;
}

/// The text stays where it is: what lies between the page's edge and it, or its header, is split at the border.
void setMargin(VyGenStyle &layout, const SEP &section, const PageSide &side, int margin)
{
    // With 1440 twips the whole is 72 points. A border 24 points from the page's edge gives a
    // margin of 24 and a padding of 48; one 24 points from the text gives 48 and 24.
    const double whole = twipsToPoints(margin);
    double outside = whole;
    // The border itself has to be in the layout before this, as it alone decides whether there is
    // anything to split.
    if (!layout.property(side.name).isEmpty()) {
        const int space = (section.*side.border).dptSpace;
        // The bounds keep margin and padding from becoming negative when the border's distance is
        // larger than the whole space.
        outside = qBound(0.0, section.pgbOffsetFrom == fromPageEdge ? space : whole - space, whole);
        layout.addPropertyPt(side.padding, whole - outside);
    }
    layout.addPropertyPt(side.marginName, outside);
}

/// The header lies at the page's edge, and what it leaves of the space up to the text is its margin: only so do
/// footers stand at the bottom. A negative margin means that the text stays where it is, however high the header.
QString headerStyle(const char *element, const char *margin, int textMargin, int headerMargin, double leastHeight)
{
    MarkupBuffer markup;
    VyXmlWriter &writer = *markup.writer();
    writer.startElement(element);
    writer.startElement("style:header-footer-properties");
    // A text margin of 1440 twips and a header margin of 720 leave 36 points, of which 34 become
    // margin and 2 remain for the header's text. If the header begins at or below the text's edge,
    // leastHeight is taken instead.
    const double height = qMax(twipsToPoints(std::abs(textMargin) - headerMargin), leastHeight);
    writer.addAttributePt("fo:min-height", height);
    // leastHeight must not be less than leastText, or this margin would be negative.
    writer.addAttributePt(margin, height - leastText);
    writer.addAttribute("style:dynamic-spacing", textMargin >= 0 ? "true" : "false");
    writer.endElement();
    writer.endElement();
    return markup.text();
}
}

MasterPages::MasterPages(VyGenStyles &styles, bool areMarginsMirrored)
    : m_styles(styles)
    , m_areMarginsMirrored(areMarginsMirrored)
{
}

MasterPages::~MasterPages() = default;

void MasterPages::setBackground(const QString &color, const QString &picturePath)
{
    // pageLayout() copies both values when a page is added, so a later call changes nothing in the
    // pages that startSection() has already made.
    m_background = color;
    // Cleared before the path is looked at, so that an empty path also takes away an earlier
    // picture.
    m_backgroundPicture.clear();
    if (picturePath.isEmpty())
        return;
    MarkupBuffer markup;
    markup.writer()->startElement("style:background-image");
    markup.writer()->addAttribute("xlink:href", picturePath);
    markup.writer()->addAttribute("xlink:type", "simple");
    markup.writer()->addAttribute("xlink:actuate", "onLoad");
    markup.writer()->endElement();
    m_backgroundPicture = markup.text();
}

void MasterPages::startSection(const SEP &section, int number)
{
    // Pages that endSection() hasn't stored are dropped here.
    m_pages.clear();
    const bool isFirstSection = number <= 1;
    // The first section always begins pages of its own. A later one stays within the page only if
    // it is continuous and on the same paper, since one page can't have two sizes.
    m_isMidPage = !isFirstSection && section.bkc == continuous && samePaper(section, m_lastSection);
    if (m_isMidPage) {
        // This page is provisional: it is there to collect headers, and endHeaders() drops it if
        // they equal the present ones. m_lastSection and m_pendingName stay as they are, because
        // no new page is due.
        addPage(section, QStringLiteral("MP%1").arg(number), QString(), false);
        return;
    }
    m_lastSection = section;
    // A page change still waiting from an earlier section is void now that this section brings
    // pages of its own.
    m_nameFromNextPage.clear();

    const QString name = isFirstSection ? QStringLiteral("Standard") : QStringLiteral("MP%1").arg(number);
    addPage(section, name, QString(), false);
    // A section that has to begin on an even or odd page gets a first page that may stand on that
    // side alone. For the first section of the document this isn't asked for.
    const char *const side = isFirstSection ? nullptr : (section.bkc == evenPage ? "left" : (section.bkc == oddPage ? "right" : nullptr));
    // Borders that don't apply to all pages also need the second page, even without a title page,
    // because a layout either has them or not.
    if (section.fTitlePage || section.pgbApplyTo != allPages || side) {
        const QString first = isFirstSection ? QStringLiteral("First_Page") : QStringLiteral("First_Page%1").arg(number);
        SEP ofFirst = section;
        // The layout for a left page is used for that side alone, so nothing mirrors it later and
        // the inner and outer margins have to change places here.
        if (m_areMarginsMirrored && section.bkc == evenPage)
            std::swap(ofFirst.dxaLeft, ofFirst.dxaRight);
        // Added behind the page for all others, to which it leads as its next style. endHeader()
        // relies on this order.
        addPage(ofFirst, first, name, true);
        if (side)
            m_pages.back().layout.addAttribute("style:page-usage", side);
    }
    // The first page if there is one, else the only page. startPages() gives this name to what
    // comes next in the body.
    m_pendingName = m_pages.back().name;
}

bool MasterPages::hasPaperOf(const SEP &section) const
{
    // m_lastSection is the last section that began pages of its own. Those that went on within a
    // page had the same paper, so the answer holds for them too.
    return samePaper(section, m_lastSection);
}

void MasterPages::addPage(const SEP &section, const QString &name, const QString &next, bool isFirst)
{
    // The master page doesn't name its layout yet: headers still change the layout, and its name
    // is known when endSection() inserts it.
    Page page{name, pageLayout(section, isFirst), VyGenStyle(VyGenStyle::MasterPageStyle)};
    page.master.addAttribute("style:display-name", name);
    if (!next.isEmpty())
        page.master.addAttribute("style:next-style-name", next);
    m_pages.push_back(page);
}

VyGenStyle MasterPages::pageLayout(const SEP &section, bool isFirst) const
{
    VyGenStyle layout(VyGenStyle::PageLayoutStyle);
    layout.addPropertyPt("fo:page-width", twipsToPoints(section.xaPage));
    layout.addPropertyPt("fo:page-height", twipsToPoints(section.yaPage));
    if (m_areMarginsMirrored)
        layout.addAttribute("style:page-usage", "mirrored");
    layout.addProperty("style:footnote-max-height", "0in");
    layout.addProperty("style:writing-mode", "lr-tb");
    layout.addProperty("style:print-orientation", section.dmOrientPage == landscape ? "landscape" : "portrait");
    layout.addProperty("style:num-format", odfNumberFormat(section.nfcPgn));
    if (section.clm != 0 && section.dyaLinePitch > 0) {
        // Negative margins have a meaning for headers alone, so their size is what counts. A page
        // of 15840 twips with margins of 1440 and -1440 has 12960 twips of text, or 648 points.
        const int textHeight = section.yaPage - std::abs(section.dyaTop) - std::abs(section.dyaBottom);
        addLineGrid(layout, m_styles, twipsToPoints(textHeight), twipsToPoints(section.dyaLinePitch));
    }
    if (!m_background.isEmpty())
        layout.addProperty("fo:background-color", m_background);
    if (!m_backgroundPicture.isEmpty())
        layout.addChildElement(QStringLiteral("style:background-image"), m_backgroundPicture);

    // With borders on the first page only, the layout for isFirst gets them and the other doesn't;
    // with allButFirstPage it is the other way round. Any other value except allPages gives none.
    const bool hasBorders = section.pgbApplyTo == allPages || section.pgbApplyTo == (isFirst ? firstPageOnly : allButFirstPage);
    for (const PageSide &side : pageSides) {
        const BRC &border = section.*side.border;
        if (hasBorders && border.brcType != 0) {
            layout.addProperty(side.name, Conversion::setBorderAttributes(border));
            if (const QString special = Conversion::borderOrvantaAttributes(border); !special.isEmpty())
                layout.addProperty(side.special, special);
        }
        // Comes after the border of the same side, which setMargin() looks up in the layout. For
        // top and bottom this is the distance of the text, and endSection() puts that of the
        // header in its place where there is one.
        setMargin(layout, section, side, std::abs(section.*side.margin));
    }
    return layout;
}

void MasterPages::endSection(const SEP &section)
{
    if (m_isMidPage && !m_pages.empty() && m_pages.front().headers.isEmpty())
        m_pages.clear();
    constexpr int leastHeight = 2; // of a header, in points: more would push the text down
    // When endHeaders() has dropped the page of a section, there is nothing to go through and
    // nothing is stored.
    for (Page &page : m_pages) {
        if (page.hasHeader) {
            // The page's margin now ends where the header begins, and headerStyle() makes up the
            // rest of the way to the text. The section may be passed unchanged for a first page
            // with swapped margins, since top and bottom are not affected.
            setMargin(page.layout, section, pageSides[1], section.dyaHdrTop);
            page.layout.addStyleChildElement(QStringLiteral("1"), headerStyle("style:header-style", "fo:margin-bottom", section.dyaTop, section.dyaHdrTop, leastHeight));
        }
        if (page.hasFooter) {
            setMargin(page.layout, section, pageSides[3], section.dyaHdrBottom);
            page.layout.addStyleChildElement(QStringLiteral("2"), headerStyle("style:footer-style", "fo:margin-top", section.dyaBottom, section.dyaHdrBottom, leastHeight));
        }
        // The layout goes in first, complete with its header and footer, as the master page needs
        // the name that comes back.
        page.master.addAttribute("style:page-layout-name", m_styles.insert(page.layout, QStringLiteral("Mpm")));
        // The name must stay as it is: paragraph styles and the next-style-name of other pages may
        // refer to it already.
        m_styles.insert(page.master, page.name, VyGenStyles::KeepName);
    }
    // From here until the next startSection(), takesHeaders() is false.
    m_pages.clear();
}

VyXmlWriter &MasterPages::startHeader(HeaderData::Type type)
{
    // endHeader() needs the type again to find the page on which the header belongs.
    m_headerType = type;
    m_header = std::make_unique<MarkupBuffer>();
    // The types are single bits, so one mask asks for a header of any kind and another for even
    // pages. What is neither a header nor even becomes style:footer.
    const bool isHeader = type & (HeaderData::HeaderEven | HeaderData::HeaderOdd | HeaderData::HeaderFirst);
    const bool isEven = type & (HeaderData::HeaderEven | HeaderData::FooterEven);
    m_header->writer()->startElement(isHeader ? isEven ? "style:header-left" : "style:header" : isEven ? "style:footer-left"
                                                                                                       : "style:footer");
    // The writer belongs to m_header and lives until endHeader(), so the caller must not keep it
    // longer.
    return *m_header->writer();
}

void MasterPages::endHeader()
{
    m_header->writer()->endElement();
    // The text has to be taken before the buffer is released in the next step.
    const QString markup = m_header->text();
    m_header.reset();
    // An even header isn't stored at once but joined to the next one that isn't even. Two even
    // ones in a row would leave just the second.
    if (m_headerType & (HeaderData::HeaderEven | HeaderData::FooterEven)) {
        m_evenHeader = markup;
        return;
    }
    const bool isFirst = m_headerType & (HeaderData::HeaderFirst | HeaderData::FooterFirst);
    // A section that begins within a page has no first page of its own, so its first header is
    // dropped.
    if (isFirst && m_isMidPage)
        return;
    // Needs at least one page, which takesHeaders() tells. Without a separate first page front()
    // and back() are the same.
    Page &page = isFirst ? m_pages.back() : m_pages.front();
    // The counter runs on through all sections, so no two headers on a page share a key.
    page.master.addStyleChildElement(QString::number(++m_headerCount), markup + m_evenHeader);
    // Kept as plain text as well, so that endHeaders() can compare it with what the present pages
    // show.
    page.headers += markup + m_evenHeader;
    m_evenHeader.clear();
    (m_headerType & (HeaderData::HeaderOdd | HeaderData::HeaderFirst) ? page.hasHeader : page.hasFooter) = true;
}

void MasterPages::endHeaders(bool isOnFirstPage)
{
    const Page &page = m_pages.front();
    // Compares the markup, in which style names appear too, so headers with the same words but
    // other styles count as new.
    const bool areNew = page.headers != m_presentHeaders;
    // Remembered for sections with new pages as well: a later one within a page is measured
    // against them.
    m_presentHeaders = page.headers;
    if (!m_isMidPage)
        return;
    // The pages in use show these headers already. Dropping the page here also keeps endSection()
    // from storing it.
    if (!areNew) {
        m_pages.clear();
        return;
    }
    // The present page can't change its headers halfway, so the name waits for a paragraph or
    // table that begins a new page.
    m_nameFromNextPage = page.name;
    // When the page before is surely a single one, its master page can lead to the new one by
    // itself, even if the text just flows over. That works once its style has been stored, hence
    // the check for null.
    if (VyGenStyle *present = isOnFirstPage ? m_styles.styleForModification(m_presentName) : nullptr)
        present->addAttribute("style:next-style-name", page.name);
}

bool MasterPages::startPages(VyGenStyle &style, bool isNewPage)
{
    // A page that is due goes before one that waits for a new page, and it needs no isNewPage
    // because the section itself starts a page.
    const bool isDue = !m_pendingName.isEmpty();
    if (!isDue && (!isNewPage || m_nameFromNextPage.isEmpty()))
        return false;
    // The exchange empties the name, so just one paragraph or table starts the page; a second one
    // would force another page break.
    m_presentName = std::exchange(isDue ? m_pendingName : m_nameFromNextPage, QString());
    style.addAttribute("style:master-page-name", m_presentName);
    // A section that went on within a page didn't replace m_lastSection, so its restart isn't
    // looked at.
    if (isDue && m_lastSection.fPgnRestart)
        style.addProperty("style:page-number", int(m_lastSection.pgnStart));
    return true;
}
