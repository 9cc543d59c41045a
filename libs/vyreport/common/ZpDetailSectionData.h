// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportData.h"
#include "vyreport_export.h"

#include <QObject>

class QDomElement;
class ZpSectionData;

/// What a report shows of each record, and how it groups them.
class VYREPORT_EXPORT ZpDetailSectionData : public QObject
{
    Q_OBJECT
public:
    enum PageBreak {
        NoBreak = 0,
        BreakAfterGroupFooter = 1,
        BreakBeforeGroupHeader = 2,
    };

    /// Records that follow each other with equal values in a column. Either section may be null.
    struct Group {
        QString column;
        PageBreak pageBreak = NoBreak;
        Qt::SortOrder sort = Qt::AscendingOrder;
        ZpSectionData *groupHeader = nullptr;
        ZpSectionData *groupFooter = nullptr;
    };

    /// An empty one.
    explicit ZpDetailSectionData(QObject *parent = nullptr);
    /// All sections get the report as parent.
    ZpDetailSectionData(const QDomElement &element, QObject *report);

    bool isValid() const { return m_valid; }
    /// Whether each record gets a page of its own.
    PageBreak pageBreak() const { return m_pageBreak; }
    void setPageBreak(PageBreak pageBreak) { m_pageBreak = pageBreak; }
    /// Null if the report shows no records.
    ZpSectionData *detailSection() const { return m_detailSection; }
    /// From the outermost.
    QList<Group> groups() const { return m_groups; }
    /// One for each group.
    QList<VyReportData::SortedField> sortedFields() const;

private:
    static Group readGroup(const QDomElement &element, QObject *report);

    bool m_valid = false;
    PageBreak m_pageBreak = NoBreak;
    ZpSectionData *m_detailSection = nullptr;
    QList<Group> m_groups;
};
