// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageRecords.h"

#include "Workbook.h"
#include "records/RecordTable.h"

namespace Brantel
{
namespace
{
// Carries what single records say about printing over into a PageSetup. readPageRecord chooses by
// record type and hands margins, page breaks and the setup record to the helpers, while simple
// switches are assigned in place. A record touches just its own settings, so what the caller put
// there before remains when a record is absent. A repeated record replaces the earlier value, but
// page breaks add up.
template<class Kind> void readMargin(const Record &record, double Kind::*inches, double &points)
{
    const Kind stored = read<Kind>(record);
    // Inches become points, so 0.5 gives 36. A value outside the range, or one that is not a
    // number, leaves the margin as it was.
    if (stored.isValid && stored.*inches >= 0 && stored.*inches < 50)
        points = stored.*inches * 72;
}

template<class Kind> QVector<int> readBreaks(const Record &record, std::vector<Number16> Kind::*oldBreaks)
{
    const Kind stored = read<Kind>(record);
    QVector<int> breaks;
    // The range still means the record, as the loop variable of the same name begins to exist
    // behind it.
    for (const PageBreak &stored : stored.breaks)
        breaks.append(int(stored.at));
    for (const Number16 &stored : stored.*oldBreaks)
        breaks.append(int(stored.value));
    return breaks;
}

void readSetup(const SetupRecord &setup, PageSetup &page)
{
    page.isKnown = setup.isValid && !setup.noPaperSizeSet;
    // Either flag makes the orientation meaningless, and the page then keeps the one it had.
    if (!setup.noOrientationSet && !setup.noPaperSizeSet)
        page.isPortrait = setup.portrait;
    page.isLeftToRight = setup.leftToRight;
    page.printsNotes = setup.printNotes;
    page.paper = setup.paperSize;
    if (setup.isValid) {
        page.headerMargin = setup.headerMargin * 72;
        page.footerMargin = setup.footerMargin * 72;
    }
    // The flag for the paper covers the scale as well, so a stored percentage is ignored with it.
    page.scale = setup.noPaperSizeSet ? 100 : setup.scalePercentage;
    // -1 stands for a sheet that sets no first page number.
    page.firstPage = setup.customStartPageNumber ? setup.startingPageNumber : -1;
    page.pagesAcross = setup.fitWidthToPageCount;
    page.pagesDown = setup.fitHeightToPageCount;
}
}

void readPageRecord(const Record &record, PageSetup &page)
{
    switch (record.type) {
    case LeftMarginRecord::id: return readMargin(record, &LeftMarginRecord::leftMargin, page.leftMargin);
    case RightMarginRecord::id: return readMargin(record, &RightMarginRecord::rightMargin, page.rightMargin);
    case TopMarginRecord::id: return readMargin(record, &TopMarginRecord::topMargin, page.topMargin);
    case BottomMarginRecord::id: return readMargin(record, &BottomMarginRecord::bottomMargin, page.bottomMargin);
    case HCenterRecord::id: page.centersHorizontally = read<HCenterRecord>(record).centered; break;
    case VCenterRecord::id: page.centersVertically = read<VCenterRecord>(record).centered; break;
    case PrintRowColRecord::id: page.printsHeaders = read<PrintRowColRecord>(record).printRowColHeaders; break;
    case PrintGridRecord::id: page.printsGrid = read<PrintGridRecord>(record).printGrid; break;
    case HeaderRecord::id: page.header = read<HeaderRecord>(record).header; break;
    case FooterRecord::id: page.footer = read<FooterRecord>(record).footer; break;
    case HeaderFooterRecord::id: page.alignsHeadings = read<HeaderFooterRecord>(record).alignMargins; break;
    case WsBoolRecord::id: page.fitsToPages = read<WsBoolRecord>(record).fitToPage; break;
    case HorizontalPageBreaksRecord::id: page.rowBreaks += readBreaks(record, &HorizontalPageBreaksRecord::rows); break;
    case VerticalPageBreaksRecord::id: page.columnBreaks += readBreaks(record, &VerticalPageBreaksRecord::columns); break;
    case SetupRecord::id: return readSetup(read<SetupRecord>(record), page);
    }
}
}
