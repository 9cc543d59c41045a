// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ZpDetailSectionData.h"

#include "ReportLog.h"
#include "ZpSectionData.h"

#include <QDomDocument>

namespace
{
// Reads the detail part of a report: its groups, the detail section and whether a page break
// stands at the end. The constructor goes through the child elements and hands each group to
// `readGroup`, which takes the attributes through `GroupHead::read` and the sections through
// `readInto`. `GroupHead` and the functions for the page break at the end can also write what they
// read, so a change on one side needs the same on the other.
struct PageBreakName {
    ZpDetailSectionData::PageBreak pageBreak;
    const char *name;
};
// Reading and writing both use this table, so a new kind of break needs only a row here. Having no
// break has no row: it is written as no attribute at all.
constexpr PageBreakName pageBreaks[] = {
    {ZpDetailSectionData::BreakAfterGroupFooter, "after-footer"},
    {ZpDetailSectionData::BreakBeforeGroupHeader, "before-header"},
};

/// Puts a section of the right type into its place; a later one replaces an earlier one.
void readInto(ZpSectionData *&place, const QDomElement &element, QObject *report)
{
    const auto section = new ZpSectionData(element, report);
    // Checked before the old section is deleted, so that an invalid one does not cost an earlier
    // valid one its place.
    if (!section->isValid()) {
        delete section;
        return;
    }
    delete place;
    place = section;
}
}

ZpDetailSectionData::GroupHead ZpDetailSectionData::GroupHead::read(const QDomElement &element)
{
    GroupHead head;
    head.column = element.attribute("report:group-column");
    // A missing or unknown break matches no row and leaves the default of `GroupHead`.
    for (const PageBreakName &known : pageBreaks) {
        if (element.attribute("report:group-page-break") == known.name)
            head.pageBreak = known.pageBreak;
    }
    // Without the attribute the order is ascending. Any text other than "ascending" gives
    // descending, not only "descending" itself.
    head.sort = element.attribute("report:group-sort", "ascending") == "ascending" ? Qt::AscendingOrder : Qt::DescendingOrder;
    return head;
}

void ZpDetailSectionData::GroupHead::write(QDomElement &element) const
{
    element.setAttribute("report:group-column", column);
    for (const PageBreakName &known : pageBreaks) {
        if (pageBreak == known.pageBreak)
            element.setAttribute("report:group-page-break", known.name);
    }
    // Written for ascending groups too, although reading would assume that order anyway.
    element.setAttribute("report:group-sort", sort == Qt::DescendingOrder ? "descending" : "ascending");
}

bool ZpDetailSectionData::isBreakAtEnd(const QDomElement &element)
{
    // This element has no "report:" prefix, and both tag and value must match exactly. A
    // "pagebreak" with another "when" is logged as unknown by the constructor.
    return element.tagName() == "pagebreak" && element.attribute("when") == "at end";
}

void ZpDetailSectionData::writeBreakAtEnd(QDomElement &detail)
{
    // A node has to be made by the document that it is to be part of, hence the way through
    // `ownerDocument`.
    QDomElement element = detail.ownerDocument().createElement("pagebreak");
    element.setAttribute("when", "at end");
    detail.appendChild(element);
}

ZpDetailSectionData::ZpDetailSectionData(QObject *parent)
    : QObject(parent)
{
}

ZpDetailSectionData::ZpDetailSectionData(const QDomElement &element, QObject *report)
    : QObject(report)
{
    // Leaves before `m_valid` is set at the end, by which the caller can tell that the element was
    // the wrong one.
    if (element.tagName() != "report:detail")
        return;
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        // Groups are appended as they come, so their order in the definition is kept and later
        // decides the sorting.
        if (child.tagName() == "report:group")
            m_groups << readGroup(child, report);
        else if (child.tagName() == "report:section" && child.attribute("report:section-type") == "detail")
            readInto(m_detailSection, child, report);
        else if (isBreakAtEnd(child))
            m_breaksAtEnd = true;
        else
            qCDebug(reportLog) << "While parsing detail section encountered an unknown element: " << child.tagName();
    }
    // Unknown children do not count against it, and neither does a missing detail section, so
    // `detailSection()` may be null in valid data.
    m_valid = true;
}

ZpDetailSectionData::Group ZpDetailSectionData::readGroup(const QDomElement &element, QObject *report)
{
    Group group{GroupHead::read(element)};
    // Looks only at direct children that are sections and ignores others without a message. A
    // group without a header or footer keeps null there.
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
    // One field for each group, in their order: with groups "a" and then "b" descending, the
    // records are to be sorted by "a" first and by "b" among equal ones.
    QList<VyReportData::SortedField> fields;
    for (const Group &group : m_groups)
        fields.append({group.column, group.sort});
    return fields;
}
