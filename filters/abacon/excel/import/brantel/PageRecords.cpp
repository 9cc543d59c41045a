// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageRecords.h"

#include "Records.h"
#include "Workbook.h"

namespace Brantel
{
namespace
{
void readMargin(const Record &record, double &points)
{
    const Records::Margin stored(record);
    if (stored.isValid() && stored.inches >= 0 && stored.inches < 50)
        points = stored.inches * 72;
}

void readBreaks(const Record &record, QVector<int> &breaks)
{
    RecordReader in(record);
    for (int count = in.u16(); count > 0 && in.bytesLeft() >= 2; --count) {
        breaks.append(in.u16());
        if (record.version == Biff8)
            in.skip(4); // how far it reaches
    }
}

void readSetup(const Record &record, PageSetup &page)
{
    const Records::Setup setup(record);
    page.isKnown = setup.isValid() && !setup.lacksPaper;
    if (!setup.lacksOrientation && !setup.lacksPaper)
        page.isPortrait = setup.isPortrait;
    page.isLeftToRight = setup.isLeftToRight;
    page.paper = setup.paper;
    if (setup.isValid()) {
        page.headerMargin = setup.headerMargin * 72;
        page.footerMargin = setup.footerMargin * 72;
    }
    page.scale = setup.lacksPaper ? 100 : setup.scale;
    page.firstPage = setup.hasFirstPage ? int(setup.firstPage) : -1;
    page.pagesAcross = setup.pagesAcross;
    page.pagesDown = setup.pagesDown;
}
}

void readPageRecord(const Record &record, PageSetup &page)
{
    const auto isOn = [&] { return Records::Switch(record).isOn; };
    const auto text = [&] { return record.size == 0 ? QString() : (record.version == Biff8 ? RecordReader(record).text16() : RecordReader(record).text8()); };
    switch (record.type) {
    case Records::LeftMargin: return readMargin(record, page.leftMargin);
    case Records::RightMargin: return readMargin(record, page.rightMargin);
    case Records::TopMargin: return readMargin(record, page.topMargin);
    case Records::BottomMargin: return readMargin(record, page.bottomMargin);
    case Records::HCenter: page.centersHorizontally = isOn(); break;
    case Records::VCenter: page.centersVertically = isOn(); break;
    case Records::PrintHeaders: page.printsHeaders = isOn(); break;
    case Records::PrintGridlines: page.printsGrid = isOn(); break;
    case Records::Header: page.header = text(); break;
    case Records::Footer: page.footer = text(); break;
    case Records::HeadingSettings::type: page.alignsHeadings = Records::HeadingSettings(record).areAligned; break;
    case Records::WsBool::type: page.fitsToPages = Records::WsBool(record).fitsToPages; break;
    case Records::HorizontalPageBreaks: return readBreaks(record, page.rowBreaks);
    case Records::VerticalPageBreaks: return readBreaks(record, page.columnBreaks);
    case Records::Setup::type: return readSetup(record, page);
    }
}
}
