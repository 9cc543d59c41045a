// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ReportSection.h"
#include "ZpDetailSectionData.h"

#include <QPointer>

class QDomDocument;
class ReportSectionDetail;

/// A group of records in the designer, with a header and a footer that may be hidden.
class VYREPORT_EXPORT ReportSectionDetailGroup : public QObject
{
    Q_OBJECT
public:
    using PageBreak = ZpDetailSectionData::PageBreak;

    ReportSectionDetailGroup(const QString &column, ReportSectionDetail *detail);
    ~ReportSectionDetailGroup() override;

    /// The key of a field.
    QString column() const { return m_column; }
    void setColumn(const QString &column);
    PageBreak pageBreak() const { return m_pageBreak; }
    void setPageBreak(PageBreak pageBreak);
    Qt::SortOrder sort() const { return m_sort; }
    void setSort(Qt::SortOrder sort);

    ReportSection *groupHeader() const { return m_header; }
    bool groupHeaderVisible() const;
    void setGroupHeaderVisible(bool visible);
    ReportSection *groupFooter() const { return m_footer; }
    bool groupFooterVisible() const;
    void setGroupFooterVisible(bool visible);

    void initFromXML(const QDomElement &element);
    void buildXML(QDomDocument &document, QDomElement &parent) const;

private:
    void setVisible(ReportSection *section, bool visible);

    ReportSectionDetail *m_detail;
    QString m_column;
    PageBreak m_pageBreak = ZpDetailSectionData::NoBreak;
    Qt::SortOrder m_sort = Qt::AscendingOrder;
    // Their parent widget may delete them first.
    QPointer<ReportSection> m_header;
    QPointer<ReportSection> m_footer;
};
