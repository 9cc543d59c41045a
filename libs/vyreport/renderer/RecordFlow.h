// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ZpDetailSectionData.h"

class PageFlow;
class ZpScriptHandler;

/**
 * Walks the records of a report and shows each, between the headers and footers of their groups.
 *
 * The record that is current when a section is rendered is the one that the section is about: for
 * the footer of a group, its last one.
 */
class RecordFlow
{
public:
    RecordFlow(const ZpDetailSectionData &detail, VyReportData &data, ZpScriptHandler &script, PageFlow &pages);

    void render();

private:
    /// A group that has something to show or to break.
    struct OpenGroup {
        ZpDetailSectionData::Group group;
        QString value;
    };

    QString currentValue(const ZpDetailSectionData::Group &group) const;
    int firstChangedGroup() const;
    void openGroups(int first);
    void closeGroups(int first, bool isEnd);
    void makeWantedBreak(bool forCurrentRecord);

    const ZpDetailSectionData &m_detail;
    VyReportData &m_data;
    ZpScriptHandler &m_script;
    PageFlow &m_pages;
    QList<OpenGroup> m_groups; // from the outermost
    bool m_wantsBreak = false;
};
