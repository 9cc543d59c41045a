// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RecordFlow.h"

#include "PageFlow.h"
#include "ZpScriptHandler.h"
#include "ZpSectionData.h"

// Prints the body for each record and closes and opens groups where their values change. A change
// in one group ends all inside it, too: footers come from the innermost outwards, headers from the
// outermost inwards. The data steps back for the footers and forward again for the headers. A page
// break is only noted at first and carried out before the next section that prints. The page flow
// needs an open page before render().
RecordFlow::RecordFlow(const ZpDetailSectionData &detail, VyReportData &data, ZpScriptHandler &script, PageFlow &pages)
    : m_detail(detail)
    , m_data(data)
    , m_script(script)
    , m_pages(pages)
{
    for (const ZpDetailSectionData::Group &group : detail.groups()) {
        // Other groups are dropped, so the script isn't told of them, either.
        if (group.groupHeader || group.groupFooter || group.pageBreak != ZpDetailSectionData::NoBreak)
            m_groups.append({group, {}});
    }
}

void RecordFlow::render()
{
    ZpSectionData *const body = m_detail.detailSection();
    if (!body)
        return;

    const bool hasRecords = m_data.moveFirst() && m_data.recordCount() > 0;
    // Happens without records, too: an empty report has its group headers, but no footers.
    openGroups(0);
    for (bool hasRecord = hasRecords; hasRecord;) {
        // Carries out a break that no group header or footer has used up.
        makeWantedBreak(true);
        const bool isLast = m_data.recordIndex() + 1 == m_data.recordCount();
        m_pages.makeRoomFor(*body, isLast, true);
        m_pages.renderRecord(*body, isLast);

        hasRecord = m_data.moveNext();
        // After the last record no group counts as changed, because all of them are closed below.
        const int changed = hasRecord ? firstChangedGroup() : m_groups.size();
        if (changed < m_groups.size()) {
            m_data.movePrevious();
            closeGroups(changed, false);
            m_data.moveNext();
            openGroups(changed);
        }
    }
    if (hasRecords) {
        m_data.movePrevious(); // what follows is about the last record
        closeGroups(0, true);
    }
    if (m_detail.breaksAtEnd())
        m_pages.beginPage();
}

QString RecordFlow::currentValue(const ZpDetailSectionData::Group &group) const
{
    return group.column.isEmpty() ? QString() : m_data.value(group.column).toString();
}

// Returns the number of groups if none has changed. With groups for country and city, going from
// France, Paris to France, Lyon gives 1, and going to Spain gives 0, whatever the city.
int RecordFlow::firstChangedGroup() const
{
    int index = 0;
    while (index < m_groups.size() && currentValue(m_groups.at(index).group) == m_groups.at(index).value)
        ++index;
    return index;
}

void RecordFlow::openGroups(int first)
{
    for (int i = first; i < m_groups.size(); ++i) {
        OpenGroup &open = m_groups[i];
        // Before record 0 no break is needed. The |= keeps a break that another group has already
        // asked for.
        m_wantsBreak |= open.group.pageBreak == ZpDetailSectionData::BreakBeforeGroupHeader && m_data.recordIndex() > 0;
        if (open.group.groupHeader) {
            makeWantedBreak(true);
            m_pages.makeRoomFor(*open.group.groupHeader, false, true);
        }
        open.value = currentValue(open.group);
        m_script.slotEnteredGroup(open.group.column, open.value);
        if (open.group.groupHeader)
            m_pages.render(*open.group.groupHeader);
    }
}

void RecordFlow::closeGroups(int first, bool isEnd)
{
    for (int i = m_groups.size() - 1; i >= first; --i) {
        const OpenGroup &open = m_groups.at(i);
        if (open.group.groupFooter) {
            // The current record is still the last of the closing group, so the old page's footer
            // needs no step back.
            makeWantedBreak(false);
            m_pages.makeRoomFor(*open.group.groupFooter, isEnd);
            m_pages.render(*open.group.groupFooter);
        }
        m_script.slotExitedGroup(open.group.column, open.value);
        // At the end no record follows that would need the new page.
        m_wantsBreak |= open.group.pageBreak == ZpDetailSectionData::BreakAfterGroupFooter && !isEnd;
    }
}

/// Wanted by several groups at once, it is still one.
void RecordFlow::makeWantedBreak(bool forCurrentRecord)
{
    if (std::exchange(m_wantsBreak, false))
        m_pages.beginPage(forCurrentRecord);
}
