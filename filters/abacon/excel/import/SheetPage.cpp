// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetConverter.h"

#include <HeaderFooter.h>
#include <PrintSettings.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <SheetOdfExtras.h>
#include <SheetPrint.h>

#include <algorithm>

using namespace Orvanta::Abacon;

namespace
{
struct Paper {
    int number;
    VyPageFormat::Format format;
};
constexpr Paper papers[] = {
    {1, VyPageFormat::Letter}, {2, VyPageFormat::Letter}, {5, VyPageFormat::Legal}, {7, VyPageFormat::Executive},
    {8, VyPageFormat::A3},     {9, VyPageFormat::A4},     {10, VyPageFormat::A4},   {11, VyPageFormat::A5},
    {13, VyPageFormat::B5},    {66, VyPageFormat::A2},    {70, VyPageFormat::A6},
};

struct Field {
    char code;
    const char *variable;
};
constexpr Field fields[] = {{'A', "<sheet>"}, {'D', "<date>"}, {'F', "<filename>"}, {'N', "<pages>"}, {'P', "<page>"}, {'T', "<time>"}};

/// Left, centre and right of a header or footer. Codes for fonts and sizes are left out, their text stays.
struct Parts {
    QString left, center, right;

    explicit Parts(const QString &text)
    {
        QString *part = &center; // also for a text that names none
        for (int i = 0; i < text.size(); ++i) {
            if (text.at(i) != '&' || i + 1 == text.size()) {
                *part += text.at(i);
                continue;
            }
            const QChar code = text.at(++i);
            const auto field = std::find_if(std::begin(fields), std::end(fields), [&](const Field &field) { return code == field.code; });
            if (code == 'L')
                part = &left;
            else if (code == 'C')
                part = &center;
            else if (code == 'R')
                part = &right;
            else if (code == '&')
                *part += code;
            else if (field != std::end(fields))
                *part += field->variable;
            else if (code == '"')
                i = text.indexOf('"', i + 1) < 0 ? text.size() : text.indexOf('"', i + 1);
            else if (code == 'K')
                i += 6; // a colour
            else if (code.isDigit()) {
                while (i + 1 < text.size() && text.at(i + 1).isDigit())
                    ++i;
            }
        }
    }
};
}

void SheetConverter::convertHeaderAndFooter()
{
    const Parts header(m_source.page.header), footer(m_source.page.footer);
    m_target.headerFooter()->setHeadFootLine(header.left, header.center, header.right, footer.left, footer.center, footer.right);
}

/**
 * Cells begin behind the header: ODF gives it a height, XLS the place where the cells begin.
 *
 * Programs centre the text in the header's height, so the rest of it is a gap towards the cells.
 */
double SheetConverter::makeRoom(const char *element, const char *gapSide, const QString &text, double cellMargin, double textMargin)
{
    constexpr double lineHeight = 12;
    if (text.isEmpty() || textMargin < 0)
        return cellMargin;
    const double room = std::max(cellMargin - textMargin, 0.0);
    const double height = std::min(lineHeight * (text.count('\n') + 1), room);
    const QString markup = QString("<style:%1><style:header-footer-properties fo:min-height=\"%2pt\" fo:margin-left=\"0pt\" "
                                   "fo:margin-right=\"0pt\" fo:margin-%3=\"%4pt\"/></style:%1>");
    m_target.odfExtras().page.headerAndFooterStyles.insert(element, markup.arg(element).arg(height).arg(gapSide).arg(room - height));
    return cellMargin - room;
}

void SheetConverter::convertPage()
{
    convertHeaderAndFooter();
    const Brantel::PageSetup &page = m_source.page;
    PrintSettings settings = *m_target.printSettings();
    const auto paper = std::find_if(std::begin(papers), std::end(papers), [&](const Paper &paper) { return paper.number == page.paper; });
    if (page.isKnown && paper != std::end(papers))
        settings.setPageFormat(paper->format);
    settings.setPageOrientation(page.isPortrait ? VyPageFormat::Portrait : VyPageFormat::Landscape);
    VyPageLayout layout = settings.pageLayout();
    layout.leftMargin = page.leftMargin;
    layout.rightMargin = page.rightMargin;
    layout.topMargin = makeRoom("header-style", "bottom", page.header, page.topMargin, page.headerMargin);
    layout.bottomMargin = makeRoom("footer-style", "top", page.footer, page.bottomMargin, page.footerMargin);
    settings.setPageLayout(layout);
    settings.setPageOrder(page.isLeftToRight ? PrintSettings::LeftToRight : PrintSettings::TopToBottom);
    settings.setPrintGrid(page.printsGrid);
    m_target.odfExtras().page.hasHeadings = page.printsHeaders;
    m_target.odfExtras().page.properties.insert("style:first-page-number", page.firstPage < 0 ? "continue" : QString::number(page.firstPage));
    settings.setCenterHorizontally(page.centersHorizontally);
    settings.setCenterVertically(page.centersVertically);
    if (page.fitsToPages)
        settings.setPageLimits(QSize(page.pagesAcross, page.pagesDown));
    else if (page.scale >= 10 && page.scale <= 400)
        settings.setZoom(page.scale / 100.0);
    Region areas;
    for (const QRect &area : page.areas)
        areas.add(engineRect(area), &m_target);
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
