// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxPageFlow.h"

#include "DocxReader.h"

#include <VyGenStyles.h>
#include <VyUnit.h>
#include <WordLayoutRules.h>

namespace
{
/// What the pages of a section have above and below their text.
struct PageTexts {
    QString header, leftHeader, footer, leftFooter;

    bool isEmpty() const { return header.isEmpty() && leftHeader.isEmpty() && footer.isEmpty() && leftFooter.isEmpty(); }
    bool operator==(const PageTexts &other) const
    {
        return header == other.header && leftHeader == other.leftHeader && footer == other.footer && leftFooter == other.leftFooter;
    }
    bool operator!=(const PageTexts &other) const { return !(*this == other); }
};

PageTexts textsOf(const DocxSection &section, bool hasLeftPages)
{
    PageTexts texts{section.headers.value("default"), QString(), section.footers.value("default"), QString()};
    if (!hasLeftPages)
        return texts;
    // In ODF left pages without a text of their own would take that of the others.
    const auto orBlank = [](const QString &text, const QString &other) {
        return text.isEmpty() && !other.isEmpty() ? QStringLiteral("<text:p/>") : text;
    };
    texts.leftHeader = orBlank(section.headers.value("even"), texts.header);
    texts.leftFooter = orBlank(section.footers.value("even"), texts.footer);
    texts.header = orBlank(texts.header, texts.leftHeader);
    texts.footer = orBlank(texts.footer, texts.leftFooter);
    return texts;
}
}

DocxSection::DocxSection()
{
    pageLayout.setAutoStyleInStylesDotXml(true);
    pageLayout.addProperty("style:writing-mode", "lr-tb");
    pageLayout.addProperty("style:print-orientation", "portrait");
    pageLayout.addProperty("fo:page-width", "612pt");
    pageLayout.addProperty("fo:page-height", "792pt");
}

DocxPageFlow::DocxPageFlow(DocxReader &filter, VyGenStyles &styles)
    : m_filter(filter)
    , m_styles(styles)
{
}

void DocxPageFlow::setBackground(const QColor &color, const QString &image)
{
    m_backgroundColor = color;
    m_backgroundImage = image;
}

QString DocxPageFlow::startBlock(bool hasPageBreak)
{
    const bool isFirst = std::exchange(m_isSectionDue, false);
    m_pageBreaks += hasPageBreak;
    if (!isFirst && (!hasPageBreak || !m_later.style.isEmpty() || m_pages.isEmpty()))
        return QString();
    m_started = isFirst ? &m_first : &m_later;
    *m_started = {QString(), hasPageBreak, m_reachedPages};
    return "page" + QString::number(++m_blockCount);
}

void DocxPageFlow::setBlockStyle(const QString &name)
{
    if (Block *const block = std::exchange(m_started, nullptr))
        block->style = name;
}

void DocxPageFlow::setMasterPage(const Block &block, const QString &name)
{
    if (VyGenStyle *const style = block.style.isEmpty() ? nullptr : m_styles.styleForModification(block.style))
        style->addAttribute("style:master-page-name", name);
}

/// A section's number is that of the page on which it begins.
void DocxPageFlow::setPageNumber(const Block &block, const DocxSection &section, int pagesBefore)
{
    VyGenStyle *const style = section.firstPageNumber.isEmpty() || block.style.isEmpty() ? nullptr : m_styles.styleForModification(block.style);
    if (style)
        style->addProperty("style:page-number", QString::number(section.firstPageNumber.toInt() + pagesBefore));
}

QString DocxPageFlow::endSection(DocxSection section, bool isLast)
{
    const Block first = std::exchange(m_first, Block()), later = std::exchange(m_later, Block());
    const int reachedPages = std::exchange(m_reachedPages, 0), pageBreaks = std::exchange(m_pageBreaks, 0);
    m_isSectionDue = true;
    const bool goesOn = section.isContinuous && !m_pages.isEmpty() && !first.hasPageBreak && section.pageSize == m_pages.last().section.pageSize;

    // A later one may go on below it on the same page, with other columns.
    const QString columns = goesOn || !isLast ? section.columns : QString();
    if (!columns.isEmpty())
        section.columns.clear();

    const int newPages = reachedPages > 0 ? reachedPages : pageBreaks;
    if (!goesOn) {
        const bool isOwnCounted = reachedPages > 0 ? !m_pages.isEmpty() : first.hasPageBreak; // the one that the section begins with
        finish();
        m_block = first;
        m_pages = {{section, newPages + !isOwnCounted}};
        setMasterPage(later, QString());
        setPageNumber(first, section, section.isContinuous && first.hasPageBreak);
        return columns;
    }
    setMasterPage(first, QString());
    while (m_pages.size() > 1 && m_pages.last().count == 0)
        m_pages.removeLast();
    const bool hasLeftPages = m_filter.isSettingOn("evenAndOddHeaders");
    const PageTexts present = textsOf(m_pages.last().section, hasLeftPages), own = textsOf(section, hasLeftPages);
    const bool isNumbered = own == present && !later.style.isEmpty() && !section.firstPageNumber.isEmpty();
    if (isNumbered || (own != present && !later.style.isEmpty() && later.pagesBefore == 0)) {
        section.hasTitlePage = false;
        m_pages.last().count += later.pagesBefore;
        finish();
        m_block = later;
        m_pages = {{section, newPages - later.pagesBefore}};
        setPageNumber(later, section, later.pagesBefore + 1);
    } else if (own == present) {
        setMasterPage(later, QString());
        m_pages.last().count += newPages;
    } else if (present.isEmpty()) { // better on one page too many than on none of them
        setMasterPage(later, QString());
        DocxSection &presentSection = m_pages.last().section;
        presentSection.headers = section.headers;
        presentSection.footers = section.footers;
        presentSection.hasTitlePage = section.hasTitlePage;
        m_pages.last().count += newPages;
    } else {
        setMasterPage(later, QString());
        section.hasTitlePage = false;
        m_pages.append({section, newPages});
    }
    return columns;
}

/// Each page names the next, so that headers change where the text of their section has reached another page.
void DocxPageFlow::finish()
{
    constexpr int mostPages = 100;
    QString page;
    const bool isMirrored = m_filter.isSettingOn("mirrorMargins");
    for (int i = m_pages.size() - 1; i >= 0; --i) {
        DocxSection &section = m_pages[i].section;
        const PageTexts texts = textsOf(section, m_filter.isSettingOn("evenAndOddHeaders"));
        const bool hasTitlePage = i == 0 && section.hasTitlePage && (section.headers.value("first") != texts.header || section.footers.value("first") != texts.footer);
        const char *const side = i == 0 && m_hasPagesBefore ? section.firstSide : nullptr;
        const bool isFirstOther = hasTitlePage || side;
        if (isMirrored)
            section.pageLayout.addAttribute("style:page-usage", "mirrored");
        for (int count = page.isEmpty() ? 1 : qMin(m_pages[i].count, mostPages) - isFirstOther; count > 0; --count)
            page = insertPage(section, false, page);
        if (side)
            section.pageLayout.addAttribute("style:page-usage", side);
        if (side && isMirrored && qstrcmp(side, "left") == 0)
            std::swap(section.left, section.right);
        if (isFirstOther)
            page = insertPage(section, hasTitlePage, page);
    }
    m_hasPagesBefore |= !m_pages.isEmpty();
    setMasterPage(m_block, page);
    m_pages.clear();
    m_block = Block();
}

QString DocxPageFlow::insertPage(const DocxSection &section, bool isFirst, const QString &next)
{
    PageTexts texts;
    if (isFirst)
        texts = {section.headers.value("first"), QString(), section.footers.value("first"), QString()};
    else
        texts = textsOf(section, m_filter.isSettingOn("evenAndOddHeaders"));
    if (!m_filter.takeRoom(texts.header.size() + texts.leftHeader.size() + texts.footer.size() + texts.leftFooter.size()))
        texts = PageTexts();

    VyGenStyle page(VyGenStyle::MasterPageStyle);
    page.addAttribute("style:page-layout-name", m_styles.insert(pageLayout(section, !texts.header.isEmpty(), !texts.footer.isEmpty()), "Mpm"));
    if (!next.isEmpty())
        page.addAttribute("style:next-style-name", next);
    const auto add = [&page](const char *key, const QString &element, const QString &text) {
        if (!text.isEmpty())
            page.addChildElement(key, '<' + element + '>' + text + "</" + element + '>');
    };
    add("1 style:header", "style:header", texts.header);
    add("2 style:header-left", "style:header-left", texts.leftHeader);
    add("3 style:footer", "style:footer", texts.footer);
    add("4 style:footer-left", "style:footer-left", texts.leftFooter);
    return m_styles.insert(page, "Standard");
}

/// In ODF the header lies between the page's margin and the text, in the original inside the margin.
VyGenStyle DocxPageFlow::pageLayout(const DocxSection &section, bool hasHeader, bool hasFooter)
{
    VyGenStyle layout = section.pageLayout;
    if (m_backgroundColor.isValid())
        layout.addProperty("fo:background-color", m_backgroundColor.name());
    if (!m_backgroundImage.isEmpty())
        layout.addChildElement("0", m_backgroundImage);

    if (!section.columns.isEmpty())
        layout.addChildElement("style:columns", section.columns);
    if (section.lineDistance > 0)
        addLineGrid(layout, m_styles, VyUnit::parseValue(layout.property("fo:page-height")) - section.top - section.bottom, section.lineDistance);

    const QMap<DocxBorders::Side, qreal> margins{{DocxBorders::Top, hasHeader ? section.header : section.top},
                                                 {DocxBorders::Bottom, hasFooter ? section.footer : section.bottom},
                                                 {DocxBorders::Left, section.left},
                                                 {DocxBorders::Right, section.right}};
    for (const DocxBorders::SideNames &names : DocxBorders::sides) {
        const qreal margin = margins.value(names.side), space = section.borders.paddings.value(names.side);
        const bool hasSpace = section.borders.paddings.contains(names.side);
        layout.addPropertyPt(names.margin, !hasSpace ? margin : (section.areBordersFromPage ? space : qMax(0.0, margin - space)));
        if (hasSpace)
            layout.addPropertyPt(names.padding, section.areBordersFromPage ? qMax(0.0, margin - space) : space);
    }
    const auto area = [](const QString &element, const char *side, bool isUsed, qreal height) {
        constexpr qreal leastHeight = 3; // the space towards the text is what is left of the area
        QString size;
        if (isUsed && height > 0)
            size = QStringLiteral(" fo:min-height=\"%1pt\" %2=\"%3pt\"").arg(height).arg(side).arg(qMax(0.0, height - leastHeight));
        return QStringLiteral("<%1><style:header-footer-properties%2 style:dynamic-spacing=\"true\"/></%1>").arg(element, size);
    };
    layout.addStyleChildElement("footer-header-style-1", area("style:header-style", "fo:margin-bottom", hasHeader, section.top - section.header));
    layout.addStyleChildElement("footer-header-style-2", area("style:footer-style", "fo:margin-top", hasFooter, section.bottom - section.footer));
    DocxBorders{section.borders.lines, {}}.applyTo(layout);
    return layout;
}
