// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetConverter.h"

#include "HeadingText.h"
#include "MemoryXml.h"

#include <HeaderFooter.h>
#include <PrintSettings.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <SheetOdfExtras.h>
#include <SheetPageStyle.h>
#include <SheetPrint.h>

#include <algorithm>
#include <VyGenStyles.h>
#include <VyMarkupShape.h>

using namespace Orvanta::Abacon;

namespace
{
/// Files know paper by its number in Windows. Without a known one, the document's own stays.
void setPaper(PrintSettings &settings, int number)
{
    const QPageSize::PageSizeId paper = QPageSize::id(number);
    if (paper == QPageSize::Custom)
        return;
    for (const auto format : {VyPageFormat::A2, VyPageFormat::A3, VyPageFormat::A4, VyPageFormat::A5, VyPageFormat::A6, VyPageFormat::B5,
                              VyPageFormat::Letter, VyPageFormat::Legal, VyPageFormat::Executive}) {
        if (QPageSize::size(VyPageFormat::printerPageSize(format), QPageSize::Point) == QPageSize::size(paper, QPageSize::Point))
            return settings.setPageFormat(format);
    }
    constexpr double pointsPerMillimetre = 72 / 25.4;
    const QSizeF size = QPageSize::size(paper, QPageSize::Millimeter) * pointsPerMillimetre;
    VyPageLayout layout = settings.pageLayout();
    const bool isUpright = layout.orientation == VyPageFormat::Portrait;
    layout.format = VyPageFormat::Custom;
    layout.width = isUpright ? size.width() : size.height();
    layout.height = isUpright ? size.height() : size.width();
    settings.setPageLayout(layout);
}

/// "T1" and so on: the style of a font.
QString insertFont(const Brantel::FontFormat &font, VyGenStyles &styles)
{
    VyGenStyle style(VyGenStyle::TextAutoStyle, "text");
    const auto add = [&style](const char *property, const QString &value) { style.addProperty(property, value, VyGenStyle::TextType); };
    add("fo:font-family", '\'' + font.family + '\'');
    style.addPropertyPt("fo:font-size", font.size, VyGenStyle::TextType);
    if (font.bold)
        add("fo:font-weight", "bold");
    if (font.italic)
        add("fo:font-style", "italic");
    if (font.underline)
        add("style:text-underline-style", "solid");
    if (font.strikeout)
        add("style:text-line-through-style", "solid");
    if (font.superscript || font.subscript)
        add("style:text-position", font.superscript ? "super 58%" : "sub 58%");
    if (font.color.isValid() && font.color != Qt::black)
        add("fo:color", font.color.name());
    return styles.insert(style, "T");
}

void writePart(const HeadingText::Part &part, const Sheet *sheet, VyGenStyles &styles, VyXmlWriter &xml)
{
    xml.startElement("text:p");
    for (const HeadingText::Run &run : part.runs) {
        const QString style = insertFont(run.font, styles);
        const QStringList lines = run.text.split('\n');
        for (int i = 0; i < lines.size(); ++i) {
            if (i > 0) {
                xml.endElement();
                xml.startElement("text:p");
            }
            if (lines[i].isEmpty())
                continue;
            xml.startElement("text:span");
            xml.addAttribute("text:style-name", style);
            SheetPageStyle::convertPart(sheet, lines[i], xml);
            xml.endElement();
        }
    }
    xml.endElement();
}

/// The heading with its fonts, as if it had been read from ODF: the engine itself has only the texts.
SheetOdfExtras::Page::Heading formatted(const HeadingText &text, const char *element, const Sheet *sheet)
{
    MemoryXml heading(element);
    VyGenStyles fonts;
    constexpr std::pair<const char *, HeadingText::Part HeadingText::*> regions[] = {
        {"style:region-left", &HeadingText::left}, {"style:region-center", &HeadingText::center}, {"style:region-right", &HeadingText::right}};
    for (const auto &[region, part] : regions) {
        heading.writer().startElement(region);
        writePart(text.*part, sheet, fonts, heading.writer());
        heading.writer().endElement();
    }
    return {{text.left.text(), text.center.text(), text.right.text()}, heading.finishMarkup(fonts), {}};
}
}

void SheetConverter::convertHeaderAndFooter(const HeadingText &header, const HeadingText &footer)
{
    m_target.headerFooter()->setHeadFootLine(header.left.text(), header.center.text(), header.right.text(),
                                             footer.left.text(), footer.center.text(), footer.right.text());
    SheetOdfExtras::Page &page = m_target.odfExtras().page;
    if (!header.isEmpty())
        page.header = formatted(header, "style:header", &m_target);
    if (!footer.isEmpty())
        page.footer = formatted(footer, "style:footer", &m_target);
}

/**
 * Cells begin behind the header: ODF gives it a height, XLS the place where the cells begin.
 *
 * Programs centre the text in the header, so all that it doesn't need is a gap towards the cells, which the height includes.
 */
double SheetConverter::makeRoom(const char *element, const char *gapSide, const HeadingText &text, double cellMargin, double textMargin)
{
    if (text.isEmpty() || textMargin < 0)
        return cellMargin;
    const double room = std::max(cellMargin - textMargin, 0.0);
    const double height = std::min(text.height(), room);
    const auto indent = [&](double cellMargin) {
        constexpr double usualMargin = 54;
        return m_source.page.alignsHeadings ? 0 : std::max(usualMargin - cellMargin, 0.0);
    };
    const QString markup = QString("<style:%1><style:header-footer-properties fo:min-height=\"%2pt\" fo:margin-left=\"%3pt\" "
                                   "fo:margin-right=\"%4pt\" fo:margin-%5=\"%6pt\"/></style:%1>");
    m_target.odfExtras().page.headerAndFooterStyles.insert(element, markup.arg(element).arg(room).arg(indent(m_source.page.leftMargin)).arg(indent(m_source.page.rightMargin)).arg(gapSide).arg(room - height));
    return cellMargin - room;
}

void SheetConverter::convertPage()
{
    const Brantel::PageSetup &page = m_source.page;
    const HeadingText header(page.header, m_workbook.font(0)), footer(page.footer, m_workbook.font(0));
    convertHeaderAndFooter(header, footer);
    PrintSettings settings = *m_target.printSettings();
    settings.setPageOrientation(page.isPortrait ? VyPageFormat::Portrait : VyPageFormat::Landscape);
    if (page.isKnown)
        setPaper(settings, page.paper);
    VyPageLayout layout = settings.pageLayout();
    layout.leftMargin = page.leftMargin;
    layout.rightMargin = page.rightMargin;
    layout.topMargin = makeRoom("header-style", "bottom", header, page.topMargin, page.headerMargin);
    layout.bottomMargin = makeRoom("footer-style", "top", footer, page.bottomMargin, page.footerMargin);
    settings.setPageLayout(layout);
    settings.setHeaderHeight(page.topMargin - layout.topMargin);
    settings.setFooterHeight(page.bottomMargin - layout.bottomMargin);
    settings.setPageOrder(page.isLeftToRight ? PrintSettings::LeftToRight : PrintSettings::TopToBottom);
    settings.setPrintGrid(page.printsGrid);
    m_target.odfExtras().page.hasHeadings = page.printsHeaders;
    m_target.odfExtras().page.hasComments = page.printsNotes;
    m_target.odfExtras().page.properties.insert("style:first-page-number", page.firstPage < 0 ? "continue" : QString::number(page.firstPage));
    settings.setCenterHorizontally(page.centersHorizontally);
    settings.setCenterVertically(page.centersVertically);
    if (page.fitsToPages)
        settings.setPageLimits(QSize(page.pagesAcross, page.pagesDown));
    else if (page.scale >= 10 && page.scale <= 400)
        settings.setZoom(page.scale / 100.0);
    Region areas;
    for (const QRect &area : page.areas)
        areas.append(Region(engineRect(area), &m_target)); // some overlap, and each has its own pages
    if (!areas.isEmpty())
        settings.setPrintRegion(areas);
    const auto lines = [](const QPair<int, int> &stored) { return QPair<int, int>(stored.first + 1, stored.second + 1); };
    settings.setRepeatedRows(lines(page.repeatedRows));
    settings.setRepeatedColumns(lines(page.repeatedColumns));
    m_target.setPrintSettings(settings);

    for (const int row : page.rowBreaks)
        m_target.rowFormats()->setPageBreak(row + 1, row + 1, true);
    for (const int column : page.columnBreaks) {
        if (column <= 0xFF)
            m_target.nonDefaultColumnFormat(column + 1)->setPageBreak(true);
    }
}
