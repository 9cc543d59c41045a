// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ZpDetailSectionData.h"

#include "ReportLog.h"
#include "ZpSectionData.h"

#include <QDomElement>

namespace
{
ZpDetailSectionData::PageBreak pageBreakFromString(const QString &name)
{
    if (name == "after-footer")
        return ZpDetailSectionData::BreakAfterGroupFooter;
    return name == "before-header" ? ZpDetailSectionData::BreakBeforeGroupHeader : ZpDetailSectionData::NoBreak;
}

/// Puts a section of the right type into its place; a later one replaces an earlier one.
void readInto(ZpSectionData *&place, const QDomElement &element, QObject *report)
{
    const auto section = new ZpSectionData(element, report);
    if (!section->isValid()) {
        delete section;
        return;
    }
    delete place;
    place = section;
}
}

ZpDetailSectionData::ZpDetailSectionData(QObject *parent)
    : QObject(parent)
{
}

ZpDetailSectionData::ZpDetailSectionData(const QDomElement &element, QObject *report)
    : QObject(report)
{
    if (element.tagName() != "report:detail")
        return;
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.tagName() == "report:group")
            m_groups << readGroup(child, report);
        else if (child.tagName() == "report:section" && child.attribute("report:section-type") == "detail")
            readInto(m_detailSection, child, report);
        else
            qCDebug(reportLog) << "While parsing detail section encountered an unknown element: " << child.tagName();
    }
    m_valid = true;
}

ZpDetailSectionData::Group ZpDetailSectionData::readGroup(const QDomElement &element, QObject *report)
{
    Group group;
    group.column = element.attribute("report:group-column");
    group.pageBreak = pageBreakFromString(element.attribute("report:group-page-break"));
    group.sort = element.attribute("report:group-sort", "ascending") == "ascending" ? Qt::AscendingOrder : Qt::DescendingOrder;
    for (QDomElement child = element.firstChildElement("report:section"); !child.isNull();
         child = child.nextSiblingElement("report:section")) {
        const QString type = child.attribute("report:section-type");
        if (type == "group-header")
            readInto(group.groupHeader, child, report);
        else if (type == "group-footer")
            readInto(group.groupFooter, child, report);
    }
    return group;
}

QList<VyReportData::SortedField> ZpDetailSectionData::sortedFields() const
{
    QList<VyReportData::SortedField> fields;
    for (const Group &group : m_groups)
        fields.append({group.column, group.sort});
    return fields;
}
