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

    /// Records that follow each other with equal values in a column.
    struct VYREPORT_EXPORT GroupHead {
        QString column;
        PageBreak pageBreak = NoBreak;
        Qt::SortOrder sort = Qt::AscendingOrder;

        /// From and to the attributes of `report:group`.
        static GroupHead read(const QDomElement &element);
        void write(QDomElement &element) const;
    };
    /// Either section may be null.
    struct Group : GroupHead {
        ZpSectionData *groupHeader = nullptr;
        ZpSectionData *groupFooter = nullptr;
    };

    /// An empty one.
    explicit ZpDetailSectionData(QObject *parent = nullptr);
    /// All sections get the report as parent.
    ZpDetailSectionData(const QDomElement &element, QObject *report);

    bool isValid() const { return m_valid; }
    /// Whether a new page begins behind the last record. Definitions say so in an element beside the sections.
    bool breaksAtEnd() const { return m_breaksAtEnd; }
    static bool isBreakAtEnd(const QDomElement &element);
    static void writeBreakAtEnd(QDomElement &detail);
    /// Null if the report shows no records.
    ZpSectionData *detailSection() const { return m_detailSection; }
    /// From the outermost.
    QList<Group> groups() const { return m_groups; }
    /// One for each group.
    QList<VyReportData::SortedField> sortedFields() const;

private:
    static Group readGroup(const QDomElement &element, QObject *report);

    bool m_valid = false;
    bool m_breaksAtEnd = false;
    ZpSectionData *m_detailSection = nullptr;
    QList<Group> m_groups;
};
