// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageManager.h"

#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>

namespace Orvanta::Abacon
{
/// The last of the columns or rows from `first` on that fit into the room. One always does.
template<typename Length>
static int lastFitting(int first, int last, double room, Length length)
{
    // The first one counts without a comparison, so even a column wider than the page gets a place
    // and the caller moves on. With columns of 50 and a room of 100, two fit, as a third would
    // make 150.
    double used = length(first);
    while (first < last && used + length(first + 1) <= room)
        used += length(++first);
    return first;
}

// The settings are copied, so later changes to those of the sheet arrive only through
// setPrintSettings(). Nothing is laid out yet, since a subclass's overrides can't be reached from
// a constructor.
PageManager::PageManager(Sheet *sheet)
    : m_sheet(sheet)
    , m_settings(*sheet->printSettings())
{
}

PageManager::~PageManager() = default;

void PageManager::layoutPages()
{
    // Emptied before clearPages(), so that a subclass already finds a count of 0 there.
    m_pages.clear();
    m_preparedPage = 0;
    clearPages();
    // Page 1 is prepared even if no cells turn out to need it.
    prepareNextPage();
    const bool hasContentOnly = m_settings.pageOrder() == PrintSettings::LeftToRight;
    const QRect used = m_sheet->usedArea(hasContentOnly);
    const Region region = m_settings.printRegion();
    for (const Region::Element &element : region) {
        // A range outside the used area becomes empty here, and layOut() then adds no page for it.
        if (element.isValid())
            layOut(element.rect() & used);
    }
}

/// Once for each page, however often it is measured.
void PageManager::prepareNextPage()
{
    // With two pages laid out, page 3 is prepared if 2 was the last; a further call finds 3 > 2
    // and does nothing.
    if (m_preparedPage <= pageCount())
        preparePage(m_preparedPage = pageCount() + 1);
}

/// Pages stand side by side in bands: across the sheet, or down it.
void PageManager::layOut(const QRect &range)
{
    const auto width = [this](int column) { return m_sheet->columnFormat(column)->visibleWidth(); };
    const auto height = [this](int row) { return m_sheet->rowFormats()->visibleHeight(row); };
    const bool isAcross = m_settings.pageOrder() == PrintSettings::LeftToRight;
    QRect page = range;
    // Measures against the page that comes next, so prepareNextPage() must have run before.
    const auto endRows = [&] { page.setBottom(lastFitting(page.top(), range.bottom(), size(pageCount() + 1).height(), height)); };
    const auto endColumns = [&] { page.setRight(lastFitting(page.left(), range.right(), size(pageCount() + 1).width(), width)); };

    // The first page of a band fixes its thickness, the rows if across or the columns if down, and
    // the others in the band keep it. Only the top left corner is tested, because the far edges
    // are stale until they are measured.
    while (range.contains(page.topLeft())) {
        prepareNextPage();
        isAcross ? endRows() : endColumns();
        while (range.contains(page.topLeft())) {
            prepareNextPage();
            isAcross ? endColumns() : endRows();
            // A page that isn't needed takes no number, and the next cells are measured against
            // the same prepared page.
            if (pageNeedsPrinting(page)) {
                // Appended first, so that insertPage() can already ask for the cells by the number
                // it gets.
                m_pages.append(page);
                insertPage(pageCount());
            }
            isAcross ? page.setLeft(page.right() + 1) : page.setTop(page.bottom() + 1);
        }
        if (isAcross) {
            page.setLeft(range.left());
            page.setTop(page.bottom() + 1);
        } else {
            page.setTop(range.top());
            page.setLeft(page.right() + 1);
        }
    }
}

void PageManager::setPrintSettings(const PrintSettings &settings, bool force)
{
    // Changes to the sheet itself, such as other row heights, don't show in the settings; force is
    // for these.
    if (!force && settings == m_settings)
        return;
    m_settings = settings;
    layoutPages();
}

QRect PageManager::cellRange(int page) const
{
    // QVector::value() gives a null rectangle for an index out of range, thus for page 0 as well.
    return m_pages.value(page - 1);
}

QSizeF PageManager::size(int page) const
{
    if (page < 1 || page > pageCount())
        return QSizeF(-1, -1);
    return QSizeF(m_settings.printWidth() + 0.5, m_settings.printHeight() + 0.5); // widths of cells are rounded
}

void PageManager::clearPages()
{
}

bool PageManager::pageNeedsPrinting(const QRect &) const
{
    return true;
}

void PageManager::insertPage(int)
{
}

void PageManager::preparePage(int)
{
}
}
